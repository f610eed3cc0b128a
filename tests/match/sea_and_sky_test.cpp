#include "sim/buildings/building_population.h"
#include "sim/orders/order_reach.h"
#include "sim/realm/match_stats.h"
#include "sim/work/citizen_reach.h"
#include "small_match.h"

namespace {

// A lake across the middle: land in columns 0 to 19 and from 44 on.
SmallMatch strait() {
    return SmallMatch({{"flat", 64}, {"cells", Value::List{Value::List{5, 20, 0, 43, 63}}},
                       {"sites", Value::List{Value::List{"fish", 57, 61, 60}}}});
}

int32_t dock(SmallMatch &match, int32_t column, int32_t row) { return match.building(0, "dock", column, row); }

}  // namespace

TEST(Sea, soldiers_cross_and_land) {
    SmallMatch match = strait();
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {48, 60});
    std::vector<int32_t> soldiers;
    Value::List refs;
    for (int i = 0; i < 8; ++i) {
        soldiers.push_back(match.unit(0, "axeman", {10.0f + 3.0f * float(i % 4), 56.0f + 4.0f * float(i / 4)}));
        refs.push_back(match.ref(soldiers.back()));
    }
    const int32_t plane = match.unit(0, "fighter", {30, 30});
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({plane})}, {"ship", match.ref(ship)}}), "cannot_board");
    EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{100, 60}}}), "nothing_aboard");
    const int32_t room = w.sea.capacity[w.type[ship]];
    ASSERT_GT(room, 0);
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", refs}, {"ship", match.ref(ship)}}), "");
    const int32_t expected = std::min(8, room);
    for (int i = 0; i < 600 && w.sea.carried(ship) < expected; ++i) match.steps(1);
    ASSERT_EQ(w.sea.carried(ship), expected);
    EXPECT_EQ(w.match_state.population[0], w.economy.population_cost[w.type[ship]] + w.economy.population_cost[w.type[plane]] + 8)
        << "who is aboard still counts";

    EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{92, 60}}}), "");
    int landed = 0;
    for (int i = 0; i < 900 && landed == 0; ++i) {
        match.steps(1);
        for (const StepEvent &event : step_events(w)) landed += event.kind == EventKind::UNIT_LANDED;
    }
    EXPECT_EQ(landed, expected);
    EXPECT_EQ(w.sea.carried(ship), 0);
}

// Whom others kept from the ship tries again, though a rock is in his way and he has long stood there.
TEST(Sea, who_has_waited_long_still_comes_aboard) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 20, 0, 43, 63}, Value::List{6, 18, 29, 18, 29}}}});
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {48, 59}), soldier = match.unit(0, "axeman", {33, 59});
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(ship)}}), "");
    match.steps(1);
    w.halt(soldier);
    w.standstill.stands[soldier] = 100;
    for (int i = 0; i < 300 && w.sea.carried(ship) < 1; ++i) match.steps(1);
    EXPECT_EQ(w.sea.carried(ship), 1);
}

// With an enemy about, who was held up for long first makes way. A transport doesn't take that for its arrival, nor does it go
// back to where it was sent before.
TEST(Sea, who_makes_way_lands_nobody_yet) {
    for (const bool under_way : {false, true})
        for (const float facing : {0.0f, 0.7f, 1.5f}) {
            SmallMatch match = strait();
            World &w = match.w;
            match.unit(1, "axeman", {110, 10});
            const int32_t ship = match.unit(0, "transport_galley", {42, 59}), soldier = match.unit(0, "axeman", {37, 59});
            EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(ship)}}), "");
            match.steps(300);
            ASSERT_EQ(w.sea.carried(ship), 1);
            if (under_way) match.order(0, {{"type", "move"}, {"units", match.refs({ship})}, {"position", Vec2{42, 110}}});
            match.steps(5);
            w.facing[ship] = facing;
            w.standstill.stands[ship] = 100;
            match.steps(under_way);
            EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{92, 60}}}), "");
            for (int i = 0; i < 600 && w.sea.carried(ship) > 0; ++i) match.steps(1);
            EXPECT_GT(w.x[soldier], 80.0f) << under_way << " " << facing;
        }
}

// Two companies wait for one ship, one to the left and one to the right of the rock that it lies behind.
TEST(Sea, a_ship_that_many_wait_for_turns_to_one_after_the_other) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 20, 0, 43, 63}, Value::List{6, 30, 12, 30, 51}}}});
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {66, 64});
    Value::List companies[2];
    for (int i = 0; i < 20; ++i) companies[i % 2].push_back(match.ref(match.unit(0, "axeman", {38, (i % 2 ? 78.0f : 30.0f) + float(i)})));
    for (const Value::List &company : companies)
        EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", company}, {"ship", match.ref(ship)}}), "");
    const int32_t room = w.sea.capacity[w.type[ship]];
    for (int i = 0; i < 900 && w.sea.carried(ship) < room; ++i) match.steps(1);
    EXPECT_EQ(w.sea.carried(ship), room);
}

// A pond beside the army is nearer than the sea, but no way leads from one to the other.
TEST(Sea, an_order_counts_only_water_that_the_ship_comes_to) {
    const Value::List waters{Value::List{5, 6, 6, 12, 12}, Value::List{5, 32, 0, 63, 63}};
    SmallMatch match({{"flat", 64}, {"cells", waters}, {"sites", Value::List{Value::List{"fish", 19, 19, 60}}}});
    World &w = match.w;
    const int32_t soldier = match.unit(0, "axeman", {29, 19}), in_pond = match.unit(0, "transport_galley", {19, 19});
    const int32_t at_sea = match.unit(0, "transport_galley", {90, 60}), boat = match.unit(0, "fishing_boat", {90, 80});
    const int32_t castaway = match.unit(0, "axeman", {40, 40});
    EXPECT_EQ(match.order(0, {{"type", "gather"}, {"units", match.refs({boat})}, {"site", 0}}), "unreachable");
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(at_sea)}}), "");
    for (int i = 0; i < 600 && w.sea.carried(at_sea) < 1; ++i) match.steps(1);
    ASSERT_EQ(w.sea.carried(at_sea), 1);
    EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({at_sea})}, {"position", Vec2{19, 19}}}), "");
    for (int i = 0; i < 600 && w.sea.carried(at_sea) > 0; ++i) match.steps(1);
    EXPECT_EQ(w.sea.carried(at_sea), 0) << "it lands them on the coast nearest to the pond";

    for (int32_t row = 0; row < 64; ++row) match.building(0, "wall", 16, row);
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({castaway})}, {"ship", match.ref(in_pond)}}), "unreachable");
}

// The player's groups know each man by his slot and generation.
TEST(Sea, an_army_lands_as_the_men_that_went_aboard) {
    SmallMatch match = strait();
    World &w = match.w;
    constexpr int32_t SHIPS = 4, ABOARD = 7;
    const char *kinds[ABOARD] = {"medium_tank", "heavy_tank", "axeman", "axeman", "archer", "archer", "battering_ram"};
    std::vector<int32_t> ships, army;
    Value::List fleet;
    for (int32_t i = 0; i < SHIPS; ++i) {
        ships.push_back(match.unit(0, "transport_galley", {48, 30.0f + 12.0f * float(i)}));
        fleet.push_back(match.ref(ships.back()));
        Value::List party;
        for (int32_t k = 0; k < ABOARD; ++k) {
            army.push_back(match.unit(0, kinds[k], {6.0f + 4.0f * float(k), 30.0f + 12.0f * float(i)}));
            party.push_back(match.ref(army.back()));
        }
        EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", party}, {"ship", match.ref(ships.back())}}), "");
    }
    std::vector<Ref> group;
    for (const int32_t man : army) group.push_back(w.ref(man));
    w.combat_state.set_stance(w, std::span(army).first(10), "hold_ground");
    w.health[army[2]] = 20;
    const auto all = [&](int32_t aboard) {
        return std::all_of(ships.begin(), ships.end(), [&](int32_t ship) { return w.sea.carried(ship) == aboard; });
    };
    for (int i = 0; i < 1500 && !all(ABOARD); ++i) match.steps(1);
    ASSERT_TRUE(all(ABOARD));
    match.unit(0, "axeman", {6, 100});  // a newcomer doesn't take their places
    const std::string saved = w.save();

    for (const char *how : {"straight on", "from a save"}) {
        SCOPED_TRACE(how);
        if (how[0] == 'f') {
            ASSERT_EQ(w.restore(saved), "");
        }
        EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", fleet}, {"position", Vec2{92, 60}}}), "");
        for (int i = 0; i < 900 && !all(0); ++i) match.steps(1);
        ASSERT_TRUE(all(0));
        match.steps(150);
        for (size_t i = 0; i < army.size(); ++i) {
            ASSERT_TRUE(MatchApi::valid_ref(w, group[i])) << i;
            EXPECT_EQ(w.match_state.stance[army[i]], i < 10 ? Stance::HOLD_GROUND : Stance::AGGRESSIVE) << i;
            EXPECT_GT(w.x[army[i]], 87.0f) << i;
            for (size_t j = 0; j < i; ++j) {
                const double bodies = w.combat_tables.side[w.type[army[i]]] + w.combat_tables.side[w.type[army[j]]];
                EXPECT_GE(w.position(army[i]).distance_to(w.position(army[j])), 0.9 * bodies) << i << " stands in " << j;
            }
        }
        EXPECT_EQ(w.health[army[2]], 20);
    }
}

// Too wide for a landing place each, they begin in a heap, and turn only in arcs.
TEST(Sea, riders_and_tanks_spread_out_ashore) {
    for (const char *kind : {"horseman", "medium_tank"}) {
        SmallMatch match = strait();
        World &w = match.w;
        const int32_t ship = match.unit(0, "transport_galley", {48, 60});
        std::vector<int32_t> army;
        Value::List refs;
        for (int i = 0; i < 4; ++i) {
            army.push_back(match.unit(0, kind, {10.0f + 4.0f * float(i), 56}));
            refs.push_back(match.ref(army.back()));
        }
        EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", refs}, {"ship", match.ref(ship)}}), "");
        for (int i = 0; i < 600 && w.sea.carried(ship) < 4; ++i) match.steps(1);
        ASSERT_EQ(w.sea.carried(ship), 4);
        EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{92, 60}}}), "");
        match.steps(600);
        ASSERT_EQ(w.sea.carried(ship), 0);
        for (const int32_t i : army) EXPECT_LT(w.position(i).distance_to(w.movement.destination[i]), 1.5f) << kind << ' ' << i;
    }
}

// However near its other side is to the ship.
TEST(Sea, nobody_lands_behind_a_wall) {
    for (const bool shallows : {false, true}) {
        SCOPED_TRACE(shallows);
        const Value sea = Value::List{5, 20, 0, 43, 63}, edge = Value::List{4, 42, 0, 43, 63};
        SmallMatch match({{"flat", 64}, {"cells", shallows ? Value::List{sea, edge} : Value::List{sea}}});
        World &w = match.w;
        for (int32_t row = 0; row < 64; ++row) match.building(1, "wall", 44, row);
        const int32_t ship = match.unit(0, "transport_galley", {42, 60}), soldier = match.unit(0, "axeman", {38, 60});
        EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(ship)}}), "");
        for (int i = 0; i < 100 && w.sea.carried(ship) < 1; ++i) match.steps(1);
        EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{100, 60}}}), shallows ? "" : "no_shore");
        for (int i = 0; i < 400 && w.sea.carried(ship) > 0; ++i) match.steps(1);
        EXPECT_EQ(w.sea.carried(ship), !shallows);
        if (shallows) {
            EXPECT_LT(w.x[soldier], 88.0f);
        }
    }
}

TEST(Sea, the_drowned_leave_their_places_to_others) {
    SmallMatch match = strait();
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {44, 60}), soldier = match.unit(0, "axeman", {36, 60});
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(ship)}}), "");
    for (int i = 0; i < 300 && w.sea.carried(ship) < 1; ++i) match.steps(1);
    MatchStats stats;
    stats.reset(w.player_count, w.content());
    for (int i = 0; i < MatchStats::SAMPLE_STEPS; ++i) match.steps(1), stats.consume(*w.snapshot());
    EXPECT_EQ(stats.seats[0].samples[MatchStats::SOLDIERS].back(), 2) << "who is aboard belongs to the army";
    w.hurt(ship, 1e9);
    match.steps(1);
    EXPECT_EQ(w.free_slots.size(), 2u);
    EXPECT_EQ(w.fault(), "");
}

TEST(Orders, nobody_stays_where_he_is_without_a_word) {
    SmallMatch match = strait();
    const int32_t soldier = match.unit(0, "axeman", {20, 60});
    for (const Vec2 to : {Vec2{100, 60}, Vec2{30, 60}}) {
        EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", match.refs({soldier})}, {"position", to}}), "");
        match.steps(1);
        EXPECT_EQ(match.count(EventKind::REFUSED), to.x > 40 ? 1 : 0);
    }
    const int32_t ward = match.unit(0, "axeman", {100, 60});
    match.order(0, {{"type", "guard"}, {"units", match.refs({soldier})}, {"target", SmallMatch::target("unit", match.ref(ward))}});
    match.steps(1);
    EXPECT_EQ(match.count(EventKind::REFUSED), 1);
}

// Each kind of unit is judged by its own way of moving, and who can't get there goes as near as he can.
TEST(Orders, a_mixed_group_goes_where_it_is_sent) {
    struct Case {
        const char *name;
        Vec2 to;
        float near;  // for those on foot
    };
    for (const Case &c : {Case{"open land", {26, 90}, 18}, Case{"a house", {31, 31}, 16}, Case{"a wood", {17, 61}, 18}, Case{"the sea", {60, 100}, 32},
                          Case{"the other shore", {110, 60}, 80}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{5, 20, 0, 43, 63}, Value::List{3, 6, 28, 11, 33}}}});
        match.building(1, "house", 14, 14);
        match.building(0, "airfield", 2, 56);
        std::vector<int32_t> walkers;
        Value::List group;
        for (int i = 0; i < 10; ++i) {
            walkers.push_back(match.unit(0, i < 4 ? "medium_tank" : "axeman", {6.0f + 5.0f * float(i % 5), 6.0f + 5.0f * float(i / 5)}));
            group.push_back(match.ref(walkers.back()));
        }
        const int32_t plane = match.unit(0, "fighter", {20, 20}), ship = match.unit(0, "galleon", {60, 20});
        group.push_back(match.ref(plane));
        group.push_back(match.ref(ship));
        EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", group}, {"position", c.to}}), "");
        float nearest = 1000;
        for (int i = 0; i < 600; ++i) match.steps(1), nearest = std::min(nearest, match.w.position(plane).distance_to(c.to));
        EXPECT_LT(nearest, 2.0f) << "the plane";
        for (const int32_t walker : walkers) EXPECT_LT(match.w.position(walker).distance_to(c.to), c.near) << walker;
        EXPECT_LT(std::fabs(match.w.z[ship] - c.to.z), 10.0f) << "the ship lies off the place";
    }
}

// Each finds a place of its own at the shore where all of them wait, also beside those that stay there.
TEST(Sea, several_transports_load_at_one_shore) {
    SmallMatch match = strait();
    World &w = match.w;
    for (int32_t i = 0; i < 5; ++i) match.unit(0, "galleon", {41, 49.0f + 6.0f * float(i)});
    std::vector<int32_t> ships;
    for (int32_t i = 0; i < 3; ++i) ships.push_back(match.unit(0, "transport_galley", {60, 50.0f + 10.0f * float(i)}));
    for (int32_t i = 0; i < 3; ++i) {
        Value::List party;
        for (int32_t k = 0; k < 8; ++k)
            party.push_back(match.ref(match.unit(0, k < 2 ? "battering_ram" : "axeman", {8.0f + 4.0f * float(k), 56.0f + 4.0f * float(i)})));
        EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", party}, {"ship", match.ref(ships[size_t(i)])}}), "");
    }
    match.steps(1200);
    for (const int32_t ship : ships) EXPECT_EQ(w.sea.carried(ship), 8);
}

// The river is so narrow that a ship in it reaches both banks.
TEST(Sea, a_fleet_lands_everybody_on_the_bank_that_was_meant) {
    for (const int32_t width : {2, 4}) {
        SCOPED_TRACE(width);
        SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 30, 0, 29 + width, 63}}}});
        World &w = match.w;
        const float middle = 60.0f + float(width);
        std::vector<int32_t> army;
        Value::List fleet;
        for (int32_t i = 0; i < 3; ++i) {
            const float z = 20.0f + 14.0f * float(i);
            const int32_t ship = match.unit(0, "transport_galley", {middle, z});
            fleet.push_back(match.ref(ship));
            Value::List party;
            for (int32_t k = 0; k < 6; ++k) {
                army.push_back(match.unit(0, "axeman", {50.0f + float(k), z}));
                party.push_back(match.ref(army.back()));
            }
            EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", party}, {"ship", match.ref(ship)}}), "");
        }
        match.steps(300);
        EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", fleet}, {"position", Vec2{2.0f * middle - 59.0f, 90}}}), "");
        match.steps(600);
        for (const int32_t man : army) EXPECT_GT(w.x[man], middle) << man;
    }
}

// One who was left behind neither calls the ship back nor runs after it.
TEST(Sea, a_pond_behind_the_beach_is_no_place_to_land) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{5, 20, 0, 43, 63}, Value::List{5, 47, 28, 49, 31}}}});
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {44, 60}), soldier = match.unit(0, "axeman", {36, 60});
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(ship)}}), "");
    for (int i = 0; i < 300 && w.sea.carried(ship) < 1; ++i) match.steps(1);
    ASSERT_EQ(w.sea.carried(ship), 1);
    EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{101, 60}}}), "");
    for (int i = 0; i < 900 && w.sea.carried(ship) > 0; ++i) match.steps(1);
    EXPECT_TRUE(w.alive[soldier]);
    EXPECT_GT(w.x[soldier], 88) << "on the far shore";
}

TEST(Sea, a_ship_that_was_sent_away_stays_away) {
    for (const char *order : {"move", "guard"}) {
        SCOPED_TRACE(order);
        SmallMatch match = strait();
        World &w = match.w;
        const int32_t ship = match.unit(0, "transport_galley", {44, 20}), late = match.unit(0, "axeman", {6, 120});
        const int32_t ward = match.unit(0, "war_galley", {80, 20});
        EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({late})}, {"ship", match.ref(ship)}}), "");
        match.steps(3);
        const Value sent = match.refs({ship}), target = SmallMatch::target("unit", match.ref(ward));
        EXPECT_EQ(match.order(0, {{"type", order}, {"units", sent}, {"position", Vec2{80, 26}}, {"target", target}}), "");
        match.steps(500);
        EXPECT_LT(w.position(ship).distance_to({80, 20}), 12.0f);
        EXPECT_EQ(w.sea.carried(ship), 0);
        EXPECT_TRUE(w.alive[late]);
    }
}

// It takes everybody in first, and puts them ashore first.
TEST(Sea, a_queued_order_waits_until_the_ship_has_loaded_or_landed) {
    SmallMatch match = strait();
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {44, 60}), near = match.unit(0, "axeman", {36, 60});
    const int32_t far = match.unit(0, "gatherer", {6, 60});
    const auto send = [&](const char *order, Vec2 to, bool queue) {
        return match.order(0, {{"type", order}, {"units", match.refs({ship})}, {"position", to}, {"queue", queue}});
    };
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({near, far})}, {"ship", match.ref(ship)}}), "");
    match.steps(60);
    ASSERT_EQ(w.sea.carried(ship), 1);
    EXPECT_EQ(send("move", {66, 20}, true), "");
    match.steps(500);
    EXPECT_EQ(w.sea.carried(ship), 2);
    EXPECT_LT(w.position(ship).distance_to({66, 20}), 3.0f);

    EXPECT_EQ(send("unload", {92, 60}, false), "");
    EXPECT_EQ(send("move", {66, 20}, true), "");
    match.steps(500);
    EXPECT_GT(std::min(w.x[near], w.x[far]), 80.0f);
    EXPECT_LT(w.position(ship).distance_to({66, 20}), 3.0f);
}

// Whatever it does, it leaves that, comes to the shore and waits there.
TEST(Sea, a_ship_that_is_called_stays_until_all_are_aboard) {
    for (const char *order : {"move", "two moves", "patrol", "guard"}) {
        SCOPED_TRACE(order);
        SmallMatch match = strait();
        World &w = match.w;
        const int32_t ship = match.unit(0, "transport_galley", {41, 20}), ward = match.unit(0, "war_galley", {80, 110});
        const int32_t near = match.unit(0, "axeman", {36, 60}), far = match.unit(0, "axeman", {2, 60});
        const std::string type = order == std::string_view("two moves") ? "move" : order;
        const auto send = [&](Vec2 to, bool queue) {
            return match.order(0, {{"type", type}, {"units", match.refs({ship})}, {"position", to}, {"queue", queue},
                                   {"target", SmallMatch::target("unit", match.ref(ward))}});
        };
        EXPECT_EQ(send({41, 110}, false), "");
        if (type != order) {
            EXPECT_EQ(send({80, 110}, true), "");
        }
        for (int i = 0; i < 300 && w.z[ship] < 59; ++i) match.steps(1);  // it passes the very place
        EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({near, far})}, {"ship", match.ref(ship)}}), "");
        for (int i = 0; i < 200 && w.sea.carried(ship) < 2; ++i) match.steps(1);
        EXPECT_EQ(w.sea.carried(ship), 2);
        EXPECT_LT(w.position(ship).distance_to({41, 60}), 15.0f);
    }
}

TEST(Sea, what_is_queued_behind_boarding_is_done_ashore) {
    SmallMatch match = strait();
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {44, 60}), soldier = match.unit(0, "axeman", {36, 60});
    const Vec2 first{110, 40}, then{110, 80};
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(ship)}}), "");
    match.steps(1);
    for (const Vec2 to : {first, then}) {
        const Value::Dict asked{{"type", "move"}, {"units", match.refs({soldier})}, {"position", to}, {"queue", true}};
        EXPECT_EQ(w.order(0, OrderReach::within_reach(w, Command::parse(asked))).reason, "");
    }
    for (int i = 0; i < 200 && w.sea.carried(ship) == 0; ++i) match.steps(1);
    match.steps(50);
    EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{92, 60}}}), "");
    float nearest = 1000;
    for (int i = 0; i < 700; ++i) match.steps(1), nearest = std::min(nearest, w.position(soldier).distance_to(first));
    EXPECT_LT(nearest, 2.0f);
    EXPECT_LT(w.position(soldier).distance_to(then), 2.0f);
}

TEST(Sea, a_ship_that_is_queued_takes_those_whom_the_first_has_no_room_for) {
    for (const int between : {0, 1, 25}) {  // steps between the two orders: in the last case some are aboard
        SCOPED_TRACE(between);
        SmallMatch match = strait();
        World &w = match.w;
        const int32_t first = match.unit(0, "transport_galley", {44, 60}), second = match.unit(0, "transport_galley", {44, 80});
        const int32_t room = w.sea.capacity[w.type[first]];
        std::vector<int32_t> soldiers;
        for (int i = 0; i < room + 3; ++i) soldiers.push_back(match.unit(0, "axeman", {36.0f - 3.0f * float(i / 4), 62.0f + 3.0f * float(i % 4)}));
        const auto load = [&](int32_t ship) {
            Value::List ashore;
            for (const int32_t soldier : soldiers)
                if (w.alive[soldier]) ashore.push_back(match.ref(soldier));
            return match.order(0, {{"type", "load"}, {"units", ashore}, {"ship", match.ref(ship)}, {"queue", ship == second}});
        };
        EXPECT_EQ(load(first), "");
        match.steps(between);
        EXPECT_EQ(w.sea.carried(first) > 0, between > 1);
        EXPECT_EQ(load(second), "");
        match.steps(300);
        EXPECT_EQ(w.sea.carried(first), room);
        EXPECT_EQ(w.sea.carried(second), 3);
    }
}

TEST(Sea, an_empty_ship_of_a_fleet_that_lands_goes_on_waiting_for_its_men) {
    SmallMatch match = strait();
    World &w = match.w;
    const int32_t full = match.unit(0, "transport_galley", {44, 100}), empty = match.unit(0, "transport_galley", {44, 40});
    const int32_t first = match.unit(0, "axeman", {36, 100}), late = match.unit(0, "axeman", {10, 40});
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({first})}, {"ship", match.ref(full)}}), "");
    for (int i = 0; i < 200 && w.sea.carried(full) == 0; ++i) match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({late})}, {"ship", match.ref(empty)}}), "");
    match.steps(3);
    EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({full, empty})}, {"position", Vec2{120, 100}}}), "");
    match.steps(400);
    EXPECT_EQ(w.sea.carried(full), 0);
    EXPECT_EQ(w.sea.carried(empty), 1);
}

TEST(Sea, nobody_pushes_a_ship_ashore) {
    SmallMatch match(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{5, 30, 0, 30, 63}}}});  // a narrow river
    const int32_t soldier = match.unit(0, "axeman", {59.95f, 40}), ship = match.unit(0, "transport_galley", {61.95f, 40});
    match.w.facing[ship] = float(DetMath::PI / 2.0);  // across it, its bow at the soldier
    match.unit(0, "heavy_tank", {20, 20});            // with the like of it about, everybody looks farther
    match.w.grid.rebuild(match.w.alive, match.w.x, match.w.z);
    match.w.movement.crowded_out(match.w, soldier);
    EXPECT_TRUE(match.w.topology.sails(match.w, match.w.cell_at(match.w.position(ship))));
}

TEST(Sea, no_hull_on_the_beach_keeps_a_soldier_from_his_enemy) {
    const Value sea = Value::List{5, 20, 0, 43, 63}, rocks = Value::List{6, 0, 20, 18, 44};  // the beach is 2 m wide
    SmallMatch match({{"flat", 64}, {"cells", Value::List{sea, rocks}}});
    World &w = match.w;
    for (const float z : {58.0f, 62.0f}) {
        const int32_t ship = match.unit(1, "galleon", {40.5f, z});
        w.facing[ship] = float(DetMath::PI / 2.0);
        w.match_state.stance[ship] = Stance::NO_ATTACK;
    }
    const int32_t soldier = match.unit(0, "horseman", {39, 50}), enemy = match.unit(1, "axeman", {39, 70});
    w.match_state.stance[enemy] = Stance::NO_ATTACK;
    const float whole = w.health[enemy];
    EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", match.refs({soldier})}, {"target", match.target("unit", match.ref(enemy))}}), "");
    match.steps(150);
    EXPECT_LT(w.health[enemy], whole);
}

// Called back on its way to the far shore, a ship keeps its army aboard.
TEST(Sea, a_ship_that_takes_more_people_in_lands_nobody_at_home) {
    SmallMatch match = strait();
    World &w = match.w;
    const int32_t ship = match.unit(0, "transport_galley", {44, 60});
    const int32_t first = match.unit(0, "axeman", {36, 60}), second = match.unit(0, "axeman", {36, 100});
    const auto load = [&](int32_t unit) {
        return match.order(0, {{"type", "load"}, {"units", match.refs({unit})}, {"ship", match.ref(ship)}});
    };
    EXPECT_EQ(load(first), "");
    for (int i = 0; i < 300 && w.sea.carried(ship) < 1; ++i) match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "unload"}, {"units", match.refs({ship})}, {"position", Vec2{92, 60}}}), "");
    match.steps(20);
    EXPECT_EQ(load(second), "");
    for (int i = 0; i < 600 && w.sea.carried(ship) < 2; ++i) match.steps(1);
    match.steps(100);
    EXPECT_EQ(w.sea.carried(ship), 2);
}

TEST(Sea, boats_fish_and_deliver) {
    SmallMatch match = strait();
    World &w = match.w;
    dock(match, 16, 24);
    const int32_t boat = match.unit(0, "fishing_boat", {50, 50});
    EXPECT_EQ(match.order(0, {{"type", "patrol"}, {"units", match.refs({boat})}, {"position", Vec2{50, 56}}}), "");
    match.steps(5);
    EXPECT_EQ(match.order(0, {{"type", "gather"}, {"units", match.refs({boat})}, {"site", 0}}), "") << "ends his patrol";
    match.set_stock(0, 0);
    match.steps(2);
    EXPECT_EQ(w.match_state.task[boat], Task::GATHER);
    EXPECT_EQ(w.match_state.task_target[boat], 0);
    EXPECT_EQ(w.match_state.citizens_per_resource[FOOD], 1);
    bool comes_home = false;
    for (int i = 0; i < 4000 && w.match_state.resources[FOOD] < 60; ++i) {
        match.steps(1);
        comes_home |= w.match_state.task[boat] == Task::CARRY_BACK && w.match_state.carried_amount[boat] > 19.9f;
    }
    EXPECT_TRUE(comes_home);
    EXPECT_NEAR(w.match_state.resources[FOOD], 60, 0.01) << "every fish of the site";
    EXPECT_EQ(w.match_state.site_amount[0], 0);
    match.steps(2);
    EXPECT_EQ(w.match_state.task[boat], Task::IDLE);
    EXPECT_EQ(w.match_state.citizens_per_resource[FOOD], 0);
}

TEST(Sea, new_ships_lie_free_beside_the_dock_and_where_they_are_called_to) {
    SmallMatch match = strait();
    World &w = match.w;
    w.match_state.age.assign(2, 3);
    match.set_stock(0, 9000);
    match.building(0, "town_centre", 4, 4);
    const int32_t harbour = dock(match, 16, 24);
    match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(harbour)}, {"id", "transport_raft"}, {"count", 3}}), "");
    match.steps(1500);
    ASSERT_EQ(w.alive_count(), 3);
    for (int32_t i = 0; i < 3; ++i) {
        EXPECT_GE(Reach::footprint_distance(w, i, harbour), 2.5) << i;
        for (int32_t j = 0; j < i; ++j) EXPECT_GE(w.position(i).distance_to(w.position(j)), 5.0f) << i << " and " << j;
    }

    const Vec2 called{66, 80};
    EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", SmallMatch::building_ref(harbour)}, {"position", called}}), "");
    EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(harbour)}, {"id", "transport_raft"}, {"count", 5}}), "");
    match.steps(2500);
    ASSERT_EQ(w.alive_count(), 8);
    for (int32_t i = 3; i < 8; ++i) {
        EXPECT_LT(w.position(i).distance_to(called), 12.0f) << i;
        for (int32_t j = 3; j < i; ++j) EXPECT_GE(w.position(i).distance_to(w.position(j)), 4.0f) << i << " and " << j;
    }
}

TEST(Sea, boats_fish_where_their_dock_sends_them) {
    SmallMatch match = strait();
    match.w.match_state.age.assign(2, 3);
    match.set_stock(0, 9000);
    match.building(0, "town_centre", 4, 4);
    const int32_t harbour = dock(match, 16, 24);
    match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", SmallMatch::building_ref(harbour)}, {"site", 0}}), "");
    EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(harbour)}, {"id", "reed_boat"}, {"count", 1}}), "");
    for (int i = 0; i < 3000 && match.w.match_state.site_amount[0] > 0; ++i) match.steps(1);
    EXPECT_EQ(match.w.match_state.site_amount[0], 0);
}

TEST(Sea, a_boat_sent_to_its_fish_again_keeps_the_catch) {
    SmallMatch match = strait();
    dock(match, 16, 24);
    const int32_t boat = match.unit(0, "fishing_boat", {50, 50});
    match.set_stock(0, 0);
    for (int i = 0; i < 4000 && match.w.match_state.resources[FOOD] < 20; ++i) {
        if (i % 50 == 0) match.order(0, {{"type", "gather"}, {"units", match.refs({boat})}, {"site", 0}});
        match.steps(1);
    }
    EXPECT_GE(match.w.match_state.resources[FOOD], 20) << "an impatient player's boat never came home";
}

// Orders, questions in the middle of a step, finished buildings and new weapons know him as well as the last count does.
TEST(Sea, who_is_aboard_belongs_to_his_side) {
    SmallMatch match = strait();
    World &w = match.w;
    w.match_state.age.assign(2, 2);
    match.set_stock(0, 5000);
    const int32_t barracks = match.building(0, "barracks", 4, 4);
    const int32_t ship = match.unit(0, "transport_galley", {44, 60}), soldier = match.unit(0, "clubman", {36, 60});
    EXPECT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({soldier})}, {"ship", match.ref(ship)}}), "");
    for (int i = 0; i < 300 && w.sea.carried(ship) < 1; ++i) match.steps(1);
    ASSERT_EQ(w.sea.carried(ship), 1);
    match.steps(1);
    const int32_t all = w.economy.population_cost[w.type[ship]] + 1;
    EXPECT_EQ(w.match_state.population[0], all);
    w.begin_step();
    do {
        EXPECT_EQ(BuildingPopulation::actual_population(w, 0), all) << "phase " << w.phase;
        EXPECT_EQ(w.match_state.population[0], all) << "phase " << w.phase;
    } while (!w.run_slice(50));
    w.economy.recount(w);
    EXPECT_EQ(w.match_state.population[0], all);

    EXPECT_EQ(match.order(0, {{"type", "rearm"}, {"building", SmallMatch::building_ref(barracks)}, {"id", "melee"}}), "");
    for (int i = 0; i < 2000 && match.count(EventKind::REARMED) == 0; ++i) match.steps(1);
    EXPECT_EQ(w.sea.snapshot().cargo.at(0).kinds, std::vector<int32_t>{w.content().units().index_of("axeman")});
}

TEST(Sea, swords_are_not_sent_against_ships) {
    SmallMatch match = strait();
    const int32_t ship = match.unit(1, "transport_galley", {44, 60});
    const int32_t sword = match.unit(0, "axeman", {36, 60}), bow = match.unit(0, "archer", {34, 60});
    const auto attack = [&](std::initializer_list<int32_t> units) {
        return match.order(0, {{"type", "attack"}, {"units", match.refs(units)}, {"target", match.target("unit", match.ref(ship))}});
    };
    EXPECT_EQ(attack({sword}), "cannot_harm");
    EXPECT_EQ(attack({sword, bow}), "");
}

// Each finds a place from which it reaches the town, 14 m inland; none waits behind another.
TEST(Sea, a_whole_fleet_bombards_what_stands_inland) {
    SmallMatch match = strait();
    const int32_t town = match.building(1, "town_centre", 8, 24);
    Value::List fleet;
    for (int i = 0; i < 6; ++i) fleet.push_back(match.ref(match.unit(0, "galleon", {70, 30.0f + 8.0f * float(i)})));
    EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", fleet}, {"target", match.target("building", SmallMatch::building_ref(town))}}), "");
    int32_t most = 0;
    for (int i = 0; i < 600; ++i) {
        match.steps(1);
        int32_t firing = 0;
        for (int32_t ship = 0; ship < 6; ++ship) firing += match.w.animation[ship] == Anim::ATTACK;
        most = std::max(most, firing);
    }
    EXPECT_EQ(most, 6);
    EXPECT_FALSE(match.w.building_state.alive[town]);
}

TEST(Sea, submarines_are_found_from_near) {
    SmallMatch match = strait();
    World &w = match.w;
    w.fog.reveal_all = true;
    const int32_t hunter = match.unit(1, "destroyer", {60, 40}), submarine = match.unit(0, "submarine", {60, 90});
    match.w.combat_state.set_stance(w, std::vector<int32_t>{hunter, submarine}, "no_attack");
    match.steps(12);
    EXPECT_EQ(w.match_state.visible_to[submarine] >> 1 & 1, 0) << "50 m away";
    w.sea.fired(w, submarine);
    match.steps(1);
    EXPECT_EQ(w.match_state.visible_to[submarine] >> 1 & 1, 1) << "it has just fired";
    match.steps(40);
    EXPECT_EQ(w.match_state.visible_to[submarine] >> 1 & 1, 0);
    w.z[hunter] = 80;
    match.steps(1);
    EXPECT_EQ(w.match_state.visible_to[submarine] >> 1 & 1, 1) << "10 m away";
}

TEST(Sky, planes_come_home_and_fly_again) {
    SmallMatch match;
    World &w = match.w;
    const int32_t field = match.building(0, "airfield", 10, 10);
    const int32_t plane = match.unit(0, "fighter", {24, 24});
    const auto fly = [&] {
        return match.order(0, {{"type", "move"}, {"units", match.refs({plane})}, {"position", Vec2{110, 110}}});
    };
    EXPECT_EQ(fly(), "");
    match.steps(20);
    EXPECT_GT(w.position(plane).distance_to({24, 24}), 5.0f);
    for (int i = 0; i < 900 && !w.sky.landed(w, plane); ++i) match.steps(1);
    ASSERT_TRUE(w.sky.landed(w, plane));
    EXPECT_LE(w.position(plane).distance_to(w.building_state.position[field]), w.building_state.radius[field]);
    EXPECT_EQ(fly(), "rearming");
    match.steps(101);
    EXPECT_EQ(fly(), "");
    match.steps(20);
    EXPECT_FALSE(w.sky.grounded[plane]);

    // Without a field it falls apart.
    w.hurt(building_target(field), 1e9);
    for (int i = 0; i < 1600 && w.alive[plane]; ++i) match.steps(1);
    EXPECT_FALSE(w.alive[plane]);
    EXPECT_EQ(w.animation[plane], Anim::DIE) << "and then it does nothing more";
}

TEST(Sky, fuel_ends_every_sortie) {
    SmallMatch match;
    World &w = match.w;
    match.building(0, "airfield", 10, 10);
    const int32_t plane = match.unit(0, "fighter", {24, 24});
    const double sortie = w.sky.sortie[w.type[plane]];
    int steps = 0;
    for (; steps < 3000 && !w.sky.returning[plane]; ++steps) {  // always on its way to somewhere
        if (steps % 20 == 0)
            match.order(0, {{"type", "move"}, {"units", match.refs({plane})}, {"position", Vec2{steps % 40 ? 30.0f : 110.0f, 60}}});
        match.steps(1);
    }
    EXPECT_NEAR(steps, sortie / DT, 1.5);
}

TEST(Sky, an_order_on_the_way_home_waits_until_the_plane_is_ready) {
    SmallMatch match;
    World &w = match.w;
    match.building(0, "airfield", 10, 10);
    const int32_t plane = match.unit(0, "fighter", {100, 100}), tank = match.unit(0, "medium_tank", {60, 20});
    const auto fly = [&](std::initializer_list<int32_t> units, Vec2 to) {
        return match.order(0, {{"type", "move"}, {"units", match.refs(units)}, {"position", to}});
    };
    match.steps(5);
    ASSERT_TRUE(w.sky.returns(plane));
    EXPECT_EQ(fly({plane}, {20, 110}), "");
    EXPECT_EQ(fly({plane}, {110, 20}), "") << "the last one counts";
    bool landed = false;
    float nearest = 1000;
    for (int i = 0; i < 600; ++i) {
        match.steps(1);
        landed |= w.sky.landed(w, plane);
        if (landed) nearest = std::min(nearest, w.position(plane).distance_to({110, 20}));
        EXPECT_GT(w.position(plane).distance_to({20, 110}), 30.0f);
    }
    EXPECT_TRUE(landed);
    EXPECT_LT(nearest, 2.0f);

    EXPECT_EQ(fly({plane}, {40, 20}), "");
    for (int i = 0; i < 300 && !w.sky.landed(w, plane); ++i) match.steps(1);
    ASSERT_TRUE(w.sky.landed(w, plane));
    EXPECT_EQ(fly({plane}, {110, 110}), "rearming");
    EXPECT_EQ(fly({plane, tank}, {110, 110}), "") << "nobody waits for it";
    match.steps(50);
    EXPECT_GT(w.x[tank], 62.0f);
}

TEST(Sky, bombers_patrol_over_their_airfield) {
    SmallMatch match;
    World &w = match.w;
    const int32_t field = match.building(0, "airfield", 10, 10);
    const Vec2 home = w.building_state.position[field], far{100, 24};
    const int32_t plane = match.unit(0, "bomber", home);
    EXPECT_EQ(match.order(0, {{"type", "patrol"}, {"units", match.refs({plane})}, {"position", far}}), "");
    int rounds = 0;
    bool out = false;
    for (int i = 0; i < 3000; ++i) {
        match.steps(1);
        if (!out && w.position(plane).distance_to(far) < 2.0f) out = true, ++rounds;
        if (w.position(plane).distance_to(home) < 3.0f) out = false;
    }
    EXPECT_GE(rounds, 8);
}
