#pragma once
#include <cstddef>
#include <cstdint>
#include <vector>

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
    void reserve(size_t cells);
    int64_t looked_at = 0;  // cells that the searches went on from

private:
    struct Place {
        int32_t cell;
        int16_t x, z;
    };
    void trace(int32_t width, int32_t start, int32_t goal);

    std::vector<int32_t> moves;   // per cell, from the start, above `base`; what earlier searches left lies higher
    int32_t base = 0;
    std::vector<Place> now, next; // to go on from, for the length being tried and for two moves more
    std::vector<int32_t> path;
};
