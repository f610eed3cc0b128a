#pragma once
#include <vector>

#include "engine/gfx/texture.h"
#include "mapgen/map_data.h"

// A picture of the water for shaders: how far each place is from the shore and from the beach, how deep the water is,
// and how much of it is a ford. Distances are counted in cells of 2 m.
namespace ShoreField {
inline constexpr double SHORE_LINEAR_CELLS = 6, SHORE_FAR_SCALE = 4, SHORE_REACH_CELLS = 46, SHORE_RANGE_CELLS = 16;
inline constexpr double BEACH_RANGE_CELLS = 8, DEPTH_RANGE_M = 6;
inline constexpr int FINENESS = 4;  // texels a cell's side

// Near the shore a distance keeps its scale, farther away it is pressed together: 0 to 1, and 0.5 on the line.
double encode_shore(double cells);
double decode_shore(double stored);

// From each cell to the edge of the mask, above 0 inside it.
std::vector<float> signed_distance(const std::vector<uint8_t> &mask, int32_t width, double cap);
// The same without the corners of cells; but each cell stays on its own side, at least EDGE from the line.
std::vector<float> smoothed(const std::vector<float> &distances, int32_t width);
inline constexpr float EDGE = 0.35f;

// Red the shore, green the depth, blue the beach, alpha the ford: 0 to 1. In half floats: with 8 bits the shore moves in
// steps of 0.25 m, which shows as stairs.
std::shared_ptr<Texture> texture(const MapData &map);
}  // namespace ShoreField
