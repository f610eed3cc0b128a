#include "ai/town/trading.h"

#include <algorithm>

#include "ai/economy.h"
#include "sim/buildings/building_population.h"

static constexpr int64_t EVERY_STEPS = 50;
static constexpr double KEEP = 400.0, PILE = 2500.0, GOLD_THIN = 1500.0, GOLD_GONE = 100.0, KEEP_FOR_GOLD = 1000.0;
static constexpr float BUY_MAX = 190.0f, SELL_MIN = 45.0f;

void Trading::decide(RivalEconomy &host, const RivalView &view, const Value &) {
    const Market::Prices &market = view.market;
    if (view.step < next_step || !host.first("market", true) || market.buy.size() < RESOURCES ||
        market.sell.size() < RESOURCES)
        return;
    const bool homeless = host.controller.founding.lacks_wood;
    const int32_t shortage = homeless ? int32_t(WOOD) : host.shortage();
    const double gold = view.resources[GOLD];
    const Price next_age = BuildingPopulation::price_of(host.advance_row_for_next_age()["cost"]);
    // What the next age costs isn't traded away: it would be bought back at twice the price. Under attack it may be, for arms.
    const bool keeps = host.advance_open && !host.controller.under_attack(host);
    const auto kept = [&](int32_t each, double least) {
        return homeless ? 0.0 : std::max(least, keeps ? double(next_age[size_t(each)]) : 0);
    };

    Command trade;
    trade.type = Action::TRADE;
    int32_t good = -1;
    const bool buys = shortage >= 0 && shortage != GOLD && market.buy[size_t(shortage)] <= BUY_MAX &&
                      gold - market.buy[size_t(shortage)] >= kept(GOLD, KEEP);
    if (buys) good = shortage;
    else if (shortage == GOLD || gold < std::max(GOLD_THIN, kept(GOLD, KEEP) + double(BUY_MAX))) {
        const double keep = shortage == GOLD ? KEEP : gold < GOLD_GONE ? KEEP_FOR_GOLD : PILE;
        double most = market.lot;
        for (const int32_t each : {FOOD, WOOD, STONE, IRON}) {
            const double stock = view.resources[size_t(each)], spare = stock - kept(each, keep);
            const double useless = stock - keep - next_age[size_t(each)];
            const float least = useless >= KEEP_FOR_GOLD ? 0 : SELL_MIN;  // a heap that only grows goes at any price
            if (each == shortage || market.sell[size_t(each)] < least || spare < most) continue;
            most = spare;
            good = each;
        }
    }
    if (good < 0) return;

    // Trade is on no menu, so it doesn't go through `send`.
    trade.resource = int64_t(good);
    trade.buy = buys;
    if (!host.transport.value->order(host.player, trade).ok()) return;
    next_step = view.step + EVERY_STEPS;
    host.budget[size_t(good)] += buys ? market.lot : -market.lot;
    host.budget[GOLD] += buys ? -double(market.buy[size_t(good)]) : double(market.sell[size_t(good)]);
}
