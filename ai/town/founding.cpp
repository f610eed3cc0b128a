#include "ai/town/founding.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/contains.h"

using Unit = RivalView::Unit;
using Building = RivalView::Building;

static constexpr double SPOT_RADIUS = 24.0, REACH_M = 60.0, ROOM_M = 12.0, ENEMY_CLEAR_M = 60.0;
static constexpr double GOLD_WEIGHT = 0.5, STONE_WEIGHT = 0.3, WALK_WEIGHT = 0.5, ENEMY_COST = 400.0;
static constexpr int32_t SPOT_GRID = 2, SPOT_CELLS = 12;
static constexpr int64_t RETRY_STEPS = 150;

static const Value &settlement_row(const RivalEconomy &host) {
    return host.content().buildings().row("settlement");
}

void Founding::decide(RivalEconomy &host, const RivalView &view, const Value &) {
    if (done) return;
    const Building *settlement = nullptr;
    for (const Building &building : view.buildings) {
        if (building.id == "town_centre") {
            done = true;
            return;
        }
        if (building.id != "settlement") continue;
        if (!settlement ||
            (has_spot && building.position.distance_squared_to(spot) < settlement->position.distance_squared_to(spot)))
            settlement = &building;
    }
    if (!settlement) return found(host, view);
    if (!settlement->finished()) {
        if (!built) help(host, view, *settlement);
        return;
    }
    built = true;
    settle(host, view, *settlement);
}

void Founding::mark(RivalEconomy &host, const std::vector<Ref> &builders) {
    host.planned["settlement"] = true;
    host.ordered_kind["settlement"] = host.view().step;
    for (const Ref builder : builders) {
        host.mark(builder);
        host.ordered_now[key_of(builder)] = true;
    }
}

void Founding::found(RivalEconomy &host, const RivalView &view) {
    if (order_step >= 0) {
        if (view.step - order_step < RETRY_STEPS && host.unfinished("settlement")) return;  // they are still on their way
        if (!contains(failed_cells, spot_cell)) failed_cells.push_back(spot_cell);
    }
    std::vector<Ref> builders;
    for (const Unit &citizen : view.units)
        if (citizen.task != Task::FARM && citizen.task != Task::ENTER) builders.push_back(citizen.ref);
    if (builders.empty()) return;
    for (const Candidate &candidate : ranked_spots(host, view)) {
        if (contains(failed_cells, candidate.cell)) continue;
        if (!host.asked->refusal_at("settlement", candidate.cell).empty()) {
            failed_cells.push_back(candidate.cell);
            continue;
        }
        Command build = units_order(Action::BUILD, builders);
        build.id = std::string("settlement");
        build.cell = int64_t(candidate.cell);
        if (!host.send(build)) return;
        has_spot = true;
        spot = candidate.position;
        spot_cell = candidate.cell;
        order_step = view.step;
        return mark(host, builders);
    }
}

// Near food and wood, with some room, away from enemies, and not far to walk.
std::vector<Founding::Candidate> Founding::ranked_spots(const RivalEconomy &host, const RivalView &view) {
    double x = 0, z = 0;
    for (const Unit &citizen : view.units) x += citizen.position.x, z += citizen.position.z;
    const double count = std::max(1.0, double(view.units.size()));
    const Vec2 middle{float(x / count), float(z / count)};
    const Value &cells = settlement_row(host)["cells"];
    const int32_t wide = int32_t(cells.at(0).number(5)), deep = int32_t(cells.at(1).number(5));

    std::vector<Vec2> wood, food, gold, stone, enemies;
    for (const int32_t cell : view.forests)
        if (const Vec2 tree = view.centre(cell); tree.distance_to(middle) <= SPOT_RADIUS + REACH_M) wood.push_back(tree);
    for (const RivalView::Site &site : view.sites) {
        if (site.kind <= HERD) food.push_back(site.position);
        if (site.kind == GOLD_SITE) gold.push_back(site.position);
        if (site.kind == STONE_SITE) stone.push_back(site.position);
    }
    for (const RivalView::Enemy &enemy : view.enemies) enemies.push_back(enemy.position);
    for (const RivalView::KnownBuilding &building : view.enemy_buildings) enemies.push_back(building.position);

    std::vector<Candidate> spots;
    for (int32_t dz = -SPOT_CELLS; dz <= SPOT_CELLS; dz += SPOT_GRID)
        for (int32_t dx = -SPOT_CELLS; dx <= SPOT_CELLS; dx += SPOT_GRID) {
            const int32_t column = int32_t(middle.x / 2) - wide / 2 + dx, row = int32_t(middle.z / 2) - deep / 2 + dz;
            if (column < 0 || row < 0 || column + wide > view.width || row + deep > view.width) continue;
            const Vec2 at{float(2 * column + wide), float(2 * row + deep)};
            const double walk = at.distance_to(middle);
            if (walk > SPOT_RADIUS) continue;
            const auto distance = [&](const std::vector<Vec2> &places) {
                double least = REACH_M;
                for (const Vec2 place : places) least = std::min(least, double(place.distance_to(at)));
                return least;
            };
            const auto crowd =
                std::count_if(wood.begin(), wood.end(), [&](Vec2 tree) { return tree.distance_to(at) <= ROOM_M; });
            const bool threat = std::any_of(enemies.begin(), enemies.end(),
                                            [&](Vec2 enemy) { return enemy.distance_to(at) <= ENEMY_CLEAR_M; });
            const double cost = distance(food) + distance(wood) + GOLD_WEIGHT * distance(gold) +
                                STONE_WEIGHT * distance(stone) + WALK_WEIGHT * walk + double(crowd) +
                                (threat ? ENEMY_COST : 0.0);
            spots.push_back({std::floor(cost * 100.0 + 0.5) / 100.0, row * view.width + column, at});
        }
    std::sort(spots.begin(), spots.end(), [](const Candidate &a, const Candidate &b) {
        return std::tie(a.cost, a.cell) < std::tie(b.cost, b.cell);
    });
    return spots;
}

void Founding::help(RivalEconomy &host, const RivalView &view, const Building &settlement) {
    std::vector<Ref> helpers;
    for (const Unit &citizen : view.units) {
        const bool builds = citizen.task == Task::BUILD && citizen.target == settlement.ref.slot;
        if (!builds && citizen.task != Task::FARM && citizen.task != Task::ENTER) helpers.push_back(citizen.ref);
    }
    if (helpers.empty()) return;
    Command order = units_order(Action::HELP, helpers);
    order.building = settlement.ref;
    if (host.send(order)) mark(host, helpers);
}

void Founding::settle(RivalEconomy &host, const RivalView &view, const Building &settlement) {
    int32_t need = int32_t(settlement_row(host)["promotion"]["citizens"].number(5)) - settlement.moved_in;
    std::vector<std::tuple<int32_t, float, int32_t, const Unit *>> free;
    for (const Unit &citizen : view.units) {
        need -= citizen.task == Task::ENTER && citizen.target == settlement.ref.slot;
        if (citizen.busy() && citizen.task != Task::BUILD) continue;
        const bool at_hand = citizen.task == Task::IDLE || citizen.task == Task::BUILD;
        const int32_t rank = citizen.carried_amount > 0 ? 2 : at_hand ? 0 : 1;
        free.push_back({rank, citizen.position.distance_squared_to(settlement.position), citizen.ref.slot, &citizen});
    }
    std::sort(free.begin(), free.end());
    int32_t gatherers = 0;
    for (const auto &entry : free) {
        const Unit &citizen = *std::get<3>(entry);
        if (need > 0) {
            Command enter = units_order(Action::MOVE_IN, {citizen.ref});
            enter.building = settlement.ref;
            if (host.send(enter)) {
                --need;
                host.mark(citizen.ref);
                continue;
            }
        }
        if (citizen.task != Task::IDLE && citizen.task != Task::BUILD) continue;
        const bool for_food = gatherers % 5 % 2 == 0;  // three for food, two for wood
        RivalEconomy::Job work = host.target(for_food ? FOOD : WOOD, settlement.position);
        if (!work) work = host.target(for_food ? WOOD : FOOD, settlement.position);
        if (!work || !host.send(RivalEconomy::gather_order(citizen, work))) continue;
        ++gatherers;
        host.mark(citizen.ref);
    }
}
