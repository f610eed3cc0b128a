/*
 * Answers every route call at once and leaves the world and the route columns untouched.
 */
#include "sim/single_paths.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void SinglePaths::setup(World &w) {}
void SinglePaths::unit(World &w, int32_t slot) {}
void SinglePaths::begin(World &w) {}
// True means no search is left for this step, so a loop that calls until then ends after one call.
bool SinglePaths::advance(World &w) { return true; }
void SinglePaths::changed(std::span<const int32_t> cells) {}
void SinglePaths::route(World &w, int32_t slot, int32_t cell, UnitOrder mode) {}
// The value is 0, which stands for pending, neither a way nor a refusal.
int32_t SinglePaths::probe(World &w, int32_t slot, int32_t cell) { return {}; }
void SinglePaths::prioritize(int32_t slot) {}
void SinglePaths::cancel(World &w, int32_t slot) {}
void SinglePaths::finish(World &w, int32_t slot) {}
Vec2 SinglePaths::direction(World &w, int32_t slot, int32_t cell, bool pursuit) { return {}; }
bool SinglePaths::ready(const World &w, int32_t slot, int32_t cell) const { return {}; }
bool SinglePaths::waiting(const World &w, int32_t slot) const { return {}; }
// An empty string, whatever the state of the world.
std::string SinglePaths::fault(const World &w) const { return {}; }
