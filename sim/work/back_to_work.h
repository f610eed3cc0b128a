#pragma once
#include <cstdint>

#include "engine/core/ordered_map.h"

class World;

// What a player's citizen does when the building that he has just built is finished and none follows: he goes to work
// near it, or builds what his side has left unfinished there. A computer rival finds work for its people itself.
namespace BackToWork {
inline constexpr double REACH_M = 20.0;
inline constexpr int32_t TRIES = 6;

// `picks` counts, by source, who was sent where in this step: so that those who finish together spread out.
void after_build(World &w, int32_t slot, int32_t building, OrderedMap<int32_t, int32_t> &picks);
}
