#include "ai/war/assault.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/contains.h"

static constexpr double AT_TOWN_METRES = 30.0, OUTSKIRTS_METRES = 60.0, FIELD_METRES = 35.0;
static constexpr int32_t CLEAR_ODDS = 2;

using KnownBuilding = RivalView::KnownBuilding;

const KnownBuilding *Assault::building_near(Vec2 point) const {
    return Troops::nearest(view.enemy_buildings, point, [&](const KnownBuilding &building) { return reaches(building.position); });
}

const KnownBuilding *Assault::stronghold_near(Vec2 point) const {
    const Estimate &estimate = Estimate::of(host.shared_content());
    return Troops::nearest(view.enemy_buildings, point, [&](const KnownBuilding &building) {
        const bool counts = estimate.reach_of(building.kind) > 0 || estimate.is_keep(host.content().buildings().index_of(building.kind));
        return counts && reaches(building.position);
    });
}

bool Assault::shoots(const KnownBuilding &building) const { return Estimate::of(host.shared_content()).reach_of(building.kind) > 0; }

const RivalView::Enemy *Assault::enemy_near(Vec2 point) const {
    static constexpr std::string_view NOT_CHASED[] = {"wild", "fighter", "bomber"};  // who'd run after a plane razes nothing
    return Troops::nearest(view.enemies, point, [&](const RivalView::Enemy &enemy) {
        return !Troops::is_ship(enemy.role) && !contains(NOT_CHASED, enemy.role) && reaches(enemy.position) &&
               double(enemy.position.distance_to(point)) <= FIELD_METRES;
    });
}

int32_t Assault::foes_near(Vec2 point) const {
    return int32_t(std::count_if(view.enemies.begin(), view.enemies.end(), [&](const RivalView::Enemy &enemy) {
        return enemy.role != "citizen" && enemy.role != "scout" && !Troops::is_ship(enemy.role) &&
               double(enemy.position.distance_to(point)) <= FIELD_METRES;
    }));
}

bool Assault::in_town(Vec2 point) const {
    const KnownBuilding *building = building_near(point);
    return building && double(building->position.distance_to(point)) <= AT_TOWN_METRES;
}

bool Assault::holds_town(const Soldiers &soldiers) const {
    Soldiers there = soldiers;
    std::erase_if(there, [&](const RivalView::Unit *unit) {
        const KnownBuilding *building = building_near(unit->position);
        return !building || double(building->position.distance_to(unit->position)) > OUTSKIRTS_METRES;
    });
    return there.size() * 2 > soldiers.size() && foes_near(Troops::centre_of(there)) * CLEAR_ODDS <= int32_t(there.size());
}

bool Assault::raze(const Soldiers &soldiers, const KnownBuilding &building) const {
    Command attack = units_order(Action::ATTACK, Troops::refs_of(soldiers));
    attack.target = TargetRef{TargetRef::Kind::BUILDING, {building.slot, building.generation}};
    return host.send(attack);
}
