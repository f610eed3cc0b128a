#include "ai/town/retiring.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/town/needs.h"

static constexpr int32_t PER_MINUTE = 4;
static constexpr int64_t MINUTE_STEPS = 600, DELETED_KEPT_STEPS = 600;

using Unit = RivalView::Unit;

// Who is spared first: the idle, then wood cutters, then those who gather what lies in the largest heap. Nothing for those
// who stay in any case.
using Turn = std::tuple<int32_t, double, int32_t>;
static std::optional<Turn> turn_of(const RivalView &view, const Unit &citizen) {
    if (citizen.task == Task::IDLE && citizen.target_kind != TargetKind::BUILDING) return Turn{0, 0, 0};
    if (!citizen.gathering()) return std::nullopt;
    if (citizen.target_kind == TargetKind::FOREST) return Turn{1, 0, 0};
    const RivalView::Site *site = citizen.target_kind == TargetKind::SITE ? view.site(citizen.target) : nullptr;
    if (!site || site->kind == FISH) return std::nullopt;
    const int32_t resource = Jobs::resource_of(view, citizen);
    return Turn{2, -view.resources[size_t(resource)], resource};
}

void Retiring::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (!host.army_plan_enabled || !host.cap_mode) return;
    for (const UnitKey key : deleted.keys())
        if (view.step - *deleted.find(key) > DELETED_KEPT_STEPS) deleted.erase(key);
    if (view.step - window >= MINUTE_STEPS) {
        window = view.step;
        in_window = 0;
    }
    const Content &content = host.content();
    const int32_t allowance = ArmyPlan::scaled(PER_MINUTE, view) - in_window;
    const int32_t over = int32_t(view.units.size()) + Needs::queued(content, view, true) -
                         ArmyPlan::citizen_ceiling(host, view, age_row, 60);
    const int32_t room =
        ArmyPlan::army_target(host, view, age_row) - ArmyPlan::army(view) - Needs::queued(content, view, false);
    const int32_t count = std::min({allowance, over, room});
    if (count <= 0) return;
    const Value::List &units = age_row["production_order"].list();
    if (std::none_of(units.begin(), units.end(), [&](const Value &id) {
            const Value &row = content.units().row(id.text());
            return !row.is_null() && row["role"].text() != "citizen" && ArmyPlan::above_reserve(view, row, age_row);
        }))
        return;

    std::vector<std::pair<Turn, Ref>> candidates;
    for (const Unit &citizen : view.units)
        if (const std::optional<Turn> turn = turn_of(view, citizen);
            turn && !host.planned_workers.contains(key_of(citizen.ref)))
            candidates.push_back({*turn, citizen.ref});
    std::stable_sort(candidates.begin(), candidates.end(), [](const auto &a, const auto &b) { return a.first < b.first; });
    std::vector<Ref> dismissed;
    for (const auto &candidate : candidates)
        if (int32_t(dismissed.size()) < count) dismissed.push_back(candidate.second);
    if (dismissed.empty() || !host.send(units_order(Action::DELETE, dismissed))) return;
    for (const Ref citizen : dismissed) {
        host.mark(citizen);
        deleted[key_of(citizen)] = view.step;
    }
    in_window += int32_t(dismissed.size());
}
