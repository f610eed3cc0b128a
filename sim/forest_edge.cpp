#include "sim/forest_edge.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
int32_t ForestEdge::source(const World &w, int32_t player, int32_t clicked) const { return {}; }
