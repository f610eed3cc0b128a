#include "sim/combat_spread.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void CombatSpread::take(World &w, int32_t slot, TargetCode target) {}
Vec2 CombatSpread::walk_point(World &w, int32_t attacker, int32_t target) { return {}; }
