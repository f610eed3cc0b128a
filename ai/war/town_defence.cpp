#include "ai/war/town_defence.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/contains.h"

using Unit = RivalView::Unit;
using Building = RivalView::Building;
using Enemy = RivalView::Enemy;

static constexpr double HOME_THREAT_METRES = 40.0, ENGAGE_METRES = 30.0, GUARD_METRES = 60.0, GUARD_RATIO = 0.75, PERIL_METRES = 20.0;
static constexpr size_t CITIZEN_DEATH_THRESHOLD = 3;
static constexpr int64_t THREAT_WINDOW_STEPS = 300;
static constexpr double SOLDIER_PRICE = 50.0;  // of food or of wood, about
// Neither citizens nor scouts are a danger; nor are boats and carts, which often pass by where two sides share a lake.
static constexpr std::string_view HARMLESS_ROLES[] = {"citizen", "scout", "fishing_boat", "transport", "trader"};
static constexpr std::string_view GUARD_ROLES_SKIPPED[] = {"citizen", "scout", "fishing_boat", "transport", "warship", "trader"};

// The town as it stands in this decision.
struct TownDefence::Town {
    const RivalView &view;
    const Building *centre;                 // the first, or another one that is attacked
    std::vector<Vec2> points;               // of all finished buildings
    std::vector<const Enemy *> fighters;
    std::vector<Vec2> struck;               // the buildings that are being attacked, if the level hears of it
    bool attacked = false;                  // the town centre itself
    bool outnumbered = false;

    static bool close(Vec2 at, const std::vector<Vec2> &points, double metres) {
        return std::any_of(points.begin(), points.end(), [&](Vec2 point) { return double(point.distance_to(at)) <= metres; });
    }
    bool near(Vec2 at) const { return close(at, points, HOME_THREAT_METRES); }
    bool is_held_from(Vec2 at) const { return !outnumbered && near(at); }  // who stands there needs no call home
};

void TownDefence::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const Building *centre = host.first("town_centre", true);
    if (!host.defence_enabled || !centre) return;
    Town town{view, centre, {}, {}, {}};
    for (const Building &building : view.buildings)
        if (building.finished()) town.points.push_back(building.position);
    note_strikers(view);
    for (const Enemy &enemy : view.enemies)
        if (!contains(HARMLESS_ROLES, enemy.role) || strikers.contains(key_of(enemy.ref))) town.fighters.push_back(&enemy);
    const bool alert = host.level_row["alert_events"].boolean();
    for (const Heard &event : view.events) {
        // An event doesn't tell units from buildings, but no unit stands where a building does.
        const Building *building = event.kind == EventKind::ATTACKED ? host.building_at(event.target.slot) : nullptr;
        if (!building || building->ref != event.target || building->position != event.position) continue;
        if (alert && !contains(town.struck, event.position)) town.struck.push_back(event.position);
        if (building->id != "town_centre" || !building->finished() || (town.attacked && building != centre)) continue;
        town.attacked = true;
        town.centre = building;
    }

    note_deaths(host, town);
    const bool disciplined = host.level_row["guard_town"].boolean();
    const Raid raid = find_raiders(host, town, disciplined);
    note_raid(view, raid);

    const int64_t now = view.step;
    // Wolves stay at their den for a whole match. Where a house is built beside it, nobody would come out of his shelter again.
    const auto threatens = [&](const Enemy *enemy) {
        const bool keeps_away = enemy->role == "wild" && double(enemy->position.distance_to(town.centre->position)) > HOME_THREAT_METRES;
        return town.near(enemy->position) && !keeps_away;
    };
    const auto fighters = std::count_if(town.fighters.begin(), town.fighters.end(), threatens);
    const auto soldiers = std::count_if(view.soldiers.begin(), view.soldiers.end(), [&](const Unit &unit) {
        return town.near(unit.position) || recalled.contains(key_of(unit.ref));  // who is on his way counts, or he would be called back
    });
    town.outnumbered = fighters > soldiers;
    // Who only stands there harms nobody. Fear of him would keep everybody from work, and from arming against him.
    const bool overrun = town.outnumbered && !strikers.empty();
    if (town.attacked || overrun || home_deaths.size() >= CITIZEN_DEATH_THRESHOLD) threat_step = now;
    else if (calm_from() >= 0 && now - calm_from() >= host.steps_of("re_attack_seconds", 20)) recalled.clear();

    const int64_t cooldown = host.steps_of("defence_cooldown_seconds", 3);
    shelter(host, town, cooldown, RivalEconomy::steps(age_row["recovery_seconds"].number()));
    if (now - threat_step <= cooldown && now - recall_step >= cooldown) recall(host, town);
    if (raid.count > 0) send_guard(host, town, raid);
}

// Whoever strikes is a danger, whatever he came for: a lone scout would kill a whole town, one citizen after the other.
void TownDefence::note_strikers(const RivalView &view) {
    for (const Heard &event : view.events)
        if (event.kind == EventKind::ATTACKED && event.subject.slot >= 0) strikers[key_of(event.subject)] = view.step;
    for (const UnitKey key : strikers.keys())
        if (view.step - *strikers.find(key) > THREAT_WINDOW_STEPS) strikers.erase(key);
}

// A death may be told twice: as it was heard, and in the step of the decision.
void TownDefence::note_deaths(const RivalEconomy &host, const Town &town) {
    const int64_t now = town.view.step;
    for (const Heard &event : town.view.events) {
        if (event.kind != EventKind::UNIT_DIED || !event.position.is_finite() || !town.near(event.position)) continue;
        const UnitKey unit = key_of(event.subject);
        const auto is_this = [&](const Death &death) { return death.unit == unit && death.step == event.step; };
        const bool seen = std::any_of(deaths_seen.begin(), deaths_seen.end(), is_this);
        if (seen || host.controller.retiring.deleted.contains(unit)) continue;
        deaths_seen.push_back({event.step, unit});
        home_deaths.push_back(now);
    }
    std::erase_if(home_deaths, [&](int64_t step) { return now - step > THREAT_WINDOW_STEPS; });
    std::erase_if(deaths_seen, [&](const Death &death) { return now - death.step > 10 * THREAT_WINDOW_STEPS; });
}

// Near the town, or near a citizen who is being attacked somewhere else; who isn't on guard sees them only when they attack a
// building. Ships are for the fleet: guards would only gather at the shore under their fire. Nor do guards swim to the wolves
// beside a mine on the next island.
TownDefence::Raid TownDefence::find_raiders(RivalEconomy &host, const Town &town, bool on_guard) {
    std::vector<Vec2> points = on_guard ? town.points : town.struck;
    for (const Heard &event : town.view.events)
        if (on_guard && event.kind == EventKind::ATTACKED &&
            std::any_of(town.view.units.begin(), town.view.units.end(), [&](const Unit &citizen) { return citizen.ref == event.target; }))
            points.push_back(event.position);
    Raid raid;
    float least = 0;
    for (const Enemy *enemy : town.fighters) {
        if (Troops::is_ship(enemy->role) || !Town::close(enemy->position, points, GUARD_METRES)) continue;
        if (!host.controller.naval.same_island(host, enemy->position, town.centre->position)) continue;
        const float distance = enemy->position.distance_squared_to(town.centre->position);
        if (raid.count++ == 0 || distance < least) raid.nearest = enemy->position, least = distance;
        raid.strays += enemy->role == "wild" || contains(HARMLESS_ROLES, enemy->role);
    }
    if (raid.count > 0) return raid;
    // Archers may stand out of sight: then somebody has to look. But whom nobody saw is no raid to answer.
    for (const Vec2 at : town.struck) {
        const auto bombards = [&](const Enemy &enemy) {
            return Troops::is_ship(enemy.role) && double(enemy.position.distance_to(at)) <= GUARD_METRES;
        };
        if (std::any_of(town.view.enemies.begin(), town.view.enemies.end(), bombards)) continue;
        if (!host.controller.naval.same_island(host, at, town.centre->position)) continue;
        const float distance = at.distance_squared_to(town.centre->position);
        if (raid.count == 0 || distance < least) raid.nearest = at, least = distance;
        raid.count = raid.strays = 1;
    }
    return raid;
}

// Wolves or a scout that were driven off are no reason for a counter-attack: whoever lives out there has lost no army.
void TownDefence::note_raid(const RivalView &view, const Raid &raid) {
    if (raid.count > 0) {
        guard_step = view.step;
        raid_size = std::max(raid_size, raid.count - raid.strays);
        return;
    }
    if (raid_size > 0 && !view.soldiers.empty()) {
        repelled_step = view.step;
        repelled_size = raid_size;
    }
    raid_size = 0;
}

// A level that guards its town lets citizens hide from who strikes near them, as many as the town centre holds, and calls them
// out when nobody does so near their work any more, whatever is fought over elsewhere, or when the town has nothing left: then it
// is lost unless it works. The others are timid: they hide from any threat to the town, for as long as it lasts.
void TownDefence::shelter(RivalEconomy &host, const Town &town, int64_t cooldown, int64_t recovery) {
    const int64_t now = town.view.step;
    const bool guarded = host.level_row["guard_town"].boolean();
    std::vector<Vec2> strikes;
    for (const Enemy *enemy : town.fighters)
        if (strikers.contains(key_of(enemy->ref))) strikes.push_back(enemy->position);
    const auto in_peril = [&](Vec2 at) { return Town::close(at, strikes, PERIL_METRES); };

    const Value &centre = host.content().buildings().row(town.centre->type);
    std::vector<Vec2> outside;              // who would hear the bell
    int32_t hiding = 0;
    for (const Unit &citizen : town.view.units) {
        if (citizen.task == Task::SHELTER) ++hiding;
        else if (double(citizen.position.distance_to(town.centre->position)) <= centre["bell_radius"].number()) outside.push_back(citizen.position);
    }
    if (hiding == 0) workplaces.clear();
    const bool flee = guarded ? std::any_of(outside.begin(), outside.end(), in_peril) : threat_step == now;
    if (flee || (guarded && std::any_of(workplaces.begin(), workplaces.end(), in_peril))) peril_step = now;

    const bool poor = guarded && std::max(town.view.resources[FOOD], town.view.resources[WOOD]) < SOLDIER_PRICE;
    if (hiding > 0 && (poor || now - peril_step >= recovery)) {
        bool heard = false;
        for (const Building &each : town.view.buildings)  // it may have rung in several
            if (each.id == "town_centre" && each.finished()) heard = ring(host, each, true) || heard;
        all_clears += heard;
        return;
    }
    const bool full = guarded && double(hiding) >= centre["shelter_capacity"].number();
    if (poor || full || now - peril_step > cooldown || now - threat_step > cooldown || now - bell_step < cooldown) return;
    if (!ring(host, *town.centre, false)) return;
    bell_step = now;
    workplaces.insert(workplaces.end(), outside.begin(), outside.end());
    ++bells;
}

bool TownDefence::ring(RivalEconomy &host, const Building &centre, bool clear) {
    Command bell = building_order(Action::BELL, centre.ref);
    bell.id = std::string(clear ? "all_clear" : "bell");
    bell.clear = clear;
    return host.send(bell);
}

// Everybody comes who can walk home, but for a wave in the middle of its fight, which is worth more than a few huts, and for
// those who stand among their own buildings and are no fewer than their enemies: they'd only walk to and fro.
void TownDefence::recall(RivalEconomy &host, const Town &town) {
    recall_step = town.view.step;
    const Waves &waves = host.controller.waves;
    const Soldiers wave = Troops::living(town.view, waves.committed);
    const bool engaged = waves.phase == Waves::Phase::ATTACK && std::any_of(wave.begin(), wave.end(), [&](const Unit *unit) {
        const auto close = [&](const auto &enemy) { return double(enemy.position.distance_to(unit->position)) <= ENGAGE_METRES; };
        return std::any_of(town.view.enemies.begin(), town.view.enemies.end(), close) ||
               std::any_of(town.view.enemy_buildings.begin(), town.view.enemy_buildings.end(), close);
    });
    OrderedMap<UnitKey, bool> stays;
    if (engaged && !(town.attacked && town.centre == host.first("town_centre", true)))
        for (const Unit *unit : wave) stays[key_of(unit->ref)] = true;
    std::vector<Ref> called;
    for (const Unit &unit : town.view.soldiers) {
        if (Troops::is_ship(unit.role) || stays.contains(key_of(unit.ref))) continue;
        if (!host.controller.naval.same_island(host, unit.position, town.centre->position)) continue;
        recalled[key_of(unit.ref)] = town.view.step;
        if (!town.is_held_from(unit.position)) called.push_back(unit.ref);
    }
    host.move_home(called, town.centre->position);
}

void TownDefence::send_guard(RivalEconomy &host, const Town &town, const Raid &raid) {
    static const std::vector<Vec2> OFFSETS = {{0, 0}, {3, 0}, {-3, 0}, {0, 3}, {0, -3}};
    const Waves &waves = host.controller.waves;
    OrderedMap<UnitKey, bool> away;
    if (waves.phase != Waves::Phase::GATHER)
        for (const Ref ref : waves.departed) away[key_of(ref)] = true;
    Soldiers guards;
    for (const Unit &unit : town.view.soldiers) {
        const UnitKey key = key_of(unit.ref);
        if (!contains(GUARD_ROLES_SKIPPED, unit.role) && !away.contains(key) && !host.controller.raids.owns(key) &&
            host.controller.naval.same_island(host, unit.position, town.centre->position))
            guards.push_back(&unit);
    }
    if (guards.empty()) return;

    std::vector<Estimate::Unit> foes;
    for (const Enemy *enemy : town.fighters)
        if (double(enemy->position.distance_to(raid.nearest)) <= GUARD_METRES * 0.5) foes.push_back({enemy->type, enemy->health});
    Vec2 goal = raid.nearest;
    const Vec2 home = town.centre->position;
    if (host.controller.battle.holds_town(host, town.view, guards, foes, raid.nearest, home)) {
        const Vec2 toward = raid.nearest - home;
        goal = home + (double(toward.length()) < 1 ? Vec2{1, 0} : toward.normalised()) * 7.0;
    } else if (double(guards.size()) < GUARD_RATIO * raid.count) {
        return;
    }
    // Who fights already goes on, unless he was just called home: a new order would make him drop his weapon and look round.
    Soldiers free = guards;
    std::erase_if(free, [&](const Unit *unit) {
        return unit->aim >= 0 && (recall_step != town.view.step || town.is_held_from(unit->position));
    });
    if (!free.empty() && !Troops::send_near(host, units_order(Action::ATTACK_MOVE, Troops::refs_of(free)), goal, OFFSETS)) return;
    for (const Unit *unit : guards) recalled[key_of(unit->ref)] = town.view.step;
}
