#pragma once
#include <cmath>

#include "mapgen/map_data.h"

// Walls are put together cell by cell: a post in the middle, and half a span towards every neighbour. Which neighbours
// there are is a number of four bits: +x, +z, -x, -z.
namespace WallTable {
inline constexpr GridPoint SIDES[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

// `is_wall` is asked for each cell around.
template <class IsWall> int neighbours(GridPoint cell, const IsWall &is_wall) {
    int found = 0;
    for (int side = 0; side < 4; ++side)
        if (is_wall(GridPoint{cell.x + SIDES[side].x, cell.z + SIDES[side].z})) found |= 1 << side;
    return found;
}

// Turns a span, which runs along +x, towards a side.
inline double turn_to(int side) { return std::atan2(-double(SIDES[side].z), double(SIDES[side].x)); }
}  // namespace WallTable
