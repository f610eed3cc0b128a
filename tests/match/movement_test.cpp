/*
 * Checks how units move, from the plan of a single step up to crowds on generated ground. Small
 * cases place units on plain or hand-drawn ground, give an order through match.order() or directly
 * through command(), let a fixed number of steps pass and look at positions, goals and
 * destinations. Others play a scenario file and look at its world during the run or afterwards.
 * Distances are in metres, a cell is 2 m wide and a step lasts 0.1 s, so 600 steps are one minute.
 */
#include "sim/movement/movement.h"

#include <algorithm>
#include <map>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "mapgen/generator.h"
#include "small_match.h"

namespace {

// Plays a scenario of tests/scenarios to its end.
struct Played : Scenario {
    // Loads and plays the whole scenario in the constructor, so the world is at its end as soon as
    // the object exists. The path is relative: the tests have to be started from the directory
    // that holds tests/.
    explicit Played(const std::string &name, std::function<void(const World &)> watch = {})
        : Scenario(parse_json(read_file("tests/scenarios/" + name + ".json").value()).value(), [](const Value &) {}) {
        // Has to be in place before run(), or the watcher would miss the whole run.
        stepped = std::move(watch);
        const std::string fault = run();
        // EXPECT rather than ASSERT, because gtest's fatal checks return from their function and
        // can't stand in a constructor.
        EXPECT_EQ(fault, "");
    }
};

void expect_everybody_on_his_spot(const World &w) {
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        EXPECT_EQ(w.goal[i], -1) << "unit " << i << " still walks";
        // Measured to the unit's own destination, not to the point that was ordered, since a group
        // is spread over several places.
        EXPECT_LT(w.position(i).distance_to(w.movement.destination[i]), 3.0f) << "unit " << i;
    }
}

}  // namespace

TEST(Motion, one_step_planned) {
    constexpr double QUARTER = DetMath::PI / 2.0;
    // The first two numbers speed up and brake, in m/s²: a step adds 5.0 * 0.1 = 0.5 or takes off
    // 8.0 * 0.1 = 0.8. The third turns a unit at rest: 2.5 * pi * 0.1 = pi / 4, half a QUARTER.
    const Motion::Rates foot{5.0, 8.0, 2.5 * DetMath::PI, 2.0 * DetMath::PI, 0.0};
    const Motion::Rates cart{5.0, 8.0, 1.0, 1.0, 0.2};
    struct Case {
        const char *name;
        Motion::Rates rates;
        double before;
        Motion::Wish wish;
        double heading, speed;
    };
    // Heading 0 looks along +z and grows towards +x, so east is a positive quarter turn.
    const Vec2 north{0, 1}, east{1, 0};
    // The 0.9266 fits v * 0.05 + v * v / 16 = 0.1: half a step at that speed, 0.0463 m, and the
    // braking distance at 8 m/s², 0.0537 m, fill the 0.1 m to the spot. From 3.0 one step can't
    // brake that far and ends at 2.2. The cart turns by 1.0 * 0.1 and loses up to 0.8 of its 0.5,
    // which ends at 0 and not in reverse.
    for (const Case &c : {
             Case{"from rest", foot, 0.0, {.steer = north, .top = 2.0, .at = {}, .course = north}, 0.0, 0.5},
             Case{"nothing wanted: it brakes", foot, 2.0, {.steer = {}, .top = 2.0, .at = {}, .course = {}}, 0.0, 1.2},
             Case{"above its top speed it slows no faster than it brakes", foot, 4.0, {.steer = north, .top = 2.0, .at = {}, .course = north}, 0.0, 3.2},
             Case{"a spot 0.1 m ahead", foot, 3.0, {.steer = north, .top = 9.0, .at = {}, .spot = {0.0f, 0.1f}, .course = north}, 0.0, 2.2},
             Case{"the same, slow enough already", foot, 1.0, {.steer = north, .top = 9.0, .at = {}, .spot = {0.0f, 0.1f}, .course = north}, 0.0, 0.9266},
             Case{"a cart stands still to turn", cart, 0.5, {.steer = east, .top = 2.0, .at = {}, .course = east}, 0.1, 0.0},
             Case{"a man turns while he walks", foot, 0.0, {.steer = east, .top = 2.0, .at = {}, .course = east}, QUARTER / 2.0, 0.5},
         }) {
        SCOPED_TRACE(c.name);
        const Motion::Plan plan = Motion::plan(0.0, c.before, c.wish, c.rates);
        EXPECT_NEAR(plan.heading, c.heading, 1e-5);
        EXPECT_NEAR(plan.speed, c.speed, 1e-4);
        // The plan starts at heading 0, so the turn and the new heading have to be the same
        // number.
        EXPECT_FLOAT_EQ(plan.turn, plan.heading);
    }
}

TEST(Movement, speed_is_remembered_for_one_step) {
    SmallMatch match;
    const int32_t i = match.unit(0, "axeman", {40, 40});
    MovementState &motion = match.w.movement.motion;
    // What was moved in step 7 counts in step 8 alone. Afterwards the speed reads as 0 without
    // anybody clearing it.
    motion.moved(i, 7, 1.0, 2.0, 0.0);
    EXPECT_EQ(motion.speed_before(i, 8), 2.0f);
    EXPECT_EQ(motion.speed_before(i, 9), 0.0f) << "it stood meanwhile";
    // hold() is given the step in which the speed shall count, while moved() is given the step
    // before.
    motion.hold(i, 1.5, 12);
    EXPECT_EQ(motion.speed_before(i, 11), 0.0f);
    EXPECT_EQ(motion.speed_before(i, 12), 1.5f);
}

// Walls, mines and meadows meet at cells; a way must not slip between two that touch at a corner.
TEST(Movement, straight_ways) {
    // An entry names the ground, then the first column and row and the last column and row, both
    // included. Cell (10, 10) covers 20 to 22 m and cell (11, 11) covers 22 to 24 m each way, so
    // they touch only at (22, 22).
    SmallMatch match(Value::Dict{{"flat", 32}, {"cells", Value::List{Value::List{6, 10, 10, 10, 10}, Value::List{6, 11, 11, 11, 11}}}});
    const World &w = match.w;
    struct Case {
        const char *name;
        Vec2 from, to;
        bool open;
    };
    // Closed ground may be left but not entered, so whoever is caught on it can still get out. The
    // way between the corners runs exactly through (22, 22), and z = 64 is already outside, as 32
    // cells end there.
    for (const Case &c : {
             Case{"past it", {19, 21}, {19, 25}, true},
             Case{"through it", {19, 21}, {23, 21}, false},
             Case{"into it", {19, 21}, {21, 21}, false},
             Case{"out of it", {21, 21}, {19, 21}, true},
             Case{"between the corners", {23, 21}, {21, 23}, false},
             Case{"off the map", {3, 3}, {3, 64}, false},
         }) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(w.movement.line_open(w, c.from, c.to, 0), c.open);
        // can_cross() is compared for short steps only: the 2 m into and out of the cell and the
        // 2.83 m between the corners.
        const bool short_step = c.from.distance_to(c.to) < 3.0f;
        EXPECT_TRUE(!short_step || w.movement.can_cross(w, c.from, c.to, 0) == c.open);
    }
}

TEST(Movement, a_soldier_walks_20_metres_and_stands) {
    double fastest = 0.0, before = 0.0;
    const Played played("one_soldier", [&](const World &w) {
        // step_index already names the coming step here, so this reads the speed the last one left
        // behind.
        const double speed = w.movement.motion.speed_before(0, w.step_index);
        fastest = std::max(fastest, speed);
        EXPECT_LE(speed - before, w.combat_tables.speed[0] / 0.4 * 0.1 + 1e-3) << "step " << w.step_index;
        before = speed;
    });
    const World &w = *played.world;
    EXPECT_NEAR(fastest, w.combat_tables.speed[w.type[0]], 1e-3);
    EXPECT_LE(w.position(0).distance_to({121, 101}), Movement::ARRIVED_M);
    EXPECT_EQ(w.unit_order[0], NO_ORDER);
    EXPECT_EQ(w.animation[0], Anim::IDLE);
}

TEST(Movement, crowds_get_through) {
    for (const char *name : {"corridor", "gap", "far_groups"}) {
        SCOPED_TRACE(name);
        // The temporary lives until the end of the whole expression, so its world stays valid
        // during the call.
        expect_everybody_on_his_spot(*Played(name).world);
    }
}

// An ally's people stand idle between his houses, at corners and on the way. Nobody may stay among them: the citizens who
// leave strangers room, the riders who only turn in arcs, the rams.
TEST(Movement, an_idle_town_lets_everybody_through) {
    uint32_t noise = 3;
    // The lowest bits of such a generator repeat quickly, so they are shifted out. That also
    // leaves 24 bits, which can't turn negative as int32_t. The noise runs on from town to town,
    // so the six differ.
    const auto random = [&](int32_t below) { return int32_t((noise = noise * 1664525u + 1013904223u) >> 8) % below; };
    WorldSettings settings = bare_settings();
    for (SeatEntry &seat : settings.players) seat.team = 1;
    for (int town = 0; town < 6; ++town) {
        SCOPED_TRACE(town);
        SmallMatch match(Value::Dict{{"flat", 64}}, settings);
        World &w = match.w;
        for (int house = 0; house < 20; ++house) {
            // Columns and rows from 25 to 37 put the houses, two cells wide, between 50 and 78 m.
            // A draw without four open cells is passed over, so a town may have fewer than 20.
            const int32_t column = 25 + random(13), row = 25 + random(13), corner = row * w.width + column;
            const auto open = [&](int32_t cell) { return w.topology.is_open(w, cell, -1); };
            if (open(corner) && open(corner + 1) && open(corner + w.width) && open(corner + w.width + 1))
                match.building(1, "house", column, row);
        }
        for (int people = 0; people < 40;) {
            const Vec2 at{50.0f + float(random(280)) / 10.0f, 50.0f + float(random(280)) / 10.0f};
            // Counts only those who found open ground, so the loop runs until 40 people stand.
            if (w.passable(at)) match.unit(1, "gatherer", at), ++people;
        }
        match.steps(30);
        std::vector<int32_t> walkers;
        const auto send = [&](const Value::List &units) {
            // At least 6 m beyond the far side of the town, which ends at 78 m. The walkers start
            // between 34 and 45 m, on the near side.
            const Vec2 beyond{float(84 + random(6)), float(50 + random(28))};
            ASSERT_EQ(match.order(0, {{"type", "move"}, {"units", units}, {"position", beyond}}), "");
        };
        Value::List group;  // on one shared field
        for (const char *kind : {"gatherer", "axeman", "horseman", "battering_ram"})
            for (int k = 0; k < 8; ++k) {
                walkers.push_back(match.unit(0, kind, {float(34 + random(12)), float(50 + random(28))}));
                // Even ones leave at once with a goal of their own, odd ones wait for the common
                // order: 16 of the 32 go each way.
                if (k % 2 == 0) send({match.ref(walkers.back())});
                else group.push_back(match.ref(walkers.back()));
            }
        send(group);
        match.steps(900);
        for (const int32_t i : walkers) {
            EXPECT_EQ(w.goal[i], -1) << w.content().units().ids[w.type[i]] << " at " << w.x[i] << " " << w.z[i];
            EXPECT_LT(w.position(i).distance_to(w.movement.destination[i]), 12.0f);  // near its goal it may give up
        }
    }
}

// Ships that have no room to part lie still in each other instead of swaying to and fro.
TEST(Movement, a_full_pond_lies_still) {
    // The pond is three by three cells, 6 m across, and the five galleys start within little more
    // than a metre of each other.
    SmallMatch match(Value::Dict{{"flat", 32}, {"cells", Value::List{Value::List{5, 10, 10, 12, 12}}}});
    World &w = match.w;
    for (const Vec2 at : {Vec2{22, 22}, Vec2{22.3f, 23}, Vec2{23, 22}, Vec2{23, 23}, Vec2{22.6f, 22.4f}}) match.unit(0, "war_galley", at);
    match.steps(100);
    const std::vector<float> x = w.x, z = w.z;
    match.steps(1);
    // Compared exactly, so even the smallest sway within one step shows.
    EXPECT_EQ(w.x, x);
    EXPECT_EQ(w.z, z);
}

// A soldier who is sent to where a friend stands idle pushes him off; a citizen looks for a place beside him.
TEST(Movement, nobody_stays_on_the_spot_of_an_idle_friend) {
    for (const char *kind : {"axeman", "gatherer"}) {
        SCOPED_TRACE(kind);
        SmallMatch match;
        World &w = match.w;
        const int32_t idle = match.unit(0, "gatherer", {60, 40}), sent = match.unit(0, kind, {50, 40});
        match.steps(10);
        match.order(0, {{"type", "move"}, {"units", match.refs({sent})}, {"position", Vec2{60, 40}}});
        match.steps(100);
        // The string_view makes this compare the text; two plain char pointers would only compare
        // addresses.
        const int32_t stays = kind == std::string_view("axeman") ? sent : idle;
        EXPECT_LE(w.position(stays).distance_to({60, 40}), Movement::ARRIVED_M);
        EXPECT_GT(w.position(idle).distance_to(w.position(sent)), 0.6f);
    }
}

// One after the other, as from a rally point.
TEST(Movement, citizens_called_to_one_point_find_room_round_it) {
    SmallMatch match;
    World &w = match.w;
    for (int i = 0; i < 30; ++i) {
        // Each comes from 10 m away and has 6 s before the next one sets out, so the later ones
        // find the point already taken.
        const int32_t citizen = match.unit(0, "gatherer", {50, 40});
        match.order(0, {{"type", "move"}, {"units", match.refs({citizen})}, {"position", Vec2{60, 40}}});
        match.steps(60);
    }
    match.steps(100);
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        EXPECT_LT(w.position(i).distance_to({60, 40}), 10.0f);
        for (int32_t j = 0; j < i; ++j) EXPECT_GT(w.position(i).distance_to(w.position(j)), 0.6f) << i << " and " << j;
    }
}

TEST(Movement, twelve_share_a_field_that_is_ready_in_its_13th_step) {
    SmallMatch match(Value::Dict{{"flat", 192}});
    World &w = match.w;
    Value::List refs;
    for (int k = 0; k < 12; ++k) refs.push_back(match.ref(match.unit(0, "axeman", {float(20 + 2 * k), 30})));
    ASSERT_EQ(match.order(0, {{"type", "move"}, {"units", refs}, {"position", Vec2{192, 192}}}), "");
    // The field is worked out over several steps, and the two checks pin the number exactly: not
    // complete after 12, complete after one more. Another size of ground may need another number.
    match.steps(12);
    ASSERT_EQ(w.fields.size(), 1);
    EXPECT_FALSE(w.fields.begin()->value.complete);
    match.steps(1);
    EXPECT_TRUE(w.fields.begin()->value.complete);
}

TEST(Movement, a_group_marches_at_the_pace_of_the_slowest) {
    SmallMatch match;
    World &w = match.w;
    const int32_t ram = match.unit(0, "battering_ram", {20, 40}), runner = match.unit(0, "runner", {20, 44});
    const double slow = w.combat_tables.speed[w.type[ram]], fast = w.combat_tables.speed[w.type[runner]];
    // If both were equally fast, neither speed below would prove anything.
    ASSERT_LT(slow, fast);
    match.order(0, {{"type", "move"}, {"units", match.refs({ram, runner})}, {"position", Vec2{100, 42}}});
    match.steps(60);
    EXPECT_NEAR(w.movement.motion.speed_before(runner, w.step_index), slow, 0.01);
    // A new order for the runner alone takes him out of the group, and with it goes the limit set
    // by the ram.
    match.order(0, {{"type", "move"}, {"units", match.refs({runner})}, {"position", Vec2{100, 44}}});
    match.steps(20);
    EXPECT_NEAR(w.movement.motion.speed_before(runner, w.step_index), fast, 0.01) << "alone, at its own";
}

// They are drawn up to 6 m long.
TEST(Movement, the_quick_pass_the_slow) {
    SmallMatch match;
    const int32_t runner = match.unit(0, "runner", {20, 60}), ram = match.unit(0, "battering_ram", {28, 60});
    // Two separate commands, as a common one would hold the runner to the pace of the ram. He
    // starts 8 m behind it on the same line and has to get round it.
    for (const int32_t unit : {ram, runner}) match.w.command(0, std::span(&unit, 1), Action::MOVE, {115, 60});
    match.steps(150);
    EXPECT_GT(match.w.x[runner], match.w.x[ram] + 10.0f);
}

TEST(Movement, a_short_way_leads_round_a_rock) {
    for (const int32_t half : {1, 4, 8}) {
        SCOPED_TRACE(half);
        // The rock is one column wide, x 34 to 36. With half = 1 it covers z 58 to 64, with half =
        // 8 it covers z 44 to 78, so 6 m straight across become a detour of at least 15 m to its
        // end and as much back.
        SmallMatch match(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{6, 17, 30 - half, 17, 30 + half}}}});
        const int32_t soldier = match.unit(0, "axeman", {33, 59}), ram = match.unit(0, "battering_ram", {39, 63});
        match.w.command(0, std::span(&soldier, 1), Action::MOVE, {39, 59});
        match.w.command(0, std::span(&ram, 1), Action::MOVE, {33, 63});
        match.steps(300);
        EXPECT_LT(match.w.position(soldier).distance_to({39, 59}), 0.5f);
        EXPECT_LT(match.w.position(ram).distance_to({33, 63}), 0.5f);
    }
}

// Soldiers stand idle round a citizen in the corner of a wall. He squeezes past an ally's as he does past his own.
TEST(Movement, nobody_is_held_fast_by_idle_friends) {
    struct Crowd {
        Vec2 man;
        std::array<Vec2, 4> soldiers;
    };
    for (const int32_t side : {0, 2})
        for (const Crowd &crowd : {Crowd{{41.35f, 82.37f}, {{{40.59f, 82.45f}, {41.68f, 82.71f}, {39.62f, 82.75f}, {43.15f, 82.67f}}}},
                                   Crowd{{40.73f, 82.17f}, {{{39.98f, 82.64f}, {40.19f, 83.88f}, {41.28f, 82.36f}, {42.6f, 83.77f}}}}}) {
            SCOPED_TRACE(side == 0 ? "his own" : "an ally's");
            SmallMatch match(THREE_STARTS, two_against_one());
            // The column fills x 38 to 40 from z 74 to 82, and with the two pieces beside it the
            // last row reaches from x 36 to 42. The man stands just beyond that row and his goal
            // lies on the other side, so he has to get round its end at x 42.
            for (const int32_t row : {37, 38, 39, 40}) match.building(0, "wall", 19, row);
            for (const int32_t column : {18, 20}) match.building(0, "wall", column, 40);
            const int32_t man = match.unit(0, "gatherer", crowd.man);
            for (const Vec2 at : crowd.soldiers) match.unit(side, "rodelero", at);
            match.steps(1);
            ASSERT_EQ(match.order(0, {{"type", "move"}, {"units", match.refs({man})}, {"position", Vec2{43.5f, 79.5f}}}), "");
            match.steps(600);
            EXPECT_LT(match.w.position(man).distance_to({43.5f, 79.5f}), 2.0f);
        }
}

// A tank stands at the end of a rock, right where the way turns.
TEST(Movement, an_engine_gets_past_who_stands_on_its_way) {
    for (const float x : {59.0f, 63.0f}) {
        SCOPED_TRACE(x);
        // The rock fills x 60 to 62 and z 20 to 82. From z 60 it is 22 m to the end where the tank
        // stands and 40 m to the other, so the shorter way leads right past it, on whichever side
        // it is.
        SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{6, 30, 10, 30, 40}}}});
        const int32_t engine = match.unit(0, "trebuchet", {50, 60});
        match.unit(0, "heavy_tank", {x, 83});
        EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", match.refs({engine})}, {"position", Vec2{75, 60}}}), "");
        match.steps(400);
        EXPECT_LT(match.w.position(engine).distance_to({75, 60}), 1.0f);
    }
}

// He stands a hair's breadth from the corner of a pond, and it is too sharp for an arc.
TEST(Movement, a_rider_gets_round_a_corner_near_his_goal) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 16, 24, 17, 27}}}});
    const int32_t rider = match.unit(0, "horseman", {31.988f, 48.004f});
    // The corner lies at (32, 48), about a hundredth of a metre from him. At 2.35 he looks towards
    // +x and -z, away from the water, while his goal lies almost straight along +x.
    match.w.facing[rider] = 2.35f;
    EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", match.refs({rider})}, {"position", Vec2{39, 47}}}), "");
    match.steps(50);
    EXPECT_LT(match.w.position(rider).distance_to({39, 47}), 1.0f);
}

TEST(Movement, guns_and_tanks_stop_clear_of_each_other) {
    for (const char *kind : {"catapult", "heavy_tank"}) {
        SmallMatch match;
        Value::List battery;
        // Two rows of three, 4 m apart. At the end each pair must be farther apart than these
        // neighbours were at the start.
        for (int32_t i = 0; i < 6; ++i) battery.push_back(match.ref(match.unit(0, kind, {20.0f + 4.0f * float(i % 3), 20.0f + 4.0f * float(i / 3)})));
        EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", battery}, {"position", Vec2{90, 80}}}), "");
        match.steps(700);
        for (int32_t i = 0; i < 6; ++i) {
            EXPECT_EQ(match.w.goal[i], -1) << kind;
            for (int32_t k = 0; k < i; ++k) EXPECT_GT(match.w.position(i).distance_to(match.w.position(k)), 4.0f) << kind << ' ' << i << ' ' << k;
        }
    }
}

// Into a lane in a wood, as between the houses of a town.
TEST(Movement, the_last_tanks_are_not_left_far_behind) {
    // The two woods leave only row 30 free between them, a lane 2 m wide from x 16 to 102. The
    // tanks wait outside its end, and the target lies deep inside, in column 10.
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{3, 8, 20, 50, 29}, Value::List{3, 8, 31, 50, 40}}}});
    std::vector<int32_t> tanks;
    for (int32_t i = 0; i < 12; ++i) tanks.push_back(match.unit(0, "medium_tank", {108.0f + float(i % 3) * 6, 50.0f + float(i / 3) * 6}));
    const Vec2 target = match.w.centre(30 * 64 + 10);
    match.w.command(0, tanks, Action::ATTACK_MOVE, target);
    // One step is enough, because the test looks at the places that were handed out and not at the
    // drive there.
    match.steps(1);
    for (const int32_t tank : tanks) EXPECT_LT(match.w.movement.destination[tank].distance_to(target), 26.0f) << tank;
}

TEST(Formation, ranks_and_wings_face_the_front) {
    const Played played("line");
    const World &w = *played.world;
    std::map<std::string, std::pair<float, float>> rows;  // nearest and farthest z of each kind
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        EXPECT_EQ(w.goal[i], -1);
        EXPECT_NEAR(w.facing[i], 0.0f, 0.02f) << "unit " << i;
        // The first unit of a kind sets both ends of its row to its own z, so no made-up zero gets
        // into the minimum or maximum.
        auto [row, first] = rows.try_emplace(w.content().units().ids[w.type[i]], w.z[i], w.z[i]);
        row->second = {std::min(row->second.first, w.z[i]), std::max(row->second.second, w.z[i])};
        if (w.content().units().row(w.type[i])["armour_class"].text() == "mounted")
            EXPECT_GT(std::fabs(w.x[i] - 80.0f), 3.0f) << "riders stand on the wings";
        else
            EXPECT_LT(std::fabs(w.x[i] - 80.0f), 3.0f);
    }
    // They face +z, so a larger z is nearer the front: axemen, then hoplites, then archers. The
    // rear man of one rank is compared with the foremost of the next, which leaves more than a
    // metre between whole ranks.
    EXPECT_GT(rows["axeman"].first, rows["hoplite"].second + 1.0f);
    EXPECT_GT(rows["hoplite"].first, rows["archer"].second + 1.0f);
}

// Whoever comes last finds the others in his way: he is sent back to his place and squeezes past them.
TEST(Formation, everybody_finds_his_place_from_all_sides) {
    for (int eighth = 0; eighth < 8; ++eighth) {
        SCOPED_TRACE(eighth);
        SmallMatch match(Value::Dict{{"flat", 96}});
        World &w = match.w;
        std::vector<int32_t> units;
        const auto place = [&](int count, const char *kind, Vec2 at) {
            for (int k = 0; k < count; ++k) units.push_back(match.unit(0, kind, at + Vec2{float(2 * k), 0.0f}));
        };
        place(4, "axeman", {60, 60});
        place(3, "archer", {70, 60});
        place(3, "hoplite", {60, 70});
        place(5, "horse_scout", {76, 68});
        const double angle = eighth * DetMath::PI / 4.0;
        // sin_cos() gives (sin, cos), which matches headings that count from +z. At angle 0 the
        // line forms up 30 m along +z from the middle of the map, at (96, 126), and each eighth
        // moves it on round the circle.
        const Vec2 front = DetMath::sin_cos(angle);
        ASSERT_TRUE(w.command(0, units, Action::MOVE, Vec2{96, 96} + front * 30.0, -1, false, Formation::LINE, front * 5.0));
        match.steps(1);
        // A copy taken right after the order, so that each unit is measured against its first
        // place even if the destinations change later.
        const std::vector<Vec2> spots = w.movement.destination;
        match.steps(600);
        for (const int32_t i : units) {
            EXPECT_LT(w.position(i).distance_to(spots[i]), 0.6f) << w.content().units().ids[w.type[i]];
            // Wrapped, because 7 eighths are 5.50 while the same direction may be kept as -0.79.
            EXPECT_NEAR(Motion::wrap(angle - w.facing[i]), 0.0, 0.021);
        }
    }
}

// Whatever the slicing, and loaded in the middle of the crush, the same crowd comes out.
TEST(Movement, a_crush_goes_on_alike_after_loading) {
    std::vector<std::string> digests;
    std::string saved;
    // Saves at step 120 and notes the hash of each of the 140 steps after it, so digests[0]
    // belongs to the first step after loading.
    Played("corridor", [&](const World &w) {
        if (w.step_index == 120) saved = w.save();
        if (w.step_index > 120 && w.step_index <= 260) digests.push_back(w.state_hash());
    });
    SmallMatch match(Value::Dict{{"flat", 64}});
    ASSERT_EQ(match.w.restore(saved), "");
    for (size_t step = 0; step < digests.size(); ++step) {
        match.w.begin_step();
        // Done in slices instead of one whole step, so the hashes also prove that it doesn't
        // matter where the work is cut. The first difference ends the test, as later steps build
        // on it.
        while (!match.w.run_slice(4000)) {}
        ASSERT_EQ(match.w.state_hash(), digests[step]) << step << " steps after loading";
    }
}

// Orders all over a generated map: nobody ever stands on closed ground, and who has arrived stands still.
TEST(Movement, random_orders_on_real_ground) {
    uint32_t noise = 11;
    const auto random = [&](uint32_t below) { return int32_t((noise = noise * 1664525u + 1013904223u) >> 8) % int32_t(below); };
    struct Ground {
        const char *map;
        Domain domain;
        const char *kinds[4];
    };
    for (const Ground &ground : {Ground{"continental", LAND, {"axeman", "archer", "horseman", "battering_ram"}},
                                 Ground{"highlands", LAND, {"gatherer", "archer", "horseman", "catapult"}},
                                 Ground{"black_forest", LAND, {"axeman", "archer", "horseman", "battering_ram"}},
                                 Ground{"mediterranean", WATER, {"fishing_boat", "transport_galley", "transport_cog", "war_cog"}}}) {
        SCOPED_TRACE(ground.map);
        const std::optional<MapData> map = Generator::generate({.seed = 2027, .map = ground.map, .size = 256});
        ASSERT_TRUE(map);
        World w = World::create(*map, bare_settings());
        w.progression.conquest_enabled = false;
        // With -1 the ground is asked about for no player in particular, as when placing units;
        // the check below passes the owner.
        const auto open = [&](Vec2 at, int32_t player) { return w.sea.open_at(w, ground.domain, at, player); };
        std::vector<Ref> units;
        while (units.size() < 80) {
            const Vec2 at{float(random(256)), float(random(256))};
            if (open(at, -1)) units.push_back(w.ref(w.spawn(random(2), ground.kinds[random(4)], at)));
        }
        const auto check = [&] {
            for (int32_t i = 0; i < w.slot_count(); ++i)
                ASSERT_TRUE(!w.alive[i] || open(w.position(i), w.owner[i])) << "unit " << i << " in step " << w.step_index;
        };
        for (int step = 0; step < 1700; ++step) {
            for (int k = 0; k < 2; ++k) {
                // Up to 20 neighbours from the list, cut off at its end. Owners were drawn at
                // random, so one command can name units of both players.
                const int32_t player = random(2), count = 1 + random(20), first = random(80);
                std::vector<int32_t> slots;
                for (int32_t i = first; i < std::min(80, first + count); ++i) slots.push_back(units[size_t(i)].slot);
                const Vec2 goal{float(random(256)), float(random(256))};
                w.command(player, slots, Action::MOVE, goal, -1, random(3) == 0, random(3), {float(random(9) - 4), 3.0f});
            }
            w.step();
            check();
            // A failed ASSERT inside check() only leaves the lambda, so the test has to stop here
            // itself.
            if (HasFatalFailure()) return;
        }
        int still = 0, step = 0;
        // x and z hold the positions from before the step and are renewed after it. Still counts
        // steps in a row without any change and falls back to 0 at the slightest one; 100 of them,
        // 10 s, must come within 4000 steps.
        for (std::vector<float> x = w.x, z = w.z; step < 4000 && still < 100; ++step, x = w.x, z = w.z) {
            w.step();
            still = w.x == x && w.z == z ? still + 1 : 0;
        }
        EXPECT_EQ(still, 100) << "somebody never comes to rest";
        check();
    }
}
