#include "ai/town/housing.h"

#include "ai/economy.h"

// Somebody in any case: without room nobody is born who could build later.
static const RivalView::Unit *any_gatherer(const RivalEconomy &host, const RivalView &view) {
    const bool nothing_known = view.sites.empty() && view.forests.empty();
    for (const RivalView::Unit &citizen : view.units)
        if (host.free_hand(citizen) && citizen.target_kind != TargetKind::BUILDING &&
            (nothing_known || citizen.gathering()))
            return &citizen;
    return nullptr;
}

void Housing::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (host.saving) return;
    if (view.hardcap > 0 ? view.limit >= view.hardcap : view.population >= age_row["citizen_target"].number(60)) return;
    const RivalView::Building *town = host.first("town_centre", true);
    if (!town) return;
    int32_t room = view.limit - view.population - host.reserved;
    for (const RivalView::Building &building : view.buildings)
        for (const RivalView::Queued &entry : building.queue) room -= entry.reserved;
    if (room > age_row["house_margin"].number(2) || host.unfinished("house")) return;
    const RivalView::Unit *builder = host.builder_for(town->position);
    host.construct("house", town->position, 24, builder ? builder : any_gatherer(host, view), true);
}
