#include "view/landscape/edge_ways.h"

#include <algorithm>
#include <cmath>

#include "mapgen/geometry.h"

// The straight line through all directions of a side's shores, by least squares: whoever goes out along it sees the water
// beside him change as little as possible.
EdgeWays::EdgeWays(const MapData &map) : half(float(map.size_m) / 2) {
    constexpr int32_t AROUND = 5;  // cells: a disc, so that no direction weighs more than another
    constexpr double STRAIGHT = 300, MOST = 0.9;  // without shores all runs straight out; at the corners two sides don't cross
    const int32_t last = map.width - 1;
    for (const size_t side : {NORTH, WEST, SOUTH, EAST}) {
        double weight = STRAIGHT, first = 0, second = STRAIGHT, wanted = 0, wanted_first = 0;
        for (int32_t i = AROUND; i <= last - AROUND; ++i) {
            double along = 0, out = 0;  // how the water grows
            for (int32_t k = -AROUND; k <= AROUND; ++k)
                for (int32_t d = -AROUND; d <= AROUND; ++d) {
                    if (k * k + d * d > AROUND * AROUND) continue;
                    const int32_t in = AROUND - d, across = side < SOUTH ? in : last - in;
                    if (is_water(map, map.cell(side % 2 ? GridPoint{across, i + k} : GridPoint{i + k, across}))) along += k, out += d;
                }
            const double at = (2.0 * i + 1) / double(half) - 1, counts = along * along;
            weight += counts, first += counts * at, second += counts * at * at;
            wanted -= along * out, wanted_first -= along * out * at;
        }
        const double whole = weight * second - first * first, middle = (wanted * second - wanted_first * first) / whole;
        const double end = std::max((wanted_first * weight - wanted * first) / whole, -0.5 * double(half) / REACH_M);
        const double share = std::min(1.0, MOST / (std::abs(middle) + std::abs(end) + 1e-9));
        lean[side] = float(middle * share), widening[side] = float(end * share / double(half));
    }
}

float EdgeWays::on_edge(float along, float across, size_t side) const {
    const float past = std::max(std::abs(across) - half, 0.0f);
    if (across > 0) side += SOUTH;
    return half + std::clamp((along - lean[side] * past) / (1 + widening[side] * past), -half, half);
}

Vec2 EdgeWays::edge_at(Vec2 place) const {
    const Vec2 from = place - Vec2{half, half};
    return {on_edge(from.x, from.z, NORTH), on_edge(from.z, from.x, WEST)};
}

Vec3 EdgeWays::way(Side side, Vec3 from) const {
    const double out = side < SOUTH ? -REACH_M : REACH_M, along = (side % 2 ? from.z : from.x) - double(half);
    const double aside = REACH_M * (double(lean[side]) + double(widening[side]) * along);
    return side % 2 ? Vec3{out, 0, aside} : Vec3{aside, 0, out};
}
