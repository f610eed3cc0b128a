#pragma once
#include "engine/gfx/mesh_builder.h"
#include "view/marks/marks_policy.h"

// The marks as one mesh that hugs the ground, and the discs on which orders are answered as another.
namespace MarksGeometry {
inline constexpr double PULSE_METRES = 4.5;
Surface marks(const MapData &map, const std::vector<Mark> &plan);
Surface pulses(const MapData &map, const std::vector<Mark> &plan);
}  // namespace MarksGeometry
