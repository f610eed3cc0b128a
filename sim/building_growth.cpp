#include "sim/building_growth.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
int32_t BuildingGrowth::capacity(const World &w, int32_t building) { return {}; }
bool BuildingGrowth::set_entered(World &w, int32_t building, int32_t count) { return {}; }
void BuildingGrowth::tick(World &w) {}
