#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <random>

#include "../full_disk.h"
#include "engine/core/files.h"
#include "engine/core/state.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "player/prefs.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/scenario.h"
#include "ui/menus/menus.h"
#include "ui/menus/save_lines.h"
#include "view/height_field.h"

namespace fs = std::filesystem;
using List = Value::List;

// Saves of all tests go to a folder of their own, which goes with them.
static const std::string FOLDER = [] {
    const fs::path folder = fs::temp_directory_path() / ("velkorin_test_" + std::to_string(std::random_device{}()));
    setenv("VELKORIN_USER", folder.c_str(), 1);
    std::atexit([] {
        std::error_code ignored;
        fs::remove_all(std::getenv("VELKORIN_USER"), ignored);
    });
    return folder.string();
}();

// Sends its first unit to and fro. Its decisions pause as often as the driver lets them.
struct ScriptedRival : Rival {
    ScriptedRival(int32_t player, std::string &log) : player(player), log(log) {}
    int32_t player;
    std::string &log;
    int32_t decisions = 0, at = 0;
    SnapshotPtr seen;
    const RivalChannel *channel = nullptr;

    bool completed(const SnapshotPtr &snapshot, const RivalChannel &to, const Pause &pause) override {
        seen = snapshot;
        channel = &to;
        at = 0;
        return resume(pause);
    }
    bool resume(const Pause &pause) override {
        for (; at < 3; ++at)
            if (pause()) return ++at, log += "p", false;
        log += "r" + std::to_string(player);
        if (++decisions % 10 == 0)
            for (int32_t i = 0; i < seen->unit_count(); ++i)
                if (seen->alive[size_t(i)] && seen->owner[size_t(i)] == player) {
                    Command command;
                    command.type = Action::MOVE;
                    command.units = std::vector<Ref>{{i, seen->generation[size_t(i)]}};
                    command.position = Vec2{float(40 + decisions % 40), 60};
                    channel->order(player, command);
                    break;
                }
        return true;
    }
    std::string save() const override { return std::to_string(decisions); }
    std::string restore(std::string_view bytes) override { return decisions = std::atoi(std::string(bytes).c_str()), ""; }
};

struct DriverTest : testing::Test {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    std::string log;

    DriverTest() { Prefs::use_document(""); }
    ~DriverTest() override { std::error_code ignored; fs::remove_all(FOLDER, ignored); }

    // On a small map of its own, which the same parameters make again.
    Match &play(Value::Dict parameters = {}) {
        if (!parameters.contains("map")) parameters["map"] = "plains";
        auto made = std::make_unique<Match>();
        made->parameters = std::move(parameters);
        made->make_rival = [this](const RivalSeat &seat, const auto &) { return std::make_unique<ScriptedRival>(seat.player, log); };
        return stage.root().add(std::move(made));
    }
    void run(Match &match, int64_t until) {
        // On a busy machine a frame may end before its step: that one is finished first.
        while (match.current->step < until && !match.paused) match.advance_frame(match.accumulator < 0.0999 ? 0.1 : 0.0);
    }
};

TEST(UprightWindow, shows_more_than_the_town_centre) {
    Prefs::use_document("");
    Window window{{"", 390, 844, true}};
    Stage stage{window};
    auto made = std::make_unique<Match>();
    made->parameters = {{"map", "plains"}, {"rival", "none"}, {"view", "flat"}};
    const Match &match = stage.root().add(std::move(made));
    const std::optional<Vec3> left = match.camera->ground_point({0, 422}), right = match.camera->ground_point({390, 422});
    ASSERT_TRUE(left && right);
    EXPECT_GT(right->x - left->x, 30);
}

TEST_F(DriverTest, a_step_waits_for_thoughts_and_is_told_once_they_are_done) {
    Match &match = play();
    match.rivals.join(0, std::make_unique<ScriptedRival>(0, log));
    match.completed_step.connect([&](SnapshotPtr s) {
        EXPECT_EQ(s, match.current);
        log += "c";
    });
    run(match, 2);
    EXPECT_EQ(log, "r1r0cr1r0c");  // without a window nobody pauses

    log.clear();
    match.spread_thinking = 1;
    RivalTurn turn;  // asked to stop at every chance
    turn.join(0, std::make_unique<ScriptedRival>(0, log));
    turn.begin(match.current);
    while (!turn.think([] { return true; })) {}
    EXPECT_EQ(log, "pppr0");

    log.clear();
    turn.begin(match.current);
    EXPECT_FALSE(turn.think([] { return true; }));
    auto stranger = std::make_unique<ScriptedRival>(0, log);
    const ScriptedRival &seated = *stranger;
    turn.join(0, std::move(stranger));  // he takes the seat in the middle of a thought, and begins with his own
    EXPECT_TRUE(turn.think([] { return false; }));
    EXPECT_EQ(seated.seen, match.current);

    auto beaten = std::make_shared<Snapshot>(*match.current);
    beaten->match.out[0] = 1;
    turn.begin(beaten);
    EXPECT_TRUE(turn.seats.empty());
}

TEST_F(DriverTest, a_save_from_the_middle_of_a_step_goes_on_like_the_match) {
    const std::string path = Saves::slot_path(1);
    Match &match = play({{"seed", "11"}, {"start_age", "2"}, {"wildlife", "on"}});  // wolves are kinds that other matches lack
    run(match, 120);
    match.world->begin_step();  // as a frame leaves it that ran out of time
    match.world->run_slice(1);
    match.active = true;
    match.orders->groups[2].units = {{0, 1}};
    ASSERT_TRUE(match.save_game(path));
    EXPECT_EQ(match.current->step, 121);

    Match &loaded = play(Saves::parameters_for(path));
    EXPECT_EQ(loaded.current->step, 121);
    EXPECT_EQ(loaded.settings.start_age, 2);
    EXPECT_EQ(loaded.orders->groups.get(2, {}), match.orders->groups[2]);
    EXPECT_TRUE(loaded.world->save() == match.world->save()) << "saved again, it is another match";
    for (int64_t step = 130; step <= 200; step += 10) {
        run(match, step);
        run(loaded, step);
        ASSERT_EQ(match.world->state_hash(), loaded.world->state_hash()) << "step " << step;
    }
    EXPECT_EQ(loaded.stats.seats[0].gathered, match.stats.seats[0].gathered);

    const Saves::Entry row = Saves::entries(false)[1];
    ASSERT_TRUE(row.exists());
    EXPECT_EQ(row.info->seconds, 12);
    EXPECT_EQ(Saves::describe(row, "Plains", "Bronze Age").rfind("Plains 256 m · Bronze Age · 0:12 · ", 0), 0u);
    EXPECT_EQ(Saves::latest(), path);
}

// Whatever land today's program makes of the seed, and whatever else was asked for.
TEST_F(DriverTest, a_save_brings_its_own_land) {
    const std::string path = Saves::slot_path(0);
    Match &match = play({{"seed", "11"}, {"sides", "3"}});
    const auto tree = std::find(match.map.terrain.begin(), match.map.terrain.end(), MapData::FOREST);
    ASSERT_NE(tree, match.map.terrain.end());
    match.world->topology.clear_forest(*match.world, int32_t(tree - match.map.terrain.begin()));
    ASSERT_TRUE(match.save_game(path));
    Match &loaded = play({{"load_from", path}, {"seed", "12"}, {"sides", "2"}, {"size", "256"}, {"turbo", "3"}});
    EXPECT_EQ(loaded.settings.seed, 11);
    EXPECT_EQ(loaded.turbo, 3);
    EXPECT_TRUE(loaded.map.terrain == match.map.terrain) << "as it was before the first tree fell";
    EXPECT_TRUE(loaded.map.height == match.map.height);

    testing::internal::CaptureStderr();
    play({{"load_from", "nowhere.dat"}});
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "There is no saved game nowhere.dat\n");
}

TEST_F(DriverTest, a_hidden_page_has_saved_its_match) {
    Match &match = play({{"player", "1"}});
    match.world->match_state.age = {1, 4};
    run(match, 25);
    EXPECT_TRUE(match.page_hidden());
    ASSERT_EQ(Saves::latest(), Saves::auto_path());
    EXPECT_EQ(Saves::read_info(Saves::auto_path())->seconds, 2);
    EXPECT_EQ(Saves::read_info(Saves::auto_path())->age, 4) << "the player's own";
}

TEST_F(DriverTest, each_match_keeps_a_place_of_its_own) {
    const auto leave = [&](Match &match, int64_t step) {
        match.world->step_index = step;
        run(match, step + 1);
        EXPECT_TRUE(match.page_hidden());
    };
    const auto waiting = [] {
        std::string all;
        for (const Saves::Entry &save : Saves::entries(true))
            if (save.exists()) all += save.slot + " " + std::to_string(save.info->seconds) + "  ";
        return all;
    };
    const auto newest = [] { return Saves::entries(true)[0].path; };
    leave(play(), 9000);
    leave(play(), 70);
    EXPECT_EQ(waiting(), "auto 7  earlier 900  ");
    leave(play(), 50);
    EXPECT_EQ(waiting(), "auto 5  earlier 7  oldest 900  ");
    leave(play(), 40);
    EXPECT_EQ(waiting(), "auto 4  earlier 5  oldest 900  ") << "a short match takes no long one's place";
    leave(play({{"load_from", newest()}}), 80);  // the same one goes on
    EXPECT_EQ(waiting(), "auto 8  earlier 5  oldest 900  ");
    Match &next = play();
    leave(next, 4000), leave(next, 5000);  // and another one, seen twice
    EXPECT_EQ(waiting(), "auto 500  earlier 8  oldest 900  ");
    write_file(newest(), read_file(newest())->substr(9));
    leave(play(), 60);
    EXPECT_EQ(waiting(), "auto 6  earlier 8  oldest 900  ") << "a damaged save is missed least";
    leave(play(), 6000), leave(play(), 7000), leave(play(), 8000);
    EXPECT_EQ(waiting(), "auto 800  earlier 700  oldest 600  ");
}

TEST_F(DriverTest, continues_the_newest_match_that_can_be_played_on) {
    Match &match = play();
    run(match, 20);
    const std::string first = Saves::slot_path(0), second = Saves::slot_path(1);
    ASSERT_TRUE(match.save_game(first));
    fs::last_write_time(first, fs::last_write_time(first) + std::chrono::hours(1));  // and then the clock was set back
    ASSERT_TRUE(match.save_game(second));
    EXPECT_EQ(Saves::latest(), second);

    const std::string sound = *read_file(second);
    const auto fault_of_second = [] { return Saves::entries(false)[1].fault; };
    write_file(second, sound.substr(0, sound.size() - 9));
    EXPECT_EQ(fault_of_second(), "save_damaged");
    SavedGame game;
    ASSERT_EQ(load_state(game, sound, 16 << 20), "");
    World other = *match.world;
    other.combat_tables.hp.pop_back();  // there was one kind of unit less
    game.world = other.save();
    write_file(second, save_state(game));
    EXPECT_EQ(fault_of_second(), "save_foreign");
    EXPECT_TRUE(Saves::parameters_for(second).empty());
    EXPECT_EQ(Saves::latest(), first);
}

TEST_F(DriverTest, nobody_is_led_back_into_a_match_that_he_has_lost) {
    for (const bool saved_before : {true, false}) {
        SCOPED_TRACE(saved_before);
        Match &match = play({{"sides", "3"}});
        run(match, 20);
        if (saved_before) {
            EXPECT_TRUE(match.page_hidden());
            EXPECT_EQ(Saves::latest(), Saves::auto_path());
        }
        match.autosaves = true;
        match.world->step_index = Match::AUTOSAVE_STEPS - 1;  // he is out in the step after which the match would save itself
        match.resign_match();
        run(match, Match::AUTOSAVE_STEPS);
        ASSERT_EQ(match.menu, Match::Menu::END);
        EXPECT_EQ(Saves::latest(), "");
        match.set_paused(false);  // and the others go on
        match.world->step_index = 2 * Match::AUTOSAVE_STEPS - 1;
        match.advance_frame(0.1), match.advance_frame(0.1);
        EXPECT_TRUE(match.page_hidden());
        match.free();  // waits for the background
        EXPECT_EQ(Saves::latest(), "");
    }
}

// As it was written when there were eight ages: bronze was the second, the future the eighth.
TEST_F(DriverTest, a_save_of_the_first_version_comes_with_its_ages_moved) {
    const std::string path = Saves::slot_path(2);
    Match &match = play({{"start_age", "2"}, {"end_age", "9"}});
    run(match, 20);
    ASSERT_TRUE(match.save_game(path));
    SavedGame game;
    ASSERT_EQ(load_state(game, *read_file(path), 64 << 20), "");
    World old = *match.world;
    old.match_state.age.assign(old.match_state.age.size(), 1);
    old.building_state.look.assign(old.building_state.look.size(), 1);
    for (SeatEntry &seat : old.match_state.players) seat.start_age = 1, seat.end_age = 7;
    Value::Dict settings = game.settings.dict();
    settings["start_age"] = 1;
    settings["end_age"] = 7;
    game.version = 1;
    game.settings = settings;
    game.world = old.save();
    for (MatchStats::Seat &seat : game.stats.seats) seat.ages = {{1, 0}};
    ASSERT_TRUE(write_file(path, save_state(game)));

    Match &loaded = play(Saves::parameters_for(path));
    EXPECT_EQ(loaded.settings.start_age, 2);
    EXPECT_EQ(loaded.settings.end_age, 9);
    EXPECT_EQ(loaded.stats.seats[0].ages[0].first, 2);
    EXPECT_EQ(loaded.world->step_index, 20);
    EXPECT_EQ(loaded.world->match_state.age, match.world->match_state.age);
    EXPECT_EQ(loaded.world->match_state.players[0].end_age, 9);
}

TEST_F(DriverTest, an_autosave_waits_for_the_rivals) {
    Match &match = play();
    match.autosaves = true;
    match.world->step_index = Match::AUTOSAVE_STEPS - 2;
    run(match, Match::AUTOSAVE_STEPS + 5);
    match.load_game();  // waits for the background
    const std::optional<SavedGame> saved = Saves::read(Saves::auto_path());
    ASSERT_TRUE(saved);
    EXPECT_EQ(*saved->rivals.find(1), "2");  // the second decision was about the saved step itself
}

TEST_F(DriverTest, a_match_saves_itself_every_five_minutes) {
    Match &match = play();
    match.autosaves = true;
    for (const int64_t minutes : {5, 10, 15}) {
        match.world->step_index = minutes * 600 - 2;
        run(match, minutes * 600 + 5);
        match.load_game("no such save");  // only waits for the background
        EXPECT_EQ(Saves::read_info(Saves::auto_path())->seconds, minutes * 60);
    }
}

TEST_F(DriverTest, a_hosts_match_takes_this_ones_place) {
    Match &match = play();
    run(match, 10);
    const std::string of_host = match.world->save();
    run(match, 60);
    match.accumulator = 0.04;
    ASSERT_EQ(match.world->restore(of_host), "");
    match.took_network_state();
    EXPECT_EQ(match.current->step, 10);
    EXPECT_EQ(match.accumulator, 0.04);
    match.advance_frame(0.01);
    int32_t own = 0;
    while (match.current->owner[size_t(own)] != match.local_player) ++own;
    EXPECT_EQ(match.view->unit_position(own), Height::on_ground(match.map, match.current->position(own)));  // nobody slides there
    run(match, 12);
    EXPECT_EQ(match.current->step, 12);
}

TEST_F(DriverTest, closing_the_window_keeps_the_match) {
    const auto close = [&] {
        stage.handle({.kind = InputEvent::Kind::QUIT});
    };
    Match &match = play();
    match.menu = Match::Menu::START;  // there is nothing to keep yet
    close();
    EXPECT_FALSE(Saves::any());
    match.menu = Match::Menu::NONE;
    run(match, 25);
    close();
    EXPECT_TRUE(stage.quit);
    ASSERT_EQ(Saves::latest(), Saves::auto_path());
    EXPECT_EQ(Saves::read_info(Saves::auto_path())->seconds, 2);
}

TEST(Cues, tell_of_an_attack_now_and_then) {
    Cues::Alarm alarm;
    std::string heard;
    for (const double second : {100.0, 110.0, 114.9, 115.0, 131.0}) heard += alarm.sounds(second) ? '!' : '.';
    EXPECT_EQ(heard, "!..!!");
}

TEST_F(DriverTest, a_failed_save_says_so_and_keeps_the_old_one) {
    const std::string path = Saves::slot_path(0);
    Match &match = play();
    ASSERT_TRUE(match.save_game(path));
    const std::string old = *read_file(path);
    run(match, 5);
    {
        const FullDisk full;
        EXPECT_FALSE(match.save_game(path));
    }
    EXPECT_EQ(*read_file(path), old);
    EXPECT_TRUE(match.save_game(path, true));  // in the background, while the match goes on
    run(match, 30);
    match.load_game(path);
    Match *again = stage.root().find<Match>();
    ASSERT_TRUE(again);
    EXPECT_EQ(again->current->step, 5);

    // Damaged or foreign files are no saves.
    write_file(path, old.substr(0, old.size() / 2));
    EXPECT_TRUE(Saves::parameters_for(path).empty());
}

TEST_F(DriverTest, who_loads_a_save_can_go_back_to_the_match_that_he_left) {
    Match &match = play();
    ASSERT_TRUE(match.save_game(Saves::slot_path(0)));
    run(match, 50);
    match.load_game(Saves::slot_path(0));
    Match *loaded = stage.root().find<Match>();
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->current->step, 0);
    run(*loaded, 20);
    loaded->load_game(Saves::auto_path());  // which isn't written over before it is read
    ASSERT_TRUE(stage.root().find<Match>());
    EXPECT_EQ(stage.root().find<Match>()->current->step, 50);
}

TEST_F(DriverTest, allies_win_together_and_others_play_on) {
    Match &match = play({{"sides", "4"}, {"teams", List{1, 2, 1, 2}}});
    auto over = std::make_shared<Snapshot>(*match.current);
    over->match.winner = 2;
    over->match.out = {0, 1, 0, 1};
    match.current = over;
    match.stats.seats[1].why_out = "resign";
    std::string told;
    for (const Outcome &row : match.outcomes()) told += row.name + (row.ally ? ", ally " : " ") + row.reason + (row.winner ? "! " : " ");
    EXPECT_EQ(told, "You winner! Rival 2 resignation Rival 3, ally winner! Rival 4 conquest ");
}

TEST_F(DriverTest, a_loaded_match_knows_who_had_given_up) {
    Match &match = play({{"sides", "3"}});
    Command resign;
    resign.type = Action::RESIGN;
    EXPECT_TRUE(match.world->order(1, resign).ok());
    run(match, 5);
    ASSERT_TRUE(match.save_game(Saves::slot_path(0)));
    EXPECT_EQ(play(Saves::parameters_for(Saves::slot_path(0))).outcomes()[1].reason, "resignation");
}

TEST_F(DriverTest, a_beaten_players_match_stands_still_while_others_could_play_on) {
    Match &match = play({{"sides", "3"}});
    Command resign;
    resign.type = Action::RESIGN;
    EXPECT_TRUE(match.world->order(0, resign).ok());
    run(match, 5);
    EXPECT_EQ(match.current->match.winner, -1);
    EXPECT_EQ(match.menu, Match::Menu::END);
    EXPECT_TRUE(match.paused);
}

TEST(MatchParameters, make_a_match_of_whatever_is_asked) {
    struct Case {
        const char *name;
        Value::Dict asked;
        int32_t sides, human, size, start_age, end_age;
    };
    for (const Case &c : {Case{"nothing", {}, 2, 0, 256, 0, 9}, Case{"too many", {{"sides", "9"}, {"player", "8"}}, 8, 7, 768, 0, 9},
                          Case{"too few", {{"sides", "1"}}, 2, 0, 256, 0, 9},
                          Case{"a size that is too small", {{"sides", "8"}, {"size", "256"}}, 8, 0, 768, 0, 9},
                          Case{"a measured match", {{"benchmark", "1"}}, 2, 0, 256, 1, 9},
                          Case{"an end before the start", {{"start_age", "5"}, {"end_age", "3"}}, 2, 0, 256, 5, 5}}) {
        SCOPED_TRACE(c.name);
        const MatchSettings s = MatchParameters::settings(c.asked, 10);
        EXPECT_EQ(s.sides, c.sides);
        EXPECT_EQ(s.human, c.human);
        EXPECT_EQ(s.size, c.size);
        EXPECT_EQ(s.start_age, c.start_age);
        EXPECT_EQ(s.end_age, c.end_age);
    }
    const MatchSettings hard = MatchParameters::settings({{"rival", "hard"}, {"sides", "3"}, {"levels", List{"easy"}}, {"humans", List{0, 1}}}, 10);
    EXPECT_EQ(hard.levels, (std::vector<std::string>{"standard", "hard", "hard"}));
    EXPECT_EQ(hard.humans.size(), 1u);  // people and maps come from a lobby alone
    const MatchSettings typed = MatchParameters::settings({{"sides", "3"}, {"levels", "easy,hard,none"}, {"teams", "1,2,1"}, {"colours", "4,0,7"}}, 10);
    EXPECT_EQ(typed.levels, (std::vector<std::string>{"easy", "hard", "none"}));
    EXPECT_EQ(typed.teams, (std::vector<int32_t>{1, 2, 1}));
    EXPECT_EQ(typed.colours, (std::vector<int32_t>{4, 0, 7}));
}

TEST(MatchParameters, last_choices_fill_the_new_game_card_only) {
    const Value::Dict choices{{"sides", 3}, {"human", 2}, {"levels", List{"hard", "hard", "standard"}}, {"map", "coast"}};
    EXPECT_EQ(MatchParameters::with_saved_choices({{"seed", "5"}}, choices, 77, 10), (Value::Dict{{"seed", "5"}}));
    const Value::Dict card = MatchParameters::with_saved_choices({{"menu", "start"}, {"player", "0"}, {"rival", "easy"}}, choices, 77, 10);
    EXPECT_EQ(card, (Value::Dict{{"menu", "start"}, {"player", "0"}, {"rival", "easy"}, {"sides", 3}, {"map", "coast"}, {"seed", 77}}));
}

TEST(MatchParameters, a_host_decides_the_match_and_nothing_else) {
    const Value::Dict own{{"scene", "match"}, {"teams", List{1, 1}}, {"wildlife", "on"}, {"load_from", "mine.dat"}, {"turbo", "8"}, {"relay", "r"}};
    const Value::Dict host{{"map", "coast"}, {"player", 1}, {"load_from", "/etc/passwd"}, {"tour", "1"}, {"turbo", 50}, {"net_bot", "1"}};
    EXPECT_EQ(MatchParameters::next_of_guest(own, host), (Value::Dict{{"scene", "match"}, {"relay", "r"}, {"player", 1}, {"map", "coast"}}));
    EXPECT_FALSE(MatchParameters::next(own, {}).contains("load_from"));
    EXPECT_FALSE(MatchParameters::effective(own, {}).contains("load_from")) << "who plays it again begins at the beginning";
}

TEST(Menus, map_codes_go_both_ways) {
    const MatchSettings s = MatchSettings::normalised({{"map", "great_rivers"}, {"size", 512}, {"sides", 4}});
    EXPECT_EQ(Menus::map_code(s), "GR512-4-600");
    const auto choice = Menus::parse_map_code("  gr512-4-600 ");
    ASSERT_TRUE(choice);
    EXPECT_EQ(choice->map + std::to_string(choice->seed), "great_rivers600");
    EXPECT_TRUE(Menus::parse_map_code("RA384-4-7"));
    for (const char *bad : {"", "GR512-7-600", "XX512-4-600", "GR512-4-12345678901", "GR512-4-+600", "GR512-4", "GR512-4--6", "GR-4-600",
                            "GR99999999999999999999-4-6", "GR512-99999999999999999999-6", "GR512-4-2147483648"})
        EXPECT_FALSE(Menus::parse_map_code(bad)) << bad;
}

TEST(Menus, choices_of_teams_levels_and_presets) {
    using Numbers = std::vector<int32_t>;
    EXPECT_EQ(Menus::teams_from_seats({1, 0, 1, 0}, 4), (Numbers{1, 6, 1, 8}));
    EXPECT_EQ(Menus::seats_from_teams({1, 6, 1, 8}, 4), (Numbers{1, 0, 1, 0}));
    EXPECT_EQ(Menus::seats_from_teams({7, 7, 3, 3}, 4), (Numbers{1, 1, 2, 2}));
    EXPECT_EQ(Menus::carry_levels({"standard", "hard", "easy"}, 0, 3, 1), (std::vector<std::string>{"hard", "standard", "easy"}));
    EXPECT_EQ(Menus::team_presets(7).size(), 3u);
    EXPECT_EQ(Menus::end_age_choices(12, 10), Numbers{9});
    MatchSettings s = MatchSettings::normalised({{"start_age", 0}, {"end_age", 9}});
    EXPECT_EQ(Menus::preset_of(s, 10), "standard");
    s.population_cap = 300;
    EXPECT_EQ(Menus::preset_of(s, 10), "custom");
    EXPECT_EQ(Menus::size_values(2).size(), 5u);
    EXPECT_EQ(Menus::clock_text(-5) + Menus::clock_text(3599) + Menus::clock_text(3600), "0:0059:591:00:00");
}

TEST(MatchStats, count_what_happened_since_the_start) {
    WorldSettings settings;
    settings.players.resize(2);
    settings.bare = true;
    World world = World::create(flat_map(Value::Dict{{"flat", 64}}), settings);
    MatchStats stats;
    stats.reset(2, world.content());
    auto now = std::make_shared<Snapshot>(*world.snapshot());
    const auto tell = [&](int64_t step, EventKind kind, const char *id = "") {
        now->step = step;
        StepEvent event;
        event.kind = kind;
        event.player = 0;
        event.raw.id = id;
        now->events = {event};
        stats.consume(*now);
        stats.consume(*now);  // the same step again counts nothing
    };
    now->match.resources[0] = 100;
    tell(1, EventKind::UNIT_TRAINED);
    now->match.resources[0] = 70;
    tell(2, EventKind::UNIT_TRAINED);
    now->match.resources[0] = 90;
    tell(3, EventKind::BUILDING_FINISHED, "gate");
    tell(299, EventKind::BUILDING_FINISHED, "house");
    now->match.age[0] = 3;
    tell(300, EventKind::AGE_REACHED);
    const MatchStats::Seat &seat = stats.seats[0];
    EXPECT_EQ(seat.made, 1);
    EXPECT_EQ(seat.built, 1);
    EXPECT_EQ(seat.gathered, 20.0);
    EXPECT_EQ(seat.ages, (std::vector<std::pair<int32_t, int32_t>>{{3, 30}}));
    EXPECT_EQ(stats.sample_seconds, std::vector<int32_t>{30});
    EXPECT_EQ(seat.samples[MatchStats::GATHERED], std::vector<float>{20.0f});
}

TEST(MatchStats, count_who_lives_in_a_house_and_burns_with_it) {
    WorldSettings settings;
    settings.players.resize(2);
    settings.bare = true;
    const MapData map = flat_map(Value::Dict{{"flat", 64}});
    World world = World::create(map, settings);
    MatchStats stats;
    stats.reset(2, world.content());
    const int32_t hall = world.add_content_building(0, "town_centre", map.cell_at({64, 64}));
    world.building_state.moved_in[hall] = 3;
    const auto step = [&](int64_t number) {
        world.step_index = number - 1;
        world.step();
        stats.consume(*world.snapshot());
    };
    step(300);
    EXPECT_EQ(stats.seats[0].samples[MatchStats::CITIZENS], std::vector<float>{3.0f});
    world.structures.retire(world, hall, false);
    step(301);
    EXPECT_EQ(stats.seats[0].razed, 1);
    EXPECT_EQ(stats.seats[0].lost, 3);
}

TEST_F(DriverTest, a_test_runs_ahead_holds_still_and_hands_the_match_back) {
    Match &other = play();
    EXPECT_EQ(Value(other.drawing_control({{"mode", "normal"}}))["reason"].text(), "tour_requires_url_flag");

    Match &match = play({{"tour", "1"}});
    const auto refusal = [&](Value::Dict payload) { return Value(match.drawing_control(std::move(payload)))["reason"].text(); };
    for (const Value &turbo : {Value(0), Value(1001), Value(2.5), Value("50")})
        EXPECT_EQ(refusal({{"mode", "fast"}, {"turbo", turbo}}), "invalid_turbo");
    for (const Value &stop : {Value(-2), Value(3.5)}) EXPECT_EQ(refusal({{"mode", "fast"}, {"turbo", 5}, {"stop_step", stop}}), "invalid_stop_step");
    EXPECT_EQ(refusal({{"mode", "slow"}}), "invalid_mode");

    match.paused = true;
    match.drawing_control({{"mode", "fast"}, {"turbo", 7.0}, {"stop_step", 20}});
    EXPECT_FALSE(stage.draws);
    for (int i = 0; i < 5; ++i) match.advance_frame(0.01);
    const Value still = match.drawing_control({{"mode", "capture"}});
    EXPECT_EQ(still["steps"], Value(20));
    EXPECT_TRUE(still["paused"].boolean() && still["draw_enabled"].boolean());
    match.paused = false;
    const Value back = match.drawing_control({{"mode", "normal"}});
    EXPECT_TRUE(back["paused"].boolean());  // as before the first request
    EXPECT_EQ(back["turbo"], Value(0));
    EXPECT_EQ(match.stop_step, -1);
}
