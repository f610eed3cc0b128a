#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "sim/command.h"
#include "sim/types.h"

// Trade carts that run between two markets and earn gold by distance.
class Trade {
public:
    struct Link {
        int32_t cart = -1;
        int32_t from = -1, to = -1;  // markets
    };
    std::vector<Link> links(const World &w) const;
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void start(World &w, int32_t player, std::span<const int32_t> units, int32_t market);
    void stop(int32_t slot);
    void tick(World &w);
    bool born(World &w, int32_t building, int32_t unit);
};
