#include <algorithm>

#include "small_match.h"

namespace {

// A match in which only the ways are worked on, so that every unit stays where a test puts it.
struct Ways : SmallMatch {
    using SmallMatch::SmallMatch;

    int32_t cell(int32_t column, int32_t row) const { return row * w.width + column; }
    int32_t at(int32_t player, int32_t column, int32_t row) { return unit(player, "axeman", w.centre(cell(column, row))); }
    void send(int32_t unit, int32_t goal) {
        w.goal[size_t(unit)] = goal;
        w.unit_order[size_t(unit)] = MOVE;
        w.single_paths.route(w, unit, goal, MOVE);
    }
    void step() {
        w.single_paths.begin(w);
        w.group_fields.begin(w);
        while (!w.single_paths.advance(w)) {}
        while (w.group_fields.start_one(w)) {}
        while (!w.group_fields.advance(w, 256)) {}
        ++w.step_index;
    }
    void close(int32_t id, int32_t column, int32_t row, int32_t owner = -1) {
        const int32_t here = cell(column, row);
        ASSERT_TRUE(w.topology.add(w, id, std::span(&here, 1), owner));
    }
    // Sends a group; its units stand in a row from the column on.
    std::vector<int32_t> group(int32_t count, int32_t column, int32_t row) {
        std::vector<int32_t> units;
        for (int32_t i = 0; i < count; ++i) units.push_back(at(0, column + i, row));
        return units;
    }
    bool send(const std::vector<int32_t> &units, int32_t goal) {
        const bool taken = w.group_fields.assign(w, units, goal, 0);
        for (const int32_t unit : units) {
            w.goal[size_t(unit)] = goal;
            w.unit_order[size_t(unit)] = MOVE;
        }
        return taken;
    }
};

Value::List rock(int32_t x0, int32_t z0, int32_t x1, int32_t z1) { return {6, x0, z0, x1, z1}; }

}  // namespace

// Against a plain flood: the same lengths, and a way exactly where there is one.
TEST(SinglePaths, EverySearchFindsAShortestWay) {
    Value::List rocks;
    uint32_t noise = 7;
    const auto random = [&](uint32_t below) { return int64_t((noise = noise * 1664525u + 1013904223u) >> 8) % below; };
    for (int i = 0; i < 420; ++i) {
        const int64_t x = random(40), z = random(40);
        rocks.push_back(rock(int32_t(x), int32_t(z), int32_t(x), int32_t(z)));
    }
    Ways ways(Value::Dict{{"flat", 40}, {"cells", rocks}});
    World &w = ways.w;
    int found = 0, none = 0;
    for (int i = 0; i < 60; ++i) {
        const int32_t start = int32_t(random(1600)), goal = int32_t(random(1600));
        if (!w.topology.is_open(w, start, 0)) continue;
        PathField field(w, goal, 0);
        while (!field.advance(1 << 20)) {}
        const int32_t moves = field.distance[size_t(start)];
        const std::vector<int32_t> &way = w.single_paths.find(w, LAND, 0, start, goal);
        ASSERT_EQ(int32_t(way.size()), moves + 1) << start << " to " << goal;
        (way.empty() ? none : found) += 1;
        for (size_t k = 0; k < way.size(); ++k) {
            EXPECT_EQ(field.distance[size_t(way[k])], moves - int32_t(k));
            EXPECT_TRUE(w.topology.is_open(w, way[k], 0));
        }
    }
    EXPECT_GT(found, 5);
    EXPECT_GT(none, 5);
}

TEST(SinglePaths, WaysAreShortenedToWhatAUnitSees) {
    Ways ways(Value::Dict{{"flat", 64}, {"cells", Value::List{rock(30, 0, 30, 40)}}});
    World &w = ways.w;
    const int32_t here = ways.at(0, 10, 50), over = ways.at(0, 20, 10);
    ways.send(here, ways.cell(10, 50));
    ways.step();
    EXPECT_EQ(w.single_paths.waypoints[size_t(here)], std::vector<int32_t>{ways.cell(10, 50)});
    ways.send(here, ways.cell(60, 60));
    ways.send(over, ways.cell(40, 10));
    ways.step();
    EXPECT_EQ(w.single_paths.waypoints[size_t(here)], std::vector<int32_t>{ways.cell(60, 60)});
    const std::vector<int32_t> &round = w.single_paths.waypoints[size_t(over)];
    ASSERT_GT(round.size(), 1u);
    EXPECT_EQ(round.back(), ways.cell(40, 10));
    Vec2 from = w.position(over);
    for (const int32_t point : round) {
        EXPECT_TRUE(w.movement.line_open(w, from, w.centre(point), 0));
        from = w.centre(point);
    }
    const Vec2 heading = w.single_paths.direction(w, over, ways.cell(40, 10));
    EXPECT_EQ(heading, (w.centre(round[0]) - w.position(over)).normalised());
}

TEST(SinglePaths, TwentyFourSearchesAStepTheUrgentOnesFirst) {
    Ways ways;
    std::vector<int32_t> units = ways.group(30, 5, 5);
    for (const int32_t unit : units) ways.send(unit, ways.cell(50, 50));
    SinglePaths &paths = ways.w.single_paths;
    paths.begin(ways.w);
    paths.prioritize(units[29]);
    while (!paths.advance(ways.w)) {}
    EXPECT_EQ(std::count(paths.queued.begin(), paths.queued.end(), 1), 6);
    EXPECT_TRUE(paths.ready(ways.w, units[29], ways.cell(50, 50)));
    EXPECT_TRUE(paths.ready(ways.w, units[22], ways.cell(50, 50)));
    EXPECT_TRUE(paths.waiting(ways.w, units[23]));
    ways.step();
    EXPECT_EQ(std::count(paths.queued.begin(), paths.queued.end(), 1), 0);
}

TEST(SinglePaths, AWayThatOpensGivesTheOrderBack) {
    // A yard whose only door is a tree.
    Ways ways(Value::Dict{{"flat", 40}, {"cells", Value::List{rock(20, 0, 20, 39), Value::List{3, 20, 10, 20, 10}}}});
    World &w = ways.w;
    const int32_t unit = ways.at(0, 10, 10), goal = ways.cell(30, 10);
    ways.send(unit, goal);
    ways.step();
    EXPECT_EQ(w.single_paths.status[size_t(unit)], -1);
    EXPECT_EQ(w.single_paths.direction(w, unit, goal), Vec2{});
    EXPECT_EQ(w.goal[size_t(unit)], -1);
    w.topology.clear_forest(w, ways.cell(20, 10));
    for (int i = 0; i < 19; ++i) ways.step();
    EXPECT_EQ(w.goal[size_t(unit)], -1);
    ways.step();
    EXPECT_EQ(w.goal[size_t(unit)], goal) << "asked again after 20 steps";
    EXPECT_EQ(w.unit_order[size_t(unit)], MOVE);
}

TEST(SinglePaths, OldWaysAreSearchedAgainWhenBlockingHasChanged) {
    Ways ways;
    World &w = ways.w;
    const int32_t unit = ways.at(0, 10, 10), goal = ways.cell(50, 10);
    ways.send(unit, goal);
    ways.step();
    ways.close(90, 30, 10);
    while (w.step_index < 50) ways.step();
    EXPECT_EQ(w.single_paths.made[size_t(unit)], 0);
    ways.step();
    EXPECT_EQ(w.single_paths.made[size_t(unit)], 50);
    EXPECT_GT(w.single_paths.waypoints[size_t(unit)].size(), 1u);
}

// Pushed round a corner in a chase: its old way begins out of sight.
TEST(SinglePaths, WhoLosesHisWayInAChaseFindsANewOne) {
    Ways ways(Value::Dict{{"flat", 40}, {"cells", Value::List{rock(20, 0, 20, 30)}}});
    World &w = ways.w;
    const int32_t unit = ways.at(0, 10, 10), goal = ways.cell(30, 10);
    const auto heads_on = [&] { return w.single_paths.direction(w, unit, goal, true) != Vec2{}; };
    EXPECT_FALSE(heads_on());
    ways.step();
    EXPECT_TRUE(heads_on());
    const Vec2 aside = w.centre(ways.cell(21, 5));
    w.x[size_t(unit)] = aside.x;
    w.z[size_t(unit)] = aside.z;
    EXPECT_FALSE(heads_on());
    for (int i = 0; i < 30 && !heads_on(); ++i) {
        ++w.standstill.stands[unit];
        ways.step();
    }
    EXPECT_TRUE(heads_on());
}

// Otherwise a search that is still to come would send a unit back that has long been there.
TEST(SinglePaths, WhoHasArrivedIsNotSentAgain) {
    struct Case { const char *name; int32_t status; bool queued; };
    for (const Case &c : {Case{"an old way is to be searched again", 1, true},
                          Case{"there was no way when it was last searched", -1, false}}) {
        SCOPED_TRACE(c.name);
        Ways ways;
        World &w = ways.w;
        const int32_t unit = ways.at(0, 10, 10), goal = ways.cell(50, 10);
        ways.send(unit, goal);
        ways.step();
        w.single_paths.status[size_t(unit)] = c.status;
        w.single_paths.queued[size_t(unit)] = c.queued;
        w.goal[size_t(unit)] = -1;
        w.unit_order[size_t(unit)] = NO_ORDER;
        w.single_paths.finish(w, unit);
        for (int i = 0; i < 21; ++i) ways.step();
        EXPECT_EQ(w.goal[size_t(unit)], -1);
    }
}

TEST(SinglePaths, AGateLetsItsOwnerThroughAlone) {
    Ways ways(Value::Dict{{"flat", 40}, {"cells", Value::List{rock(20, 0, 20, 9), rock(20, 11, 20, 39)}}});
    World &w = ways.w;
    const int32_t start = ways.cell(10, 10), goal = ways.cell(30, 10);
    EXPECT_EQ(w.single_paths.find(w, LAND, 0, start, goal).size(), 21u);
    ways.close(90, 20, 10, 1);
    EXPECT_TRUE(w.single_paths.find(w, LAND, 0, start, goal).empty());
    EXPECT_EQ(w.single_paths.find(w, LAND, 1, start, goal).size(), 21u);
    EXPECT_TRUE(w.single_paths.find(w, LAND, 1, start, w.cell_count()).empty());
    EXPECT_TRUE(w.single_paths.find(w, WATER, 1, start, goal).empty());
}

TEST(PathField, FloodsRingByRingAndCutsNoCorner) {
    Ways ways(Value::Dict{{"flat", 5}, {"cells", Value::List{rock(1, 1, 1, 1)}}});
    PathField field(ways.w, 12, 0);
    EXPECT_FALSE(field.advance(256));
    EXPECT_EQ(field.queue, (std::vector<int32_t>{12, 7, 17, 11, 13})) << "the goal alone, then its neighbours";
    while (!field.advance(256)) {}
    EXPECT_EQ(field.direction(ways.w, 12), Vec2{});
    EXPECT_EQ(field.direction(ways.w, 24), (Vec2{-1, -1}).normalised());
    EXPECT_EQ(field.direction(ways.w, 0), (Vec2{1, 0})) << "round the rock; of two equal ways the first";
    EXPECT_EQ(field.direction(ways.w, 2), (Vec2{0, 1}));
    EXPECT_EQ(field.direction(ways.w, 1), (Vec2{1, 0})) << "not past the rock's corner";
    EXPECT_FALSE(PathField(ways.w, 6, 0).reached(12));
    EXPECT_TRUE(PathField(ways.w, 6, 0).advance(1)) << "a closed goal is ready at once";
}

TEST(GroupFields, TwelveShareOneFieldAndTheFirstLeads) {
    Ways ways(Value::Dict{{"flat", 192}});
    World &w = ways.w;
    const std::vector<int32_t> units = ways.group(12, 20, 20);
    const int32_t goal = ways.cell(96, 96);
    EXPECT_FALSE(ways.send(std::vector<int32_t>(units.begin(), units.end() - 1), goal)) << "eleven";
    ASSERT_TRUE(ways.send(units, goal));
    ways.step();
    EXPECT_TRUE(w.group_fields.uses(w, units[5], goal));
    EXPECT_TRUE(w.group_fields.shared_ready(w, units[5]));
    EXPECT_EQ(w.group_fields.shared_direction(w, units[0]), (w.centre(goal) - w.position(units[0])).normalised());
    EXPECT_FALSE(w.single_paths.routed[size_t(units[1])]);
    for (int step = 2; step <= 12; ++step) ways.step();
    EXPECT_FALSE(w.group_fields.field(w, goal, 0)->complete);
    ways.step();
    EXPECT_TRUE(w.group_fields.field(w, goal, 0)->complete) << "in the 13th step";
    ways.step();
    EXPECT_FALSE(w.single_paths.routed[size_t(units[0])]) << "nobody needs the leader's way any more";

    for (const int32_t unit : units) w.goal[size_t(unit)] = -1;
    ways.step();
    EXPECT_EQ(w.group_fields.field(w, goal, 0), nullptr);
}

TEST(GroupFields, TheNextOneLeadsWhenTheLeaderFalls) {
    Ways ways;
    World &w = ways.w;
    const std::vector<int32_t> units = ways.group(12, 5, 5);
    const int32_t goal = ways.cell(60, 60);
    ASSERT_TRUE(ways.send(units, goal));
    ways.step();
    w.group_fields.shared_progress[size_t(units[3])] = 1;
    w.alive[size_t(units[0])] = 0;
    ways.step();
    EXPECT_EQ(w.group_fields.anchors.get(goal * w.player_count, -1), units[1]);
    EXPECT_EQ(w.group_fields.shared_progress[size_t(units[3])], 0);
}

// Twelve behind a wall are no worse off than eleven: their order ends, so that the next one can begin.
TEST(GroupFields, WhoCannotComeThereGivesUp) {
    Ways ways(Value::Dict{{"flat", 40}, {"cells", Value::List{rock(20, 0, 20, 39), Value::List{3, 20, 10, 20, 10}}}});
    World &w = ways.w;
    const std::vector<int32_t> units = ways.group(12, 2, 10);
    ASSERT_TRUE(w.command(0, units, Action::MOVE, w.centre(ways.cell(30, 10))));
    const auto walkers = [&] { return std::count_if(units.begin(), units.end(), [&](int32_t i) { return w.unit_order[size_t(i)] == MOVE; }); };
    w.step();
    EXPECT_EQ(walkers(), 12);
    for (int i = 0; i < 20; ++i) w.step();
    EXPECT_EQ(walkers(), 0);
    w.topology.clear_forest(w, ways.cell(20, 10));
    for (int i = 0; i < 20; ++i) w.step();
    EXPECT_EQ(walkers(), 12) << "a way has opened";
}

// Finished fields must not use up the budget: the seventeenth group and all after it would never get one.
TEST(GroupFields, EveryGroupGetsItsField) {
    Ways ways(Value::Dict{{"flat", 48}});
    World &w = ways.w;
    for (int32_t i = 0; i < 24; ++i) ASSERT_TRUE(ways.send(ways.group(12, 2, 2 + i), ways.cell(20 + i, 40)));
    EXPECT_FALSE(ways.send(ways.group(12, 20, 2), ways.cell(44, 40))) << "a 25th goal";
    EXPECT_TRUE(ways.send(ways.group(12, 20, 3), ways.cell(43, 40)));
    for (int step = 0; step < 400; ++step) ways.step();
    EXPECT_EQ(w.fields.size(), 24);
    for (const auto &entry : w.fields) EXPECT_TRUE(entry.value.complete) << entry.key;
}

// Woodcutters change the ground every few steps. A rebuild that began anew each time would never be ready.
TEST(GroupFields, ARebuildIsFinishedWhateverHappensMeanwhile) {
    Ways ways;
    World &w = ways.w;
    const int32_t goal = ways.cell(32, 32);
    ASSERT_TRUE(ways.send(ways.group(12, 5, 5), goal));
    for (int step = 0; step < 20; ++step) ways.step();
    ASSERT_TRUE(w.group_fields.field(w, goal, 0)->complete);
    const int32_t first = ways.cell(50, 50);
    for (int32_t i = 0; i < 30; ++i) {
        ways.close(100 + i, 50 - i % 10, 50 + i / 10);
        ways.step();
    }
    EXPECT_TRUE(w.group_fields.field(w, goal, 0)->blocked[size_t(first)]) << "it knows of the first house";
}

// Six hundred who ask again and again for a way that doesn't exist, and one after them who only wants to walk away.
TEST(SinglePaths, NobodyStarvesBehindManyWhoCannotCome) {
    Ways ways(Value::Dict{{"flat", 64}, {"cells", Value::List{rock(40, 40, 44, 44), Value::List{0, 42, 42, 42, 42}}}});
    for (int32_t i = 0; i < 600; ++i) ways.send(ways.at(0, i % 30, i / 30), ways.cell(42, 42));
    const int32_t last = ways.at(0, 50, 10);
    for (int i = 0; i < 30; ++i) ways.step();
    ways.send(last, ways.cell(60, 10));
    for (int i = 0; i < 30; ++i) ways.step();
    EXPECT_TRUE(ways.w.single_paths.ready(ways.w, last, ways.cell(60, 10)));
}
