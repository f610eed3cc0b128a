#include "sim/formation.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void Formation::tick(World &w) {}
void Formation::forget(World &w, std::span<const int32_t> units) {}
