#pragma once
#include <cstdint>
#include <vector>

#include "mapgen/map_data.h"

// Where one gets on foot over a finished map or one in the making. Steps go to the four neighbours; a distance is a
// number of steps, so two metres each.

// What MapData::passable answers, for all cells at once.
std::vector<uint8_t> passable_mask(const MapData &map);

// Steps from the nearest source over the open cells, -1 where none leads; sources that aren't open don't count. Cells
// `limit` steps away are the last; a negative limit means none.
std::vector<int32_t> steps_from(const std::vector<uint8_t> &open, int32_t width, const std::vector<int32_t> &sources,
                                int32_t limit = -1);
// The same when only "reached or not" matters.
std::vector<uint8_t> reached_from(const std::vector<uint8_t> &open, int32_t width, const std::vector<int32_t> &sources);

// Whether a town centre can stand here: 5 x 5 cells.
bool pad_ok(const MapData &map, Vec2 start);
// The walk mask with the pads closed: towns will stand there.
std::vector<uint8_t> mask_without_pads(const MapData &map, std::vector<uint8_t> passable);
// The walkable cells round a start's pad, where its people set out.
std::vector<int32_t> ring_cells(const MapData &map, const std::vector<uint8_t> &passable, Vec2 start);

// Metres to walk to a site, -1 when there is no way. A fish is reached from a bank beside it.
int32_t site_route(const MapData &map, const std::vector<uint8_t> &passable, const std::vector<int32_t> &steps,
                   Vec2 site, uint8_t kind);

// Which way the river flows past a ford.
Vec2 river_direction(const MapData &map, Vec2 ford);
