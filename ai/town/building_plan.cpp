#include "ai/town/building_plan.h"

#include <algorithm>

#include "ai/economy.h"

static constexpr double WOOD_LEFT = 500.0;
static constexpr size_t CITIZENS_PER_BUILDING = 6;

bool BuildingPlan::unlocked(const Content &content, std::string_view id, int32_t age) {
    const Value &row = content.buildings().row(id);
    const int32_t from = content.ages().index_of(row["age"].text()),
                  until = content.ages().index_of(row["until_age"].text());
    return from >= 0 && from <= age && (until < 0 || age <= until);
}

// Six people who start in a late age would cut wood for a dozen buildings, and stay six for long.
Value::List BuildingPlan::due(const RivalView &view, const Value &age_row) {
    Value::List list = age_row["build_priorities"].list();
    list.resize(std::min(list.size(), 1 + view.units.size() / CITIZENS_PER_BUILDING));
    return list;
}

// One archery range arms a dozen soldiers in five minutes, however rich the town is. While all of a kind have their hands
// full and the army is small, it gets another.
static void build_another(RivalEconomy &host, const RivalView &view, const Value &age_row, Vec2 home) {
    const double most = host.level_row["buildings_of_a_kind"].number(1);
    if (view.resources[WOOD] < WOOD_LEFT || ArmyPlan::army(view) >= ArmyPlan::army_target(host, view, age_row)) return;
    for (const std::string_view id : {"archery_range", "barracks"}) {
        const std::vector<const RivalView::Building *> all = host.buildings(id);
        const auto busy = [](const RivalView::Building *building) {
            return building->finished() && int32_t(building->queue.size()) >= ArmyPlan::QUEUE_LOOKAHEAD;
        };
        if (!all.empty() && double(all.size()) < most && std::all_of(all.begin(), all.end(), busy) &&
            host.construct(id, home, 24, host.builder_for(home), true))
            return;
    }
}

void BuildingPlan::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const RivalView::Building *town = host.first("town_centre", true);
    if (host.saving || !host.opening_plan || !town) return;
    for (const Value &priority : due(view, age_row)) {
        const std::string &id = priority.text();
        if (!unlocked(host.content(), id, view.age) || host.unfinished(id) || host.first(id, true)) continue;
        if (id == "tower" && double(host.buildings(id).size()) >= host.level_row["towers"].number(2)) continue;
        if (id == "settlement") {
            const std::optional<Vec2> quarry = Populating::settlement_spot(host, view);
            if (quarry && host.construct(id, *quarry, Populating::QUARRY_PLACE_RADIUS, host.builder_for(*quarry))) return;
        }
        if (host.construct(id, town->position, 24, host.builder_for(town->position), true)) return;
    }
    build_another(host, view, age_row, town->position);
}
