#include "ai/war/scouting.h"

#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"

static constexpr double ARRIVE_METRES = 4.0, FAR_FROM_HOME_METRES = 120.0, LEASH_METRES = 400.0;
static constexpr int64_t STALL_STEPS = 900, FAILED_COOLDOWN_STEPS = 600, EXPLORE_RETRY_STEPS = 600;
static constexpr int32_t PROSPECT_LEGS = 8;

static int64_t goal_key(Vec2 at) { return int64_t(std::lround(at.x)) << 32 | uint32_t(std::lround(at.z)); }

// A mineral that the age gathers, and no site of it is known.
static bool unknown_resource(const RivalView &view, const Value &age_row) {
    static constexpr struct { SiteKind site; const char *name; } MINERALS[] = {{STONE_SITE, "stone"}, {GOLD_SITE, "gold"}, {IRON_SITE, "iron"}};
    for (const auto &mineral : MINERALS) {
        bool known = age_row["gather_split"][mineral.name].number() <= 0;
        for (const RivalView::Site &site : view.sites) known = known || site.kind == mineral.site;
        if (!known) return true;
    }
    return false;
}

void Scouting::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (!host.scouting_enabled) return;
    const int64_t pause = host.steps_of("scout_seconds"), now = view.step;
    const RivalView::Building *town = host.first("town_centre", true);
    const Vec2 *home = town ? &town->position : nullptr;
    const bool wants_mineral = unknown_resource(view, age_row);
    OrderedMap<int64_t, bool> taken;  // no two scouts go to the same place
    for (const RivalView::Unit &unit : view.soldiers) {
        if (unit.role != "scout" || unit.exploring) continue;
        Scout &scout = scouts[key_of(unit.ref)];
        if (scout.explores) {
            scout.explores = false;
            scout.explore_rest = now;
        }
        if (scout.goal) follow(scout, unit, now);
        if (unit.task != Task::IDLE && unit.task != Task::FIGHT) continue;
        if (now - scout.last < pause) continue;

        const double from_home = home ? double(unit.position.distance_to(*home)) : 0.0;
        const bool prospects = home && wants_mineral && scout.prospect_legs < PROSPECT_LEGS && from_home <= FAR_FROM_HOME_METRES;
        if (!prospects && now - scout.explore_rest >= EXPLORE_RETRY_STEPS) {
            if (host.send(units_order(Action::EXPLORE, {unit.ref}))) {
                scout.last = now;
                scout.goal.reset();
                scout.explores = true;
                continue;
            }
            scout.explore_rest = now;
        }
        if (from_home > LEASH_METRES) continue;
        const std::optional<Vec2> goal = choose_goal(host, view, scout.index, home, prospects ? *home : unit.position);
        if (!goal || taken.contains(goal_key(*goal))) continue;
        const int64_t key = goal_key(*goal);
        taken[key] = true;
        if (now - failed.get(key, -1000000) < FAILED_COOLDOWN_STEPS) continue;
        Command move = units_order(Action::MOVE, {unit.ref});
        move.position = *goal;
        if (!host.send(move)) {
            failed[key] = now;
            continue;
        }
        scout.last = now;
        if (scout.goal != goal) {  // else he was held up, and the time he has for it goes on
            scout.goal = goal;
            scout.progress = unit.position.distance_to(*goal);
            scout.progress_step = now;
        }
        scout.prospect_legs += prospects;
    }
}

void Scouting::follow(Scout &scout, const RivalView::Unit &unit, int64_t step) {
    const double distance = unit.position.distance_to(*scout.goal);
    if (distance > ARRIVE_METRES) {
        if (distance < scout.progress - 1) {
            scout.progress = distance;
            scout.progress_step = step;
            return;
        }
        if (step - scout.progress_step < STALL_STEPS) return;
        stuck[goal_key(*scout.goal)] = step;
    }
    ++scout.index;
    scout.goal.reset();
}

std::optional<Vec2> Scouting::choose_goal(const RivalEconomy &host, const RivalView &view, int32_t index, const Vec2 *home, Vec2 from) const {
    const auto is_town = [](const RivalView::KnownBuilding &building) { return building.kind == "town_centre"; };
    if (const RivalView::KnownBuilding *town = Troops::nearest(view.enemy_buildings, from, is_town)) return town->position;
    if (!home) return std::nullopt;
    const Vec2 *edge = nullptr;
    for (size_t i = 0; i < view.frontier.size(); ++i) {
        const Vec2 &point = view.frontier.data()[i];
        if (edge && !(point.distance_squared_to(from) < edge->distance_squared_to(from))) continue;
        if (!stuck.contains(goal_key(point))) edge = &point;
    }
    if (edge && (index == 0 || !failed.contains(goal_key(*edge)))) return *edge;
    return host.scout_waypoint(*home, index);
}
