#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/command.h"
#include "sim/types.h"

// Scouts that uncover the map by themselves.
class Explore {
public:
    std::string_view reason(const World &w, const Command &command) const;
    void start(World &w, int32_t player, std::span<const int32_t> units);
    void stop(int32_t slot);
    void tick(World &w);
    std::vector<int32_t> slots() const;  // rising
};
