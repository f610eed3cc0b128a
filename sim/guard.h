#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "sim/command.h"
#include "sim/types.h"

// Units that stay with a friend and strike what threatens it.
class Guard {
public:
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void start(World &w, int32_t player, std::span<const int32_t> units, int32_t ward);
    void stop(int32_t slot);
    void tick(World &w);
    std::vector<std::pair<int32_t, int32_t>> links(const World &w) const;  // guard and ward
};
