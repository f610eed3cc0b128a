#include "ai/town/needs.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "ai/economy.h"
#include "sim/buildings/building_population.h"

static constexpr int32_t CITIZENS_AHEAD = 6, HOUSES_AHEAD = 2, PLOTS_AHEAD = 4, PLOTS_PER_GRANARY = 8;
static constexpr int32_t SOLDIERS_AHEAD = 6, SOLDIERS_IN_DANGER = 14;  // for six nobody would mine the gold that the next ones cost
static constexpr double BASE_WEIGHT = 0.2, OVERSTOCK = 600, SURPLUS = 1000, FAR_OVER = 2000;

using PerResource = Needs::PerResource;

static PerResource by_name(const Value &amounts) {
    PerResource result{};
    for (size_t r = 0; r < RESOURCES; ++r) result[r] = amounts[RESOURCE_NAMES[r]].number();
    return result;
}
static void add(PerResource &wants, const Value &cost, double count) {
    if (count <= 0) return;
    const PerResource each = by_name(cost);
    for (size_t r = 0; r < RESOURCES; ++r) wants[r] += each[r] * count;
}
static double sum(const PerResource &amounts) { return std::accumulate(amounts.begin(), amounts.end(), 0.0); }

PerResource Needs::authored_split(const Value &age_row) { return by_name(age_row["gather_split"]); }

int32_t Needs::queued(const Content &content, const RivalView &view, bool citizens) {
    int32_t places = 0;
    for (const RivalView::Building &building : view.buildings)
        for (const RivalView::Queued &entry : building.queue)
            if (entry.kind == QueueKind::TRAINING &&
                (content.units().text(entry.type, "role") == "citizen") == citizens)
                places += entry.reserved;
    return places;
}

PerResource Needs::wants(const RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const Content &content = host.content();
    const auto kind = [&](std::string_view id) -> const Value & {
        return content.buildings().row(id);
    };
    PerResource wants{};
    // Beside its price all others look small, and nobody would cut the wood for the army or its ships.
    const bool war_first = host.controller.arms_first(host, age_row) || host.controller.naval.lacks_port;
    if (host.advance_open && !war_first) add(wants, host.advance_row_for_next_age()["cost"], 1);
    for (const Value &id : BuildingPlan::due(view, age_row))
        if (id.text() != "house" && !host.first(id.text(), false) && BuildingPlan::unlocked(content, id.text(), view.age))
            add(wants, kind(id.text())["cost"], 1);
    if (host.controller.foraging.due) add(wants, kind("settlement")["cost"], 1);

    const int32_t granaries = int32_t(host.buildings("granary").size());
    if (granaries > 0 && view.resources[FOOD] < SURPLUS) {
        const int32_t room = PLOTS_PER_GRANARY * granaries - int32_t(host.buildings("farm_plot").size());
        add(wants, kind("farm_plot")["cost"], std::clamp(room, 0, PLOTS_AHEAD));
    }
    if (view.hardcap <= 0 || view.limit < view.hardcap) {
        const double places = std::max(1.0, kind("house")["population"].number(5));
        double population = view.population + host.reserved + 2 * places;
        if (view.hardcap > 0) population = std::min(population, double(view.hardcap));
        add(wants, kind("house")["cost"],
            std::clamp(std::ceil((population - view.limit) / places), 0.0, double(HOUSES_AHEAD)));
    }

    const Value *citizen = nullptr;
    std::vector<const Value *> soldiers;
    for (const Value &id : age_row["production_order"].list()) {
        const Value &unit = content.units().row(id.text());
        if (unit.is_null()) continue;
        if (unit["role"].text() != "citizen") soldiers.push_back(&unit["cost"]);
        else if (!citizen) citizen = &unit["cost"];
    }
    if (citizen) {
        const int32_t counted = int32_t(view.units.size()) + queued(content, view, true);
        add(wants, *citizen, std::clamp(ArmyPlan::citizen_ceiling(host, view, age_row, 60) - counted, 0, CITIZENS_AHEAD));
    }
    if (host.army_plan_enabled) {
        const int32_t counted = ArmyPlan::army(view) + queued(content, view, false);
        const int32_t ahead = host.controller.arms_first(host, age_row) ? SOLDIERS_IN_DANGER : SOLDIERS_AHEAD;
        const int32_t places = std::clamp(ArmyPlan::army_target(host, view, age_row) - counted, 0, ahead);
        for (const Value *cost : soldiers) add(wants, *cost, double(places) / double(soldiers.size()));
    }
    add(wants, age_row["production_reserve"], 1);
    for (size_t r = 0; r < RESOURCES; ++r) wants[r] += host.renewal_price[r];
    return wants;
}

PerResource Needs::split(const RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const PerResource wants = Needs::wants(host, view, age_row), authored = authored_split(age_row);
    PerResource deficit{}, over{}, shares{};
    for (size_t r = 0; r < RESOURCES; ++r) {
        over[r] = view.resources[r] - wants[r];
        deficit[r] = std::max(0.0, -over[r]);
    }
    const double total = sum(deficit);
    for (size_t r = 0; r < RESOURCES; ++r) {
        const double need = total > 0 ? 100.0 * deficit[r] / total : authored[r];
        shares[r] = over[r] >= OVERSTOCK ? 0.0 : (1.0 - BASE_WEIGHT) * need + BASE_WEIGHT * authored[r];
    }
    // There is plenty of everything: the age's own shares hold, smaller where a lot is in store.
    if (sum(shares) <= 0)
        for (size_t r = 0; r < RESOURCES; ++r)
            shares[r] = over[r] >= FAR_OVER ? 0.0 : view.resources[r] >= SURPLUS ? authored[r] / 4 : authored[r];
    if (sum(shares) <= 0) {
        int32_t least = -1;
        for (int32_t r = 0; r < RESOURCES; ++r)
            if (authored[size_t(r)] > 0 && (least < 0 || over[size_t(r)] < over[size_t(least)])) least = r;
        if (least >= 0) shares[size_t(least)] = authored[size_t(least)];
    }
    if (const double all = sum(shares); all > 0)
        for (double &share : shares) share *= 100.0 / all;
    return shares;
}
