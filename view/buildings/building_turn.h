#pragma once
#include "engine/gfx/transform.h"
#include "mapgen/map_data.h"

// How a building stands on its ground. The one that is being placed asks the same, so that nothing turns when it is
// built.
struct BuildingTurn {
    Transform basis;  // turns and sizes the model
    Vec2 offset;      // metres from the middle of its ground
};
namespace BuildingTurns {
// Houses look all ways, each by its place. Docks and naval yards face their water. Gates lie along their ground.
BuildingTurn of(const MapData &map, std::string_view id, Vec2 centre, Vec2 size);

BuildingTurn house(GridPoint cell);
BuildingTurn dock(const MapData &map, Vec2 centre, Vec2 size);
}  // namespace BuildingTurns
