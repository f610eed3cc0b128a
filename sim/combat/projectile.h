#pragma once
#include <cstdint>

#include "sim/types.h"

// A shot in flight. It lands in the first step that runs with `step_index` at or above `due`.
struct Projectile {
    int64_t due = 0;
    TargetCode target = -1;
    int32_t generation = -1;
    Vec2 aim;
    int32_t owner = -1;
    int32_t type = -1;        // the shooter's kind: a unit's, or a building's
    float splash = 0.0f;
    int32_t slot = -1;        // the shooting unit
    int32_t building = -1;    // the shooting building
    double damage = 0.0;      // of a building's shot, fixed when it is fired

    bool from_building() const { return building >= 0; }
    MEMBERS(due, target, generation, aim, owner, type, splash, slot, building, damage)
};
