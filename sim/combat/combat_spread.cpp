#include "sim/combat/combat_spread.h"

#include <algorithm>
#include <cmath>

#include "engine/core/det_math.h"
#include "sim/world.h"

namespace {
constexpr double ROOM_SHARE = 1.5;
constexpr int32_t ROOM_MIN = 2, ROOM_MAX = 8;
constexpr double CROWD_M = 0.75;  // per attacker already there
constexpr double FULL_M = 3.0;
constexpr double KEEP_M = 1.0;    // in favour of the present target
constexpr double REACH_SLACK_M = 2.0;
constexpr int32_t PLACES = 12;
constexpr double PLACE_EDGE_M = 0.15, PLACE_GAP_M = 0.05, PLACE_SLACK_M = 0.1, PLACE_QUERY_M = 2.0;
constexpr float LOOK_SQUARED = 36.0f;
constexpr double MY_SIDE = 1.6;   // radians either way

double turn_of(int32_t place) {
    return (place % 2 == 0 ? -((place + 1) / 2) : (place + 1) / 2) * DetMath::TAU / PLACES;
}
}  // namespace

bool CombatSpread::melee(const World &w, int32_t slot) {
    const std::vector<uint8_t> &touches = w.combat_tables.touches;
    return size_t(w.type[slot]) < touches.size() && touches[w.type[slot]];
}

bool CombatSpread::counts(const World &w, int32_t slot) const {
    return MatchApi::valid_ref(w, {w.target[slot], w.target_generation[slot]});
}

void CombatSpread::count(const World &w) const {
    if (*counted_step == w.step_index + 1 && engaged->size() == w.alive.size()) return;
    *counted_step = w.step_index + 1;  // 0: never
    engaged->assign(w.alive.size(), 0);
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.alive[i] && w.target[i] >= 0 && melee(w, i) && counts(w, i)) ++(*engaged)[w.target[i]];
}

int32_t CombatSpread::others(const World &w, int32_t slot, TargetCode target) const {
    count(w);
    if (target < 0 || size_t(target) >= engaged->size()) return 0;
    const bool mine = w.target[slot] == target && melee(w, slot) && counts(w, slot);
    return std::max(0, (*engaged)[target] - int32_t(mine));
}

int32_t CombatSpread::room(const World &w, int32_t slot, int32_t target) const {
    const std::vector<float> &body = w.combat_tables.body;
    if (body.empty()) return ROOM_MIN + 1;
    const double own = std::max(0.2, double(body[w.type[slot]]));
    const double fits = std::round(ROOM_SHARE * (double(body[w.type[target]]) + own) / own);
    return std::clamp(int32_t(fits), ROOM_MIN, ROOM_MAX);
}

bool CombatSpread::full(const World &w, int32_t slot, TargetCode target, int32_t spare) const {
    return target >= 0 && others(w, slot, target) + spare >= room(w, slot, target);
}

void CombatSpread::take(World &w, int32_t slot, TargetCode target) {
    count(w);
    const bool by_hand = melee(w, slot);
    if (by_hand && counts(w, slot) && (*engaged)[w.target[slot]] > 0) --(*engaged)[w.target[slot]];
    w.target[slot] = target;
    w.target_generation[slot] = target >= 0 ? w.generation[target] : -1;
    if (by_hand && target >= 0) ++(*engaged)[target];
}

// The nearest, more or less: those that can be killed before those that can only be scratched, then by metres with a
// few more for a crowd. Whether somebody has a free place on this side takes a search, so only the best are asked.
int32_t CombatSpread::choose(const World &w, int32_t slot, double radius, bool reach_only, bool citizens) const {
    count(w);
    const CombatTables &tables = w.combat_tables;
    const int32_t row = w.type[slot] * tables.kinds();
    std::vector<Candidate> &weighed = *candidates;
    weighed.clear();
    const bool shoots = tables.shot_speed[w.type[slot]] > 0.0f;  // then the ground counts too
    const double by_hand = w.unit_improvements.reach_for(w.owner[slot], w.type[slot]);
    int32_t best_tier = 1;
    for (const int32_t j : w.grid.query(w.x[slot], w.z[slot], radius, *near)) {
        if (!w.alive[j] || !w.hostile(w.owner[slot], w.owner[j])) continue;
        const int32_t pair = row + w.type[j];
        const int32_t tier = tables.selectable[pair] > 0.0f ? 0 : tables.hits[pair] > 0.0f ? 1 : 2;
        if (tier > best_tier || (!citizens && w.economy.is_citizen(w, j)) || w.combat_runtime.hidden(w, slot, j))
            continue;
        const double distance = w.position(slot).distance_to(w.position(j));
        const double reach = shoots ? w.combat_runtime.attack_reach(w, slot, j) : by_hand;
        const bool within = distance <= reach + w.combat_runtime.contact(w, slot, j);
        if (reach_only && !within) continue;
        if (tier < best_tier) weighed.clear();
        best_tier = tier;
        const int32_t crowd = others(w, slot, j);
        const bool no_room = !within && crowd >= room(w, slot, j);
        const double score = distance + (no_room ? FULL_M : CROWD_M * crowd) - (w.target[slot] == j ? KEEP_M : 0.0);
        weighed.push_back({score, j, within || no_room});
    }
    const auto better = [](const Candidate &a, const Candidate &b) {
        return a.score != b.score ? a.score < b.score : a.slot < b.slot;
    };
    if (weighed.empty()) return -1;
    // Whoever lies farther behind than a search can change is out.
    const double most = std::min_element(weighed.begin(), weighed.end(), better)->score + FULL_M;
    std::erase_if(weighed, [&](const Candidate &candidate) { return candidate.score > most; });
    while (true) {
        const auto best = std::min_element(weighed.begin(), weighed.end(), better);
        if (best == weighed.end()) return -1;
        if (!w.combat_runtime.gets_at(w, slot, best->slot)) {
            weighed.erase(best);
        } else if (best->sure || !walled(w, slot, best->slot)) {
            return best->slot;
        } else {
            best->score += FULL_M;
            best->sure = true;
        }
    }
}

int32_t CombatSpread::in_reach(const World &w, int32_t slot) const {
    const double reach = w.unit_improvements.reach_for(w.owner[slot], w.type[slot]);
    return choose(w, slot, reach + REACH_SLACK_M + w.combat_tables.body[w.type[slot]], true);
}

Vec2 CombatSpread::walk_point(const World &w, int32_t attacker, int32_t target) const {
    const Vec2 centre = w.position(target);
    if (!melee(w, attacker) || centre.distance_squared_to(w.position(attacker)) > LOOK_SQUARED) return centre;
    if (*asked_attacker != attacker || *asked_target != target || *asked_step != w.step_index) {
        *asked_attacker = attacker;
        *asked_target = target;
        *asked_step = w.step_index;
        *answer = place(w, attacker, target, DetMath::PI);
    }
    return answer->value_or(centre);
}

bool CombatSpread::walled(const World &w, int32_t slot, int32_t target) const {
    if (target < 0 || !melee(w, slot) || w.position(target).distance_squared_to(w.position(slot)) > LOOK_SQUARED)
        return false;
    return !place(w, slot, target, MY_SIDE);
}

// The first free place in the ring, tried straight before the attacker and then alternately to either side.
std::optional<Vec2> CombatSpread::place(const World &w, int32_t slot, int32_t target, double side) const {
    static const std::vector<Vec2> TURNS = [] {
        std::vector<Vec2> turns;
        for (int32_t k = 0; k < PLACES; ++k) turns.push_back(DetMath::from_angle(turn_of(k)));
        return turns;
    }();
    const Vec2 centre = w.position(target);
    const Vec2 away = w.position(slot) - centre;
    if (away.length_squared() < 0.0001f) return std::nullopt;
    const std::vector<float> &body = w.combat_tables.body;
    const double own = body[w.type[slot]];
    const double reach = w.combat_runtime.attack_reach(w, slot, target) + w.combat_runtime.contact(w, slot, target);
    const double ring =
        std::min(std::max(reach - PLACE_EDGE_M, own + double(body[w.type[target]]) + PLACE_GAP_M), reach - 0.02);
    // Most of those around stand too far off to touch the ring.
    std::vector<Body> &bodies = *in_the_way;
    bodies.clear();
    for (const int32_t other : w.grid.query(centre.x, centre.z, ring + own + PLACE_QUERY_M, *near)) {
        const double b = body[w.type[other]];
        if (other == slot || other == target || !w.alive[other] || !(b > 0.0)) continue;
        const double apart = own + b - PLACE_SLACK_M, far = ring + apart + 0.01;
        const Vec2 at = w.position(other);
        if (double(at.distance_squared_to(centre)) < far * far) bodies.push_back({at, apart * apart});
    }
    const Vec2 ahead = away.normalised();
    for (int32_t k = 0; k < PLACES && std::fabs(turn_of(k)) <= side + 0.001; ++k) {
        const Vec2 turn = TURNS[size_t(k)];
        const Vec2 p = centre + Vec2{ahead.x * turn.x - ahead.z * turn.z, ahead.x * turn.z + ahead.z * turn.x} * ring;
        const bool taken = std::any_of(bodies.begin(), bodies.end(), [&](const Body &other) {
            return double(other.at.distance_squared_to(p)) < other.apart_squared;
        });
        if (!taken && w.passable(p, w.owner[slot])) return p;
    }
    return std::nullopt;
}
