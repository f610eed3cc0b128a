#include "ai/war/raids.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/contains.h"

using Unit = RivalView::Unit;
using Enemy = RivalView::Enemy;
using KnownBuilding = RivalView::KnownBuilding;

static constexpr size_t MIN_RAIDERS = 3, MAX_RAIDERS = 6, HOME_SHARE = 3;  // a third of those at home
static constexpr std::string_view SKIPPED_ROLES[] = {"citizen", "scout",        "fishing_boat", "transport",
                                                     "warship", "wall_breaker", "siege",        "area_siege"};
static constexpr std::string_view TARGET_KINDS[] = {"granary", "settlement"};
static constexpr std::string_view GUARD_KINDS[] = {"town_centre", "tower", "fortress", "castle"};
static constexpr std::string_view ARMY_KINDS[] = {"barracks", "archery_range", "stable", "siege_workshop", "tank_factory", "airfield"};
static constexpr double GUARD_CLEAR = 20.0, GUARD_REACH = 15.0, ARMY_CLEAR = 30.0;
static constexpr double ARRIVE_METRES = 20.0, HIT_METRES = 25.0, HOME_METRES = 15.0, APPROACH_METRES = 10.0, AT_HOME_METRES = 60.0;
static constexpr int64_t HIT_STEPS = 600, NOBODY_STEPS = 200, WALK_STEPS = 1800, CALM_STEPS = 300;

struct Raids::Party {
    const RivalView &view;
    Vec2 home;
    Soldiers living;
    Vec2 centre;

    bool reaches(Vec2 at, double metres) const { return !living.empty() && double(at.distance_to(centre)) <= metres; }
    Command order(Action type) const { return units_order(type, Troops::refs_of(living)); }
};

static bool guarded(const RivalView &view, Vec2 at, double metres) {
    return std::any_of(view.enemy_buildings.begin(), view.enemy_buildings.end(), [&](const KnownBuilding &building) {
        return contains(GUARD_KINDS, building.kind) && double(building.position.distance_to(at)) <= metres;
    });
}

// Beside a goal, on the side of whoever comes.
static std::vector<Vec2> approach(Vec2 goal, Vec2 from) {
    const Vec2 way = from - goal, toward = double(way.length()) <= 0.001 ? Vec2{1, 0} : way.normalised(), across{-toward.z, toward.x};
    std::vector<Vec2> points;
    for (const Vec2 direction : {toward, (toward + across).normalised(), (toward - across).normalised(), across, -across})
        points.push_back(goal + direction * APPROACH_METRES);
    return points;
}

bool Raids::owns(UnitKey soldier) const {
    return phase != Phase::IDLE && std::any_of(raiders.begin(), raiders.end(), [&](Ref raider) { return key_of(raider) == soldier; });
}

void Raids::decide(RivalEconomy &host, const RivalView &view, const Value &) {
    const int64_t every = host.steps_of("raid_every_seconds");
    const RivalView::Building *town = host.first("town_centre", true);
    if (every <= 0 || !town) return;
    const OrderedMap<UnitKey, int64_t> &recalled = host.controller.defence.recalled;
    const auto called_home = [&](Ref raider) { return recalled.contains(key_of(raider)); };
    if (phase != Phase::IDLE && std::any_of(raiders.begin(), raiders.end(), called_home)) end(view);

    Party party{view, town->position, Troops::living(view, raiders), {}};
    party.centre = Troops::centre_of(party.living);
    switch (phase) {
        case Phase::IDLE:
            if (view.step >= host.steps_of("raid_from_seconds") && view.step - last_end_step >= every) start(host, view, town->position);
            return;
        case Phase::OUT: return walk_out(host, party);
        case Phase::HIT: return hit(host, party);
        case Phase::HOME: return walk_home(host, party);
    }
}

void Raids::start(RivalEconomy &host, const RivalView &view, Vec2 home) {
    const int64_t calm = host.controller.defence.calm_from();
    if (host.sea_invasion || host.controller.turtle.active || (calm >= 0 && view.step - calm < CALM_STEPS)) return;
    const KnownBuilding *building = choose_target(view, home);
    if (!building) return;
    const std::vector<Ref> chosen = pick_raiders(host, view, home);
    if (chosen.size() < MIN_RAIDERS) return;
    const std::optional<Vec2> point = Troops::send_near(host, units_order(Action::MOVE, chosen), {}, approach(building->position, home));
    if (!point) return;
    raiders = chosen;
    raid_size = int32_t(chosen.size());
    target = point;
    last_target = building->position;
    phase = Phase::OUT;
    phase_step = last_seen_step = view.step;
    ++sent;
}

// The one of the last raid only when no other of its kind is open.
const KnownBuilding *Raids::choose_target(const RivalView &view, Vec2 home) const {
    const auto army_near = [&](Vec2 at) {
        return std::any_of(view.enemy_buildings.begin(), view.enemy_buildings.end(), [&](const KnownBuilding &building) {
            return contains(ARMY_KINDS, building.kind) && double(building.position.distance_to(at)) <= ARMY_CLEAR;
        });
    };
    for (const std::string_view kind : TARGET_KINDS) {
        const KnownBuilding *spare = nullptr;
        const KnownBuilding *best = Troops::nearest(view.enemy_buildings, home, [&](const KnownBuilding &building) {
            if (building.kind != kind || guarded(view, building.position, GUARD_CLEAR) || army_near(building.position)) return false;
            if (!last_target || double(building.position.distance_to(*last_target)) > 1) return true;
            spare = &building;
            return false;
        });
        if (best || spare) return best ? best : spare;
    }
    return nullptr;
}

// The fastest of those at home.
std::vector<Ref> Raids::pick_raiders(const RivalEconomy &host, const RivalView &view, Vec2 home) {
    const Waves &waves = host.controller.waves;
    OrderedMap<UnitKey, bool> away;
    if (waves.phase != Waves::Phase::GATHER)
        for (const Ref ref : waves.departed) away[key_of(ref)] = true;
    Soldiers soldiers;
    for (const Unit &unit : view.soldiers)
        if (!contains(SKIPPED_ROLES, unit.role) && !away.contains(key_of(unit.ref)) &&
            !host.controller.defence.recalled.contains(key_of(unit.ref)) && double(unit.position.distance_to(home)) <= AT_HOME_METRES)
            soldiers.push_back(&unit);
    const size_t count = std::min(MAX_RAIDERS, soldiers.size() / HOME_SHARE);
    if (count < MIN_RAIDERS) return {};
    const auto speed = [&](const Unit *unit) { return unit->type < 0 ? 0.0 : host.content().units().row(unit->type)["speed"].number(); };
    std::stable_sort(soldiers.begin(), soldiers.end(), [&](const Unit *a, const Unit *b) { return speed(a) > speed(b); });
    soldiers.resize(count);
    return Troops::refs_of(soldiers);
}

bool Raids::should_leave(const Party &party) const {
    if (int32_t(party.living.size()) * 2 <= raid_size) return true;
    const auto fighters = std::count_if(party.view.enemies.begin(), party.view.enemies.end(), [&](const Enemy &enemy) {
        return enemy.role != "citizen" && enemy.role != "wild" && enemy.role != "scout" && party.reaches(enemy.position, HIT_METRES * 1.5);
    });
    return size_t(fighters) >= party.living.size();
}

void Raids::walk_out(RivalEconomy &host, const Party &party) {
    if (should_leave(party)) return go_home(host, party);
    const bool citizens = std::any_of(party.view.enemies.begin(), party.view.enemies.end(), [&](const Enemy &enemy) {
        return enemy.role == "citizen" && party.reaches(enemy.position, HIT_METRES);
    });
    if (citizens || party.reaches(*target, ARRIVE_METRES)) {
        phase = Phase::HIT;
        phase_step = last_seen_step = party.view.step;
        return hit(host, party);
    }
    if (party.view.step - phase_step >= WALK_STEPS) go_home(host, party);
}

void Raids::hit(RivalEconomy &host, const Party &party) {
    if (should_leave(party)) return go_home(host, party);
    const Enemy *prey = nullptr;
    for (const Enemy &enemy : party.view.enemies) {
        if (enemy.role != "citizen" || !party.reaches(enemy.position, HIT_METRES) || guarded(party.view, enemy.position, GUARD_REACH)) continue;
        // Of equally near ones the last.
        if (!prey || enemy.position.distance_squared_to(party.centre) <= prey->position.distance_squared_to(party.centre)) prey = &enemy;
    }
    if (prey) {
        last_seen_step = party.view.step;
        Command attack = party.order(Action::ATTACK);
        attack.target = TargetRef{TargetRef::Kind::UNIT, prey->ref};
        if (host.send(attack)) return;
    }
    if (party.view.step - last_seen_step >= NOBODY_STEPS || party.view.step - phase_step >= HIT_STEPS) return go_home(host, party);
    Command look = party.order(Action::MOVE);
    look.position = *target;
    host.send(look);
}

void Raids::go_home(RivalEconomy &host, const Party &party) {
    if (phase != Phase::HOME) phase_step = party.view.step;
    phase = Phase::HOME;
    rest.reset();
    if (!party.living.empty())
        rest = Troops::send_near(host, party.order(Action::MOVE), {}, approach(party.home, target.value_or(party.home + Vec2{1, 0})));
}

void Raids::walk_home(RivalEconomy &host, const Party &party) {
    if (party.living.empty() || party.reaches(party.home, HOME_METRES) || party.view.step - phase_step >= WALK_STEPS) return end(party.view);
    if (rest) {
        Command move = party.order(Action::MOVE);
        move.position = *rest;
        if (host.send(move)) return;
    }
    go_home(host, party);
}

void Raids::end(const RivalView &view) {
    phase = Phase::IDLE;
    raiders.clear();
    target.reset();
    rest.reset();
    last_end_step = view.step;
}
