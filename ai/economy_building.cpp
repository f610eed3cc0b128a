#include <algorithm>
#include <cmath>
#include <limits>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/town_ground.h"
#include "engine/core/contains.h"
#include "engine/core/det_math.h"
#include "sim/buildings/footprint.h"

static constexpr int32_t PLOT_RING_CLEARANCE = 4;  // cells round a granary's centre that are left to its fields
static constexpr double GRANARY_SEPARATION = 8.0, SETTLEMENT_NEAR_M = 8.0;
static constexpr int64_t ORDERED_GRACE_STEPS = 900;
static constexpr int64_t FOUNDATION_STALE_STEPS = 900, FOUNDATION_AWAITED_STEPS = 3000;  // the latter while builders are on their way
static constexpr int32_t MAX_BUILDERS = 3;

using Unit = RivalView::Unit;
using Building = RivalView::Building;

static int32_t cell_under(Vec2 point, int32_t width) { return int32_t(point.z / 2.0f) * width + int32_t(point.x / 2.0f); }

std::vector<const Building *> RivalEconomy::buildings(std::string_view id) const {
    std::vector<const Building *> result;
    for (const Building &building : view().buildings)
        if (building.id == id) result.push_back(&building);
    return result;
}
const Building *RivalEconomy::first(std::string_view id, bool finished) const {
    for (const Building &building : view().buildings)
        if (building.id == id && (!finished || building.finished())) return &building;
    return nullptr;
}
const Building *RivalEconomy::building_at(int32_t slot) const {
    const std::vector<int32_t> &at = own_ground().at_slot;
    return slot >= 0 && size_t(slot) < at.size() && at[size_t(slot)] >= 0 ? &view().buildings[size_t(at[size_t(slot)])]
                                                                          : nullptr;
}

bool RivalEconomy::unfinished(std::string_view id) const {
    const std::string kind(id);
    if (planned.contains(kind)) return true;
    const std::vector<const Building *> own = buildings(id);
    // A building just ordered doesn't stand in the view yet.
    if (own.empty()) {
        const int64_t *ordered = ordered_kind.find(kind);
        return ordered && view().step - *ordered <= ORDERED_GRACE_STEPS;
    }
    return std::any_of(own.begin(), own.end(), [](const Building *building) { return !building->finished(); });
}

const RivalEconomy::Ground &RivalEconomy::own_ground() const {
    Ground &known = ground.value;
    if (known.step == view().step) return known;
    known.step = view().step;
    known.at_slot.clear();
    known.granaries.clear();
    const int32_t width = view().width;
    known.built.assign(size_t(width) * size_t(width), 0);
    for (int32_t i = 0; i < int32_t(view().buildings.size()); ++i) {
        const Building &building = view().buildings[size_t(i)];
        known.at_slot.resize(size_t(building.ref.slot) + 1, -1);
        known.at_slot.back() = i;
        if (building.id == "granary") known.granaries.push_back(cell_under(building.position, width));
        if (building.type < 0 || building.id == "farm_plot") continue;
        const GridPoint extent = cells_of(content().buildings().row(building.type));
        const int32_t x0 = building.cell % width, z0 = building.cell / width;
        for (int32_t z = z0; z < std::min(z0 + extent.z, width); ++z)
            for (int32_t x = x0; x < std::min(x0 + extent.x, width); ++x) known.built[size_t(z * width + x)] = 1;
    }
    return known;
}

bool RivalEconomy::construct(std::string_view id, Vec2 near, double radius, const Unit *worker, bool widen) {
    if (!worker || planned.contains(std::string(id)) || !transport.value) return false;
    if (id == "granary") return construct_cell(id, granary_spot(near), worker);
    if (!asked->refusal_anywhere(id).empty()) return false;
    if (!widen) return search_band(id, near, -1.0, radius, *worker) == Found::PLACED;

    double inner = -1.0;
    for (const double outer : TownGround::radii(radius, ArmyPlan::cap_scale(view()))) {
        const std::string band = std::string(id) + '|' + std::to_string(int32_t(near.x)) + ',' +
                                 std::to_string(int32_t(near.z)) + '|' + std::to_string(int32_t(outer));
        if (full_bands.get(band) <= view().step) {
            const Found found = search_band(id, near, inner, outer, *worker);
            if (found != Found::NOTHING) return found == Found::PLACED;
            full_bands[band] = view().step + retry_steps();
        }
        inner = outer;
    }
    return false;
}

// From the rim `inner` (below 0: from the middle) to the rim `outer`, which belongs to it.
RivalEconomy::Found RivalEconomy::search_band(std::string_view id, Vec2 near, double inner, double outer,
                                              const Unit &worker) {
    static constexpr std::string_view REFUSED_ANYWHERE[] = {"need_age", "not_implemented", "invalid_player",
                                                            "unknown_data_id"};
    const int32_t width = view().width;
    const GridPoint extent = cells_of(content().buildings().row(id));
    const Ground &own = own_ground();

    const auto from = [&](float middle) { return std::max(0, int32_t((middle - outer) / 2)); };
    const auto to = [&](float middle) { return std::min(width - 1, int32_t((middle + outer) / 2)); };
    std::vector<std::pair<double, int32_t>> candidates;
    for (int32_t z = from(near.z); z <= to(near.z); ++z)
        for (int32_t x = from(near.x); x <= to(near.x); ++x) {
            const double dx = 2 * x + extent.x - double(near.x), dz = 2 * z + extent.z - double(near.z);
            const double squared = dx * dx + dz * dz;
            if (squared <= outer * outer && (inner < 0 || squared > inner * inner))
                candidates.push_back({squared, z * width + x});
        }
    std::sort(candidates.begin(), candidates.end());

    const auto on_fields = [&](int32_t x, int32_t z) {
        return std::any_of(own.granaries.begin(), own.granaries.end(), [&](int32_t granary) {
            return std::abs(x - granary % width) <= PLOT_RING_CLEARANCE &&
                   std::abs(z - granary / width) <= PLOT_RING_CLEARANCE;
        });
    };
    const auto crowds = [&](int32_t x0, int32_t z0) {
        for (int32_t z = std::max(0, z0 - 1); z <= std::min(width - 1, z0 + extent.z); ++z)
            for (int32_t x = std::max(0, x0 - 1); x <= std::min(width - 1, x0 + extent.x); ++x)
                if (own.built[size_t(z * width + x)]) return true;
        return false;
    };
    const bool side_by_side = opening();
    for (const std::pair<double, int32_t> &candidate : candidates) {
        const int32_t cell = candidate.second, x = cell % width, z = cell / width;
        if (on_fields(x, z) || (!side_by_side && crowds(x, z)) || perils.at(view().centre(cell))) continue;
        if (!controller.naval.same_island(*this, worker.position, view().centre(cell))) continue;
        const int64_t key = place_key(id, cell);
        if (placement_blocked(key)) continue;
        const std::string_view reason = asked->refusal_at(id, cell);
        if (reason.empty()) return order_building(id, cell, worker) ? Found::PLACED : Found::GIVE_UP;
        note_placement_refusal(key, reason);
        if (reason.starts_with("not_enough_") || contains(REFUSED_ANYWHERE, reason)) return Found::GIVE_UP;
    }
    return Found::NOTHING;
}

bool RivalEconomy::construct_cell(std::string_view id, int32_t cell, const Unit *worker) {
    if (!worker || planned.contains(std::string(id)) || cell < 0 || !transport.value) return false;
    const int64_t key = place_key(id, cell);
    if (placement_blocked(key)) return false;
    const std::string_view reason = asked->refusal_at(id, cell);
    note_placement_refusal(key, reason);
    return reason.empty() && order_building(id, cell, *worker);
}

bool RivalEconomy::order_building(std::string_view id, int32_t cell, const Unit &worker) {
    Command build = units_order(Action::BUILD, {worker.ref});
    build.id = std::string(id);
    build.cell = int64_t(cell);
    if (!send(build)) return false;
    planned[std::string(id)] = true;
    ordered_kind[std::string(id)] = view().step;
    mark(worker.ref);
    ordered_now[key_of(worker.ref)] = true;
    return true;
}

// Where a granary has most fields, and among those the place with most air. -1 when there is none.
int32_t RivalEconomy::granary_spot(Vec2 near) {
    static constexpr int32_t RINGS[] = {6, 10, 14, 18, 22};
    const int32_t width = view().width, rings = farm_planner() ? 5 : 2;
    const std::vector<const Building *> granaries = buildings("granary");
    int32_t best = -1;
    double best_score = 0;
    for (int32_t i = 0; i < rings; ++i) {
        const int32_t ring = RINGS[i], directions = ring <= 10 ? 8 : 16;
        for (int32_t k = 0; k < directions; ++k) {
            const double angle = k * DetMath::TAU / directions;
            const int32_t x = int32_t(near.x / 2.0f) + int32_t(std::round(DetMath::cosine(angle) * ring));
            const int32_t z = int32_t(near.z / 2.0f) + int32_t(std::round(DetMath::sine(angle) * ring));
            if (x < 0 || z < 0 || x >= width || z >= width) continue;
            const int32_t cell = z * width + x;
            const Vec2 centre = view().centre(cell);
            if (std::any_of(granaries.begin(), granaries.end(), [&](const Building *granary) {
                    return granary->position.distance_to(centre) < GRANARY_SEPARATION;
                }))
                continue;
            if (!asked->refusal_at("granary", cell).empty()) continue;
            const int32_t plots = asked->granary_plots(cell);
            if (plots == 0) continue;
            double spacing = std::numeric_limits<double>::max();
            for (const Building &building : view().buildings)
                spacing = std::min(spacing, double(building.position.distance_to(centre)));
            if (farm_planner()) spacing = std::min(spacing, GRANARY_SEPARATION);
            const double score = plots * 1000.0 + spacing;
            if (best < 0 || score > best_score || (score == best_score && cell < best)) {
                best = cell;
                best_score = score;
            }
        }
    }
    return best;
}

void RivalEconomy::tend_foundations() {
    const int64_t now = view().step;
    const auto builders_on = [&](const Building &building) {
        return std::count_if(view().units.begin(), view().units.end(), [&](const Unit &citizen) {
            return citizen.task == Task::BUILD && citizen.target == building.ref.slot;
        });
    };
    OrderedMap<UnitKey, Growth> still;
    for (const Building &building : view().buildings) {
        if (building.finished() || contains(Shores::IDS, building.id)) continue;  // Shores gives those up
        const UnitKey key = key_of(building.ref);
        const Growth *last = foundations.find(key);
        const bool grew = !last || building.progress > last->progress + 0.0001;
        const int64_t patience = builders_on(building) > 0 ? FOUNDATION_AWAITED_STEPS : FOUNDATION_STALE_STEPS;
        if (!grew && now - last->step < patience) still[key] = *last;
        else if (grew || !send(building_order(Action::DELETE, building.ref))) still[key] = {building.progress, now};
    }
    foundations = std::move(still);

    for (const Building &building : view().buildings) {
        if (building.finished() || building.id == "farm_plot" || perils.at(building.position)) continue;
        if (builders_on(building) >= MAX_BUILDERS) continue;
        const Unit *worker = builder_for(building.position);
        if (!worker || worker->task == Task::BUILD) continue;
        Command help = units_order(Action::HELP, {worker->ref});
        help.building = building.ref;
        if (send(help)) mark(worker->ref);
    }
}

const Unit *RivalEconomy::wood_cutter(Vec2 at) const {
    const Unit *nearest = nullptr;
    float least = 0;
    for (const Unit &citizen : view().units) {
        if (citizen.busy() && citizen.task != Task::FARM) continue;
        const UnitKey key = key_of(citizen.ref);
        const Job *job = jobs.find(key);
        if (!job || job->resource != WOOD || planned_workers.contains(key)) continue;
        if (!controller.naval.same_island(*this, citizen.position, at)) continue;
        const float squared = citizen.position.distance_squared_to(at);
        if (nearest && squared >= least) continue;
        nearest = &citizen;
        least = squared;
    }
    return nearest;
}

const Unit *RivalEconomy::builder_for(Vec2 at) const {
    if (const Unit *cutter = wood_cutter(at)) return cutter;
    if (opening()) return nullptr;
    const Unit *best = nullptr;
    std::pair<int32_t, float> least;
    for (const Unit &citizen : view().units) {
        if (!free_hand(citizen) || farm_parent(citizen) || !controller.naval.same_island(*this, citizen.position, at)) continue;
        const bool at_trees = citizen.gathering() && citizen.target_kind == TargetKind::FOREST;
        const int32_t rank = at_trees ? 0 : citizen.task == Task::IDLE ? 1 : 2;
        const std::pair<int32_t, float> cost{rank, citizen.position.distance_squared_to(at)};
        if (best && !(cost < least)) continue;
        best = &citizen;
        least = cost;
    }
    return best;
}

const Building *RivalEconomy::settlement_near(Vec2 at) const { return TownGround::settlement_within(view(), at, SETTLEMENT_NEAR_M); }
