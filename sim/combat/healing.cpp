#include "sim/combat/healing.h"

#include <algorithm>

#include "sim/world.h"

void Healing::tick(World &w) const {
    constexpr int64_t EVERY_STEPS = 10;
    constexpr double FRACTION_PER_SECOND = 0.01;
    constexpr float REACH_SQUARED = 16.0f * 16.0f;
    if (w.step_index % EVERY_STEPS != 0) return;

    const Content::Table &kinds = w.content().buildings();
    const int32_t town = kinds.index_of("town_centre"), settlement = kinds.index_of("settlement");
    const int32_t dock = kinds.index_of("dock"), yard = kinds.index_of("naval_yard");
    struct Home {
        int32_t owner;
        bool sea;
        Vec2 position;
    };
    std::vector<Home> homes;
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.working(i) || b.type[i] < 0) continue;
        const bool sea = b.type[i] == dock || b.type[i] == yard;
        if (sea || b.type[i] == town || b.type[i] == settlement) homes.push_back({b.owner[i], sea, b.position[i]});
    }
    if (homes.empty()) return;

    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || w.unit_order[i] != NO_ORDER || w.target[i] != -1) continue;
        const double most = w.unit_improvements.hp_for(w.owner[i], w.type[i]);
        if (!(double(w.health[i]) < most)) continue;
        const bool ship = w.sea.is_ship(w, i);
        for (const Home &home : homes) {
            if (home.owner != w.owner[i] || home.sea != ship) continue;
            if (!(home.position.distance_squared_to(w.position(i)) <= REACH_SQUARED)) continue;
            w.health[i] = float(std::min(most, double(w.health[i]) + most * FRACTION_PER_SECOND * double(EVERY_STEPS) * DT));
            break;
        }
    }
}
