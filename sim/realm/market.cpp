#include "sim/realm/market.h"

#include <algorithm>
#include <cmath>

#include "sim/buildings/building_population.h"
#include "sim/world.h"

std::string_view not_enough(int32_t resource) {
    static constexpr std::string_view REASONS[RESOURCES] = {"not_enough_food", "not_enough_wood", "not_enough_stone",
                                                            "not_enough_gold", "not_enough_iron"};
    return REASONS[resource];
}

Market::Rules Market::rules(const World &w) {
    const Value &market = w.content().source["economy"]["market"];
    return {market["lot"].number(100),    market["start"].number(100),  market["step"].number(3),
            market["minimum"].number(20), market["maximum"].number(300), market["fee"].number(0.3),
            market["drift_per_minute"].number(2), market["building"].text("market")};
}

double Market::price(const World &w, int32_t resource) const {
    const Rules rule = rules(w);
    if (prices.empty()) return rule.start;
    const double stored = prices[resource];
    const double seconds = double(std::max<int64_t>(0, w.step_index - since[resource])) * DT;
    const double drift = rule.drift_per_minute * seconds / 60.0;
    if (std::fabs(rule.start - stored) <= drift) return rule.start;
    return stored < rule.start ? stored + drift : stored - drift;
}

double Market::buy_cost(const World &w, int32_t resource) const {
    return std::ceil(price(w, resource) * (1.0 + rules(w).fee));
}
double Market::sell_gain(const World &w, int32_t resource) const {
    return std::floor(price(w, resource) * (1.0 - rules(w).fee));
}

bool Market::has_market(const World &w, int32_t player) {
    const int32_t kind = w.content().buildings().index_of(rules(w).building);
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.type[i] == kind && kind >= 0 && b.owner[i] == player && b.working(i)) return true;
    return false;
}

std::string_view Market::reason(const World &w, int32_t player, const Command &command) const {
    if (!command.resource.right() || !command.buy.right()) return "invalid_command";
    if (*command.resource < 0 || *command.resource >= RESOURCES || *command.resource == GOLD) return "invalid_command";
    if (!has_market(w, player)) return "need_market";
    const int32_t resource = int32_t(*command.resource);
    const float *stock = &w.match_state.resources[player * RESOURCES];
    // A lot that is short by a rounding error is a lot.
    if (*command.buy) return double(stock[GOLD]) + 0.0005 < buy_cost(w, resource) ? "not_enough_gold" : "";
    return double(stock[resource]) + 0.0005 < rules(w).lot ? not_enough(resource) : "";
}

void Market::apply(World &w, int32_t player, const Command &command) {
    const Rules rule = rules(w);
    if (prices.empty()) {
        prices.assign(RESOURCES, float(rule.start));
        since.assign(RESOURCES, 0);
    }
    const int32_t resource = int32_t(*command.resource);
    const bool buys = *command.buy;
    const double gold = buys ? buy_cost(w, resource) : sell_gain(w, resource);
    Price money{}, goods{};
    money[GOLD] = float(gold);
    goods[size_t(resource)] = float(rule.lot);
    BuildingPopulation::transfer(w, player, buys ? money : goods, -1);
    BuildingPopulation::transfer(w, player, buys ? goods : money, +1);
    const double now = price(w, resource);
    prices[resource] = float(std::clamp(buys ? now + rule.step : now - rule.step, rule.minimum, rule.maximum));
    since[resource] = int32_t(w.step_index);
    ++trades;
    w.emit({.kind = EventKind::TRADE, .player = player, .amount = rule.lot, .gold = gold, .price = prices[resource],
            .resource = resource, .buy = buys});
}

Market::Prices Market::snapshot(const World &w) const {
    Prices shown;
    shown.lot = rules(w).lot;
    shown.trades = trades;
    for (int32_t r = 0; r < RESOURCES; ++r) {
        shown.price.push_back(r == GOLD ? 0.0f : float(price(w, r)));
        shown.buy.push_back(r == GOLD ? 0.0f : float(buy_cost(w, r)));
        shown.sell.push_back(r == GOLD ? 0.0f : float(sell_gain(w, r)));
    }
    return shown;
}

std::string Market::fault(const World &) const {
    if (prices.size() != since.size() || (!prices.empty() && prices.size() != RESOURCES)) return "prices of other goods";
    for (const float price : prices)
        if (!std::isfinite(price)) return "a price is no number";
    return "";
}
