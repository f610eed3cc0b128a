#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/value.h"
#include "mapgen/map_data.h"
#include "sim/types.h"

// Finds room for the towns of a measuring run: one ring of walls a side, and places inside it. Everything is searched in
// a fixed order, so the same map always carries the same towns.
class TownLayout {
public:
    static constexpr int32_t GATES[] = {5, 8};  // cells from the left end and from the right end of the upper wall
    static constexpr int32_t GATE_CELLS = 3;

    struct Ring {
        GridPoint first, size;
        bool found() const { return size.x > 0; }
        GridPoint end() const { return {first.x + size.x, first.z + size.z}; }
    };

    explicit TownLayout(const World &w);

    // A ring of 156 cells in the home's quarter of the map, the nearest with enough ground inside.
    Ring ring(int32_t player, Vec2 home);
    int32_t find(const Ring &ring, GridPoint size) const;  // the first free place inside the walls, or -1
    void reserve(int32_t cell, GridPoint size);
    bool free(GridPoint at, GridPoint size) const;
    // The free cell nearest to a place where a unit of the side can stand, or -1. It is taken from then on.
    int32_t take_unit_cell(const World &w, Vec2 wanted, int32_t player);

    Value::Dict searches;  // per side, what the search for its ring has seen

private:
    int32_t width;
    std::vector<uint8_t> buildable;
    std::vector<uint8_t> unit_cells;
};
