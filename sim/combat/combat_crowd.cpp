#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/det_math.h"
#include "sim/combat/combat_state.h"
#include "sim/world.h"

// How soldiers find room: places at a wall, making way, side steps round friends, and the march of idle siege engines.

namespace {
constexpr int32_t WALL_RETRY = 10, NO_SPOT = -2;
constexpr double WALL_INSET = 0.3, REACH_MARGIN = 0.1;
constexpr double MAKE_WAY_M = 4.0, SIDE_M = 5.0;             // how far a unit goes aside
constexpr int32_t MAKE_WAY_STEPS = 60, SIDE_STEPS = 12;      // and for how long
constexpr int32_t SIEGE_INTERVAL = 20, HUNT_URGENT = 100, STUCK_STEPS = 100;
constexpr double SIEGE_SEARCH = 220.0, HUNT_NEAR = 30.0, HUNT_FAR = 400.0;
constexpr float FAR = std::numeric_limits<float>::infinity();
}  // namespace

int32_t CombatState::wall_claim(int32_t i, int32_t building) const {
    return wall_building[i] == building && wall_cell[i] >= 0 ? wall_cell[i] : -1;
}

Vec2 CombatState::wall_point(const World &w, int32_t cell, int32_t building) const {
    const Vec2 centre = w.building_state.position[building];
    const double x = cell % w.width * CELL_SIZE, z = cell / w.width * CELL_SIZE;
    return {float(std::clamp(double(centre.x), x + WALL_INSET, x + CELL_SIZE - WALL_INSET)),
            float(std::clamp(double(centre.z), z + WALL_INSET, z + CELL_SIZE - WALL_INSET))};
}

bool CombatState::holds_wall(const World &w, int32_t holder, int32_t building, int32_t cell) const {
    return holder >= 0 && holder < w.slot_count() && w.alive[holder] && wall_building[holder] == building &&
           wall_cell[holder] == cell && w.target[holder] == building_target(building);
}

std::optional<Vec2> CombatState::wall_spot(World &w, int32_t i, int32_t building) {
    const int32_t claimed = wall_claim(i, building);
    if (claimed >= 0 && w.topology.is_open(w, claimed, w.owner[i])) return wall_point(w, claimed, building);
    if (wall_building[i] == building && wall_cell[i] == NO_SPOT && (w.step_index + i) % WALL_RETRY != 0) return std::nullopt;
    wall_cell[i] = -1;
    wall_building[i] = -1;

    const double reach = w.combat_runtime.attack_reach(w, i, building_target(building)) - REACH_MARGIN;
    OrderedMap<int32_t, int32_t> &claims = wall_claims[building];
    // In the water before a dock lie its pier and boats: only where no dry place can be reached does anybody stand there.
    bool reached = false;
    for (const bool in_water : {false, true}) {
        if (reached || !w.content_mode) break;
        for (const int32_t cell : w.economy.points.perimeter(w, i, building)) {
            const Vec2 spot = wall_point(w, cell, building);
            if (w.topology.sails(w, cell) != in_water || w.combat_runtime.building_gap(w, building, spot) > reach ||
                !w.single_paths.reaches(w, i, cell))
                continue;
            reached = true;
            const int32_t holder = claims.get(cell, -1);
            if (holder != i && holds_wall(w, holder, building, cell)) continue;
            claims[cell] = i;
            wall_cell[i] = cell;
            wall_building[i] = building;
            return spot;
        }
    }
    wall_building[i] = building;
    wall_cell[i] = NO_SPOT;
    return std::nullopt;
}

// Of all that stand between both sides, the one that lies nearest to the straight way. A few at a time find room before it.
TargetCode CombatState::barrier(const World &w, int32_t i, int32_t cell) const {
    constexpr int32_t ROOM = 4;
    constexpr double NEXT_M = 2.0;
    const SinglePaths::Start outside = w.single_paths.start_of(w, i), inside{outside.regions, cell};
    if (outside.reaches(cell) || w.domain_of(i) != LAND || is_citizen(w, i) || passive(w, i)) return -1;
    const Buildings &b = w.building_state;
    std::vector<int32_t> attackers(size_t(b.count()));
    for (int32_t j = 0; j < w.slot_count(); ++j)
        if (w.alive[j] && w.owner[j] == w.owner[i] && is_building_target(w.target[j])) ++attackers[size_t(building_of(w.target[j]))];
    TargetCode best = -1;
    double shortest = FAR;
    for (int32_t k = 0; k < b.count(); ++k) {
        if (!b.alive[k] || !w.hostile(w.owner[i], b.owner[k]) || !(w.combat_tables.amount(w.type[i], b.type[k], true) > 0.0)) continue;
        const double way = double(b.position[k].distance_to(w.position(i))) + double(b.position[k].distance_to(w.centre(cell))) +
                           attackers[size_t(k)] / ROOM * NEXT_M;
        if (way >= shortest) continue;
        const std::span<const int32_t> beside = w.economy.points.beside(w, k);
        const auto borders_on = [&](const SinglePaths::Start &side) {
            return std::any_of(beside.begin(), beside.end(), [&](int32_t at) { return side.reaches(at); });
        };
        if (borders_on(outside) && borders_on(inside)) best = building_target(k), shortest = way;
    }
    return best;
}

// Held up for long with enemies about, it goes a few metres aside first. Its order, goal and target stay.
void CombatState::make_way(World &w, int32_t i) {
    if (!w.standstill.tries(w, i, Standstill::MAKE_WAY) || w.standstill.went_aside(w, i)) return;
    if (held(w, i) || strikes(w, i) || !tension(w, w.owner[i])) return;
    if (w.valid_target(i)) {
        const TargetCode t = w.target[i];
        if (in_reach(w, i, t) || w.combat_runtime.too_near(w, i, t)) return;
        if (!w.combat_runtime.gets_at(w, i, t)) return spread.take(w, i, -1);  // who is shut off looks for another enemy
        w.standstill.go_aside(w, i, w.position_of(t), MAKE_WAY_M + 2.0 * (i % 3), MAKE_WAY_STEPS);
    } else if (w.goal[i] >= 0 && is_walk(w.unit_order[i])) {
        w.standstill.go_aside(w, i, w.movement.destination[i], MAKE_WAY_M + 2.0 * (i % 3), MAKE_WAY_STEPS);
    }
}

void CombatState::press(World &w, int32_t i) {
    const TargetCode t = w.target[i];
    if (t < 0 || !CombatSpread::melee(w, i) || w.wild(i) || held(w, i) || swinging(w, i) || is_citizen(w, i)) return;
    if (in_reach(w, i, t)) return;
    const bool free_hand = self_acquired[i] || w.unit_order[i] == ATTACK_MOVE;
    if (free_hand && (w.step_index + i) % 2 == 0) {
        const int32_t nearer = spread.in_reach(w, i);
        if (nearer >= 0 && nearer != t && can_hurt(w, i, nearer)) return spread.take(w, i, nearer);
    }
    if (w.standstill.goes_aside(w, i)) return;
    const bool circles = w.standstill.tries(w, i, Standstill::ROUND_CROWD) && spread.walk_point(w, i, t) == w.position(t);
    if (!circles && !w.standstill.tries(w, i, Standstill::ROUND_COMRADES)) return;
    if (free_hand && !w.standstill.went_aside(w, i)) {
        const double radius = std::max(12.0, w.unit_improvements.reach_for(w.owner[i], w.type[i]) + 4.0);
        const int32_t other = spread.choose(w, i, radius, false, is_citizen(w, t));
        if (other >= 0 && other != t && can_hurt(w, i, other) && (!self_acquired[i] || near_anchor(w, i, other)))
            return spread.take(w, i, other);
    }
    w.standstill.go_aside(w, i, w.position(t), SIDE_M, SIDE_STEPS);
}

// In worlds where nobody gives orders, idle units look for the enemy by themselves.
bool CombatState::siege_march(World &w, int32_t i) {
    if (!*hunt || (w.step_index + i) % SIEGE_INTERVAL != 0) return false;
    const CombatTables &tables = w.combat_tables;
    const int32_t row = w.type[i] * tables.kinds();
    const TargetCode t = w.target[i];
    const bool valid = w.valid_target(i);
    if (valid && (is_building_target(t) || tables.selectable[row + w.type[t]] > 0.0f)) return false;
    if (w.goal[i] >= 0 && w.standstill.stands[i] < SIEGE_INTERVAL) return false;
    if (is_citizen(w, i) || !tension(w, w.owner[i])) return false;
    if (siege_only->size() != size_t(tables.kinds())) {
        siege_only->assign(size_t(tables.kinds()), 1);
        for (int32_t k = 0; k < tables.kinds() * tables.kinds(); ++k)
            if (tables.hits[k] != 0.0f) (*siege_only)[k / tables.kinds()] = 0;
    }
    if ((*siege_only)[w.type[i]]) {
        int32_t building = w.combat_runtime.nearest_building(w, i, SIEGE_SEARCH);
        if (building < 0) building = w.combat_runtime.nearest_building(w, i, w.map_size * 1.5);
        if (building < 0) return false;
        w.target[i] = building_target(building);
        w.target_generation[i] = -1;
        w.unit_order[i] = ATTACK;
        self_acquired[i] = 0;
        return true;
    }
    int32_t chosen = w.combat_runtime.nearest(w, i, HUNT_NEAR, true);
    if (chosen < 0 && ((w.step_index + w.owner[i]) % 4 == 0 || w.standstill.stands[i] >= HUNT_URGENT))
        chosen = nearest_enemy_far(w, i);
    if (chosen < 0) return false;
    w.route_unit(i, w.cell_at(w.position(chosen)), w.position(chosen));
    w.unit_order[i] = ATTACK_MOVE;
    self_acquired[i] = 0;
    return true;
}

int32_t CombatState::nearest_enemy_far(const World &w, int32_t i) const {
    w.count(Work::WHOLE_MAP_SCANS);
    w.count(Work::SCAN_UNIT_ROWS, w.slot_count());
    const CombatTables &tables = w.combat_tables;
    const int32_t row = w.type[i] * tables.kinds();
    int32_t worthy = -1, other = -1;
    float worthy_distance = float(HUNT_FAR * HUNT_FAR), other_distance = worthy_distance;
    for (int32_t j = 0; j < w.slot_count(); ++j) {
        if (!w.alive[j] || w.owner[j] == w.owner[i]) continue;
        const float distance = w.position(j).distance_squared_to(w.position(i));
        const bool selectable = tables.selectable[row + w.type[j]] > 0.0f;
        int32_t &best = selectable ? worthy : other;
        float &least = selectable ? worthy_distance : other_distance;
        if (distance < least || (best < 0 && distance == least)) best = j, least = distance;
    }
    return worthy >= 0 ? worthy : other;
}

CombatState::StuckStats CombatState::stuck_stats(const World &w) const {
    StuckStats stats;
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || w.goal[i] < 0) continue;
        ++stats.living_with_goal;
        stats.stuck_100_steps += w.standstill.stands[i] >= STUCK_STEPS && w.step_index - last_strike[i] >= STUCK_STEPS;
    }
    return stats;
}
