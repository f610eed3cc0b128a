/*
 * Tries out wolves and deer in a generated world, the restoring of older saves, and questions
 * about walkable ground. The two tests on animals share wild_match, which has to give the same
 * world on each call. The other two set up a SmallMatch by hand. The save test makes a copy of a
 * running world look old, saves the copy and restores it into the match it came from.
 */
#include "mapgen/generator.h"
#include "sim/setup/save_migration.h"
#include "sim/setup/wildlife.h"
#include "sim/ways/terrain_questions.h"
#include "small_match.h"

namespace {

World wild_match() {
    WorldSettings settings = bare_settings();
    settings.bare = false;
    Wildlife::join(settings);
    return World::create(*Generator::generate({.seed = 600, .map = "plains", .size = 256, .sides = 2}), settings);
}

}  // namespace

TEST(Wildlife, wolves_stand_where_the_seed_puts_them) {
    World w = wild_match(), same = wild_match();
    // The sides are 0 and 1, so the animals' player has the next number.
    ASSERT_EQ(w.wild_player, 2);
    std::vector<int32_t> wolves;
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.wild(i)) wolves.push_back(i);
    ASSERT_GE(wolves.size(), 8u);
    std::vector<Vec2> dens;
    for (const int32_t wolf : wolves) dens.push_back(w.position(wolf));
    // Slots found in the first world are looked up in the second, so a wolf must agree in slot as
    // well as in place. This has to come before the steps, which move the first world alone.
    for (size_t k = 0; k < wolves.size(); ++k) EXPECT_EQ(same.position(wolves[k]), dens[k]);
    for (int step = 0; step < 400; ++step) w.step();
    for (size_t k = 0; k < wolves.size(); ++k) {
        if (!w.alive[wolves[k]]) continue;
        EXPECT_LT(w.position(wolves[k]).distance_to(dens[k]), 40.0f) << "they keep to their den";
    }
    EXPECT_EQ(w.match_state.winner, -1) << "nobody wins against wolves";
}

TEST(Herds, deer_rest_and_drift_near_their_home) {
    World w = wild_match();
    // A copy, because the sites themselves move along with the deer.
    const std::vector<Vec2> home = w.match_state.site_position;
    std::vector<int32_t> deer;
    for (int32_t site = 0; site < int32_t(home.size()); ++site)
        if (w.match_state.site_kind[site] == MapData::HERD) deer.push_back(site);
    ASSERT_GE(deer.size(), 6u);
    for (const int32_t site : deer) EXPECT_LE(w.match_state.site_full_amount[site], 450) << "single animals";
    int moved = 0;
    for (int step = 0; step < 900; ++step) w.step();
    for (const int32_t site : deer) {
        const float away = w.match_state.site_position[site].distance_to(home[site]);
        EXPECT_LT(away, 6.1f);
        moved += away > 0.5f;
    }
    // With 6 deer half is 3, so at least 4 must have gone farther than 0.5 m.
    EXPECT_GT(moved, int(deer.size()) / 2);
}

TEST(OldSaves, come_with_their_ages_moved) {
    SmallMatch match;
    match.unit(0, "axeman", {20, 20});
    match.building(1, "house", 20, 20);
    match.steps(2);
    // As it was written when there were eight ages and fewer technologies.
    World old = match.w;
    old.match_state.age = {2, 7};
    old.building_state.look[0] = 0;
    old.match_state.players[0].end_age = 7;
    const int32_t now = old.match_state.technology_count, then = now - 2;
    old.match_state.technology_count = then;
    old.match_state.technologies.assign(size_t(then) * 2, 0);
    // The table has one row of technologies per side, so the second row starts at index then.
    // Restoring has to move this mark to index now. If the table were merely made longer, the mark
    // would fall into the first side's row.
    old.match_state.technologies[size_t(then)] = 1;  // the second side's first
    // The old table now promises twice the full health of today. What survives is the share of it:
    // 50 of 100 comes back as 25 of 50, hence the half below.
    old.combat_tables.hp[old.type[0]] *= 2;
    const float health = old.health[0];

    ASSERT_EQ(SaveMigration::restore(match.w, old.save()), "");
    EXPECT_EQ(match.w.match_state.age, (std::vector<int32_t>{3, 9}));
    EXPECT_EQ(match.w.building_state.look[0], 1);
    EXPECT_EQ(match.w.match_state.players[0].end_age, 9);
    EXPECT_TRUE(match.w.match_state.knows(1, 0));
    EXPECT_EQ(match.w.match_state.technologies.size(), size_t(now) * 2);
    EXPECT_EQ(match.w.health[0], health / 2);
    match.steps(3);
}

TEST(TerrainQuestions, a_way_round_a_cliff_is_found) {
    // The goal is a step down from the west, too steep; from the east it rises gently.
    SmallMatch match({{"flat", 32}, {"height", Value::List{Value::List{8.0, 0, 0, 15, 31}, Value::List{5.4, 16, 0, 16, 9}}}});
    World &w = match.w;
    for (int32_t p = 0; p < 2; ++p) w.fog.explore_start(w, p, {30, 30}, 0, true);
    const auto cell = [&](int32_t x, int32_t z) { return z * w.width + x; };
    // Column 15 is 8 m high and the goal in column 16 is 5.4 m, a drop of 2.6 m. Coming from
    // column 20 the way never touches that edge.
    EXPECT_EQ(TerrainQuestions::route(w, 0, cell(20, 5), cell(16, 5)).verdict, "ready");
    // The high block fills columns 0 to 15 in all 32 rows, so nothing leads round its edge.
    EXPECT_EQ(TerrainQuestions::route(w, 0, cell(20, 5), cell(10, 5)).reason, "no_known_route");
    EXPECT_EQ(TerrainQuestions::step(w, 0, cell(15, 5), cell(16, 5)).reason, "too_steep_walk");
    // A cell that touches at the corner doesn't count as a neighbour.
    EXPECT_EQ(TerrainQuestions::step(w, 0, cell(20, 5), cell(21, 6)).reason, "not_neighbours");
    EXPECT_EQ(TerrainQuestions::route(w, 0, -1, 5).reason, "outside_map");
    EXPECT_EQ(TerrainQuestions::cell(w, 0, cell(20, 5))["terrain"].text(), "GRASS");
}
