#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/members.h"
#include "engine/core/ordered_map.h"
#include "sim/types.h"

// What each side's technologies make of gathering, carrying and buildings, worked out when one is learned.
class TechnologyEffects {
public:
    static constexpr int32_t SOURCES = 8;  // the six kinds of site, wood, wheat
    std::vector<double> carry;             // per side: what a citizen carries
    std::vector<double> gather;            // side * SOURCES + source: per second

    void setup(World &w);
    void compile_player(World &w, int32_t player);
    // After a side has learned something or reached an age: its buildings keep their share of health.
    void invalidate(World &w, int32_t player);
    // Once a step: new buildings and new ages.
    void reconcile_buildings(World &w);
    // A building kind's number under its path in the buildings table; 0 for a path that isn't compiled.
    double stat(int32_t player, int32_t kind, std::string_view path) const;
    static double effective(const World &w, int32_t player, std::span<const std::string_view> targets,
                            std::string_view attribute, double base);
    std::string fault(const World &w) const;

    MEMBERS(carry, gather, building, building_count, compiled_age, seen)

private:
    void reconcile_slot(World &w, int32_t building);

    OrderedMap<std::string, std::vector<double>> building;  // side * building_count + kind
    int32_t building_count = 0;
    std::vector<int32_t> compiled_age;
    Unhashed<std::vector<int32_t>> seen;  // per building: its kind when its health was last looked at, -1 never
};
