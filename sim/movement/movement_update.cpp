#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/numbers.h"
#include "sim/movement/idle_settle.h"
#include "sim/movement/movement.h"
#include "sim/world.h"

namespace {

constexpr double NEAR_M = 8.0;            // of the spot: from here on a unit heads straight for it, or gives up
constexpr double SETTLING_M = 2.0;        // of the spot: neighbours push less
constexpr int32_t GIVE_UP_STEPS = 10;     // standing near the spot
constexpr double WATCH_M = 0.5;           // who gets no farther than this is stalled
constexpr int32_t WATCH_STEPS = 30, QUEUE_PATIENCE = 40;
constexpr int32_t WATCHED_HELD_STEPS = 8; // a citizen held by the watch has waited for so long already
constexpr double CIRCLE_M = 4.0;          // and its length: who gets no farther in so many updates walks in circles
constexpr int32_t CIRCLE_STEPS = 60;
constexpr double SHALLOW = 0.7;           // of the speed, wading
constexpr double VEER = 0.6001;           // radians that a slide may turn the body
constexpr double STILL = 0.000001;

// Ways to slide when the straight step is refused: a turn and a share of the step, in the order in which they're tried.
struct Slide {
    double turn, share;
};
constexpr Slide UNIT_TRIES[] = {{0.6, 1.0}, {-0.6, 1.0}, {1.2, 1.0}, {-1.2, 1.0}};
constexpr Slide TERRAIN_TRIES[] = {{0.0, 1.0},  {0.6, 1.0},   {-0.6, 1.0}, {1.2, 1.0},  {-1.2, 1.0},
                                   {1.57, 1.0}, {-1.57, 1.0}, {2.2, 1.0},  {-2.2, 1.0}, {DetMath::PI, 1.0}};
// For bodies that only drive in arcs the turn is a share of what they can still turn in this step.
constexpr Slide ARC_TRIES[] = {{1.0, 1.0}, {-1.0, 1.0}, {0.0, 0.6}, {1.0, 0.6}, {-1.0, 0.6}, {0.0, 0.3}};

}  // namespace

void Movement::update(World &w, int32_t i, Vec2 pursuit, bool combat) {
    if (w.topology.domain == AIR) return fly(w, i, pursuit, combat);
    w.count(Work::MOVEMENT_UNITS);
    const int64_t step = w.step_index;
    const int32_t owner = w.owner[i];
    const Kind &own = kind_of(w, i);
    const double speed_of_kind = walking_speed(w, owner, w.type[i]);
    const Vec2 old = w.position(i);
    const bool had_goal = w.goal[i] >= 0;
    Vec2 direction = pursuit, desired = old, spot = NOWHERE;
    bool arriving = false, pivoting = false;
    double pressed = -1.0;  // the speed at which it presses against somebody

    // Where a chase leads.
    if (combat && pursuit != Vec2{}) {
        const TargetCode target = w.target[i];
        const int32_t claim = is_building_target(target) ? w.combat_state.wall_claim(w, i, building_of(target)) : -1;
        const Vec2 p = target >= 0  ? w.combat_state.spread.walk_point(w, i, target)
                       : claim >= 0 ? w.combat_state.wall_point(w, claim, building_of(target))
                                    : w.position_of(target);
        if (motion.pursuit_open(w, *this, i, old, p)) {
            spot = p;
        } else {
            const bool same_ground = target >= 0 && (!w.sea.active || w.domain_of(target) == w.topology.domain);
            const int32_t cell = claim >= 0 ? claim : same_ground ? w.cell_at(p) : nearest_open(w, p, owner);
            direction = w.single_paths.direction(w, i, cell, true);
            if (is_building_target(target) && old.distance_to(w.centre(cell)) <= 2.0 &&
                can_cross(w, old, old + pursuit * (speed_of_kind * DT), owner)) {
                direction = pursuit;
                spot = p;
            }
            if (direction == Vec2{}) return wait_for_route(w, i, true);
        }
    }

    // Where an order leads.
    if (!combat && had_goal) {
        const int32_t goal = w.goal[i];
        const Vec2 centre = w.centre(goal);
        desired = destination[i];
        const double left = old.distance_to(desired);
        const bool near = left < NEAR_M || old.distance_to(centre) < NEAR_M;
        const bool in_sight = (near || left < desired.distance_to(centre)) && line_open(w, old, desired, owner);
        arriving = in_sight;

        Vec2 routed;
        bool ready;
        if (w.group_fields.uses(w, i, goal)) {
            const PathField *field = w.group_fields.field(w, goal, owner);
            if (field && field_reached(w, goal, old, desired, *field)) {
                // Beside a corner the way read elsewhere and the one read here may lead to each other. This one never does.
                const bool circles = (*motion.circle_count)[i] >= CIRCLE_STEPS;
                if (!arriving) routed = circles ? field_direction(w, i, goal) : offset_direction(w, i, goal, old, desired, *field);
                ready = true;
            } else {
                routed = w.group_fields.shared_direction(w, i);
                ready = w.group_fields.shared_ready(w, i);
            }
        } else {
            routed = field_direction(w, i, goal);
            ready = w.single_paths.ready(w, i, goal);
        }
        if (!ready) return wait_for_route(w, i, false);

        const bool overshoots = near && routed.dot(desired - old) < 0.0f;
        if (!arriving && overshoots && (!own.citizen || w.cell_at(desired) != goal)) arriving = true;
        if (near && !arriving && w.stationary[i] >= GIVE_UP_STEPS && !(own.citizen && motion.held_since[i] >= 0))
            return end_move(w, i);
        // Up and down a wall behind which its spot lies.
        if (near && !in_sight && (*motion.circle_count)[i] >= 2 * CIRCLE_STEPS) return end_move(w, i);
        direction = arriving ? (desired - old).normalised() : routed;
        if (near || arriving) spot = desired;
        if (arriving && left <= ARRIVED_M) {
            end_move(w, i);
            direction = {};
        }
    }

    if (direction != Vec2{}) {
        // A citizen who gets nowhere squeezes, even when nobody in particular holds him up.
        if (!(own.citizen && combat)) {
            if (old.distance_squared_to(motion.watch_at[i]) > WATCH_M * WATCH_M) {
                motion.watch_at[i] = old;
                motion.watch_count[i] = 0;
            } else if (++motion.watch_count[i] >= WATCH_STEPS && own.citizen && motion.held_since[i] < 0) {
                motion.hold_up(i, step - WATCHED_HELD_STEPS, old);
                motion.dodge_unit[i] = -1;
                motion.watch_count[i] = 0;
            }
        }
        // Walking round one man after the other may lead back to the first, for ever. Then it goes straight through them.
        const double circle = CIRCLE_M + 2.0 * own.span;
        if (combat || old.distance_squared_to((*motion.circle_at)[i]) > circle * circle) {
            (*motion.circle_at)[i] = old;
            (*motion.circle_count)[i] = 0;
        } else if (++(*motion.circle_count)[i] % CIRCLE_STEPS == 0) {
            motion.hold_up(i, step - LONG_HELD, old);
            motion.dodge_unit[i] = -1;
        }
        if (motion.dodge_unit[i] < 0 && pivot(w, i, direction)) return;

        const Vec2 separation = separate(w, i, old, desired, combat, direction);

        // What it wants, and what its body can do of it in this step.
        const double walk = combat ? speed_of_kind : pace(w, i, old, speed_of_kind);
        const bool wades = w.topology.domain == LAND && w.terrain[w.cell_at(old)] == SHALLOW_GROUND;
        const bool settling = arriving && old.distance_to(desired) < SETTLING_M;
        Vec2 steer = direction + separation * (settling ? 0.5 : 1.5);
        if (!combat) {
            const float forward = steer.dot(direction);
            if (forward < 0.0f) steer -= direction * forward;
            if (steer.length_squared() < 0.04) steer = direction;
        }
        Motion::Rates rates = own.rates;
        if (!combat) rates.accel = march_accel(w, i, rates.accel);
        const double before = motion.speed_before(i, step), facing_was = w.facing[i];
        const Motion::Plan plan = Motion::plan(facing_was, before,
                                               {.steer = steer, .top = wades ? walk * SHALLOW : walk, .at = old, .spot = spot, .course = direction},
                                               rates);
        double heading = plan.heading;
        const Vec2 ahead = DetMath::sin_cos(heading);
        double distance = plan.speed * DT;
        if (spot != NOWHERE) distance = std::min(distance, double(old.distance_to(spot)));
        const Vec2 velocity = ahead * distance;
        Vec2 candidate = old + velocity;
        pivoting = distance <= STILL && std::fabs(plan.turn) > STILL;
        now->refused_own = now->refused_stranger = -1;
        bool blocked = false;
        int32_t wedge = -1;  // who refused the straight step

        if (!pivoting && distance > STILL) {
            bool open = safe(w, i, old, candidate);
            if (!open && !now->terrain_refused) {
                wedge = now->blocker;
                if (!combat && nudge(w, i, wedge, candidate)) open = safe(w, i, old, candidate);
            }
            if (!open) {
                // Horses and carts only drive in arcs, unless they would stand at a corner for ever.
                const bool terrain = now->terrain_refused, stuck = w.stationary[i] >= GIVE_UP_STEPS && (terrain || !combat);
                const bool arcs = rates.keep > 0.0 && !stuck;
                const double budget = std::max(0.0, rates.turn * DT - std::fabs(plan.turn));
                candidate = slide(w, i, {.old = old, .direction = direction, .separation = separation, .ahead = ahead,
                                         .axis = terrain ? direction : velocity.normalised(), .distance = distance,
                                         .room = budget, .wedge = wedge, .terrain = terrain, .arcs = arcs, .combat = combat});
                blocked = candidate == old;
                if (blocked) {
                    if (!terrain && !arcs) pressed = plan.speed;
                } else {
                    const double veer = Motion::wrap(Motion::heading_of(candidate - old) - heading);
                    if (arcs || std::fabs(veer) <= VEER) heading += clamped(veer, -budget, budget);
                }
            }
        }

        // Being held up, and arriving where there is no getting nearer.
        const int32_t holder = now->refused_own >= 0 || own.citizen ? now->refused_own : wedge;
        if (holder >= 0 && motion.held_since[i] < 0 &&
            (own.citizen || ((!combat || no_blow(w, i)) &&
                             (motion.watch_count[i] >= QUEUE_PATIENCE || !queues(w, holder, direction)))))
            motion.hold_up(i, step, old);
        // Strangers hold up a citizen, too, and anybody whom they press against a wall, once he has had the chance to give up
        // near his spot.
        const int32_t stranger = now->refused_stranger;
        if (!combat && holder < 0 && stranger >= 0 && motion.held_since[i] < 0 && w.stationary[i] >= GIVE_UP_STEPS + 3 &&
            !queues(w, stranger, direction))
            motion.hold_up(i, step - GIVE_UP_STEPS, old);
        // A citizen who sets off in an arc gets no nearer either, but he has yet to take his place at work.
        const bool sets_off = own.citizen && !blocked && ahead.dot(desired - old) < 0.5f * float(old.distance_to(desired));
        if (arriving && !pivoting && !sets_off && candidate.distance_to(desired) >= old.distance_to(desired) - 0.01) {
            const auto taken = [&] {
                if (own.citizen || wedge < 0 || w.goal[wedge] >= 0 || w.animation[wedge] == Anim::WALK) return false;
                const Gap between = gap(w, i, desired, wedge, w.position(wedge));
                return between.offset.length() < between.spacing;
            };
            if (old.distance_to(desired) <= own.body + w.combat_tables.soft_margin || taken() ||
                (w.stationary[i] >= GIVE_UP_STEPS && !(own.citizen && motion.held_since[i] >= 0))) {
                candidate = old;
                end_move(w, i);
                direction = {};
            }
        }
        if (!combat && blocked && wedged_arrival(w, i, old, desired, wedge)) {
            candidate = old;
            direction = {};
        }

        const bool turned = std::fabs(heading - facing_was) > STILL;
        if (candidate != old) {
            (*came_from)[i] = old;
            if (motion.held_since[i] >= 0) squeeze_step(w, i, candidate);
            w.x[i] = candidate.x;
            w.z[i] = candidate.z;
            w.facing[i] = float(Motion::wrap(heading));
            motion.moved(i, step, before, old.distance_to(candidate) / DT, heading - facing_was);
            if (w.animation[i] != Anim::CARRY) w.set_animation(i, Anim::WALK);
        } else if (turned) {
            w.facing[i] = float(Motion::wrap(heading));
            motion.moved(i, step, before, 0.0, heading - facing_was);
            if (pivoting && direction != Vec2{} && w.animation[i] != Anim::CARRY) w.set_animation(i, Anim::WALK);
        }
    }

    // What the step leaves behind.
    const Vec2 at = w.position(i);
    if (at == old && (combat || w.goal[i] >= 0) && !pivoting) {
        motion.retry[i] = int32_t(combat ? step + 3 + i % 3 : step + 2 + i % 2);
        if (pressed >= 0.0) motion.hold(i, pressed, motion.retry[i]);
    }
    const bool moved = old.distance_squared_to(at) > 0.0001;
    if (moved) w.stationary[i] = 0;
    else if (!pivoting) ++w.stationary[i];

    if (!combat && w.goal[i] < 0) {
        if (motion.squeeze_until[i] > step) {
            part(w, i);
        } else {
            motion.held_since[i] = -1;
            if (had_goal && w.content_mode) step_aside(w, i);
        }
    } else if (!moved && motion.squeeze_until[i] > step) {
        const bool presses_on = motion.held_since[i] >= 0 && direction != Vec2{} && w.stationary[i] < MovementState::EASE_AFTER;
        if (presses_on || !ease_out(w, i)) {
            motion.squeeze(i, step + SQUEEZE_KEEP);
        } else {
            motion.end_squeeze(i);
            motion.held_since[i] = -1;
        }
    }
    if (!combat && direction == Vec2{}) w.set_animation(i, Anim::IDLE);
}

// The push away from the six nearest neighbours. Out of combat, who stands in the way is walked around: then the
// direction is turned.
Vec2 Movement::separate(World &w, int32_t i, Vec2 old, Vec2 desired, bool combat, Vec2 &direction) {
    const int64_t step = w.step_index;
    const Kind &own = kind_of(w, i);
    const double margin = w.combat_tables.soft_margin;
    w.count(Work::MOVEMENT_QUERIES);
    find_near(w, old, own.span + widest_body(w) + std::max(margin, maximum_step), now->near);
    w.count(Work::NEIGHBOUR_VISITS, int64_t(now->near.size()));
    w.count(Work::NEIGHBOUR_PAIRS, int64_t(now->near.size()));

    const bool arrives = IdleSettle::arrives(w, i);
    std::array<int32_t, 6> &nearest = now->nearest;
    float squares[6];
    int32_t count = 0;
    for (const int32_t j : now->near) {
        const float s = old.distance_squared_to(w.position(j));
        const double reach = own.span + kind_of(w, j).span + margin;
        if (j == i || s <= STILL || s >= reach * reach) continue;
        if (arrives && IdleSettle::stands_on_spot_of(w, i, j)) continue;
        int32_t place = count;
        while (place > 0 && (s < squares[place - 1] || (s == squares[place - 1] && j < nearest[place - 1]))) --place;
        if (place == 6) continue;
        count = std::min(count + 1, 6);
        for (int32_t k = count - 1; k > place; --k) {
            nearest[k] = nearest[k - 1];
            squares[k] = squares[k - 1];
        }
        nearest[place] = j;
        squares[place] = s;
    }
    now->nearest_count = count;
    w.count(Work::SEPARATION_NEIGHBOURS, count);
    w.count(Work::NEIGHBOUR_PAIRS, count);

    if (combat && !own.citizen && motion.held_since[i] >= 0 && motion.squeeze_until[i] <= step && !no_blow(w, i))
        motion.held_since[i] = -1;
    const int32_t squeeze = squeeze_level(w, i, step);
    const bool past_strangers = squeeze == 2 && !combat && passes_strangers(w, i);
    const bool dodging = w.content_mode && !combat && squeeze == 0 && w.stationary[i] < 3;

    Vec2 separation;
    bool in_the_way = false;
    const Body body = body_at(w, i, own, old);
    for (int32_t k = 0; k < count; ++k) {
        const int32_t j = nearest[k];
        if ((w.owner[j] == w.owner[i] ? squeeze != 0 : past_strangers) && !queues(w, j, direction)) continue;
        const Vec2 at = w.position(j), delta = old - at;
        const Kind &other = kind_of(w, j);
        if (own.half > 0.0f || other.half > 0.0f) {
            const Vec2 u = nearest_gap(body, body_at(w, j, other, at));
            const double gap = u.length(), keep = own.side + other.side + margin;
            if (gap > 0.0001 && gap < keep) separation += u / gap * (keep - gap);
        } else {
            const double gap = delta.length();
            separation += delta / gap * (own.body + other.body + margin - gap);
        }
        if (dodging && !in_the_way && delta.dot(direction) < 0.0f && w.target[j] == -1)
            in_the_way = w.goal[j] < 0 || (destination[j] - at).dot(direction) < 0.0f;
    }
    if (in_the_way) direction = dodge(w, i, old, direction, desired);
    else if (dodging) motion.dodge_unit[i] = -1;
    return separation;
}

// The best way past whoever or whatever refused the straight step; `old` when there is none. A try is only looked at
// when it would be the best so far, and each look may tell of another friend in the way.
Vec2 Movement::slide(World &w, int32_t i, const Slip &slip) {
    const Vec2 old = slip.old, back = (*came_from)[i];
    const int32_t owner = w.owner[i];
    const bool citizen = kind_of(w, i).citizen;
    const double slack = slip.room + 0.0001;
    Vec2 chosen = old;
    double best = -std::numeric_limits<double>::infinity();
    const auto goes_back = [&](Vec2 p) {
        return !slip.combat && !slip.terrain && back != NOWHERE && p.distance_squared_to(back) < 0.0004;
    };
    const auto score_of = [&](Vec2 v, bool looks_ahead) {
        const double score = double(v.dot(slip.direction)) + double(v.dot(slip.separation));
        return looks_ahead && !can_cross(w, old, old + v.normalised() * SIDE_LOOK_M, owner) ? score - slip.distance : score;
    };

    const bool in_arcs = slip.arcs && !slip.terrain;
    const std::span<const Slide> tries = in_arcs        ? std::span<const Slide>(ARC_TRIES)
                                         : slip.terrain ? std::span<const Slide>(TERRAIN_TRIES)
                                                        : std::span<const Slide>(UNIT_TRIES);
    for (const Slide &attempt : tries) {
        if (in_arcs && attempt.turn != 0.0 && slip.room <= 0.01) continue;
        w.count(slip.terrain ? Work::TERRAIN_SLIDE_ATTEMPTS : Work::NEIGHBOUR_SLIDE_ATTEMPTS);
        const double turn = in_arcs ? attempt.turn * slip.room : attempt.turn;
        const Vec2 v = DetMath::rotated(slip.axis, turn) * slip.distance * attempt.share;
        if (v.dot(slip.ahead) < -STILL) continue;
        if (slip.arcs && std::fabs(DetMath::angle_to(slip.ahead, v)) > (slip.terrain ? VEER : slack)) continue;
        const Vec2 p = old + v;
        if (goes_back(p)) continue;
        const double score = score_of(v, citizen && now->refused_own >= 0 && !slip.terrain);
        if (score > best && safe(w, i, old, p)) {
            chosen = p;
            best = score;
        }
    }
    if (chosen != old || slip.arcs || slip.terrain || slip.wedge < 0) return chosen;

    // Sideways round him.
    const Vec2 across = (w.position(slip.wedge) - old).perpendicular();
    if (across.length_squared() <= STILL) return chosen;
    for (const double side : {1.0, -1.0}) {
        const Vec2 v = across.normalised() * slip.distance * side;
        if (v.dot(slip.ahead) < -0.35 * slip.distance || goes_back(old + v)) continue;
        const double score = score_of(v, true);
        if (score > best && safe(w, i, old, old + v)) {
            chosen = old + v;
            best = score;
        }
    }
    return chosen;
}
