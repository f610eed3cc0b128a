#pragma once
#include "engine/core/value.h"
#include "mapgen/map_data.h"

// The columns and rows of cells that a building takes, from its row of the table.
inline GridPoint cells_of(const Value &building) {
    const Value &cells = building["cells"];
    return {int32_t(cells.at(0).number(1)), int32_t(cells.at(1).number(1))};
}
