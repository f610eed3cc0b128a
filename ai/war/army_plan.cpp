#include "ai/war/army_plan.h"

#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "data/counter_pick.h"

static constexpr double CAP_STOCKED = 1500.0, CAP_SPENT = 500.0;
static constexpr int32_t GROWN_AT = 10, CAP_MARGIN = 2, CAP_RELEASE = 20, RICH_MARGIN = 5;
static constexpr const char *NAMES[] = {"food", "wood", "stone", "gold", "iron"};

void ArmyPlan::decide(RivalEconomy &, const RivalView &, const Value &) {}

int32_t ArmyPlan::army(const RivalView &view) { return int32_t(view.soldiers.size() + view.passengers.size()); }

double ArmyPlan::cap_scale(const RivalView &view) { return std::max(1.0, view.hardcap / REFERENCE_CAP); }
int32_t ArmyPlan::scaled(int32_t value, const RivalView &view) { return int32_t(std::round(value * cap_scale(view))); }
int32_t ArmyPlan::grown_to(int32_t value, const RivalView &view) {
    const bool grown = cap_scale(view) > 1.0 && view.population >= int32_t(REFERENCE_CAP) - GROWN_AT;
    return grown ? scaled(value, view) : value;
}

int32_t ArmyPlan::army_target(const RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const int32_t half = view.hardcap / 2;
    int32_t target = grown_to(int32_t(host.level_row["soldier_target"].number(40)), view);
    if (const Value::List &waves = age_row["wave_thresholds"].list(); !waves.empty()) target = std::max(target, int32_t(waves.front().number()));
    if (view.hardcap <= 0) return target;
    return host.level_row["keep_buildings_busy"].boolean() || host.cap_mode || host.rich ? half : std::min(target, half);
}

static double largest_stock(const RivalView &view) { return *std::max_element(view.resources.begin(), view.resources.end()); }

bool ArmyPlan::cap_mode_now(bool was, const RivalView &view) {
    if (view.hardcap <= 0) return false;
    return was ? largest_stock(view) >= CAP_SPENT && view.population >= view.hardcap - scaled(CAP_RELEASE, view)
               : largest_stock(view) >= CAP_STOCKED && view.population >= view.hardcap - CAP_MARGIN;
}
bool ArmyPlan::rich_now(bool was, const RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (was) return largest_stock(view) >= CAP_SPENT;
    return view.hardcap > 0 && largest_stock(view) >= CAP_STOCKED && view.population >= view.hardcap / 2 &&
           citizens_counted(host, view) >= citizen_ceiling(host, view, age_row, 60) - RICH_MARGIN;
}

int32_t ArmyPlan::citizens_counted(const RivalEconomy &host, const RivalView &view) {
    int32_t count = int32_t(view.units.size()) + host.citizen_orders;
    for (const RivalView::Building &building : view.buildings)
        for (const RivalView::Queued &entry : building.queue)
            if (entry.kind == QueueKind::TRAINING && host.content().units().text(entry.type, "role") == "citizen") count += entry.reserved;
    return count;
}

int32_t ArmyPlan::citizen_ceiling(const RivalEconomy &host, const RivalView &view, const Value &age_row, int32_t fallback, bool grow) {
    int32_t ceiling = int32_t(age_row["citizen_target"].number(fallback));
    if (grow) ceiling = grown_to(ceiling, view);
    if (view.hardcap <= 0 || !host.army_plan_enabled) return ceiling;
    int32_t most = view.hardcap - army_target(host, view, age_row);
    if (host.populating_enabled)
        for (const RivalView::Building &building : view.buildings) most -= building.moved_in;
    return std::min(ceiling, most);
}

std::array<double, RESOURCES> ArmyPlan::reserve_floor(const Value &age_row) {
    std::array<double, RESOURCES> floor{};
    for (size_t r = 0; r < RESOURCES; ++r) {
        floor[r] = age_row["production_reserve"][NAMES[r]].number();
        if (age_row["holds_age_reserve"].boolean(true)) floor[r] += age_row["age_reserve"][NAMES[r]].number();
    }
    return floor;
}
Value ArmyPlan::citizen_row(const Value &age_row) {
    Value row = age_row;
    if (Value::Dict *fields = row.as<Value::Dict>()) (*fields)["holds_age_reserve"] = false;
    return row;
}
double ArmyPlan::purchase_floor(const Value &age_row, int32_t resource) {
    const char *name = NAMES[resource];
    return std::max(age_row["production_reserve"][name].number(), age_row["age_reserve"][name].number());
}
bool ArmyPlan::above_reserve(const RivalView &view, const Value &row, const Value &age_row) {
    const std::array<double, RESOURCES> floor = reserve_floor(age_row);
    for (size_t r = 0; r < RESOURCES; ++r) {
        const double price = row["cost"][NAMES[r]].number();
        if (price > 0 && view.resources[r] - price < floor[r]) return false;
    }
    return true;
}
