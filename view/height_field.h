#pragma once
#include <algorithm>
#include <memory>

#include "engine/gfx/texture.h"
#include "engine/gfx/vec3.h"
#include "mapgen/map_data.h"

// How high the drawn ground is. Everything that stands on it asks here: mesh, units, marks and the pointer agree to the
// last triangle.
//
// The ground is a skin over the cells' centres: square (x, z) lies between the corners (x, z) and (x + 1, z + 1), where
// corner k stands at 2k - 1 metres. Squares are split from (x, z) to (x + 1, z + 1). Along the map's edges half a cell
// goes on level.
namespace Height {
Vec3 vertex(const MapData &map, int32_t x, int32_t z);  // 0 to width + 1
int32_t quad_at(const MapData &map, double metres);     // along one axis: 0 to width
double height_at(const MapData &map, Vec2 at);
inline Vec3 on_ground(const MapData &map, Vec2 at) { return ::on_ground(at, height_at(map, at)); }
// The water where there is some, else the ground.
inline double surface_at(const MapData &map, Vec2 at) {
    const double ground = height_at(map, at);
    return map.water_surface_known() ? std::max(ground, double(map.water_surface_metres(map.cell_at(at)))) : ground;
}

// One real a cell, for shaders that place things on the ground. Kept for the last map that was asked for.
std::shared_ptr<Texture> texture(const MapData &map);
}  // namespace Height
