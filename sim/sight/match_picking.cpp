#include "sim/sight/match_picking.h"

#include <cmath>

#include "sim/world.h"

PickResult pick(const World &w, int32_t player, Vec2 position, double radius) {
    using Kind = PickResult::Kind;
    PickResult result;
    if (player < 0 || player >= w.player_count || !(radius >= 0.0) || !std::isfinite(radius) || !position.is_finite()) {
        result.reason = "invalid_command";
        return result;
    }
    if (!w.fog_enabled) return result;

    // Whoever comes later must be strictly nearer, so units win ties with buildings, buildings with sites, sites with
    // trees, and the lower slot with the higher.
    double best = radius * radius;
    const auto take = [&](Kind kind, int32_t slot, int32_t generation, int32_t cell, Vec2 at) {
        const double distance = at.distance_squared_to(position);
        if (!(distance <= best) || (result.kind != Kind::NONE && !(distance < best))) return;
        result = {kind, slot, generation, cell, ""};
        best = distance;
    };
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || (w.match_state.visible_to[i] >> player & 1) == 0 || w.sky.landed(w, i)) continue;
        take(Kind::UNIT, i, w.generation[i], w.cell_at(w.position(i)), w.position(i));
    }
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i) {
        // Most stand too far away: sight is asked last.
        if (!b.alive[i] || !(double(b.position[i].distance_squared_to(position)) <= best)) continue;
        bool seen = b.owner[i] == player;
        for (const int32_t cell : b.cells(i)) seen = seen || w.fog.visible(player, w.centre(cell));
        if (seen) take(Kind::BUILDING, i, b.generation[i], b.cell[i], b.position[i]);
    }
    const MatchState &m = w.match_state;
    for (int32_t i = 0; i < int32_t(m.site_amount.size()); ++i) {
        if (!(m.site_amount[i] > 0.0f) || !(double(m.site_position[i].distance_squared_to(position)) <= best)) continue;
        if (w.fog.visible(player, m.site_position[i])) take(Kind::SITE, i, 0, w.cell_at(m.site_position[i]), m.site_position[i]);
    }
    const int32_t reach = int32_t(std::fmin(w.width, std::ceil(radius / CELL_SIZE)));
    const int32_t anchor = w.cell_at(position);
    const int32_t column = anchor % w.width, row = anchor / w.width;
    for (int32_t z = std::max(0, row - reach); z <= std::min(w.width - 1, row + reach); ++z) {
        for (int32_t x = std::max(0, column - reach); x <= std::min(w.width - 1, column + reach); ++x) {
            const int32_t cell = z * w.width + x;
            if (m.forest_wood[cell] > 0.0f && w.fog.visible(player, w.centre(cell)))
                take(Kind::FOREST, -1, 0, cell, w.centre(cell));
        }
    }
    return result;
}
