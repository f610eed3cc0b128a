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

// Those on the island where most of them are.
static std::vector<Unit> together(RivalEconomy &host, const RivalView &view) {
    const Islands &land = host.controller.naval.land(host);
    OrderedMap<int32_t, std::vector<Unit>> islands;
    for (const Unit &citizen : view.units) islands[land.at(citizen.position)].push_back(citizen);
    std::vector<Unit> most;
    for (const auto &island : islands)
        if (island.value.size() > most.size()) most = island.value;
    return most;
}

void Founding::decide(RivalEconomy &host, const RivalView &view, const Value &) {
    const People people = host.town() ? People() : together(host, view);
    if (people.empty()) {
        *this = {};
        return;
    }
    double x = 0, z = 0;
    for (const Unit &citizen : people) x += citizen.position.x, z += citizen.position.z;
    const Vec2 middle{float(x / double(people.size())), float(z / double(people.size()))};

    const Building *settlement = nullptr;  // a finished one before others, then the nearest
    const auto rank = [&](const Building &each) {
        return std::pair{!each.finished(), each.position.distance_squared_to(middle)};
    };
    for (const Building &each : view.buildings)
        if (each.id == "settlement" && host.controller.naval.same_island(host, each.position, people.front().position) &&
            (!settlement || rank(each) < rank(*settlement)))
            settlement = &each;
    lacks_wood = !settlement && host.budget[WOOD] < settlement_row(host)["cost"]["wood"].number();
    if (lacks_wood) {
        host.budget[WOOD] = 0;  // nobody else spends it
        gather(host, people, middle, false);
    } else if (!settlement) {
        found(host, view, people, middle);
    } else if (settlement->finished()) {
        settle(host, people, *settlement);
    } else {
        help(host, people, *settlement);
    }
}

void Founding::mark(RivalEconomy &host, const std::vector<Ref> &builders) {
    host.planned["settlement"] = true;
    host.ordered_kind["settlement"] = host.view().step;
    for (const Ref builder : builders) {
        host.mark(builder);
        host.ordered_now[key_of(builder)] = true;
    }
}

void Founding::found(RivalEconomy &host, const RivalView &view, const People &people, Vec2 middle) {
    if (order_step >= 0) {
        if (view.step - order_step < RETRY_STEPS && host.unfinished("settlement")) return;  // they are still on their way
        if (!contains(failed_cells, spot_cell)) failed_cells.push_back(spot_cell);
    }
    std::vector<Ref> builders;
    for (const Unit &citizen : people)
        if (citizen.task != Task::ENTER && citizen.task != Task::SHELTER) builders.push_back(citizen.ref);
    if (builders.empty()) return;
    for (const Candidate &candidate : ranked_spots(host, view, middle)) {
        if (contains(failed_cells, candidate.cell)) continue;
        if (!host.asked->refusal_at("settlement", candidate.cell).empty()) {
            failed_cells.push_back(candidate.cell);
            continue;
        }
        Command build = units_order(Action::BUILD, builders);
        build.id = std::string("settlement");
        build.cell = int64_t(candidate.cell);
        if (!host.send(build)) return;
        spot_cell = candidate.cell;
        order_step = view.step;
        return mark(host, builders);
    }
}

// Near food and wood, with some room, away from enemies, and not far to walk.
std::vector<Founding::Candidate> Founding::ranked_spots(const RivalEconomy &host, const RivalView &view, Vec2 middle) {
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

void Founding::help(RivalEconomy &host, const People &people, const Building &settlement) {
    std::vector<Ref> helpers;
    for (const Unit &citizen : people) {
        const bool builds = citizen.task == Task::BUILD && citizen.target == settlement.ref.slot;
        if (!builds && citizen.task != Task::ENTER && citizen.task != Task::SHELTER) helpers.push_back(citizen.ref);
    }
    if (helpers.empty()) return;
    Command order = units_order(Action::HELP, helpers);
    order.building = settlement.ref;
    if (host.send(order)) mark(host, helpers);
}

void Founding::settle(RivalEconomy &host, People people, const Building &settlement) {
    const auto turn = [&](const Unit &citizen) {
        const bool at_hand = citizen.task == Task::IDLE || citizen.task == Task::BUILD;
        const int32_t rank = citizen.task == Task::FARM ? 3 : citizen.carried_amount > 0 ? 2 : at_hand ? 0 : 1;
        return std::tuple{rank, citizen.position.distance_squared_to(settlement.position), citizen.ref.slot};
    };
    std::sort(people.begin(), people.end(), [&](const Unit &a, const Unit &b) { return turn(a) < turn(b); });
    int32_t need = int32_t(settlement_row(host)["promotion"]["citizens"].number(5)) - settlement.moved_in;
    for (const Unit &citizen : people) need -= citizen.task == Task::ENTER && citizen.target == settlement.ref.slot;
    for (const Unit &citizen : people) {
        if (need <= 0) break;
        if (citizen.busy() && citizen.task != Task::BUILD && citizen.task != Task::FARM) continue;
        Command enter = units_order(Action::MOVE_IN, {citizen.ref});
        enter.building = settlement.ref;
        if (!host.send(enter)) continue;
        --need;
        host.mark(citizen.ref);
    }
    gather(host, people, settlement.position, true);
}

// Gives work to those who have none: three for food, two for wood.
void Founding::gather(RivalEconomy &host, const People &people, Vec2 at, bool wood_too) {
    int32_t gatherers = 0;
    for (const Unit &citizen : people) {
        if (citizen.task != Task::IDLE || !host.free_hand(citizen)) continue;
        const bool for_food = !wood_too || gatherers % 5 % 2 == 0;
        if (for_food && host.farm_dispatch(citizen)) {
            ++gatherers;
            continue;
        }
        RivalEconomy::Job work = host.target(for_food ? FOOD : WOOD, at);
        if (!work && wood_too) work = host.target(for_food ? WOOD : FOOD, at);
        if (!work || !host.send(RivalEconomy::gather_order(citizen, work))) continue;
        ++gatherers;
        host.mark(citizen.ref);
    }
}
