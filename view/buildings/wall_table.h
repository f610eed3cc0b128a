#pragma once
#include <set>
#include <string>
#include <utility>

#include "engine/gfx/vec3.h"
#include "mapgen/map_data.h"

// Walls are put together cell by cell: a post in the middle, and half a span towards every neighbour. Which neighbours
// there are is a number of four bits: +x, +z, -x, -z.
namespace WallTable {
inline constexpr GridPoint SIDES[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

using Cells = std::set<std::pair<int32_t, int32_t>>;
inline int neighbours(GridPoint cell, const Cells &occupied) {
    int found = 0;
    for (int side = 0; side < 4; ++side)
        if (occupied.count({cell.x + SIDES[side].x, cell.z + SIDES[side].z})) found |= 1 << side;
    return found;
}

// Turns a span, which runs along +x, towards a side.
inline double turn_to(int side) { return std::atan2(-double(SIDES[side].z), double(SIDES[side].x)); }
}  // namespace WallTable
