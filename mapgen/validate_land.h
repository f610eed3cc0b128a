#pragma once
#include <string>
#include <vector>

#include "mapgen/map_data.h"

// Judges the land maps of the first generation: joined on foot, complete, and fair to every side.
namespace ValidateLand {

// What is wrong with a map, in words; nothing for a good one.
std::vector<std::string> validate(const MapData &map);

}  // namespace ValidateLand
