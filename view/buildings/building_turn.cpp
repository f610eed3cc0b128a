/*
 * Chooses the turn, size and shift that set a model on its ground: from a hash of the place for
 * houses, from the shore for docks and naval yards, from the longer side for gates. Anything else
 * stands unturned.
 */
#include "view/buildings/building_turn.h"

#include <numbers>

static constexpr double QUARTER = std::numbers::pi / 2;

BuildingTurn BuildingTurns::house(GridPoint cell) {
    // Only the two lowest bits count: cell (1, 1) gives 1 ^ 3 = 2, a half turn.
    const int64_t seed = (int64_t(cell.x) * 73856093 ^ int64_t(cell.z) * 19349663) & 2147483647;
    return {Transform::turned_y(double(seed & 3) * QUARTER), {}};
}

BuildingTurn BuildingTurns::dock(const MapData &map, Vec2 centre, Vec2 size) {
    const auto cells = [](float metres) { return int32_t(std::lround(metres / MapData::CELL_METRES)); };
    const GridPoint origin{cells(centre.x - size.x / 2), cells(centre.z - size.z / 2)};
    const int side = map.shore_side(origin, {cells(size.x), cells(size.z)});  // +z, +x, -z, -x
    if (side < 0) return {};
    const Transform turn = Transform::turned_y(side == 3 ? -QUARTER : side * QUARTER);
    if (side % 2 == 0) return {turn, {}};
    // Turned across, it has to be as wide as its ground is deep, with its front at the water's edge.
    const double scale = std::min(size.x, size.z) / std::max(size.x, size.z);
    // On 8 x 6 m the scale is 0.75, so the front reaches 3 * 0.75 = 2.25 m of the 4 and is shifted
    // by the other 1.75 m.
    const float reach = float(size.x / 2 - size.z / 2 * scale);
    return {turn * Transform::scaled({scale, scale, scale}), {side == 1 ? reach : -reach, 0}};
}

BuildingTurn BuildingTurns::of(const MapData &map, std::string_view id, Vec2 centre, Vec2 size) {
    if (id == "house") return house({int32_t(std::floor(centre.x / 2)), int32_t(std::floor(centre.z / 2))});
    if (id == "dock" || id == "naval_yard") return dock(map, centre, size);
    if (id == "gate" && size.z > size.x) return {Transform::turned_y(QUARTER), {}};
    return {};
}
