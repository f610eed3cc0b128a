#include "sim/movement/movement.h"
#include "sim/world.h"

int32_t Movement::nearest_open(const World &w, Vec2 point, int32_t player) const {
    return nearest_open(w, point, player, w.topology.domain);
}

int32_t Movement::nearest_open(const World &w, Vec2 point, int32_t player, Domain domain) const {
    const int32_t *mask = w.topology.mask_of(w, domain);
    for (int32_t ring = 1; ring < w.width; ++ring) {
        int32_t nearest = -1;
        float least = 0.0f;
        for (int32_t dz = -ring; dz <= ring; ++dz) {
            const int32_t stride = dz == -ring || dz == ring ? 1 : 2 * ring;  // between the ring's ends nothing counts
            for (int32_t dx = -ring; dx <= ring; dx += stride) {
                const Vec2 there = point + Vec2{float(dx), float(dz)} * CELL_SIZE;
                if (!w.on_map(there)) continue;
                const int32_t cell = w.cell_at(there);
                if (!Topology::lets_in(mask[cell], player)) continue;
                const float distance = w.centre(cell).distance_squared_to(point);
                if (nearest >= 0 && (distance > least || (distance == least && cell >= nearest))) continue;
                nearest = cell;
                least = distance;
            }
        }
        if (nearest >= 0) return nearest;
    }
    return 0;
}
