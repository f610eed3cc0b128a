#include "sim/work_spots.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void WorkSpots::fit(int32_t count) {}
