#pragma once
#include <vector>

#include "ai/rival_view.h"

// Where a rival's town reaches, and how far from a point it looks for room to build.
namespace TownGround {

// A settlement or town centre so near, finished or not; null for none.
const RivalView::Building *settlement_within(const RivalView &view, Vec2 at, double metres);

// The rims of the rings round a point, from the inside out. The larger the population may get, the further it looks.
std::vector<double> radii(double radius, double scale = 1.0);

}  // namespace TownGround
