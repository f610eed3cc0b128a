#pragma once
#include <vector>

// How far from a point a rival looks for room to build.
namespace TownGround {

// The rims of the rings round a point, from the inside out. The larger the population may get, the further it looks.
std::vector<double> radii(double radius, double scale = 1.0);

}  // namespace TownGround
