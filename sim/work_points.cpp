#include "sim/work_points.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void WorkPoints::add_footprint(World &w, int32_t building, std::span<const int32_t> cells) {}
void WorkPoints::remove_footprint(int32_t building) {}
