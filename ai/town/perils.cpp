#include "ai/town/perils.h"

#include <algorithm>

#include "ai/economy.h"

static constexpr double PERIL_METRES = 20.0, TOWN_METRES = 50.0;
static constexpr int64_t AVOIDED_STEPS = 3000;

void Perils::note(const RivalEconomy &host) {
    const RivalView &view = host.view();
    std::erase_if(places, [&](const Place &place) { return place.until <= view.step; });
    OrderedMap<UnitKey, Vec2> here;
    for (const RivalView::Unit &citizen : view.units) here[key_of(citizen.ref)] = citizen.position;
    for (const auto &citizen : outside) {
        if (here.contains(citizen.key) || host.planned_workers.contains(citizen.key)) continue;
        if (host.controller.retiring.deleted.contains(citizen.key)) continue;
        const bool in_town = std::any_of(view.buildings.begin(), view.buildings.end(), [&](const RivalView::Building &building) {
            return building.id == "town_centre" && double(building.position.distance_to(citizen.value)) <= TOWN_METRES;
        });
        if (!in_town && !at(citizen.value)) places.push_back({citizen.value, view.step + AVOIDED_STEPS});
    }
    outside = {};
    for (const RivalView::Unit &citizen : view.units)
        if (citizen.gathering() || citizen.task == Task::BUILD) outside[key_of(citizen.ref)] = citizen.position;
}

bool Perils::at(Vec2 place) const {
    return std::any_of(places.begin(), places.end(), [&](const Place &each) { return double(each.at.distance_to(place)) <= PERIL_METRES; });
}
