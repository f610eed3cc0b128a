#include "sim/setup/match_factory.h"
#include "small_match.h"

TEST(Explore, only_scouts_on_land_and_at_once) {
    SmallMatch match;
    const int32_t scout = match.unit(0, "runner", {20, 20}), citizen = match.unit(0, "gatherer", {24, 20});
    const auto explore = [&](std::initializer_list<int32_t> units, bool queue) {
        return match.order(0, {{"type", "explore"}, {"units", match.refs(units)}, {"queue", queue}});
    };
    EXPECT_EQ(explore({}, false), "invalid_command");
    EXPECT_EQ(explore({scout, citizen}, false), "invalid_command");
    EXPECT_EQ(explore({scout}, true), "not_implemented");
    EXPECT_EQ(explore({scout}, false), "");
    match.steps(1);
    EXPECT_EQ(match.w.explore.slots(), std::vector<int32_t>{scout});
    match.order(0, {{"type", "stop"}, {"units", match.refs({scout})}});
    match.steps(1);
    EXPECT_TRUE(match.w.explore.slots().empty());
}

// Beyond the river nobody can walk, and the tower's surroundings are left alone.
TEST(Explore, uncovers_what_can_be_walked_to_and_keeps_clear_of_towers) {
    SmallMatch match({{"flat", 96}, {"cells", Value::List{Value::List{int64_t(MapData::DEEP), 70, 0, 73, 95}}}});
    World &w = match.w;
    const int32_t tower = match.building(1, "tower", 30, 60), scout = match.unit(0, "runner", {20, 20});
    const float whole = w.health[scout];
    match.order(0, {{"type", "explore"}, {"units", match.refs({scout})}});
    match.steps(1);
    while (!w.explore.slots().empty() && w.step_index < 4000) {
        w.step();
        ASSERT_GT(w.position(scout).distance_to(w.building_state.position[tower]), 12.0f) << w.step_index;
    }
    EXPECT_LT(w.step_index, 4000);
    EXPECT_EQ(w.health[scout], whole);
    int unseen = 0;
    for (int32_t tile = 0; tile < 48 * 48; ++tile)
        unseen += tile % 48 < 35 && w.fog.sight[0][tile] == FogState::UNEXPLORED;
    EXPECT_EQ(unseen, 0);
    EXPECT_FALSE(w.fog.explored(0, {185, 100}));
    match.steps(1);
    EXPECT_EQ(w.unit_order[scout], NO_ORDER);
}

TEST(Explore, says_when_nothing_is_left) {
    SmallMatch match({{"flat", 64}}, explored_settings());
    match.order(0, {{"type", "explore"}, {"units", match.refs({match.unit(0, "runner", {20, 20})})}});
    match.steps(1);
    EXPECT_EQ(match.count(EventKind::REFUSED), 1);
    EXPECT_TRUE(match.w.explore.slots().empty());
}

TEST(Explore, a_saved_scout_goes_on_alike) {
    SmallMatch match({{"flat", 96}});
    const int32_t scout = match.unit(0, "runner", {20, 20});
    match.order(0, {{"type", "explore"}, {"units", match.refs({scout})}});
    match.steps(2);  // the regions are still being worked out
    World other = match.w;
    ASSERT_EQ(other.restore(match.w.save()), "");
    for (int i = 0; i < 300; ++i) {
        match.w.step();
        other.step();
        ASSERT_EQ(match.w.state_hash(), other.state_hash()) << match.w.step_index;
    }
}

// Between cliffs, what lies behind an unseen place is often known already, or can't be reached.
TEST(Explore, never_runs_on_the_spot) {
    MatchSettings settings;
    settings.map = "highlands";
    settings.seed = 18;
    settings.size = 384;
    settings.levels = {"none", "none"};
    const NewMatch match = create_match(settings, Content::shipped());
    ASSERT_TRUE(match.ok());
    World &w = *match.world;
    int32_t scout = 0;
    while (!Explore::is_scout(w, scout)) ++scout;
    w.explore.start(w, 0, {&scout, 1});
    for (int part = 0; part < 30; ++part) {
        const Vec2 before = w.position(scout);
        for (int i = 0; i < 100; ++i) w.step();
        ASSERT_TRUE(!w.explore.has(scout) || w.position(scout).distance_to(before) > 3.0f) << w.step_index;
    }
}
