#pragma once
#include <vector>

#include "engine/gfx/box.h"
#include "engine/gfx/material.h"

// Beyond the map, land and sea go on as in a mirror for a while and fade away, so that nobody sees the world end.
namespace MapEdgeSkirt {
inline constexpr double FADE_M = 56;

// How a piece of the land is seen again outside: none for one that lies far from all edges.
std::vector<Transform> mirrors(double size_m, const Box &piece);
// The same material for what a mirror has turned over.
std::shared_ptr<Material> mirrored(const Material &material);
}  // namespace MapEdgeSkirt
