#include "sim/herd_drift.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void HerdDrift::split(World &w, std::span<const Vec2> starts) {}
void HerdDrift::complete_step(World &w) {}
