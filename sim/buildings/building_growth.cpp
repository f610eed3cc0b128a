/*
 * Keeps the count of people inside a building and turns a settlement into another kind once enough
 * have moved in. set_entered puts a settlement on the active list when its count reaches the
 * promotion's number; tick adds DT to its clock and hands it to promote when the time is full. An
 * entry leaves the list when its building has grown or died.
 */
#include "sim/buildings/building_growth.h"

#include <algorithm>

#include "sim/buildings/building_population.h"
#include "sim/world.h"

namespace {

constexpr double ALMOST = 0.00000001;  // sums of tenths end a little below the whole

const Value &row_of(const World &w, int32_t building) {
    return w.content().buildings().row(w.building_state.type[building]);
}

}  // namespace

int32_t BuildingGrowth::capacity(const World &w, int32_t building) {
    const Buildings &b = w.building_state;
    if (building < 0 || building >= b.count() || b.type[building] < 0) return 0;
    return int32_t(w.content().source["economy"]["populating"][w.content().buildings().ids[b.type[building]]].number());
}

bool BuildingGrowth::set_entered(World &w, int32_t building, int32_t count) {
    Buildings &b = w.building_state;
    if (building < 0 || building >= b.count() || !b.working(building)) return false;
    if (count < 0 || count > capacity(w, building)) return false;
    const bool settlement = b.type[building] == w.economy.rules.settlement;
    // The count is frozen during growth: with 5 inside, a call with 5 answers true, one with 4 or
    // 6 false.
    if (settlement && b.growth_started[building]) return count == b.moved_in[building];
    b.moved_in[building] = count;
    if (settlement && count >= int32_t(row_of(w, building)["promotion"]["citizens"].number())) {
        b.growth_started[building] = 1;
        b.growth_elapsed[building] = 0.0;
        active.push_back(building);
    }
    return true;
}

void BuildingGrowth::tick(World &w) {
    Buildings &b = w.building_state;
    for (size_t i = 0; i < active.size();) {
        const int32_t building = active[i];
        if (b.alive[building]) {
            const double whole = row_of(w, building)["promotion"]["time"].number();
            b.growth_elapsed[building] += DT;
            // Ten steps of 0.1 add up to 0.9999999999999999; without ALMOST, a time of 1.0 would
            // take an eleventh.
            if (b.growth_elapsed[building] + ALMOST < whole) {
                ++i;
                continue;
            }
            b.growth_elapsed[building] = whole;
            promote(w, building);
        }
        // The next entry slides into place i, so i stays as it is.
        active.erase(active.begin() + ptrdiff_t(i));
    }
}

void BuildingGrowth::promote(World &w, int32_t building) {
    Buildings &b = w.building_state;
    const Content::Table &kinds = w.content().buildings();
    // Damage is carried over in points: 70 of 100 becomes 170 of 200. The floor of 1 below keeps a
    // badly damaged building standing if the new kind has fewer points.
    const double damage = double(b.max_health[building]) - double(b.health[building]);
    const int32_t kind = kinds.index_of(row_of(w, building)["promotion"]["to"].text());
    const double whole = w.progression.effects.stat(b.owner[building], kind, "hit_points");
    b.type[building] = kind;
    b.max_health[building] = float(whole);
    b.health[building] = float(std::max(1.0, whole - damage));
    w.fog.building_changed(building);
    BuildingPopulation::refresh(w);
    w.structures.emit(w, EventKind::SETTLEMENT_GREW, building);
}

std::string BuildingGrowth::fault(const World &w) const {
    for (const int32_t building : active)
        if (building < 0 || building >= w.building_state.count() || w.building_state.type[building] != w.economy.rules.settlement)
            return "a settlement that isn't there grows";
    return "";
}
