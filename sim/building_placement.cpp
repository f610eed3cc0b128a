#include "sim/building_placement.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
PlacementVerdict BuildingPlacement::query(const World &w, int32_t player, std::string_view id, int32_t cell) const { return {}; }
std::string_view BuildingPlacement::refusal_anywhere(const World &w, int32_t player, std::string_view id) const { return {}; }
std::vector<int32_t> BuildingPlacement::facing_cells(const World &w, std::span<const int32_t> footprint) const { return {}; }
std::vector<int32_t> BuildingPlacement::shore_cells(const World &w, std::span<const int32_t> footprint) const { return {}; }
int32_t BuildingPlacement::occupant(const World &w, int32_t cell) const { return {}; }
