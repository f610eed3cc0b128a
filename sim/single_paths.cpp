#include "sim/single_paths.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void SinglePaths::setup(World &w) {}
void SinglePaths::unit(World &w, int32_t slot) {}
void SinglePaths::begin(World &w) {}
bool SinglePaths::advance(World &w) { return {}; }
void SinglePaths::route(World &w, int32_t slot, int32_t cell, UnitOrder mode) {}
void SinglePaths::cancel(World &w, int32_t slot) {}
int32_t SinglePaths::probe(World &w, int32_t slot, int32_t cell) { return {}; }
void SinglePaths::changed(std::span<const int32_t> cells) {}
