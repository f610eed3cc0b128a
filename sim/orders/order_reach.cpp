#include "sim/orders/order_reach.h"

#include <algorithm>

#include "sim/world.h"

Command OrderReach::within_reach(const World &w, Command asked) {
    const OrderKind &kind = kind_of(asked.type);
    const bool walks = kind.aim == Aim::PLACE && kind.task != Task::IDLE;
    if (walks && asked.position.right())
        asked.position = w.single_paths.nearest_reachable(w, asked.unit_refs(), *asked.position);
    return asked;
}

bool OrderReach::is_shut_in(const World &w, const Command &asked, const Command &sent) {
    const std::vector<Ref> &units = asked.unit_refs();
    if (units.empty() || !asked.position.right() || *asked.position == *sent.position) return false;
    return std::all_of(units.begin(), units.end(), [&](Ref unit) {
        return MatchApi::valid_ref(w, unit) && w.position(unit.slot).distance_to(*sent.position) < 2 * CELL_SIZE;
    });
}

bool OrderReach::is_far_inland(const World &w, const Command &attack) {
    if (!attack.target.right() || !w.sea.active) return false;
    const bool building = attack.target->kind == TargetRef::Kind::BUILDING;
    const int32_t slot = attack.target->ref.slot;
    if (!building && w.domain_of(slot) != LAND) return false;
    const TargetCode target = building ? building_target(slot) : slot;
    const Vec2 at = w.position_of(target), water = w.single_paths.nearest_reachable(w, attack.unit_refs(), at);
    return std::all_of(attack.unit_refs().begin(), attack.unit_refs().end(), [&](Ref unit) {
        if (!MatchApi::valid_ref(w, unit) || w.domain_of(unit.slot) != WATER) return false;
        const Combat &combat = w.combat_runtime;
        return double(water.distance_to(at)) > combat.attack_reach(w, unit.slot, target) + combat.contact(w, unit.slot, target, water);
    });
}
