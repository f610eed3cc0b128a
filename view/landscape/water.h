#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"
#include "mapgen/geometry.h"

// The skin of the water. It reaches one cell onto the land and never lies below the ground there: where it ends is drawn
// by the shore's picture.
namespace Water {
inline constexpr double SKIN_M = 0.12;  // above the ground under it

// Maps that don't know how high their water stands get a thin skin over its bed.
inline double surface_offset(const MapData &map) { return map.water_surface_known() ? 0.0 : SKIN_M; }
double level(const MapData &map, int32_t cell);                        // of a wet cell
std::optional<double> shore_level(const MapData &map, int32_t cell);   // of a dry one beside water: the highest there

// In squares of 128 m; none where all is dry.
std::vector<std::shared_ptr<Mesh>> meshes(const MapData &map);
const std::shared_ptr<Texture> &ripples();
}  // namespace Water
