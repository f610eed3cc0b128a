/*
 * Gives map generators their common tests for water, soft steps, distances to a segment and walks
 * over nearby cells. Cells are 2 units wide, so cell x has its centre at 2x + 1.
 */
#pragma once
#include <algorithm>
#include <cstdint>

#include "engine/core/numbers.h"
#include "engine/core/vec2.h"
#include "mapgen/map_data.h"

// What every generator measures with.

inline bool is_water(uint8_t terrain) { return terrain == MapData::SHALLOW || terrain == MapData::DEEP; }
inline bool is_water(const MapData &map, int32_t cell) { return is_water(map.terrain[size_t(cell)]); }

inline double smoothstep(double from, double to, double value) {
    // The two bounds must differ. A quarter of the way between them gives 0.0625 * 2.5 = 0.15625.
    const double t = clamped((value - from) / (to - from), 0.0, 1.0);
    return t * t * (3.0 - 2.0 * t);
}

inline double segment_distance(Vec2 p, Vec2 a, Vec2 b) {
    const Vec2 along = b - a;
    const float squared = along.length_squared();
    // A segment without length would divide by zero below.
    if (squared == 0.0f) return p.distance_to(a);
    return p.distance_to(a + along * clamped((p - a).dot(along) / squared, 0.0, 1.0));
}

// Calls `visit(cell, centre)` for the square of cells round a point, row by row.
template <class F> void cells_near(int32_t width, Vec2 p, double radius, F &&visit) {
    // Around 10 with a radius of 3, cells 3 to 6 are visited. Corner cells can lie beyond the
    // radius, so a caller who wants a circle must test the centre.
    const auto first = [&](double at) { return std::max(0, int32_t((at - radius) / 2.0)); };
    const auto last = [&](double at) { return std::min(width - 1, int32_t((at + radius) / 2.0)); };
    const int32_t x0 = first(p.x), x1 = last(p.x), z1 = last(p.z);
    for (int32_t z = first(p.z); z <= z1; ++z)
        for (int32_t x = x0; x <= x1; ++x) visit(z * width + x, Vec2{float(2 * x + 1), float(2 * z + 1)});
}
