#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

#include "sim/types.h"

// Calls visit(cell, squared distance in cells) for each cell near another one, row by row.
template <class F> void cells_near(int32_t width, int32_t cell, double metres, F &&visit) {
    const int32_t reach = int32_t(std::ceil(metres / CELL_SIZE)), column = cell % width, row = cell / width;
    const double limit = metres * metres / (CELL_SIZE * CELL_SIZE);
    for (int32_t z = std::max(0, row - reach); z <= std::min(width - 1, row + reach); ++z) {
        for (int32_t x = std::max(0, column - reach); x <= std::min(width - 1, column + reach); ++x) {
            const int32_t distance = (x - column) * (x - column) + (z - row) * (z - row);
            if (double(distance) <= limit) visit(z * width + x, distance);
        }
    }
}

// The nearest of them that is wanted, -1 none. Of equally near ones the first.
template <class F> int32_t nearest_near(int32_t width, int32_t cell, double metres, F &&wanted) {
    int32_t nearest = -1, least = INT32_MAX;
    cells_near(width, cell, metres, [&](int32_t other, int32_t distance) {
        if (distance < least && wanted(other)) nearest = other, least = distance;
    });
    return nearest;
}
