/*
 * Turns lists of refs, which can be kept from one decision to the next, into pointers to soldiers
 * still in the view, and back again. It also finds places for orders: the offsets from rings go to
 * send_near, which tries them in turn until the match accepts one.
 */
#include "ai/war/troops.h"

#include <algorithm>

#include "ai/economy.h"
#include "engine/core/det_math.h"

const RivalView::Unit *Troops::soldier(const RivalView &view, Ref ref) {
    // The binary search needs view.soldiers sorted by slot. The whole ref is compared afterwards,
    // so a slot that now holds another unit gives null.
    const auto at = std::lower_bound(view.soldiers.begin(), view.soldiers.end(), ref.slot,
                                     [](const RivalView::Unit &unit, int32_t slot) { return unit.ref.slot < slot; });
    return at != view.soldiers.end() && at->ref == ref ? &*at : nullptr;
}

Soldiers Troops::living(const RivalView &view, const std::vector<Ref> &refs) {
    Soldiers result;
    for (const Ref ref : refs)
        if (const RivalView::Unit *unit = soldier(view, ref)) result.push_back(unit);
    return result;
}

std::vector<Ref> Troops::refs_of(const Soldiers &soldiers) {
    std::vector<Ref> refs;
    for (const RivalView::Unit *unit : soldiers) refs.push_back(unit->ref);
    return refs;
}

Vec2 Troops::centre_of(const Soldiers &soldiers) {
    double x = 0, z = 0;
    for (const RivalView::Unit *unit : soldiers) x += unit->position.x, z += unit->position.z;
    // An empty list gives {0, 0} instead of a division by zero.
    const double count = double(std::max(size_t(1), soldiers.size()));
    return {float(x / count), float(z / count)};
}

bool Troops::is_ship(std::string_view role) { return role == "fishing_boat" || role == "transport" || role == "warship"; }

std::vector<Vec2> Troops::rings(std::initializer_list<double> radii) {
    std::vector<Vec2> offsets = {{}};
    for (const double radius : radii)
        for (int32_t k = 0; k < 8; ++k) offsets.push_back(DetMath::from_angle(k * DetMath::PI / 4) * radius);
    return offsets;
}

const std::vector<Vec2> &Troops::attack_offsets() {
    // The point and six rings of eight make 49 offsets, nearest first.
    static const std::vector<Vec2> OFFSETS = rings({6, 8, 12, 16, 20, 24});
    return OFFSETS;
}

std::optional<Vec2> Troops::send_near(RivalEconomy &host, Command order, Vec2 point, const std::vector<Vec2> &offsets) {
    for (const Vec2 offset : offsets) {
        order.position = point + offset;
        if (host.send(order)) return *order.position;
    }
    return std::nullopt;
}

Vec2 Troops::inside(const RivalView &view, Vec2 point) {
    // The floor of 4 keeps this at 3 or more, as std::clamp needs an upper bound no lower than the
    // 1 below.
    const float most = float(std::max(4.0, view.metres()) - 1);
    return {std::clamp(point.x, 1.0f, most), std::clamp(point.z, 1.0f, most)};
}

Vec2 Troops::opposite(const RivalView &view, Vec2 home) {
    // Mirrors home through the middle: on 200 metres, {30, 50} gives {170, 150}.
    const float extent = float(std::max(4.0, view.metres()));
    return inside(view, {extent - home.x, extent - home.z});
}
