#include <gtest/gtest.h>
#include <malloc.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "../full_disk.h"
#include "audio/announcer.h"
#include "audio/unit_voice.h"
#include "boot/boot.h"
#include "engine/platform/clock.h"
#include "engine/ui/scroll.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "play/match_sound.h"
#include "play/sim_adapter.h"
#include "player/device.h"
#include "player/prefs.h"
#include "ui/art/art_bindings.h"
#include "ui/hud/age_banner.h"
#include "ui/hud/shell.h"
#include "ui/menus/new_game_draft.h"
#include "ui/title/loading_card.h"
#include "ui/title/title_screen.h"
#include "ui/tree/tech_tree.h"

using Seats = std::vector<int32_t>;

static NewGameDraft draft_of(int32_t sides, int32_t size, int32_t human = 0) {
    MatchSettings last;
    last.sides = sides;
    last.size = size;
    last.human = human;
    last.levels.assign(size_t(sides), "standard");
    last.start_age = 0;
    last.end_age = 9;
    return NewGameDraft::from(last, 10);
}

TEST(NewGameDraft, keeps_a_level_a_colour_and_a_team_for_every_seat) {
    NewGameDraft d = draft_of(2, 256);
    d.set_sides(5);  // one press on the fifth slot
    EXPECT_EQ(d.match.size, 512);
    EXPECT_EQ(d.match.colours, (Seats{0, 1, 2, 3, 4}));
    EXPECT_EQ(d.match.levels, std::vector<std::string>(5, "standard"));

    d.match.levels[3] = "hard";
    d.set_colour(1, 4);  // changes colours with the fifth seat
    EXPECT_EQ(d.match.colours, (Seats{0, 4, 2, 3, 1}));
    d.move_player(3);
    EXPECT_EQ(d.match.levels, (std::vector<std::string>{"hard", "standard", "standard", "standard", "standard"}));
    EXPECT_EQ(d.match.colour, 3);

    d.team_choices = {1, 1, 0, 2, 2};
    d.close_seat(3);  // nobody closes his own
    EXPECT_EQ(d.match.sides, 5);
    d.close_seat(1);
    EXPECT_EQ(d.match.human, 2);
    EXPECT_EQ(d.match.colours, (Seats{0, 2, 3, 1}));
    EXPECT_EQ(d.settings().teams, (Seats{1, 6, 2, 2}));
    EXPECT_EQ(d.match.size, 512);
    EXPECT_EQ(d.refusal(), "");

    // Of two allies alone, one would have won before the other saw him.
    d.team_choices = {0, 1, 1, 0};
    d.close_seat(3), d.close_seat(0);
    EXPECT_EQ(d.match.sides, 2);
    EXPECT_EQ(d.settings().teams, (Seats{5, 6}));
}

TEST(NewGameDraft, guests_who_move_up_or_down_stay_who_they_are) {
    NewGameDraft d = draft_of(4, 512);
    d.team_choices = {1, 1, 2, 0};
    d.seat_guests({{2, 1}, {3, 2}});
    struct Case { const char *name; std::map<int32_t, int32_t> seats; Seats colours, teams; };
    for (const Case &c : {Case{"one whose answer came late sits before them", {{1, 1}, {2, 2}, {3, 3}}, {0, 3, 1, 2}, {1, 0, 1, 2}},
                          Case{"the first two leave", {{3, 1}}, {0, 2, 1, 3}, {1, 2, 1, 0}},
                          Case{"somebody takes an ally's place", {{3, 1}, {4, 2}}, {0, 2, 1, 3}, {1, 2, 1, 0}}}) {
        SCOPED_TRACE(c.name);
        d.seat_guests(c.seats);
        EXPECT_EQ(d.match.colours, c.colours);
        EXPECT_EQ(d.team_choices, c.teams);
    }
}

TEST(NewGameDraft, takes_presets_ages_and_map_codes) {
    NewGameDraft d = draft_of(4, 512, 3);
    d.set_preset("quick");
    EXPECT_EQ(Menus::preset_of(d.match, 10), "quick");
    d.set_preset("custom");
    EXPECT_EQ(Menus::preset_of(d.match, 10), "quick");
    d.set_start_age(6);
    EXPECT_EQ(d.match.end_age, 6);

    d.set_map(*Menus::parse_map_code(" gr384-3-77"));
    EXPECT_EQ(Menus::map_code(d.match), "GR384-3-77");
    EXPECT_EQ(d.match.human, 2);  // whose seat is gone gets the last one
    EXPECT_EQ(d.match.colours.size(), 3u);
    EXPECT_EQ(std::set<int32_t>(d.match.colours.begin(), d.match.colours.end()).size(), 3u);
    EXPECT_EQ(d.refusal(), "");

    // What is started makes the same draft again.
    const NewGameDraft again = NewGameDraft::from(MatchSettings::normalised(d.parameters()), 10);
    EXPECT_EQ(again.parameters(), d.parameters());
}

// A match under a card, without the match.
struct PausedMatch : DataInterface {
    HudSnapshot now;
    int resigned = 0;
    PausedMatch() {
        now.real_adapter = true;
        now.menu = MenuMode::PAUSE;
        now.age = "stone";
    }
    HudSnapshotPtr snapshot() override { return std::make_shared<HudSnapshot>(now); }
    bool dispatch(const HudIntent &wish) override { return resigned += wish.action == HudIntent::RESIGN, true; }
    std::shared_ptr<const Content> content() const override { return Content::shipped(); }
};

struct MenusTest : testing::Test {
    Window window{{"", 1600, 900, true}};
    Stage stage{window};
    PausedMatch match;
    Shell *shell = nullptr;

    void show(MenuMode menu) {
        match.now.menu = menu;
        shell = &stage.root().make<Layer>(10).make<Shell>(&match);
    }
    void click(const std::string &target) {
        const Control *control = shell->input_target(target);
        ASSERT_TRUE(control) << target;
        InputEvent event{.kind = InputEvent::Kind::BUTTON, .button = InputEvent::LEFT, .position = control->on_screen().centre()};
        for (const bool pressed : {true, false}) event.pressed = pressed, stage.handle(event);
        stage.frame(0.01);
    }
    void choose(const std::string &target, int item) {
        auto *list = dynamic_cast<Option *>(shell->input_target(target));
        ASSERT_TRUE(list) << target;
        list->choose(item);
        stage.frame(0.01);
    }
    void key(int32_t code, bool pressed = true) {
        stage.handle({.kind = InputEvent::Kind::KEY, .pressed = pressed, .key = code});
        stage.frame(0.01);
    }
};

TEST_F(MenusTest, what_ends_a_match_is_asked_twice) {
    show(MenuMode::PAUSE);
    click("restart");
    EXPECT_EQ(shell->confirm_pending, "restart");
    click("resign");  // another one is asked now
    EXPECT_EQ(match.resigned, 0);
    click("settings");
    EXPECT_EQ(shell->overlay, MenuCard::SETTINGS);
    click("overlay_back");
    EXPECT_EQ(shell->confirm_pending, "");
    shell->request_resign();
    shell->request_resign();
    EXPECT_EQ(match.resigned, 1);
}

TEST_F(MenusTest, every_card_can_be_left_and_fits_the_window) {
    for (const Point size : {Point{1600, 900}, Point{844, 390}, Point{390, 844}}) {
        Window small{{"", int(size.x), int(size.y), true}};
        Stage other{small};
        for (const MenuMode menu : {MenuMode::START, MenuMode::PAUSE, MenuMode::END}) {
            match.now.menu = menu;
            Shell &shown = other.root().make<Layer>(10).make<Shell>(&match);
            for (const MenuCard card : {MenuCard::NONE, MenuCard::SAVE, MenuCard::LOAD, MenuCard::SETTINGS, MenuCard::CONTROLS,
                                        MenuCard::STATS, MenuCard::KEYS, MenuCard::RULES, MenuCard::ONLINE}) {
                if ((card == MenuCard::RULES || card == MenuCard::ONLINE) && menu != MenuMode::START) continue;
                if (card == MenuCard::KEYS && size.x < 700) continue;  // isn't offered there
                SCOPED_TRACE(testing::Message() << size.x << " " << int(menu) << " " << name_of(card));
                shown.open_overlay(card);
                const Rect panel = shown.panel_of(ShellKit::MENU).on_screen();
                EXPECT_TRUE(panel.position.x >= 0 && panel.position.y >= 0 && panel.end().x <= size.x && panel.end().y <= size.y);
                const Control *back = shown.input_target("overlay_back");
                EXPECT_EQ(back != nullptr, card != MenuCard::NONE);
                if (back && shown.hud.phone && card != MenuCard::KEYS && card != MenuCard::ONLINE) {  // for those who have keys
                    EXPECT_GE(back->on_screen().size.y, 43.9);
                }
                for (const auto &part : shown.panel_of(ShellKit::MENU).children()) {
                    if (!dynamic_cast<const Button *>(part.get())) continue;  // painted frames lie round a card
                    const Rect at = static_cast<const Button &>(*part).on_screen(), room = panel.grown(0.5f);
                    EXPECT_TRUE(room.contains(at.position) && room.contains(at.end())) << part->name << " hangs out";
                }
            }
            shown.free();
            other.frame(0.01);
        }
    }
}

TEST_F(MenusTest, each_row_of_a_phones_cards_is_reached_and_hit_by_a_finger) {
    struct Case { MenuMode menu; MenuCard card; const char *last; };
    for (const Point size : {Point{844, 334}, Point{667, 319}, Point{390, 788}})
        for (const Case &c : {Case{MenuMode::START, MenuCard::NONE, "end_age"}, Case{MenuMode::START, MenuCard::RULES, "rules_map_code_use"},
                              Case{MenuMode::PAUSE, MenuCard::SETTINGS, "option_primer_fog"}}) {
            SCOPED_TRACE(testing::Message() << size.x << " " << int(c.menu) << " " << name_of(c.card));
            Window small{{"", int(size.x), int(size.y), true}};
            Stage phone{small};
            match.now.menu = c.menu;
            Shell &shown = phone.root().make<Layer>(10).make<Shell>(&match);
            shown.open_overlay(c.card);
            phone.interface.arrange();
            const Scroll *list = shown.find<Scroll>();
            ASSERT_TRUE(list);
            const Rect view = list->on_screen();
            const auto touch = [&](InputEvent::Kind kind, bool pressed, Point at) {
                InputEvent event{.kind = kind, .pressed = pressed, .position = at};
                phone.handle(event);
                phone.interface.arrange();
            };
            touch(InputEvent::Kind::TOUCH, true, view.centre());
            for (const float up : {30.0f, 300.0f, 900.0f}) touch(InputEvent::Kind::TOUCH_MOTION, true, view.centre() - Point{0, up});
            touch(InputEvent::Kind::TOUCH, false, view.centre() - Point{0, 900});
            const Control *last = shown.input_target(c.last);
            ASSERT_TRUE(last);
            EXPECT_TRUE(view.grown(0.5f).contains(last->on_screen().end()));
            for (const auto &row : list->children().front()->children())
                if (const Button *button = dynamic_cast<const Button *>(row.get())) {
                    const Point room = button->on_screen().size;
                    EXPECT_TRUE(room.x >= 40 && room.y >= 40) << button->name << " is " << room.x << " x " << room.y;
                }
        }
}

TEST_F(MenusTest, a_card_opens_at_its_top_and_back_leads_to_where_one_was) {
    Window small{{"", 844, 390, true}};
    Stage phone{small};
    match.now.menu = MenuMode::START;
    Shell &shown = phone.root().make<Layer>(10).make<Shell>(&match);
    const auto list = [&]() -> Scroll & {
        phone.frame(0.01);
        phone.interface.arrange();
        return *shown.find<Scroll>();
    };
    list().scroll_to(60);
    shown.open_overlay(MenuCard::RULES);
    EXPECT_EQ(list().offset(), 0);
    list().scroll_to(90);
    shown.refresh();
    EXPECT_EQ(list().offset(), 90) << "as long as it is open";
    shown.open_overlay(MenuCard::NONE);
    EXPECT_EQ(list().offset(), 60);
    shown.open_overlay(MenuCard::RULES);
    EXPECT_EQ(list().offset(), 0);
}

// Buttons that a finger misses which comes down a little beside their middle.
static std::string missed_by_fingers(Stage &phone, Node &from) {
    std::string missed;
    if (const Control *control = dynamic_cast<const Control *>(&from); control && !control->visible) return "";
    Button *button = dynamic_cast<Button *>(&from);
    const Scroll *list = button ? button->nearest<Scroll>() : nullptr;
    const Rect area = button ? button->on_screen() : Rect{};
    const bool whole = !list || (list->on_screen().contains(area.position) && list->on_screen().contains(area.end()));
    if (button && !button->disabled && whole)
        for (const Point way : {Point{-17, 0}, Point{17, 0}, Point{0, -17}, Point{0, 17}}) {
            const Node *under = phone.interface.under_finger(area.centre() + way);
            while (under && under != button) under = under->parent();
            if (!under && Rect{{}, phone.window.size()}.contains(area.centre() + way)) missed += button->name + button->text() + "; ";
        }
    for (const auto &child : from.children()) missed += missed_by_fingers(phone, *child);
    return missed;
}

TEST_F(MenusTest, every_button_is_hit_by_a_finger_at_the_first_try) {
    HudSnapshot &now = match.now;
    now.fingers.emplace();
    now.tabs = {{"train", 1, true}, {"improve", 1, true}};
    now.selection.kind = SelectionCard::Kind::BUILDING;
    now.selection.name = "barracks";
    now.selection.queue = {{0, "clubman", 0.5, 9}, {1, "spearman", 0, 0}, {2, "spearman", 0, 0}, {3, "slinger", 0, 0}};
    for (const char *name : {"rally", "delete"}) {
        HudCommand &order = now.orders.emplace_back();
        order.name = order.glyph = name;
        order.blank = false;
        order.availability = HudCommand::Availability::READY;
    }
    now.notifications = {{"notice_attacked", Vec2{5, 5}, {}, -1, ""}, {"notice_idle", Vec2{7, 8}, {}, -1, ""}};
    for (const Point size : {Point{844, 390}, Point{844, 334}, Point{667, 375}, Point{667, 319}, Point{390, 844}, Point{390, 788},
                             Point{1180, 820}, Point{1180, 764}}) {
        Window small{{"", int(size.x), int(size.y), true}};
        Stage phone{small};
        Shell &shown = phone.root().make<Layer>(10).make<Shell>(&match);
        const auto missed_with = [&](MenuMode menu, MenuCard card, bool gives = false) {
            now.menu = menu;
            now.tribute = HudTribute{gives, 0.25, {{1, Colour{}, false}, {2, Colour{}, true}}};
            shown.open_overlay(card);
            phone.interface.arrange();
            return missed_by_fingers(phone, gives ? const_cast<Panel &>(shown.panel_of(ShellKit::TRIBUTE)) : static_cast<Node &>(shown));
        };
        SCOPED_TRACE(testing::Message() << size.x << " x " << size.y);
        EXPECT_EQ(missed_with(MenuMode::NONE, MenuCard::NONE), "");
        EXPECT_EQ(missed_with(MenuMode::NONE, MenuCard::NONE, true), "");
        for (const MenuCard card : {MenuCard::NONE, MenuCard::SAVE, MenuCard::LOAD, MenuCard::SETTINGS, MenuCard::CONTROLS})
            EXPECT_EQ(missed_with(MenuMode::PAUSE, card), "") << name_of(card);
        for (const MenuCard card : {MenuCard::NONE, MenuCard::STATS}) EXPECT_EQ(missed_with(MenuMode::END, card), "") << name_of(card);

        shown.free();
        Device::forced_profile = "android";
        TitleScreen &title = phone.root().make<TitleScreen>();
        for (int page = 0; page < 5; ++page) {
            title.open_page(TitleScreen::Page(page));
            phone.interface.arrange();
            EXPECT_EQ(missed_by_fingers(phone, title), "") << TitleScreen::PAGES[page];
        }
        Device::forced_profile = "";
    }
}

TEST_F(MenusTest, the_new_game_card_shows_its_draft) {
    show(MenuMode::START);
    ASSERT_TRUE(shell->draft);
    EXPECT_TRUE(shell->draft->match.wildlife);  // unless somebody says no
    click("open_4");
    EXPECT_EQ(shell->draft->match.sides, 5);
    choose("rival_1", 4);  // closes it
    EXPECT_EQ(shell->draft->match.sides, 4);
    choose("start_age", 3);
    EXPECT_EQ(dynamic_cast<Option *>(shell->input_target("end_age"))->items().size(), 7u);
    Option &sizes = *dynamic_cast<Option *>(shell->input_target("size"));
    sizes.open();
    Value::Dict told = shell->metrics();  // to those who watch the page
    EXPECT_EQ(told["start_settings"]["start_age"].integer(), 3);
    EXPECT_TRUE(told["start_popups"]["size"].boolean());
    sizes.close();
    click("rules");
    choose("rules_population", 3);
    click("overlay_back");
    EXPECT_EQ(shell->draft->match.population_cap, 400);
    EXPECT_FALSE(shell->input_target("start")->disabled);
}

TEST_F(MenusTest, the_technology_tree_takes_all_keys) {
    show(MenuMode::NONE);
    shell->open_tech_tree();
    auto *tree = shell->find<TechTree>();
    ASSERT_TRUE(tree);
    EXPECT_TRUE(shell->tech_tree_open());
    tree->pin("unit:" + tree->model.items[0].id);
    key(Key::ESCAPE);
    EXPECT_EQ(tree->chosen().empty(), false);  // still under the pointer
    EXPECT_TRUE(shell->tech_tree_open());
    key(Key::ESCAPE);
    EXPECT_FALSE(shell->tech_tree_open());
}

// A match that is really played, by one finger on the glass.
struct FingerTest : testing::Test {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    Match *match = nullptr;
    Shell *shell = nullptr;

    void play(Value::Dict parameters) {
        Prefs::use_document("");
        auto made = std::make_unique<Match>();
        made->parameters = std::move(parameters);
        for (const auto &[key, value] : {std::pair{"map", "plains"}, {"seed", "5"}, {"rival", "none"}, {"view", "flat"}})
            made->parameters[key] = value;
        match = &stage.root().add(std::move(made));
        shell = match->hud = &match->make<Layer>(10).make<Shell>(match->provider.get());
    }
    void run(int64_t until) {
        while (match->current->step < until && !match->paused) match->advance_frame(0.1);
    }
    void tap(const Control *control) {
        ASSERT_TRUE(control && control->is_shown());
        InputEvent event{.kind = InputEvent::Kind::TOUCH, .position = control->on_screen().centre()};
        for (const bool pressed : {true, false}) event.pressed = pressed, stage.handle(event);
        stage.frame(0.01);
    }
    struct Way {
        const char *target;
        MenuCard leads_to;
    };
    void follow(std::initializer_list<Way> ways) {
        for (const Way &way : ways) {
            SCOPED_TRACE(way.target);
            tap(shell->input_target(way.target));
            EXPECT_EQ(name_of(shell->overlay), name_of(way.leads_to));
        }
    }
    void look_at_the_tree(const char *target) {
        tap(shell->input_target(target));
        ASSERT_TRUE(shell->tech_tree_open());
        stage.draw();  // its own button is made with the first picture
        tap(shell->find<TechTree>()->find<Control>("close"));
        EXPECT_FALSE(shell->tech_tree_open());
    }
};

TEST_F(FingerTest, the_titles_pages_open_and_close) {
    using Page = TitleScreen::Page;
    TitleScreen &title = stage.root().make<TitleScreen>();
    for (const auto &[entry, page] : {std::pair{"how_to_play", Page::HOW_TO_PLAY}, {"settings", Page::SETTINGS}, {"credits", Page::CREDITS}}) {
        SCOPED_TRACE(entry);
        tap(title.target(entry));
        EXPECT_EQ(title.page, page);
        tap(title.target("page_back"));
        EXPECT_EQ(title.page, Page::NONE);
    }
}

TEST_F(FingerTest, every_card_of_a_match_is_reached) {
    play({});
    run(300);  // the first sample of its statistics
    follow({{"menu", MenuCard::NONE},
            {"save_game", MenuCard::SAVE},
            {"slot_2", MenuCard::SAVE},
            {"overlay_back", MenuCard::NONE},
            {"load_game", MenuCard::LOAD},
            {"overlay_back", MenuCard::NONE},
            {"settings", MenuCard::SETTINGS},
            {"keys", MenuCard::KEYS},
            {"overlay_back", MenuCard::SETTINGS},
            {"overlay_back", MenuCard::NONE},
            {"controls", MenuCard::CONTROLS},
            {"overlay_back", MenuCard::NONE},
            {"resume", MenuCard::NONE}});
    EXPECT_TRUE(Saves::read_info(Saves::slot_path(1)));
    look_at_the_tree("tech_tree");
    follow({{"menu", MenuCard::NONE}, {"resign", MenuCard::NONE}, {"resign", MenuCard::NONE}});
    run(match->current->step + 3);
    ASSERT_EQ(match->menu, MenuMode::END);
    follow({{"statistics", MenuCard::STATS}, {"stats_tab_gathered", MenuCard::STATS}, {"overlay_back", MenuCard::NONE}});
}

// Nothing can be written for as long as it lives.
struct ClosedDisk {
    std::filesystem::path folder = std::filesystem::path(Saves::auto_path()).parent_path();
    std::optional<FullDisk> full;
    explicit ClosedDisk(bool is_full) {
        std::filesystem::remove_all(folder);
        if (is_full) full.emplace();
        else std::ofstream(folder) << "a file in the folder's place";
    }
    ~ClosedDisk() {
        if (!full) std::filesystem::remove(folder);
    }
};

TEST_F(FingerTest, nobody_loses_a_match_that_cant_be_saved_unasked) {
    for (const bool full : {true, false}) {
        SCOPED_TRACE(full ? "the disk is full" : "the folder can't be written");
        play({});
        run(20);
        const ClosedDisk closed(full);
        follow({{"menu", MenuCard::NONE}, {"save_game", MenuCard::SAVE}, {"slot_2", MenuCard::SAVE}});
        EXPECT_EQ(shell->metrics()["saved_note"].text(), "Not saved");
        follow({{"overlay_back", MenuCard::NONE},
                {"main_menu", MenuCard::NONE},
                {"main_menu", MenuCard::UNSAVED},
                {"overlay_back", MenuCard::NONE},
                {"resume", MenuCard::NONE}});
        const InputEvent close{.kind = InputEvent::Kind::QUIT};
        stage.handle(close);
        EXPECT_FALSE(stage.quit);
        EXPECT_EQ(name_of(shell->overlay), "unsaved");
        stage.handle(close);  // who closes the window once more means it
        EXPECT_TRUE(std::exchange(stage.quit, false));

        // What the game saves by itself is told as a notice, and so is a slot whose card was closed before the answer came.
        follow({{"overlay_back", MenuCard::NONE}, {"resume", MenuCard::NONE}});
        const auto is_told = [&] {
            const std::vector<HudNotice> notices = match->provider->snapshot()->notifications;
            return std::any_of(notices.begin(), notices.end(), [](const HudNotice &notice) { return notice.text == "notice_not_saved"; });
        };
        EXPECT_FALSE(is_told());
        match->save_game(Saves::slot_path(0), std::function<void(bool)>([](bool saved) { EXPECT_FALSE(saved); }));
        EXPECT_TRUE(is_told());
        run(match->current->step + 2 * Notices::NOTICE_STEPS);
        EXPECT_FALSE(is_told());
        match->autosaves = true;
        match->world->step_index = Match::AUTOSAVE_STEPS - 1;
        run(Match::AUTOSAVE_STEPS + 1);
        for (const double begun = seconds_now(); !is_told() && seconds_now() < begun + 20;) stage.frame(0.01);
        EXPECT_TRUE(is_told());

        follow({{"menu", MenuCard::NONE}, {"quit_game", MenuCard::NONE}, {"quit_game", MenuCard::UNSAVED}});
        tap(shell->input_target("leave_unsaved"));
        EXPECT_TRUE(std::exchange(stage.quit, false));
        match->free();
        stage.frame(0.0);
    }
}

TEST_F(FingerTest, who_loads_a_save_is_asked_too) {
    play({});
    run(20);
    follow({{"menu", MenuCard::NONE}, {"save_game", MenuCard::SAVE}, {"slot_1", MenuCard::SAVE}, {"overlay_back", MenuCard::NONE}, {"resume", MenuCard::NONE}});
    run(40);
    match->settings.humans = {0, 1};
    follow({{"menu", MenuCard::NONE}, {"load_game", MenuCard::LOAD}, {"slot_1", MenuCard::LOAD}, {"overlay_back", MenuCard::NONE}, {"resume", MenuCard::NONE}});
    match->settings.humans = {0};
    match->parameters["online"] = "1";  // a match that was begun with friends, once they have gone: nobody to be asked about
    const FullDisk full;
    follow({{"menu", MenuCard::NONE}, {"load_game", MenuCard::LOAD}, {"slot_1", MenuCard::UNSAVED}, {"overlay_back", MenuCard::NONE}});
    ASSERT_EQ(stage.root().find<Match>(), match);
    EXPECT_EQ(match->current->step, 40);
    follow({{"load_game", MenuCard::LOAD}, {"slot_1", MenuCard::UNSAVED}});
    tap(shell->input_target("leave_unsaved"));
    ASSERT_NE(stage.root().find<Match>(), match);
    EXPECT_EQ(stage.root().find<Match>()->current->step, 20);
}

TEST_F(FingerTest, who_restarts_a_match_is_told_when_friends_play_on) {
    play({});
    struct Case { std::vector<int32_t> people; const char *question; };
    for (const Case &c : {Case{{0}, "Press again to restart"}, Case{{0, 1}, "Press again: your friends play on without you"}}) {
        match->settings.humans = c.people;
        follow({{"menu", MenuCard::NONE}, {"restart", MenuCard::NONE}});
        const auto *restart = dynamic_cast<const Button *>(shell->input_target("restart"));
        ASSERT_TRUE(restart);
        EXPECT_EQ(restart->text(), c.question);
        follow({{"resume", MenuCard::NONE}});
    }
}

TEST_F(FingerTest, a_card_forgets_what_it_told) {
    play({});
    run(20);
    follow({{"menu", MenuCard::NONE}, {"save_game", MenuCard::SAVE}, {"slot_2", MenuCard::SAVE}});
    EXPECT_EQ(shell->metrics()["saved_note"].text(), "Saved in slot 2");
    match->handle_input({.kind = InputEvent::Kind::KEY, .pressed = true, .key = Key::ESCAPE});
    follow({{"save_game", MenuCard::SAVE}});
    EXPECT_EQ(shell->metrics()["saved_note"].text(), "");
}

TEST_F(FingerTest, who_is_looked_for_stands_above_a_phones_panels) {
    play({});
    shell->hud = HudFrame::of({{844, 334}, 1.25f, {}, true, true});
    const Vec2 place{120, 120};
    match->look_at(place);
    const float seen = match->camera->screen_of(match->camera_world_point(place)).y;
    EXPECT_NEAR(seen, shell->hud.free_middle() * shell->density, 2);
    EXPECT_LT(seen, shell->hud.commands.at.y * shell->density);
}

TEST_F(FingerTest, voices_have_a_volume_of_their_own) {
    play({});
    const MatchSound &sound = *MatchSound::of(*match);
    Prefs::set_option("voices", 0.25);
    Prefs::set_option("effects", 0.5);
    EXPECT_EQ(sound.voices->level, 0.25);
    EXPECT_EQ(sound.narrator->level, 0.25);
}

TEST_F(FingerTest, a_new_age_isnt_announced_over_a_card) {
    play({});
    match->age_banner = &match->make<AgeBanner>();
    match->age_banner->show_age("bronze", "Bronze");
    const Label *title = match->age_banner->find<Label>();
    const auto shown_after = [&](const char *pressed) {
        if (pressed) tap(shell->input_target(pressed));
        stage.frame(1.0);
        return title->is_shown();
    };
    EXPECT_TRUE(shown_after(nullptr));
    EXPECT_FALSE(shown_after("menu"));
    EXPECT_TRUE(shown_after("resume"));
}

TEST_F(FingerTest, a_match_is_set_up_and_started) {
    play({{"menu", "start"}});
    shell->refresh();
    follow({{"rules", MenuCard::RULES}, {"overlay_back", MenuCard::NONE}, {"online", MenuCard::ONLINE}, {"overlay_back", MenuCard::NONE}});
    look_at_the_tree("setup_tech_tree");
    follow({{"open_3", MenuCard::NONE}});
    tap(shell->input_target("start"));
    const Match *started = stage.root().find<Match>();
    ASSERT_TRUE(started && started != match);
    EXPECT_EQ(started->settings.sides, 4);
    EXPECT_EQ(started->menu, MenuMode::NONE);
}

// The match names the last seat of those who win.
TEST_F(FingerTest, an_allys_victory_is_mine) {
    play({{"sides", "4"}, {"teams", Value::List{1, 2, 1, 2}}});
    Command resign;
    resign.type = Action::RESIGN;
    for (const int32_t rival : {1, 3}) EXPECT_TRUE(match->world->order(rival, resign).ok());
    run(20);
    ASSERT_EQ(match->menu, MenuMode::END);
    EXPECT_EQ(match->current->match.winner, 2);
    const auto *title = dynamic_cast<const Label *>(shell->panel_of(ShellKit::MENU).children()[0].get());
    ASSERT_TRUE(title);
    EXPECT_EQ(title->text(), "Victory");
}

TEST_F(FingerTest, who_watches_the_others_reads_who_is_beaten) {
    play({{"sides", "4"}});
    match->settings.humans = {0, 1};  // so the match goes on without him
    const auto resign = [&](int32_t seat) {
        Command command;
        command.type = Action::RESIGN;
        EXPECT_TRUE(match->world->order(seat, command).ok());
        run(match->current->step + 5);
    };
    const std::function<bool(const Node &, const std::string &)> reads = [&](const Node &node, const std::string &text) {
        const auto *label = dynamic_cast<const Label *>(&node);
        const auto &below = node.children();
        return (label && label->text() == text) || std::any_of(below.begin(), below.end(), [&](const auto &child) { return reads(*child, text); });
    };
    resign(0);
    ASSERT_EQ(match->menu, MenuMode::END);
    EXPECT_TRUE(reads(*shell, "Rival 3 · Still fighting"));
    resign(2);
    EXPECT_TRUE(reads(*shell, "Rival 3 · Resigned"));
}

TEST(TechTreeModel, has_a_box_for_everything_that_is_trained) {
    const Content &content = *Content::shipped();
    const TechTreeModel tree(content);
    std::set<std::pair<int32_t, int32_t>> places;
    for (const TechTreeModel::Item &item : tree.items) {
        EXPECT_TRUE(places.insert({item.lane, item.age}).second) << item.key << " lies on another box";
        EXPECT_GE(item.age, 0) << item.key;
        const TechTreeModel::Group &group = tree.groups[size_t(item.group)];
        EXPECT_TRUE(item.lane >= group.first && item.lane < group.first + group.lanes) << item.key;
        EXPECT_FALSE(TechTreeInfo::of(item.key, tree, content).is_empty()) << item.key;
    }
    for (int32_t i = 0; i < content.buildings().count(); ++i)
        for (const Value &unit : content.buildings().row(i)["trains"].list()) {
            const Value &row = content.units().row(unit.text());
            if (unit.text() == "chariot" || !row["availability"]["enabled"].boolean(true) ||
                row["building"].text() != content.buildings().ids[size_t(i)])
                continue;
            EXPECT_TRUE(tree.item("unit:" + unit.text())) << unit.text();
        }
    EXPECT_EQ(tree.groups[0].id, "barracks");
    EXPECT_EQ(tree.groups.back().id, TechTreeModel::STANDING);
    EXPECT_EQ(tree.item("building:farm_plot"), nullptr);
    EXPECT_EQ(std::vector<std::string>(std::begin(ArtBindings::AGE_IDS), std::end(ArtBindings::AGE_IDS)), content.ages().ids)
        << "the pictures go by these places";
}

TEST(TechTreeModel, tells_what_an_upgrade_really_costs) {
    const Content &content = *Content::shipped();
    const TechTreeModel tree(content);
    // A forager costs 50 food, and the row that makes one names no cost.
    const std::vector<std::string> lines = TechTreeInfo::of("unit:forager", tree, content).lines;
    EXPECT_TRUE(
        std::any_of(lines.begin(), lines.end(), [](const std::string &line) { return line.find("for 100 food.") != std::string::npos; }));
    EXPECT_EQ(TechTreeInfo::of("age:0", tree, content).lines[0], "Every match can start here.");
    for (const char *nothing : {"", "age:10", "group:99", "unit:nobody", "nonsense"})
        EXPECT_TRUE(TechTreeInfo::of(nothing, tree, content).is_empty()) << nothing;
}

TEST(TechTree, fits_its_rows_to_the_height_of_the_window) {
    EXPECT_FLOAT_EQ(TechTree::zoom_for(1140, 10, false), 1.0f);
    EXPECT_FLOAT_EQ(TechTree::zoom_for(2000, 10, false), 1.25f);
    EXPECT_FLOAT_EQ(TechTree::zoom_for(600, 10, false), 0.85f);
    EXPECT_FLOAT_EQ(TechTree::zoom_for(390, 10, true), 0.9f);
}

TEST(Title, can_be_used_with_keys_alone) {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    TitleScreen &title = stage.root().make<TitleScreen>();
    std::string asked;
    title.open_requested.connect([&](std::string scene, Value::Dict, std::string text) { asked = scene + " " + text; });
    const auto key = [&](int32_t code) {
        stage.handle({.kind = InputEvent::Kind::KEY, .pressed = true, .key = code});
        stage.frame(0.01);
    };
    for (size_t i = 0; title.items[i] != "settings"; ++i) key(Key::DOWN);
    key(Key::ENTER);
    EXPECT_EQ(title.page, TitleScreen::Page::SETTINGS);
    EXPECT_TRUE(title.target("option_music"));
    key(Key::ESCAPE);
    EXPECT_EQ(title.page, TitleScreen::Page::NONE);
    EXPECT_TRUE(title.target("settings")->is_focused());
    while (!title.target("new_game")->is_focused()) key(Key::UP);
    key(Key::SPACE);
    EXPECT_EQ(asked, "match loading_setup");
}

static int count_nodes(const Node &node) {
    int sum = 1;
    for (const auto &child : node.children()) sum += count_nodes(*child);
    return sum;
}

TEST(Title, leads_from_match_to_match_and_leaves_nothing_behind) {
    Window window{{"", 640, 360, true}};
    Stage stage{window};
    stage.root().make<Match>().parameters = {{"map", "plains"}, {"seed", "5"}};
    int nodes = 0;
    for (int match = 0; match < 3; ++match) {
        Match *playing = stage.root().find<Match>();
        ASSERT_TRUE(playing->world);
        LoadingCard::cover_then(*playing, "loading_match", [playing] { playing->restart_match(playing->effective_parameters()); });
        stage.frame(0.01);
        stage.frame(0.01);
        if (match == 0) nodes = count_nodes(stage.root());
        EXPECT_EQ(count_nodes(stage.root()), nodes);
        EXPECT_TRUE(stage.group(LoadingCard::GROUP).empty());
    }
}

// Each of ten matches is begun, saved, played on from there, and left for the title.
TEST(Title, ten_matches_leave_the_memory_as_it_was) {
    Window window{{"", 640, 360, true}};
    Stage stage{window};
    Boot &boot = stage.root().make<Boot>();
    const auto frames = [&] {
        for (int i = 0; i < 3; ++i) stage.frame(0.01);
    };
    int nodes = 0;
    size_t bytes = 0;
    for (int round = 1; round <= 10; ++round) {
        SCOPED_TRACE(round);
        boot.open("match", {{"map", "plains"}, {"seed", "5"}, {"view", "flat"}});
        frames();
        Match *match = stage.root().find<Match>();
        ASSERT_TRUE(match && match->save_game(Saves::slot_path(0)));
        match->load_game(Saves::slot_path(0));
        frames();
        ASSERT_NE(stage.root().find<Match>(), match);
        stage.root().find<Match>()->to_main_menu();
        frames();
        ASSERT_TRUE(stage.root().find<TitleScreen>() && !stage.root().find<Match>());
        const size_t used = mallinfo2().uordblks;
        if (round == 2) nodes = count_nodes(stage.root()), bytes = used;  // what is loaded once is there now
        if (round <= 2) continue;
        EXPECT_EQ(count_nodes(stage.root()), nodes);
        EXPECT_LT(used, bytes + (1 << 20));
    }
}
