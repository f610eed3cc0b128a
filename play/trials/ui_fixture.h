#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/node.h"
#include "player/selection.h"
#include "sim/world.h"

// Begins a match with something of everything beside the player's start, so that the interface can be looked at from
// the first frame: three citizens, four kinds of soldier, a town centre, barracks and a granary.
//
//     velkorin --scene=match --ui_fixture=mixed
namespace UiFixture {
struct Subjects {
    std::vector<int32_t> citizens, mixed;
    std::map<std::string, int32_t, std::less<>> buildings;  // by id
};

// Keeps them in the match until there is somebody to choose them.
struct Cast : Node {
    Subjects subjects;
};

Subjects setup(World &world, const MapData &map, int32_t player);
// What a name chooses: "citizens", "mixed" or a building's id.
Selection selection(const Subjects &subjects, const Snapshot &s, std::string_view name);
// The middle of the nearest cell where a unit has three metres to itself.
Vec2 free_position(World &world, const MapData &map, int32_t player, Vec2 near);
int32_t free_building_cell(World &world, const MapData &map, int32_t player, std::string_view id, Vec2 near);
}  // namespace UiFixture
