#include "ai/town/recruitment.h"

#include "ai/economy.h"
#include "ai/rival_orders.h"

static constexpr int32_t OLD_CEILING = 60;  // up to here the host trains them itself

void Recruitment::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (host.saving) return;
    const int32_t target = ArmyPlan::citizen_ceiling(host, view, age_row, 60), citizens = int32_t(view.units.size());
    int32_t queued = 0;
    for (const RivalView::Building &building : view.buildings)
        for (const RivalView::Queued &entry : building.queue) queued += entry.reserved;

    for (const RivalView::Building &town : view.buildings) {
        if (town.id != "town_centre" || !town.finished()) continue;
        const UnitKey key = key_of(town.ref);
        if (ArmyPlan::citizens_counted(host, view) >= target) {
            host.claimed_towns[key] = true;
            continue;
        }
        const CommandEntry *entry = host.citizen_entry(town);
        if (!entry || !entry->available()) continue;
        if (citizens + host.reserved < target && citizens + host.reserved + queued < OLD_CEILING) continue;
        host.claimed_towns[key] = true;
        if (citizens + host.reserved >= target) continue;

        const Value &row = host.content().units().row(entry->id);
        if (!ArmyPlan::above_reserve(view, row, ArmyPlan::citizen_row(age_row))) return;
        Command train = building_order(Action::TRAIN, town.ref);
        train.id = entry->id;
        for (size_t length = town.queue.size(); length < 2; ++length) {
            if (citizens + host.reserved >= target || ArmyPlan::citizens_counted(host, view) >= target ||
                view.population + host.reserved >= view.limit)
                break;
            if (!host.send(train)) break;
            host.reserved += int32_t(row["population"].number(1));
            ++host.citizen_orders;
        }
    }
}
