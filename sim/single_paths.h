#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "sim/types.h"

// Routes of single units: shortest ways over the grid, at most 24 searches a step.
class SinglePaths {
public:
    std::vector<uint8_t> routed, queued;
    std::vector<int32_t> requested;  // the cell asked for, -1 none
    std::vector<int32_t> status;     // 0 pending or none, 1 found, -1 unreachable

    void setup(World &w);
    void unit(World &w, int32_t slot);
    void begin(World &w);
    bool advance(World &w);  // one search; true when none is left for this step
    void route(World &w, int32_t slot, int32_t cell, UnitOrder mode);
    void cancel(World &w, int32_t slot);
    int32_t probe(World &w, int32_t slot, int32_t cell);  // 0 pending, 1 a way, -1 none
    void changed(std::span<const int32_t> cells);

    MEMBERS(routed, queued, requested, status)
};
