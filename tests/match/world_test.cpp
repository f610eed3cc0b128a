/*
 * Puts the world through births and deaths, steps run whole or in slices, saves, events and
 * snapshots. The tests act on a SmallMatch, whose world they also reach into directly where a
 * state would be hard to play out. Two rules run through most of them: a slot is used again, so a
 * generation tells its units apart, and the same orders must lead to the same state however the
 * steps are run. Saves are tried by restoring them into a running world, which returns an empty
 * text on success and otherwise a reason.
 */
#include "sim/world.h"

#include "small_match.h"

TEST(World, slots_are_used_again_with_a_new_generation) {
    SmallMatch match;
    std::vector<int32_t> units;
    for (int i = 0; i < 9; ++i) units.push_back(match.unit(0, "axeman", {10.0f + 3.0f * float(i), 20}));
    // Taken while the first unit is alive, so it carries generation 1 and has to be refused once
    // the slot has another unit.
    const Value old = match.ref(3);
    match.w.hurt(3, match.w.health[3]);
    match.w.hurt(7, match.w.health[7]);
    // A second death must not count, nor put slot 7 on the free list again. Otherwise the next two
    // units would both be given slot 7.
    match.w.hurt(7, 5);  // dead already
    EXPECT_EQ(match.w.deaths, 2);
    // The slot freed last is used first: 7 before 3.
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
    // The call that finishes the step returns true and isn't counted by the loop, so the count
    // starts at 1. Five slices mean four that ran out of their 4000 and one that came to the end.
    int slices = 1;
    while (!match.w.run_slice(4000)) ++slices;
    EXPECT_EQ(slices, 5);
}

// One match told in several ways: whole, in slices of any size, and with a save in the middle.
TEST(World, slicing_and_saving_change_nothing) {
    const auto start = [] {
        SmallMatch match;
        for (int i = 0; i < 8; ++i) {
            // The sides take turns, so side 0 has the even slots and side 1 the odd ones. The
            // orders below rely on that.
            match.unit(0, "axeman", {20.0f + 3.0f * float(i), 20});
            match.unit(1, "hoplite", {20.0f + 3.0f * float(i), 60});
        }
        return match;
    };
    SmallMatch whole = start(), single = start(), sliced = start(), loaded = start();
    // Orders are given between steps and to all four matches alike, since a difference here would
    // look like one in the stepping.
    const auto orders = [](SmallMatch &match, int step) {
        if (step == 3) match.order(0, {{"type", "attack_move"}, {"units", match.refs({0, 2, 4, 6})}, {"position", Vec2{60, 62}}});
        if (step == 9) match.order(1, {{"type", "move"}, {"units", match.refs({1, 3, 5})}, {"position", Vec2{100, 30}}});
    };
    for (int step = 0; step < 200; ++step) {
        for (SmallMatch *match : {&whole, &single, &sliced, &loaded}) orders(*match, step);
        whole.w.step();
        single.w.begin_step();
        // The smallest budget cuts the step as finely as it can be cut, so state kept between
        // slices has to hold at each cut.
        while (!single.w.run_slice(1)) {}
        sliced.w.begin_step();
        while (!sliced.w.run_slice(4000)) {}
        // By now both orders have been given, and step 60 hasn't run yet. The loaded match must go
        // on for 140 steps just like those that were never saved.
        if (step == 60) {
            SmallMatch other;  // another match altogether takes the save over
            ASSERT_EQ(other.w.restore(loaded.w.save()), "");
            loaded.w = std::move(other.w);
        }
        loaded.w.step();
        const std::string digest = whole.w.state_hash();
        ASSERT_EQ(single.w.state_hash(), digest) << "step " << step;
        ASSERT_EQ(sliced.w.state_hash(), digest) << "step " << step;
        if (loaded.w.state_hash() == digest) continue;
        // The digests differ, so the parts are compared one by one to name the first that went
        // astray. The FAIL behind them catches a difference that no part shows.
        const std::vector<World::Part> parts = whole.w.state_parts(), after = loaded.w.state_parts();
        for (size_t i = 0; i < parts.size(); ++i) ASSERT_EQ(after[i].digest, parts[i].digest) << "step " << step << ": " << parts[i].name;
        FAIL() << "step " << step;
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
    // Places are spoiled in two ways, because a plain range check can miss one of them: a NaN is
    // neither below nor above a limit, while 4e8 is an ordinary number far off the map.
    for (const Case &c : {
             Case{"a column is longer", [](World &w) { w.x.push_back(0); }},
             Case{"an owner without a seat", [](World &w) { w.owner[0] = 7; }},
             Case{"an unknown kind", [](World &w) { w.type[0] = 5000; }},
             Case{"a goal off the map", [](World &w) { w.goal[0] = 1 << 30; }},
             Case{"a target that isn't there", [](World &w) { w.target[0] = -900; }},
             Case{"a unit at no place", [](World &w) { w.z[0] = std::nanf(""); }},
             Case{"a unit on the moon", [](World &w) { w.x[0] = 4e8f; }},
             Case{"one that walks there", [](World &w) { w.movement.destination[0] = {10, 4e8f}; }},
             Case{"a task that nobody knows", [](World &w) { w.match_state.task[0] = Task(99); }},
             Case{"work at a building that isn't there",
                  [](World &w) {
                      // Both fields are needed: the kind makes the number mean a building, and
                      // with a single house in the match there is no building 900.
                      w.match_state.task_target_kind[0] = TargetKind::BUILDING;
                      w.match_state.task_target[0] = 900;
                  }},
             Case{"work at no place", [](World &w) { w.economy.work_position[0].x = std::nanf(""); }},
             Case{"a house that grows into a town", [](World &w) { w.structures.growth.active.push_back(0); }},
             Case{"a map of another size", [](World &w) { w.width = 63; }},
             Case{"cells outside the map", [](World &w) { w.building_state.footprint_cells[0] = 1 << 20; }},
             Case{"a live slot on the free list", [](World &w) { w.free_slots.push_back(0); }},
             Case{"no building fell", [](World &w) { w.emit({.kind = EventKind::BUILDING_DESTROYED}); }},
             Case{"blows of fewer kinds", [](World &w) { w.combat_tables.hits = std::vector<float>(9); }},
             Case{"weapons of fewer kinds", [](World &w) { w.combat_tables.weapon_id.pop_back(); }},
         }) {
        // The harm is done to a copy, so the match itself stays as it was and its first digest
        // serves all cases. A save that is refused halfway must not leave traces either.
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
    // Clears what the set-up reported, so the numbers below count from here.
    w.events.clear();
    // Names slots and no player or place. Those have to be settled before the slot gets its next
    // unit, or the blow would be reported at (70, 70) for side 1.
    w.emit({.kind = EventKind::ATTACKED, .slot = attacker, .target = victim});
    w.hurt(victim, 1000);
    const int32_t born = match.unit(1, "axeman", {70, 70});
    w.move_last_spawn();
    ASSERT_EQ(born, victim);
    const std::vector<StepEvent> events = w.snapshot()->events;
    ASSERT_EQ(events.size(), 3u);
    EXPECT_EQ(events[0].kind, EventKind::ATTACKED);
    // An attack is told from the side of the one who is hit: his player and his place.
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

// The last arrow of a dead archer, and a soldier born in his slot: the arrow stays the archer's.
TEST(World, what_a_dead_unit_has_set_off_is_still_his) {
    SmallMatch match;
    const int32_t archer = match.unit(0, "archer", {20, 20});
    match.steps(1);
    World &w = match.w;
    w.events.clear();
    w.hurt(archer, 1000);
    // Sent after the death but before the birth, so slot and generation still mean the archer.
    w.emit({.kind = EventKind::MISS, .slot = archer, .position = {30, 20}});
    w.emit({.kind = EventKind::KNOCKED_DOWN, .slot = archer});
    ASSERT_EQ(match.unit(1, "axeman", {70, 70}), archer);
    w.move_last_spawn();
    // The same slot after the birth: this one belongs to the axeman of side 1.
    w.emit({.kind = EventKind::SWING, .slot = archer});
    const std::vector<StepEvent> events = w.snapshot()->events;
    // In order: the death, the miss, the fall, the birth and the swing. The fall was given no
    // place and takes the one where the archer died.
    EXPECT_EQ(events[1].player, 0);
    EXPECT_EQ(events[1].subject.generation, 1);
    EXPECT_EQ(events[2].position, (Vec2{20, 20}));
    EXPECT_EQ(events[4].player, 1);
    EXPECT_EQ(events[4].position, (Vec2{70, 70}));
}

TEST(World, a_bell_is_heard_where_it_hangs) {
    SmallMatch match;
    World &w = match.w;
    const int32_t centre = w.add_content_building(0, "town_centre", w.cell_at(Vec2{60, 40}));
    w.events.clear();
    // Neither event is given a place, so it has to come from the building. The number of the
    // building then stands in the slot of the subject.
    for (const EventKind kind : {EventKind::BELL_RUNG, EventKind::ALL_CLEAR}) w.emit({.kind = kind, .player = 0, .building = centre});
    for (const StepEvent &event : w.snapshot()->events) {
        EXPECT_EQ(event.position, w.building_state.position[size_t(centre)]);
        EXPECT_EQ(event.subject.slot, centre);
    }
}

// A slot is used again, and everything that was tied to its unit ends with it.
TEST(World, the_next_unit_in_a_slot_inherits_nothing) {
    using Order = Value::Dict (*)(const SmallMatch &match, Value units);
    struct Case {
        const char *name, *kind;
        // Plain function pointers, so the orders can't capture anything. They get the match as an
        // argument because it is built anew for each case.
        Order first, second = nullptr;
    };
    const Vec2 home{30, 30};
    for (const Case &c : {
             Case{"a way and more to come", "clubman",
                  [](const SmallMatch &, Value units) -> Value::Dict { return {{"type", "move"}, {"units", units}, {"position", Vec2{60, 60}}}; },
                  [](const SmallMatch &, Value units) -> Value::Dict {
                      return {{"type", "attack_move"}, {"units", units}, {"position", Vec2{60, 20}}, {"queue", true}};
                  }},
             Case{"a patrol", "clubman",
                  [](const SmallMatch &, Value units) -> Value::Dict { return {{"type", "patrol"}, {"units", units}, {"position", Vec2{60, 60}}}; }},
             Case{"a place in a line", "clubman",
                  [](const SmallMatch &, Value units) -> Value::Dict {
                      return {{"type", "move"}, {"units", units}, {"position", Vec2{60, 60}}, {"formation", 1}, {"facing", Vec2{1, 0}}};
                  }},
             Case{"a ward", "clubman",
                  [](const SmallMatch &match, Value units) -> Value::Dict {
                      return {{"type", "guard"}, {"units", units}, {"target", match.target("unit", match.ref(0))}};
                  }},
             Case{"a place aboard", "clubman",
                  [](const SmallMatch &match, Value units) -> Value::Dict { return {{"type", "load"}, {"units", units}, {"ship", match.ref(1)}}; }},
             Case{"a trade route", "trade_cart",
                  [](const SmallMatch &match, Value units) -> Value::Dict {
                      return {{"type", "trade_route"}, {"units", units}, {"target", match.target("building", match.building_ref(1))}};
                  }},
             Case{"work and something to go back to", "gatherer",
                  [](const SmallMatch &, Value units) -> Value::Dict { return {{"type", "gather"}, {"units", units}, {"site", 0}}; },
                  [](const SmallMatch &match, Value units) -> Value::Dict {
                      return {{"type", "help"}, {"units", units}, {"building", match.building_ref(2)}};
                  }},
             Case{"a stance", "clubman",
                  [](const SmallMatch &, Value units) -> Value::Dict { return {{"type", "stance"}, {"units", units}, {"stance", "no_attack"}}; }},
         }) {
        SCOPED_TRACE(c.name);
        SmallMatch match(
            {{"flat", 64}, {"cells", Value::List{Value::List{5, 50, 0, 63, 63}}}, {"sites", Value::List{Value::List{"gold", 41, 31, 800}}}});
        // The order of creation matters from here on, as the cases name things by number: unit 0
        // is the ward and unit 1 the ship. The raft at x = 110 lies in column 55, inside the block
        // of cells from 50 to 63.
        match.unit(0, "gatherer", {70, 30});
        match.unit(0, "transport_raft", {110, 60});
        for (const int32_t row : {4, 50}) match.building(0, "market", 4, row);
        // Half built, so that there is something to help with. It is building 2, after the markets
        // 0 and 1.
        match.w.building_state.progress[match.building(0, "house", 30, 50)] = 0.5f;
        match.set_stock(0, 1000);
        const int32_t unit = match.unit(0, c.kind, home);
        const Value units = match.refs({unit});
        EXPECT_EQ(match.order(0, c.first(match, units)), "");
        match.steps(20);
        // The second order comes while the first is under way, so the unit dies with something
        // queued or something to return to.
        if (c.second) {
            EXPECT_EQ(match.order(0, c.second(match, units)), "");
        }
        match.steps(5);
        match.w.hurt(unit, 1e9);
        // Same slot, same kind and same place. If anything of the old order were left, the new
        // unit would set off or show it below.
        ASSERT_EQ(match.unit(0, c.kind, home), unit);
        // Long enough for a leftover order to move the unit well beyond the 1 cm allowed.
        match.steps(150);
        const World &w = match.w;
        EXPECT_LT(w.position(unit).distance_to(home), 0.01f) << "it stays where it was born";
        EXPECT_EQ(w.unit_order[unit], NO_ORDER);
        EXPECT_EQ(w.match_state.task[unit], Task::IDLE);
        EXPECT_EQ(w.match_state.stance[unit], Stance::AGGRESSIVE);
        EXPECT_EQ(w.match_state.carried_amount[unit], 0.0f);
        const SnapshotPtr shown = match.w.snapshot();
        EXPECT_TRUE(shown->order_plans.empty() && shown->guarding.empty() && shown->trade_routes.empty());
    }
}

TEST(World, idle_units_recover_near_their_home) {
    SmallMatch match;
    match.building(0, "town_centre", 10, 10);  // its middle lies at (25, 25)
    World &w = match.w;
    struct Case {
        const char *name;
        int32_t player;
        Vec2 at;
        bool heals;
    };
    // The limit of 16 m belongs to the reach: 41 - 25 = 16 heals, 16.02 in x alone is already too
    // far. The last unit stands 15 m away, near enough, but the town centre isn't its own.
    for (const Case &c : {Case{"sixteen metres away", 0, {41, 25}, true}, Case{"a step farther", 0, {41.02f, 28}, false},
                          Case{"somebody else's", 1, {25, 40}, false}}) {
        SCOPED_TRACE(c.name);
        const int32_t unit = match.unit(c.player, "clubman", c.at);
        match.w.combat_state.set_stance(w, std::vector<int32_t>{unit}, "no_attack");
        const float whole = w.health[unit];
        w.health[unit] = whole * 0.5f;
        match.steps(10);
        // A step gives back a thousandth of the full health, so 10 steps lead from 0.5 to 0.51.
        EXPECT_NEAR(w.health[unit] / whole, c.heals ? 0.51 : 0.5, 1e-5);
        match.steps(1000);
        // The missing 0.49 takes 490 steps. The rest of the 1000 would go far beyond the full
        // health, so being exactly equal shows that it stops there.
        EXPECT_EQ(w.health[unit] == whole, c.heals) << "and never beyond";
        // Removed so that the next case starts with the town centre alone.
        w.hurt(unit, 1e9);
    }
}

TEST(World, a_save_from_before_bodies_gets_those_of_today) {
    SmallMatch match;
    match.unit(0, "axeman", {20, 20});
    // Copied before the restore, which replaces the tables of the match.
    const CombatTables today = match.w.combat_tables;
    World old = match.w;
    // A table without bodies is what marks the save as old. The columns that came with them,
    // wind_up and soft_margin, are then taken from today even though they are filled here.
    old.combat_tables.body.clear();
    old.combat_tables.wind_up.assign(old.combat_tables.wind_up.size(), 99);
    old.combat_tables.soft_margin = 7;
    // Unlike those, damage was already part of the older save, so its value must come through
    // unchanged.
    old.combat_tables.damage[0] = 55;  // tuned since: the save keeps its own
    ASSERT_EQ(match.w.restore(old.save()), "");
    EXPECT_EQ(match.w.combat_tables.body, today.body);
    EXPECT_EQ(match.w.combat_tables.wind_up, today.wind_up);
    EXPECT_EQ(match.w.combat_tables.soft_margin, today.soft_margin);
    EXPECT_EQ(match.w.combat_tables.damage[0], 55);
}

TEST(World, snapshots_keep_what_they_show) {
    SmallMatch match;
    match.unit(0, "axeman", {20, 20});
    const SnapshotPtr first = match.w.snapshot();
    // Written straight into the world without a step. The first snapshot must own its values to
    // stay at 20, and the second must be made afresh to show 30.
    match.w.x[0] = 30;
    const SnapshotPtr second = match.w.snapshot();
    EXPECT_EQ(first->x[0], 20);
    EXPECT_EQ(second->x[0], 30);
}
