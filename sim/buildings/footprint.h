#pragma once
#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/value.h"
#include "mapgen/map_data.h"

// The columns and rows of cells that a building takes, from its row of the table.
inline GridPoint cells_of(const Value &building) {
    const Value &cells = building["cells"];
    return {int32_t(cells.at(0).number(1)), int32_t(cells.at(1).number(1))};
}

// The cells of a rectangle, row by row, on a map so many cells wide.
inline std::vector<int32_t> footprint_at(int32_t corner, GridPoint size, int32_t width) {
    std::vector<int32_t> cells;
    cells.reserve(size_t(size.x * size.z));
    for (int32_t dz = 0; dz < size.z; ++dz)
        for (int32_t dx = 0; dx < size.x; ++dx) cells.push_back(corner + dz * width + dx);
    return cells;
}

// The rectangle round some cells; both corners belong to it.
struct CellBox {
    GridPoint low, high;
    GridPoint size() const { return {high.x - low.x + 1, high.z - low.z + 1}; }
};
inline CellBox box_of(std::span<const int32_t> cells, int32_t width) {
    CellBox box{{width, width}, {0, 0}};
    for (const int32_t cell : cells) {
        const GridPoint at{cell % width, cell / width};
        box.low = {std::min(box.low.x, at.x), std::min(box.low.z, at.z)};
        box.high = {std::max(box.high.x, at.x), std::max(box.high.z, at.z)};
    }
    return box;
}
