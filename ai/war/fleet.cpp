#include "ai/war/fleet.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/war/invasion.h"
#include "engine/core/det_math.h"

using Enemy = RivalView::Enemy;
using KnownBuilding = RivalView::KnownBuilding;

static constexpr double GUARD_M = 45.0, WATER_CELL_M = 24.0, SEEN_EMPTY_M = 16.0, SAME_AIM_M = 8.0, SAME_GUARD_M = 24.0;
static constexpr int64_t FLEET_ORDER_STEPS = 300, AGAIN_STEPS = 50, WATER_MEMORY_STEPS = 6000;

static bool is_port(std::string_view kind) { return kind == "dock" || kind == "naval_yard"; }

void Fleet::remember_waters(const AtSea &sea) {
    for (const Enemy &enemy : sea.view.enemies)
        if (enemy.role == "fishing_boat" || enemy.role == "transport") {
            const int64_t square = int64_t(enemy.position.x / WATER_CELL_M) << 32 | uint32_t(enemy.position.z / WATER_CELL_M);
            waters[square] = {enemy.position, sea.step()};
        }
    for (const int64_t square : waters.keys())
        if (sea.step() - waters.find(square)->step > WATER_MEMORY_STEPS) waters.erase(square);
}

void Fleet::decide(const AtSea &sea, const Invasion &invasion) {
    const Value &navy = sea.age_row["navy"];
    int32_t base = int32_t(navy["warships"].number());
    if (!sea.met && !sea.by_sea) {
        const std::vector<KnownBuilding> &known = sea.view.enemy_buildings;
        const bool has_port = std::any_of(known.begin(), known.end(), [](const KnownBuilding &building) { return is_port(building.kind); });
        base = std::min(base, has_port ? 1 : 0);
    }
    const auto ships =
        std::count_if(sea.view.enemies.begin(), sea.view.enemies.end(), [](const Enemy &enemy) { return Troops::is_ship(enemy.role); });
    const int32_t wanted = std::min(int32_t(navy["most"].number(navy["warships"].number())), base + int32_t(ships));
    int32_t in_queues = 0;
    for (const std::vector<RivalView::Building> *ports : {&sea.yards, &sea.ports})
        for (const RivalView::Building &port : *ports) in_queues += Ships::queued(sea.host, port, "warship");
    if (in_queues == 0 && int32_t(sea.warships.size()) < wanted && !sea.host.saving) train(sea);
    if (!sea.warships.empty()) lead(sea, invasion, int32_t(sea.warships.size()) >= base);
}

// Of the kinds on offer the one of which there are fewest.
void Fleet::train(const AtSea &sea) {
    const Content::Table &units = sea.host.content().units();
    for (const std::vector<RivalView::Building> *ports : {&sea.yards, &sea.ports})
        for (const RivalView::Building &port : *ports) {
            if (int32_t(port.queue.size()) >= ArmyPlan::QUEUE_LOOKAHEAD) continue;
            std::string best;
            int32_t population = 0;
            std::ptrdiff_t fewest = 0;
            for (const CommandEntry &entry : sea.host.asked->training(port.ref)) {
                const int32_t kind = units.index_of(entry.id);
                if (!entry.available() || kind < 0 || units.text(kind, "role") != "warship") continue;
                const int32_t places = int32_t(units.row(kind)["population"].number(1));
                if (!ArmyPlan::above_reserve(sea.view, units.row(kind), sea.age_row) ||
                    sea.view.population + sea.host.reserved + places > sea.view.limit)
                    continue;
                const auto owned =
                    std::count_if(sea.warships.begin(), sea.warships.end(), [&](const RivalView::Unit *ship) { return ship->type == kind; });
                if (!best.empty() && owned >= fewest) continue;
                best = entry.id;
                population = places;
                fewest = owned;
            }
            if (best.empty()) continue;
            Command order = building_order(Action::TRAIN, port.ref);
            order.id = best;
            if (!sea.host.send(order)) continue;
            sea.host.reserved += population;
            return;
        }
}

void Fleet::lead(const AtSea &sea, const Invasion &invasion, bool full) {
    const RivalView &view = sea.view;
    std::vector<Vec2> posts;
    for (const RivalView::Unit *boat : sea.boats) posts.push_back(boat->position);
    if (posts.empty())
        for (const RivalView::Building &dock : sea.ports) posts.push_back(dock.position);
    const Vec2 centre = Troops::centre_of(sea.warships);
    const auto is_ship = [](const Enemy &enemy) { return Troops::is_ship(enemy.role); };
    const auto is_boat = [](const Enemy &enemy) { return enemy.role == "fishing_boat" || enemy.role == "transport"; };
    const auto intrudes = [&](const Enemy &enemy) {
        return is_ship(enemy) &&
               std::any_of(posts.begin(), posts.end(), [&](Vec2 post) { return double(post.distance_to(enemy.position)) <= GUARD_M; });
    };
    const Enemy *boat = Troops::nearest(view.enemies, centre, is_boat);
    if (!boat)
        for (const int64_t square : waters.keys())
            if (double(waters.find(square)->position.distance_to(centre)) <= SEEN_EMPTY_M) waters.erase(square);

    if (const Enemy *intruder = Troops::nearest(view.enemies, sea.home, intrudes)) return sail(sea, Job::DEFEND, intruder->position);
    if (boat) return sail(sea, Job::HUNT, boat->position);
    if (const Enemy *ship = Troops::nearest(view.enemies, sea.home, is_ship)) return sail(sea, Job::ENEMY_SHIP, ship->position);
    if (sea.by_sea && invasion.under_way() && invasion.target) {
        if (!escort(sea, invasion)) sail(sea, Job::ESCORT, invasion.target);
        return;
    }
    if (full) {
        const Water *nearest = nullptr;
        for (const auto &entry : waters)
            if (!nearest || entry.value.position.distance_squared_to(sea.home) < nearest->position.distance_squared_to(sea.home))
                nearest = &entry.value;
        if (nearest) return sail(sea, Job::RAID, nearest->position);
        const KnownBuilding *coast =
            Troops::nearest(view.enemy_buildings, sea.home, [](const KnownBuilding &building) { return is_port(building.kind); });
        if (!coast) coast = Troops::nearest(view.enemy_buildings, sea.home);
        if (coast) return sail(sea, Job::COAST, coast->position);
    }
    if (posts.empty()) return sail(sea, Job::NONE, std::nullopt);
    Vec2 middle;
    for (const Vec2 post : posts) middle += post / double(posts.size());
    if (job != Job::GUARD || !aim || double(aim->distance_to(middle)) > SAME_GUARD_M) sail(sea, Job::GUARD, middle);
}

bool Fleet::escort(const AtSea &sea, const Invasion &invasion) {
    if (!Battle::on(sea.host) || invasion.fleet.empty()) return false;
    const Ref lead = invasion.fleet.front();
    const int32_t ships = int32_t(sea.warships.size());
    if (escorted == lead && escort_ships == ships) return true;
    Command guard = units_order(Action::GUARD, Troops::refs_of(sea.warships));
    guard.target = TargetRef{TargetRef::Kind::UNIT, lead};
    if (!sea.host.send(guard)) return false;
    escorted = lead;
    escort_ships = ships;
    job = Job::ESCORT;
    aim = invasion.target;
    ordered_step = sea.step();
    point.reset();
    return true;
}

void Fleet::sail(const AtSea &sea, Job new_job, std::optional<Vec2> new_aim) {
    if (!new_aim) {
        job = new_job;
        return;
    }
    if (job == new_job && aim && double(aim->distance_to(*new_aim)) <= SAME_AIM_M) {
        const int64_t since = sea.step() - ordered_step;
        const auto rests = [](const RivalView::Unit *ship) { return ship->task == Task::IDLE; };
        const bool idle = std::any_of(sea.warships.begin(), sea.warships.end(), rests);
        if (point ? !idle || since < AGAIN_STEPS : since < FLEET_ORDER_STEPS) return;
    }
    static const std::vector<Vec2> ROUND = [] {
        std::vector<Vec2> offsets = {{}};
        for (int32_t k = 1; k <= 8; ++k) offsets.push_back(DetMath::from_angle(k * DetMath::PI / 4) * 12.0);
        return offsets;
    }();
    job = new_job;
    aim = new_aim;
    ordered_step = sea.step();
    escorted = {};
    escort_ships = 0;
    point.reset();
    Command attack = units_order(Action::ATTACK_MOVE, Troops::refs_of(sea.warships));
    for (const Vec2 base : Ships::way_back(*new_aim, sea.home))
        for (const Vec2 offset : ROUND) {
            attack.position = base + offset;
            if (!sea.islands.is_sea(base + offset) || !sea.host.send(attack)) continue;
            point = base + offset;
            return;
        }
}
