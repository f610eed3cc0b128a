#pragma once
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

#include "sim/ways/topology.h"

// Which cells hang together over side neighbours, for one seat. So a way to where nobody can go costs one comparison
// and not a flood of the whole region.
class Regions {
public:
    void label(const int32_t *mask, int32_t width, int32_t player);
    bool gated(int32_t player) const { return player >= 0 && player < 32 && (gates >> player & 1) != 0; }
    // Whether the goal is open and a unit in `start`, which may leave a closed cell, can come to it.
    bool joined(int32_t start, int32_t goal) const;
    int32_t revision = -1;  // of the blocking that the labels show

private:
    int32_t region(int32_t cell) const { return labels[size_t(cell)] < 0 ? -1 : roots[size_t(labels[size_t(cell)])]; }

    int32_t width = 0;
    uint32_t gates = 0;           // seats that own a gate somewhere
    std::vector<int32_t> labels;  // per cell, -1 closed
    std::vector<int32_t> roots;   // per label the region's first one
};

// Shortest ways over the cells of a movement mask, from side neighbour to side neighbour.
class RouteSearch {
public:
    // All cells from start to goal. Both must lie in one region (see `joined`), or nothing comes back after a flood.
    const std::vector<int32_t> &find(const int32_t *mask, int32_t width, int32_t player, int32_t start, int32_t goal);
    // The first cell that serves, by the moves that it takes to come there; -1 when none of the nearest `most` does.
    template <class Serves>
    int32_t nearest(const int32_t *mask, int32_t width, int32_t player, int32_t start, size_t most, Serves &&serves) {
        begin(width, start);
        for (size_t next_one = 0; next_one < now.size() && next_one < most; ++next_one) {
            const Place at = now[next_one];
            if (serves(at.cell)) return at.cell;
            for (const auto &[x, z] : {std::pair(1, 0), std::pair(0, 1), std::pair(-1, 0), std::pair(0, -1)}) {
                const int32_t cell = at.cell + z * width + x, moved = moves[size_t(at.cell)] + 1;
                if (at.x + x < 0 || at.x + x >= width || at.z + z < 0 || at.z + z >= width || moves[size_t(cell)] <= moved) continue;
                if (!Topology::lets_in(mask[cell], player)) continue;
                moves[size_t(cell)] = moved;
                now.push_back({cell, int16_t(at.x + x), int16_t(at.z + z)});
            }
        }
        return -1;
    }
    // Goes everywhere in so many moves; `came_to` then tells where that is, until the next search.
    void flood(const int32_t *mask, int32_t width, int32_t player, int32_t start, int32_t farthest) {
        nearest(mask, width, player, start, size_t(2 * farthest * (farthest + 1) + 1), [](int32_t) { return false; });
    }
    bool came_to(int32_t cell, int32_t farthest) const { return moves[size_t(cell)] <= base + farthest; }
    void reserve(size_t cells);
    int64_t looked_at = 0;  // cells that the searches went on from

private:
    struct Place {
        int32_t cell;
        int16_t x, z;
    };
    void begin(int32_t width, int32_t start);
    void trace(int32_t width, int32_t start, int32_t goal);

    std::vector<int32_t> moves;   // per cell: `base` and the moves from the start; higher numbers are left over from earlier searches
    int32_t base = 0;
    std::vector<Place> now, next; // to go on from, for the length being tried and for two moves more
    std::vector<int32_t> path;
};
