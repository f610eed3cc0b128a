#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/numbers.h"
#include "sim/movement/idle_settle.h"
#include "sim/movement/movement.h"
#include "sim/ways/cells_near.h"
#include "sim/world.h"

namespace {

constexpr double NEAR_M = 8.0;            // of the spot: from here on a unit heads straight for it, or gives up
constexpr double SETTLING_M = 2.0;        // of the spot: neighbours push less
constexpr double SHALLOW = 0.7;           // of the speed, wading
constexpr double VEER = 0.6001;           // radians that a slide may turn the body
constexpr double STILL = 0.000001;
constexpr double ARRIVED_AT_PLACE_M = 2.0;  // before a building: from here on it is approached straight

// Ways to slide when the straight step is refused: a turn and a share of the step, in the order in which they're tried.
struct Slide {
    double turn, share;
    double sine = DetMath::sine(turn), cosine = DetMath::cosine(turn);
    Vec2 turned(Vec2 v) const { return {float(v.x * cosine - v.z * sine), float(v.x * sine + v.z * cosine)}; }
};
const Slide UNIT_TRIES[] = {{0.6, 1.0}, {-0.6, 1.0}, {1.2, 1.0}, {-1.2, 1.0}};
const Slide TERRAIN_TRIES[] = {{0.0, 1.0},  {0.6, 1.0},   {-0.6, 1.0}, {1.2, 1.0},  {-1.2, 1.0},
                               {1.57, 1.0}, {-1.57, 1.0}, {2.2, 1.0},  {-2.2, 1.0}, {DetMath::PI, 1.0}};
// For bodies that only drive in arcs the turn is a share of what they can still turn in this step.
const Slide ARC_TRIES[] = {{1.0, 1.0}, {-1.0, 1.0}, {0.0, 0.6}, {1.0, 0.6}, {-1.0, 0.6}, {0.0, 0.3}};

// A ship's place before a target on land: the water nearest to it from which it reaches the target, with room between the
// hulls that lie there already. -1 none.
int32_t firing_cell(const World &w, int32_t ship, TargetCode target) {
    constexpr double MARGIN_M = 1.0;  // it needn't lie in the middle of the cell
    const Vec2 here = w.position(ship), at = w.position_of(target);
    const Combat &combat = w.combat_runtime;
    const double reach = combat.attack_reach(w, ship, target) - MARGIN_M, room = 2.0 * w.movement.kind_of(w, ship).span;
    const double farthest = reach + combat.contact(w, ship, target);
    std::vector<int32_t> hulls;
    const auto nearest_within = [&](Vec2 middle, double metres) {
        w.grid.query(middle.x, middle.z, metres + room, hulls);
        std::erase_if(hulls, [&](int32_t i) { return i == ship || !w.alive[i] || w.standstill.stands[i] == 0 || !w.sea.is_ship(w, i); });
        int32_t best = -1;
        float nearest = std::numeric_limits<float>::infinity();
        cells_near(w.width, w.cell_at(middle), metres, [&](int32_t cell, int32_t) {
            const Vec2 centre = w.centre(cell);
            const float distance = centre.distance_squared_to(here);
            if (distance >= nearest || !w.topology.is_open(w, cell, w.owner[ship])) return;
            if (double(centre.distance_to(at)) > reach + combat.contact(w, ship, target, centre)) return;
            if (std::any_of(hulls.begin(), hulls.end(), [&](int32_t i) { return double(w.position(i).distance_to(centre)) < room; })) return;
            best = cell;
            nearest = distance;
        });
        return best;
    };
    // Until its way is asked for anew the ship keeps its place, or takes one that it has come to.
    const SinglePaths &ways = w.single_paths;
    if (ways.pursuit_mode[ship] && ways.requested[ship] >= 0 && w.step_index < ways.pursuit_due[ship]) {
        const int32_t beside = double(here.distance_to(at)) <= farthest + ARRIVED_AT_PLACE_M ? nearest_within(here, 2 * ARRIVED_AT_PLACE_M) : -1;
        return beside >= 0 ? beside : ways.requested[ship];
    }
    return nearest_within(at, farthest);
}

}  // namespace

void Movement::update(World &w, int32_t i, Vec2 pursuit, bool combat) {
    if (w.topology.domain == AIR) return fly(w, i, pursuit, combat);
    w.count(Work::MOVEMENT_UNITS);
    const Vec2 old = w.position(i);
    Stride s{.old = old, .combat = combat, .had_goal = w.goal[i] >= 0, .direction = pursuit, .desired = old};

    // Where does a chase lead, or an order? Who has to wait for his way, or gives up, is done. Who makes way goes aside first.
    const bool walks = combat ? pursuit != Vec2{} : s.had_goal;
    const Vec2 aside = walks ? w.standstill.way_aside(w, i) : NOWHERE;
    if (aside != NOWHERE) {
        combat = s.combat = false;
        s.direction = (aside - old).normalised();
        s.spot = aside;
    } else if (walks && !(combat ? chase(w, i, s) : follow_order(w, i, s))) {
        return;
    }

    if (s.direction != Vec2{}) {
        w.standstill.walks(w, i, s.combat);
        if ((s.combat || w.standstill.round[i] < 0) && pivot(w, i, s.direction)) return;
        s.separation = separate(w, i, old, s.desired, combat, s.direction);

        // What does it want, what can its body do of it in this step, and does anybody refuse it?
        plan(w, i, s);
        if (!s.pivoting && s.distance > STILL) find_room(w, i, s);
        s.candidate = as_far_as(w, i, s.candidate);

        // Is it held up? Is there no getting nearer to its spot?
        notice_holder(w, i, s);
        if (s.arriving && !s.pivoting) settle_for_less(w, i, s);
        if (!combat && s.blocked && wedged_arrival(w, i, old, s.desired, s.wedge)) {
            s.candidate = old;
            s.direction = {};
        }
        go(w, i, s);
    }
    leave_behind(w, i, s);
}

// False: it waits for a way.
bool Movement::chase(World &w, int32_t i, Stride &s) {
    const int32_t owner = w.owner[i];
    const TargetCode target = w.target[i];
    const Vec2 pursuit = s.direction;
    if (w.combat_runtime.too_near(w, i, target)) return true;  // it backs off
    const int32_t claim = is_building_target(target) ? w.combat_state.wall_claim(i, building_of(target)) : -1;
    const Vec2 p = target >= 0  ? w.combat_state.spread.walk_point(w, i, target)
                   : claim >= 0 ? w.combat_state.wall_point(w, claim, building_of(target))
                                : w.position_of(target);
    if (motion.pursuit_open(w, *this, i, s.old, p)) {
        s.spot = p;
        return true;
    }
    const SinglePaths &ways = w.single_paths;
    const bool same_ground = target >= 0 && (!w.sea.active || w.domain_of(target) == w.topology.domain);
    int32_t cell = claim;
    if (cell < 0 && w.topology.domain == WATER) {
        cell = same_ground ? w.cell_at(p) : firing_cell(w, i, target);
    } else if (cell < 0) {
        const bool goes_there = ways.pursuit_mode[i] && w.step_index < ways.pursuit_due[i];  // until its way is asked for anew
        cell = goes_there ? ways.requested[i] : w.combat_runtime.nearest_by_way(w, i, target);
    }
    if (cell < 0) cell = nearest_open(w, p, owner);
    s.direction = w.single_paths.direction(w, i, cell, true);
    if (is_building_target(target) && s.old.distance_to(w.centre(cell)) <= ARRIVED_AT_PLACE_M &&
        can_cross(w, s.old, s.old + pursuit * (walking_speed(w, i) * DT), owner)) {
        s.direction = pursuit;
        s.spot = p;
    }
    if (s.direction == Vec2{}) wait_for_route(w, i, true);
    return s.direction != Vec2{};
}

// False: it waits for a way, or gives up.
bool Movement::follow_order(World &w, int32_t i, Stride &s) {
    const int32_t owner = w.owner[i], goal = w.goal[i];
    const bool citizen = kind_of(w, i).citizen;
    const Vec2 old = s.old, centre = w.centre(goal), desired = s.desired = destination[i];
    const double left = old.distance_to(desired);
    const bool near = left < NEAR_M || old.distance_to(centre) < NEAR_M;
    const bool in_sight = (near || left < desired.distance_to(centre)) && line_open(w, old, desired, owner);
    s.arriving = in_sight;

    Vec2 routed;
    bool ready;
    if (w.group_fields.uses(w, i, goal)) {
        const PathField *field = w.group_fields.field(w, goal, owner);
        if (field && field_reached(w, goal, old, desired, *field)) {
            // Beside a corner the way read elsewhere and the one read here may lead to each other. This one never does.
            const bool circles = w.standstill.tries(w, i, Standstill::THROUGH_ALL);
            if (!s.arriving) routed = circles ? field_direction(w, i, goal) : offset_direction(w, i, goal, old, desired, *field);
            ready = true;
        } else {
            routed = w.group_fields.shared_direction(w, i);
            ready = w.group_fields.shared_ready(w, i);
        }
    } else {
        routed = field_direction(w, i, goal);
        ready = w.single_paths.ready(w, i, goal);
    }
    if (!ready) {
        wait_for_route(w, i, false);
        return false;
    }

    // Who has passed his spot turns back to it. Before a wall or a rock the way round begins like that, too.
    const bool overshoots = near && routed.dot(desired - old) < 0.0f && !w.single_paths.reaches(w, i, w.cell_at(desired));
    if (!s.arriving && overshoots && (!citizen || w.cell_at(desired) != goal)) s.arriving = true;
    const bool shut_out = !in_sight && w.standstill.tries(w, i, Standstill::SHUT_OUT);
    if (near && (shut_out || (!s.arriving && w.standstill.stays(w, i)))) {
        end_move(w, i);
        return false;
    }
    s.direction = s.arriving ? (desired - old).normalised() : routed;
    if (near || s.arriving) s.spot = desired;
    if (s.arriving && left <= ARRIVED_M) {
        end_move(w, i);
        s.direction = {};
    }
    return true;
}

void Movement::plan(World &w, int32_t i, Stride &s) {
    const double speed_of_kind = walking_speed(w, i);
    const double walk = s.combat ? speed_of_kind : pace(w, i, s.old, speed_of_kind);
    const bool wades = w.topology.domain == LAND && w.terrain[w.cell_at(s.old)] == SHALLOW_GROUND;
    const bool settling = s.arriving && s.old.distance_to(s.desired) < SETTLING_M;
    Vec2 steer = s.direction + s.separation * (settling ? 0.5 : 1.5);
    if (!s.combat) {
        const float forward = steer.dot(s.direction);
        if (forward < 0.0f) steer -= s.direction * forward;
        if (steer.length_squared() < 0.04) steer = s.direction;
    }
    Motion::Rates rates = kind_of(w, i).rates;
    if (!s.combat) rates.accel = march_accel(w, i, rates.accel);
    s.speed_before = motion.speed_before(i, w.step_index);
    const Motion::Plan plan = Motion::plan(w.facing[i], s.speed_before,
                                           {.steer = steer, .top = wades ? walk * SHALLOW : walk, .at = s.old, .spot = s.spot, .course = s.direction},
                                           rates);
    s.speed = plan.speed;
    s.turn = plan.turn;
    s.heading = plan.heading;
    s.ahead = DetMath::sin_cos(plan.heading);
    s.distance = plan.speed * DT;
    if (s.spot != NOWHERE) s.distance = std::min(s.distance, double(s.old.distance_to(s.spot)));
    s.candidate = s.old + s.ahead * s.distance;
    s.pivoting = s.distance <= STILL && std::fabs(plan.turn) > STILL;
    now->refused_own = now->refused_stranger = -1;
}

// The planned step if it is allowed, else the best way past whoever refuses it.
void Movement::find_room(World &w, int32_t i, Stride &s) {
    if (safe(w, i, s.old, s.candidate)) return;
    const bool terrain = now->terrain_refused;
    if (!terrain) {
        s.wedge = now->blocker;
        if (!s.combat && idle_friend(w, i, s.wedge)) {
            const bool gave_way = nudge(w, i, s.wedge, s.candidate);
            // He may have pushed others closer.
            find_near(w, s.old, kind_of(w, i).span + widest_body(w) + std::max(w.combat_tables.soft_margin, maximum_step), now->near);
            if (gave_way && safe(w, i, s.old, s.candidate)) return;
        }
    }
    // Horses and carts only drive in arcs, unless they would stand at a corner for ever, or give up there.
    const Motion::Rates &rates = kind_of(w, i).rates;
    const bool stuck = w.standstill.tries(w, i, Standstill::TURN_SHARPLY);
    const bool arcs = rates.keep > 0.0 && !stuck;
    const double room = std::max(0.0, rates.turn * DT - std::fabs(s.turn));
    const Vec2 axis = terrain ? s.direction : (s.ahead * s.distance).normalised();
    s.candidate = slide(w, i, {.old = s.old, .direction = s.direction, .separation = s.separation, .ahead = s.ahead,
                               .axis = axis, .distance = s.distance, .room = room, .wedge = s.wedge, .terrain = terrain,
                               .arcs = arcs, .combat = s.combat});
    s.blocked = s.candidate == s.old;
    if (s.blocked) {
        if (!terrain && !arcs) s.pressed = s.speed;
    } else {
        const double veer = Motion::wrap(Motion::heading_of(s.candidate - s.old) - s.heading);
        if (arcs || std::fabs(veer) <= VEER) s.heading += clamped(veer, -room, room);
    }
}

void Movement::notice_holder(World &w, int32_t i, const Stride &s) {
    if (w.standstill.held_since[i] >= 0) return;
    const bool citizen = kind_of(w, i).citizen;
    const int32_t holder = now->refused_own >= 0 || citizen ? now->refused_own : s.wedge, stranger = now->refused_stranger;
    if (holder >= 0) {
        if (citizen || (!(s.combat && w.combat_state.strikes(w, i)) && !queues(w, holder, s.direction))) w.standstill.hold_up(w, i);
    } else if (!s.combat && stranger >= 0 && !queues(w, stranger, s.direction) && w.standstill.tries(w, i, Standstill::PAST_STRANGERS)) {
        w.standstill.hold_up(w, i, w.standstill.stands[i]);
    }
}

// Arriving where there is no getting nearer: at its spot, or as good as.
void Movement::settle_for_less(World &w, int32_t i, Stride &s) {
    const Kind &own = kind_of(w, i);
    const double left = s.old.distance_to(s.desired);
    // A citizen who sets off in an arc gets no nearer either, but he has yet to take his place at work.
    const bool sets_off = own.citizen && !s.blocked && s.ahead.dot(s.desired - s.old) < 0.5f * float(left);
    if (sets_off || s.candidate.distance_to(s.desired) < left - 0.01) return;
    const auto taken = [&] {
        if (own.citizen || s.wedge < 0 || w.goal[s.wedge] >= 0 || w.animation[s.wedge] == Anim::WALK) return false;
        const Gap between = gap(w, i, s.desired, s.wedge, w.position(s.wedge));
        return between.offset.length() < between.spacing;
    };
    if (left <= own.body + w.combat_tables.soft_margin || taken() ||
        w.standstill.stays(w, i)) {
        s.candidate = s.old;
        end_move(w, i);
        s.direction = {};
    }
}

void Movement::go(World &w, int32_t i, const Stride &s) {
    const double turned = s.heading - w.facing[i];
    const bool goes = s.candidate != s.old;
    if (!goes && std::fabs(turned) <= STILL) return;
    if (goes) {
        (*came_from)[i] = s.old;
        if (w.standstill.held_since[i] >= 0) {
            const int32_t squeeze = w.standstill.squeezes(w, i);
            w.standstill.passes(w, i, s.candidate, squeeze != 0 && inside_friend(w, i, s.candidate, squeeze == 2) >= 0);
        }
        w.x[i] = s.candidate.x;
        w.z[i] = s.candidate.z;
    }
    w.facing[i] = float(Motion::wrap(s.heading));
    motion.moved(i, w.step_index, s.speed_before, goes ? s.old.distance_to(s.candidate) / DT : 0.0, turned);
    const bool walks = goes || (s.pivoting && s.direction != Vec2{});
    if (walks && w.animation[i] != Anim::CARRY) w.set_animation(i, Anim::WALK);
}

void Movement::leave_behind(World &w, int32_t i, const Stride &s) {
    Standstill &known = w.standstill;
    const Vec2 at = w.position(i);
    if (at == s.old && (s.combat || w.goal[i] >= 0) && !s.pivoting) {
        known.retry[i] = int32_t(w.step_index + (s.combat ? 3 + i % 3 : 2 + i % 2));
        if (s.pressed >= 0.0) motion.hold(i, s.pressed, known.retry[i]);
    }
    const bool moved = s.old.distance_squared_to(at) > 0.0001;
    if (moved) known.stands[i] = 0;
    else if (!s.pivoting) ++known.stands[i];

    if (!s.combat && w.goal[i] < 0) {
        if (known.among[i] != Standstill::NOBODY) {
            part(w, i);
        } else {
            known.held_since[i] = -1;
            if (s.had_goal && w.content_mode) step_aside(w, i);
        }
    } else if (!moved && known.among[i] != Standstill::NOBODY) {
        const bool presses_on = known.held_since[i] >= 0 && s.direction != Vec2{} && !known.tries(w, i, Standstill::STAND_FREE);
        if (!presses_on && ease_out(w, i)) known.set_free(i);
    }
    if (!s.combat && s.direction == Vec2{}) w.set_animation(i, Anim::IDLE);
}

// Finds the six nearest of those who push a unit; fewer may be there. Whom this step can't touch leaves `near`, since each
// step that is tried goes through it.
static int32_t sort_neighbours(const World &w, int32_t i, Vec2 at, const Movement::Kind *kind, double margin, Movement::Attempt &now) {
    const float own_span = kind[w.type[i]].span;
    const bool arrives = IdleSettle::arrives(w, i);
    const double farthest = std::max(margin, w.movement.maximum_step) + 0.01;
    std::array<int32_t, 6> &nearest = now.nearest;
    float squares[6];
    int32_t count = 0;
    size_t kept = 0;
    for (const int32_t j : now.near) {
        const float s = at.distance_squared_to(w.position(j));
        const double spans = own_span + kind[w.type[j]].span, reach = spans + margin;
        if (j == i || s >= (spans + farthest) * (spans + farthest)) continue;
        now.near[kept++] = j;
        if (s <= STILL || s >= reach * reach) continue;
        if (arrives && IdleSettle::stands_on_spot_of(w, i, j)) continue;
        const auto goes_before = [&](int32_t k) { return s < squares[k] || (s == squares[k] && j < nearest[k]); };
        if (count == 6 && !goes_before(5)) continue;
        int32_t place = count < 6 ? count++ : 5;
        for (; place > 0 && goes_before(place - 1); --place) {
            nearest[place] = nearest[place - 1];
            squares[place] = squares[place - 1];
        }
        nearest[place] = j;
        squares[place] = s;
    }
    now.near.resize(kept);
    return now.nearest_count = count;
}

// The push away from the six nearest neighbours. Out of combat, who stands in the way is walked around: then the
// direction is turned.
Vec2 Movement::separate(World &w, int32_t i, Vec2 old, Vec2 desired, bool combat, Vec2 &direction) {
    const Kind *const kind = all_kinds(w), &own = kind[w.type[i]];
    const double margin = w.combat_tables.soft_margin;
    w.count(Work::MOVEMENT_QUERIES);
    find_near(w, old, own.span + widest_body(w) + std::max(margin, maximum_step), now->near);
    w.count(Work::NEIGHBOUR_VISITS, int64_t(now->near.size()));
    w.count(Work::NEIGHBOUR_PAIRS, int64_t(now->near.size()));
    const int32_t count = sort_neighbours(w, i, old, kind, margin, *now);
    w.count(Work::SEPARATION_NEIGHBOURS, count);
    w.count(Work::NEIGHBOUR_PAIRS, count);

    if (combat && !own.citizen && w.standstill.among[i] == Standstill::NOBODY && w.combat_state.strikes(w, i)) w.standstill.held_since[i] = -1;
    const int32_t squeeze = w.standstill.squeezes(w, i);
    const bool past_strangers = w.standstill.tries(w, i, Standstill::THROUGH_STRANGERS);
    const bool dodging = w.content_mode && !combat && squeeze == 0 && !w.standstill.tries(w, i, Standstill::STRAIGHT_ON);

    Vec2 separation;
    bool in_the_way = false;
    const Body body = body_at(w, i, own, old);
    for (int32_t k = 0; k < count; ++k) {
        const int32_t j = now->nearest[k];
        if ((w.hostile(w.owner[i], w.owner[j]) ? past_strangers : squeeze != 0) && !queues(w, j, direction)) continue;
        const Vec2 at = w.position(j), delta = old - at;
        const Kind &other = kind[w.type[j]];
        if (own.half > 0.0f || other.half > 0.0f) {
            const Vec2 u = nearest_gap(body, body_at(w, j, other, at));
            const double gap = u.length(), keep = own.side + other.side + margin;
            if (gap > 0.0001 && gap < keep) separation += u / gap * (keep - gap);
        } else {
            const double gap = delta.length();
            separation += delta / gap * (own.body + other.body + margin - gap);
        }
        if (dodging && !in_the_way && delta.dot(direction) < 0.0f && w.target[j] == -1)
            in_the_way = w.goal[j] < 0 || (destination[j] - at).dot(direction) < 0.0f || overtakes(w, i, j, direction);
    }
    if (in_the_way) direction = dodge(w, i, old, direction, desired);
    else if (dodging) w.standstill.round[i] = -1;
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
        const Vec2 way = in_arcs ? DetMath::rotated(slip.axis, attempt.turn * slip.room) : attempt.turned(slip.axis);
        const Vec2 v = way * slip.distance * attempt.share;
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
