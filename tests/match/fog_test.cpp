#include <array>

#include "small_match.h"

namespace {

// What side 0 remembers of a building, or nothing.
const RememberedBuilding *remembered(const World &w, int32_t building) {
    for (const RememberedBuilding &known : w.fog.remembered)
        if (known.known && known.player == 0 && known.slot == building) return &known;
    return nullptr;
}

}  // namespace

TEST(Fog, a_tile_in_sight_stays_explored_for_ever) {
    SmallMatch match;
    World &w = match.w;
    const int32_t scout = match.unit(0, "runner", {50, 60});
    w.fog.refresh(w);
    EXPECT_TRUE(w.fog.visible(0, {50, 60}));
    EXPECT_TRUE(w.fog.visible(0, {69, 60}));
    EXPECT_FALSE(w.fog.explored(0, {90, 60}));
    EXPECT_FALSE(w.fog.explored(1, {50, 60}));
    w.x[scout] = 100;
    const int32_t revision = w.fog.sight_revision[0];
    w.fog.refresh(w);
    EXPECT_EQ(w.fog.state_at(0, {50, 60}), FogState::EXPLORED);
    EXPECT_TRUE(w.fog.visible(0, {100, 60}));
    EXPECT_EQ(w.fog.sight_revision[0], revision + 1);
    w.fog.refresh(w);
    EXPECT_EQ(w.fog.sight_revision[0], revision + 1);
    for (const Vec2 off : {Vec2{-0.1f, 60}, Vec2{128, 60}, Vec2{NAN, 60}})
        EXPECT_EQ(w.fog.state_at(0, off), FogState::UNEXPLORED);
}

TEST(Fog, sides_take_turns) {
    struct Case { int32_t sides; std::vector<std::vector<int32_t>> turns; };
    for (const Case &c :
         {Case{2, {{1}, {0}, {1}}}, Case{3, {{1}, {2}, {0}, {1}}}, Case{7, {{1, 6}, {2}, {3}, {4}, {0, 5}}}}) {
        SCOPED_TRACE(c.sides);
        Value::List starts;
        for (int i = 0; i < c.sides; ++i) starts.push_back(Value::List{10.0 + i * 15.0, 20.0});
        SmallMatch match({{"flat", 64}, {"starts", starts}}, bare_settings(c.sides));
        for (const std::vector<int32_t> &turn : c.turns) {
            match.w.step();
            std::vector<int32_t> refreshed;
            for (int32_t p = 0; p < c.sides; ++p)
                if (match.w.fog.refreshed_step[p] == match.w.step_index) refreshed.push_back(p);
            EXPECT_EQ(refreshed, turn);
        }
    }
}

TEST(Fog, a_side_remembers_what_it_last_saw) {
    SmallMatch match;
    World &w = match.w;
    const int32_t house = match.building(1, "house", 30, 30), scout = match.unit(0, "runner", {50, 62});
    const auto look_from = [&](float x) {
        w.x[scout] = x;
        w.fog.refresh(w);
        return remembered(w, house);
    };
    ASSERT_TRUE(look_from(50));
    w.combat_runtime.wound(w, building_target(house), 100.0);
    EXPECT_EQ(look_from(50)->health, 350.0f);
    look_from(120);
    w.combat_runtime.wound(w, building_target(house), 100.0);
    EXPECT_EQ(look_from(120)->health, 350.0f);
    EXPECT_EQ(look_from(50)->health, 250.0f);
    look_from(120);
    w.combat_runtime.wound(w, building_target(house), 1000.0);
    ASSERT_FALSE(w.building_state.alive[house]);
    EXPECT_EQ(look_from(120)->health, 250.0f);
    EXPECT_FALSE(look_from(50));
    // The record is taken again by the next building.
    const size_t records = w.fog.remembered.size();
    const int32_t next = match.building(1, "house", 34, 30);
    look_from(50);
    EXPECT_TRUE(remembered(w, next));
    EXPECT_EQ(w.fog.remembered.size(), records);
}

TEST(Fog, a_side_knows_which_houses_it_and_its_allies_lost) {
    SmallMatch match(THREE_STARTS, two_against_one());
    World &w = match.w;
    std::array<int32_t, 3> houses;
    for (int32_t side = 0; side < 3; ++side) houses[size_t(side)] = match.building(side, "house", 10 + 20 * side, 50);
    const int32_t scout = match.unit(0, "runner", {64, 100});
    w.fog.refresh(w);
    w.x[scout] = 10, w.z[scout] = 10;
    for (const int32_t house : houses) w.hurt(building_target(house), 1e9);
    w.fog.refresh(w);
    EXPECT_FALSE(remembered(w, houses[0]));
    EXPECT_TRUE(remembered(w, houses[1])) << "nobody has told him";
    EXPECT_FALSE(remembered(w, houses[2]));
}

TEST(Fog, allies_share_their_sight) {
    SmallMatch match(THREE_STARTS, two_against_one());
    match.unit(2, "runner", {60, 60});
    const int32_t seen = match.unit(1, "runner", {64, 60}), hidden = match.unit(1, "runner", {110, 110});
    match.w.fog.refresh(match.w);
    EXPECT_EQ(match.w.match_state.visible_to[seen], 7);
    EXPECT_EQ(match.w.match_state.visible_to[hidden], 2);
    EXPECT_TRUE(match.w.fog.visible(0, {60, 60}));
}

// Discs that reach over the edge of the map are cut there, however large they are.
TEST(StampGrid, discs) {
    struct Case { const char *name; Vec2 at; double radius; size_t tiles; };
    for (const Case &c :
         {Case{"no sight: one's own tile", {10, 10}, 0.0, 1}, Case{"just short of the next", {10, 10}, 3.99, 1},
          Case{"four neighbours", {10, 10}, 4.0, 5}, Case{"at the corner", {0, 0}, 4.0, 3},
          Case{"off the map", {-0.1f, 10}, 4.0, 0}, Case{"far beyond the margin", {10, 10}, 1000.0, 64}}) {
        SCOPED_TRACE(c.name);
        StampGrid grid;
        grid.setup(8, 12, std::vector<uint8_t>(64).data());
        grid.circle(c.at, c.radius);
        size_t tiles = 0;
        for (const int32_t index : grid.touched) tiles += grid.tile(index) >= 0;
        EXPECT_EQ(tiles, c.tiles);
    }
}
