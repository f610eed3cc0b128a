/*
 * Judges by estimated fights whether a group should set out, give up the field or fall back to its
 * town, and steers the single soldiers of an attacking wave. decide() goes through the living:
 * busy() tells who still has a task, and lead() lets the others retreat, step back, pick a target,
 * raze or guard. Tasks are kept in pulled, searching, finishing and escorts, written once an order
 * is accepted and erased when found to be over. field_margin carries the last estimate of losing()
 * into decide(), and observe() stamps in swept where our people stand, which the searches read.
 */
#include "ai/war/battle.h"

#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/contains.h"
#include "sim/orders/guard.h"

using Unit = RivalView::Unit;
using Enemy = RivalView::Enemy;
using KnownBuilding = RivalView::KnownBuilding;

static constexpr int64_t GO_MARGIN = 250, HOLD_STEPS = 2400, LOSE_FOE_LEFT = 300;
static constexpr double NEAR_FIGHT_M = 25.0;
static constexpr size_t LOSE_LEAST_FOES = 3;
static constexpr int64_t PULLED_KEPT_STEPS = 2400;
static constexpr double WOUNDED = 0.2, WOUNDED_NEAR_M = 6.0;
static constexpr double KITE_M = 3.5, KITE_STEP_M = 5.0, RANGED_REACH_M = 4.0;
static constexpr int32_t MOST_ORDERS = 12;
static constexpr double SIEGE_THREAT_M = 14.0, SIEGE_BACK_M = 8.0;
static constexpr size_t GUARDS_PER_WARD = 2;
static constexpr int32_t GUARDS_PER_SIEGE = 8;
static constexpr double FINISH_CLEAR_M = 16.0, FINISH_NEAR_M = 60.0;
static constexpr int64_t USEFUL_SECONDS = 600;
static constexpr double SWEEP_M = 32.0;
static constexpr int64_t SWEEP_FORGET_STEPS = 3600, SEARCH_GIVE_UP_STEPS = 600, SEARCH_AFTER_STEPS = 300, HIDEOUT_STEPS = 9000;
static constexpr int32_t SEARCH_GROUPS = 4, SEARCH_GROUP_LEAST = 4, SEARCH_TRIES = 6;

static constexpr std::string_view SIEGE_ROLES[] = {"wall_breaker", "area_siege"};
static constexpr std::string_view GUARD_ROLES[] = {"melee", "anti_mounted", "mounted", "area_infantry", "anti_tank", "heavy_tank"};

static bool is_siege(std::string_view role) { return contains(SIEGE_ROLES, role); }
static bool fights(const Enemy &enemy) {
    return enemy.type >= 0 && enemy.role != "citizen" && enemy.role != "trader" && !Troops::is_ship(enemy.role);
}
static std::vector<Estimate::Unit> own_side(const Soldiers &soldiers) {
    std::vector<Estimate::Unit> side;
    for (const Unit *unit : soldiers) side.push_back({unit->type, unit->health});
    return side;
}

// The map in squares of 32 m, for those who look for an enemy that nobody knows of.
static int32_t squares_across(const RivalView &view) { return int32_t(std::ceil(view.metres() / SWEEP_M)); }
// Counts row by row along z. With 16 squares across, x 70 and z 40 lie in column 2 of row 1, which
// is square 18; middle_of() gives 80 and 48 for it. The clamp keeps positions on or past the edge
// in the outermost squares.
static int32_t square_at(const RivalView &view, Vec2 position) {
    const int32_t across = squares_across(view);
    const auto line = [&](float metres) { return std::clamp(int32_t(std::floor(metres / SWEEP_M)), 0, across - 1); };
    return line(position.z) * across + line(position.x);
}
static Vec2 middle_of(const RivalView &view, int32_t square) {
    const int32_t across = squares_across(view);
    return {float((square % across + 0.5) * SWEEP_M), float((square / across + 0.5) * SWEEP_M)};
}

bool Battle::on(const RivalEconomy &host) {
    return host.waves_enabled && !host.baseline && host.level_row["battle_sense"].boolean();
}

void Battle::observe(RivalEconomy &host, const RivalView &view) {
    // Doesn't ask on(), since search() also works at levels without battle_sense and needs swept.
    if (!host.waves_enabled || host.baseline) return;
    if (view.width > 0)
        for (const std::vector<Unit> *units : {&view.soldiers, &view.units})
            for (const Unit &unit : *units) swept[square_at(view, unit.position)] = view.step;
    for (const UnitKey key : pulled.keys())
        if (view.step - *pulled.find(key) > PULLED_KEPT_STEPS) pulled.erase(key);
}

// ---- Estimates ----

std::vector<Estimate::Unit> Battle::known_army(const RivalEconomy &host, const RivalView &view) {
    std::vector<Estimate::Unit> army;
    OrderedMap<int32_t, int32_t> in_sight;
    for (const Enemy &enemy : view.enemies) {
        if (!fights(enemy)) continue;
        army.push_back({enemy.type, enemy.health});
        ++in_sight[enemy.type];
    }
    // Those in sight count with their real health, and sightings add only what goes beyond them:
    // 7.6 seen of a kind and 3 in sight give 5 more, taken to be in full health.
    const OrderedMap<int32_t, double> &seen = host.controller.sightings.seen;
    for (const int32_t kind : seen.sorted_keys())
        for (int32_t more = int32_t(std::round(*seen.find(kind))) - in_sight.get(kind); more > 0; --more) army.push_back({kind, 1.0});
    return army;
}

// Only finished buildings that can shoot count, and only if the place lies within their reach and
// 3 m more.
int64_t Battle::foe_support(const RivalEconomy &host, const RivalView &view, Vec2 at) {
    const Estimate &estimate = Estimate::of(host.shared_content());
    int64_t support = 0;
    for (const KnownBuilding &building : view.enemy_buildings) {
        const double reach = estimate.reach_of(building.kind);
        if (reach > 0 && building.progress >= 1 && double(building.position.distance_to(at)) <= reach + 3)
            support += estimate.support_of(building.kind, view.age);
    }
    return support;
}
int64_t Battle::own_support(const RivalEconomy &host, const RivalView &view, Vec2 at) {
    const Estimate &estimate = Estimate::of(host.shared_content());
    int64_t support = 0;
    for (const RivalView::Building &building : view.buildings) {
        const double reach = estimate.reach_of(building.id);
        if (reach > 0 && building.finished() && double(building.position.distance_to(at)) <= reach + 3)
            support += estimate.support_of(building.id, view.age);
    }
    return support;
}

// True lets the group march. It goes at once if no foe is known and nothing shoots at the aim;
// otherwise the estimate has to give a margin of 250, first for the group alone, then for all the
// living, who in that case replace it in the caller's list.
bool Battle::departure(RivalEconomy &host, const RivalView &view, Soldiers &group, const Soldiers &living, Vec2 aim) {
    const std::vector<Estimate::Unit> foes = known_army(host, view);
    const int64_t support = foe_support(host, view, aim);
    const Estimate &estimate = Estimate::of(host.shared_content());
    const auto go = [&] {
        hold_from = -1;
        return true;
    };
    if (foes.empty() && support == 0) return go();
    // An earlier fight says nothing about this one. Far below GO_MARGIN, the value keeps decide()
    // from taking a fight as won until losing() has judged again.
    field_margin = -1000;
    if (estimate.fight(own_side(group), foes, 0, support).margin >= GO_MARGIN) return go();
    if (living.size() > group.size() && estimate.fight(own_side(living), foes, 0, support).margin >= GO_MARGIN) {
        group = living;
        return go();
    }
    // The wait begins with the first refusal and ends after 2400 steps even against the odds: held
    // since step 1000, they may go at 3400. go() clears hold_from, so that the next group gets a
    // full wait of its own.
    if (hold_from < 0) hold_from = view.step;
    return view.step - hold_from >= HOLD_STEPS && go();
}

// Looks only at fighters within 25 m of the centre, and fewer than three of them never count as a
// defeat. Even then nobody of ours may be left in the estimate while the foe keeps 300 or more, so
// a narrow defeat isn't enough.
bool Battle::losing(RivalEconomy &host, const RivalView &view, const Soldiers &living, Vec2 centre) {
    if (!on(host) || living.empty()) return false;
    std::vector<Estimate::Unit> foes;
    for (const Enemy &enemy : view.enemies)
        if (fights(enemy) && double(enemy.position.distance_to(centre)) <= NEAR_FIGHT_M) foes.push_back({enemy.type, enemy.health});
    if (foes.size() < LOSE_LEAST_FOES) return false;
    const Estimate::Result end =
        Estimate::of(host.shared_content()).fight(own_side(living), foes, own_support(host, view, centre), foe_support(host, view, centre));
    field_margin = end.margin;
    return end.own_left == 0 && end.foe_left >= LOSE_FOE_LEFT;
}

// True only when the guards would lose where the raiders stand but win beside their own buildings
// at home. If they win out there, or lose in both places, falling back gains nothing.
bool Battle::holds_town(RivalEconomy &host, const RivalView &view, const Soldiers &guards, const std::vector<Estimate::Unit> &raiders,
                        Vec2 raider_at, Vec2 home) {
    if (!on(host) || guards.empty() || raiders.empty()) return false;
    const Estimate &estimate = Estimate::of(host.shared_content());
    const std::vector<Estimate::Unit> own = own_side(guards);
    if (estimate.fight(own, raiders, own_support(host, view, raider_at)).win) return false;
    field_margin = -1000;
    return estimate.fight(own, raiders, own_support(host, view, home)).win;
}

// ---- Soldiers with a task of their own ----

static Command unit_order(Action type, const std::vector<Ref> &units, Ref target) {
    Command order = units_order(type, units);
    order.target = TargetRef{TargetRef::Kind::UNIT, target};
    return order;
}

void Battle::escort(RivalEconomy &host, const Soldiers &group) {
    Soldiers guards;
    for (const Unit *unit : group) {
        escorts.erase(key_of(unit->ref));  // the order to march ended it
        if (contains(GUARD_ROLES, unit->role)) guards.push_back(unit);
    }
    for (const Unit *engine : group) {
        if (!is_siege(engine->role)) continue;
        if (guards.empty()) return;
        std::sort(guards.begin(), guards.end(), [&](const Unit *a, const Unit *b) {
            const float to_a = a->position.distance_squared_to(engine->position), to_b = b->position.distance_squared_to(engine->position);
            return to_a != to_b ? to_a < to_b : a->ref.slot < b->ref.slot;
        });
        // Two guards for each engine while they last: five guards and three engines make 2, 2 and
        // 1. The chosen leave the list even if the order is refused, so nobody is picked twice.
        const auto end = guards.begin() + std::ptrdiff_t(std::min(GUARDS_PER_WARD, guards.size()));
        const std::vector<Ref> chosen = Troops::refs_of({guards.begin(), end});
        guards.erase(guards.begin(), end);
        if (host.send(unit_order(Action::GUARD, chosen, engine->ref)))
            for (const Ref guard : chosen) escorts[key_of(guard)] = engine->ref;
    }
}

// Also tidies up: a record whose task is over is erased, and the check goes on to the next table.
// So whoever comes out as free can get a new task from lead() at once.
bool Battle::busy(Ref soldier, const RivalView &view) {
    const UnitKey key = key_of(soldier);
    if (pulled.contains(key)) return true;
    if (const Search *job = searching.find(key)) {
        // A search lasts until its square is stamped later than the order, or until 600 steps have
        // gone by. Given at step 5000, it ends with a stamp of 5001 or later, and without one at
        // 5600.
        if (swept.get(job->square, -1) <= job->step && view.step - job->step < SEARCH_GIVE_UP_STEPS) return true;
        searching.erase(key);
    }
    if (const Ref *building = finishing.find(key)) {
        const Unit *unit = Troops::soldier(view, soldier);
        const bool at_it = unit && unit->task != Task::IDLE;  // else he found no way
        for (const KnownBuilding &known : view.enemy_buildings)
            if (at_it && known.slot == building->slot && known.generation == building->generation) return true;
        finishing.erase(key);
    }
    if (const Ref *ward = escorts.find(key)) {
        const Unit *guard = Troops::soldier(view, soldier), *engine = Troops::soldier(view, *ward);
        // Follows both pointers, so it may be called only after they have been checked for null.
        // An idle guard within the leash is at his post and stays busy.
        const auto away = [&] { return double(guard->position.distance_to(engine->position)) > Guard::LEASH_M; };
        if (guard && engine && (guard->task != Task::IDLE || !away())) return true;  // else he was called off
        escorts.erase(key);
    }
    return false;
}

// ---- Tactics while a wave attacks ----

struct Battle::Fight {
    RivalEconomy &host;
    const RivalView &view;
    const Estimate &estimate;
    Soldiers living, engines;
    std::vector<Enemy> fighters;
    Vec2 centre;
    bool winning = false;
    OrderedMap<int64_t, bool> useful = {};  // by kind of soldier and building: whether he'd raze it in time

    bool worth(const Unit &soldier, const KnownBuilding &building) {
        const int32_t kind = host.content().buildings().index_of(building.kind);
        if (kind < 0) return false;
        // The soldier's type fills the upper 32 bits and the building's kind the lower ones, so no
        // two pairs share a key: type 3 and kind 5 give 3 times 2^32 plus 5.
        const int64_t key = int64_t(soldier.type) << 32 | uint32_t(kind);
        if (const bool *known = useful.find(key)) return *known;
        return useful[key] = estimate.raze_seconds(soldier.type, kind, view.age) <= USEFUL_SECONDS;
    }
    bool move(const Unit &soldier, Vec2 to) {
        Command order = units_order(Action::MOVE, {soldier.ref});
        order.position = to;
        return host.send(order);
    }
};

void Battle::decide(RivalEconomy &host, const RivalView &view, const Value &) {
    const Waves &waves = host.controller.waves;
    if (!host.waves_enabled || host.baseline || waves.phase != Waves::Phase::ATTACK) return;
    Fight fight{host, view, Estimate::of(host.shared_content()), Waves::living_refs(waves.departed, view), {}, {}, {}};
    if (fight.living.empty()) return;
    // Comes before on(), so that a wave which knows of no enemy goes looking at levels without
    // battle_sense too.
    if (view.enemy_buildings.empty() && view.enemies.empty()) return search(fight);
    if (!on(host)) return;
    for (const Enemy &enemy : view.enemies)
        if (fights(enemy)) fight.fighters.push_back(enemy);
    if (fight.fighters.empty() && view.enemy_buildings.empty()) return;

    fight.centre = Troops::centre_of(fight.living);
    fight.winning = field_margin >= GO_MARGIN;
    for (const Unit *unit : fight.living)
        if (is_siege(unit->role)) fight.engines.push_back(unit);
    int32_t orders = 0;
    // At most twelve orders go out in one decision, counting only those that were accepted; who
    // stands farther back in the list has to wait.
    for (const Unit *unit : fight.living) {
        if (orders >= MOST_ORDERS) return;
        if (!busy(unit->ref, view)) orders += lead(fight, *unit);
        else if (finishing.contains(key_of(unit->ref))) orders += fight_back(fight, *unit);
    }
}

bool Battle::lead(Fight &fight, const Unit &soldier) {
    const Enemy *enemy = Troops::nearest(fight.fighters, soldier.position);
    // Without a fighter the distance is so large that the soldier goes to finish(), so past that
    // check enemy is never null.
    const double distance = enemy ? double(enemy->position.distance_to(soldier.position)) : 1e9;
    const double reach = fight.estimate.reach(soldier.type);
    // A soldier of reach 20 turns to buildings once no fighter is within 22 m, one of reach 5 once
    // none is within 16.
    if (distance > std::max(FINISH_CLEAR_M, reach + 2)) return finish(fight, soldier);
    if (soldier.health <= WOUNDED && distance <= WOUNDED_NEAR_M && !fight.winning && fight.host.controller.waves.rally)
        return pull_out(fight, soldier);
    if (is_siege(soldier.role)) return save_engine(fight, soldier, enemy->position, distance);
    if (reach < RANGED_REACH_M) return false;
    if (distance <= KITE_M && fight.estimate.reach(enemy->type) < RANGED_REACH_M) {
        // Stepping back takes over a tenth more speed than the foe has: 3.0 against 2.7 compares
        // 3000 with 2970 and he goes; against 2.8 it is 3080, and he picks a target instead.
        const int64_t own = std::llround(fight.estimate.speed(soldier.type) * 1000);
        const int64_t his = std::llround(fight.estimate.speed(enemy->type) * 1100);  // it has to be clearly faster
        if (own > his) return step_back(fight, soldier, *enemy, distance);
    }
    return focus(fight, soldier);
}

// lead() has made sure that there is a rally point. Only after an accepted order is he released
// from the wave, and his entry in pulled then keeps him busy for 2400 steps, or he'd be sent
// straight back into the fight.
bool Battle::pull_out(Fight &fight, const Unit &soldier) {
    Waves &waves = fight.host.controller.waves;
    if (!fight.move(soldier, *waves.rally)) return false;
    pulled[key_of(soldier.ref)] = fight.view.step;
    waves.release(soldier.ref);
    return true;
}

// Back to the others, unless somebody stands between.
bool Battle::save_engine(Fight &fight, const Unit &engine, Vec2 enemy, double distance) {
    if (distance > SIEGE_THREAT_M) return false;
    for (const Unit *unit : fight.living)
        if (!is_siege(unit->role) && double(unit->position.distance_to(enemy)) < distance) return false;
    const Vec2 away = fight.centre - enemy;
    // He moves 8 m from his own place, in the direction that leads from the enemy to the centre.
    // With the two less than half a metre apart there is no useful direction, and he stays.
    return double(away.length()) >= 0.5 && fight.move(engine, engine.position + away.normalised() * SIEGE_BACK_M);
}

bool Battle::step_back(Fight &fight, const Unit &soldier, const Enemy &enemy, double distance) {
    // Two units on one spot have no direction between them, so a fixed one stands in.
    const Vec2 away = distance < 0.01 ? Vec2{1, 0} : (soldier.position - enemy.position).normalised();
    return fight.move(soldier, soldier.position + away * KITE_STEP_M);
}

static int32_t danger(std::string_view role) { return is_siege(role) ? 3 : role == "ranged" || role == "area_infantry" ? 2 : 1; }

// All shoot at the most dangerous, of those at the most wounded.
bool Battle::focus(Fight &fight, const Unit &soldier) {
    const double reach = fight.estimate.reach(soldier.type) + 1;
    const Enemy *best = nullptr;
    int64_t most = 0;
    int32_t aimed_at = 0;
    for (const Enemy &enemy : fight.fighters) {
        if (soldier.aim == enemy.ref.slot) aimed_at = danger(enemy.role);
        if (double(enemy.position.distance_to(soldier.position)) > reach) continue;
        // Danger comes before wounds: a ranged foe at half health scores 2500, a siege engine in
        // full health 3000. Among equally dangerous ones, less health scores more.
        const int64_t score = danger(enemy.role) * 1000 + 1000 - std::llround(std::clamp(enemy.health, 0.0, 1.0) * 1000);
        if (best && score <= most) continue;
        best = &enemy;
        most = score;
    }
    // Who already aims at a fighter changes only for a more dangerous one; otherwise he'd swing to
    // another with each new wound.
    if (!best || soldier.aim == best->ref.slot || (soldier.aim >= 0 && aimed_at >= danger(best->role))) return false;
    return fight.host.send(unit_order(Action::ATTACK, {soldier.ref}, best->ref));
}

// Keeps first, then what shoots, then the rest; of those the nearest.
bool Battle::finish(Fight &fight, const Unit &soldier) {
    const std::vector<KnownBuilding> &known = fight.view.enemy_buildings;
    if (known.empty()) return false;
    // Who already aims at a building worth his time goes on. One that would take him too long is
    // given up for a better, and engines may be called even when they aren't idle.
    if (is_building_target(soldier.aim)) {
        for (const KnownBuilding &building : known)
            if (building.slot == building_of(soldier.aim) && fight.worth(soldier, building)) return false;
    } else if (!is_siege(soldier.role) && soldier.task != Task::IDLE) {
        return false;
    }
    const KnownBuilding *best = nullptr;
    bool elsewhere = false;
    int64_t most = 0;
    for (const KnownBuilding &building : known) {
        if (building.slot < 0 || !fight.worth(soldier, building)) continue;
        // Who has just left home stays with his wave. Alone he'd take his own way to a town of his own choice.
        if (double(building.position.distance_to(soldier.position)) > FINISH_NEAR_M) {
            elsewhere = true;
            continue;
        }
        if (!fight.host.controller.naval.same_island(fight.host, building.position, soldier.position)) continue;
        int64_t tier = 0;
        if (building.progress >= 1) {
            if (fight.estimate.is_keep(fight.host.content().buildings().index_of(building.kind))) tier = 2;
            else if (fight.estimate.reach_of(building.kind) > 0) tier = 1;
        }
        const int64_t tenths = std::llround(double(building.position.distance_to(soldier.position)) * 10);
        // A million for each tier outweighs any distance, which counts in tenths of a metre: a
        // finished keep 50 m away scores 2999499, a house 5 m away 999949. An unfinished building
        // stays in the lowest tier, whatever it is.
        const int64_t score = tier * 1000000 + 999999 - std::min(int64_t(999999), tenths);
        if (best && (score < most || (score == most && building.slot > best->slot))) continue;
        best = &building;
        most = score;
    }
    if (!best) return !elsewhere && guard_engine(fight, soldier);
    const Ref target{best->slot, best->generation};
    Command attack = units_order(Action::ATTACK, {soldier.ref});
    attack.target = TargetRef{TargetRef::Kind::BUILDING, target};
    if (!fight.host.send(attack)) return false;
    finishing[key_of(soldier.ref)] = target;
    return true;
}

// Who razes a building doesn't see who comes for him.
bool Battle::fight_back(Fight &fight, const Unit &soldier) {
    const Enemy *enemy = Troops::nearest(fight.fighters, soldier.position);
    if (!enemy || double(enemy->position.distance_to(soldier.position)) > FINISH_CLEAR_M) return false;
    Command order = units_order(Action::ATTACK_MOVE, {soldier.ref});
    order.position = enemy->position;
    if (!fight.host.send(order)) return false;
    // No longer tied to the building, he counts as free at the next decision, and lead() takes
    // over.
    finishing.erase(key_of(soldier.ref));
    return true;
}

// Who can't harm any building looks after those who can.
bool Battle::guard_engine(Fight &fight, const Unit &soldier) {
    if (is_siege(soldier.role) || escorts.contains(key_of(soldier.ref))) return false;
    const Unit *best = nullptr;
    const auto way = [&](const Unit *engine) { return engine->position.distance_squared_to(soldier.position); };
    for (const Unit *engine : fight.engines) {
        int32_t guards = 0;
        // Counts over the whole table, those from escort() included, so that an engine with eight
        // guards gets no more and the soldier looks for another.
        for (const auto &entry : escorts) guards += entry.value == engine->ref;
        if (guards >= GUARDS_PER_SIEGE) continue;
        if (!best || way(engine) < way(best)) best = engine;
    }
    if (!best || !fight.host.send(unit_order(Action::GUARD, {soldier.ref}, best->ref))) return false;
    escorts[key_of(soldier.ref)] = best->ref;
    return true;
}

// Considers squares with room to live where nobody has been for 9000 steps; empty if there are
// none. With abroad set, only other islands at least a quarter as large as home's remain.
std::optional<Vec2> Battle::unsearched(const RivalView &view, const Islands &land, Vec2 home, bool abroad) const {
    const int32_t squares = squares_across(view) * squares_across(view), own = land.at(home);
    std::optional<Vec2> best;
    bool best_here = false;
    for (int32_t square = 0; square < squares; ++square) {
        const Vec2 middle = middle_of(view, square);
        const int64_t *last = swept.find(square);
        if ((last && view.step - *last <= HIDEOUT_STEPS) || !land.has_room(middle)) continue;
        const bool here = land.at(middle) == own;
        if (abroad && (here || !land.holds_town(middle, home))) continue;
        // Home's island goes first, and distance decides only between two squares on the same
        // side: 300 m away on our own land beats 100 m away across the water.
        if (best && (here != best_here ? best_here : !(middle.distance_squared_to(home) < best->distance_squared_to(home)))) continue;
        best = middle;
        best_here = here;
    }
    return best;
}

// Makes a place count as seen though nobody need have been there: unsearched() then leaves it out
// for 9000 steps and search() for 3600.
void Battle::pass_over(const RivalView &view, Vec2 place) { swept[square_at(view, place)] = view.step; }

void Battle::search(Fight &fight) {
    const RivalView &view = fight.view;
    const std::vector<Waves::Report> &departures = fight.host.controller.waves.departures;
    if (view.width <= 0 || (!departures.empty() && view.step - departures.back().step < SEARCH_AFTER_STEPS)) return;
    Soldiers free;
    for (const Unit *unit : fight.living)
        if (unit->task == Task::IDLE && !busy(unit->ref, view)) free.push_back(unit);
    std::sort(free.begin(), free.end(), [](const Unit *a, const Unit *b) { return a->ref.slot < b->ref.slot; });
    // At least four to a party and at most four parties: 10 free soldiers make two of five, 3 make
    // none, and 18 are split into 4, 5, 4 and 5.
    const size_t parties = std::min(size_t(SEARCH_GROUPS), free.size() / SEARCH_GROUP_LEAST);

    OrderedMap<int32_t, bool> taken;
    for (const auto &entry : searching) taken[entry.value.square] = true;
    const int32_t squares = squares_across(view) * squares_across(view);
    for (size_t party = 0; party < parties; ++party) {
        const Soldiers members(free.begin() + std::ptrdiff_t(party * free.size() / parties),
                               free.begin() + std::ptrdiff_t((party + 1) * free.size() / parties));
        const Vec2 centre = Troops::centre_of(members);
        for (int32_t tries = 0; tries < SEARCH_TRIES; ++tries) {
            int32_t best = -1;
            for (int32_t square = 0; square < squares; ++square) {
                if (taken.contains(square)) continue;
                const int64_t *last = swept.find(square);
                if (last && view.step - *last <= SWEEP_FORGET_STEPS) continue;
                if (best < 0 || middle_of(view, square).distance_squared_to(centre) < middle_of(view, best).distance_squared_to(centre))
                    best = square;
            }
            if (best < 0) return;
            taken[best] = true;
            const Vec2 middle = middle_of(view, best);
            // Squares at the far edge can reach past the map: at 490 m the middle of the last one
            // is 496, and the order goes to 489 instead.
            const float most = float(view.metres() - 1);
            Command order = units_order(Action::ATTACK_MOVE, Troops::refs_of(members));
            order.position = Vec2{std::min(middle.x, most), std::min(middle.z, most)};
            if (fight.host.send(order)) {
                for (const Unit *unit : members) searching[key_of(unit->ref)] = {best, view.step};
                break;
            }
            // A refused order marks the square as seen, so nobody tries it again for 3600 steps
            // and the next try takes another.
            swept[best] = view.step;
        }
    }
}
