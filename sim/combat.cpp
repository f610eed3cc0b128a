#include "sim/combat.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
bool Combat::valid(const World &w, int32_t slot) const { return {}; }
double Combat::contact(const World &w, int32_t slot, TargetCode target) const { return {}; }
double Combat::attack_reach(const World &w, int32_t slot, TargetCode target) const { return {}; }
void Combat::strike(World &w, int32_t slot, TargetCode target, Vec2 aim) {}
void Combat::impact(World &w, const Projectile &shot) {}
