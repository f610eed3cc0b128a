#include <algorithm>
#include <cmath>

#include "sim/movement/movement.h"
#include "sim/world.h"

// Getting through one's own people: round who stands there, and out again of whomever a unit has squeezed into.

namespace {

constexpr double DODGE_CLEAR_M = 0.08;
constexpr double EASE_SHARE = 0.6;           // citizens may stand closer than that

}  // namespace

// Who goes the same way is queued ahead, no obstacle to squeeze past. But who strikes stays where he is.
bool Movement::queues(const World &w, int32_t j, Vec2 course) const {
    if (w.animation[j] == Anim::ATTACK) return false;
    return (w.goal[j] >= 0 || w.target[j] != -1) && axis(w, j).dot(course) > 0.0f;
}

bool Movement::overtakes(const World &w, int32_t i, int32_t j, Vec2 course) const {
    constexpr double SLOWER = 0.9, WORTH_IT_M = 12.0;
    if (w.goal[i] < 0 || destination[i].distance_to(w.position(i)) < WORTH_IT_M) return false;
    if (w.goal[j] < 0 || w.target[j] != -1 || (march_group[i] >= 0 && march_group[i] == march_group[j])) return false;
    return axis(w, j).dot(course) > 0.5f && walking_speed(w, j) < SLOWER * walking_speed(w, i);
}

// The course that passes who stands in the way, goes more slowly or comes toward the unit, at arm's length. Only the first
// one counts.
Vec2 Movement::dodge(World &w, int32_t i, Vec2 old, Vec2 course, Vec2 goal_point) {
    Standstill &known = w.standstill;
    const Kind &own = kind_of(w, i);
    const int32_t player = w.owner[i];
    const Vec2 to_goal = goal_point - old, goal_way = to_goal.normalised();
    const auto free = [&](Vec2 way) { return can_cross(w, old, old + way * SIDE_LOOK_M, player); };
    const std::span<const int32_t> nearest(now->nearest.data(), size_t(now->nearest_count));
    for (const int32_t j : nearest) {
        const Vec2 at = w.position(j);
        bool oncoming = false;
        if (w.goal[j] >= 0 && w.target[j] == -1) {
            const Vec2 way = (destination[j] - at).normalised();
            oncoming = way.dot(course) < -0.5f && way.dot(goal_way) < -0.5f && axis(w, j).dot(course) < -0.5f;
        }
        if (!oncoming && (w.goal[j] >= 0 || w.target[j] != -1) && !overtakes(w, i, j, course)) continue;

        const Vec2 to = at - old;
        const double d = to.length();
        if (d < 0.0001) continue;
        const Vec2 e = to / d;
        const double along = course.dot(e);
        if (along <= 0.0) continue;
        const Kind &other = kind_of(w, j);
        double reach = double(own.span) + other.span + DODGE_CLEAR_M;
        if (other.citizen && w.animation[j] == Anim::GATHER) reach -= WORKER_TRIM_M;
        const double clear = d > reach ? std::sqrt(d * d - reach * reach) / d : 0.0;
        if (along < clear) continue;  // the course passes him anyway
        if (goal_point.distance_squared_to(at) <= reach * reach || to_goal.length_squared() < d * d) continue;

        const Vec2 n = e.perpendicular();
        double side;
        if (j == known.round[i]) {
            side = known.right[i] ? 1.0 : -1.0;
        } else {
            side = 1.0;  // head-on, both keep to the same hand
            if (!oncoming || std::fabs(goal_way.dot(n)) >= 0.1) {
                side = to_goal.dot(n) >= 0.0f ? 1.0 : -1.0;
                if (!free(n * side) && free(n * -side)) side = -side;
            }
            known.round[i] = j;
            known.right[i] = side > 0.0;
        }
        const double across = d > reach ? reach / d : 1.0;
        Vec2 detour = (e * clear + n * (side * across)).normalised();
        if (!free(detour)) {
            detour = (e * clear - n * (side * across)).normalised();
            if (!free(detour)) break;
            known.right[i] = !known.right[i];
        }
        // A soldier doesn't walk round one man into the next.
        const auto runs_into = [&](int32_t k) {
            if (k == j || w.goal[k] >= 0 || w.target[k] != -1) return false;
            const Vec2 tk = w.position(k) - old;
            const double dk = tk.length();
            if (dk < 0.0001) return false;
            const double along_k = detour.dot(tk) / dk, reach_k = double(own.span) + kind_of(w, k).span + DODGE_CLEAR_M;
            return along_k > 0.0 && !(dk > reach_k && along_k < std::sqrt(dk * dk - reach_k * reach_k) / dk);
        };
        if (!own.citizen && std::any_of(nearest.begin(), nearest.end(), runs_into)) break;
        return detour;
    }
    known.round[i] = -1;
    return course;
}

// Everybody's push on a unit that stands at `at`, and how deep it stands in the worst of them.
std::pair<Vec2, double> Movement::overlap(const World &w, int32_t i, Vec2 at) const {
    Vec2 push;
    double depth = 0.0;
    const bool citizen = kind_of(w, i).citizen;
    for (const int32_t j : now->near) {
        if (j == i) continue;
        const Gap between = gap(w, i, at, j, w.position(j));
        double spacing = between.spacing - WORKER_TRIM_M;
        if (citizen || kind_of(w, j).citizen) spacing *= EASE_SHARE;
        const double d = between.offset.length();
        if (d >= spacing) continue;
        depth = std::max(depth, spacing - d);
        push += (d > 0.0001 ? between.offset / d : axis(w, i).perpendicular()) * (spacing - d);
    }
    return {push, depth};
}

int32_t Movement::inside_friend(const World &w, int32_t i, Vec2 at, bool everyone) const {
    for (const int32_t j : now->near) {
        if (j == i || (!everyone && w.hostile(w.owner[i], w.owner[j]))) continue;
        const Gap between = gap(w, i, at, j, w.position(j));
        const double spacing = between.spacing - WORKER_TRIM_M;
        if (between.offset.length_squared() < spacing * spacing - 0.000001) return j;
    }
    return -1;
}

// One push out of whomever the unit stands in; true once it stands free.
bool Movement::ease_out(World &w, int32_t i) {
    const Vec2 at = w.position(i);
    find_near(w, at, kind_of(w, i).span + widest_body(w), now->near);
    auto [push, depth] = overlap(w, i, at);
    if (depth <= 0.0) return true;
    if (push.length_squared() < 0.0001) push = axis(w, i).perpendicular();
    const Vec2 way = push.normalised();
    const bool idle = w.goal[i] < 0 && w.target[i] == -1;
    // Who strikes somebody stays within reach of him: else he would come back at once, for ever.
    const TargetCode target = w.target[i];
    const auto reaches = [&](Vec2 from) {
        return double(from.distance_to(w.position_of(target))) <= w.combat_runtime.attack_reach(w, i, target) + w.combat_runtime.contact(w, i, target, from);
    };
    const bool strikes = w.valid_target(i) && reaches(at);
    for (const double turn : {0.0, 0.8, -0.8, 1.6, -1.6, 2.4, -2.4}) {
        const Vec2 q = as_far_as(w, i, at + (turn == 0.0 ? way : DetMath::rotated(way, turn)) * (depth + 0.02));
        if (q == at || (strikes && !reaches(q)) || !safe(w, i, at, q, true)) continue;
        // Out of one neighbour into the next is no way out: between two, who stands would sway to and fro for ever.
        const double left = overlap(w, i, q).second;
        if ((idle || strikes) && left > depth - 0.01) continue;
        w.x[i] = q.x;
        w.z[i] = q.z;
        return left <= 0.0;
    }
    return false;
}

// A unit has nowhere to go any more, but still stands among those whom it squeezed past.
void Movement::part(World &w, int32_t i) {
    w.standstill.set_free(i);
    step_aside(w, i);
    if (w.standstill.among[i] != Standstill::NOBODY) return;  // he still makes room
    for (int32_t tries = 0; tries < 3; ++tries)
        if (ease_out(w, i)) return;
    if (!kind_of(w, i).citizen) w.standstill.among[i] = Standstill::PARTING;
}

void Movement::rest(World &w, int32_t i, bool walked) {
    if (w.standstill.among[i] == Standstill::NOBODY) w.standstill.held_since[i] = -1;
    if (walked) step_aside(w, i);
}
