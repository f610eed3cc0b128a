#pragma once
#include "view/buildings/building_models.h"

// Stakes and a cord around what is built; later poles, rails and braces as high as the work has come.
namespace Scaffold {
BuildingModel::Part around(const Box &bounds, double top, int stage);
}
