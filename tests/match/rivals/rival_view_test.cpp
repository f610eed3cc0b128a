#include "ai/perception.h"
#include "ai/rival_tables.h"
#include "ai/town_ground.h"
#include "test_rival.h"

TEST(RivalView, holds_an_enemy_only_while_he_is_seen) {
    SmallMatch match({{"flat", 128}}, bare_settings());
    match.building(0, "town_centre", 10, 10);
    const int32_t enemy = match.unit(1, "clubman", {200, 200});
    Perception eyes;
    const auto enemies = [&] {
        match.steps(10);
        return eyes.read(*match.w.snapshot(), 0, match.w.content()).enemies.size();
    };
    EXPECT_EQ(enemies(), 0u);
    const int32_t scout = match.unit(0, "clubman", {196, 200});
    EXPECT_EQ(enemies(), 1u);
    match.w.remove_unit(scout);
    EXPECT_EQ(enemies(), 0u);
    EXPECT_TRUE(match.w.alive[enemy]);
}

TEST(RivalView, forgets_the_town_of_a_side_that_has_fallen) {
    SmallMatch match({{"flat", 64}}, bare_settings(3));
    match.unit(0, "clubman", {60, 60});
    match.building(1, "barracks", 26, 26);
    match.building(2, "barracks", 34, 26);
    const auto towns = [&] {
        match.steps(10);
        return Perception().read(*match.w.snapshot(), 0, match.w.content()).enemy_buildings.size();
    };
    EXPECT_EQ(towns(), 2u);
    match.w.match_state.out[1] = 1;
    EXPECT_EQ(towns(), 1u);
}

TEST(RivalView, holds_no_submarine_that_a_person_would_not_see) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 20, 0, 43, 63}}}}, bare_settings());
    match.w.fog.reveal_all = true;
    const int32_t hunter = match.unit(0, "destroyer", {60, 40});
    match.unit(1, "submarine", {60, 90});
    match.w.combat_state.set_stance(match.w, std::vector<int32_t>{hunter}, "no_attack");
    const auto enemies = [&] {
        match.steps(12);
        return Perception().read(*match.w.snapshot(), 0, match.w.content()).enemies.size();
    };
    EXPECT_EQ(enemies(), 0u);
    match.w.z[hunter] = 80;
    EXPECT_EQ(enemies(), 1u);
}

TEST(RivalView, gives_the_same_with_and_without_its_cache) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{3, 10, 10, 20, 12}}}}, explored_settings());
    match.unit(0, "gatherer", {30, 28});
    Perception kept;
    for (int i = 0; i < 5; ++i) {
        match.steps(20);
        const RivalView cached = kept.read(*match.w.snapshot(), 0, match.w.content()),
                        fresh = Perception().read(*match.w.snapshot(), 0, match.w.content());
        EXPECT_EQ(cached.forests.values(), fresh.forests.values());
        EXPECT_EQ(cached.frontier.values(), fresh.frontier.values());
        EXPECT_EQ(cached.forests.size(), 33u);
        EXPECT_EQ(cached.width, 64);
    }
}

TEST(RivalSightings, fade_while_the_enemy_is_out_of_sight) {
    Sightings sightings;
    RivalView view;
    for (int i = 0; i < 3; ++i) view.enemies.push_back({{i, 1}, 7, "melee", {}, 1.0, 1});
    view.enemies.push_back({{9, 1}, 3, "wild", {}, 1.0, 8});
    sightings.note(view, true);
    ASSERT_EQ(sightings.seen.size(), 1);
    view.enemies.clear();
    view.step = 600;
    sightings.note(view, true);
    EXPECT_DOUBLE_EQ(sightings.seen.get(7), 3.0 * 2400 / 3000);
    sightings.note(view, false);
    EXPECT_TRUE(sightings.seen.empty());
}

TEST(RivalTables, scale_whole_numbers_and_shares_each_in_their_way) {
    EXPECT_EQ(Personality::scaled(int64_t(0), 3), Value(int64_t(0)));
    EXPECT_EQ(Personality::scaled(int64_t(1), 0.4), Value(int64_t(1)));
    EXPECT_EQ(Personality::scaled(1.0, 0.4), Value(1.0));
    EXPECT_EQ(Personality::scaled(0.5, 2), Value(1.0));
    EXPECT_EQ(Personality::scaled(Value::List{10.0, 0.5}, 1.25), Value(Value::List{13.0, 0.625}));
    EXPECT_EQ(Personality::choose(600, 1, ""), RivalTables::personalities()["order"].at(885872 % 4).text());
    EXPECT_EQ(Personality::choose(600, 1, "none"), "");
    EXPECT_EQ(Personality::choose(600, 1, "keeper"), "keeper");
}

// The rival builds one of each kind: an age that asks for more kinds than its row names would never end.
TEST(RivalTables, name_enough_buildings_for_every_age) {
    const Content &rules = *Content::shipped();
    for (int32_t age = 0; age + 1 < rules.ages().count(); ++age) {
        SCOPED_TRACE(rules.ages().ids[size_t(age)]);
        const Value &advance = rules.source["economy"]["age_up"].at(size_t(age) + 1), row = PlanTables::age_row(age);
        int32_t named = 0;
        for (const Value &id : row["build_priorities"].list())
            for (const Value &asked : advance["required_building_ids"].list())
                named += id == asked && BuildingPlan::unlocked(rules, id.text(), age);
        EXPECT_GT(advance["requires_current_age_buildings"].number(), 0);
        EXPECT_GE(named, advance["requires_current_age_buildings"].number());
        double shares = 0;
        for (const Value::Entry &share : row["gather_split"].dict()) shares += share.value.number();
        EXPECT_EQ(shares, 100);
    }
    for (const Value::Entry &group : RivalTables::openings()["openings"].dict())
        for (const Value &name : RivalTables::personalities()["order"].list())
            EXPECT_TRUE(group.value[name.text()].is<Value::Dict>()) << name.text();
}

TEST(RivalGround, looks_further_the_larger_the_population_may_get) {
    EXPECT_EQ(TownGround::radii(24), (std::vector<double>{24, 36, 48, 60}));
    EXPECT_EQ(TownGround::radii(24, 1.01), (std::vector<double>{24, 36, 48, 60, 72}));
    EXPECT_EQ(TownGround::radii(24, 4), (std::vector<double>{24, 36, 48, 60, 72, 84, 96}));
}
