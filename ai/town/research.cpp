#include "ai/town/research.h"

#include <algorithm>
#include <numeric>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "sim/realm/age_rules.h"

static constexpr int32_t WORKERS_AT_LEAST = 6;
static constexpr size_t QUEUE_ROOM = 2;

int32_t Research::worked_by(const Value &technology, const Workers &workers, int32_t farmers) {
    int32_t most = -1;
    for (const Value &effect : technology["effects"].list()) {
        const std::string &attribute = effect["attribute"].text(), &target = effect["target"].text();
        if (attribute != "gather_rate" && attribute != "carry_capacity") return -1;
        if (const int32_t resource = resource_named(target); resource >= 0) most = std::max(most, workers[size_t(resource)]);
        else if (target == "wheat") most = std::max(most, farmers);
        else if (target == "citizen") most = std::max(most, std::accumulate(workers.begin(), workers.end(), 0));
        else return -1;
    }
    return most;
}

void Research::decide(RivalEconomy &host, const Value &age_row, const Workers &workers, int32_t farmers) {
    // It soon brings in what it cost, so it doesn't wait for the next age.
    const std::array<double, RESOURCES> floor = ArmyPlan::reserve_floor(ArmyPlan::citizen_row(age_row));
    const Content::Table &technologies = host.content().technologies();

    Command best;
    int32_t most = WORKERS_AT_LEAST - 1;
    for (const RivalView::Building &building : host.view().buildings) {
        if (!building.finished() || building.queue.size() >= QUEUE_ROOM) continue;
        for (const std::string_view id : AgeRules::IDS) {
            const Value &technology = technologies.row(id);
            const int32_t helped =
                technology["building"].text() == building.id ? worked_by(technology, workers, farmers) : -1;
            if (helped <= most) continue;
            Command research = building_order(Action::RESEARCH, building.ref);
            research.id = std::string(id);
            const CommandEntry *entry = host.asked->command(research);
            if (!entry || !entry->available()) continue;
            bool affordable = true;
            for (size_t r = 0; r < RESOURCES; ++r) affordable = affordable && host.budget[r] - entry->cost[r] >= floor[r];
            if (!affordable) continue;
            most = helped;
            best = research;
        }
    }
    if (best.type == Action::RESEARCH) host.send(best);
}
