#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "engine/core/members.h"
#include "sim/types.h"

// From the forest cell that was clicked to one that can be felled: the nearest at the edge of the same wood.
//
// A wood keeps its label while it is cut down, also when that cuts it in two.
class ForestEdge {
public:
    static constexpr double SEARCH_METRES = 16.0;

    int32_t source(const World &w, int32_t player, int32_t clicked) const;  // -1: none can be reached
    int32_t label(const World &w, int32_t cell) const;                      // the lowest cell of its wood, -1 no forest
    static bool open_neighbour(const World &w, int32_t player, int32_t cell);
    // Calls visit(cell, squared distance in cells) for each cell near another one, row by row.
    template <class F> static void near(int32_t width, int32_t cell, double metres, F &&visit) {
        const int32_t reach = int32_t(std::ceil(metres / CELL_SIZE)), column = cell % width, row = cell / width;
        const double limit = metres * metres / (CELL_SIZE * CELL_SIZE);
        for (int32_t z = std::max(0, row - reach); z <= std::min(width - 1, row + reach); ++z) {
            for (int32_t x = std::max(0, column - reach); x <= std::min(width - 1, column + reach); ++x) {
                const int32_t distance = (x - column) * (x - column) + (z - row) * (z - row);
                if (double(distance) <= limit) visit(z * width + x, distance);
            }
        }
    }

    MEMBERS(labels)

private:
    mutable Memo<std::vector<int32_t>> labels;
};
