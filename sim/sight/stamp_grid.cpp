/*
 * Gathers the tiles in sight round by round. After setup, begin opens a new epoch and hands back
 * the previous round's tiles; circle and fill_all then mark tiles through stamp, which lists each
 * tile once in touched. Discs are cached as index offsets, so a look is one loop of additions.
 */
#include "sim/sight/stamp_grid.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/check.h"

// Starting from a fresh object also drops cached discs, whose offsets hold only for the old
// stride. Published tiles with value 2 are stamped, so the first begin returns them as the earlier
// sight.
void StampGrid::setup(int32_t tiles, int32_t padding, const uint8_t *published) {
    *this = StampGrid();
    width = tiles;
    pad = padding;
    stride = tiles + 2 * padding;
    const size_t count = size_t(stride) * size_t(stride);
    stamps.assign(count, 0);
    source_epoch.assign(count, 0);
    source_reach.assign(count, 0);
    for (int32_t z = 0; z < width; ++z)
        for (int32_t x = 0; x < width; ++x)
            if (published[z * width + x] == 2) stamp((z + pad) * stride + x + pad);
}

const std::vector<int32_t> &StampGrid::begin() {
    ++epoch;
    std::swap(touched, before);  // both keep their room
    touched.clear();
    return before;
}

const std::vector<int32_t> &StampGrid::disc(int32_t reach) {
    if (size_t(reach) >= discs.size()) discs.resize(size_t(reach) + 1);
    std::vector<int32_t> &offsets = discs[reach];
    if (offsets.empty()) {
        const int32_t far = int32_t(std::sqrt(double(reach)));
        for (int32_t dz = -far; dz <= far; ++dz)
            for (int32_t dx = -far; dx <= far; ++dx)
                if (dx * dx + dz * dz <= reach) offsets.push_back(dz * stride + dx);
    }
    return offsets;
}

void StampGrid::circle(Vec2 position, double radius) {
    if (!position.is_finite()) return;
    const double x = std::floor(position.x / 4.0), z = std::floor(position.z / 4.0);
    if (!(x >= 0 && z >= 0 && x < width && z < width)) return;
    // Capping the radius at the margin's width keeps every offset inside the padded grid. A radius
    // of 10 gives reach 100 / 16 = 6, so offset (2, 1) with 5 counts and (2, 2) with 8 does not.
    const int32_t reach = reach_of(std::min(radius, 4.0 * pad));
    const int32_t source = (int32_t(z) + pad) * stride + int32_t(x) + pad;
    if (source_epoch[source] == epoch && source_reach[source] >= reach) return;  // somebody on this tile has looked as far already
    source_epoch[source] = epoch;
    source_reach[source] = reach;
    for (const int32_t offset : disc(reach)) stamp(source + offset);
}

void StampGrid::fill_all() {
    for (int32_t z = 0; z < width; ++z)
        for (int32_t x = 0; x < width; ++x) stamp((z + pad) * stride + x + pad);
}
