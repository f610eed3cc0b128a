#include "sim/group_fields.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void GroupFields::unit(World &w, int32_t slot) {}
bool GroupFields::assign(World &w, std::span<const int32_t> units, int32_t goal, int32_t player, UnitOrder mode) { return {}; }
void GroupFields::begin(World &w) {}
bool GroupFields::advance(World &w, int32_t quota) { return true; }
const PathField *GroupFields::field(const World &w, int32_t goal, int32_t player) const { return {}; }
bool GroupFields::uses(const World &w, int32_t slot, int32_t goal) const { return {}; }
bool GroupFields::shared_ready(const World &w, int32_t slot) const { return {}; }
Vec2 GroupFields::shared_direction(World &w, int32_t slot) { return {}; }
std::string GroupFields::fault(const World &w) const { return {}; }
