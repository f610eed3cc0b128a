#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "sim/movement/movement.h"
#include "sim/world.h"

// Idle friends make room. Whoever has something to do, holds his ground or stands in his rank doesn't.

bool Movement::idle_friend(const World &w, int32_t i, int32_t j) const {
    return j >= 0 && w.alive[j] && w.owner[j] == w.owner[i] && (w.unit_order[j] == NO_ORDER || w.unit_order[j] == ATTACK_MOVE) &&
           w.goal[j] < 0 && w.target[j] == -1;
}

// Pushes j out of the way of unit i, which wants to stand at `candidate`. A pushed friend may push one more.
bool Movement::nudge(World &w, int32_t i, int32_t j, Vec2 candidate, int32_t depth) {
    if (!idle_friend(w, i, j)) return false;
    if (kind_of(w, j).citizen && w.match_state.task[j] != Task::IDLE) return false;
    if (w.combat_state.held(w, j) || w.formation.rooted(w, j) || leaves(w, j)) return false;

    const Vec2 at = w.position(j);
    const Vec2 travel = candidate - w.position(i);
    const Gap between = gap(w, j, at, i, candidate);
    const double need = between.spacing - between.offset.length() + 0.02;
    const Vec2 away = between.offset.length_squared() < 0.000001 ? travel.perpendicular() : between.offset;
    const double length = std::max(need, 0.05);

    // A soldier shoulders him off to the side of his lane, a little forward, before pushing him straight on.
    if (depth == 0 && !kind_of(w, i).citizen && travel.length_squared() > 0.000001) {
        const Vec2 ahead = travel.normalised();
        Vec2 side = ahead.perpendicular();
        const float lean = side.dot(at - w.position(i));
        if (lean < 0.0f || (lean == 0.0f && j % 2 == 1)) side = -side;
        const Vec2 aside = as_far_as(w, j, at + (side * 0.9 + ahead * 0.44) * length);
        if (can_cross(w, at, aside, w.owner[j]) && nudge_to(w, i, j, at, aside, 0)) return true;
    }
    const Vec2 q = as_far_as(w, j, at + away.normalised() * length);
    return can_cross(w, at, q, w.owner[j]) && nudge_to(w, i, j, at, q, depth);
}

// Moves j unless that brings it deeper into somebody who doesn't give way in turn.
bool Movement::nudge_to(World &w, int32_t i, int32_t j, Vec2 at, Vec2 to, int32_t depth) {
    if (to == at) {  // it has gone as far as it can in this step
        now->has_gone = true;
        return false;
    }
    std::vector<int32_t> &near = depth == 0 ? now->near_nudged : now->near_chained;
    find_near(w, to, kind_of(w, j).span + widest_body(w) + std::max(maximum_step, 0.15), near);
    for (const int32_t k : near) {
        if (k == i || k == j) continue;
        const Gap after = gap(w, j, to, k, w.position(k));
        if (after.clear()) continue;
        if (after.offset.length_squared() >= gap(w, j, at, k, w.position(k)).offset.length_squared()) continue;
        if (depth > 0 || !nudge(w, j, k, to, 1) || !gap(w, j, to, k, w.position(k)).clear()) return false;
    }
    w.x[j] = to.x;
    w.z[j] = to.z;
    w.standstill.wake(j);
    return true;
}

void Movement::step_aside(World &w, int32_t i) {
    const Vec2 at = w.position(i);
    find_near(w, at, kind_of(w, i).span + *body_max_land, now->near);
    for (int32_t tries = 0; tries < 3; ++tries) {
        const int32_t j = inside_friend(w, i, at);
        if (j < 0) return;
        now->has_gone = false;
        if (nudge(w, i, j, at)) continue;
        // Who has gone as far as he can is pushed on in the next step.
        if (now->has_gone && !kind_of(w, i).citizen) w.standstill.among[i] = Standstill::PARTING;
        return;
    }
}

bool Movement::crowded_out(World &w, int32_t i) {
    step_aside(w, i);
    return std::any_of(now->near.begin(), now->near.end(), [&](int32_t j) {
        return j != i && w.owner[j] == w.owner[i] && w.goal[j] < 0 && gap(w, i, w.position(i), j, w.position(j)).deep();
    });
}

// Who has long been stuck behind an idle friend near his spot has arrived.
bool Movement::wedged_arrival(World &w, int32_t i, Vec2 old, Vec2 desired, int32_t wedge) {
    constexpr double WEDGED_SPOT_M = 24.0;
    if (w.goal[i] < 0 || w.unit_order[i] != MOVE || !w.standstill.tries(w, i, Standstill::STAY)) return false;
    if (old.distance_to(desired) > WEDGED_SPOT_M || !idle_friend(w, i, wedge)) return false;
    if ((w.position(wedge) - old).dot(desired - old) <= 0.0f) return false;
    end_move(w, i);
    return true;
}

// Turning on the spot.

bool Movement::face(World &w, int32_t i, Vec2 target) {
    const Vec2 way = target - w.position(i);
    if (way.length_squared() < 0.0001) return true;
    const double bend = Motion::wrap(Motion::heading_of(way) - w.facing[i]);
    const double most = kind_of(w, i).rates.turn * DT;
    w.facing[i] = float(Motion::wrap(w.facing[i] + clamped(bend, -most, most)));
    return std::fabs(bend) <= most;
}

// A unit that stands, or nearly, turns toward a course far off its heading before it walks.
bool Movement::pivot(World &w, int32_t i, Vec2 course) {
    const Motion::Rates &rates = kind_of(w, i).rates;
    const double before = motion.speed_before(i, w.step_index);
    if (before - rates.brake * DT > 0.0) return false;
    const double bend = Motion::wrap(Motion::heading_of(course) - w.facing[i]);
    if (std::fabs(bend) <= rates.stop) return false;
    const double turn = clamped(bend, -rates.turn * DT, rates.turn * DT);
    w.facing[i] = float(Motion::wrap(w.facing[i] + turn));
    motion.moved(i, w.step_index, before, 0.0, turn);
    if (w.animation[i] != Anim::CARRY) w.set_animation(i, Anim::WALK);
    return true;
}

// The part of a straight way that the unit can still go in this step: several friends may push it, before its own turn and after.
Vec2 Movement::as_far_as(const World &w, int32_t i, Vec2 to) const {
    const Vec2 at = w.position(i);
    if (!w.grid.knows(i)) return at;  // the units' turn has yet to come
    const Vec2 start = w.grid.place_of(i);
    const double most = walking_speed(w, i) * DT;
    if (start.distance_squared_to(to) <= most * most + 0.00001) return to;
    const Vec2 way = to - at, gone = at - start;
    const double a = way.length_squared(), b = gone.dot(way), c = double(gone.length_squared()) - most * most;
    if (a <= 0.0 || c >= 0.0) return at;
    return at + way * ((std::sqrt(b * b - a * c) - b) / a);
}

// Nothing stands in the way of an aircraft.
void Movement::fly(World &w, int32_t i, Vec2 pursuit, bool combat) {
    const bool chases = combat && pursuit != Vec2{};
    const bool travels = !combat && w.goal[i] >= 0;
    const Vec2 aim = chases ? w.position_of(w.target[i]) : travels ? destination[i] : w.position(i);
    if (double(w.position(i).distance_to(aim)) <= 0.0001) {
        w.set_animation(i, Anim::IDLE);
        return;
    }
    if (glide(w, i, aim, combat)) end_move(w, i);
}

// One step toward a point, through whatever is there; true when it has arrived and doesn't pass.
bool Movement::glide(World &w, int32_t i, Vec2 aim, bool passes) {
    const Vec2 at = w.position(i);
    const Motion::Rates &rates = kind_of(w, i).rates;
    const double before = motion.speed_before(i, w.step_index), facing = w.facing[i];
    const Motion::Plan plan = Motion::plan(facing, before,
                                           {.steer = (aim - at).normalised(),
                                            .top = walking_speed(w, i),
                                            .at = at,
                                            .spot = passes ? NOWHERE : aim,
                                            .course = {}},
                                           rates);
    double gone = plan.speed * DT;
    if (!passes) gone = std::min(gone, double(at.distance_to(aim)));
    const Vec2 there = at + DetMath::sin_cos(plan.heading) * gone;
    w.x[i] = there.x;
    w.z[i] = there.z;
    w.facing[i] = float(Motion::wrap(plan.heading));
    motion.moved(i, w.step_index, before, gone / DT, plan.heading - facing);
    w.set_animation(i, Anim::WALK);
    w.standstill.stands[i] = 0;
    return !passes && double(there.distance_to(aim)) <= ARRIVED_M;
}

bool Movement::leaves(const World &w, int32_t i) const {
    const Leaving *way = leaving.empty() ? nullptr : leaving.find(i);
    return way && way->generation == w.generation[i];
}

Vec2 Movement::foothold(const World &w, int32_t i) const { return leaves(w, i) ? leaving.find(i)->spot : w.position(i); }

bool Movement::walk_off(World &w, int32_t i) {
    if (!leaves(w, i)) return false;
    const Vec2 spot = leaving.find(i)->spot;
    if (double(w.position(i).distance_to(spot)) <= ARRIVED_M || glide(w, i, spot, false)) leaving.erase(i);
    return true;
}
