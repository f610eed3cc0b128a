#pragma once
#include <vector>

#include "mapgen/map_check.h"
#include "mapgen/map_data.h"

// Judges the island maps of the first generation: an island for every side with room, wood and docks, all on one sea.
namespace ValidateSea {

// Per cell: neither water nor rock.
std::vector<uint8_t> land(const MapData &map);

// A dock takes 4 x 3 cells of level ground and at least 4 cells of water around them. It is told by its lowest cell.
std::vector<int32_t> dock_water(const MapData &map, int32_t cell);  // nothing where no dock can stand
std::vector<uint8_t> dock_places(const MapData &map);               // per cell: whether one can

MapCheck validate(const MapData &map);

}  // namespace ValidateSea
