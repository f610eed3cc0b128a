#pragma once
#include <cstdint>
#include <vector>

#include "mapgen/map_check.h"
#include "mapgen/map_data.h"
#include "mapgen/random_stream.h"

// What makes one attempt at a map, once its starts stand on rolling land.
namespace v1 {

// continental.cpp: hills, a river between the sides with three fords, and a lake
void shape_continent(MapData &map, int64_t seed, double rotation, int32_t players);
void connect_continent(MapData &map);  // once woods stand

// highlands.cpp: three ridges with a pass each, hills and a pond
struct Ridge {
    Vec2 a, b;
    float pass = 0.0f;  // metres from a to the middle of its opening
};
std::vector<Ridge> shape_highlands(MapData &map, int64_t seed, int32_t players);
void connect_highlands(MapData &map, const std::vector<Ridge> &ridges);

// coast.cpp: a strip of sea along one edge, with inlets
void lay_coast(MapData &map, RandomStream &random);
void limit_slopes(MapData &map);
void place_coast_sites(MapData &map, RandomStream &random);
void finish_coast(MapData &map, int32_t players);
MapCheck check_coast(const MapData &map);

// groves.cpp: one wood near every start, and others far from all
void plant_groves(MapData &map, RandomStream &random);

// forests.cpp: the same woods again, fairly shared and out of everybody's way
void share_forests(MapData &map, int64_t seed);

// resources.cpp: what can be gathered on a land map
void place_resources(MapData &map, int64_t seed);

}  // namespace v1
