/*
 * Finds a substitute when a point can't be entered or reached. Both questions use one search in
 * square rings round the point: `nearest_open` asks it for a cell whose mask lets the seat in,
 * `nearest_reachable` for one that a unit can come to from where it stands. The search leaves out
 * the point's own cell, so callers test that one first if it may serve.
 */
#include <algorithm>

#include "sim/movement/movement.h"
#include "sim/world.h"

// The cell nearest to the point that is wanted, in rings round it; never the point's own. -1 when there is none.
template <class Wanted> static int32_t nearest_cell(const World &w, Vec2 point, Wanted wanted) {
    for (int32_t ring = 1; ring < w.width; ++ring) {
        int32_t nearest = -1;
        float least = 0.0f;
        for (int32_t dz = -ring; dz <= ring; ++dz) {
            // Ring 2 takes five cells in its first and last rows but only dx -2 and 2 in the three
            // between, 16 in all.
            const int32_t stride = dz == -ring || dz == ring ? 1 : 2 * ring;  // between the ring's ends nothing counts
            for (int32_t dx = -ring; dx <= ring; dx += stride) {
                const Vec2 there = point + Vec2{float(dx), float(dz)} * CELL_SIZE;
                if (!w.on_map(there)) continue;
                const int32_t cell = w.cell_at(there);
                if (!wanted(cell)) continue;
                const float distance = w.centre(cell).distance_squared_to(point);
                // Of equally near cells the lowest number wins, whatever the order of the visits.
                if (nearest >= 0 && (distance > least || (distance == least && cell >= nearest))) continue;
                nearest = cell;
                least = distance;
            }
        }
        // The first ring with a wanted cell decides. Distances are compared only within it.
        if (nearest >= 0) return nearest;
    }
    return -1;
}

int32_t Movement::nearest_open(const World &w, Vec2 point, int32_t player) const {
    return nearest_open(w, point, player, w.topology.domain);
}

int32_t Movement::nearest_open(const World &w, Vec2 point, int32_t player, Domain domain) const {
    const int32_t *mask = w.topology.mask_of(w, domain);
    // When nothing is found, -1 becomes cell 0. The answer is still an index on the map, but that
    // cell needn't be open.
    return std::max(0, nearest_cell(w, point, [&](int32_t cell) { return Topology::lets_in(mask[cell], player); }));
}

int32_t Movement::open_cell(const World &w, Vec2 point, int32_t player) const {
    const int32_t cell = w.cell_at(point);
    return w.topology.is_open(w, cell, player) ? cell : nearest_open(w, point, player);
}

SinglePaths::Start SinglePaths::start_of(const World &w, int32_t slot) const {
    const Domain domain = w.domain_of(slot);
    if (domain == AIR) return {};
    // Seat -1 counts only cells open to everybody, so who owns a gate makes no difference on
    // water.
    const int32_t player = domain == WATER ? -1 : w.owner[slot];
    return {&regions_for(w, w.topology.mask_of(w, domain), domain, player), w.cell_at(w.movement.foothold(w, slot))};
}

bool SinglePaths::reaches(const World &w, int32_t slot, int32_t cell) const { return start_of(w, slot).reaches(cell); }

Vec2 SinglePaths::nearest_reachable(const World &w, std::span<const Ref> units, Vec2 point) const {
    const auto lives = [&](Ref unit) { return MatchApi::valid_ref(w, unit); };
    // One living unit that can come to the point is enough to keep it unchanged.
    for (const Ref unit : units)
        if (lives(unit) && w.on_map(point) && reaches(w, unit.slot, w.cell_at(point))) return point;
    const auto first_one = std::find_if(units.begin(), units.end(), lives);
    if (first_one == units.end()) return point;
    // Nobody reaches the point, so the first living unit speaks for the whole group.
    const Start start = start_of(w, first_one->slot);  // once: whoever is shut in has the whole map searched
    const int32_t nearest = nearest_cell(w, point, [&](int32_t cell) { return start.reaches(cell); });
    return nearest < 0 ? point : w.centre(nearest);
}
