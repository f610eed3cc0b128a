#pragma once
#include "view/buildings/building_models.h"

// What lies between the stumps of a fallen building: a heap of earth, blocks and beams in the building's own colours.
namespace Rubble {
BuildingModel::Part of(const BuildingModel &building, uint32_t seed);
}
