/*
 * Puts orders to a match as command dictionaries and compares the answers: an empty reason means
 * accepted, any other names the rule that was broken. An order is checked when it is given, waits
 * in a pending list and is checked again when its turn comes in a step. The menu has to agree with
 * the narrower question about a single command. Walls are the exception, tested by the line of
 * cells alone. Units and buildings go into commands as references, which turn stale when their
 * owner dies.
 */
#include "sim/orders/match_api.h"

#include "small_match.h"

// The orders that the world itself answers: one accepted, and each kind of refusal in the rules' own order.
TEST(Orders, are_refused_for_their_proper_reason) {
    // The lake covers columns 40 to 63, which is x from 80 m on. Points at x = 100 are therefore
    // on the map but in the water.
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 40, 0, 63, 63}}}});
    const int32_t own = match.unit(0, "axeman", {20, 20}), other = match.unit(0, "axeman", {26, 20});
    const int32_t enemy = match.unit(1, "axeman", {40, 20});
    const int32_t dead = match.unit(0, "axeman", {32, 20});
    // Taken while the unit still lives; the next line kills it, and the reference then stands for
    // a unit that is gone.
    const Value stale = match.ref(dead);
    match.w.hurt(dead, 1000);
    const int32_t house = match.building(1, "house", 10, 30);
    const Value units = match.refs({own, other});
    const Value there = Vec2{50, 50};
    const double infinite = std::numeric_limits<double>::infinity();

    struct Case {
        const char *name;
        Value::Dict command;
        const char *reason;
    };
    // One unfit unit is enough to refuse the whole order: the dead and the enemy stand in their
    // lists beside a healthy unit of one's own. Types count as well as values, so formation 1.0 is
    // refused for not being a whole number. Where several things could be wrong, the expected
    // reason also fixes which rule speaks first.
    const std::vector<Case> cases = {
        {"move", {{"type", "move"}, {"units", units}, {"position", there}}, ""},
        {"two numbers are a point", {{"type", "move"}, {"units", units}, {"position", Value::List{50, 50.5}}}, ""},
        {"capital letters", {{"type", "Move"}, {"units", units}, {"position", there}}, "unknown_command"},
        {"no type", {{"units", units}}, "unknown_command"},
        {"units that are no list", {{"type", "move"}, {"units", 3}, {"position", there}}, "invalid_command"},
        {"a dead unit", {{"type", "move"}, {"units", Value::List{match.ref(own), stale}}, {"position", there}}, "stale_ref"},
        {"no reference at all", {{"type", "stop"}, {"units", Value::List{"me"}}}, "stale_ref"},
        {"somebody else's", {{"type", "move"}, {"units", match.refs({own, enemy})}, {"position", there}}, "not_yours"},
        {"somebody else's house", {{"type", "rally"}, {"building", match.building_ref(house)}}, "not_yours"},
        {"nobody", {{"type", "move"}, {"position", there}}, "invalid_command"},
        {"three numbers", {{"type", "move"}, {"units", units}, {"position", Value::List{1, 2, 3}}}, "invalid_command"},
        {"an unknown formation", {{"type", "move"}, {"units", units}, {"position", there}, {"formation", 3}}, "invalid_command"},
        {"a real formation", {{"type", "move"}, {"units", units}, {"position", there}, {"formation", 1.0}}, "invalid_command"},
        {"facing nowhere",
         {{"type", "move"}, {"units", units}, {"position", there}, {"facing", Value::List{infinite, 0}}},
         "invalid_command"},
        {"into the lake", {{"type", "move"}, {"units", units}, {"position", Vec2{100, 50}}}, "cannot_move_here"},
        {"off the map", {{"type", "attack_move"}, {"units", units}, {"position", Vec2{-5, 50}}}, "cannot_move_here"},
        {"to no place", {{"type", "patrol"}, {"units", units}, {"position", Vec2{std::nanf(""), 5}}}, "cannot_move_here"},
        {"attack", {{"type", "attack"}, {"units", units}, {"target", match.target("unit", match.ref(enemy))}}, ""},
        {"attack a house", {{"type", "attack"}, {"units", units}, {"target", match.target("building", match.building_ref(house))}}, ""},
        {"attack a friend", {{"type", "attack"}, {"units", units}, {"target", match.target("unit", match.ref(other))}}, "not_enemy"},
        {"attack the dead", {{"type", "attack"}, {"units", units}, {"target", match.target("unit", stale)}}, "stale_ref"},
        {"attack a hill", {{"type", "attack"}, {"units", units}, {"target", match.target("hill", match.ref(enemy))}}, "invalid_command"},
        {"attack nothing", {{"type", "attack"}, {"units", units}}, "invalid_command"},
        {"stop", {{"type", "stop"}, {"units", units}}, ""},
        {"stop nobody", {{"type", "stop"}}, "invalid_command"},
        {"stop later", {{"type", "stop"}, {"units", units}, {"queue", true}}, "not_implemented"},
        {"stance", {{"type", "stance"}, {"units", units}, {"stance", "defensive"}}, ""},
        {"a strange stance", {{"type", "stance"}, {"units", units}, {"stance", "brave"}}, "invalid_command"},
        {"nobody's stance", {{"type", "stance"}, {"stance", "defensive"}}, "invalid_command"},
        {"soldiers don't gather", {{"type", "gather"}, {"units", units}, {"site", 0}}, "not_implemented"},
        {"no ships yet", {{"type", "load"}, {"units", units}, {"ship", match.ref(other)}}, "not_a_transport"},
        {"improve nothing", {{"type", "improve"}}, "not_implemented"},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.name);
        // The dictionary is parsed first, so a wrong type or a missing field has to survive
        // parsing and come out as a reason, not as a failure of the test.
        const Command command = Command::parse(c.command);
        EXPECT_EQ(match.w.check_order(0, command).reason, c.reason);
        // Written down and read again, it is the same order.
        EXPECT_EQ(match.w.check_order(0, Command::parse(command.to_value())).reason, c.reason);
    }
    EXPECT_EQ(match.order(5, {{"type", "stop"}}), "invalid_player");
    // Set only now, after the table, because it changes the answer for side 0. The same stop order
    // was accepted above.
    match.w.match_state.out[0] = 1;
    EXPECT_EQ(match.order(0, {{"type", "stop"}, {"units", units}}), "already_out");
}

// Both orders are accepted while both units live. Then the first dies: the stop order has nobody
// left and is refused in the step, while the stance order goes on with the second unit. A death in
// the meantime is thus judged more mildly than a stale reference in a fresh order, which refuses
// everything.
TEST(Orders, are_asked_again_when_their_turn_comes) {
    SmallMatch match;
    const int32_t first = match.unit(0, "axeman", {20, 20}), second = match.unit(0, "axeman", {26, 20});
    EXPECT_EQ(match.order(0, {{"type", "stop"}, {"units", match.refs({first})}}), "");
    EXPECT_EQ(match.order(0, {{"type", "stance"}, {"units", match.refs({first, second})}, {"stance", "hold_ground"}}), "");
    match.w.hurt(first, 1000);
    match.steps(1);
    EXPECT_EQ(match.count(EventKind::REFUSED), 1) << "the order whose only unit died";
    // Refused or carried out, an order leaves the list once its turn has come.
    EXPECT_TRUE(match.w.api.pending.empty());
}

TEST(Orders, a_wall_never_steps_diagonally) {
    SmallMatch match;
    const int32_t w = match.w.width;
    // From column 0 of row 0 to column 3 of row 1. The line changes rows in column 2 and takes
    // both cells there, 2 and w + 2, so that neighbours always share an edge and leave no gap at a
    // corner.
    EXPECT_EQ(MatchApi::wall_line(match.w, 0, w + 3), (std::vector<int32_t>{0, 1, 2, w + 2, w + 3}));
    // The steep case, three rows down and one column across, with the sideways step after the
    // first row.
    EXPECT_EQ(MatchApi::wall_line(match.w, 0, 3 * w + 1), (std::vector<int32_t>{0, w, w + 1, 2 * w + 1, 3 * w + 1}));
    EXPECT_EQ(MatchApi::wall_line(match.w, 9, 9), (std::vector<int32_t>{9}));
    // An end off the map gives no line at all, not a shortened one.
    EXPECT_TRUE(MatchApi::wall_line(match.w, -1, 9).empty());
}

TEST(Orders, a_menu_tells_what_the_orders_would_answer) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 40, 0, 63, 63}}}}, explored_settings());
    const int32_t soldier = match.unit(0, "clubman", {20, 20}), citizen = match.unit(0, "gatherer", {26, 20});
    const int32_t barracks = match.building(0, "barracks", 10, 20);
    match.set_stock(0, 1000);
    match.steps(1);
    World &w = match.w;
    const auto rows = [&](const Value::Dict &selection) { return w.commands_for(0, Command::parse(selection)); };
    // Writes the rows as one string, "+" for what can be ordered and "-" for what is refused. Only
    // the kinds whose rules ask about units are taken, so trained units, buildings and the like do
    // not crowd the comparison.
    const auto reasons = [&](const Value::Dict &selection) {
        std::string told;
        for (const CommandEntry &row : rows(selection))
            if (kind_of(row.type).rules == OrderKind::Rules::ALL_UNITS || kind_of(row.type).rules == OrderKind::Rules::SOME_UNITS)
                told += std::string(name_of(row.type)) + (row.available() ? "+ " : "- ");
        return told;
    };
    const Value units = match.refs({soldier});
    // The order of the rows is part of what is compared. Attack is refused because the selection
    // names a place but no target, and stance because it names no stance.
    EXPECT_EQ(reasons({{"units", units}, {"position", Vec2{40, 40}}}),
              "move+ attack_move+ patrol+ attack- stop+ stance- gather- improve- load- unload- explore- guard- trade_route- ");
    // "move- " is six characters long, so only the first row is looked at.
    EXPECT_EQ(reasons({{"units", units}, {"position", Vec2{100, 40}}}).substr(0, 6), "move- ") << "into the lake";
    EXPECT_EQ(reasons({{"building", match.building_ref(barracks)}}).find("improve- "), std::string::npos) << "unit by unit";

    // The narrow question has the answer of the first such row.
    for (const Value::Dict &selection : {Value::Dict{{"units", units}, {"position", Vec2{40, 40}}}, Value::Dict{{"units", match.refs({citizen})}},
                                         Value::Dict{{"building", match.building_ref(barracks)}}, Value::Dict{}}) {
        Command command = Command::parse(selection);
        const std::vector<CommandEntry> all = w.commands_for(0, command);
        for (const CommandEntry &row : all) {
            // Several rows can share a type and differ only in their id, so the first of that type
            // is looked up for comparison.
            const auto first = std::find_if(all.begin(), all.end(), [&](const CommandEntry &other) { return other.type == row.type; });
            command.type = row.type;
            // The command is used again for every row; an id left from the row before would turn
            // the open question into a narrow one.
            command.id = {};
            const std::optional<CommandEntry> one = w.command_entry(0, command);
            // With the row's own id the answer must be that very row's, in reason and in cost. A
            // row without an id asks the open question a second time.
            if (!row.id.empty()) command.id = row.id;
            const std::optional<CommandEntry> same = w.command_entry(0, command);
            ASSERT_TRUE(one && same) << name_of(row.type) << " " << row.id;
            EXPECT_EQ(one->id, first->id);
            EXPECT_EQ(one->reason, first->reason);
            EXPECT_EQ(same->reason, row.reason) << name_of(row.type) << " " << row.id;
            EXPECT_EQ(same->cost, row.cost);
        }
        command.type = Action::TRIBUTE;
        // Tribute has no row in these menus, so asking for it gives no entry, not one with a
        // reason.
        EXPECT_FALSE(w.command_entry(0, command));
    }
    w.match_state.out[0] = 1;
    for (const CommandEntry &row : rows({{"units", units}, {"position", Vec2{40, 40}}})) {
        // Being out comes before all else: the move was open to the same selection earlier, and
        // even resigning is refused now.
        if (row.type == Action::MOVE || row.type == Action::RESIGN) {
            EXPECT_EQ(row.reason, "already_out");
        }
    }
}
