#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "sim/command.h"
#include "sim/types.h"

// One price list for the whole match: every side's trade moves it.
class Market {
public:
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
};
