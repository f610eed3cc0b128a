/*
 * Runs gatherers in small flat matches and checks what becomes of them over many steps: how they
 * share out sites, carry goods back, and move on when a source runs dry or a building falls. Each
 * test places its sites and terrain, gives work as command dictionaries or straight to the
 * economy, steps the world and then reads its state directly. Sites are named by their place in
 * the constructor's list, trees by cell index, row times 64 plus column. Ten steps make a second,
 * so limits given in steps are tenths of seconds.
 */
#include <algorithm>
#include <set>

#include "small_match.h"

namespace {

// A side with a town centre, and sources round it.
class Gathering : public SmallMatch {
public:
    // The base match must stand before the town can be put into it, and the initialiser order sees
    // to that. An entry of cells is a terrain code and a rectangle, first corner and last corner
    // in cells, both included.
    explicit Gathering(Value::List sites, Value::List cells = {})
        : SmallMatch({{"flat", 64}, {"sites", std::move(sites)}, {"cells", std::move(cells)}}), town(building(0, "town_centre", 30, 30)) {}

    // Rows of ten, 1.5 m apart: number 12 stands 3 m along x and 1.5 m along z from the given
    // point.
    std::vector<int32_t> citizens(int count, Vec2 at) {
        std::vector<int32_t> units;
        for (int i = 0; i < count; ++i) units.push_back(unit(0, "gatherer", at + Vec2{float(i % 10) * 1.5f, float(i / 10) * 1.5f}));
        return units;
    }
    // The source is the command's own key, "site" or "forest_cell", and an empty answer means the
    // order was accepted.
    void gather(const std::vector<int32_t> &units, const char *source, int64_t number) {
        Value::List refs;
        for (const int32_t unit : units) refs.push_back(ref(unit));
        EXPECT_EQ(order(0, {{"type", "gather"}, {"units", refs}, {source, number}}), "");
    }
    int workers(int32_t site) const { return w.economy.room(SourceKind::SITE, site); }
    double stock(Resource resource) const { return w.match_state.resources[resource]; }

    const int32_t town;
};

Value site(const char *kind, double x, double z, double amount = 5000) { return Value::List{kind, x, z, amount}; }

}  // namespace

TEST(Gathering, a_full_bush_sends_the_rest_to_the_next) {
    Gathering match({site("forage", 40, 40), site("forage", 48, 40)});
    const std::vector<int32_t> units = match.citizens(12, {36, 50});
    match.gather(units, "site", 0);
    match.steps(150);
    EXPECT_EQ(match.workers(0), 6);
    EXPECT_EQ(match.workers(1), 6);
    std::set<int32_t> spots;
    for (const int32_t unit : units) {
        EXPECT_EQ(match.w.animation[unit], Anim::GATHER) << "unit " << unit;
        // Equal keys fall together in the set, so its size is 12 only if no two units share a
        // spot.
        spots.insert(WorkSpots::key_at(match.w.position(unit)));
    }
    EXPECT_EQ(spots.size(), 12u) << "two stand on one spot";
}

TEST(Gathering, a_saved_economy_goes_on_alike) {
    Gathering match({site("forage", 44, 44, 60), site("forage", 52, 40), site("gold", 84, 60)},
                    {Value::List{int64_t(MapData::FOREST), int64_t(20), int64_t(10), int64_t(44), int64_t(16)}});
    const std::vector<int32_t> units = match.citizens(24, {50, 76});
    const auto part = [&](size_t from) { return std::vector<int32_t>(units.begin() + from, units.begin() + from + 6); };
    match.gather(part(0), "site", 0);
    match.gather(part(6), "site", 2);
    // Row 16 is the last row of the wood, which fills rows 10 to 16; the next order names row 13,
    // with trees on every side.
    match.gather(part(12), "forest_cell", 16 * 64 + 30);
    match.gather(part(18), "forest_cell", 13 * 64 + 24);
    match.steps(170);
    World loaded = match.w;
    ASSERT_EQ(loaded.restore(match.w.save()), "");
    for (int step = 0; step < 600; ++step) {
        match.steps(1);
        // The second world is stepped by hand. Slices run until the step is complete, because a
        // hash taken halfway could not be compared.
        loaded.begin_step();
        while (!loaded.run_slice(30000)) {}
        ASSERT_EQ(match.w.state_hash(), loaded.state_hash()) << "step " << step;
    }
    EXPECT_EQ(match.w.match_state.site_amount[0], 0.0f);
    EXPECT_EQ(match.workers(1), 6) << "when a bush is empty they go to the next";
}

TEST(Gathering, a_hundred_citizens_never_stand_about) {
    Gathering match({site("forage", 44, 44), site("forage", 52, 40), site("gold", 84, 60), site("gold", 84, 68), site("stone", 60, 90),
                     site("stone", 70, 90), site("forage", 40, 60), site("iron", 90, 90)},
                    {Value::List{int64_t(MapData::FOREST), int64_t(20), int64_t(10), int64_t(44), int64_t(16)}});
    const std::vector<int32_t> units = match.citizens(100, {50, 76});
    std::vector<std::vector<int32_t>> groups(9);
    // The first 48 go six to each of the eight sites, the other 52 into the wood.
    for (size_t i = 0; i < units.size(); ++i) groups[i < 48 ? i % 8 : 8].push_back(units[i]);
    for (int32_t i = 0; i < 8; ++i) match.gather(groups[size_t(i)], "site", i);
    // Each woodcutter gets an order of his own, spread over columns 20 to 44: two to a column, and
    // a third for columns 20 and 21.
    for (size_t i = 0; i < groups[8].size(); ++i) match.gather({groups[8][i]}, "forest_cell", 16 * 64 + 20 + int64_t(i) % 25);

    std::vector<Vec2> at(units.size());
    std::vector<int> still(units.size(), 0);
    for (int step = 0; step < 6000; ++step) {  // ten minutes
        match.steps(1);
        for (size_t i = 0; i < units.size(); ++i) {
            const Vec2 now = match.w.position(units[i]);
            const bool works = match.w.animation[units[i]] == Anim::GATHER;
            // Working, or moving more than 1 cm in a step, sets the count back to zero. Only an
            // unbroken rest of more than 50 steps, five seconds, fails.
            still[i] = works || now.distance_to(at[i]) > 0.01f ? 0 : still[i] + 1;
            at[i] = now;
            ASSERT_LE(still[i], 50) << "unit " << units[i] << " stands at " << now.x << ", " << now.z << " in step " << step;
        }
    }
    for (const Resource resource : {FOOD, WOOD, STONE, GOLD, IRON}) EXPECT_GT(match.stock(resource), 500) << resource;
}

// From a field's middle every spot of work is a short step away, and that step begins with a turn. Farmers who looked in
// an awkward direction turned from one spot to the next for ever.
TEST(Gathering, a_farmer_in_the_middle_of_his_field_begins) {
    struct Case {
        Vec2 off;
        float facing;
    };
    for (const Case &c : {Case{{-0.017f, 0.011f}, 2.34f}, Case{{0.027f, -0.073f}, -0.74f}, Case{{-0.023f, 0.009f}, 1.54f},
                          Case{{0.045f, 0.091f}, -2.45f}, Case{{0.0f, 0.0f}, 0.0f}}) {
        SmallMatch match;
        World &w = match.w;
        const int32_t field = match.building(0, "farm_plot", 20, 20);
        w.topology.remove(w, field);  // it can be walked on
        const int32_t farmer = match.unit(0, "gatherer", w.building_state.position[field] + c.off);
        match.steps(2);
        // Written after the two steps and just before the plot is assigned, so that no step in
        // between can turn him away from the direction under test.
        w.facing[farmer] = c.facing;
        ASSERT_TRUE(w.economy.assign_plot(w, farmer, field));
        match.steps(80);
        EXPECT_GT(w.economy.cargo[farmer], 0.0) << "looking " << c.facing;
    }
}

TEST(Gathering, who_carries_to_a_building_that_falls_goes_to_the_next) {
    Gathering match({site("gold", 96, 60)});
    const int32_t settlement = match.building(0, "settlement", 50, 20);
    const std::vector<int32_t> miners = match.citizens(5, {92, 52});
    match.gather(miners, "site", 0);
    const auto doing = [&](Task task) {
        return std::any_of(miners.begin(), miners.end(), [&](int32_t unit) { return match.w.match_state.task[unit] == task; });
    };
    while (!doing(Task::CARRY_BACK)) match.steps(1);
    // The settlement falls in the very step in which the first miner is seen carrying. The town
    // centre still stands, so there is somewhere left to go.
    match.w.structures.retire(match.w, settlement, false);
    match.steps(40);
    EXPECT_FALSE(doing(Task::IDLE));
}

// A river runs beside the town, and a wood encloses a glade at one side of the foundation.
TEST(Gathering, nobody_stops_for_what_is_near_but_out_of_reach) {
    // The river fills columns 44 and 45 from edge to edge, x from 88 to 92 m. When the bush at 80
    // runs dry after 30, the one at 96 is nearer, 16 m against 18 m, but lies across the water;
    // the one at 62 is the right choice. The glade's rectangle lies within the wood's and has to
    // follow it in the list.
    Gathering match({site("gold", 84, 82), site("forage", 80, 30, 30), site("forage", 96, 30), site("forage", 62, 30)},
                    {Value::List{5, 44, 0, 45, 63}, Value::List{3, 8, 6, 15, 9}, Value::List{0, 10, 8, 13, 9}});
    match.building(0, "settlement", 46, 40);
    const int32_t foundation = match.building(0, "barracks", 10, 10);
    match.w.building_state.progress[foundation] = 0.1f;
    const std::vector<int32_t> miners = match.citizens(4, {78, 76}), pickers = match.citizens(4, {76, 36});
    match.gather(miners, "site", 0);
    match.gather(pickers, "site", 1);
    // He starts on the far side of the wood, so the straight way to the foundation leads through
    // trees and the closed glade.
    const int32_t builder = match.unit(0, "gatherer", {23, 10});
    EXPECT_EQ(match.order(0, {{"type", "help"}, {"units", match.refs({builder})}, {"building", match.building_ref(foundation)}}), "");

    const double gold = match.stock(GOLD);
    for (int step = 0; step < 1000; ++step) {
        match.steps(1);
        ASSERT_EQ(match.count(EventKind::REFUSED), 0) << "step " << step;
    }
    EXPECT_GT(match.stock(GOLD), gold);
    EXPECT_EQ(match.workers(3), 4) << "the next bush on this side";
    EXPECT_TRUE(match.w.building_state.finished(foundation));

    match.w.structures.retire(match.w, match.town, false);
    int told = 0;
    for (int step = 0; step < 300; ++step) {
        match.steps(1);
        told += match.count(EventKind::REFUSED);
    }
    // Eight is one refusal for each of the four miners and four pickers over all 300 steps, not
    // one for every step.
    EXPECT_EQ(told, 8) << "only the settlement beyond the river is left to bring anything to";
}
