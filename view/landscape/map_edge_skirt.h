#pragma once
#include <memory>

#include "engine/gfx/batch.h"
#include "mapgen/map_data.h"

// Land and sea go on beyond the map for a while and fade away, so that nobody sees the world end.
namespace MapEdgeSkirt {
inline constexpr double EXTENT_M = 64, FADE_M = 56;

std::shared_ptr<Mesh> ground(const MapData &map);
std::shared_ptr<Mesh> sea(const MapData &map);  // null when no water touches the edge
// The same material, fading outside the map.
std::shared_ptr<Material> faded(const Material &material);
}  // namespace MapEdgeSkirt
