#include "sim/world.h"

#include "small_match.h"

TEST(World, slots_are_used_again_with_a_new_generation) {
    SmallMatch match;
    std::vector<int32_t> units;
    for (int i = 0; i < 9; ++i) units.push_back(match.unit(0, "axeman", {10.0f + 3.0f * float(i), 20}));
    const Value old = match.ref(3);
    match.w.hurt(3, match.w.health[3]);
    match.w.hurt(7, match.w.health[7]);
    match.w.hurt(7, 5);  // dead already
    EXPECT_EQ(match.w.deaths, 2);
    EXPECT_EQ(match.unit(1, "axeman", {60, 60}), 7);
    EXPECT_EQ(match.unit(1, "axeman", {64, 60}), 3);
    EXPECT_EQ(match.w.generation[3], 2);
    EXPECT_EQ(match.order(0, {{"type", "stop"}, {"units", Value::List{old}}}), "stale_ref");
}

TEST(World, a_step_costs_what_its_pieces_are_worth) {
    SmallMatch match;
    for (int i = 0; i < 4; ++i) match.unit(0, "axeman", {20.0f + 6.0f * float(i), 20});
    match.w.hurt(3, match.w.health[3]);
    for (int i = 0; i < 5; ++i) match.building(0, "house", 10 + 4 * i, 40);
    match.steps(1);
    match.w.begin_step();
    int slices = 1;
    while (!match.w.run_slice(4000)) ++slices;
    EXPECT_EQ(slices, 5);
}

// One match told in several ways: whole, in slices of any size, and with a save in the middle.
TEST(World, slicing_and_saving_change_nothing) {
    const auto start = [] {
        SmallMatch match;
        for (int i = 0; i < 8; ++i) {
            match.unit(0, "axeman", {20.0f + 3.0f * float(i), 20});
            match.unit(1, "hoplite", {20.0f + 3.0f * float(i), 60});
        }
        return match;
    };
    SmallMatch whole = start(), single = start(), sliced = start(), loaded = start();
    const auto orders = [](SmallMatch &match, int step) {
        if (step == 3) match.order(0, {{"type", "attack_move"}, {"units", match.refs({0, 2, 4, 6})}, {"position", Vec2{60, 62}}});
        if (step == 9) match.order(1, {{"type", "move"}, {"units", match.refs({1, 3, 5})}, {"position", Vec2{100, 30}}});
    };
    for (int step = 0; step < 200; ++step) {
        for (SmallMatch *match : {&whole, &single, &sliced, &loaded}) orders(*match, step);
        whole.w.step();
        single.w.begin_step();
        while (!single.w.run_slice(1)) {}
        sliced.w.begin_step();
        while (!sliced.w.run_slice(4000)) {}
        if (step == 60) {
            SmallMatch other;  // another match altogether takes the save over
            ASSERT_EQ(other.w.restore(loaded.w.save()), "");
            loaded.w = std::move(other.w);
        }
        loaded.w.step();
        const std::string digest = whole.w.state_hash();
        ASSERT_EQ(single.w.state_hash(), digest) << "step " << step;
        ASSERT_EQ(sliced.w.state_hash(), digest) << "step " << step;
        for (size_t i = 0; i < whole.w.state_parts().size(); ++i)
            ASSERT_EQ(loaded.w.state_parts()[i].digest, whole.w.state_parts()[i].digest)
                << "step " << step << ": " << whole.w.state_parts()[i].name;
    }
}

TEST(World, an_unsound_save_is_refused_and_changes_nothing) {
    SmallMatch match;
    match.unit(0, "axeman", {20, 20});
    match.building(1, "house", 20, 20);
    match.steps(3);
    const std::string before = match.w.state_hash();
    struct Case {
        const char *name;
        void (*spoil)(World &w);
    };
    for (const Case &c : {
             Case{"a column is longer", [](World &w) { w.x.push_back(0); }},
             Case{"an owner without a seat", [](World &w) { w.owner[0] = 7; }},
             Case{"an unknown kind", [](World &w) { w.type[0] = 5000; }},
             Case{"a goal off the map", [](World &w) { w.goal[0] = 1 << 30; }},
             Case{"a target that isn't there", [](World &w) { w.target[0] = -900; }},
             Case{"a unit at no place", [](World &w) { w.z[0] = std::nanf(""); }},
             Case{"a task that nobody knows", [](World &w) { w.match_state.task[0] = Task(99); }},
             Case{"a map of another size", [](World &w) { w.width = 63; }},
             Case{"cells outside the map", [](World &w) { w.building_state.footprint_cells[0] = 1 << 20; }},
             Case{"a live slot on the free list", [](World &w) { w.free_slots.push_back(0); }},
         }) {
        World other = match.w;
        c.spoil(other);
        EXPECT_NE(match.w.restore(other.save()), "") << c.name;
        EXPECT_EQ(match.w.state_hash(), before) << c.name;
    }
}

// Whoever dies while somebody else is trained is reported with his own side and place.
TEST(World, a_birth_in_the_slot_of_a_dead_unit_leaves_his_events_alone) {
    SmallMatch match;
    const int32_t victim = match.unit(0, "axeman", {20, 20});
    const int32_t attacker = match.unit(1, "axeman", {30, 20});
    match.steps(1);
    World &w = match.w;
    const Vec2 place = w.position(victim);
    w.events.clear();
    w.emit({.kind = EventKind::ATTACKED, .slot = attacker, .target = victim});
    w.hurt(victim, 1000);
    const int32_t born = match.unit(1, "axeman", {70, 70});
    w.move_last_spawn();
    ASSERT_EQ(born, victim);
    const std::vector<StepEvent> events = w.snapshot()->events;
    ASSERT_EQ(events.size(), 3u);
    EXPECT_EQ(events[0].kind, EventKind::ATTACKED);
    EXPECT_EQ(events[0].player, 0);
    EXPECT_EQ(events[0].position, place);
    EXPECT_EQ(events[0].target.generation, 1);
    EXPECT_EQ(events[1].kind, EventKind::UNIT_DIED);
    EXPECT_EQ(events[1].player, 0);
    EXPECT_EQ(events[1].position, place);
    EXPECT_EQ(events[2].kind, EventKind::UNIT_TRAINED);
    EXPECT_EQ(events[2].player, 1);
    EXPECT_EQ(events[2].subject.generation, 2);
}

TEST(World, snapshots_keep_what_they_show) {
    SmallMatch match;
    match.unit(0, "axeman", {20, 20});
    const SnapshotPtr first = match.w.snapshot();
    match.w.x[0] = 30;
    const SnapshotPtr second = match.w.snapshot();
    EXPECT_EQ(first->x[0], 20);
    EXPECT_EQ(second->x[0], 30);
}
