#include "sim/work/citizen_reach.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "data/lists.h"
#include "engine/core/contains.h"
#include "sim/buildings/footprint.h"
#include "sim/ways/cells_near.h"
#include "sim/world.h"

namespace {

constexpr int32_t MARGIN = 2;            // cells round the footprint where somebody may appear
constexpr double OCCUPIED_METRES = 0.6;  // how near the centre of a cell somebody takes it up
constexpr double BERTH_METRES = 20.0;    // how far from the building's edge a ship may lie that has just been launched

Vec2 wanted_birth(const World &w, int32_t building, const CellBox &box) {
    const Buildings &b = w.building_state;
    if (b.rally_kind[building] != RallyKind::NONE) return b.rally_position[building];
    const double side = CELL_SIZE;
    const Vec2 middle{float((box.low.x + box.high.x + 1) * 0.5 * side), float((box.low.z + box.high.z + 1) * 0.5 * side)};
    const int32_t water =
        Reach::facing_water(w, building) ? w.structures.placement.facing_side(w, b.cells(building)) : -1;
    if (water == 1) return {float((box.high.x + 1.5) * side), middle.z};
    if (water == 2) return {middle.x, float((box.low.z - 0.5) * side)};
    if (water == 3) return {float((box.low.x - 0.5) * side), middle.z};
    return {middle.x, float((box.high.z + 1.5) * side)};
}

}  // namespace

double Reach::footprint_distance(const World &w, int32_t slot, int32_t building) {
    const CellRect *box = w.economy.points.box(w, building);
    const Vec2 p = w.position(slot);
    return box ? double(p.distance_to(box->nearest(p))) : std::numeric_limits<double>::infinity();
}

bool Reach::building(const World &w, int32_t slot, int32_t building) {
    return footprint_distance(w, slot, building) <= BUILDING_METRES + EPS && w.passable(w.position(slot), w.owner[slot]);
}

void Reach::stop(World &w, int32_t slot) {
    const bool walked = w.goal[slot] >= 0;
    w.halt(slot);
    w.economy.points.cancel(slot);
    w.standstill.stands[slot] = 0;
    w.movement.rest(w, slot, walked);
}

bool Reach::facing_water(const World &w, int32_t building) {
    const Value &row = w.content().buildings().row(w.building_state.type[building]);
    if (row["placement"].text() != "shore") return false;
    return lists(row["dropoff"], "food") || !row["trains"].list().empty();
}

Vec2 Reach::birth(const World &w, int32_t building) {
    const std::span<const int32_t> footprint = w.building_state.cells(building);
    if (footprint.empty()) return NOWHERE;
    const CellBox box = box_of(footprint, w.width);
    const Vec2 wanted = wanted_birth(w, building, box);
    const CellBox search{{std::max(0, box.low.x - MARGIN), std::max(0, box.low.z - MARGIN)},
                         {std::min(w.width - 1, box.high.x + MARGIN), std::min(w.width - 1, box.high.z + MARGIN)}};
    const int32_t across = search.size().x;
    std::vector<uint8_t> occupied(size_t(across * search.size().z), 0);
    const auto occupied_at = [&](int32_t x, int32_t z) -> uint8_t & {
        return occupied[(z - search.low.z) * across + x - search.low.x];
    };

    const auto first = [](float at, int32_t low) {
        return std::max(low, int32_t(std::ceil((double(at) - OCCUPIED_METRES) / CELL_SIZE - 0.5)));
    };
    const auto last = [](float at, int32_t high) {
        return std::min(high, int32_t(std::floor((double(at) + OCCUPIED_METRES) / CELL_SIZE - 0.5)));
    };
    for (int32_t unit = 0; unit < w.slot_count(); ++unit) {
        if (!w.alive[unit]) continue;
        const Vec2 at = w.position(unit);
        for (int32_t z = first(at.z, search.low.z); z <= last(at.z, search.high.z); ++z)
            for (int32_t x = first(at.x, search.low.x); x <= last(at.x, search.high.x); ++x)
                if (double(at.distance_squared_to(w.centre(z * w.width + x))) <= OCCUPIED_METRES * OCCUPIED_METRES)
                    occupied_at(x, z) = 1;
    }

    // The nearest cell, and the nearest one where nobody stands: that one wins however far it is.
    const int32_t owner = w.building_state.owner[building];
    std::vector<int32_t> nooks;
    const auto nearest = [&] {
        int32_t best[2] = {-1, -1};
        float best_distance[2] = {};
        for (int32_t z = search.low.z; z <= search.high.z; ++z) {
            for (int32_t x = search.low.x; x <= search.high.x; ++x) {
                const int32_t cell = z * w.width + x;
                if (contains(footprint, cell) || contains(nooks, cell) || !w.topology.is_open(w, cell, owner)) continue;
                const float distance = w.centre(cell).distance_squared_to(wanted);
                for (const int32_t free : {0, 1}) {
                    if (free && occupied_at(x, z)) continue;
                    if (best[free] >= 0 && distance >= best_distance[free]) continue;
                    best[free] = cell;
                    best_distance[free] = distance;
                }
            }
        }
        return best[1] >= 0 ? best[1] : best[0];
    };
    const int32_t wished = nearest();
    int32_t cell = wished;
    while (cell >= 0) {
        const std::vector<int32_t> nook = w.topology.nook(w, cell, owner);
        if (nook.empty()) break;
        nooks.insert(nooks.end(), nook.begin(), nook.end());
        cell = nearest();
    }
    if (cell < 0) cell = wished;  // there is nothing but nooks
    return cell < 0 ? NOWHERE : w.centre(cell);
}

Vec2 Reach::berth(const World &w, int32_t building, int32_t ship_kind) {
    const Vec2 edge = birth(w, building);
    const CellRect *box = w.economy.points.box(w, building);
    if (!edge.is_finite() || !box) return edge;
    const int32_t owner = w.building_state.owner[building];
    const double gap = w.movement.spot_gap(w, ship_kind);
    std::vector<std::pair<Vec2, double>> hulls;  // and how far from each to stay
    for (int32_t unit = 0; unit < w.slot_count(); ++unit) {
        if (!w.alive[unit] || !w.sea.is_ship(w, unit)) continue;
        const double apart = std::max(gap, w.movement.spot_gap(w, w.type[unit]));
        if (double(w.position(unit).distance_to(edge)) < BERTH_METRES + apart) hulls.push_back({w.position(unit), apart});
    }
    const int32_t berth = nearest_near(w.width, w.cell_at(edge), BERTH_METRES, [&](int32_t cell) {
        const Vec2 at = w.centre(cell);
        return w.topology.is_open(w, cell, owner) && double(at.distance_to(box->nearest(at))) >= 0.5 * gap &&
               std::none_of(hulls.begin(), hulls.end(), [&](const auto &hull) { return double(at.distance_to(hull.first)) < hull.second; }) &&
               w.movement.line_open(w, edge, at, owner);
    });
    return berth < 0 ? edge : w.centre(berth);
}
