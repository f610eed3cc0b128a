#include "data/building_looks.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "data/age_ids.h"

namespace {

constexpr size_t EARLY = 5;

struct Row {
    std::string_view building;
    std::array<std::string_view, std::size(AGE_IDS)> stems;
};

constexpr Row ROWS[] = {
    {"town_centre", {"town-centre-prehistoric", "town-centre-dawn", "town-centre-bronze", "town-centre-iron",
                     "town-centre-imperial", "town-centre-gunpowder", "town-centre-industrial", "town-centre-worldwar",
                     "town-centre-modern", "town-centre-future"}},
    {"settlement", {"settlement-prehistoric", "settlement-dawn", "settlement-bronze", "settlement-iron", "settlement-middle",
                    "settlement-gunpowder", "settlement-industrial", "settlement-worldwar", "settlement-modern",
                    "settlement-future"}},
    {"house", {"house-prehistoric", "house-dawn", "house-bronze", "house-iron", "house-imperial", "house-gunpowder",
               "house-industrial", "house-worldwar", "house-modern", "house-future"}},
    {"granary", {"", "", "granary-bronze", "granary-iron", "granary-middle", "granary-gunpowder", "granary-industrial",
                 "granary-worldwar", "granary-modern", "granary-future"}},
    {"barracks", {"barracks-prehistoric", "barracks-dawn", "barracks-bronze", "barracks-iron", "barracks-middle",
                  "barracks-gunpowder", "barracks-industrial", "barracks-worldwar", "barracks-modern", "barracks-future"}},
    {"archery_range", {"", "archery-range-dawn", "archery-range-bronze", "archery-range-iron", "archery-range-middle",
                       "archery-range-gunpowder", "archery-range-industrial", "archery-range-industrial",
                       "archery-range-modern", "archery-range-future"}},
    {"stable", {"", "", "stable-bronze", "stable-iron", "stable-middle", "stable-gunpowder", "stable-industrial",
                "stable-industrial", "stable-modern", "stable-future"}},
    {"siege_workshop", {"", "", "siege-workshop-bronze", "siege-workshop-iron", "siege-workshop-middle",
                        "gun-foundry-gunpowder", "arsenal-industrial", "siege-workshop-worldwar", "siege-workshop-modern",
                        "arsenal-future"}},
    {"tower", {"", "", "tower-bronze", "tower-iron", "tower-middle", "artillery-tower-gunpowder", "gun-tower-industrial",
               "tower-worldwar", "tower-modern", "tower-future"}},
    {"gate", {"", "", "wall-and-gate-bronze", "wall-and-gate-iron", "wall-and-gate-middle", "wall-and-gate-gunpowder",
              "wall-and-gate-industrial", "wall-and-gate-worldwar", "wall-and-gate-modern", "wall-and-gate-future"}},
    {"fortress", {"", "", "", "", "fortress-middle", "star-fort-gunpowder", "fortress-industrial", "fortress-worldwar",
                  "fortress-modern", "fortress-future"}},
    {"dock", {"", "dock-stone", "dock-bronze", "dock-iron", "dock-middle", "dock-gunpowder", "dock-industrial",
              "dock-worldwar", "dock-modern", "dock-future"}},
    {"market", {"", "", "market-bronze", "market-iron", "market-middle", "market-gunpowder", "market-industrial",
                "market-worldwar", "market-modern", "market-future"}},
    {"airfield", {"", "", "", "", "", "", "", "airfield-worldwar", "airfield-modern", "airfield-future"}},
    {"naval_yard", {"", "", "", "", "", "", "", "naval-yard-worldwar", "naval-yard-modern", "naval-yard-future"}},
    {"tank_factory", {"", "", "", "", "", "", "", "tank-factory-worldwar", "tank-factory-modern", "tank-factory-future"}},
    {"anti_air_gun", {"", "", "", "", "", "", "", "anti-air-gun-worldwar", "anti-air-gun-modern", "anti-air-gun-future"}},
};

}  // namespace

std::string_view BuildingLooks::stem(std::string_view building, std::string_view age) {
    const auto row = std::find_if(std::begin(ROWS), std::end(ROWS), [&](const Row &r) { return r.building == building; });
    const auto column = std::find(std::begin(AGE_IDS), std::end(AGE_IDS), age);
    return row == std::end(ROWS) || column == std::end(AGE_IDS) ? "" : row->stems[size_t(column - std::begin(AGE_IDS))];
}

const std::vector<BuildingLooks::Delivered> &BuildingLooks::delivered() {
    static const std::vector<Delivered> ALL = [] {
        std::vector<Delivered> found;
        for (const bool early : {true, false})
            for (const Row &row : ROWS)
                for (size_t age = early ? 0 : EARLY; age < (early ? EARLY : std::size(AGE_IDS)); ++age) {
                    const std::string_view stem = row.stems[age];
                    const bool known = std::any_of(found.begin(), found.end(), [&](const Delivered &d) { return d.stem == stem; });
                    if (!stem.empty() && !known) found.push_back({stem, row.building, AGE_IDS[age]});
                }
        return found;
    }();
    return ALL;
}
