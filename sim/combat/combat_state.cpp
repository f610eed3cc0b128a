#include "sim/combat/combat_state.h"

#include <algorithm>
#include <limits>

#include "engine/core/numbers.h"
#include "sim/world.h"

namespace {
constexpr double CHASE_LIMIT = 20.0, DEFENSIVE_LIMIT = 6.0, WILD_LIMIT = 16.0, WILD_HOME = 4.0;
constexpr double RETURN_ARRIVED = 0.75;
constexpr int32_t SEARCH_INTERVAL = 5;
constexpr double HOLD_SEARCH_SLACK = 3.0, LEAST_SIGHT = 12.0;
constexpr double CHARGE_PACE = 0.5, CHARGE_SHOW_M = 4.0;
constexpr float FAR = std::numeric_limits<float>::infinity();
}  // namespace

int64_t CombatState::step(const World &w) { return w.step_index; }

void CombatState::unit(World &w, int32_t i) {
    if (anchor.size() < w.alive.size()) {
        const size_t count = w.alive.size();
        anchor.resize(count);
        returning.resize(count);
        self_acquired.resize(count);
        last_strike.resize(count, -1000);
        for (std::vector<int32_t> *column : {&swing_due, &swing_target, &swing_generation, &wall_cell, &wall_building,
                                             &down_until})
            column->resize(count, -1);
        run_m.resize(count);
    }
    anchor[i] = w.position(i);
    returning[i] = 0;
    self_acquired[i] = 0;
    last_strike[i] = -1000;
    sent_against.erase(i);
    swing_due[i] = -1;
    wall_cell[i] = -1;
    run_m[i] = 0.0f;
    down_until[i] = -1;
    ++(*living)[w.owner[i]];
}

void CombatState::died(World &w, int32_t i) {
    int32_t &count = (*living)[w.owner[i]];
    count = std::max(0, count - 1);
    swing_due[i] = -1;
    run_m[i] = 0.0f;
    down_until[i] = -1;
}

void CombatState::ordered(World &w, int32_t i) {
    returning[i] = 0;
    self_acquired[i] = 0;
    sent_against.erase(i);
    w.standstill.ordered(i);
    if (!w.wild(i)) anchor[i] = w.position(i);
}

bool CombatState::set_stance(World &w, std::span<const int32_t> units, std::string_view name) {
    const auto found = std::find(std::begin(STANCES), std::end(STANCES), name);
    if (found == std::end(STANCES)) return false;
    for (const int32_t i : units)
        if (i >= 0 && i < w.slot_count()) w.match_state.stance[i] = Stance(found - std::begin(STANCES));
    return true;
}

bool CombatState::passive(const World &w, int32_t i) const { return w.match_state.stance[i] == Stance::NO_ATTACK; }
bool CombatState::held(const World &w, int32_t i) const { return w.match_state.stance[i] == Stance::HOLD_GROUND; }
bool CombatState::stays(const World &w, int32_t i) const {
    if (!held(w, i)) return false;
    return w.unit_order[i] == ATTACK ? self_acquired[i] : !breaks_through(w, i);  // where he was sent he goes
}
bool CombatState::defensive(const World &w, int32_t i) const { return w.match_state.stance[i] == Stance::DEFENSIVE; }

bool CombatState::is_citizen(const World &w, int32_t i) const { return w.economy.is_citizen(w, i); }

double CombatState::leash(const World &w, int32_t i) const {
    return w.wild(i) ? WILD_LIMIT : defensive(w, i) ? DEFENSIVE_LIMIT : CHASE_LIMIT;
}

double CombatState::roams(const World &w, int32_t i) const {
    if (w.guard.has(i)) return Guard::LEASH_M;
    return w.unit_order[i] == ATTACK_MOVE && w.goal[i] >= 0 ? CHASE_LIMIT : leash(w, i);
}

double CombatState::sight_radius(const World &w, int32_t i) const {
    return std::max(LEAST_SIGHT, w.fog_sight_radius("units", w.type[i]));
}

double CombatState::hold_radius(const World &w, int32_t i) const {
    return w.unit_improvements.reach_for(w.owner[i], w.type[i]) + HOLD_SEARCH_SLACK;
}

bool CombatState::tension(const World &w, int32_t player) const {
    for (size_t p = 0; p < living->size(); ++p)
        if (int32_t(p) != player && (*living)[p] > 0) return true;
    if (*owners_step != w.step_index) {
        *owners_step = w.step_index;
        *owners = 0;
        const Buildings &b = w.building_state;
        for (int32_t i = 0; i < b.count(); ++i)
            if (b.alive[i]) *owners |= 1 << b.owner[i];
        w.count(Work::WHOLE_MAP_SCANS);
        w.count(Work::SCAN_BUILDING_ROWS, b.count());
    }
    return (*owners & ~(1 << player)) != 0;
}

void CombatState::tick(World &w, int32_t i) {
    if (returning[i]) return arrive(w, i);
    if (self_acquired[i] && w.unit_order[i] == ATTACK && double(w.position(i).distance_to(anchor[i])) > leash(w, i))
        return begin_return(w, i);
    make_way(w, i);
    if (passive(w, i)) return;
    if (siege_march(w, i)) return;
    const bool searching = (w.step_index + i) % SEARCH_INTERVAL == 0;
    if (self_acquired[i] && w.unit_order[i] == ATTACK) {
        if (searching && w.valid_target(i)) reconsider(w, i);
        return;
    }
    if (!waiting(w, i)) return;
    if (searching && tension(w, w.owner[i])) acquire(w, i);
    if (w.wild(i)) home(w, i);
}

bool CombatState::waiting(const World &w, int32_t i) const {
    if (w.unit_order[i] == NO_ORDER) return true;
    return w.unit_order[i] == ATTACK_MOVE && w.goal[i] == -1 && !w.valid_target(i);
}

void CombatState::acquire(World &w, int32_t i) {
    if (passive(w, i)) return;
    if (!w.wild(i)) anchor[i] = w.position(i);
    Timed timed(w.profile(), Bucket::TARGET_SEARCH);
    const TargetCode chosen = pick(w, i, held(w, i) ? hold_radius(w, i) : sight_radius(w, i));
    if (chosen != -1 && near_anchor(w, i, chosen)) claim(w, i, chosen);
}

TargetCode CombatState::pick(World &w, int32_t i, double radius) {
    if (const int32_t *building = sent_against.find(i)) {
        const TargetCode sought = building_target(*building);
        if (w.stands(sought) && w.combat_runtime.worth_a_look(w, i, sought)) return sought;  // now he gets at it
    }
    TargetCode chosen = w.combat_runtime.nearest(w, i, radius);
    const bool citizen = chosen >= 0 && is_citizen(w, chosen);
    if (chosen >= 0 && harmless(w, i, chosen)) {
        // Who attacks our own goes before who works or ferries.
        const int32_t attacker = threat(w, i, radius);
        if (attacker >= 0) return attacker;
    }
    if (chosen >= 0 && CombatSpread::melee(w, i) && !w.wild(i) && !is_citizen(w, i) && !in_reach(w, i, chosen) &&
        (spread.full(w, i, chosen, 1) || spread.walled(w, i, chosen))) {
        const int32_t better = spread.choose(w, i, radius, false, citizen);
        if (better >= 0) chosen = better;
    }
    return chosen;
}

// The nearest soldier within the radius who is after one of ours.
int32_t CombatState::threat(World &w, int32_t i, double radius) {
    const CombatTables &tables = w.combat_tables;
    const int32_t owner = w.owner[i];
    w.grid.query(w.x[i], w.z[i], radius, *near);
    int32_t best = -1;
    float nearest = FAR;
    for (const int32_t j : *near) {
        if (!w.alive[j] || !w.hostile(owner, w.owner[j]) || is_citizen(w, j)) continue;
        if (!(tables.selectable[w.type[i] * tables.kinds() + w.type[j]] > 0.0f)) continue;
        const TargetCode t = w.target[j];
        if (!w.stands(t) || w.hostile(owner, w.owner_of(t))) continue;
        const float distance = w.position(j).distance_squared_to(w.position(i));
        if (!(double(distance) <= radius * radius)) continue;
        if (!(distance < nearest || (distance == nearest && j < best))) continue;
        if (!w.combat_runtime.worth_a_look(w, i, j)) continue;
        best = j, nearest = distance;
    }
    return best;
}

bool CombatState::in_reach(const World &w, int32_t i, TargetCode t) const {
    const double distance = w.position(i).distance_to(w.position_of(t));
    return distance <= w.combat_runtime.attack_reach(w, i, t) + w.combat_runtime.contact(w, i, t) &&
           distance >= w.combat_tables.minimum_range[w.type[i]];
}

bool CombatState::near_anchor(const World &w, int32_t i, TargetCode t) const {
    if (held(w, i)) return in_reach(w, i, t);
    double limit = leash(w, i);
    if (defensive(w, i) || w.wild(i))
        limit += w.combat_runtime.attack_reach(w, i, t) + w.combat_runtime.contact(w, i, t, anchor[i]);
    return double(anchor[i].distance_to(w.position_of(t))) <= limit;
}

bool CombatState::harmless(const World &w, int32_t i, int32_t other) const { return is_citizen(w, other) || !can_hurt(w, other, i); }

bool CombatState::can_hurt(const World &w, int32_t i, TargetCode t) const {
    return t < 0 || w.combat_tables.amount(w.type[i], w.type[t]) > 0.0;
}

void CombatState::claim(World &w, int32_t i, TargetCode t) {
    if (!can_hurt(w, i, t)) return;
    if (!w.wild(i)) anchor[i] = w.position(i);
    returning[i] = 0;
    spread.take(w, i, t);
    w.unit_order[i] = ATTACK;
    self_acquired[i] = 1;
}

bool CombatState::breaks_through(const World &w, int32_t i) const {
    return w.unit_order[i] == ATTACK_MOVE && w.goal[i] >= 0 && is_building_target(w.target[i]) && !w.single_paths.reaches(w, i, w.goal[i]);
}

// Who stands beyond its reach, or leads it away, mustn't end a march.
bool CombatState::lets_go(const World &w, int32_t i) const {
    const TargetCode t = w.target[i];
    if (breaks_through(w, i)) return false;
    if (t < 0 && w.combat_runtime.goes_past(w, i, building_of(t))) return true;
    if (held(w, i)) return !in_reach(w, i, t);
    return !w.combat_runtime.worth_a_look(w, i, t) || leads_away(w, i, t);
}

bool CombatState::leads_away(const World &w, int32_t i, TargetCode t) const {
    if (t < 0) return false;
    const double beyond = double(anchor[i].distance_to(w.position(t))) - roams(w, i);
    if (beyond <= 0.0 || beyond <= w.combat_runtime.attack_reach(w, i, t) + w.combat_runtime.contact(w, i, t)) return false;
    return !(w.valid_target(t) && in_reach(w, t, w.target[t]));  // who fights doesn't run
}

// Whom he follows toward his goal doesn't lead him off his way.
void CombatState::keep_way(World &w, int32_t i, bool chases) {
    const int32_t goal = w.goal[i];
    const auto left = [&](Vec2 from) { return from.distance_squared_to(w.centre(goal)); };
    if (!chases || (goal >= 0 && left(w.position(i)) < left(anchor[i]))) anchor[i] = w.position(i);
}

// Whether there is something better to fight than what it chose for itself.
void CombatState::reconsider(World &w, int32_t i) {
    if (swinging(w, i)) return;
    const TargetCode t = w.target[i];
    if (!w.combat_runtime.worth_a_look(w, i, t)) return spread.take(w, i, -1);  // he has gone behind a wall
    if (w.wild(i)) return;
    TargetCode better;
    if (held(w, i)) {
        if (in_reach(w, i, t)) return;
        better = pick(w, i, hold_radius(w, i));
        if (better < 0 || !in_reach(w, i, better)) return;
    } else {
        if (t >= 0 && !harmless(w, i, t)) return;
        const double radius = sight_radius(w, i);
        better = threat(w, i, radius);
        if (better < 0 && is_building_target(t)) better = w.combat_runtime.nearest(w, i, radius, true);
        if (better == -1 || !near_anchor(w, i, better)) return;
    }
    if (better != t && can_hurt(w, i, better)) spread.take(w, i, better);
}

void CombatState::finished(World &w, int32_t i) {
    if (is_citizen(w, i) || returning[i] || (w.sky.active && w.sky.is_plane(w, i))) return;
    if (w.order_queue.has_waiting(w, i)) return;  // he knows what comes next
    if (tension(w, w.owner[i])) acquire(w, i);
}

void CombatState::fight_back(World &w, TargetCode victim, TargetCode attacker) {
    // An ally's stray shell is no reason to forget a march.
    if (victim < 0 || !w.stands(victim) || !w.stands(attacker) || !w.hostile(w.owner[victim], w.owner_of(attacker))) return;
    if (is_citizen(w, victim) || passive(w, victim) || w.step_index - last_strike[victim] < 1) return;
    if (w.valid_target(victim) && !turns_on(w, victim, attacker)) return;
    if (w.unit_order[victim] == MOVE && !returning[victim]) return;  // a retreat under fire is still one
    if (!w.combat_runtime.worth_a_look(w, victim, attacker)) return;
    if (w.unit_order[victim] != ATTACK_MOVE || w.goal[victim] < 0) return claim(w, victim, attacker);
    // On his way he strikes back and goes on afterwards.
    if (can_hurt(w, victim, attacker) && (!held(w, victim) || in_reach(w, victim, attacker))) spread.take(w, victim, attacker);
}

// Only from a building or somebody harmless that it chose by itself, and only on a soldier.
bool CombatState::turns_on(const World &w, int32_t victim, TargetCode attacker) const {
    if (attacker < 0 || is_citizen(w, attacker)) return false;
    if (!self_acquired[victim] || w.unit_order[victim] != ATTACK || swinging(w, victim)) return false;
    const TargetCode t = w.target[victim];
    return is_building_target(t) || harmless(w, victim, t);
}

void CombatState::begin_return(World &w, int32_t i) {
    returning[i] = 1;
    self_acquired[i] = 0;
    w.route_unit(i, w.cell_at(anchor[i]), anchor[i]);
}

void CombatState::arrive(World &w, int32_t i) {
    const bool there = double(w.position(i).distance_to(anchor[i])) <= RETURN_ARRIVED;
    if (!there) {
        const bool walks = w.unit_order[i] == MOVE && w.goal[i] >= 0 && !w.standstill.tries(w, i, Standstill::FORGET_POST);
        if (w.wild(i) || walks) return;
    }
    returning[i] = 0;
    if (w.unit_order[i] != NO_ORDER && w.unit_order[i] != MOVE) return;
    w.halt(i);
    if (!there) anchor[i] = w.position(i);
}

void CombatState::home(World &w, int32_t i) {
    if (w.unit_order[i] == NO_ORDER && !returning[i] && double(w.position(i).distance_to(anchor[i])) > WILD_HOME)
        begin_return(w, i);
}

void CombatState::begin_swing(World &w, int32_t i, TargetCode t, int32_t wind_up) {
    swing_due[i] = int32_t(w.step_index) + wind_up;
    swing_target[i] = t;
    swing_generation[i] = w.target_generation[i];
    w.emit({.kind = EventKind::SWING, .slot = i, .target = t, .due_step = swing_due[i] + 1});
}

bool CombatState::swinging(const World &w, int32_t i) const {
    return swing_due[i] > w.step_index && swing_target[i] == w.target[i] &&
           swing_generation[i] == w.target_generation[i];
}

TargetCode CombatState::landing(World &w, int32_t i) {
    const int32_t due = swing_due[i];
    if (due < 0 || due > w.step_index) return -1;
    swing_due[i] = -1;
    const bool same = swing_target[i] == w.target[i] && swing_generation[i] == w.target_generation[i];
    return due == w.step_index && same ? swing_target[i] : -1;
}

void CombatState::track_run(World &w, int32_t i) {
    const CombatTables &tables = w.combat_tables;
    if (!tables.charger[w.type[i]]) return;
    const MovementState &motion = w.movement.motion;
    if (motion.motion_step[i] == w.step_index - 1) {
        const double speed = motion.speed_now[i];
        if (speed >= CHARGE_PACE * tables.speed[w.type[i]]) run_m[i] = float(double(run_m[i]) + speed * DT);
    } else if (w.standstill.stands[i] > 0 && !swinging(w, i)) {
        run_m[i] = 0.0f;
    }
}

bool CombatState::charge_blow(World &w, int32_t i, TargetCode t) {
    const bool charged = t >= 0 && double(run_m[i]) >= w.combat_tables.charge_run;
    run_m[i] = 0.0f;
    return charged;
}

void CombatState::knock(World &w, int32_t victim, int32_t attacker) {
    const int32_t steps = w.combat_tables.knock_steps;
    if (steps <= 0) return;
    down_until[victim] = int32_t(w.step_index) + steps + 1;
    swing_due[victim] = -1;
    w.emit({.kind = EventKind::KNOCKED_DOWN, .slot = victim, .target = attacker, .amount = steps * DT});
}

void CombatState::charging(const World &w, std::vector<uint8_t> &out) const {
    out.assign(w.alive.size(), 0);
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!(run_m[i] >= float(CHARGE_SHOW_M)) || !w.alive[i]) continue;
        const TargetCode t = w.target[i];
        if (t < 0 || t >= w.slot_count() || !w.alive[t]) continue;
        const double distance = w.position(i).distance_to(w.position(t));
        const double left = distance - w.combat_runtime.attack_reach(w, i, t) - w.combat_runtime.contact(w, i, t);
        out[i] = double(run_m[i]) + std::max(0.0, left) >= w.combat_tables.charge_run;
    }
}

std::string CombatState::fault(const World &w) const {
    const size_t units = w.alive.size();
    for (const std::vector<int32_t> *column :
         {&last_strike, &swing_due, &swing_target, &swing_generation, &wall_cell, &wall_building, &down_until})
        if (column->size() != units) return "a column is of another length";
    if (anchor.size() != units || returning.size() != units || self_acquired.size() != units ||
        run_m.size() != units)
        return "a column is of another length";
    if (living->size() != size_t(w.player_count)) return "living doesn't count every seat";
    if (!spread.engaged->empty() && spread.engaged->size() > units) return "engaged is too long";
    const auto near_map = [&](Vec2 at) { return within(at.x, -100.0, w.map_size + 100.0) && within(at.z, -100.0, w.map_size + 100.0); };
    for (size_t i = 0; i < units; ++i) {
        if (wall_cell[i] < -2 || wall_cell[i] >= w.cell_count()) return "wall_cell lies off the map";
        if (wall_building[i] < -1 || wall_building[i] >= w.building_state.count()) return "wall_building doesn't stand";
        if (!near_map(anchor[i])) return "a post is unsound";
    }
    for (const auto &entry : sent_against)
        if (entry.key < 0 || entry.key >= int32_t(units) || entry.value < 0 || entry.value >= w.building_state.count())
            return "somebody is sent against nothing";
    for (const auto &building : wall_claims)
        for (const auto &cell : building.value)
            if (cell.value < 0 || cell.value >= int32_t(units)) return "a claim is nobody's";
    return "";
}
