/*
 * Plays through the life of a town on flat, explored land: moving in and out, growing, the bell,
 * building, farming, training, menus and loading. Each test begins with a `Town`, changes the
 * world by orders or directly, lets a set number of steps pass and reads the state arrays. `count`
 * sees the events of the latest step only, so whoever wants a total has to step singly and add up.
 * The numbers of steps matter: some are long enough for work to end, others stop in the middle of
 * it.
 */
#include <algorithm>

#include "small_match.h"

namespace {

// A small match in which side 0 already has a town centre and plenty of stock. The base class
// makes the world first, so `town` can be placed while the members are being initialised. Orders
// name a site by its place in `sites`, so a single one is site 0.
class Town : public SmallMatch {
public:
    explicit Town(Value::List sites = {})
        : SmallMatch({{"flat", 64}, {"sites", std::move(sites)}}, explored_settings()), town(building(0, "town_centre", 30, 30)) {
        set_stock(0, 5000);
        // Two entries with the value 2: both sides are in age 2.
        w.match_state.age.assign(2, 2);
    }
    const int32_t town;

    // Stands them in a row along x, two apart: three at {40, 44} get x 40, 42 and 44.
    std::vector<int32_t> citizens(int count, Vec2 at) {
        std::vector<int32_t> units;
        for (int i = 0; i < count; ++i) units.push_back(unit(0, "gatherer", at + Vec2{2.0f * float(i), 0}));
        return units;
    }
    // `refs` takes only a list written out in the call. This one takes units gathered at run time.
    Value all(const std::vector<int32_t> &units) const {
        Value::List list;
        for (const int32_t unit : units) list.push_back(ref(unit));
        return list;
    }
    int32_t cell(int32_t x, int32_t z) const { return z * w.width + x; }
    // Counts on new buildings being added at the end. An ordered building is there only after a
    // step, so the tests step once before they ask.
    int32_t last_building() const { return w.building_state.count() - 1; }
};

}  // namespace

TEST(Towns, a_settlement_with_five_inside_becomes_a_town_centre) {
    Town match;
    const int32_t settlement = match.building(0, "settlement", 10, 10);
    const std::vector<int32_t> people = match.citizens(6, {20, 40});
    match.steps(1);
    std::vector<Ref> group;
    // A Ref holds the generation besides the slot, so it tells the same man from another who got
    // his slot later.
    for (const int32_t man : people) group.push_back(match.w.ref(man));
    match.w.combat_state.set_stance(match.w, people, "no_attack");
    const int32_t room = match.w.match_state.population_limit[0];
    // Damage done before the growth, which must not be healed by it.
    match.w.building_state.health[settlement] -= 100;
    EXPECT_EQ(match.order(0, {{"type", "move_in"}, {"units", match.all(people)}, {"building", Town::building_ref(settlement)}}), "");
    match.steps(200);
    EXPECT_EQ(match.w.building_state.moved_in[settlement], 5) << "the sixth stays outside";
    // Those inside still count as people of their side.
    EXPECT_EQ(match.w.match_state.population[0], 6);
    const Value::Dict out{{"type", "move_out"}, {"building", Town::building_ref(settlement)}};
    // The fifth to enter has set off the growth, and until it is done nobody may leave.
    EXPECT_EQ(match.order(0, out), "growing_now");
    int grown = 0;
    // Goes on well after the change, so that a second report of it would be counted too.
    for (int i = 0; i < 300; ++i) {
        match.steps(1);
        grown += match.count(EventKind::SETTLEMENT_GREW);
    }
    const Buildings &b = match.w.building_state;
    EXPECT_EQ(grown, 1);
    EXPECT_EQ(match.w.content().buildings().ids[b.type[settlement]], "town_centre");
    EXPECT_GT(match.w.match_state.population_limit[0], room);
    EXPECT_LT(b.health[settlement], b.max_health[settlement]) << "it is still damaged";
    EXPECT_EQ(match.order(0, out), "");
    match.steps(1);
    EXPECT_EQ(b.moved_in[settlement], 0);
    // All six are on the field again, neither lost nor doubled.
    EXPECT_EQ(match.w.alive_count(), 6);
    EXPECT_EQ(match.w.match_state.population[0], 6);
    for (const Ref man : group) {
        EXPECT_TRUE(MatchApi::valid_ref(match.w, man)) << "who comes out is who went in";
        EXPECT_EQ(match.w.match_state.stance[man.slot], Stance::NO_ATTACK);
    }
    // Coming out must not pass for a birth.
    for (const StepEvent &event : step_events(match.w)) EXPECT_NE(event.kind, EventKind::UNIT_TRAINED) << "nobody was";
}

// Walls get stronger with the ages.
TEST(Towns, a_settlement_grows_with_its_damage) {
    Town match;
    match.w.match_state.age.assign(2, match.w.content().ages().count() - 1);
    const int32_t settlement = match.building(0, "settlement", 10, 10);
    match.steps(1);
    Buildings &b = match.w.building_state;
    // Nearly everything is missing: the settlement is left with 20 points.
    const float damage = b.max_health[settlement] - 20.0f;
    b.health[settlement] = 20.0f;
    // Says that five are inside without any walking there, since only the growth matters here.
    ASSERT_TRUE(match.w.structures.growth.set_entered(match.w, settlement, 5));
    match.steps(400);
    EXPECT_EQ(match.w.content().buildings().ids[b.type[settlement]], "town_centre");
    // What is missing stays the same while the maximum changes. Were it to go from 500 to 600, the
    // health would go from 20 to 120, with 480 still missing.
    EXPECT_NEAR(b.max_health[settlement] - b.health[settlement], damage, 0.1);
}

TEST(Towns, who_comes_out_goes_where_the_trained_go) {
    // A site is its kind, x, z and the amount it holds.
    Town match(Value::List{Value::List{"stone", 90, 70, 800}});
    const std::vector<int32_t> people = match.citizens(3, {60, 76});
    const Value town = Town::building_ref(match.town);
    // The rally point is a site and not a place, so whoever comes out is given work there.
    EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", town}, {"site", 0}}), "");
    EXPECT_EQ(match.order(0, {{"type", "move_in"}, {"units", match.all(people)}, {"building", town}}), "");
    match.steps(200);
    EXPECT_EQ(match.w.building_state.moved_in[match.town], 3);
    EXPECT_EQ(match.order(0, {{"type", "move_out"}, {"building", town}}), "");
    match.steps(3);
    // Three steps are too few to reach the mine, so the task must be given on leaving and not on
    // arrival.
    EXPECT_EQ(match.w.match_state.idle_citizens[0], 0);
    for (const int32_t man : people) EXPECT_EQ(match.w.match_state.task[man], Task::GATHER);
}

// Eight can work there. Nobody has clicked on the mine, so nobody is told that it's full.
TEST(Towns, more_come_out_at_once_than_the_mine_takes) {
    Town match(Value::List{Value::List{"stone", 90, 70, 800}});
    const std::vector<int32_t> people = match.citizens(12, {60, 76});
    const Value town = Town::building_ref(match.town);
    EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", town}, {"site", 0}}), "");
    EXPECT_EQ(match.order(0, {{"type", "move_in"}, {"units", match.all(people)}, {"building", town}}), "");
    match.steps(300);
    // Unless all twelve are inside, the counts that follow mean nothing, so the test stops here.
    ASSERT_EQ(match.w.building_state.moved_in[match.town], 12);
    EXPECT_EQ(match.order(0, {{"type", "move_out"}, {"building", town}}), "");
    int refused = 0;
    // Looks after each step, as a refusal in between would be gone from the events by the end.
    for (int i = 0; i < 300; ++i) match.steps(1), refused += match.count(EventKind::REFUSED);
    EXPECT_EQ(refused, 0);
    // Twelve came out and eight found work.
    EXPECT_EQ(match.w.match_state.idle_citizens[0], 4);
    // Whoever is left without work must still have walked to the mine with the rest, and not have
    // stopped at the door.
    for (const int32_t man : people)
        EXPECT_TRUE(match.w.match_state.task[man] != Task::IDLE || match.w.position(man).distance_to({90, 70}) < 6) << man;
}

TEST(Towns, who_is_buried_in_a_building_leaves_his_place_to_others) {
    Town match;
    const int32_t settlement = match.building(0, "settlement", 10, 10);
    const std::vector<int32_t> people = match.citizens(3, {20, 40});
    EXPECT_EQ(match.order(0, {{"type", "move_in"}, {"units", match.all(people)}, {"building", Town::building_ref(settlement)}}), "");
    match.steps(200);
    // Those inside are off the field but keep their slots, or a newborn could take the place of
    // one who is to come out again.
    EXPECT_TRUE(match.w.free_slots.empty());
    // Far more than any health here, so the building falls at one blow with all three inside.
    match.w.hurt(building_target(settlement), 1e9);
    match.steps(2);
    // Only now do their slots go back for others to use.
    EXPECT_EQ(match.w.free_slots.size(), 3u);
    EXPECT_EQ(match.w.fault(), "");
}

TEST(Towns, after_the_all_clear_everybody_goes_on) {
    Town match(Value::List{Value(Value::List{"forage", 50, 50, 5000})});
    // Two groups with different work, as each has to find its way back to its own.
    const std::vector<int32_t> gatherers = match.citizens(3, {40, 44}), builders = match.citizens(3, {84, 60});
    EXPECT_EQ(match.order(0, {{"type", "gather"}, {"units", match.all(gatherers)}, {"site", 0}}), "");
    EXPECT_EQ(match.order(0, {{"type", "build"}, {"units", match.all(builders)}, {"id", "barracks"}, {"cell", match.cell(40, 26)}}), "");
    match.steps(150);
    const int32_t barracks = match.last_building();
    const float built = match.w.building_state.progress[barracks];
    // These two bounds make sure that the bell rings in the middle of the work. If building times
    // change, the 150 steps may have to change with them.
    EXPECT_GT(built, 0.0f);
    EXPECT_LT(built, 1.0f);
    // A copy, to be compared once everybody is inside.
    const std::vector<double> loads = match.w.economy.cargo;

    // The same order does both: with `clear` false it calls everybody in, with true it sends them
    // out again.
    const auto ring = [&](bool clear) {
        return match.order(0, {{"type", "bell"}, {"building", Town::building_ref(match.town)}, {"clear", clear}});
    };
    EXPECT_EQ(ring(false), "");
    match.steps(120);
    EXPECT_EQ(match.w.building_state.sheltering[match.town], 6);
    // Compared exactly: nobody may add to the work after the bell, not even on the way.
    EXPECT_EQ(match.w.building_state.progress[barracks], built);
    // What was already gathered is neither lost nor delivered by taking shelter.
    EXPECT_EQ(match.w.economy.cargo, loads);
    EXPECT_EQ(ring(true), "");
    // Long enough to walk back and build a little more, too short to finish, so the progress shows
    // that the work went on.
    match.steps(70);
    EXPECT_EQ(match.w.building_state.sheltering[match.town], 0);
    EXPECT_GT(match.w.building_state.progress[barracks], built);
    EXPECT_LT(match.w.building_state.progress[barracks], 1.0f);
    for (const int32_t unit : gatherers) {
        const Task task = match.w.match_state.task[unit];
        // Somebody with a full load may already be bringing it home, which is also part of
        // gathering.
        EXPECT_TRUE(task == Task::GATHER || task == Task::CARRY_BACK) << unit;
    }
    EXPECT_EQ(match.w.match_state.idle_citizens[0], 0);
}

// Every kind, with one to three builders: the last step of the work and the news of it belong together.
TEST(Towns, each_building_is_finished_once) {
    for (int builders = 1; builders <= 3; ++builders) {
        Town match;
        // Age 9, so that each of the kinds in the list may be built.
        match.w.match_state.age.assign(2, 9);
        const std::vector<int32_t> people = match.citizens(builders, {20, 30});
        for (const char *id : {"house", "barracks", "granary", "wall", "tower", "market"}) {
            SCOPED_TRACE(id);
            // One command serves for both types: a wall runs between `from` and `to`, here the
            // same cell, and the others stand at `cell`.
            ASSERT_EQ(match.order(0, {{"type", id == std::string("wall") ? "wall" : "build"}, {"units", match.all(people)}, {"id", id},
                                      {"cell", match.cell(10, 18)}, {"from", match.cell(10, 18)}, {"to", match.cell(10, 18)}}), "");
            match.steps(1);
            const int32_t made = match.last_building();
            int finished = 0;
            // Runs all 900 steps even if the building is done sooner. With several builders, each
            // of them might otherwise report the end.
            for (int i = 0; i < 900; ++i) {
                match.steps(1);
                finished += match.count(EventKind::BUILDING_FINISHED);
            }
            EXPECT_EQ(finished, 1);
            EXPECT_TRUE(match.w.building_state.finished(made));
            // All kinds are built on the same spot, so it has to be cleared for the next one.
            match.w.structures.retire(match.w, made, false);
            match.steps(1);
        }
    }
}

TEST(Towns, two_farmers_get_two_fields_beside_their_granary) {
    Town match;
    const int32_t granary = match.building(0, "granary", 10, 20);
    const std::vector<int32_t> people = match.citizens(2, {20, 36});
    match.steps(1);
    // Starts from nothing, so that food at the end has come from the fields.
    match.set_stock(0, FOOD, 0);
    // After 60 steps the first order is not finished, and the second finds it half done. If it
    // laid out fields afresh, more than two would belong to the granary.
    for (const int steps : {60, 900}) {  // told again while they lay them out, they go on with the same
        EXPECT_EQ(match.order(0, {{"type", "farm"}, {"units", match.all(people)}, {"building", Town::building_ref(granary)}}), "");
        match.steps(steps);
    }
    const Buildings &b = match.w.building_state;
    EXPECT_EQ(std::count(b.plot_granary.begin(), b.plot_granary.end(), granary), 2);
    // Each works on a field of his own.
    EXPECT_NE(match.w.economy.source[people[0]], match.w.economy.source[people[1]]);
    EXPECT_GT(match.w.match_state.resources[FOOD], 0.0f);
}

TEST(Towns, a_menu_offers_what_can_be_made_and_says_why_not) {
    Town match;
    const int32_t barracks = match.building(0, "barracks", 10, 10);
    const std::vector<int32_t> people = match.citizens(1, {20, 40});
    match.steps(1);
    // Menus are asked for with a command that has only a selection and no type.
    const auto rows = [&](const Value::Dict &selection) { return match.w.commands_for(0, Command::parse(selection)); };
    // Tells three cases apart: an empty text for what can be had now, a reason for what is shown
    // but refused, and "not listed" for what isn't shown.
    const auto reason = [](const std::vector<CommandEntry> &rows, Action type, std::string_view id = "") {
        for (const CommandEntry &row : rows)
            if (row.type == type && row.id == id) return std::string(row.reason);
        return std::string("not listed");
    };
    std::vector<CommandEntry> menu = rows({{"building", Town::building_ref(barracks)}});
    EXPECT_EQ(reason(menu, Action::TRAIN, "clubman"), "");
    EXPECT_EQ(reason(menu, Action::TRAIN, "axeman"), "not listed");
    EXPECT_EQ(reason(menu, Action::IMPROVE, "clubman"), "");
    EXPECT_EQ(reason(menu, Action::REARM, "melee"), "");
    // Nothing has been ordered here yet. The entry is listed all the same, with a reason.
    EXPECT_EQ(reason(menu, Action::CANCEL), "invalid_command");
    EXPECT_EQ(reason(menu, Action::DELETE), "");
    menu = rows({{"building", Town::building_ref(match.town)}});
    EXPECT_EQ(reason(menu, Action::ADVANCE, "iron"), "need_buildings");
    EXPECT_EQ(reason(menu, Action::RESEARCH, "logistics"), "not listed") << "the market's";
    EXPECT_EQ(reason(menu, Action::RESEARCH, "woodcutting"), "");
    EXPECT_EQ(reason(menu, Action::BELL, "bell"), "");
    match.set_stock(0, WOOD, 10);
    // The rows are a picture of one moment, so they have to be fetched again after the stock has
    // changed.
    menu = rows({{"units", match.all(people)}});
    EXPECT_EQ(reason(menu, Action::BUILD, "house"), "not_enough_wood");
    // With 10 wood a house is out of reach, yet the wall is still on offer.
    EXPECT_EQ(reason(menu, Action::WALL, "wall"), "");
    EXPECT_EQ(reason(menu, Action::BUILD, "town_centre"), "not listed");
    const Command spearman = Command::parse(Value::Dict{{"type", "train"}, {"building", Town::building_ref(barracks)}, {"id", "spearman"}});
    // Asks for a single entry without the whole menu. It is empty if there is none, so that is
    // checked before the time is read.
    const std::optional<CommandEntry> one = match.w.command_entry(0, spearman);
    ASSERT_TRUE(one);
    EXPECT_GT(one->time, 0.0);
}

// In the middle of everything at once: what a save leaves out must not matter.
TEST(Towns, a_town_goes_on_alike_after_loading) {
    Town match;
    const int32_t barracks = match.building(0, "barracks", 10, 10), settlement = match.building(0, "settlement", 20, 10);
    // Five settlers are just enough for the settlement to grow.
    const std::vector<int32_t> builders = match.citizens(3, {84, 60}), settlers = match.citizens(5, {40, 34});
    // Takes the command by value, because reading its type with [] needs a dictionary that may be
    // changed.
    const auto order = [&](Value::Dict command) { EXPECT_EQ(match.order(0, command), "") << command["type"].text(); };
    match.steps(1);
    order({{"type", "build"}, {"units", match.all(builders)}, {"id", "house"}, {"cell", match.cell(40, 26)}});
    order({{"type", "move_in"}, {"units", match.all(settlers)}, {"building", Town::building_ref(settlement)}});
    order({{"type", "train"}, {"building", Town::building_ref(barracks)}, {"id", "clubman"}, {"count", 3}});
    order({{"type", "improve"}, {"building", Town::building_ref(barracks)}, {"id", "clubman"}, {"attribute", "hit_points"}});
    order({{"type", "rearm"}, {"building", Town::building_ref(barracks)}, {"id", "melee"}});
    order({{"type", "research"}, {"building", Town::building_ref(match.town)}, {"id", "masonry"}});
    match.steps(100);
    // Rung while the other orders are under way, so the save also holds people on their way to
    // shelter.
    order({{"type", "bell"}, {"building", Town::building_ref(match.town)}, {"clear", false}});
    match.steps(20);

    // Made with the same land and settings but without the town, so whatever it has of the town
    // afterwards came out of the save.
    World loaded = World::create(flat_map(Value::Dict{{"flat", 64}}), explored_settings());
    ASSERT_EQ(loaded.restore(match.w.save()), "");
    EXPECT_EQ(loaded.state_hash(), match.w.state_hash());
    for (int i = 0; i < 15; ++i) {
        // The all clear comes 200 steps after loading and goes to both worlds before the same
        // step. Returning to work relies on what was remembered before the save.
        if (i == 2) {
            const Command clear =
                Command::parse(Value::Dict{{"type", "bell"}, {"building", Town::building_ref(match.town)}, {"clear", true}});
            EXPECT_TRUE(loaded.order(0, clear).ok() && match.w.order(0, clear).ok());
        }
        // Both worlds go step by step together. Comparing every 100 steps shows roughly where they
        // part, which a single look at the end would not.
        for (int step = 0; step < 100; ++step) loaded.step(), match.w.step();
        ASSERT_EQ(loaded.state_hash(), match.w.state_hash()) << "after " << 100 * (i + 1) << " steps";
    }
    EXPECT_TRUE(match.w.match_state.knows(0, match.w.content().technologies().index_of("masonry")));
    // Nothing is left in the queues, so the comparison has also covered the end of the training
    // and the other work.
    EXPECT_EQ(match.w.structures.queues.active.size(), 0u);
}

// Room for some of those who are in training: they are born, and the others wait.
TEST(Towns, a_birth_asks_for_its_own_room_only) {
    Town match;
    World &w = match.w;
    std::vector<int32_t> houses;
    // Columns 4, 9, 14 and 19, all in row 4. The houses only give room for the orders to be
    // accepted.
    for (int32_t i = 0; i < 4; ++i) houses.push_back(match.building(0, "house", 4 + 5 * i, 4));
    const int32_t barracks[] = {match.building(0, "barracks", 10, 40), match.building(0, "barracks", 20, 40)};
    match.steps(1);
    // Ten in each of two barracks, twenty in all.
    for (const int32_t each : barracks)
        EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", Town::building_ref(each)}, {"id", "clubman"}, {"count", 10}}), "");
    match.steps(1);
    // The houses go after the training has been accepted, so more are on their way than there is
    // room for.
    for (const int32_t house : houses) w.structures.retire(w, house, false);
    w.match_state.population_hardcap[0] = 11;  // whatever a town centre holds
    match.steps(1);
    // Makes sure that the shortage is real: if everybody had room, the end of the test would prove
    // nothing.
    ASSERT_GT(w.structures.queues.reserved(w, 0), w.match_state.population_limit[0]);
    match.steps(3000);
    // The side fills up exactly to its limit. If a birth asked for room for the whole queue,
    // nobody would be born; if it asked for none, the limit would be passed.
    EXPECT_EQ(w.match_state.population[0], w.match_state.population_limit[0]);
}

TEST(Towns, a_granary_built_anew_takes_over_its_fields) {
    Town match;
    World &w = match.w;
    const Buildings &b = w.building_state;
    const int32_t old = match.building(0, "granary", 10, 20);
    const std::vector<int32_t> people = match.citizens(8, {20, 36});
    const auto farm = [&](int32_t granary) {
        return match.order(0, {{"type", "farm"}, {"units", match.all(people)}, {"building", Town::building_ref(granary)}});
    };
    // Counts the fields of all granaries, so any laid out anew would add to the number.
    const auto fields = [&] { return std::count(b.type.begin(), b.type.end(), w.economy.rules.farm_plot); };
    match.steps(1);
    EXPECT_EQ(farm(old), "");
    match.steps(900);
    ASSERT_EQ(fields(), 8);
    w.structures.retire(w, old, false);
    match.steps(1);
    // On the very cell of the old one, by the same people who worked its fields.
    EXPECT_EQ(match.order(0, {{"type", "build"}, {"units", match.all(people)}, {"id", "granary"}, {"cell", match.cell(10, 20)}}), "");
    match.steps(1);
    const int32_t anew = match.last_building();
    match.steps(900);
    ASSERT_TRUE(b.finished(anew));
    EXPECT_EQ(farm(anew), "");
    // Emptied only now, so what is there at the end was brought in after the new granary stood.
    match.set_stock(0, FOOD, 0);
    match.steps(600);
    // Still eight: the farmers went back to the old fields. Had they laid out their own, there
    // would be up to sixteen.
    EXPECT_EQ(fields(), 8);
    EXPECT_GT(w.match_state.resources[FOOD], 0.0f);
}
