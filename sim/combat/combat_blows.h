#pragma once
#include <cstdint>

#include "sim/types.h"

// The small rules that decide where a shot goes and whom it strikes. Nothing here is drawn by chance: a roll is a hash
// of the attacker, the target and the step, so every machine sees the same shot miss.
namespace Blows {

Vec2 velocity(const World &w, int32_t unit);                            // metres a second
Vec2 aim(const World &w, int32_t shooter, TargetCode target, Vec2 at);  // ahead of who runs
int32_t flight_steps(const World &w, int32_t shooter, Vec2 to);

// Whom a missile strikes that comes down here: the unit it was meant for, or the enemy who covers the spot; -1 nobody.
int32_t landing_victim(const World &w, Vec2 spot, int32_t target, int32_t generation, int32_t owner, int32_t kind);

int32_t draw(const World &w, int32_t attacker, TargetCode target);      // 0 to 65535
bool gun_misses(const World &w, TargetCode target, int32_t roll);
Vec2 beside(const World &w, int32_t shooter, int32_t target, int32_t roll);
double falloff(const World &w, double distance, double radius);         // share of a splash's damage

void missed(World &w, int32_t slot, TargetCode target, Vec2 spot, int32_t kind);
void splashed(World &w, int32_t slot, Vec2 spot, double radius, int32_t kind, int32_t victims, int32_t kills);

}  // namespace Blows
