#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "sim/types.h"

// Where round a source or a building citizens can stand to work.
class WorkPoints {
public:
    void add_footprint(World &w, int32_t building, std::span<const int32_t> cells);
    void remove_footprint(int32_t building);
};
