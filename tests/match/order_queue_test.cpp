#include "small_match.h"

namespace {

class Queues : public SmallMatch {
public:
    using SmallMatch::SmallMatch;

    const int32_t soldier = unit(0, "axeman", {20, 20});

    std::string send(int32_t slot, const char *type, Vec2 to, bool queue = false) {
        return order(0, {{"type", type}, {"units", refs({slot})}, {"position", to}, {"queue", queue}});
    }
    bool near(int32_t slot, Vec2 place) const { return w.position(slot).distance_to(place) < 2.0f; }
    // Which of the places it comes to first within so many steps.
    int reached(int32_t slot, std::initializer_list<Vec2> places, int within) {
        for (int step = 0; step < within; ++step) {
            steps(1);
            int index = 0;
            for (const Vec2 place : places) {
                if (near(slot, place)) return index;
                ++index;
            }
        }
        return -1;
    }
};

}  // namespace

TEST(OrderQueue, places_in_the_order_of_their_orders) {
    Queues match;
    const Vec2 a{30, 20}, b{30, 32}, c{20, 32};
    match.send(match.soldier, "move", a);
    match.send(match.soldier, "move", b, true);  // in the same step: behind the first
    match.steps(2);
    match.send(match.soldier, "move", c, true);
    EXPECT_EQ(match.w.snapshot()->order_plans.size(), 1u);
    EXPECT_EQ(match.reached(match.soldier, {a, b, c}, 200), 0);
    EXPECT_EQ(match.reached(match.soldier, {b, c}, 200), 0);
    EXPECT_EQ(match.reached(match.soldier, {c}, 200), 0);
    match.steps(20);
    EXPECT_TRUE(match.w.snapshot()->order_plans.empty());
}

// Held up with an enemy about, he steps aside for a moment, and then goes on to where he was going.
TEST(OrderQueue, who_makes_way_skips_no_place) {
    Queues match;
    match.unit(1, "gatherer", {120, 120});
    match.steps(100);
    const Vec2 a{60, 20}, b{20, 60};
    match.send(match.soldier, "move", a);
    match.send(match.soldier, "move", b, true);
    match.steps(10);
    match.w.standstill.stands[match.soldier] = 100;
    EXPECT_EQ(match.reached(match.soldier, {a, b}, 400), 0);
    EXPECT_EQ(match.reached(match.soldier, {b}, 400), 0);
}

// Each arrives on his own, and yet they stand as after a march together. The way shown to the player leads to one point.
TEST(OrderQueue, a_group_stands_apart_at_the_end) {
    for (const char *kind : {"axeman", "gatherer", "war_galley"}) {
        SCOPED_TRACE(kind);
        const Value::List sea{Value::List{5, 0, 0, 63, 63}};
        SmallMatch match({{"flat", 64}, {"cells", kind == std::string_view("war_galley") ? sea : Value::List{}}});
        World &w = match.w;
        Value::List group;
        for (int32_t i = 0; i < 12; ++i)
            group.push_back(match.ref(match.unit(0, kind, {20.0f + 5.0f * float(i % 4), 20.0f + 5.0f * float(i / 4)})));
        for (const Vec2 to : {Vec2{60, 30}, Vec2{90, 60}})
            EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", group}, {"position", to}, {"queue", true}}), "");
        match.steps(5);
        for (const OrderQueue::Plan &plan : w.snapshot()->order_plans) EXPECT_EQ(plan.points.back(), Vec2(90, 60));
        match.steps(900);
        for (int32_t i = 0; i < w.slot_count(); ++i) {
            EXPECT_LT(w.position(i).distance_to({90, 60}), 20.0f);
            for (int32_t j = 0; j < i; ++j) EXPECT_GT(w.position(i).distance_to(w.position(j)), 1.5f) << i << " and " << j;
        }
    }
}

// The last stop lies north of the one before, and its front is there, or where the player wants it.
TEST(OrderQueue, an_army_stands_in_ranks_at_the_end) {
    for (const auto &[type, facing] : {std::pair("move", Vec2{}), {"attack_move", Vec2{-8, 0}}}) {
        SCOPED_TRACE(type);
        SmallMatch match;
        World &w = match.w;
        Value::List army;
        for (int32_t i = 0; i < 24; ++i) {
            const char *kind = i % 8 == 3 ? "trebuchet" : i % 2 == 0 ? "archer" : "axeman";
            army.push_back(match.ref(match.unit(0, kind, {15.0f + 3.0f * float(i % 6), 15.0f + 3.0f * float(i / 6)})));
        }
        Value::Dict order{{"type", type}, {"units", army}, {"position", Vec2{70, 25}}, {"formation", 1}};
        EXPECT_EQ(match.order(0, order), "");
        order["position"] = Vec2{70, 80};
        order["queue"] = true;
        order["facing"] = facing;
        EXPECT_EQ(match.order(0, order), "");
        match.steps(1200);
        const Vec2 front = facing == Vec2{} ? Vec2{0, 1} : facing.normalised();
        const auto rank = [&](int32_t i) { return w.content().units().ids[w.type[i]] == "axeman" ? 0 : w.movement.kind_of(w, i).half > 0 ? 2 : 1; };
        for (int32_t i = 0; i < w.slot_count(); ++i) {
            EXPECT_GT(DetMath::sin_cos(w.facing[i]).dot(front), 0.99) << i;
            for (int32_t j = 0; j < w.slot_count(); ++j)
                EXPECT_TRUE(rank(i) >= rank(j) || (w.position(i) - w.position(j)).dot(front) > 1.0f) << i << " and " << j;
        }
    }
}

TEST(OrderQueue, two_walks_and_a_queued_attack_end_in_a_kill) {
    Queues match;
    const int32_t victim = match.unit(1, "gatherer", {60, 40}), gone = match.unit(1, "gatherer", {20, 80});
    const auto attack = [&](int32_t target) {
        return match.order(0, {{"type", "attack"}, {"units", match.refs({match.soldier})},
                               {"target", match.target("unit", match.ref(target))}, {"queue", true}});
    };
    match.send(match.soldier, "move", {40, 20});
    match.send(match.soldier, "move", {40, 40}, true);
    EXPECT_EQ(attack(gone), "");
    EXPECT_EQ(attack(victim), "");
    match.steps(5);
    match.w.hurt(gone, 1e9);  // this one is passed over
    EXPECT_EQ(match.reached(match.soldier, {{40, 20}, {40, 40}}, 300), 0);
    EXPECT_EQ(match.reached(match.soldier, {{40, 40}}, 300), 0);
    for (int i = 0; i < 600 && match.w.alive[victim]; ++i) match.steps(1);
    EXPECT_FALSE(match.w.alive[victim]);
}

// Nor is the house beside the first one razed before the second.
TEST(OrderQueue, nothing_comes_between_two_attacks) {
    Queues match;
    const int32_t first = match.building(1, "house", 16, 8), beside = match.building(1, "house", 16, 13), second = match.building(1, "house", 16, 30);
    for (const int32_t house : {first, second}) match.w.building_state.health[house] = 20;
    for (const int32_t house : {first, second})
        EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", match.refs({match.soldier})}, {"queue", true},
                                  {"target", match.target("building", match.building_ref(house))}}), "");
    for (int i = 0; i < 500 && match.w.building_state.alive[second]; ++i) match.steps(1);
    EXPECT_FALSE(match.w.building_state.alive[second]);
    EXPECT_EQ(match.w.building_state.health[beside], match.w.building_state.max_health[beside]);
}

// Whoever gives orders without end fills neither everybody's memory nor the save.
TEST(OrderQueue, takes_no_more_than_it_has_room_for) {
    SmallMatch match({{"flat", 64}}, explored_settings());
    match.set_stock(0, 50000);
    const int32_t citizen = match.unit(0, "gatherer", {20, 20});
    const auto waiting = [&] { return match.w.order_queue.waiting[citizen].entries.size(); };
    const auto go = [&](float x, bool queue) {  // names him three times
        return match.order(0, {{"type", "move"}, {"units", match.refs({citizen, citizen, citizen})}, {"position", Vec2{x, 20}}, {"queue", queue}});
    };
    const auto build = [&] {
        return match.order(0, {{"type", "build"}, {"units", match.refs({citizen})}, {"id", "house"}, {"cell", 15 * 64 + 20}, {"queue", true}});
    };
    go(60, false);
    for (int i = 0; i < OrderQueue::ROOM + 7; ++i) EXPECT_EQ(go(float(i), true), "");  // known when their turn comes
    match.steps(1);
    EXPECT_EQ(waiting(), size_t(OrderQueue::ROOM));
    EXPECT_EQ(match.count(EventKind::REFUSED), 7);
    EXPECT_EQ(go(30, true), "orders_full");
    EXPECT_EQ(build(), "orders_full");
    EXPECT_EQ(go(21, false), "");
    match.steps(1);
    EXPECT_EQ(build(), "");
    match.steps(1);

    // An older save holds more, among it a patrol, which goes on.
    OrderQueue::Entry entry;
    entry.job.type = Action::PATROL;
    entry.from = {20, 20}, entry.to = {22, 20};
    while (waiting() < size_t(OrderQueue::ROOM) + 10) match.w.order_queue.add(match.w, citizen, entry);
    match.steps(300);
    EXPECT_EQ(waiting(), size_t(OrderQueue::ROOM) + 9);
}

TEST(OrderQueue, a_patrol_goes_on_until_another_order) {
    Queues match;
    const Vec2 home{20, 20}, far{32, 20}, away{20, 40};
    match.send(match.soldier, "patrol", far);
    for (int round = 0; round < 3; ++round) {
        EXPECT_EQ(match.reached(match.soldier, {far}, 200), 0) << round;
        EXPECT_EQ(match.reached(match.soldier, {home}, 200), 0) << round;
    }
    match.steps(3000);
    EXPECT_EQ(match.reached(match.soldier, {far}, 300), 0) << "after five minutes";
    match.send(match.soldier, "move", away);
    EXPECT_EQ(match.reached(match.soldier, {away}, 300), 0);
    match.steps(100);
    EXPECT_TRUE(match.near(match.soldier, away));
}

// Work never ends: whoever waited for it would never get to the place.
TEST(OrderQueue, a_citizen_goes_where_he_was_sent_next) {
    SmallMatch match({{"flat", 64}, {"sites", Value::List{Value::List{"forage", 30, 20, 900}}}}, explored_settings());
    const int32_t citizen = match.unit(0, "gatherer", {32, 26});
    const Value units = match.refs({citizen});
    match.set_stock(0, 500);
    EXPECT_EQ(match.order(0, {{"type", "gather"}, {"units", units}, {"site", 0}}), "");
    match.steps(30);
    EXPECT_EQ(match.order(0, {{"type", "build"}, {"units", units}, {"id", "house"}, {"cell", 15 * 64 + 20}}), "");
    EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", units}, {"position", Vec2{60, 60}}, {"queue", true}}), "");
    match.steps(600);
    EXPECT_LT(match.w.position(citizen).distance_to({60, 60}), 2.0f);

    EXPECT_EQ(match.order(0, {{"type", "gather"}, {"units", units}, {"site", 0}}), "");
    match.steps(30);
    EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", units}, {"position", Vec2{80, 60}}, {"queue", true}}), "");
    match.steps(300);
    EXPECT_LT(match.w.position(citizen).distance_to({80, 60}), 2.0f);
}

TEST(OrderQueue, what_is_queued_behind_gathering_is_built_first) {
    SmallMatch match({{"flat", 64}, {"sites", Value::List{Value::List{"forage", 40, 40, 1000}}}});
    match.set_stock(0, 5000);
    match.building(0, "town_centre", 26, 14);
    const Value people = match.refs({match.unit(0, "gatherer", {36, 40}), match.unit(0, "gatherer", {36, 42}), match.unit(0, "gatherer", {44, 40})});
    match.steps(1);
    const Value::Dict gather{{"type", "gather"}, {"units", people}, {"site", 0}, {"queue", true}};
    const auto build = [&](const char *id, int32_t column) {
        return match.order(0, {{"type", "build"}, {"units", people}, {"id", id}, {"cell", 10 * match.w.width + column}, {"queue", true}});
    };
    EXPECT_EQ(match.order(0, gather), "");
    match.steps(100);
    EXPECT_EQ(build("house", 10), "");
    EXPECT_EQ(build("house", 15), "");
    EXPECT_EQ(match.order(0, gather), "");
    match.steps(20);
    EXPECT_EQ(match.order(0, gather), "");  // some say it after every house
    EXPECT_EQ(build("barracks", 19), "");
    match.steps(2000);
    for (const double progress : match.w.building_state.progress) EXPECT_EQ(progress, 1.0);
    for (int32_t i = 0; i < 3; ++i) EXPECT_EQ(match.w.match_state.task[i], Task::GATHER);
}

TEST(OrderQueue, a_tree_that_was_felled_meanwhile_gives_way_to_the_next_one) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{3, 34, 20, 36, 24}}}});
    World &w = match.w;
    match.set_stock(0, 5000);
    match.building(0, "town_centre", 20, 20);
    const int32_t tree = 22 * w.width + 34;
    const Value builder = match.refs({match.unit(0, "gatherer", {56, 40})});
    match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "build"}, {"units", builder}, {"id", "house"}, {"cell", 24 * w.width + 28}}), "");
    match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "gather"}, {"units", builder}, {"forest_cell", tree}, {"queue", true}}), "");
    match.steps(1);
    w.match_state.forest_wood.set(size_t(tree), 0.0f);
    w.topology.clear_forest(w, tree);
    match.steps(1200);
    EXPECT_EQ(w.building_state.progress[1], 1.0f);
    EXPECT_EQ(w.match_state.task[0], Task::GATHER);
}

// The player can't know in which step a builder is about to go back to his work.
TEST(OrderQueue, a_new_order_wins_over_one_of_the_same_step) {
    struct Case {
        const char *type;
        Task does;
    };
    for (const Case &c : {Case{"help", Task::BUILD}, Case{"move_in", Task::ENTER}, Case{"move", Task::MOVE}})
        for (const char *before : {"queued work", "a queued walk", "another order"}) {
            SCOPED_TRACE(std::string(c.type) + " after " + before);
            Queues match({{"flat", 64}, {"sites", Value::List{Value::List{"forage", 30, 20, 900}}}});
            const int32_t citizen = match.unit(0, "gatherer", {32, 40});
            const int32_t settlement = match.building(0, "settlement", 20, 20), house = match.building(0, "house", 30, 20);
            match.w.building_state.progress[house] = 0.5f;
            match.steps(1);
            OrderQueue::Entry next;
            next.job.type = before == std::string("queued work") ? Action::GATHER : Action::MOVE;
            next.job.site = int64_t(0);
            next.job.position = Vec2{10, 10};
            if (before == std::string("another order")) match.send(citizen, "move", {10, 10});
            else match.w.order_queue.add(match.w, citizen, next);
            EXPECT_EQ(match.order(0, {{"type", c.type},
                                      {"units", match.refs({citizen})},
                                      {"building", match.building_ref(c.does == Task::ENTER ? settlement : house)},
                                      {"position", Vec2{60, 60}}}),
                      "");
            match.steps(3);
            EXPECT_EQ(match.w.match_state.task[citizen], c.does);
            EXPECT_EQ(match.w.goal[citizen] == match.w.cell_at(Vec2{60, 60}), c.does == Task::MOVE);
        }
}

TEST(OrderQueue, the_next_unit_in_a_slot_inherits_nothing) {
    Queues match;
    match.send(match.soldier, "move", {40, 20});
    match.send(match.soldier, "move", {40, 40}, true);
    match.steps(2);
    match.w.hurt(match.soldier, 100000);
    const int32_t heir = match.unit(0, "axeman", {10, 50});
    ASSERT_EQ(heir, match.soldier);
    EXPECT_FALSE(match.w.order_queue.busy(match.w, heir));
    match.steps(30);
    EXPECT_TRUE(match.near(heir, {10, 50}));
}
