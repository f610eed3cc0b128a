#pragma once
#include "mapgen/map_data.h"

// Beyond the map, land and sea go on for a while and fade away, so that nobody sees the world end.
namespace MapEdgeSkirt {
inline constexpr int32_t MARGIN_CELLS = 32;
inline constexpr double MARGIN_M = MARGIN_CELLS * MapData::CELL_METRES, FADE_M = 56;

// The map with a margin on every side, where what lies along its edge goes on outwards, three times as wide. Its
// ground alone: nobody starts there and nothing can be gathered.
MapData widened(const MapData &map);
bool has_sea(const MapData &map);  // water along an edge, which then goes on outside
}  // namespace MapEdgeSkirt
