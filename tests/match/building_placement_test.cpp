/*
 * Checks where buildings may be put, and what becomes of the people on that ground or shut in by
 * it. Most tests put down a foundation directly and then ask to start work: this closes the ground
 * and is refused as long as somebody has to leave it, so they let the match run and ask again.
 * Others give real orders to build and wait until the work is done. People of the builder's side
 * must not be locked in by accident, while enemies may be. Cells are 2 m wide, so a house at cell
 * 10, 10 covers 20 m to 24 m both ways.
 */
#include "small_match.h"

namespace {

constexpr int32_t BRONZE = 2;

class Ground : public SmallMatch {
public:
    explicit Ground(const Value::Dict &map = {{"flat", 64}}) : SmallMatch(map, explored_settings()) {
        set_stock(0, 5000);
        set_stock(1, 5000);
        // This age allows what the tests build, while a fortress is still refused for its age.
        w.match_state.age.assign(2, BRONZE);
    }
    // Nothing is checked here, so that places outside can be asked for: 4, -1 gives -60 on a map
    // 64 cells wide. A column beyond the right edge would give a cell of the next row.
    int32_t cell(int32_t x, int32_t z) const { return z * w.width + x; }
    std::string_view reason(const char *id, int32_t x, int32_t z, int32_t player = 0) const {
        return w.can_place(player, id, cell(x, z)).reason;
    }
    // Puts down a foundation without an order or builders and returns its slot. The tests take a
    // negative result for a failure.
    int32_t place(int32_t player, const char *id, int32_t x, int32_t z) {
        return w.structures.placement.place(w, player, id, cell(x, z));
    }
};

}  // namespace

TEST(BuildingPlacement, each_place_is_refused_for_its_proper_reason) {
    // An entry of cells is a kind of ground followed by first column, first row, last column and
    // last row. Sites are given in metres instead: the bush at 21, 21 stands on cell 10, 10.
    Ground match({{"flat", 64},
                  {"cells", Value::List{Value::List{int64_t(MapData::DEEP), 0, 40, 63, 63},
                                        Value::List{int64_t(MapData::FOREST), 30, 0, 35, 5}}},
                  {"sites", Value::List{Value::List{"forage", 21, 21, 100}}}});
    match.building(0, "house", 50, 10);
    struct Case {
        const char *name, *id;
        int32_t x, z;
        std::string_view reason;
    };
    // Several cases come in pairs that are one cell or little more apart. Barracks are 4 cells
    // wide: from 47, 7 they reach column 50 and row 10, the corner of the house, but from 46, 7
    // they end at column 49.
    for (const Case &c : {Case{"free ground", "barracks", 4, 4, ""},
                          Case{"over the right edge", "barracks", 61, 4, "cannot_build_here"},
                          Case{"above the map", "house", 4, -1, "cannot_build_here"},
                          Case{"a corner on a house", "barracks", 47, 7, "cannot_build_here"},
                          Case{"beside the house", "barracks", 46, 7, ""},
                          Case{"a bush", "house", 9, 9, "cannot_build_here"},
                          Case{"beside the bush", "house", 11, 10, ""},
                          Case{"a wood", "house", 29, 3, "cannot_build_here"},
                          Case{"a harbour inland", "dock", 10, 20, "need_shore"},
                          Case{"a harbour at the shore", "dock", 10, 37, ""},
                          Case{"a later age", "fortress", 4, 4, "need_age"},
                          Case{"a field without granary", "farm_plot", 4, 4, "cannot_build_here"},
                          Case{"a town centre", "town_centre", 4, 4, "cannot_build_here"},
                          Case{"nothing known", "castle_in_the_air", 4, 4, "unknown_data_id"}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(match.reason(c.id, c.x, c.z), c.reason);
    }
    // The verdicts go along the row. Columns 61 to 63 are on the map; the fourth cell would have
    // the number 320, which is a real cell, but at the beginning of the next row.
    const PlacementVerdict edge = match.w.can_place(0, "barracks", match.cell(61, 4));
    EXPECT_TRUE(edge.verdicts[2].ok());
    EXPECT_FALSE(edge.verdicts[3].ok()) << "this column lies beyond the edge";
    // The stock is cut only now, since the good places above must not be refused for want of wood.
    match.set_stock(0, 10);
    EXPECT_EQ(match.reason("barracks", 4, 4), "not_enough_wood");
}

TEST(BuildingPlacement, a_place_is_free_again_when_its_building_is_gone) {
    Ground match;
    const int32_t first = match.place(0, "house", 10, 10);
    EXPECT_EQ(match.reason("house", 11, 11), "cannot_build_here");
    // The price has to come back in full, and the cells must be given up: the second house shares
    // cell 11, 11 with the first.
    match.w.structures.retire(match.w, first, true);
    EXPECT_EQ(match.w.match_state.resources[WOOD], 5000);
    EXPECT_EQ(match.reason("house", 11, 11), "");
    const int32_t second = match.place(0, "house", 11, 11);
    EXPECT_EQ(match.w.structures.placement.occupant(match.w, match.cell(11, 11)), second);
    EXPECT_EQ(match.w.structures.placement.occupant(match.w, match.cell(10, 10)), -1);
}

// They walk, as fast as they can, also when the ground under them is closed already. Enemies only leave when work begins:
// else who plans a building and cancels it would scatter an army for nothing.
TEST(BuildingPlacement, people_walk_off_a_foundation) {
    for (const bool at_once : {false, true}) {
        SCOPED_TRACE(at_once ? "work begins at once" : "nobody works there yet");
        Ground match;
        World &w = match.w;
        std::vector<int32_t> units;
        const char *kinds[] = {"clubman", "gatherer", "horseman"};
        // Nine units stand a metre apart, all on the ground of the house, with sides and kinds
        // mixed. They are told not to attack, so that no fight disturbs their walk.
        for (int i = 0; i < 9; ++i) units.push_back(match.unit(i % 2, kinds[i % 3], {21.0f + float(i % 3), 21.0f + float(i / 3)}));
        w.combat_state.set_stance(w, units, "no_attack");
        const int32_t house = match.place(0, "house", 10, 10);
        ASSERT_GE(house, 0);
        EXPECT_TRUE(w.passable({21, 21}));
        const auto stands_there = [&](int32_t unit) { return w.structures.placement.occupant(w, w.cell_at(w.position(unit))) == house; };
        // Compares every single step with what the unit can walk in that time, so that a unit
        // which is set aside by a jump is noticed even if it ends at a good place.
        const auto watch = [&] {
            for (int step = 0; step < 40; ++step) {
                const std::vector<float> x = w.x, z = w.z;
                match.steps(1);
                for (const int32_t unit : units)
                    EXPECT_LE(w.position(unit).distance_to({x[unit], z[unit]}), w.movement.walking_speed(w, unit) * DT + 0.01) << unit;
            }
        };
        if (!at_once) {
            watch();
            // The foundation alone sends off the people of side 0, who own it. Those of side 1
            // stay until work begins.
            for (const int32_t unit : units) EXPECT_EQ(stands_there(unit), w.owner[unit] == 1) << unit;
        }
        // Refused, because somebody still stands there in both cases, yet this call already closes
        // the ground to others.
        EXPECT_FALSE(w.structures.start_work(w, house));
        EXPECT_FALSE(w.passable({21, 21})) << "nobody else comes in";
        watch();
        for (const int32_t unit : units) {
            EXPECT_FALSE(stands_there(unit)) << unit;
            EXPECT_FALSE(w.movement.leaves(w, unit));
            for (const int32_t other : units)
                if (other != unit) {
                    EXPECT_GE(w.position(unit).distance_to(w.position(other)), 0.6f);
                }
        }
        EXPECT_TRUE(w.structures.start_work(w, house));
    }
}

// Its orders led right onto the foundation. Twelve and more share a flow field, fewer search ways of their own.
TEST(BuildingPlacement, an_army_on_its_way_there_halts_beside_it) {
    // The first aim is cell 41, 41, which the market put at 40, 40 will cover. The second lies far
    // to the side of it.
    const Vec2 there{83, 83}, next{83, 30};
    for (const char *type : {"move", "attack_move"})
        for (const int32_t count : {1, 5, 24})
            for (const bool lined_up : {false, true}) {
                SCOPED_TRACE(std::string(type) + " of " + std::to_string(count) + (lined_up ? " in a line" : " with another stop to come"));
                Ground match;
                World &w = match.w;
                Value::List army;
                for (int32_t i = 0; i < count; ++i)
                    army.push_back(match.ref(match.unit(0, i % 2 ? "axeman" : "archer", {15.0f + 2.0f * float(i % 6), 15.0f + 2.0f * float(i / 6)})));
                Value::Dict order{{"type", type}, {"units", army}, {"position", there}};
                if (lined_up) order["formation"] = 1, order["facing"] = Vec2{1, 0};
                EXPECT_EQ(match.order(0, order), "");
                order["position"] = next;
                order["queue"] = true;
                // An army in a line has the market as its last stop; the other one gets a second
                // stop behind it and must not forget it when the first is closed.
                if (!lined_up) {
                    EXPECT_EQ(match.order(0, order), "");
                }
                // The army is under way but not there yet, so the market can begin at once, and it
                // is the running orders that have to cope with the closed ground.
                match.steps(50);
                const int32_t market = match.place(0, "market", 40, 40);
                ASSERT_TRUE(w.structures.start_work(w, market));
                ASSERT_FALSE(w.passable(there));
                // The closest approach is kept for each unit, because those with another stop have
                // long left the market when the loop ends.
                std::vector<float> nearest(size_t(count), 1000.0f);
                for (int step = 0; step < 1000; ++step) {
                    match.steps(1);
                    for (int32_t i = 0; i < count; ++i) nearest[size_t(i)] = std::min(nearest[size_t(i)], w.position(i).distance_to(there));
                }
                for (int32_t i = 0; i < count; ++i) {
                    EXPECT_LT(nearest[size_t(i)], 16.0f) << i;
                    EXPECT_LT(w.position(i).distance_to(lined_up ? there : next), 16.0f) << i;
                    EXPECT_EQ(w.goal[i], -1) << i;
                    // More than 0.99 means within about 8 degrees of the direction that was
                    // ordered.
                    EXPECT_TRUE(!lined_up || count == 1 || DetMath::sin_cos(w.facing[i]).x > 0.99f) << i;
                }
            }
}

TEST(BuildingPlacement, nobody_walks_off_one_foundation_into_the_next_house) {
    Ground match;
    World &w = match.w;
    const int32_t man = match.unit(0, "gatherer", {23.5f, 21});
    ASSERT_GE(match.place(0, "house", 10, 10), 0);
    // He is to leave eastwards to cell 12, 10, and this is the very cell where the next house
    // begins. He therefore needs a new aim while he is still walking.
    ASSERT_EQ(w.movement.foothold(w, man), (Vec2{25, 21}));
    const int32_t next = match.place(0, "house", 12, 10);  // before he is there
    w.structures.start_work(w, next);
    match.steps(60);
    EXPECT_TRUE(w.structures.start_work(w, next));
    EXPECT_TRUE(w.passable(w.position(man), 0)) << "he is shut up in it for good";
}

// Rock lies north, east and south of the cell next to the man: put there, the house would wall him in for good.
TEST(BuildingPlacement, nobody_is_pushed_into_a_hole) {
    // Later entries overwrite earlier ones: the second one opens cell 12, 10 again inside the
    // block of rock. It is the nearest ground to the man, half a metre away, but the house would
    // be its only way out.
    SmallMatch match(Value::Dict{{"flat", 32}, {"cells", Value::List{Value::List{6, 12, 9, 13, 12}, Value::List{0, 12, 10, 12, 10}}}});
    const int32_t man = match.unit(1, "clubman", {23.5f, 21}),
                  house = match.w.structures.placement.place(match.w, 0, "house", match.w.width * 10 + 10);
    ASSERT_GE(house, 0);
    match.w.structures.start_work(match.w, house);
    match.steps(60);
    ASSERT_TRUE(match.w.structures.start_work(match.w, house));
    // He is off the house, whose east side is at 24 m, so a smaller value means that he did not go
    // into the hole.
    EXPECT_LT(match.w.x[man], 24.0f);
}

// A yard between three houses and a river, or a wall: the fourth house fills it, and the nearest free ground lies beyond.
TEST(BuildingPlacement, nobody_leaves_over_a_river_or_through_an_enemys_wall) {
    for (const bool river : {false, true}) {
        SCOPED_TRACE(river ? "river" : "wall");
        // Row 9 covers 18 m to 20 m, the whole width of the map. With grass the entry changes
        // nothing, and the walls of side 1 close the row instead.
        Ground match({{"flat", 64}, {"cells", Value::List{Value::List{int64_t(river ? MapData::DEEP : MapData::GRASS), 0, 9, 63, 9}}}});
        for (int x = 0; !river && x < 64; ++x) match.building(1, "wall", x, 9);
        match.building(0, "house", 8, 10);
        match.building(0, "house", 12, 10);
        match.building(0, "house", 10, 12);
        const int32_t men[] = {match.unit(0, "clubman", {21, 21}), match.unit(0, "clubman", {23, 21})};
        const int32_t house = match.place(0, "house", 10, 10);
        ASSERT_GE(house, 0);
        match.w.structures.start_work(match.w, house);
        match.steps(60);
        EXPECT_TRUE(match.w.structures.start_work(match.w, house));
        for (const int32_t man : men) {
            // Beyond the barrier they would stand at less than 18 m.
            EXPECT_GT(match.w.z[man], 20) << man;
            EXPECT_TRUE(match.w.passable(match.w.position(man), 0)) << man;
        }
    }
}

// The house fills the mouth of a bay in the rock, and its builder comes from inside.
TEST(BuildingPlacement, a_builder_does_not_wall_himself_in) {
    // The bay is 4 cells long and 2 wide and opens to the west. The house at 12, 10 fills its
    // first two columns, while the builder and the enemy stand in the last one.
    const Value::List rock{6, 12, 8, 17, 13}, bay{0, 12, 10, 15, 11};
    SmallMatch match(Value::Dict{{"flat", 32}, {"cells", Value::List{rock, bay}}});
    match.set_stock(0, 1000);
    const int32_t man = match.unit(0, "gatherer", {31, 21}), enemy = match.unit(1, "clubman", {31, 23});
    match.steps(1);
    const Value::Dict order{{"type", "build"}, {"units", match.refs({man})}, {"id", "house"}, {"cell", match.w.width * 10 + 12}};
    ASSERT_EQ(match.order(0, order), "");
    match.steps(800);
    EXPECT_EQ(match.w.building_state.progress.back(), 1.0);
    // West of 24 m is outside the rock. The enemy is still east of 28 m, in the part of the bay
    // behind the house.
    EXPECT_LT(match.w.x[man], 24.0f);
    EXPECT_GT(match.w.x[enemy], 28.0f) << "an enemy may be caught";
}

// Fifteen houses round a yard of 12 m, side by side, and the last one closes it.
TEST(BuildingPlacement, nobody_is_left_in_a_yard_that_his_own_houses_close) {
    SmallMatch match(Value::Dict{{"flat", 32}});
    World &w = match.w;
    match.set_stock(0, 1000);
    for (int32_t i = 0; i < 5; ++i)
        for (int32_t j = 0; j < 5; ++j)
            if ((i % 4 == 0 || j % 4 == 0) && (i != 2 || j != 4)) w.add_content_building(0, "house", w.cell_at(18 + 4 * i, 18 + 4 * j));
    const std::vector<int32_t> own{match.unit(0, "gatherer", {28, 32}), match.unit(0, "clubman", {23, 23}), match.unit(0, "clubman", {33, 27})};
    const int32_t enemy = match.unit(1, "clubman", {23, 33});
    match.steps(1);
    const Value::Dict order{{"type", "build"}, {"units", match.refs({own[0]})}, {"id", "house"}, {"cell", w.cell_at(26, 34)}};
    ASSERT_EQ(match.order(0, order), "");
    match.steps(800);
    EXPECT_EQ(w.building_state.progress.back(), 1.0);
    const auto in_yard = [&](int32_t unit) { return w.x[unit] > 22 && w.x[unit] < 34 && w.z[unit] > 22 && w.z[unit] < 34; };
    for (const int32_t unit : own) {
        EXPECT_FALSE(in_yard(unit)) << unit;
        EXPECT_TRUE(w.passable(w.position(unit), 0)) << unit;
    }
    EXPECT_TRUE(in_yard(enemy)) << "an enemy may be caught";
}

// Between a slanting wall and a slanting shore lie single cells that touch at their corners alone.
TEST(BuildingPlacement, nobody_is_caught_between_a_wall_of_his_side_and_the_water) {
    Value::List river;
    // The river is a slanting band: in each column the water begins where column and row add up to
    // 43, and it is four cells deep. The wall runs along the sum 40, the engine stands at 41 and
    // the enemy at 42, while cell 8, 8 lies on the far side of the wall.
    for (int64_t x = 8; x < 24; ++x) river.push_back(Value::List{int64_t(MapData::DEEP), x, 43 - x, x, 46 - x});
    Ground match({{"flat", 64}, {"cells", river}});
    World &w = match.w;
    const int32_t engine = match.unit(0, "trebuchet", {31, 53}), enemy = match.unit(1, "gatherer", {35, 51});
    const Value builders = match.refs({match.unit(0, "gatherer", {25, 45}), match.unit(0, "gatherer", {27, 43})});
    match.steps(1);
    const Value::Dict wall{{"type", "wall"}, {"units", builders}, {"from", match.cell(8, 32)}, {"to", match.cell(23, 17)}};
    ASSERT_EQ(match.order(0, wall), "");
    match.steps(3000);
    const Buildings &b = w.building_state;
    EXPECT_TRUE(std::all_of(b.progress.begin(), b.progress.end(), [](float share) { return share == 1.0f; }));
    EXPECT_TRUE(w.single_paths.reaches(w, engine, match.cell(8, 8)));
    EXPECT_FALSE(w.single_paths.reaches(w, enemy, match.cell(8, 8))) << "an enemy may be caught";
}

TEST(BuildingPlacement, people_stay_in_a_yard_that_is_walled_on_purpose) {
    Ground match;
    World &w = match.w;
    for (int32_t x = 20; x < 26; ++x)
        for (int32_t z = 20; z < 26; ++z)
            if ((x == 20 || x == 25 || z == 20 || z == 25) && x + z != 43) match.building(0, "wall", x, z);
    const int32_t guard = match.unit(0, "clubman", {47, 45}), last = match.place(0, "wall", 20, 23);
    match.place(0, "wall", 23, 20);
    // The second wall is taken to have the next slot, as nothing else is built between the two.
    // Both can begin at once, since the guard stands inside and not on them.
    for (const int32_t wall : {last, last + 1}) EXPECT_TRUE(w.structures.start_work(w, wall));
    match.steps(50);
    // Compared exactly: he must not have taken a single step.
    EXPECT_EQ(w.position(guard), (Vec2{47, 45}));
}

TEST(BuildingPlacement, a_slanting_wall_has_no_gap_and_costs_what_can_be_paid) {
    Ground match;
    match.set_stock(0, STONE, 12);  // two walls
    const PlacementVerdict line = match.w.wall_cells(0, match.cell(5, 5), match.cell(11, 9));
    // Six columns and four rows further, without a diagonal step, makes 6 + 4 + 1 = 11 cells.
    ASSERT_EQ(line.cells.size(), 11u);
    for (size_t i = 1; i < line.cells.size(); ++i) {
        const int32_t step = std::abs(line.cells[i] - line.cells[i - 1]);
        EXPECT_TRUE(step == 1 || step == match.w.width) << "a diagonal step lets people through";
    }
    int32_t affordable = 0;
    for (const Verdict &verdict : line.verdicts) affordable += verdict.ok();
    EXPECT_EQ(affordable, 2);
    // A wall costs 5 stone, so 12 pay for two with 2 left over. The price names only what can be
    // paid and not the 55 for the whole line.
    EXPECT_EQ(line.cost[STONE], 10);
    EXPECT_EQ(line.verdicts.back().reason, "not_enough_stone");
}

TEST(BuildingPlacement, a_gate_takes_the_place_of_three_own_walls) {
    Ground match;
    for (int z = 10; z < 13; ++z) match.building(0, "wall", 20, z);
    for (int x = 30; x < 33; ++x) match.building(x == 31 ? 1 : 0, "wall", x, 10);
    EXPECT_EQ(match.reason("gate", 30, 10), "cannot_build_here") << "one wall is the enemy's";

    const int32_t gate = match.place(0, "gate", 20, 10);
    ASSERT_GE(gate, 0);
    const Buildings &b = match.w.building_state;
    // The walls cover 40 m to 42 m across and 20 m to 26 m down, and this is their middle.
    EXPECT_EQ(b.position[gate], (Vec2{41, 23})) << "turned like the wall";
    EXPECT_EQ(b.progress[gate], 0.0f);
    EXPECT_TRUE(b.solid[gate]) << "no hole in the wall while it is built";
    // The second argument is the side that asks: even the unfinished gate lets its owner through
    // and nobody else.
    EXPECT_FALSE(match.w.passable({41, 23}, 1));
    EXPECT_TRUE(match.w.passable({41, 23}, 0));

    EXPECT_TRUE(match.w.structures.set_progress(match.w, gate, 1));
    const auto turn = [&](const char *id) {
        const std::string refused = match.order(0, {{"type", "gate"}, {"building", SmallMatch::building_ref(gate)}, {"id", id}});
        // One step lets an accepted order take effect before the test looks again.
        match.steps(1);
        return refused;
    };
    EXPECT_EQ(turn("unlock_gate"), "invalid_command") << "it is open";
    // He stands in the middle of the gateway, which must not be locked on top of him. Once he is
    // killed, the same order is accepted.
    const int32_t guest = match.unit(0, "clubman", {41, 23});
    EXPECT_EQ(turn("lock_gate"), "gate_in_use");
    match.w.hurt(guest, 1e9);
    EXPECT_EQ(turn("lock_gate"), "");
    EXPECT_FALSE(match.w.passable({41, 23}, 0));
}
