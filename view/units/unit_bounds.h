#pragma once
#include <span>
#include <string_view>

#include "engine/gfx/mesh.h"
#include "view/units/pose_fold.h"

// Boxes that hold a unit in every pose, with its shadow and the way of its last step. What lies outside of the picture
// by them is truly unseen.
namespace UnitBounds {
inline constexpr Box WIDE{{-2, 0, -2}, {2, 2.25, 2}}, PERSON{{-0.85, 0, -0.85}, {0.85, 2.25, 0.85}};  // the least, before scaling

// Of a mesh on the role's bones, in all the poses of its bundle.
Box skinned(const Mesh &mesh, int role, const Poses &poses, double floor_y, double scale, std::string_view source_role);
Box world_box(const Box &local, Vec3 position, double facing, double draw_scale);
// Down to the lowest ground of the map.
Box with_shadow(const Box &box, double ground_min);
bool intersects(const Box &box, std::span<const Plane> planes);
}  // namespace UnitBounds
