/*
 * Tells whether the straight way between two points crosses only cells that are open to a player.
 * It walks the grid from border to border and stops at the first closed cell; in the air it
 * matters only that the end lies on the map.
 */
#include <cmath>
#include <limits>

#include "sim/movement.h"
#include "sim/world.h"

bool Movement::line_open(const World &w, Vec2 a, Vec2 b, int32_t player) const {
    w.count(Work::CROSSING_CHECKS);
    if (w.topology.domain == AIR) return w.on_map(b);
    if (!w.on_map(b)) return false;
    const int32_t *mask = w.topology.movement_mask(w);
    const int32_t width = w.width, count = w.cell_count();
    int64_t looked = 1;
    const auto open = [&](int32_t cell) {
        ++looked;
        return cell >= 0 && cell < count && (mask[cell] == -2 || (player >= 0 && mask[cell] == player));
    };

    // The cells that the way crosses, one after the other. The first isn't asked: who stands on a closed cell may
    // still walk out of it.
    constexpr double NEVER = std::numeric_limits<double>::infinity();
    int32_t cx = int32_t(a.x / CELL_SIZE), cz = int32_t(a.z / CELL_SIZE);
    const int32_t tx = int32_t(b.x / CELL_SIZE), tz = int32_t(b.z / CELL_SIZE);
    // The end is asked first, so it counts even when both points lie in one cell.
    bool free = open(tz * width + tx);
    const Vec2 delta = b - a;
    const int32_t sx = (delta.x > 0.0f) - (delta.x < 0.0f), sz = (delta.z > 0.0f) - (delta.z < 0.0f);
    const double dx = sx ? std::fabs(CELL_SIZE / delta.x) : NEVER, dz = sz ? std::fabs(CELL_SIZE / delta.z) : NEVER;
    // Measured as a share of the way: with 3 m to the border and delta.x 12, nx is 0.25.
    double nx = sx ? ((cx + (sx > 0)) * CELL_SIZE - a.x) / delta.x : NEVER;
    double nz = sz ? ((cz + (sz > 0)) * CELL_SIZE - a.z) / delta.z : NEVER;
    while (free && (cx != tx || cz != tz)) {
        // An axis that has arrived takes no more steps, so rounding can't carry the walk past the
        // end.
        if (cx == tx) nx = NEVER;
        if (cz == tz) nz = NEVER;
        if (std::fabs(nx - nz) < 0.000001) {
            // Through a corner, both cells beside it must be open, too.
            if (!open(cz * width + cx + sx) || !open((cz + sz) * width + cx)) free = false;
            cx += sx;
            cz += sz;
            nx += dx;
            nz += dz;
        } else if (nx < nz) {
            cx += sx;
            nx += dx;
        } else {
            cz += sz;
            nz += dz;
        }
        free = free && open(cz * width + cx);
    }
    w.count(Work::MASK_CELLS, looked - 1);
    return free;
}
