#include "sim/group_fields.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void GroupFields::unit(World &w, int32_t slot) {}
void GroupFields::begin(World &w) {}
bool GroupFields::advance(World &w, int32_t cells) { return {}; }
bool GroupFields::assign(World &w, std::span<const int32_t> units, int32_t goal, int32_t player) { return {}; }
void GroupFields::leave(World &w, int32_t slot) {}
PathField * GroupFields::field(World &w, int32_t goal, int32_t player) { return {}; }
