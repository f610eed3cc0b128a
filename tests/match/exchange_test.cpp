#include <limits>

#include "sim/realm/market.h"
#include "sim/realm/trade.h"
#include "small_match.h"

namespace {
Value::Dict trade(int64_t resource, bool buy) { return {{"type", "trade"}, {"resource", resource}, {"buy", buy}}; }
}  // namespace

TEST(Market, prices_move_with_trades_and_drift_back) {
    SmallMatch match;
    match.building(0, "market", 20, 20);
    match.set_stock(0, 1000);
    World &w = match.w;
    EXPECT_EQ(w.market.buy_cost(w, STONE), 130);
    EXPECT_EQ(w.market.sell_gain(w, STONE), 70);
    EXPECT_EQ(match.order(0, trade(STONE, true)), "");
    match.steps(1);
    EXPECT_EQ(w.match_state.resources[STONE], 1100);
    EXPECT_EQ(w.match_state.resources[GOLD], 870);
    EXPECT_NEAR(w.market.price(w, STONE), 103, 0.01);
    EXPECT_EQ(w.market.buy_cost(w, STONE), 134);
    EXPECT_EQ(w.market.sell_gain(w, STONE), 72);
    EXPECT_EQ(w.market.price(w, WOOD), 100);
    w.step_index += 300;
    EXPECT_NEAR(w.market.price(w, STONE), 102, 0.01);
    w.step_index += 3000;
    EXPECT_EQ(w.market.price(w, STONE), 100);
}

TEST(Market, refuses_for_the_proper_reason) {
    SmallMatch match;
    match.set_stock(0, 1000);
    EXPECT_EQ(match.order(0, trade(WOOD, true)), "need_market");
    match.building(1, "market", 20, 20);
    EXPECT_EQ(match.order(0, trade(WOOD, true)), "need_market") << "somebody else's";
    match.building(0, "market", 30, 20);
    EXPECT_EQ(match.order(0, trade(GOLD, true)), "invalid_command");
    EXPECT_EQ(match.order(0, {{"type", "trade"}, {"resource", 1.0}, {"buy", true}}), "invalid_command");
    match.set_stock(0, WOOD, 99.9996);
    EXPECT_EQ(match.order(0, trade(WOOD, false)), "") << "short by a rounding error";
    match.set_stock(0, WOOD, 99.9);
    EXPECT_EQ(match.order(0, trade(WOOD, false)), "not_enough_wood");
    match.set_stock(0, GOLD, 129);
    EXPECT_EQ(match.order(0, trade(WOOD, true)), "not_enough_gold");
}

TEST(Tribute, gives_what_it_says_and_nothing_else) {
    SmallMatch match;
    match.set_stock(0, 500);
    const float before = match.w.match_state.resources[RESOURCES + GOLD];
    const auto give = [&](Value amount) {
        return match.order(0, {{"type", "tribute"}, {"to", 1}, {"resource", int64_t(GOLD)}, {"amount", std::move(amount)}});
    };
    const std::string digest = match.w.state_hash();
    for (const double amount : {std::nan(""), std::numeric_limits<double>::infinity(), -5.0, 0.0, 100001.0})
        EXPECT_EQ(give(amount), "invalid_command") << amount;
    EXPECT_EQ(give("all"), "invalid_command");
    EXPECT_EQ(give(499.9), match.w.content().source["economy"]["tribute_fee"].number() > 0 ? "not_enough_gold" : "");
    EXPECT_EQ(match.order(0, {{"type", "tribute"}, {"to", 0}, {"resource", 3}, {"amount", 5}}), "invalid_command");
    match.w.api.pending.clear();
    EXPECT_EQ(match.w.state_hash(), digest) << "refusals change nothing";

    EXPECT_EQ(give(100), "");
    match.steps(1);
    EXPECT_EQ(match.w.match_state.resources[RESOURCES + GOLD], before + 100);
    EXPECT_EQ(match.w.match_state.resources[GOLD], 380) << "the fee is a fifth";
    match.w.match_state.out[1] = 1;
    EXPECT_EQ(give(5), "already_out");
}

TEST(Trade, carts_earn_by_distance) {
    SmallMatch match({{"flat", 128}});
    const int32_t home = match.building(0, "market", 20, 20), far = match.building(0, "market", 70, 20);
    const int32_t cart = match.unit(0, "trade_cart", {50, 42});
    EXPECT_EQ(Trade::gold_between(match.w, home, far), 26) << "100 m";
    const Value target = match.target("building", match.building_ref(far));
    EXPECT_EQ(match.order(0, {{"type", "trade_route"}, {"units", match.refs({cart})}, {"target", target}}), "");
    match.set_stock(0, 0);
    int trips = 0;
    for (int i = 0; i < 2400 && trips == 0; ++i) {
        match.steps(1);
        trips += match.count(EventKind::TRADE_INCOME);
    }
    EXPECT_EQ(trips, 1);
    EXPECT_EQ(match.w.match_state.resources[GOLD], 26);
    EXPECT_EQ(match.w.trade.links(match.w).size(), 1u);
    // The road ends with one of its markets.
    match.w.hurt(building_target(far), 1e9);
    match.steps(1);
    EXPECT_EQ(match.count(EventKind::TRADE_ROUTE_LOST), 1);
    EXPECT_TRUE(match.w.trade.links(match.w).empty());
}

TEST(Trade, only_markets_on_the_same_shore_count) {
    SmallMatch match({{"flat", 128}, {"cells", Value::List{Value::List{5, 60, 0, 70, 127}}}});
    const int32_t home = match.building(0, "market", 20, 20), far = match.building(0, "market", 40, 70);
    const int32_t overseas = match.building(0, "market", 72, 70);
    const int32_t cart = match.unit(0, "trade_cart", {116, 146});
    const auto trade_with = [&](int32_t market) {
        return match.order(0, {{"type", "trade_route"}, {"units", match.refs({cart})}, {"target", match.target("building", match.building_ref(market))}});
    };
    EXPECT_EQ(trade_with(overseas), "unreachable");
    EXPECT_EQ(trade_with(home), "");
    match.steps(1);
    const int32_t young = match.unit(0, "trade_cart", {43, 50});
    EXPECT_TRUE(match.w.trade.born(match.w, home, young));
    const std::vector<Trade::Link> links = match.w.trade.links(match.w);
    ASSERT_EQ(links.size(), 2u);
    EXPECT_EQ(links[0].home, far) << "the market overseas is nearer";
    EXPECT_EQ(links[1].far, far) << "the market overseas would pay more";
}

TEST(Guard, keeps_station_and_strikes_what_comes_near) {
    SmallMatch match;
    const int32_t ward = match.unit(0, "gatherer", {60, 60});
    const int32_t guard = match.unit(0, "axeman", {40, 60}), other = match.unit(0, "axeman", {44, 60});
    const Value target = match.target("unit", match.ref(ward));
    EXPECT_EQ(match.order(0, {{"type", "guard"}, {"units", match.refs({guard, other})}, {"target", target}}), "");
    match.steps(100);
    for (const int32_t unit : {guard, other})
        EXPECT_LT(match.w.position(unit).distance_to(match.w.position(ward)), 6.0f) << "stands behind his ward";
    EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", match.refs({ward})}, {"position", Vec2{90, 90}}}), "");
    match.steps(250);
    EXPECT_LT(match.w.position(guard).distance_to(match.w.position(ward)), 8.0f) << "follows him";

    const Vec2 near = match.w.position(ward) + Vec2{7, 0};
    const int32_t enemy = match.unit(1, "gatherer", near);
    for (int i = 0; i < 200 && match.w.alive[enemy]; ++i) match.steps(1);
    EXPECT_FALSE(match.w.alive[enemy]);
    EXPECT_EQ(match.order(0, {{"type", "stop"}, {"units", match.refs({guard})}}), "");
    match.steps(1);
    EXPECT_EQ(match.w.guard.links(match.w).size(), 1u) << "any other order ends it";
}

TEST(Guard, stands_on_the_side_of_his_ward) {
    for (const char *behind : {"the open", "a river", "a wall"}) {
        SCOPED_TRACE(behind);
        const bool river = behind == std::string_view("a river"), wall = behind == std::string_view("a wall");
        SmallMatch match({{"flat", 64}, {"cells", river ? Value::List{Value::List{5, 0, 30, 63, 30}} : Value::List{}}});
        World &w = match.w;
        for (int32_t column = 0; wall && column < 60; ++column) match.building(0, "wall", column, 30);
        const int32_t ward = match.unit(0, "swordsman", {60, 63});
        w.facing[ward] = 0;
        std::vector<int32_t> guards;
        Value::List group;
        for (const float x : {90.0f, 94.0f, 98.0f}) {
            guards.push_back(match.unit(0, "knight", {x, 80}));
            group.push_back(match.ref(guards.back()));
        }
        EXPECT_EQ(match.order(0, {{"type", "guard"}, {"units", group}, {"target", match.target("unit", match.ref(ward))}}), "");
        match.steps(300);
        for (const int32_t guard : guards) {
            EXPECT_EQ(w.z[guard] > 62.0f, river || wall);
            EXPECT_LT(w.position(guard).distance_to(w.position(ward)), 6.0f);
            for (const int32_t other : guards) EXPECT_TRUE(other == guard || w.position(other).distance_to(w.position(guard)) > 1.5f);
        }
        EXPECT_LT(w.position(ward).distance_to({60, 63}), 0.5f) << "nobody pushes him away";
    }
}
