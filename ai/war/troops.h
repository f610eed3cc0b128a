#pragma once
#include <initializer_list>
#include <optional>
#include <string_view>
#include <vector>

#include "ai/rival_view.h"
#include "sim/orders/command.h"

class RivalEconomy;

// Soldiers of the view; they live as long as the decision.
using Soldiers = std::vector<const RivalView::Unit *>;

// What the plans for war share: lists of soldiers, and orders to a place that may have no room for them.
namespace Troops {

// By its slot, null when it is dead.
const RivalView::Unit *soldier(const RivalView &view, Ref ref);
Soldiers living(const RivalView &view, const std::vector<Ref> &refs);
std::vector<Ref> refs_of(const Soldiers &soldiers);
Vec2 centre_of(const Soldiers &soldiers);

bool is_ship(std::string_view role);

// The nearest of those that count, the first of equals; null for none.
template <class T, class Counts> const T *nearest(const std::vector<T> &all, Vec2 to, Counts &&counts) {
    const T *best = nullptr;
    float least = 0;
    for (const T &each : all) {
        if (!counts(each)) continue;
        const float distance = each.position.distance_squared_to(to);
        if (best && !(distance < least)) continue;
        best = &each;
        least = distance;
    }
    return best;
}
template <class T> const T *nearest(const std::vector<T> &all, Vec2 to) {
    return nearest(all, to, [](const T &) { return true; });
}

// The point itself, then eight points on each ring.
std::vector<Vec2> rings(std::initializer_list<double> radii);
const std::vector<Vec2> &attack_offsets();  // for an army on its way to an enemy
// Sends the order to the first place round the point that the match accepts, and tells which.
std::optional<Vec2> send_near(RivalEconomy &host, Command order, Vec2 point, const std::vector<Vec2> &offsets);

Vec2 inside(const RivalView &view, Vec2 point);    // the map, a metre from its rim
// Where an enemy lives of whom nothing is known yet: on the other side.
Vec2 opposite(const RivalView &view, Vec2 home);

}  // namespace Troops
