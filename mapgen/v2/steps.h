#pragma once
#include <string>
#include <vector>

#include "mapgen/v2/draft.h"

// The steps of a map, in the order in which they run. What one of them finds no room for is left out; the checks at
// the end decide whether the map is good enough.
namespace v2 {

// starts.cpp: one place a side, and for every cell how far the nearest one is
void place_starts(Draft &d);
void measure_starts(Draft &d);
Vec2 coast_frame(const Draft &d, Vec2 p);                    // along the edge of the sea from its end, and away from it
Vec2 coast_world(const Draft &d, double along, double depth);  // back again, `along` from the edge's middle

// seas.cpp
void lay_side_sea(Draft &d);
void lay_inland_sea(Draft &d);

// islands.cpp
void place_island_starts(Draft &d, double rotation);
void lay_islands(Draft &d);
std::vector<uint8_t> island_ground(const Draft &d);  // what can be walked from any start or islet

// rivers.cpp
void lay_rivers(Draft &d);
void lay_lakes(Draft &d);

// heights.cpp: from water or land to heights and terrain
void shape_ground(Draft &d);
void grow_ridges(Draft &d);
void raise_rock(Draft &d);

// woods.cpp
void plant_forests(Draft &d);
void connect_starts(Draft &d);  // where woods or rock shut one in
void cut_lane(Draft &d, Vec2 from, Vec2 to, double half = 4.0);

// plans.cpp: what makes an arena, a black forest and a gold rush
void wall_arenas(Draft &d);
void clear_ways_out(Draft &d);
void plant_black_forest(Draft &d, const std::vector<double> &score);  // minus infinity where nothing grows
void cut_woods_lanes(Draft &d);
void plant_wood_round_gold(Draft &d);
void place_gold_field(Draft &d, const std::vector<uint8_t> &open);

// sites.cpp: what can be gathered
void place_sites(Draft &d);
bool place(Draft &d, Vec2 at, uint8_t kind, int32_t amount, const std::vector<uint8_t> &open, double search);
struct ContestedSpot {
    Vec2 point, direction;
    int32_t a, b;  // the sides that it lies between
};
std::vector<ContestedSpot> contested_spots(const Draft &d);

// checks.cpp: what is wrong with a finished map, in words; nothing for a good one
std::vector<std::string> problems_of(const MapData &map, const std::vector<int32_t> &groups);

}  // namespace v2
