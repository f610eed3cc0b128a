#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "sim/command.h"
#include "sim/types.h"

// One price list for the whole match: every side's trade moves it.
class Market {
public:
    struct Prices {  // for the interface and the rivals
        std::vector<double> buy, sell;  // gold for a lot, per resource
        int64_t trades = 0;
    };
    Prices snapshot(const World &w) const;
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
};
