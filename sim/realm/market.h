#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "sim/orders/command.h"
#include "sim/types.h"

// One price list for the whole match: every side's trade moves it, and with time it drifts back to where it began.
class Market {
public:
    struct Rules {
        double lot, start, step, minimum, maximum, fee, drift_per_minute;
        std::string building;
    };
    struct Prices {  // for the interface and the rivals; 0 for gold
        double lot = 0.0;
        std::vector<float> price, buy, sell;
        int64_t trades = 0;
    };

    static Rules rules(const World &w);
    double price(const World &w, int32_t resource) const;
    double buy_cost(const World &w, int32_t resource) const;  // gold for a lot
    double sell_gain(const World &w, int32_t resource) const;
    static bool has_market(const World &w, int32_t player);
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    Prices snapshot(const World &w) const;
    std::string fault(const World &w) const;

    MEMBERS(prices, since, trades)

private:
    std::vector<float> prices;   // per resource, as its last trade left it; empty before the first
    std::vector<int32_t> since;  // step of that trade
    int64_t trades = 0;
};

// "not_enough_wood"
std::string_view not_enough(int32_t resource);
