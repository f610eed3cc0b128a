#pragma once
#include <array>

#include "engine/gfx/vec3.h"
#include "mapgen/map_data.h"

// Where rivers and coasts run on to beyond the map: on each of its sides in the direction that they have there.
class EdgeWays {
public:
    static constexpr double REACH_M = 64;  // so far out

    explicit EdgeWays(const MapData &map);
    Vec2 edge_at(Vec2 place) const;  // which place of the edge runs on to one outside; as in fog.glsl
    enum Side : size_t { NORTH, WEST, SOUTH, EAST };
    Vec3 way(Side side, Vec3 from) const;  // to its end, from a place of that side

    // How far east or south it leads for each metre out: in the middle of a side, and more for each metre from there.
    std::array<float, 4> lean{}, widening{};

private:
    float half;
    float on_edge(float along, float across, size_t side) const;
};
