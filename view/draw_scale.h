#pragma once

// Units are drawn larger than life, so that they can be told apart from above.
namespace DrawScale {
inline constexpr double DRAW_SCALE = 1.45;               // to a model of natural size
inline constexpr double LENGTHS_AT = 1.7;                // the scale at which lengths of machines and hulls are stated
inline constexpr double SHRINK = DRAW_SCALE / LENGTHS_AT;  // so these are drawn as long as they say, times this
}  // namespace DrawScale
