#include "ai/town_ground.h"

#include <algorithm>
#include <cmath>

static constexpr double BAND = 12.0, STEPS = 3.0;

const RivalView::Building *TownGround::settlement_within(const RivalView &view, Vec2 at, double metres) {
    for (const RivalView::Building &building : view.buildings)
        if ((building.id == "settlement" || building.id == "town_centre") && double(building.position.distance_to(at)) <= metres)
            return &building;
    return nullptr;
}

std::vector<double> TownGround::radii(double radius, double scale) {
    const double bands = std::ceil(STEPS * std::sqrt(std::max(1.0, scale)));
    std::vector<double> result;
    for (double band = 0; band <= bands; ++band) result.push_back(radius + band * BAND);
    return result;
}
