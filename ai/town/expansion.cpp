#include "ai/town/expansion.h"

#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/town_ground.h"
#include "engine/core/contains.h"

using Unit = RivalView::Unit;
using Building = RivalView::Building;
using Site = RivalView::Site;

static constexpr double HOME_RADIUS = 40.0, NEAR_SETTLEMENT = 8.0;
static constexpr int32_t PROMOTION_ENTRIES = 5, WORKER_CAP = 10, MINE_PLACES = 8;
static constexpr double GOLD_SHORT = 300.0;
static constexpr double IRON_HOME_RADIUS = 60.0, IRON_SPENT = 300.0, IRON_MIN_AMOUNT = 300.0, IRON_SERVED = 14.0;
static constexpr double IRON_PLACE_RADIUS = 10.0, IRON_ENEMY_CLEAR = 60.0;
static constexpr int64_t IRON_RETRY_STEPS = 300, ARMY_SHORT_STEPS = 300, PROSPECT_STALL_STEPS = 600,
                         PROSPECT_HOLD_STEPS = 1800;
static constexpr double PROSPECT_ARRIVE = 4.0;

static bool enemy_near(const RivalView &view, Vec2 at) {
    return std::any_of(view.enemy_buildings.begin(), view.enemy_buildings.end(),
                       [&](const RivalView::KnownBuilding &building) {
                           return building.position.distance_to(at) <= IRON_ENEMY_CLEAR;
                       });
}

// Who carries gold a long way brings little: as long as it is short, the next mine gets a settlement beside it.
static void settle_at_gold(RivalEconomy &host, const RivalView &view, Vec2 home) {
    if (view.resources[GOLD] >= GOLD_SHORT || view.step - host.ordered_kind.get("settlement", -IRON_RETRY_STEPS) < IRON_RETRY_STEPS) return;
    int32_t places = 0;
    const Site *next = nullptr;
    for (const Site &site : view.sites) {
        if (site.kind != GOLD_SITE || site.amount < IRON_MIN_AMOUNT) continue;
        if (TownGround::settlement_within(view, site.position, IRON_SERVED)) places += MINE_PLACES;
        else if (!enemy_near(view, site.position) && host.controller.naval.same_island(host, site.position, home) &&
                 (!next || site.position.distance_squared_to(home) < next->position.distance_squared_to(home)))
            next = &site;
    }
    if (next && Jobs::work_counts(view)[GOLD] > places)
        host.construct("settlement", next->position, IRON_PLACE_RADIUS, host.builder_for(next->position));
}

void Expansion::reserve(RivalEconomy &host, const RivalView &view) {
    if (prospector < 0) return;
    const bool lives = std::any_of(view.units.begin(), view.units.end(),
                                   [&](const Unit &citizen) { return key_of(citizen.ref) == prospector; });
    if (lives) host.planned_workers[prospector] = true;
    else prospector = -1, has_goal = false;
}

void Expansion::decide(RivalEconomy &host, const RivalView &view, const Value &) {
    const Building *town = host.first("town_centre", true);
    if (!host.expansion_enabled || !town) return;
    const Vec2 home = town->position;

    if (host.level_row["iron_settlement"].boolean()) {
        const bool is_short = host.army_short == IRON && view.step - host.army_short_step <= ARMY_SHORT_STEPS;
        const Iron iron = iron_outpost(host, view, home, is_short);
        if (is_short) iron_short_step = view.step;
        if (iron == Iron::NO_SITE ||
            (prospector >= 0 && iron == Iron::NOT_SHORT && view.step - iron_short_step <= PROSPECT_HOLD_STEPS))
            prospect(host, view, home);
        else prospector = -1, has_goal = false;
        settle_at_gold(host, view, home);
    }
    if (host.saving) return;

    if (target_slot < 0) {
        const Site *nearest = nullptr;
        for (const Site &site : view.sites)
            if (!nearest || site.position.distance_squared_to(home) < nearest->position.distance_squared_to(home))
                nearest = &site;
        if (!nearest || nearest->position.distance_to(home) <= HOME_RADIUS) return;
        target_slot = nearest->slot;
        target_position = nearest->position;
    }
    if (const Building *settlement = TownGround::settlement_within(view, target_position, NEAR_SETTLEMENT)) {
        if (settlement->finished()) work_far_settlement(host, view, *settlement);
    } else if (!ordered) {
        const auto citizen =
            std::find_if(view.units.begin(), view.units.end(), [&](const Unit &each) { return host.free_hand(each); });
        ordered = citizen != view.units.end() && host.construct("settlement", target_position, NEAR_SETTLEMENT, &*citizen);
    }
}

void Expansion::work_far_settlement(RivalEconomy &host, const RivalView &view, const Building &settlement) {
    const auto works_there = [&](const Unit &citizen) {
        return citizen.gathering() && citizen.target_kind == TargetKind::SITE && citizen.target == target_slot;
    };
    int32_t sent = 0;
    for (const Unit &citizen : view.units) {
        if (!view.site(target_slot) || sent >= WORKER_CAP) break;
        if (!host.free_hand(citizen) ||
            !host.send(RivalEconomy::gather_order(citizen, {-1, RivalEconomy::Job::Field::SITE, target_slot})))
            continue;
        host.mark(citizen.ref);
        ++sent;
    }
    if (settlement.id != "settlement") return;
    int32_t need = PROMOTION_ENTRIES - settlement.moved_in;
    for (const Unit &citizen : view.units) need -= citizen.task == Task::ENTER && citizen.target == settlement.ref.slot;
    for (const Unit &citizen : view.units) {
        if (need <= 0) return;
        if (!host.free_hand(citizen) || works_there(citizen) || host.ordered_now.contains(key_of(citizen.ref))) continue;
        Command enter = units_order(Action::MOVE_IN, {citizen.ref});
        enter.building = settlement.ref;
        if (!host.send(enter)) continue;
        host.mark(citizen.ref);
        --need;
    }
}

Expansion::Iron Expansion::iron_outpost(RivalEconomy &host, const RivalView &view, Vec2 home, bool is_short) {
    if (iron_slot >= 0 && !view.site(iron_slot)) {
        iron_slot = -1;
        iron_order_step = -1000000;
    }
    if (iron_slot < 0) {
        if (!is_short) return Iron::NOT_SHORT;
        double near_home = 0;
        const Site *nearest = nullptr;
        for (const Site &site : view.sites) {
            if (site.kind != IRON_SITE) continue;
            if (site.position.distance_to(home) <= IRON_HOME_RADIUS) near_home += site.amount;
            else if (site.amount >= IRON_MIN_AMOUNT && !enemy_near(view, site.position) &&
                     (!nearest || site.position.distance_squared_to(home) < nearest->position.distance_squared_to(home)))
                nearest = &site;
        }
        if (near_home >= IRON_SPENT) return Iron::NEAR_HOME;
        if (!nearest) return Iron::NO_SITE;
        iron_slot = nearest->slot;
        iron_position = nearest->position;
    }
    if (!TownGround::settlement_within(view, iron_position, IRON_SERVED) && view.step - iron_order_step >= IRON_RETRY_STEPS &&
        host.construct("settlement", iron_position, IRON_PLACE_RADIUS, host.builder_for(iron_position)))
        iron_order_step = view.step;
    return Iron::OUTPOST;
}

std::pair<int32_t, int32_t> Expansion::place_of(Vec2 goal) {
    return {int32_t(std::round(goal.x)), int32_t(std::round(goal.z))};
}
bool Expansion::stuck_at(Vec2 goal) const {
    return contains(prospect_stuck, place_of(goal));
}

void Expansion::prospect(RivalEconomy &host, const RivalView &view, Vec2 home) {
    const Unit *walker = nullptr;
    for (const Unit &citizen : view.units)
        if (key_of(citizen.ref) == prospector) walker = &citizen;
    if (!walker) {
        for (const Unit &citizen : view.units) {
            if (!host.free_hand(citizen) || citizen.target_kind == TargetKind::BUILDING ||
                host.ordered_now.contains(key_of(citizen.ref)))
                continue;
            if (!walker || (walker->task != Task::IDLE && citizen.task == Task::IDLE)) walker = &citizen;
        }
        if (!walker) return;
        prospector = key_of(walker->ref);
        has_goal = false;
        host.jobs.erase(prospector);
        host.planned_workers[prospector] = true;
    }

    if (has_goal) {
        const double left = walker->position.distance_to(prospect_goal);
        if (left <= PROSPECT_ARRIVE) {
            has_goal = false;
        } else if (left < prospect_best - 1.0) {
            prospect_best = left;
            prospect_step = view.step;
        } else if (view.step - prospect_step >= PROSPECT_STALL_STEPS) {
            prospect_stuck.push_back(place_of(prospect_goal));
            has_goal = false;
        }
    }
    if (has_goal) return;

    const Vec2 *goal = nullptr;
    for (const Vec2 &edge : view.frontier)
        if ((!goal || edge.distance_squared_to(home) < goal->distance_squared_to(home)) && !stuck_at(edge) &&
            !enemy_near(view, edge))
            goal = &edge;
    if (!goal) return;
    Command move = units_order(Action::MOVE, {walker->ref});
    move.position = *goal;
    if (!host.send(move)) return prospect_stuck.push_back(place_of(*goal));
    has_goal = true;
    prospect_goal = *goal;
    prospect_best = walker->position.distance_to(*goal);
    prospect_step = view.step;
}
