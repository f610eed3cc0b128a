#pragma once
#include <algorithm>

#include "data/documents.h"
#include "mapgen/map_data.h"

// What high ground gives: metres of sight or range for each metre that one stands higher, up to a most.
struct HeightBonus {
    double per_metre, most;

    explicit HeightBonus(const char *rule)
        : per_metre(std::max(0.0, rules(rule)["per_metre"].number())), most(std::max(0.0, rules(rule)["cap_metres"].number())) {}
    static const Value &rules(const char *rule) { return document("data/source/terrain_rules.json")[rule]; }

    double of(int32_t rise) const {  // in the map's own steps
        return rise <= 0 ? 0.0 : std::min(most, rise * MapData::HEIGHT_QUANTUM * per_metre);
    }
};
