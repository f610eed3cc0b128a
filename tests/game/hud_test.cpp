#include <gtest/gtest.h>

#include "engine/ui/stage.h"
#include "play/match.h"
#include "play/sim_adapter.h"
#include "sim/setup/scenario.h"
#include "ui/data/command_record.h"
#include "ui/hud/age_banner.h"
#include "ui/hud/minimap.h"
#include "ui/hud/shell.h"
#include "ui/hud/stats_graph.h"
#include "view/age_celebration.h"
#include "view/camera_projection.h"
#include "view/rts_camera.h"

// A match that is what the test says, and keeps what the player wants of it.
struct SampleMatch : DataInterface {
    HudSnapshot now;
    std::vector<HudIntent> wishes;
    bool takes = true;

    SampleMatch() {
        now.real_adapter = true;
        now.resources = {{{"food", 500, 3}, {"wood", 500, 3}, {"stone", 100, 0}, {"gold", 100, 0}, {"iron", 0, 0}}};
        now.age = "stone";
        now.selection.kind = SelectionCard::Kind::BUILDING;
        now.selection.name = "barracks";
        now.selection.progress = 1.0;
        now.orders = {order("stop", 'H', true)};
    }
    static HudCommand order(const char *name, int32_t key, bool ready) {
        HudCommand made;
        made.blank = false;
        made.name = made.glyph = made.request.entry.id = name;
        made.key = key;
        made.availability = ready ? HudCommand::Availability::READY : HudCommand::Availability::DISABLED;
        return made;
    }
    HudSnapshotPtr snapshot() override { return std::make_shared<HudSnapshot>(now); }
    bool dispatch(const HudIntent &wish) override { return wishes.push_back(wish), takes; }
};

struct HudTest : testing::Test {
    explicit HudTest(int width = 1600, int height = 900) : window({"", width, height, true}) {}
    Window window;
    Stage stage{window};
    SampleMatch match;
    Shell *shell = nullptr;

    Shell &show() { return *(shell = &stage.root().make<Layer>(10).make<Shell>(&match)); }
    void step() {
        ++match.now.step;
        shell->refresh_step();
    }
    void pointer(Point at, bool pressed, InputEvent::Button button = InputEvent::LEFT, bool shift = false) {
        stage.handle({.kind = InputEvent::Kind::BUTTON, .button = button, .pressed = pressed, .shift = shift, .position = at});
    }
    Point middle(const std::string &target) {
        const Control *control = shell->input_target(target);
        EXPECT_TRUE(control) << target;
        return control ? control->on_screen().centre() : Point{};
    }
    void click(const std::string &target, InputEvent::Button button = InputEvent::LEFT, bool shift = false) {
        const Point at = middle(target);
        pointer(at, true, button, shift), pointer(at, false, button, shift);
    }
    bool key(int32_t code, bool shift = false) {
        InputEvent event{.kind = InputEvent::Kind::KEY, .pressed = true, .shift = shift, .key = code};
        const size_t before = match.wishes.size();
        stage.handle(event);
        return match.wishes.size() > before;
    }
    int64_t rebuilt() const {
        int64_t sum = 0;
        for (int i = 0; i < ShellKit::SECTIONS; ++i) sum += shell->section_rebuilds(ShellKit::Section(i));
        return sum;
    }
};

TEST_F(HudTest, a_quiet_town_builds_nothing_anew) {
    match.now.improvements.queue = {{"clubman", "attack", {}, 60.0}};
    match.now.selection.queue = {{0, "clubman", 0.0, 20}};
    show();
    const int64_t full = shell->full_rebuilds, sections = rebuilt();
    for (int i = 0; i < 600; ++i) {
        HudSnapshot &s = match.now;
        s.game_seconds = s.step / 10;
        s.resources[0].amount += 0.5;
        s.improvements.queue[0].remaining -= 0.1;
        s.selection.hp += 0.5;
        s.selection.queue[0].progress += 0.001;
        s.idle_citizens = i % 3;
        step();
    }
    EXPECT_EQ(shell->full_rebuilds, full);
    EXPECT_EQ(rebuilt(), sections);
    EXPECT_EQ(dynamic_cast<Label *>(shell->input_target("resource_amount_food"))->text(), "800");
}

TEST_F(HudTest, an_improved_kind_shows_all_its_values_whole) {
    HudImprovements &all = match.now.improvements;
    all.attributes = {"attack", "hit_points", "armour", "speed", "range"};
    all.types = {{"archer", {15.5, 1110, 1, 3.3, 16}, {16.1, 1220.5, 1.5, 3.33, 16.5}, {1, 1, 1, 1, 1}, 5, 10, ""}};
    show();
    std::vector<std::string> values;
    for (const auto &part : shell->panel_of(ShellKit::SELECTION).children()) {
        const Label *line = dynamic_cast<const Label *>(part.get());
        if (!line) continue;
        if (line->text().starts_with("Points")) {
            EXPECT_FALSE(line->tooltip.starts_with(line->text())) << "it tells what points are";
        }
        if (line->text().find('>') == std::string::npos) continue;
        values.push_back(line->tooltip + " " + line->text());
        EXPECT_LE(line->font()->width(line->text(), line->font_size()), line->size().x) << line->text();
    }
    EXPECT_EQ(values, (std::vector<std::string>{"Attack 15.5>16.1", "Hit points 1110.0>1220.5", "Armour 1.0>1.5", "Speed 3.30>3.33",
                                                "Range 16.0>16.5"}));
}

TEST_F(HudTest, no_press_is_lost_while_the_card_changes) {
    show();
    for (int i = 0; i < 20; ++i) {
        const Point at = middle("order_stop");
        pointer(at, true);
        match.now.selection.count = i;  // a new card between press and release
        step();
        stage.frame(0.1);
        pointer(at, false);
    }
    EXPECT_EQ(match.wishes.size(), 20u);
    EXPECT_GE(shell->section_rebuilds(ShellKit::SELECTION), 19);
}

TEST_F(HudTest, steps_leave_an_open_card_alone) {
    show();
    match.now.menu = MenuMode::PAUSE;
    step();
    const int64_t built = shell->section_rebuilds(ShellKit::MENU);
    match.now.notifications = {{"notice_idle", {}, {}, -1, ""}};
    match.now.orders[0].availability = HudCommand::Availability::DISABLED;
    step();
    EXPECT_EQ(shell->section_rebuilds(ShellKit::MENU), built);
    shell->refresh();  // the card itself has changed
    EXPECT_EQ(shell->section_rebuilds(ShellKit::MENU), built + 1);
    EXPECT_FALSE(shell->panel_of(ShellKit::SELECTION).visible);
    EXPECT_TRUE(shell->blocks_world_pointer({800, 450}));
    match.now.menu = MenuMode::NONE;
    step();
    EXPECT_TRUE(shell->panel_of(ShellKit::SELECTION).visible);
    EXPECT_FALSE(shell->blocks_world_pointer({800, 450}));
}

TEST_F(HudTest, hints_let_clicks_through_to_the_land) {
    match.now.reason = "not_enough_wood";
    match.now.notifications = {{"notice_attacked", Vec2{5, 5}, {}, -1, ""}};
    show();
    const Rect panel = shell->panel_of(ShellKit::NOTIFICATIONS).on_screen();
    EXPECT_FALSE(shell->blocks_world_pointer(panel.end() - Point{9, 9}));
    EXPECT_TRUE(shell->blocks_world_pointer(middle("notice_0")));
    EXPECT_TRUE(shell->blocks_world_pointer(shell->panel_of(ShellKit::SELECTION).on_screen().centre()));
}

TEST_F(HudTest, notices_lead_to_what_they_tell_of) {
    match.now.notifications = {{"notice_attacked", Vec2{5, 6}, {}, -1, ""}, {"notice_idle", Vec2{7, 8}, {}, -1, ""}};
    show();
    click("notice_0"), click("notice_1");
    ASSERT_EQ(match.wishes.size(), 2u);
    EXPECT_EQ(match.wishes[0], (HudIntent{.action = HudIntent::NOTICE, .point = {5, 6}}));
    EXPECT_EQ(match.wishes[1].action, HudIntent::IDLE_CITIZEN);
}

TEST_F(HudTest, fingers_have_buttons_for_what_keys_do) {
    match.now.fingers.emplace().groups = {0, 5, 0};
    show();
    click("hold_shift"), click("all_soldiers"), click("saved_group_1"), click("saved_group_2");
    pointer(middle("saved_group_2"), true);
    stage.frame(0.3), stage.frame(0.3);
    pointer(middle("saved_group_2"), false);
    std::vector<std::string> wishes;
    for (const HudIntent &wish : match.wishes)
        wishes.push_back(std::string(name_of(wish.action)) + (wish.index < 0 ? "" : std::to_string(wish.index)));
    EXPECT_EQ(wishes, (std::vector<std::string>{"hold_shift", "all_soldiers", "choose_saved2", "save_chosen2"}));

    const auto lit = [&] { return shell->input_target("hold_shift")->find<Panel>(); };
    EXPECT_FALSE(lit()->visible);
    match.now.fingers->adds = true;
    step();
    EXPECT_TRUE(lit()->visible);
    shell->ui_scale = 1.0f;  // as a turned device, it builds everything anew
    stage.frame(0.01);
    EXPECT_TRUE(lit()->visible && lit()->find<Label>()) << "the lit disc has a sign of its own";
}

TEST_F(HudTest, the_disc_for_idle_citizens_leaves_the_land_beside_it_to_fingers_while_nobody_is_idle) {
    match.now.fingers.emplace();
    match.now.idle_citizens = 2;
    show();
    const Control *disc = shell->input_target("idle_citizen");
    const Point beside = disc->on_screen().centre() + Point{0, disc->size().y / 2 + 5};
    EXPECT_EQ(stage.interface.under_finger(beside), disc);
    match.now.idle_citizens = 0;
    step();
    EXPECT_NE(stage.interface.under_finger(beside), disc);
    click("idle_citizen");
    EXPECT_TRUE(match.wishes.empty()) << "who is chosen stays so";
}

TEST_F(HudTest, keys_find_the_first_order_that_is_ready) {
    match.now.orders = {SampleMatch::order("unload", 'U', false), SampleMatch::order("move_out", 'U', true), SampleMatch::order("bell", 'K', false),
                        SampleMatch::order("gate", 'K', false)};
    match.now.commands[2] = SampleMatch::order("clubman", 'R', false);
    show();
    EXPECT_TRUE(key('U'));
    EXPECT_EQ(match.wishes.back().request.entry.id, "move_out");
    EXPECT_TRUE(key('K'));
    EXPECT_EQ(match.wishes.back().request.entry.id, "bell");
    EXPECT_TRUE(key('R'));  // not ready, but the match says why
    EXPECT_EQ(shell->dispatched_intents, 1);
    EXPECT_FALSE(key('Q'));  // an empty cell
    EXPECT_TRUE(key(Key::TAB));
    EXPECT_EQ(match.wishes.back().action, HudIntent::PAGE);
}

TEST_F(HudTest, equal_things_in_a_queue_share_a_tile) {
    match.now.selection.queue = {{0, "a", 0.5, 9}, {1, "b", 0, 0}, {2, "b", 0, 0}, {3, "b", 0, 0}, {4, "a", 0, 0}};
    show();
    EXPECT_EQ(shell->input_target("cancel_queue_1"), shell->input_target("cancel_queue_3"));
    EXPECT_NE(shell->input_target("cancel_queue_3"), shell->input_target("cancel_queue_4"));
    click("cancel_queue_1");
    EXPECT_EQ(match.wishes.back().action, HudIntent::CANCEL_QUEUE);
    EXPECT_EQ(match.wishes.back().index, 3);
    click("cancel_queue_1");  // the match hasn't moved the queue up yet
    EXPECT_EQ(match.wishes.back().index, 2);
}

TEST_F(HudTest, a_right_click_takes_units_off_the_queue) {
    match.now.commands[0] = SampleMatch::order("clubman", 'Q', true);
    match.now.commands[0].id = "clubman";
    match.now.commands[0].glyph_group = "train";
    show();
    click("cell_0", InputEvent::RIGHT);
    EXPECT_TRUE(match.wishes.empty());  // none is queued
    match.now.selection.queued = {{"clubman", 7}};
    step();
    click("cell_0", InputEvent::RIGHT, true);
    EXPECT_EQ(match.wishes.back().action, HudIntent::UNQUEUE);
    EXPECT_EQ(match.wishes.back().count, 5);
}

TEST_F(HudTest, tribute_tells_what_it_costs) {
    match.now.tribute = HudTribute{true, 0.25, {{1, Colour{}, false}, {2, Colour{}, true}}};
    match.now.notifications = {{"notice_idle", {}, {}, -1, ""}};
    show();
    EXPECT_FALSE(shell->panel_of(ShellKit::NOTIFICATIONS).visible);
    click("tribute_amount_500");
    EXPECT_EQ(shell->input_target("tribute_2_food")->tooltip, "Send 500 Food to side 3 (costs you 625)");
    click("tribute_2_food");
    EXPECT_EQ(match.wishes.back().action, HudIntent::TRIBUTE);
    EXPECT_EQ(match.wishes.back().seat, 2);
    EXPECT_EQ(match.wishes.back().resource, 0);
    EXPECT_EQ(match.wishes.back().amount, 500);

    const Label &foot = dynamic_cast<Label &>(*shell->input_target("tribute_note"));
    match.now.reason = "not_enough_food";
    step();
    EXPECT_EQ(foot.text(), Strings::text("not_enough_food"));
    match.now.reason = "";
    step();
    EXPECT_EQ(foot.text(), "500 sent costs you 625: the carriers take 25%.");
    EXPECT_TRUE(key(Key::ESCAPE));
    EXPECT_EQ(match.wishes.back().action, HudIntent::TRIBUTE_OPEN);
}

TEST_F(HudTest, many_kinds_of_unit_are_turned_like_pages) {
    match.now.selection = {};
    match.now.selection.kind = SelectionCard::Kind::SOLDIERS;
    match.now.selection.name = "selected_units";
    for (const char *id : {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j", "k", "l", "m", "n", "o", "p"})
        match.now.selection.groups.push_back({id, 2});
    show();
    EXPECT_TRUE(shell->input_target("group_a"));
    EXPECT_FALSE(shell->input_target("group_p"));
    click("next_groups");
    EXPECT_TRUE(shell->input_target("group_p"));
    click("next_groups");
    EXPECT_TRUE(shell->input_target("group_a"));
}

// In a window of this width there is little room for them beside the unit's name.
TEST_F(HudTest, a_units_figures_stay_on_its_card) {
    match.now.selection = {};
    match.now.selection.kind = SelectionCard::Kind::UNIT;
    const Control &card = show().panel_of(ShellKit::SELECTION);
    bool found = false;
    for (const auto &child : card.children())
        if (const auto *figure = dynamic_cast<const Control *>(child.get()); figure && figure->tooltip == "Speed") {
            found = true;
            EXPECT_LE(figure->on_screen().end().x, card.on_screen().end().x);
        }
    EXPECT_TRUE(found);
}

struct PhoneHudTest : HudTest {
    PhoneHudTest() : HudTest(667, 375) {}
};

TEST_F(PhoneHudTest, a_finger_reaches_every_order) {
    match.now.fingers.emplace();
    match.now.orders.clear();
    for (const char *id : {"a", "b", "c", "d", "e", "f", "g", "h", "i"}) match.now.orders.push_back(SampleMatch::order(id, 0, true));
    show();
    std::string reached;
    for (int page = 0; page < 2; ++page) {
        for (const HudCommand &order : match.now.orders)
            if (shell->input_target("order_" + order.name)->visible) click("order_" + order.name), reached += match.wishes.back().request.entry.id;
        click("next_orders");
    }
    EXPECT_EQ(reached, "abcdefghi");
}

TEST_F(HudTest, refused_cells_are_told_one_after_the_other) {
    PlacementPreview &placing = match.now.placement;
    placing.id = "house";
    placing.cells = {7, 8, 9};
    placing.verdicts = {Verdict{"not_explored"}, Verdict{}, Verdict{"cannot_build_here"}};
    match.now.notifications = {{"notice_idle", {}, {}, -1, ""}};
    show();
    const Panel &panel = shell->panel_of(ShellKit::NOTIFICATIONS);
    EXPECT_EQ(panel.size().y, 65);
    EXPECT_EQ(panel.tooltip, "Cell 7: Ground not explored");
    click("next_bad_cell");
    EXPECT_EQ(panel.tooltip, "Cell 9: Cannot build here");
    click("next_bad_cell");
    EXPECT_EQ(panel.tooltip, "Cell 7: Ground not explored");
    placing.cells.clear(), placing.verdicts.clear();  // no finger has said where
    step();
    EXPECT_EQ(panel.size().y, 26);
    placing = {};
    match.now.reason = "not_enough_food";
    step();
    EXPECT_EQ(panel.size().y, 6 + 21 + 21);
    EXPECT_EQ(panel.tooltip, "");
}

TEST_F(HudTest, hints_go_when_what_they_tell_of_is_over) {
    match.now.selection.hint = "production_hint_trader";
    match.now.awaits = "await_build";  // its button lies under another tab
    show();
    const auto last_text = [&](ShellKit::Section section) {
        return dynamic_cast<const Label &>(*shell->panel_of(section).children().back()).text();
    };
    EXPECT_EQ(last_text(ShellKit::COMMANDS), Strings::text("production_hint_trader"));
    EXPECT_TRUE(shell->panel_of(ShellKit::TOOLTIP).visible);
    match.now.selection.hint.clear();
    match.now.awaits.clear();
    step();
    EXPECT_EQ(last_text(ShellKit::COMMANDS), Strings::text("production_hint_none"));
    EXPECT_FALSE(shell->panel_of(ShellKit::TOOLTIP).visible);
}

// With a real match below: a step comes between every press and its release, while an improvement is on its way.
TEST_F(HudTest, a_town_trains_as_often_as_its_button_is_pressed) {
    auto made = std::make_unique<Match>();
    made->parameters = {{"map", "plains"}, {"seed", "7"}};
    Match &town = stage.root().add(std::move(made));
    town.turbo = 1;  // a whole step a frame, however busy the machine is
    const Buildings &b = town.current->buildings;
    Selection chosen;
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.alive[size_t(i)] && b.owner[size_t(i)] == town.local_player) chosen.building = {i, b.generation[size_t(i)]};
    town.orders->select(chosen);
    shell = &stage.root().make<Layer>(10).make<Shell>(town.provider.get());
    const auto press = [&](const char *target) {
        const Point at = middle(target);
        pointer(at, true);
        town.advance_frame(0.1);
        shell->refresh_step();
        pointer(at, false);
        town.advance_frame(0.1);
        shell->refresh();
    };
    press("tab_improve");
    press("cell_0");
    press("tab_train");
    for (int i = 0; i < 5; ++i) press("cell_0");
    EXPECT_EQ(shell->snapshot->improvements.queue.size(), 1u);
    const std::vector<SelectionCard::QueueTile> &queue = shell->snapshot->selection.queue;
    ASSERT_EQ(queue.size(), 6u);
    EXPECT_EQ(queue[0].id, "advance");  // whatever is neither trained nor researched
    EXPECT_EQ(shell->input_target("cancel_queue_0")->tooltip, "Improve attack · Gatherer · Cancel queue entry");
    EXPECT_EQ(queue[5].id, "gatherer");
    EXPECT_EQ(dynamic_cast<Label *>(shell->input_target("resource_amount_food"))->text(), "10");  // 300 - 40 - 5 * 50
}

// A tooltip has two lines for what a command does, however long the names in it are.
TEST_F(HudTest, no_command_is_cut_short_in_its_tooltip) {
    const Content &content = *Content::shipped();
    std::map<std::string, CommandEntry> commands;  // by what they build or research, or what a line of units becomes
    for (const std::string &id : content.buildings().ids) commands[id].type = Action::BUILD, commands[id].id = id;
    for (const std::string &id : content.technologies().ids) commands[id].type = Action::RESEARCH, commands[id].id = id;
    for (const Value &row : content.source["upgrades"]["rearming"].list()) {
        CommandEntry &entry = commands[row["to"].text()];
        entry.type = Action::REARM;
        entry.to = row["to"].text();
        entry.from_units.push_back(row["from"].text());
    }
    show();
    for (const auto &[id, entry] : commands) {
        shell->hide_tooltip();
        WarInput::Request request;
        request.entry = entry;
        match.now.commands[0] = CommandRecord::made(request, content);
        step();
        shell->show_tooltip(0);
        const std::string &told = match.now.commands[0].description;
        const Label *shown = nullptr;
        for (const auto &child : shell->panel_of(ShellKit::TOOLTIP).children())
            if (const auto *line = dynamic_cast<const Label *>(child.get()); line && line->text() == told) shown = line;
        ASSERT_TRUE(shown) << id;
        EXPECT_LE(shown->font()->lines(told, shown->font_size(), shown->size().x).size(), 2u) << told;
    }
}

// Ground is drawn on the map alone; beyond it, the camera knows only the level it looks at.
struct DrawnMapOnly : CameraProjection {
    RtsCamera *eye;
    float metres = 256;
    explicit DrawnMapOnly(RtsCamera *eye) : eye(eye) {}
    std::optional<Vec3> ground_point(Point screen) override {
        const std::optional<Vec3> at = eye->ground_point(screen);
        return at && at->x >= 0 && at->z >= 0 && at->x <= metres && at->z <= metres ? at : std::nullopt;
    }
    Point screen_of(Vec3 place) override { return eye->screen_of(place); }
    std::optional<Vec3> unit_position(int32_t) override { return {}; }
    std::optional<double> unit_facing(int32_t) override { return {}; }
    const BuildingBoxes *building_boxes() override { return nullptr; }
    Camera *camera() override { return eye; }
    void focus_position(Vec3 place) override { eye->focus_position(place); }
};

// A pixel of the picture is a metre of the land.
TEST(Minimap, shows_enemies_only_where_they_are_seen) {
    const MapData land = flat_map(Value::Dict{{"flat", 64}});
    WorldSettings settings;
    settings.players.resize(2);
    settings.bare = true;
    World world = World::create(land, settings);
    struct Case { const char *name; bool lives; int32_t side; Vec2 place; bool shown; };
    const Case cases[] = {{"my soldier", true, 0, {30, 30}, true},  {"an enemy beside him", true, 1, {36, 30}, true},
                          {"a hidden enemy", true, 1, {100, 30}, false}, {"my house", false, 0, {30, 40}, true},
                          {"a house beside it", false, 1, {40, 40}, true}, {"a hidden house", false, 1, {100, 60}, false}};
    for (const Case &c : cases) {
        if (c.lives) world.spawn(c.side, "axeman", c.place);
        else world.add_content_building(c.side, "house", land.cell_at(c.place));
    }
    world.fog.refresh(world);

    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    Window window({"", 128, 128, false});
    Stage stage(window);
    Minimap &map = stage.root().make<Layer>(0).make<Minimap>();
    map.fill();
    const Colour colours[] = {Colour::hex("0000ff"), Colour::hex("ff0000")};
    HudMinimap data;
    data.map = &land, data.completed = world.snapshot(), data.colours.assign(std::begin(colours), std::end(colours));
    map.show(data, false);
    const Image picture = stage.picture();
    for (const Case &c : cases) {
        const uint8_t *pixel = picture.pixel(int(c.place.x), int(c.place.z));
        EXPECT_EQ(pixel[c.side == 0 ? 2 : 0] == 255, c.shown) << c.name;
    }
}

TEST_F(HudTest, the_minimap_outlines_the_view_everywhere) {
    MapData land;
    land.size_m = 256;
    RtsCamera &eye = stage.root().make<RtsCamera>();
    eye.set_map_bounds({{}, {256, 256}});
    DrawnMapOnly projection(&eye);
    match.now.minimap.map = &land;
    match.now.minimap.completed = std::make_shared<Snapshot>();
    match.now.minimap.camera = &projection;
    show();
    Minimap &map = dynamic_cast<Minimap &>(*shell->input_target("minimap"));
    for (const double distance : {RtsCamera::DEFAULT_DISTANCE, RtsCamera::MAX_DISTANCE})
        for (const Vec3 place : {Vec3{0, 0, 0}, Vec3{256, 0, 0}, Vec3{128, 0, 0}, Vec3{128, 0, 128}, Vec3{0, 0, 256}, Vec3{256, 0, 256}}) {
            eye.distance = eye.wanted_distance = distance;
            eye.focus_position(place);
            stage.frame(0.0);
            ASSERT_EQ(map.camera_polygon().size(), 5u) << place.x << " " << place.z << " from " << distance;
            for (const Vec2 at : map.camera_polygon()) EXPECT_TRUE(at.x >= 0 && at.x <= 1 && at.z >= 0 && at.z <= 1);
        }

    const Rect area = map.on_screen();
    pointer(area.centre(), true), pointer(area.centre(), false);
    EXPECT_EQ(match.wishes.back().action, HudIntent::MINIMAP);
    EXPECT_NEAR(match.wishes.back().point.x, 0.5f, 0.01f);
    pointer(area.end() - Point{1, 1}, true, InputEvent::RIGHT);
    EXPECT_EQ(match.wishes.back().action, HudIntent::MINIMAP_ORDER);
    EXPECT_NEAR(match.wishes.back().point.z, 1.0f, 0.02f);
}

TEST(AgeBanner, keeps_off_a_phones_panels) {
    Window window{{"", 844, 390, true}};
    Stage stage{window};
    AgeBanner &banner = stage.root().make<AgeBanner>();
    banner.ends_above = 233;
    banner.show_age("bronze", "Bronze");
    stage.frame(1.0);
    EXPECT_LE(banner.find<Label>("title")->on_screen().end().y, 233);
}

TEST(AgeBanner, comes_stays_and_goes) {
    EXPECT_EQ(AgeBanner::title_for("Middle Ages"), "Middle Ages");
    EXPECT_EQ(AgeBanner::title_for("Stone"), "The Stone Age");
    EXPECT_NEAR(AgeBanner::opacity_at(0.175), 0.5, 1e-6);
    EXPECT_NEAR(AgeBanner::emblem_scale_at(0.175), 1.09, 1e-6);
    EXPECT_EQ(AgeBanner::opacity_at(2.0), 1.0f);
    EXPECT_NEAR(AgeBanner::opacity_at(3.4), 0.5, 1e-6);
}

TEST(AgeCelebration, sparks_rise_fall_and_go_out) {
    for (int i = 0; i < AgeCelebration::SPARKS; ++i) {
        EXPECT_FALSE(AgeCelebration::spark(i, -0.01));
        EXPECT_GT(AgeCelebration::spark(i, 0.3)->flight.y, 0);
        EXPECT_LT(AgeCelebration::spark(i, 2.39)->place.y, 14);
        EXPECT_LT(AgeCelebration::spark(i, 2.39)->flight.y, 0.1);
        EXPECT_FALSE(AgeCelebration::spark(i, 2.6));
    }
}

TEST(StatsGraph, axes_end_on_round_numbers) {
    struct Case { double value, top; };
    for (const Case c : {Case{0, 1}, Case{4.5, 5}, Case{830, 1000}, Case{42000, 50000}, Case{2.2, 2.5}, Case{1000, 1000}})
        EXPECT_EQ(StatsGraph::nice_ceiling(c.value), c.top);
    EXPECT_EQ(StatsGraph::short_number(1250), "1.3k");  // halves go up
    EXPECT_EQ(StatsGraph::short_number(12500), "13k");
    EXPECT_EQ(StatsGraph::short_number(2.5), "3");
}
