#pragma once
#include "view/buildings/building_models.h"

// A field: furrows that lie on the ground, and a bed of wheat. Both are moved by their shaders, which learn from each
// instance how far the field is sown and how well it stands.
namespace FieldShape {
inline constexpr double HALF = 2.965;  // metres from the middle to its edge
inline constexpr int ROWS = 8;

BuildingModel model();
}  // namespace FieldShape
