#pragma once
#include "mapgen/geometry.h"
#include "view/units/hull_lean.h"

// How a ship goes down: it heels over, lifts one end and slides under with that end last. Its fire goes with it.
namespace ShipSinking {
inline constexpr double SECONDS = 7.0;

inline double under(double dead) { return smoothstep(1.0, SECONDS - 0.3, dead); }  // 0 to 1
// `which` decides to which side, and whether its bow or its stern goes first.
inline HullLean::Tilt lean(double dead, int32_t which) {
    const double first = which % 2 ? 1.0 : -1.0, side = which / 2 % 2 ? 1.0 : -1.0;
    return {first * 0.48 * smoothstep(0.8, 6.0, dead), side * 0.42 * smoothstep(0.0, 4.0, dead)};
}
}  // namespace ShipSinking
