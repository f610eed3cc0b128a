#include "ai/town_ground.h"

#include <algorithm>
#include <cmath>

static constexpr double BAND = 12.0, STEPS = 3.0;

std::vector<double> TownGround::radii(double radius, double scale) {
    const double bands = std::ceil(STEPS * std::sqrt(std::max(1.0, scale)));
    std::vector<double> result;
    for (double band = 0; band <= bands; ++band) result.push_back(radius + band * BAND);
    return result;
}
