#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"

// Who crowds round whom, and where the next one can stand.
class CombatSpread {
public:
    void take(World &w, int32_t slot, TargetCode target);
    Vec2 walk_point(World &w, int32_t attacker, int32_t target);
};
