/*
 * Works out which side of a footprint faces the shore, by handing the rectangle round its cells to
 * the generated map. The other questions get a default value.
 */
#include "sim/building_placement.h"

#include <algorithm>

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
PlacementVerdict BuildingPlacement::query(const World &w, int32_t player, std::string_view id, int32_t cell) const { return {}; }
std::string_view BuildingPlacement::refusal_anywhere(const World &w, int32_t player, std::string_view id) const { return {}; }
std::vector<int32_t> BuildingPlacement::facing_cells(const World &w, std::span<const int32_t> footprint) const { return {}; }
std::vector<int32_t> BuildingPlacement::shore_cells(const World &w, std::span<const int32_t> footprint) const { return {}; }
int32_t BuildingPlacement::occupant(const World &w, int32_t cell) const { return {}; }

int32_t BuildingPlacement::facing_side(const World &w, std::span<const int32_t> footprint) const {
    if (!w.has_map() || footprint.empty()) return -1;
    // Low starts past the last column and high at 0, so the first cell replaces low. With width
    // 10, cells 23, 24, 33 and 34 give low {3, 2} and high {4, 3}; both corners count, hence + 1
    // and a size of 2 by 2.
    GridPoint low{w.width, w.width}, high{0, 0};
    for (const int32_t cell : footprint) {
        const GridPoint at{cell % w.width, cell / w.width};
        low = {std::min(low.x, at.x), std::min(low.z, at.z)};
        high = {std::max(high.x, at.x), std::max(high.z, at.z)};
    }
    return w.generated_map->shore_side(low, {high.x - low.x + 1, high.z - low.z + 1});
}
