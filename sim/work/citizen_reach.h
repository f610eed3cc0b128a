#pragma once
#include <cstdint>

#include "sim/types.h"

// When somebody stands at a building, and where those who come out of one appear.
namespace Reach {
inline constexpr double EPS = 0.00005;            // metres: what rounding may take from a reach
inline constexpr double BUILDING_METRES = 1.2;

double footprint_distance(const World &w, int32_t slot, int32_t building);  // infinite for an unknown footprint
bool building(const World &w, int32_t slot, int32_t building);
void stop(World &w, int32_t slot);
bool facing_water(const World &w, int32_t building);
// For a unit that is made in a building or leaves it; infinite when there is no room. The answer is for the domain that
// the topology is switched to.
Vec2 birth(const World &w, int32_t building);
Vec2 berth(const World &w, int32_t building, int32_t ship_kind);  // the same for ships: free of the pier and of other hulls
}
