#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "sim/command.h"
#include "sim/types.h"

// Where a building may stand, and its foundations.
class BuildingPlacement {
public:
    PlacementVerdict query(const World &w, int32_t player, std::string_view id, int32_t cell) const;
    std::string_view refusal_anywhere(const World &w, int32_t player, std::string_view id) const;
    int32_t facing_side(const World &w, std::span<const int32_t> footprint) const;  // 0 +z, 1 +x, 2 -z, 3 -x, -1 none
    std::vector<int32_t> facing_cells(const World &w, std::span<const int32_t> footprint) const;
    std::vector<int32_t> shore_cells(const World &w, std::span<const int32_t> footprint) const;
    int32_t occupant(const World &w, int32_t cell) const;  // the building on a cell, -1 none
};
