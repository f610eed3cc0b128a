#include "sim/orders/order_reach.h"

#include <algorithm>

#include "sim/world.h"

Command OrderReach::within_reach(const World &w, Command asked) {
    const OrderKind &kind = kind_of(asked.type);
    const bool walks = kind.aim == Aim::PLACE && kind.task != Task::IDLE;
    if (!walks || !asked.position.right()) return asked;
    const std::vector<Ref> &units = asked.unit_refs();
    const auto boards = [&](Ref unit) { return w.domain_of(unit.slot) == LAND && w.sea.ferries(unit.slot); };
    if (!asked.queue || std::none_of(units.begin(), units.end(), boards)) {
        asked.position = w.single_paths.nearest_reachable(w, units, *asked.position);
    } else if (!w.passable(*asked.position, w.owner[units.front().slot])) {  // a ship may land them on any shore
        asked.position = w.centre(w.movement.open_cell(w, *asked.position, w.owner[units.front().slot]));
    }
    return asked;
}

bool OrderReach::is_shut_in(const World &w, const Command &asked, const Command &sent) {
    const std::vector<Ref> &units = asked.unit_refs();
    // Who walks away, or will have done so by then, may be called back.
    return !asked.queue && *asked.position != *sent.position && std::all_of(units.begin(), units.end(), [&](Ref unit) {
        if (!MatchApi::valid_ref(w, unit) || !OrderQueue::idle(w, unit.slot)) return false;
        return w.position(unit.slot).distance_to(*sent.position) < 2 * CELL_SIZE;
    });
}

bool OrderReach::is_far_inland(const World &w, const Command &attack) {
    const std::vector<Ref> &units = attack.unit_refs();
    const TargetCode target = attack.target->code();
    const bool on_land = is_building_target(target) || w.domain_of(target) == LAND;
    return on_land && std::all_of(units.begin(), units.end(), [&](Ref unit) {
        return w.domain_of(unit.slot) == WATER && !w.combat_runtime.gets_at(w, unit.slot, target);
    });
}
