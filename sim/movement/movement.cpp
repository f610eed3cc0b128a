#include "sim/movement/movement.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/numbers.h"
#include "sim/movement/idle_settle.h"
#include "sim/world.h"

// A unit's life.

void Movement::spawned(World &w, int32_t slot, int32_t kind, bool ship) {
    const double span = w.combat_tables.span[kind];
    double &widest = ship ? *body_max_sea : *body_max_land;
    widest = std::max(widest, span);
    if (size_t(slot) >= destination.size()) {
        destination.resize(size_t(slot) + 1);
        came_from->resize(size_t(slot) + 1);
        march_group.resize(size_t(slot) + 1);
    }
    leaving.erase(slot);
    (*came_from)[slot] = NOWHERE;
    march_group[slot] = -1;
}

// Who is born half inside a friend is pushed out.
void Movement::born(World &w, int32_t i) {
    const Kind &own = kind_of(w, i);
    if (own.body <= 0.0f) return;
    const Vec2 at = w.position(i);
    for (int32_t j = 0; j < w.slot_count(); ++j) {
        if (j == i || !w.alive[j] || w.owner[j] != w.owner[i]) continue;
        if (std::fabs(w.x[j] - w.x[i]) >= own.span + kind_of(w, j).span) continue;
        if (w.sky.active && w.sky.is_plane(w, j) != w.sky.is_plane(w, i)) continue;
        if (!gap(w, i, at, j, w.position(j)).deep()) continue;
        w.standstill.among[i] = Standstill::PARTING;
        return;
    }
}

void Movement::boundary(World &w) { IdleSettle::boundary(w); }

// A goal has ended, by arrival or by giving up. An attack-move stays without one.
void Movement::end_move(World &w, int32_t slot) {
    w.goal[slot] = -1;
    if (w.unit_order[slot] == MOVE) w.unit_order[slot] = NO_ORDER;
    w.single_paths.finish(w, slot);
}

bool Movement::need_move(World &w, int32_t i, Vec2 pursuit, bool combat) {
    const int32_t goal = w.goal[i];
    if (!combat && goal >= 0) {
        if (w.position(i).distance_to(destination[i]) <= ARRIVED_M) {
            end_move(w, i);
            // A friend may stand on the same spot. Citizens then look for another place; soldiers stay, and he makes room.
            if (w.content_mode && w.topology.domain != AIR && !kind_of(w, i).citizen) step_aside(w, i);
        } else if (w.topology.domain != AIR) {
            if (w.group_fields.uses(w, i, goal)) {
                const PathField *field = w.group_fields.field(w, goal, w.owner[i]);
                if ((!field || !field->complete) && !w.group_fields.shared_ready(w, i)) return false;
            } else if (w.single_paths.waiting(w, i) && w.single_paths.requested[i] == goal) {
                return false;
            }
        }
    }
    return motion.need(w, i, pursuit, combat);
}

// Bodies: a circle, or two on the unit's axis.

double Movement::walking_speed(const World &w, int32_t slot) const {
    return w.unit_improvements.speed_for(w.owner[slot], w.type[slot]);
}

double Movement::spot_gap(const World &w, int32_t kind) const {
    constexpr double HULL_SHARE = 0.3, HULL_GAP_M = 0.5;  // ships lie far apart
    constexpr double MACHINE_M = 1.0, MACHINE_LENGTHS = 4.5;  // and guns and tanks are longer than their bodies, too
    const CombatTables &tables = w.combat_tables;
    if (w.sea.ship_kind(w, kind)) return tables.body[kind] / HULL_SHARE + HULL_GAP_M;
    return tables.body[kind] >= MACHINE_M && tables.half[kind] > 0.0f ? tables.body[kind] * MACHINE_LENGTHS : 2.0 * tables.span[kind];
}

const Movement::Kind *Movement::all_kinds(const World &w) const {
    const CombatTables &tables = w.combat_tables;
    if (kinds->size() != size_t(tables.kinds())) {
        const std::vector<Motion::Rates> rates = Motion::rates_of(tables);
        kinds->resize(rates.size());
        for (size_t k = 0; k < rates.size(); ++k)
            (*kinds)[k] = {rates[k], tables.body[k], tables.side[k], tables.half[k], tables.span[k],
                           uint8_t(w.content_mode && k < w.economy.citizen.size() && w.economy.citizen[k])};
    }
    return kinds->data();
}

const Movement::Kind &Movement::kind_of(const World &w, int32_t slot) const { return all_kinds(w)[w.type[slot]]; }

Vec2 Movement::axis(const World &w, int32_t slot) const {
    if (size_t(slot) >= axis_facing->size()) {
        axis_facing->resize(w.alive.size(), std::numeric_limits<float>::quiet_NaN());
        axis_of->resize(w.alive.size());
    }
    if ((*axis_facing)[slot] != w.facing[slot]) {
        (*axis_facing)[slot] = w.facing[slot];
        (*axis_of)[slot] = DetMath::sin_cos(w.facing[slot]);
    }
    return (*axis_of)[slot];
}

Movement::Body Movement::body_at(const World &w, int32_t slot, const Kind &kind, Vec2 at) const {
    if (kind.half <= 0.0f) return {{at, {}}, 1};
    const Vec2 arm = axis(w, slot) * kind.half;
    return {{at + arm, at - arm}, 2};
}

Movement::Gap Movement::gap(const World &w, int32_t a, Vec2 at_a, int32_t b, Vec2 at_b) const {
    const Kind &kind_a = kind_of(w, a), &kind_b = kind_of(w, b);
    const double spacing = kind_a.side + kind_b.side;
    if (kind_a.half <= 0.0f && kind_b.half <= 0.0f) return {at_a - at_b, spacing};
    return {nearest_gap(body_at(w, a, kind_a, at_a), body_at(w, b, kind_b, at_b)), spacing};
}

Vec2 Movement::nearest_gap(const Body &a, const Body &b) {
    Vec2 least = a.circles[0] - b.circles[0];
    for (int32_t i = 0; i < a.count; ++i)
        for (int32_t j = 0; j < b.count; ++j) {
            const Vec2 offset = a.circles[i] - b.circles[j];
            if (offset.length_squared() < least.length_squared()) least = offset;
        }
    return least;
}

double Movement::widest_body(const World &w) const { return w.topology.domain == WATER ? *body_max_sea : *body_max_land; }

// The living around a point, as they stood when the step's grid was made. Nobody bumps into who lives in another element, a
// soldier on the beach into a ship before it, nor into who sits in shelter.
void Movement::find_near(const World &w, Vec2 at, double radius, std::vector<int32_t> &out) const {
    w.grid.query(at.x, at.z, radius, out);
    std::erase_if(out, [&](int32_t j) { return !w.alive[j] || w.domain_of(j) != w.topology.domain || w.structures.tasks.sheltered(w, j); });
}

std::string Movement::fault(const World &w) const {
    if (std::string wrong = motion.fault(w); !wrong.empty()) return wrong;
    const size_t slots = w.alive.size();
    if (destination.size() != slots) return "destination doesn't fit the units";
    if (came_from->size() != slots) return "came_from doesn't fit the units";
    if (march_group.size() != slots) return "march_group doesn't fit the units";
    for (const double metres : {maximum_step, *body_max_land, *body_max_sea})
        if (!within(metres, 0.0, 1000.0)) return "a body or a step of no such unit";
    for (const auto &entry : marches)
        if (entry.value.goal < -1 || entry.value.goal >= w.cell_count() || !within(entry.value.speed, 0.0, 1000.0))
            return "a march leads nowhere";
    for (const auto &way : leaving)
        if (way.key < 0 || size_t(way.key) >= slots || !w.on_map(way.value.spot)) return "somebody leaves for nowhere";
    for (size_t i = 0; i < slots; ++i) {
        const auto near_map = [&](float metres) { return within(metres, -100.0, w.map_size + 100.0); };
        if (!near_map(destination[i].x) || !near_map(destination[i].z)) return "destination lies far off the map";
        if (march_group[i] >= 0 && !marches.contains(march_group[i])) return "march_group names a group that isn't there";
    }
    return "";
}
