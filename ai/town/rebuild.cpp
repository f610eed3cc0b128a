#include "ai/town/rebuild.h"

#include <algorithm>

#include "ai/economy.h"

static constexpr double REBUILD_RADIUS = 24.0;

void Rebuild::decide(RivalEconomy &host, const RivalView &view, const Value &) {
    if (!host.rebuild_enabled) return;
    std::array<int32_t, KINDS> now{};
    for (size_t kind = 0; kind < KINDS; ++kind)
        for (const RivalView::Building &building : view.buildings) {
            if (building.id != TRACKED[kind] || !building.finished()) continue;
            ++now[kind];
            last[kind] = building.position;
        }
    // A settlement that has grown into a town is no loss.
    static constexpr size_t TOWN = 0, SETTLEMENT = KINDS - 1;
    if (begun) known[SETTLEMENT] = std::max(0, known[SETTLEMENT] - std::max(0, now[TOWN] - known[TOWN]));
    for (size_t kind = 0; kind < KINDS; ++kind) known[kind] = std::max(known[kind], now[kind]);
    if (!begun) {
        begun = true;
        return;
    }
    for (size_t kind = 0; kind < KINDS; ++kind) {
        if (known[kind] <= now[kind] || host.unfinished(TRACKED[kind])) continue;
        const auto builder = std::find_if(view.units.begin(), view.units.end(), [&](const RivalView::Unit &citizen) {
            const bool farms = citizen.task == Task::FARM && !host.planned_workers.contains(key_of(citizen.ref));
            return (host.free_hand(citizen) || farms) && host.controller.naval.same_island(host, citizen.position, last[kind]);
        });
        if (builder != view.units.end() && host.construct(TRACKED[kind], last[kind], REBUILD_RADIUS, &*builder)) return;
    }
}
