#include "ai/town/jobs.h"

#include <algorithm>

#include "ai/economy.h"

static constexpr double SHORTAGE_SHARE = 15.0;
static constexpr int64_t RETASK_COOLDOWN_STEPS = 120, RETASK_INTERVAL_STEPS = 30;

using Unit = RivalView::Unit;

static bool farms(const Unit &citizen) {
    return citizen.target_kind == TargetKind::BUILDING && (citizen.task == Task::FARM || citizen.task == Task::CARRY_BACK);
}

int32_t Jobs::resource_of(const RivalView &view, const Unit &citizen) {
    if (citizen.task == Task::CARRY_BACK && citizen.carried >= 0 && citizen.carried < RESOURCES) return citizen.carried;
    if (citizen.target_kind == TargetKind::FOREST) return WOOD;
    if (citizen.target_kind == TargetKind::BUILDING) return FOOD;
    const RivalView::Site *site = citizen.target_kind == TargetKind::SITE ? view.site(citizen.target) : nullptr;
    return !site ? -1 : site->kind <= FISH ? int32_t(FOOD) : int32_t(site->kind) - int32_t(STONE_SITE) + int32_t(STONE);
}

Jobs::Counts Jobs::work_counts(const RivalView &view) {
    Counts counts{};
    for (const Unit &citizen : view.units) {
        const bool farming = citizen.task == Task::FARM && citizen.target_kind == TargetKind::BUILDING;
        const int32_t resource = farming ? int32_t(FOOD) : citizen.gathering() ? resource_of(view, citizen) : -1;
        if (resource >= 0) ++counts[size_t(resource)];
    }
    return counts;
}

// In the opening gatherers count by the kind of their target, not by what they gather. Nearly all are at a site, and those
// don't count: so each newcomer is sent as if he were the first.
static Jobs::Counts opening_counts(const RivalView &view) {
    Jobs::Counts counts{};
    for (const Unit &citizen : view.units) {
        if (!citizen.gathering()) continue;
        switch (citizen.target_kind) {
            case TargetKind::NONE: ++counts[FOOD]; break;
            case TargetKind::POSITION: ++counts[WOOD]; break;
            case TargetKind::FOREST: ++counts[STONE]; break;
            case TargetKind::BUILDING: ++counts[GOLD]; break;
            case TargetKind::UNIT: ++counts[IRON]; break;
            case TargetKind::SITE: break;
        }
    }
    return counts;
}

static double gap(const Needs::PerResource &split, const Jobs::Counts &counts, int32_t r, int32_t citizens) {
    return split[size_t(r)] / 100.0 * citizens - counts[size_t(r)];
}
static int32_t most_deficient(const Needs::PerResource &split, const Jobs::Counts &counts, int32_t citizens) {
    int32_t most = -1;
    double largest = 0.0;
    for (int32_t r = 0; r < RESOURCES; ++r)
        if (const double missing = gap(split, counts, r, citizens); split[size_t(r)] > 0 && missing > largest) {
            largest = missing;
            most = r;
        }
    return most;
}

bool Jobs::employ(RivalEconomy &host, const Unit &citizen, Vec2 home, const Needs::PerResource &split, Counts &counts,
                  int32_t citizens) {
    std::vector<int32_t> order;
    for (int32_t r = 0; r < RESOURCES; ++r)
        if (split[size_t(r)] > 0) order.push_back(r);
    std::stable_sort(order.begin(), order.end(), [&](int32_t a, int32_t b) {
        return gap(split, counts, a, citizens) > gap(split, counts, b, citizens);
    });
    for (const int32_t resource : order) {
        if (resource == FOOD && host.farm_dispatch(citizen)) {
            host.note_sent(citizen, {});
        } else {
            const RivalEconomy::Job destination = host.target(resource, home);
            if (!destination || !host.send(RivalEconomy::gather_order(citizen, destination))) continue;
            host.note_sent(citizen, destination, true, true);
        }
        ++counts[size_t(resource)];
        return true;
    }
    return false;
}

void Jobs::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const RivalView::Building *town = host.first("town_centre", true);
    if (!host.opening_plan || !town) return;
    const Vec2 home = town->position;
    const bool opening = host.opening();
    Needs::PerResource split = opening ? Needs::authored_split(age_row) : Needs::split(host, view, age_row);
    if (!opening) {
        if (const int32_t shortage = host.shortage(); shortage >= 0) split[size_t(shortage)] += SHORTAGE_SHARE;
        for (int32_t r = 0; r < RESOURCES; ++r)
            if (split[size_t(r)] > 0 && !(r == FOOD && host.granary_ready()) && !host.has_source(r)) split[size_t(r)] = 0;
        host.need_split.assign(split.begin(), split.end());
    }
    const bool food_piled = !opening && split[FOOD] <= 0;

    Counts gatherers = work_counts(view), counts = opening ? opening_counts(view) : gatherers;
    const int32_t citizens = std::max(1, int32_t(view.units.size()));
    bool moved = false;
    for (const Unit &citizen : view.units) {
        const bool farmer = farms(citizen);
        if (!(food_piled && farmer) && (citizen.busy() || citizen.target_kind == TargetKind::BUILDING)) continue;
        const UnitKey key = key_of(citizen.ref);
        if (host.planned_workers.contains(key)) continue;
        const bool gathers = citizen.gathering() || farmer;
        if (!gathers && !opening) {
            employ(host, citizen, home, split, counts, citizens);
            continue;
        }

        const int32_t current = !gathers ? -1 : farmer ? int32_t(FOOD) : resource_of(view, citizen);
        if (gathers) {
            if (moved || current < 0) continue;
            if (split[size_t(current)] > 0 && gatherers[size_t(current)] <= split[size_t(current)] / 100.0 * citizens)
                continue;
        }
        const int32_t wanted = most_deficient(split, gathers ? gatherers : counts, citizens);
        if (wanted < 0 || wanted == current) continue;
        if (gathers && (view.step - retask_step.get(key, -1000000) < RETASK_COOLDOWN_STEPS ||
                        view.step - last_retask_step < RETASK_INTERVAL_STEPS))
            continue;

        const auto changes_over = [&] {
            gatherers[size_t(current)] = std::max(0, gatherers[size_t(current)] - 1);
            ++gatherers[size_t(wanted)];
            retask_step[key] = last_retask_step = view.step;
            moved = true;
        };
        if (gathers && wanted == FOOD && host.farm_dispatch(citizen)) {
            changes_over();
            continue;
        }
        const RivalEconomy::Job destination = host.target(wanted, home);
        if (!destination || !host.send(RivalEconomy::gather_order(citizen, destination))) continue;
        host.note_sent(citizen, destination);
        if (gathers) changes_over();
        ++counts[size_t(wanted)];
    }
}
