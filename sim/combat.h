#pragma once
#include <cstdint>

#include "sim/projectile.h"
#include "sim/types.h"

// Blows, shots and what they do where they land.
class Combat {
public:
    bool valid(const World &w, int32_t slot) const;  // may the unit still strike its target?
    double contact(const World &w, int32_t slot, TargetCode target) const;
    double attack_reach(const World &w, int32_t slot, TargetCode target) const;
    void strike(World &w, int32_t slot, TargetCode target, Vec2 aim);
    void impact(World &w, const Projectile &shot);
};
