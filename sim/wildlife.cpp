#include "sim/wildlife.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void Wildlife::join(WorldSettings &settings) {}
void Wildlife::populate(World &w) {}
