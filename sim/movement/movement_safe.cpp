#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "sim/movement/idle_settle.h"
#include "sim/movement/movement.h"
#include "sim/world.h"

namespace {

constexpr double SQUEEZE_SHARE = 0.52, SQUEEZE_HARD_SHARE = 0.145;  // of the spacing kept to friends
constexpr double TOUCH = 0.000001;

}  // namespace

// Whether the unit may take the step: over the ground, and without sweeping into anybody's body. Who already overlaps
// another may always leave him or slide along him, as long as he ends farther away than he began. The innermost loop of
// all movement.
bool Movement::safe(World &w, int32_t i, Vec2 old, Vec2 p, bool easing) {
    if (w.topology.domain == AIR) return true;
    now->blocker = -1;
    now->terrain_refused = !can_cross(w, old, p, w.owner[i]);
    if (now->terrain_refused) return false;

    const Vec2 delta = p - old;
    const double squared = delta.length_squared(), length = std::sqrt(squared);
    const int32_t level = easing ? 2 : w.standstill.squeezes(w, i);
    const Kind *const kind = all_kinds(w), &own = kind[w.type[i]];
    const Body body = body_at(w, i, own, old);
    const bool arrives = IdleSettle::arrives(w, i);
    const bool past_strangers = easing ? !own.citizen : w.standstill.tries(w, i, Standstill::THROUGH_STRANGERS);
    w.count(Work::NEIGHBOUR_PAIRS, int64_t(now->near.size()));
    for (const int32_t j : now->near) {
        if (j == i) continue;
        const Vec2 at = w.position(j);
        const Kind &other = kind[w.type[j]];
        const double reach = own.span + other.span + length;
        if (old.distance_squared_to(at) >= reach * reach) continue;
        if (arrives && IdleSettle::stands_on_spot_of(w, i, j)) continue;

        double spacing = own.side + other.side;
        bool ignores_overlaps = false;
        const bool is_friend = !w.hostile(w.owner[i], w.owner[j]);
        if (is_friend ? level == 2 : past_strangers) {
            spacing *= SQUEEZE_HARD_SHARE;
            ignores_overlaps = true;
        } else if (level == 1 && is_friend) {
            spacing *= SQUEEZE_SHARE;
        } else if (other.citizen && w.animation[j] == Anim::GATHER) {
            spacing -= WORKER_TRIM_M;
        }

        const Body there = body_at(w, j, other, at);
        const double least = spacing * spacing, apart = (spacing + length) * (spacing + length);
        for (int32_t a = 0; a < body.count; ++a)
            for (int32_t b = 0; b < there.count; ++b) {
                const Vec2 from = body.circles[a], centre = there.circles[b];
                const double before = from.distance_squared_to(centre);
                if ((ignores_overlaps && before < least) || before >= apart) continue;
                const double along = (centre - from).dot(delta) / std::max(0.0000001, squared);
                const Vec2 closest = from + delta * clamped(along, 0.0, 1.0);
                if (closest.distance_squared_to(centre) >= least - TOUCH) continue;
                if (before < least - TOUCH && (from + delta).distance_squared_to(centre) > before) continue;
                now->blocker = j;
                (is_friend ? now->refused_own : now->refused_stranger) = j;
                return false;
            }
    }
    return true;
}
