#pragma once
#include "engine/core/value.h"
#include "engine/gfx/batch.h"
#include "mapgen/map_data.h"
#include "view/landscape/edge_ways.h"

// Around the map, ground and sea run on at the heights of its edge and fade away, so that nobody sees the world end.
namespace MapEdgeSkirt {
inline constexpr double EXTENT_M = EdgeWays::REACH_M, FADE_M = 56;
inline constexpr Colour FOG_COLOUR{0.025f, 0.032f, 0.029f};  // without a ground's material

inline double extent_m(const MapData *map) { return map ? map->size_m : 0.0; }
Rect interior(const MapData *map);  // x and z
Box bounds(const MapData *map);     // with the skirt

// The map with a margin as wide as the skirt, for what stands there: woods and rocks go on as the paint of the ground does,
// in a mirror and three times as wide.
MapData surroundings(const MapData &map);
inline constexpr int32_t MARGIN_CELLS = int32_t(EXTENT_M) / MapData::CELL_METRES;

constexpr int64_t ground_quads(int32_t width) { return 4 * (int64_t(width) + 1) + 4; }
std::shared_ptr<Mesh> mesh(const MapData &map);
std::shared_ptr<Mesh> water_mesh(const MapData &map);  // none when no water touches the edge

std::shared_ptr<Material> material();
std::shared_ptr<Material> faded(const Material &material);  // its shader has a second one beside it, named "..._outside"

Batch &attach(Node &parent, const MapData &map, const Material *ground = nullptr, const Material *water = nullptr);
// The part of it that carries the sea, when there is some.
Batch *sea_of(const Batch &skirt);
Value::Dict metrics(const Batch *skirt);
}  // namespace MapEdgeSkirt
