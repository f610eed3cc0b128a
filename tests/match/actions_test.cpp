/*
 * Runs a table of player orders against one prepared match and checks what each is answered with:
 * an empty string when accepted, otherwise a short reason. The prepared match is built once and
 * copied for every case, so a case may change stock, queues or units without touching the next. A
 * case's optional preparation runs first on the copy, then the order is given, and an accepted
 * order is carried out by one step and searched for late refusals. At the end the accepted orders
 * are counted by action, so that an action without an accepted example fails the test. A second,
 * smaller test covers building on ground that has not been seen.
 */
#include <map>

#include "small_match.h"

namespace {

// A side in the age of bronze with something for every order: meadow in the west, a lake from column 60 on, a wood in
// the south.
class Kingdom : public SmallMatch {
public:
    // The map goes to the base class first, then the members below place buildings and units in
    // the order they are declared, and only then does this body run. That is why it can already
    // use foundation and damaged. Cases name sites by their place in the list: 0 is the gold, 1
    // the empty forage, 2 the fish and 3 the fish that is used up, so reordering them changes what
    // the table tests. The settings keep unseen ground from being a reason for refusal; the
    // "explore" case has to hide one cell again to be accepted.
    Kingdom()
        : SmallMatch({{"flat", 96},
                      {"cells", Value::List{Value::List{5, 60, 0, 95, 95}, Value::List{3, 2, 66, 31, 95}}},
                      {"sites", Value::List{Value::List{"gold", 21, 81, 5000}, Value::List{"forage", 31, 81, 0},
                                            Value::List{"fish", 151, 41, 100}, Value::List{"fish", 161, 41, 0}}}},
                     explored_settings()) {
        // Two entries, one for each side, both with the value 2. The table leans on this age: a
        // fortress and a swordsman must still be too early, and an end_age of 2 must leave nothing
        // to advance to.
        w.match_state.age.assign(2, 2);
        // Plenty for both sides, so that a refusal for lack of stock comes up only in cases that
        // empty it first.
        for (const int32_t side : {0, 1}) set_stock(side, 50000);
        // This is what turns an ordinary house into a foundation. The cases that expect
        // "need_buildings" from it, and those that help to build it or cancel it, depend on the
        // progress staying below complete.
        w.building_state.progress[foundation] = 0.5f;
        // Gives "mend" something to repair. The town centre is left whole and serves as the
        // opposite case.
        w.building_state.health[damaged] -= 50;
        // Columns 4, 9, 14, 19, 24 and 29 in row 4, well away from cell (4, 40) where the table
        // builds. No order names these buildings, so their numbers are not kept.
        for (int i = 0; i < 6; ++i) building(0, "archery_range", 4 + 5 * i, 4);
        // Lets the match run once on the values written directly above, before any copy is taken
        // from it.
        steps(1);
    }

    // Each member holds the number its building was given, which also serves as the index into
    // building_state. The arguments are side, kind, column and row.
    const int32_t town = building(0, "town_centre", 20, 20), barracks = building(0, "barracks", 28, 20);
    // The two markets are only four columns apart, which makes a route to near_market
    // "markets_too_close".
    const int32_t market = building(0, "market", 34, 20), near_market = building(0, "market", 38, 20);
    // Thirty rows from the first market, far enough for a route to be accepted.
    const int32_t far_market = building(0, "market", 34, 50), granary = building(0, "granary", 20, 30);
    const int32_t settlement = building(0, "settlement", 28, 30), foundation = building(0, "house", 36, 30);
    // Both are plain houses at this point; the constructor body makes the one unfinished and the
    // other damaged. The dock stands at column 56, close to the lake that begins at column 60, and
    // is the building whose rally point may lie on water.
    const int32_t damaged = building(0, "house", 40, 30), gate = building(0, "gate", 44, 30), dock = building(0, "dock", 56, 40);
    // Belongs to side 1 and is used to show that neither a rally point nor a trade route may name
    // another side's market.
    const int32_t foreign = building(1, "market", 50, 50);

    // Units are placed by position, not by cell, at two units of position to a cell: x 34 is
    // column 17. Side 0 gets seven units from here to the fighter, so the limits of 3 set in the
    // population cases are already passed before anything is trained.
    const int32_t citizen = unit(0, "gatherer", {30, 74}), soldier = unit(0, "clubman", {34, 74}), scout = unit(0, "runner", {38, 74});
    // The raft's x of 130 is column 65, inside the lake, while the cart's position is cell (37,
    // 25), on land near the first two markets.
    const int32_t cart = unit(0, "trade_cart", {74, 50}), ship = unit(0, "transport_raft", {130, 60});
    const int32_t boat = unit(0, "fishing_canoe", {130, 70}), plane = unit(0, "fighter", {60, 74});
    const int32_t enemy = unit(1, "clubman", {110, 110});

    // Orders name a building by this reference, not by its bare number: the table passes a plain 4
    // for a granary and expects "stale_ref".
    Value at(int32_t building) const { return building_ref(building); }
    // Wraps a single unit in a list, since "units" takes a list even for one.
    Value a(int32_t unit) const { return refs({unit}); }
    // Cells are numbered row by row. On this map, 96 cells wide, cell(4, 40) is 40 * 96 + 4 =
    // 3844.
    int64_t cell(int32_t column, int32_t row) const { return row * w.width + column; }
};

// One row of the table. The order is written for the shared match but given to a copy of it, so
// the references inside must mean the same unit or building in both.
struct Case {
    const char *name;
    Value::Dict command;
    // Compared with the whole answer; an empty string means that the order must be accepted.
    const char *reason;
    // Runs on the copy before the order is given; null leaves the copy as it is. Being a plain
    // function pointer, it takes only lambdas without captures, so whatever they need must come
    // from the match passed in.
    void (*before)(Kingdom &match) = nullptr;  // what is different this time
};

// Empties side 0 only. The refusal then names a resource that the order costs, such as wood for a
// house, stone for a wall or food for a clubman.
void no_stock(Kingdom &match) { match.set_stock(0, 0); }
// Five is the number at which the settlement refuses one more citizen with "building_full".
void five_inside(Kingdom &match) { match.w.building_state.moved_in[match.settlement] = 5; }
// Fills the settlement as well, so moving in has two grounds for refusal; the table expects
// "growing_now" to win over "building_full".
void grows(Kingdom &match) {
    five_inside(match);
    match.w.building_state.growth_started[match.settlement] = 1;
}
// Leaves the barracks with a full queue, for the orders that must be refused by it and for those
// that cancel something in it.
void fill_queue(Kingdom &match) {
    // Raised first, so that homes for twenty more clubmen are not what stops these orders.
    match.w.match_state.population_limit[0] = 100;
    // Two batches, because a single order for eleven is refused as invalid. The answers are not
    // looked at here.
    for (int i = 0; i < 2; ++i) match.order(0, {{"type", "train"}, {"building", match.at(match.barracks)}, {"id", "clubman"}, {"count", 10}});
    // Carries both orders out, so the entries are in the queue before the case gives its own
    // order.
    match.steps(1);
}
// Takes eight clubmen aboard the raft, after which it has no room for another soldier.
void full_ship(Kingdom &match) {
    // An x of 118 is column 59, the last one before the lake, and z runs from 50 to 64, so all
    // eight start at the water's edge.
    for (int i = 0; i < 8; ++i) match.unit(0, "clubman", {118.0f, 50.0f + 2.0f * float(i)});
    Value::List units;
    // Takes the last eight slots to be the clubmen just made. This holds only as long as new units
    // are added at the end and nothing else is made in between.
    for (int32_t i = match.w.slot_count() - 8; i < match.w.slot_count(); ++i) units.push_back(match.ref(i));
    match.order(0, {{"type", "load"}, {"units", units}, {"ship", match.ref(match.ship)}});
    // Boarding takes many steps, so this waits until eight are aboard. The bound of 600 keeps a
    // failed boarding from hanging the test; nothing is checked here, but "load a full ship" would
    // then miss its "transport_full".
    for (int i = 0; i < 600 && match.w.sea.carried(match.ship) < 8; ++i) match.steps(1);
}

}  // namespace

// One table for the whole vocabulary: each order accepted, carried out without a complaint, and refused for each of its
// reasons.
TEST(Actions, each_is_accepted_and_refused_for_its_own_reasons) {
    // Never changed after this line. It supplies the references for the table and is the source of
    // each case's copy.
    const Kingdom m;
    // The first position is column 25, on land, and the second column 75, in the lake. Whether a
    // unit may go there depends on whether it walks or sails.
    const Value there = Vec2{50, 100}, lake = Vec2{150, 100}, citizen = m.a(m.citizen), soldier = m.a(m.soldier);
    // The friendly target is the citizen, so the case that guards the dead kills the citizen to
    // make this very reference stale.
    const Value enemy = m.target("unit", m.ref(m.enemy)), friendly = m.target("unit", m.ref(m.citizen));
    const Value town = m.at(m.town), barracks = m.at(m.barracks), settlement = m.at(m.settlement), foundation = m.at(m.foundation);
    // A single reference, for the "ship" field. Where the raft itself is given an order, it goes
    // through the list made by m.a instead.
    const Value ship = m.ref(m.ship);
    const auto market = [&](int32_t building) { return m.target("building", m.at(building)); };
    // Neighbouring rows usually differ in one thing, so the expected reason can come only from
    // that. Types count as well as values: site 0 is accepted and site 0.0 is not. The two trees
    // differ by depth: cell (10, 66) lies on the wood's first row, while (16, 82) is at least
    // thirteen cells from each of its edges and cannot be reached. When a row has several faults,
    // its reason also fixes which check comes first, so reordering checks in the game can break
    // rows here.
    const std::vector<Case> cases = {
        {"move", {{"type", "move"}, {"units", soldier}, {"position", there}}, ""},
        {"a ship and a soldier together", {{"type", "move"}, {"units", m.refs({m.ship, m.soldier})}, {"position", there}}, ""},
        {"a ship on land", {{"type", "move"}, {"units", m.a(m.ship)}, {"position", there}}, "cannot_move_here"},
        {"attack_move", {{"type", "attack_move"}, {"units", soldier}, {"position", there}}, ""},
        {"patrol", {{"type", "patrol"}, {"units", soldier}, {"position", there}}, ""},
        {"attack", {{"type", "attack"}, {"units", soldier}, {"target", enemy}}, ""},
        {"stop", {{"type", "stop"}, {"units", soldier}}, ""},
        {"stance", {{"type", "stance"}, {"units", soldier}, {"stance", "defensive"}}, ""},

        {"mine gold", {{"type", "gather"}, {"units", citizen}, {"site", 0}}, ""},
        {"fell a tree", {{"type", "gather"}, {"units", citizen}, {"forest_cell", m.cell(10, 66)}}, ""},
        {"fish", {{"type", "gather"}, {"units", m.a(m.boat)}, {"site", 2}}, ""},
        {"gather both", {{"type", "gather"}, {"units", citizen}, {"site", 0}, {"forest_cell", 5}}, "invalid_command"},
        {"gather nothing", {{"type", "gather"}, {"units", citizen}}, "invalid_command"},
        {"gather at site 0.0", {{"type", "gather"}, {"units", citizen}, {"site", 0.0}}, "invalid_command"},
        {"gather what is used up", {{"type", "gather"}, {"units", citizen}, {"site", 1}}, "invalid_command"},
        {"a boat with a citizen", {{"type", "gather"}, {"units", m.refs({m.boat, m.citizen})}, {"site", 2}}, "invalid_command"},
        {"soldiers don't gather", {{"type", "gather"}, {"units", soldier}, {"site", 0}}, "not_implemented"},
        {"deep in the wood", {{"type", "gather"}, {"units", citizen}, {"forest_cell", m.cell(16, 82)}}, "unreachable"},
        {"a boat in the mine", {{"type", "gather"}, {"units", m.a(m.boat)}, {"site", 0}}, "cannot_fish_here"},
        {"the last fish is gone", {{"type", "gather"}, {"units", m.a(m.boat)}, {"site", 3}}, "site_empty"},
        {"a crowded mine", {{"type", "gather"}, {"units", citizen}, {"site", 0}}, "no_space",
         [](Kingdom &match) {
             // Eight gatherers stand in a line from x 20 to 34 and are all sent to the gold. The
             // one step is enough to use up the places at the mine, so the citizen, as the ninth,
             // finds "no_space" although the site still has gold.
             Value::List crowd;
             for (int i = 0; i < 8; ++i) crowd.push_back(match.ref(match.unit(0, "gatherer", {20.0f + 2.0f * float(i), 76})));
             match.order(0, {{"type", "gather"}, {"units", crowd}, {"site", 0}});
             match.steps(1);
         }},

        {"build", {{"type", "build"}, {"units", citizen}, {"id", "house"}, {"cell", m.cell(4, 40)}}, ""},
        {"soldiers don't build", {{"type", "build"}, {"units", soldier}, {"id", "house"}, {"cell", m.cell(4, 40)}}, "invalid_command"},
        {"build nowhere", {{"type", "build"}, {"units", citizen}, {"id", "house"}}, "invalid_command"},
        {"build off the map", {{"type", "build"}, {"units", citizen}, {"id", "house"}, {"cell", -7}}, "cannot_build_here"},
        {"build in the town", {{"type", "build"}, {"units", citizen}, {"id", "house"}, {"cell", m.cell(20, 20)}}, "cannot_build_here"},
        {"build a dream", {{"type", "build"}, {"units", citizen}, {"id", "dream"}, {"cell", m.cell(4, 40)}}, "unknown_data_id"},
        {"build too early", {{"type", "build"}, {"units", citizen}, {"id", "fortress"}, {"cell", m.cell(4, 40)}}, "need_age"},
        {"build too late", {{"type", "build"}, {"units", citizen}, {"id", "stable"}, {"cell", m.cell(4, 40)}}, "not_implemented",
         [](Kingdom &match) { match.w.match_state.age[0] = 9; }},
        {"a harbour inland", {{"type", "build"}, {"units", citizen}, {"id", "dock"}, {"cell", m.cell(4, 40)}}, "need_shore"},
        {"build without wood", {{"type", "build"}, {"units", citizen}, {"id", "house"}, {"cell", m.cell(4, 40)}}, "not_enough_wood", no_stock},
        {"wall", {{"type", "wall"}, {"units", citizen}, {"from", m.cell(4, 40)}, {"to", m.cell(8, 42)}}, ""},
        {"a wall without an end", {{"type", "wall"}, {"units", citizen}, {"from", m.cell(4, 40)}}, "invalid_command"},
        {"a wall from nowhere", {{"type", "wall"}, {"units", citizen}, {"from", -1}, {"to", 5}}, "cannot_build_here"},
        {"a wall without stone", {{"type", "wall"}, {"units", citizen}, {"from", m.cell(4, 40)}, {"to", m.cell(8, 42)}}, "not_enough_stone", no_stock},

        {"help to build", {{"type", "help"}, {"units", citizen}, {"building", foundation}}, ""},
        {"mend", {{"type", "help"}, {"units", citizen}, {"building", m.at(m.damaged)}}, ""},
        {"mend what is whole", {{"type", "help"}, {"units", citizen}, {"building", town}}, "invalid_command"},
        {"soldiers don't mend", {{"type", "help"}, {"units", soldier}, {"building", foundation}}, "invalid_command"},
        {"farm", {{"type", "farm"}, {"units", citizen}, {"building", m.at(m.granary)}}, ""},
        {"farm a barracks", {{"type", "farm"}, {"units", citizen}, {"building", barracks}}, "invalid_command"},
        {"farm a foundation", {{"type", "farm"}, {"units", citizen}, {"building", foundation}}, "need_buildings"},
        {"a field without wood", {{"type", "farm"}, {"units", citizen}, {"building", m.at(m.granary)}}, "not_enough_wood", no_stock},
        {"no ground for a field", {{"type", "farm"}, {"units", citizen}, {"building", m.at(m.granary)}}, "no_free_plot",
         [](Kingdom &match) {
             // Eight walls, three cells apart, form a ring round the granary at (20, 30). The
             // middle of the grid, (21, 31), is left out because the granary itself stands there.
             for (const int32_t x : {18, 21, 24})
                 for (const int32_t z : {28, 31, 34})
                     if (x != 21 || z != 31) match.building(0, "wall", x, z);
         }},
        {"move in", {{"type", "move_in"}, {"units", citizen}, {"building", settlement}}, ""},
        {"move into a house", {{"type", "move_in"}, {"units", citizen}, {"building", m.at(m.damaged)}}, "invalid_command"},
        {"move into a foundation", {{"type", "move_in"}, {"units", citizen}, {"building", foundation}}, "need_buildings"},
        {"everybody is in", {{"type", "move_in"}, {"units", citizen}, {"building", settlement}}, "building_full", five_inside},
        {"it grows", {{"type", "move_in"}, {"units", citizen}, {"building", settlement}}, "growing_now", grows},
        {"move out", {{"type", "move_out"}, {"building", settlement}}, "", [](Kingdom &match) { match.w.building_state.moved_in[match.settlement] = 2; }},
        {"nobody is in", {{"type", "move_out"}, {"building", settlement}}, "nobody_inside"},
        {"out of a barracks", {{"type", "move_out"}, {"building", barracks}}, "invalid_command"},
        {"out of what grows", {{"type", "move_out"}, {"building", settlement}}, "growing_now", grows},
        {"bell", {{"type", "bell"}, {"building", town}, {"clear", false}}, ""},
        {"a barracks has no bell", {{"type", "bell"}, {"building", barracks}, {"clear", false}}, "invalid_command"},
        {"ring or not?", {{"type", "bell"}, {"building", town}}, "invalid_command"},
        {"a bell nowhere", {{"type", "bell"}, {"clear", true}}, "invalid_command"},

        {"train", {{"type", "train"}, {"building", barracks}, {"id", "clubman"}, {"count", 3}}, ""},
        {"train eleven", {{"type", "train"}, {"building", barracks}, {"id", "clubman"}, {"count", 11}}, "invalid_command"},
        {"train wizards", {{"type", "train"}, {"building", barracks}, {"id", "wizard"}}, "unknown_data_id"},
        {"train in a foundation", {{"type", "train"}, {"building", foundation}, {"id", "clubman"}}, "need_buildings"},
        {"train too early", {{"type", "train"}, {"building", barracks}, {"id", "swordsman"}}, "need_age"},
        {"train elsewhere", {{"type", "train"}, {"building", town}, {"id", "clubman"}}, "not_implemented"},
        {"train before the line has come so far", {{"type", "train"}, {"building", barracks}, {"id", "axeman"}}, "need_upgrade"},
        {"train a tenth", {{"type", "train"}, {"building", barracks}, {"id", "clubman"}}, "queue_full", fill_queue},
        {"train without homes", {{"type", "train"}, {"building", barracks}, {"id", "clubman"}}, "need_houses",
         [](Kingdom &match) { match.w.match_state.population_limit[0] = 3; }},
        {"train one too many", {{"type", "train"}, {"building", barracks}, {"id", "clubman"}}, "population_limit",
         [](Kingdom &match) { match.w.match_state.population_hardcap[0] = 3; }},
        {"train for nothing", {{"type", "train"}, {"building", barracks}, {"id", "clubman"}}, "not_enough_food", no_stock},
        {"cancel a foundation", {{"type", "cancel"}, {"building", foundation}, {"foundation", true}}, ""},
        {"cancel what is queued", {{"type", "cancel"}, {"building", barracks}, {"queue_index", 1}}, "", fill_queue},
        {"cancel by the unit", {{"type", "cancel"}, {"building", barracks}, {"unit", "clubman"}, {"count", 2}}, "", fill_queue},
        {"cancel a house", {{"type", "cancel"}, {"building", m.at(m.damaged)}, {"foundation", true}}, "invalid_command"},
        {"cancel nothing", {{"type", "cancel"}, {"building", barracks}, {"queue_index", 0}}, "invalid_command"},

        {"research", {{"type", "research"}, {"building", town}, {"id", "woodcutting"}}, ""},
        {"research magic", {{"type", "research"}, {"building", town}, {"id", "magic"}}, "unknown_data_id"},
        {"research elsewhere", {{"type", "research"}, {"building", barracks}, {"id", "woodcutting"}}, "need_buildings"},
        {"research nothing", {{"type", "research"}, {"building", town}}, "invalid_command"},
        {"research later", {{"type", "research"}, {"building", town}, {"id", "woodcutting"}, {"queue", true}}, "not_implemented"},
        {"research for nothing", {{"type", "research"}, {"building", town}, {"id", "woodcutting"}}, "not_enough_food", no_stock},
        {"advance", {{"type", "advance"}, {"building", town}}, ""},
        {"advance in a barracks", {{"type", "advance"}, {"building", barracks}}, "need_buildings"},
        {"beyond the last age", {{"type", "advance"}, {"building", town}}, "age_beyond_end",
         [](Kingdom &match) { match.w.match_state.players[0].end_age = 2; }},
        {"rearm", {{"type", "rearm"}, {"building", barracks}, {"id", "melee"}}, ""},
        {"rearm elsewhere", {{"type", "rearm"}, {"building", town}, {"id", "melee"}}, "wrong_building"},
        {"rearm poets", {{"type", "rearm"}, {"building", barracks}, {"id", "poets"}}, "line_exhausted"},
        {"rearm nowhere", {{"type", "rearm"}, {"id", "melee"}}, "invalid_command"},
        {"improve", {{"type", "improve"}, {"building", barracks}, {"id", "clubman"}, {"attribute", "attack"}}, ""},
        {"improve luck", {{"type", "improve"}, {"building", barracks}, {"id", "clubman"}, {"attribute", "luck"}}, "improvement_unknown"},
        {"improve elsewhere", {{"type", "improve"}, {"building", town}, {"id", "clubman"}, {"attribute", "attack"}}, "improvement_needs_building"},
        {"improve nothing", {{"type", "improve"}}, "not_implemented"},
        {"improve in a full queue", {{"type", "improve"}, {"building", barracks}, {"id", "clubman"}, {"attribute", "attack"}}, "queue_full", fill_queue},

        {"rally", {{"type", "rally"}, {"building", barracks}, {"position", there}}, ""},
        {"rally to a foundation", {{"type", "rally"}, {"building", barracks}, {"foundation", foundation}}, ""},
        {"rally at sea", {{"type", "rally"}, {"building", barracks}, {"position", lake}}, "cannot_move_here"},
        {"ships rally at sea", {{"type", "rally"}, {"building", m.at(m.dock)}, {"position", lake}}, ""},
        {"rally to a foreign market", {{"type", "rally"}, {"building", barracks}, {"granary", m.at(m.foreign)}}, "not_yours"},
        {"rally to nothing", {{"type", "rally"}, {"building", barracks}, {"granary", 4}}, "stale_ref"},
        {"rally from a foundation", {{"type", "rally"}, {"building", foundation}, {"position", there}}, "need_buildings"},
        {"delete a building", {{"type", "delete"}, {"building", barracks}}, ""},
        {"delete a unit", {{"type", "delete"}, {"units", soldier}}, ""},
        {"delete nothing", {{"type", "delete"}}, "invalid_command"},
        {"delete later", {{"type", "delete"}, {"units", soldier}, {"queue", true}}, "not_implemented"},
        {"lock the gate", {{"type", "gate"}, {"building", m.at(m.gate)}, {"id", "lock_gate"}}, ""},
        {"unlock an open gate", {{"type", "gate"}, {"building", m.at(m.gate)}, {"id", "unlock_gate"}}, "invalid_command"},
        {"lock a barracks", {{"type", "gate"}, {"building", barracks}, {"id", "lock_gate"}}, "invalid_command"},
        {"somebody stands in it", {{"type", "gate"}, {"building", m.at(m.gate)}, {"id", "lock_gate"}}, "gate_in_use",
         [](Kingdom &match) { match.unit(0, "clubman", {91, 61}); }},

        {"load", {{"type", "load"}, {"units", soldier}, {"ship", ship}}, ""},
        {"load nobody", {{"type", "load"}, {"ship", ship}}, "invalid_command"},
        {"load into nothing", {{"type", "load"}, {"units", soldier}}, "stale_ref"},
        {"load into an enemy", {{"type", "load"}, {"units", soldier}, {"ship", m.ref(m.enemy)}}, "not_yours"},
        {"load into a canoe", {{"type", "load"}, {"units", soldier}, {"ship", m.ref(m.boat)}}, "not_a_transport"},
        {"load a canoe", {{"type", "load"}, {"units", m.a(m.boat)}, {"ship", ship}}, "cannot_board"},
        {"load a plane", {{"type", "load"}, {"units", m.a(m.plane)}, {"ship", ship}}, "cannot_board"},
        {"load a full ship", {{"type", "load"}, {"units", soldier}, {"ship", ship}}, "transport_full", full_ship},
        {"unload", {{"type", "unload"}, {"units", m.a(m.ship)}, {"position", Vec2{118, 20}}}, "", full_ship},
        {"unload at sea", {{"type", "unload"}, {"units", m.a(m.ship)}, {"position", lake}}, "no_shore", full_ship},
        {"unload anywhere", {{"type", "unload"}, {"units", m.a(m.ship)}}, "invalid_command", full_ship},
        {"unload an empty ship", {{"type", "unload"}, {"units", m.a(m.ship)}, {"position", there}}, "nothing_aboard"},
        {"unload a soldier", {{"type", "unload"}, {"units", soldier}, {"position", there}}, "not_a_transport"},

        {"tribute", {{"type", "tribute"}, {"to", 1}, {"resource", 0}, {"amount", 0.5}}, ""},
        {"tribute to itself", {{"type", "tribute"}, {"to", 0}, {"resource", 0}, {"amount", 5}}, "invalid_command"},
        {"tribute of nothing", {{"type", "tribute"}, {"to", 1}, {"resource", 0}, {"amount", 5}}, "not_enough_food", no_stock},
        {"tribute to the beaten", {{"type", "tribute"}, {"to", 1}, {"resource", 0}, {"amount", 5}}, "already_out",
         [](Kingdom &match) { match.w.match_state.out[1] = 1; }},
        {"trade", {{"type", "trade"}, {"resource", 1}, {"buy", true}}, ""},
        {"trade gold", {{"type", "trade"}, {"resource", 3}, {"buy", true}}, "invalid_command"},
        {"sell what isn't there", {{"type", "trade"}, {"resource", 4}, {"buy", false}}, "not_enough_iron", no_stock},
        {"buy without gold", {{"type", "trade"}, {"resource", 1}, {"buy", true}}, "not_enough_gold", no_stock},
        {"trade_route", {{"type", "trade_route"}, {"units", m.a(m.cart)}, {"target", market(m.far_market)}}, ""},
        {"a route for nobody", {{"type", "trade_route"}, {"target", market(m.far_market)}}, "invalid_command"},
        {"a route on foot", {{"type", "trade_route"}, {"units", soldier}, {"target", market(m.far_market)}}, "not_implemented"},
        {"a route later", {{"type", "trade_route"}, {"units", m.a(m.cart)}, {"target", market(m.far_market)}, {"queue", true}}, "not_implemented"},
        {"a route to a unit", {{"type", "trade_route"}, {"units", m.a(m.cart)}, {"target", friendly}}, "invalid_command"},
        {"a route to the enemy", {{"type", "trade_route"}, {"units", m.a(m.cart)}, {"target", market(m.foreign)}}, "need_market"},
        {"a route next door", {{"type", "trade_route"}, {"units", m.a(m.cart)}, {"target", market(m.near_market)}}, "markets_too_close"},
        {"a route to a ruin", {{"type", "trade_route"}, {"units", m.a(m.cart)}, {"target", market(m.far_market)}}, "stale_ref",
         [](Kingdom &match) { match.w.hurt(building_target(match.far_market), 1e9); }},
        {"a route from nowhere", {{"type", "trade_route"}, {"units", m.a(m.cart)}, {"target", market(m.far_market)}}, "need_second_market",
         [](Kingdom &match) {
             // Destroys both markets of side 0 except the one the route leads to. The foreign
             // market still stands but does not count as a starting point. Had the target fallen
             // instead, the answer would be "stale_ref", as in the case before.
             for (const int32_t building : {match.market, match.near_market}) match.w.hurt(building_target(building), 1e9);
         }},

        {"guard", {{"type", "guard"}, {"units", soldier}, {"target", friendly}}, ""},
        {"citizens don't guard", {{"type", "guard"}, {"units", citizen}, {"target", friendly}}, "not_implemented"},
        {"planes don't guard", {{"type", "guard"}, {"units", m.a(m.plane)}, {"target", friendly}}, "not_implemented"},
        {"guard later", {{"type", "guard"}, {"units", soldier}, {"target", friendly}, {"queue", true}}, "not_implemented"},
        {"guard nobody", {{"type", "guard"}, {"units", soldier}}, "invalid_command"},
        {"guard an enemy", {{"type", "guard"}, {"units", soldier}, {"target", enemy}}, "invalid_command"},
        {"guard oneself", {{"type", "guard"}, {"units", soldier}, {"target", m.target("unit", m.ref(m.soldier))}}, "invalid_command"},
        {"guard a ship from land", {{"type", "guard"}, {"units", soldier}, {"target", m.target("unit", ship)}}, "cannot_move_here"},
        {"guard the dead", {{"type", "guard"}, {"units", soldier}, {"target", friendly}}, "stale_ref",
         [](Kingdom &match) { match.w.hurt(match.citizen, 1e9); }},
        {"explore", {{"type", "explore"}, {"units", m.a(m.scout)}}, "",
         [](Kingdom &match) { match.w.fog.sight[0].edit().front() = FogState::UNEXPLORED; }},
        {"soldiers don't explore", {{"type", "explore"}, {"units", soldier}}, "invalid_command"},
        {"explore later", {{"type", "explore"}, {"units", m.a(m.scout)}, {"queue", true}}, "not_implemented"},

        {"resign", {{"type", "resign"}}, ""},
        {"resign twice", {{"type", "resign"}}, "already_out", [](Kingdom &match) { match.w.match_state.out[0] = 1; }},
    };
    // Counts by action, not by case, as several rows may accept the same one.
    std::map<Action, int> accepted;
    for (const Case &c : cases) {
        // All cases share the same few checks, so without the name a failure would not tell which
        // row it belongs to.
        SCOPED_TRACE(c.name);
        // A fresh copy each time. Unit and building numbers stay the same in it, so the references
        // made from the shared match still fit.
        Kingdom match = m;
        if (c.before) c.before(match);
        const std::string reason = match.order(0, c.command);
        // A mismatch is reported but does not end the loop, so one run shows every row that fails.
        EXPECT_EQ(reason, c.reason);
        // Goes by the actual answer, not the expected one: an order that should have been refused
        // but was accepted is still carried out below.
        if (!reason.empty()) continue;
        // The order is parsed once more only to learn its action, since order() hands back just
        // the reason.
        ++accepted[Command::parse(c.command).type];
        match.steps(1);
        // Being accepted is not the end of it: an order can still be turned down while it is
        // carried out, and that shows up as an event, not in the answer above.
        for (const Event &event : match.w.events) EXPECT_NE(event.kind, EventKind::REFUSED) << event.reason;
    }
    // Relies on the actions being numbered from 0 without gaps and on UNKNOWN coming last. Looking
    // up an action that was never accepted yields 0 and fails, so a new action needs at least one
    // accepted row. Refusals are not counted.
    for (int i = 0; i < int(Action::UNKNOWN); ++i) EXPECT_GT(accepted[Action(i)], 0) << name_of(Action(i));
}

// Uses the default match, without the explored settings of the big table, where the same kind of
// order for a house is accepted.
TEST(Actions, nobody_builds_on_unknown_ground) {
    SmallMatch match;
    const int32_t citizen = match.unit(0, "gatherer", {20, 20});
    // Cell 60 * 64 + 60 = 3900 is column 60, row 60 on a map 64 cells wide. The citizen stands at
    // cell (10, 10), fifty cells away in both directions, so that corner has not been seen.
    EXPECT_EQ(match.order(0, {{"type", "build"}, {"units", match.refs({citizen})}, {"id", "house"}, {"cell", 60 * 64 + 60}}), "not_explored");
}
