#pragma once
#include "sim/buildings/building_state.h"

// Whether the very building that is meant still stands.
inline bool stands(const Buildings &b, Ref building) {
    return building.slot >= 0 && building.slot < b.count() && b.alive[size_t(building.slot)] &&
           b.generation[size_t(building.slot)] == building.generation;
}
