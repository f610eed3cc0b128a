/*
 * Keeps no buckets: the rebuild calls leave everything as it is, and the searches answer without
 * reading the positions.
 */
#include "sim/spatial_grid.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void SpatialGrid::setup(double map_size) {}
void SpatialGrid::begin_rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x, const std::vector<float> &z) {}
// The answer is false, so a loop that waits for true would not end.
bool SpatialGrid::advance_rebuild(int32_t slots) { return {}; }
void SpatialGrid::rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x, const std::vector<float> &z) {}
// Hands back the caller's own vector without clearing it, so earlier contents remain and the
// reference lives only as long as that vector.
const std::vector<int32_t> & SpatialGrid::query(double x, double z, double radius, std::vector<int32_t> &out) const { return out; }
int32_t SpatialGrid::nearest_enemy(double x, double z, double radius, int32_t player, const std::vector<uint8_t> &alive, const std::vector<int32_t> &owners, const std::vector<int32_t> &types, const std::vector<float> &column, int32_t offset) const { return {}; }
