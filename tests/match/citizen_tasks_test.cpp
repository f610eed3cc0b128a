#include "small_match.h"

namespace {

// Two sides with plenty of everything and a town centre each.
class Town : public SmallMatch {
public:
    explicit Town(Value::List sites = {}, Value::List cells = {}, WorldSettings settings = people())
        : SmallMatch({{"flat", 64}, {"sites", std::move(sites)}, {"cells", std::move(cells)}}, settings),
          centre(building(0, "town_centre", 30, 30)) {
        set_stock(0, 100000);
        w.match_state.age.assign(2, 3);
        for (int32_t side = 0; side < 2; ++side) w.progression.effects.compile_player(w, side);
    }
    static WorldSettings people() {
        WorldSettings settings = explored_settings(2);
        for (SeatEntry &seat : settings.players) seat.kind = "human";
        return settings;
    }

    std::vector<int32_t> citizens(int count, Vec2 at) {
        std::vector<int32_t> units;
        for (int i = 0; i < count; ++i) units.push_back(unit(0, "gatherer", at + Vec2{float(i % 8) * 1.5f, float(i / 8) * 1.5f}));
        return units;
    }
    std::string send(const std::vector<int32_t> &units, Value::Dict command) {
        Value::List refs;
        for (const int32_t unit : units) refs.push_back(ref(unit));
        command["units"] = refs;
        return order(0, command);
    }
    // The steps until a condition holds, at most so many.
    template <class F> int until(int most, F &&holds) {
        int step = 0;
        for (; step < most && !holds(); ++step) steps(1);
        return step;
    }
    int32_t last_building() const { return w.building_state.count() - 1; }
    int32_t cell(int column, int row) const { return row * w.width + column; }
    Task task(int32_t unit) const { return w.match_state.task[unit]; }

    const int32_t centre;
};

Value site(const char *kind, double x, double z, double amount = 5000) { return Value::List{kind, x, z, amount}; }

}  // namespace

TEST(CitizenTasks, every_build_time_is_told_once) {
    struct Case {
        double seconds;
        int builders, steps;
    };
    // Where a float would already show 1, the building is finished: 12.3 s take 123 steps, not 124.
    for (const Case &c : {Case{20, 1, 200}, Case{12.3, 1, 123}, Case{5.4, 1, 54}, Case{30, 3, 180}}) {
        SCOPED_TRACE(std::to_string(c.seconds) + " s");
        Value::Dict documents = Content::shipped()->source.dict();
        for (Value &row : *documents["buildings"].as<Value::List>())
            if (row["id"].text() == "house") (*row.as<Value::Dict>())["build_time"] = c.seconds;
        WorldSettings settings = Town::people();
        settings.content = std::make_shared<const Content>(documents);
        Town match({}, {}, settings);
        const std::vector<int32_t> units = match.citizens(c.builders, {80, 70});
        ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "house"}, {"cell", int64_t(match.cell(40, 40))}}), "");
        match.steps(1);
        const int32_t house = match.last_building();
        ASSERT_LT(match.until(300, [&] { return match.w.building_state.progress[house] > 0; }), 300);
        if (c.builders == 1) {
            int told = 0;
            const int steps = match.until(400, [&] {
                told += match.count(EventKind::BUILDING_FINISHED);
                return match.w.building_state.finished(house);
            });
            EXPECT_EQ(steps, c.steps - 1);
            for (int i = 0; i < 5; ++i, match.steps(1)) told += i > 0 ? match.count(EventKind::BUILDING_FINISHED) : 0;
            EXPECT_EQ(told, 1);
        } else {
            EXPECT_LT(match.until(400, [&] { return match.w.building_state.finished(house); }), c.steps + 20);
        }
    }
}

TEST(CitizenTasks, builders_go_on_along_a_wall) {
    Town match;
    const std::vector<int32_t> units = match.citizens(3, {80, 84});
    ASSERT_EQ(match.send(units, {{"type", "wall"}, {"from", int64_t(match.cell(40, 46))}, {"to", int64_t(match.cell(44, 46))}}), "");
    match.steps(1);
    const Buildings &b = match.w.building_state;
    ASSERT_EQ(b.count(), 6);
    EXPECT_LT(match.until(1200, [&] { return b.finished(5); }), 1200);
    EXPECT_TRUE(b.finished(1) && b.finished(2) && b.finished(3) && b.finished(4));
    match.steps(2);
    for (const int32_t unit : units) EXPECT_EQ(match.task(unit), Task::IDLE);
}

TEST(CitizenTasks, builders_called_to_the_middle_of_a_wall_leave_no_hole) {
    Town match;
    const std::vector<int32_t> units = match.citizens(2, {80, 84});
    ASSERT_EQ(match.send(units, {{"type", "wall"}, {"from", int64_t(match.cell(40, 46))}, {"to", int64_t(match.cell(45, 46))}}), "");
    match.steps(1);
    const Buildings &b = match.w.building_state;
    ASSERT_EQ(b.count(), 7);
    ASSERT_EQ(match.order(0, {{"type", "delete"}, {"building", match.building_ref(4)}}), "");
    ASSERT_EQ(match.send(units, {{"type", "help"}, {"building", match.building_ref(3)}}), "");
    const auto whole = [&] { return b.finished(1) && b.finished(2) && b.finished(3) && b.finished(5) && b.finished(6); };
    EXPECT_LT(match.until(2000, whole), 2000);
}

// Whether they are there already or were told to come later.
TEST(CitizenTasks, builders_go_on_along_a_wall_whose_beginning_is_gone) {
    struct Case {
        const char *name;
        bool later, gate;
    };
    for (const Case &c : {Case{"cancelled under their hands", false, false}, Case{"cancelled before they come", true, false},
                          Case{"a gate over it", false, true}, Case{"a gate over it before they come", true, true}}) {
        SCOPED_TRACE(c.name);
        Town match;
        const std::vector<int32_t> units = match.citizens(2, {80, 84});
        if (c.later) {
            ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "house"}, {"cell", int64_t(match.cell(38, 42))}}), "");
        }
        match.steps(1);
        ASSERT_EQ(match.send(units, {{"type", "wall"}, {"from", int64_t(match.cell(40, 46))}, {"to", int64_t(match.cell(45, 46))}, {"queue", c.later}}), "");
        match.steps(5);
        const int32_t first = match.last_building() - 5;
        ASSERT_EQ(match.order(0, c.gate ? Value::Dict{{"type", "build"}, {"units", Value::List{}}, {"id", "gate"}, {"cell", int64_t(match.cell(40, 46))}}
                                        : Value::Dict{{"type", "cancel"}, {"building", match.building_ref(first)}, {"foundation", true}}), "");
        const Buildings &b = match.w.building_state;
        const auto whole = [&] { return !b.alive[first] && b.finished(first + 3) && b.finished(first + 4) && b.finished(first + 5); };
        EXPECT_LT(match.until(2000, whole), 2000);
    }
}

TEST(CitizenTasks, farmers_bring_the_harvest_to_their_granary) {
    Town match;
    const int32_t granary = match.building(0, "granary", 45, 45);
    const std::vector<int32_t> units = match.citizens(2, {92, 100});
    match.steps(1);
    const double food = match.w.match_state.resources[FOOD];
    ASSERT_EQ(match.send(units, {{"type", "farm"}, {"building", match.building_ref(granary)}}), "");
    match.steps(2);
    ASSERT_EQ(match.w.building_state.count(), 4) << "a field each";
    match.until(600, [&] { return match.w.building_state.finished(2) && match.w.building_state.finished(3); });
    int brought = 0;
    for (int step = 0; step < 1500; ++step) {
        match.steps(1);
        for (const int32_t unit : units) {
            if (match.task(unit) != Task::CARRY_BACK) continue;
            ++brought;
            ASSERT_EQ(match.w.economy.dropoff[unit], granary);
        }
    }
    EXPECT_GT(brought, 0);
    EXPECT_GT(match.w.match_state.resources[FOOD], food + 40);
    for (const int32_t unit : units) EXPECT_EQ(match.w.economy.source_kind[unit], SourceKind::PLOT);
}

TEST(CitizenTasks, a_full_granary_makes_more_of_the_harvest) {
    for (const auto &[inside, share] : {std::pair{7, 1.0}, {8, 1.25}}) {
        SCOPED_TRACE(inside);
        Town match;
        const int32_t granary = match.building(0, "granary", 45, 45);
        match.w.building_state.moved_in[granary] = inside;
        const std::vector<int32_t> farmer = match.citizens(1, {92, 100});
        match.steps(1);
        ASSERT_EQ(match.send(farmer, {{"type", "farm"}, {"building", match.building_ref(granary)}}), "");
        ASSERT_LT(match.until(1500, [&] { return match.task(farmer[0]) == Task::CARRY_BACK; }), 1500);
        const double food = match.w.match_state.resources[FOOD], load = match.w.economy.cargo[farmer[0]];
        ASSERT_LT(match.until(300, [&] { return match.w.economy.cargo[farmer[0]] == 0.0; }), 300);
        EXPECT_NEAR(match.w.match_state.resources[FOOD] - food, load * share, 0.01);
    }
}

// Farming never ends. It waits until all that was queued is built, whether that was said before or after it.
TEST(CitizenTasks, farmers_build_first_what_is_queued) {
    Town match;
    const int32_t granary = match.building(0, "granary", 45, 45);
    const std::vector<int32_t> unit = match.citizens(1, {92, 100});
    match.steps(1);
    const auto house = [&](int column) {
        return match.send(unit, {{"type", "build"}, {"id", "house"}, {"cell", int64_t(match.cell(column, 54))}, {"queue", true}});
    };
    const auto farm = [&] { return match.send(unit, {{"type", "farm"}, {"building", match.building_ref(granary)}, {"queue", true}}); };
    const auto all_built = [&] {
        const std::vector<float> &progress = match.w.building_state.progress;
        return std::all_of(progress.begin(), progress.end(), [](float done) { return done == 1.0f; });
    };
    EXPECT_EQ(farm(), "");
    match.steps(5);
    EXPECT_EQ(match.task(unit[0]), Task::BUILD) << "his field";
    EXPECT_EQ(house(40), "");
    EXPECT_EQ(farm(), "");
    EXPECT_EQ(house(45), "");
    match.steps(5);
    ASSERT_EQ(match.w.building_state.count(), 5);
    EXPECT_LT(match.until(3000, all_built), 3000);
    match.steps(200);
    EXPECT_EQ(match.w.economy.source_kind[unit[0]], SourceKind::PLOT);
}

TEST(CitizenTasks, a_settlement_grows_from_those_who_move_in) {
    Town match;
    const int32_t settlement = match.building(0, "settlement", 45, 45);
    const std::vector<int32_t> units = match.citizens(5, {84, 100});
    match.steps(1);
    ASSERT_EQ(match.send(units, {{"type", "move_in"}, {"building", match.building_ref(settlement)}}), "");
    const auto is = [&](const char *id) { return match.w.content().buildings().ids[match.w.building_state.type[settlement]] == id; };
    match.until(300, [&] { return match.w.building_state.moved_in[settlement] == 5; });
    EXPECT_EQ(match.w.building_state.moved_in[settlement], 5);
    EXPECT_EQ(match.w.match_state.population[0], 5) << "those inside still count";
    EXPECT_EQ(match.w.alive_count(), 0);
    EXPECT_LT(match.until(3000, [&] { return is("town_centre"); }), 3000);
}

TEST(CitizenTasks, nobody_stands_idle_before_a_walled_in_building_without_a_word) {
    Town match;
    const std::span<const int32_t> inside = match.w.building_state.cells(match.centre);
    const int32_t left = inside.front() % 64 - 1, top = inside.front() / 64 - 1, right = inside.back() % 64 + 1, bottom = inside.back() / 64 + 1;
    for (int32_t row = top; row <= bottom; ++row)
        for (int32_t column = left; column <= right; ++column)
            if (row == top || row == bottom || column == left || column == right) match.building(0, "wall", column, row);
    match.w.hurt(building_target(match.centre), 100);
    EXPECT_EQ(match.send(match.citizens(1, {40, 40}), {{"type", "help"}, {"building", match.building_ref(match.centre)}}), "");
    match.steps(1);
    EXPECT_EQ(match.count(EventKind::REFUSED), 1);
}

TEST(CitizenTasks, after_the_all_clear_everybody_is_back_at_work) {
    Town match({site("forage", 50, 80), site("gold", 90, 70)});
    const int32_t damaged = match.building(0, "barracks", 20, 36);
    const std::vector<int32_t> berries = match.citizens(4, {50, 76}), gold = match.citizens(4, {84, 76});
    const std::vector<int32_t> builders = match.citizens(2, {76, 56}), menders = match.citizens(2, {56, 76});
    match.steps(1);
    match.w.hurt(building_target(damaged), 900);
    match.send(berries, {{"type", "gather"}, {"site", 0}});
    match.send(gold, {{"type", "gather"}, {"site", 1}});
    match.send(builders, {{"type", "build"}, {"id", "barracks"}, {"cell", int64_t(match.cell(38, 22))}});
    match.send(menders, {{"type", "help"}, {"building", match.building_ref(damaged)}});
    match.steps(140);
    const float carried = match.w.match_state.carried_amount[berries[0]];
    ASSERT_GT(carried, 0.0f);
    const auto bell = [&](bool clear) {
        return match.order(0, {{"type", "bell"}, {"building", match.building_ref(match.centre)}, {"clear", clear}});
    };
    ASSERT_EQ(bell(false), "");
    match.steps(150);
    EXPECT_EQ(match.w.building_state.sheltering[match.centre], 12);
    EXPECT_EQ(match.w.match_state.carried_amount[berries[0]], carried);
    ASSERT_EQ(bell(true), "");
    match.steps(150);
    EXPECT_EQ(match.w.building_state.sheltering[match.centre], 0);
    const auto at_work = [&](const std::vector<int32_t> &units, Task task) {
        for (const int32_t unit : units) {
            EXPECT_TRUE(match.task(unit) == task || (task == Task::GATHER && match.task(unit) == Task::CARRY_BACK))
                << "unit " << unit << " has task " << int(match.task(unit));
        }
    };
    at_work(berries, Task::GATHER);
    at_work(gold, Task::GATHER);
    at_work(builders, Task::BUILD);
    at_work(menders, Task::REPAIR);
}

TEST(CitizenTasks, nobody_is_struck_in_shelter) {
    Town match;
    const std::vector<int32_t> units = match.citizens(6, {74, 60});
    ASSERT_EQ(match.order(0, {{"type", "bell"}, {"building", match.building_ref(match.centre)}, {"clear", false}}), "");
    match.steps(150);
    ASSERT_EQ(match.w.building_state.sheltering[match.centre], 6);
    EXPECT_EQ(match.w.match_state.visible_to[units[0]], 0) << "his own people don't see him either: he is indoors";
    std::vector<int32_t> raiders;
    for (int i = 0; i < 8; ++i)
        raiders.push_back(match.unit(1, i < 6 ? "swordsman" : "rock_thrower", {80, 50 + 2.0f * float(i)}));
    const auto fallen = [&] {
        return std::count_if(units.begin(), units.end(), [&](int32_t unit) { return !match.w.alive[unit]; });
    };
    const int32_t chief = match.unit(1, "swordsman", {76, 72}), guard = match.unit(1, "swordsman", {84, 72});
    for (const int32_t unit : {chief, guard}) match.w.match_state.stance[unit] = Stance::HOLD_GROUND;
    ASSERT_EQ(match.order(1, {{"type", "guard"}, {"units", match.refs({guard})}, {"target", match.target("unit", match.ref(chief))}}), "");
    match.steps(60);
    EXPECT_LT(match.w.position(guard).distance_to(match.w.position(chief)), 4) << "a guard doesn't wait for those indoors";
    match.w.command(1, std::vector{chief}, Action::MOVE, match.w.position(units[0]));
    match.steps(60);
    EXPECT_LT(match.w.position(chief).distance_to(match.w.position(units[0])), 0.5) << "nobody bumps into those indoors";
    match.w.command(1, raiders, Action::ATTACK_MOVE, match.w.position(units[0]));
    match.steps(150);
    EXPECT_EQ(fallen(), 0);
    EXPECT_LT(match.w.building_state.health[match.centre], match.w.building_state.max_health[match.centre]);
    match.w.hurt(building_target(match.centre), 100000);
    match.steps(100);
    EXPECT_GT(fallen(), 0) << "without the walls they are as open as anybody";
}

TEST(CitizenTasks, builders_find_work_beside_what_they_built) {
    struct Case {
        const char *name, *kind, *building;
        Task then;
        int32_t site;
    };
    for (const Case &c : {Case{"a settlement beside gold", "human", "settlement", Task::GATHER, 0},
                          Case{"a rival thinks for itself", "computer", "settlement", Task::IDLE, -1},
                          Case{"nothing to bring to a house", "human", "house", Task::IDLE, -1}}) {
        SCOPED_TRACE(c.name);
        WorldSettings settings = Town::people();
        settings.players[0].kind = c.kind;
        Town match({site("gold", 94, 84), site("gold", 120, 84)}, {}, settings);
        const std::vector<int32_t> units = match.citizens(1, {80, 80});
        ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", c.building}, {"cell", int64_t(match.cell(40, 42))}}), "");
        match.until(900, [&] { return match.last_building() == 1 && match.w.building_state.finished(1); });
        match.steps(3);
        EXPECT_EQ(match.task(units[0]), c.then);
        EXPECT_EQ(match.w.economy.source[units[0]], c.site);
    }
}

// Called off a half-built wall to its gate and then to a tower, they come back to the wall; so does who has built a house.
TEST(CitizenTasks, builders_go_on_with_what_was_left_beside_them) {
    Town match;
    const std::vector<int32_t> units = match.citizens(8, {80, 88});
    ASSERT_EQ(match.send(units, {{"type", "wall"}, {"from", int64_t(match.cell(34, 46))}, {"to", int64_t(match.cell(54, 46))}}), "");
    match.steps(60);
    ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "gate"}, {"cell", int64_t(match.cell(43, 46))}}), "");
    ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "tower"}, {"cell", int64_t(match.cell(45, 49))}, {"queue", true}}), "");
    match.steps(2);
    ASSERT_EQ(match.w.building_state.count(), 24);
    const auto all_built = [&] {
        for (int32_t i = 0; i < match.w.building_state.count(); ++i)
            if (match.w.building_state.alive[i] && !match.w.building_state.finished(i)) return false;
        return true;
    };
    EXPECT_LT(match.until(6000, all_built), 6000);

    // Three begin a house each, and two of them are called away.
    const auto build = [&](int32_t unit, int column, const char *id) {
        ASSERT_EQ(match.send({unit}, {{"type", "build"}, {"id", id}, {"cell", int64_t(match.cell(column, 54))}}), "");
    };
    build(units[0], 40, "house");
    build(units[1], 44, "house");
    build(units[2], 62, "house");
    match.steps(3);
    for (const int32_t unit : {units[1], units[2]})
        ASSERT_EQ(match.send({unit}, {{"type", "move"}, {"position", Vec2{20, 20}}}), "");
    const int32_t far = match.last_building();
    const auto near_built = [&] { return match.w.building_state.finished(far - 1); };
    EXPECT_LT(match.until(3000, near_built), 3000);
    match.steps(30);
    EXPECT_EQ(match.task(units[0]), Task::IDLE) << "the third lies too far away to be meant";
    EXPECT_EQ(match.w.building_state.progress[far], 0.0f);
}

TEST(CitizenTasks, a_miner_called_from_house_to_house_goes_back_to_his_mine) {
    Town match({site("stone", 90, 90)});
    const std::vector<int32_t> units = match.citizens(1, {80, 88});
    ASSERT_EQ(match.send(units, {{"type", "gather"}, {"site", 0}}), "");
    for (const int column : {40, 44}) {
        match.steps(20);
        ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "house"}, {"cell", int64_t(match.cell(column, 54))}}), "");
    }
    EXPECT_LT(match.until(3000, [&] { return match.task(units[0]) == Task::GATHER; }), 3000);
    for (const int32_t house : {1, 2}) EXPECT_TRUE(match.w.building_state.finished(match.last_building() + house - 2));
}

TEST(CitizenTasks, who_builds_a_granary_at_his_bush_farms_when_that_is_empty) {
    for (const double left : {5000.0, 0.0}) {
        Town match({site("forage", 90, 90)});
        const std::vector<int32_t> units = match.citizens(1, {80, 88});
        ASSERT_EQ(match.send(units, {{"type", "gather"}, {"site", 0}}), "");
        match.steps(20);
        ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "granary"}, {"cell", int64_t(match.cell(40, 50))}}), "");
        match.steps(5);
        match.w.match_state.site_amount[0] = left;
        const int32_t granary = match.last_building();
        EXPECT_LT(match.until(3000, [&] { return match.w.building_state.finished(granary); }), 3000);
        match.steps(10);
        EXPECT_EQ(match.task(units[0]) == Task::GATHER, left > 0.0) << left;
        EXPECT_NE(match.task(units[0]), Task::IDLE) << left;
    }
}

TEST(CitizenTasks, builders_without_a_field_go_back_to_their_work) {
    for (const auto &[wood, farmers] : {std::pair{10000, 8}, {180, 2}}) {  // the granary takes 100, each field 40
        SCOPED_TRACE(std::to_string(wood) + " wood");
        Town match({site("gold", 20, 84), site("gold", 20, 94)}, {}, Town::people());
        const std::vector<int32_t> units = match.citizens(10, {30, 84});
        ASSERT_EQ(match.send(units, {{"type", "gather"}, {"site", 0}}), "");
        match.steps(5);
        match.set_stock(0, wood);
        ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "granary"}, {"cell", int64_t(match.cell(40, 42))}}), "");
        match.steps(3);
        const int32_t granary = match.last_building();
        match.until(900, [&] { return match.w.building_state.finished(granary); });
        match.steps(5);
        const auto busy = [&](Task task) {
            return std::count_if(units.begin(), units.end(), [&](int32_t unit) { return match.task(unit) == task; });
        };
        EXPECT_EQ(busy(Task::BUILD), farmers) << "their fields come first";
        EXPECT_EQ(busy(Task::GATHER), 10 - farmers);
    }
}

TEST(CitizenTasks, who_was_to_farm_after_building_and_gets_no_field_goes_back_to_his_work) {
    Town match({site("gold", 20, 84)}, {}, Town::people());
    const int32_t granary = match.building(0, "granary", 45, 45);
    const std::vector<int32_t> units = match.citizens(3, {30, 84});
    ASSERT_EQ(match.send(units, {{"type", "gather"}, {"site", 0}}), "");
    match.steps(5);
    ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "house"}, {"cell", int64_t(match.cell(20, 40))}}), "");
    match.steps(1);
    const int32_t house = match.last_building();
    ASSERT_EQ(match.send(units, {{"type", "farm"}, {"building", match.building_ref(granary)}, {"queue", true}}), "");
    match.set_stock(0, 40);  // one field
    ASSERT_LT(match.until(900, [&] { return match.w.building_state.finished(house); }), 900);
    match.steps(400);
    EXPECT_EQ(match.task(units[0]), Task::FARM);
    EXPECT_FALSE(match.w.order_queue.has_waiting(match.w, units[0])) << "he would be too busy for what is queued next";
    for (const int32_t unit : {units[1], units[2]}) EXPECT_EQ(match.w.economy.source_kind[unit], SourceKind::SITE);
}

TEST(CitizenTasks, who_is_sent_on_to_the_granary_that_he_builds_farms_there) {
    for (const bool house_between : {false, true}) {
        Town match({}, {}, Town::people());
        const std::vector<int32_t> units = match.citizens(2, {80, 80});
        ASSERT_EQ(match.send(units, {{"type", "build"}, {"id", "granary"}, {"cell", int64_t(match.cell(40, 42))}}), "");
        match.steps(3);
        const int32_t granary = match.last_building();
        const Value::Dict house{{"type", "build"}, {"id", "house"}, {"cell", int64_t(match.cell(48, 42))}, {"queue", true}};
        if (house_between) {
            ASSERT_EQ(match.send(units, house), "");
        }
        ASSERT_EQ(match.send(units, {{"type", "help"}, {"building", match.building_ref(granary)}, {"queue", true}}), "");
        const auto farm = [&] { return match.task(units[0]) == Task::FARM && match.task(units[1]) == Task::FARM; };
        EXPECT_LT(match.until(2000, farm), 2000) << house_between;
        for (const double progress : match.w.building_state.progress) EXPECT_EQ(progress, 1.0);
    }
}
