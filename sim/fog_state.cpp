#include "sim/fog_state.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
std::shared_ptr<const FogState::Memory> FogState::snapshot() const { return {}; }
void FogState::update(World &w) {}
void FogState::refresh(World &w) {}
void FogState::building_changed(World &w, int32_t building) {}
bool FogState::explored(int32_t player, Vec2 point) const { return {}; }
bool FogState::visible(int32_t player, Vec2 point) const { return {}; }
void FogState::explore_start(World &w, int32_t player, Vec2 start, double radius, bool whole_map) {}
