/*
 * Holds each side's improvements in two flat tables, with the row widths needed to index them
 * stored alongside.
 */
#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "sim/command.h"
#include "sim/types.h"

// Points that a side buys for a unit kind.
class UnitImprovements {
public:
    // With unit_count 10, side 1, kind 3 and attribute 2 stand at (10 + 3) * 5 + 2 = 67. A changed
    // unit_count moves every later side's entries.
    std::vector<int32_t> points;   // (side * unit_count + kind) * 5 + attribute
    int32_t unit_count = 0;
    // With rearm_count 8, row 3 of side 1 stands at 11.
    std::vector<uint8_t> rearmed;  // side * rearm_count + row
    int32_t rearm_count = 0;

    void setup(World &w);
    double hp_for(const World &w, int32_t player, int32_t kind) const;
    double speed_for(const World &w, int32_t player, int32_t kind) const;
    double reach_for(const World &w, int32_t player, int32_t kind) const;
    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    CommandEntry plan(const World &w, int32_t player, std::string_view unit) const;
    void queue_done(World &w, int32_t building, int32_t type);

    MEMBERS(points, unit_count, rearmed, rearm_count)
};
