#include "engine/core/check.h"
#include "sim/orders/order_work.h"
#include "sim/step_phase.h"
#include "sim/world.h"

using namespace StepPhase;

// A step is a row of phases, each with a cursor, so that it can stop anywhere and go on in the next frame. The caller
// gives an allowance of work; each item has a fixed estimated price, never a measured one, so every machine cuts alike.
namespace {
constexpr int64_t BUILDING_COST = 16;
constexpr int64_t ROUTE_COST = 4000;
constexpr int64_t FIELD_COST = 1024;
constexpr int32_t FIELD_CELLS = 256;
constexpr int64_t GRID_START_COST = 64;
constexpr int64_t GRID_SLOT_COST = 8;
constexpr int64_t SHOT_COST = 1024;
constexpr int64_t UNIT_COST = 4000;
constexpr int64_t FREE_SLOT_COST = 8;
constexpr int64_t COUNT_COST = 64;
}  // namespace

void World::begin_step() {
    ASSERT(!active, "a step is under way");
    active = true;
    *grid.profile = profile();
    grid.begin_step();
    events.clear();
    events.swap(pending_events);  // both keep their room
    departures->clear();
    order_queue.tick(*this);
    healing.tick(*this);
    {
        Timed timed(profile(), Bucket::PATH_FIELDS);
        single_paths.begin(*this);
    }
    paths_done = false;
    enter(ROUTES);
    if (content_mode) {
        Timed timed(profile(), Bucket::ECONOMY);
        enter(ECONOMY);
        economy.begin(*this);
    } else {
        carry_out_orders();
    }
}

bool World::run_slice(int64_t allowance) {
    ASSERT(active, "no step is under way");
    allowance = std::max<int64_t>(1, allowance);
    while (allowance > 0) {
        allowance -= next_item(allowance);
        if (!active) return true;
    }
    return false;
}

void World::step() {
    begin_step();
    while (!run_slice(1000000)) {}
}

int64_t World::enter(int32_t next) {
    phase = next;
    cursor = 0;
    return 0;
}

// Does one piece of work and answers with its price.
int64_t World::next_item(int64_t allowance) {
    switch (phase) {
        case ECONOMY: {
            Timed timed(profile(), Bucket::ECONOMY);
            const int64_t quota = std::clamp<int64_t>(allowance / BUILDING_COST, 1, 128);
            if (economy.prepare(*this, int32_t(quota))) {
                carry_out_orders();
                enter(ROUTES);
            }
            return quota * BUILDING_COST;
        }
        case ROUTES: {
            Timed timed(profile(), Bucket::PATH_FIELDS);
            if (!paths_done) {
                paths_done = single_paths.advance(*this);
                return ROUTE_COST;
            }
            if (group_fields.start_one(*this)) return ROUTE_COST;
            if (group_fields.advance(*this, FIELD_CELLS)) enter(GRID);
            return FIELD_COST;
        }
        case GRID: {
            Timed timed(profile(), Bucket::GRID);
            if (cursor == 0) {
                grid.begin_rebuild(alive, x, z, &owner);
                cursor = 1;
                return GRID_START_COST;
            }
            const int64_t slots = std::clamp<int64_t>(allowance / GRID_SLOT_COST, 1, 64);
            if (grid.advance_rebuild(int32_t(slots))) {
                count(Work::GRID_REBUILDS);
                enter(SHOTS);
            }
            return slots * GRID_SLOT_COST;
        }
        case SHOTS: {
            if (cursor >= int32_t(projectiles.size())) return enter(UNITS);
            if (projectiles[cursor].due > step_index) {
                ++cursor;
                return SHOT_COST;
            }
            Timed timed(profile(), Bucket::FIGHTING);
            const Projectile shot = projectiles[cursor];  // what it hits may fire back into the list
            combat_runtime.impact(*this, shot);
            projectiles.erase(projectiles.begin() + cursor);
            return SHOT_COST;
        }
        case UNITS: {
            if (cursor >= slot_count()) return enter(COUNTS);
            const int32_t slot = cursor++;
            if (!alive[slot]) return FREE_SLOT_COST;
            Timed timed(profile(), Bucket::FIGHTING);
            update_unit(slot);
            return UNIT_COST;
        }
        default: {
            Timed timed(profile(), Bucket::ECONOMY);
            if (cursor >= slot_count()) {
                complete_step();
                return 0;
            }
            const int32_t slot = cursor++;
            if (content_mode && alive[slot]) economy.count_unit(*this, slot);
            return COUNT_COST;
        }
    }
}

void World::halt(int32_t slot) {
    group_fields.leave(*this, slot);
    single_paths.cancel(*this, slot);
    goal[slot] = target[slot] = -1;
    unit_order[slot] = NO_ORDER;
}

// Where orders take hold: everything accepted until now acts in this step.
void World::carry_out_orders() {
    const auto wake = [&](Ref unit) {
        if (MatchApi::valid_ref(*this, unit)) standstill.wake(unit.slot);
    };
    for (const CommandJob &job : commands)
        for (const Ref unit : job.units) wake(unit);
    for (const PendingOrder &order : api.pending)
        for (const Ref unit : order.command.unit_refs()) wake(unit);
    OrderWork::carry_out(*this);
    Timed timed(profile(), Bucket::PATH_FIELDS);
    group_fields.begin(*this);
    topology_revision = topology.revision;
}

// From here on the step is over for the units, and buildings, ships and queues may bring new ones into the world.
void World::complete_step() {
    if (content_mode) economy.finish_count(*this);
    movement.boundary(*this);
    ++step_index;
    if (movement.any_march()) movement.march_pass(*this);
    active = false;
    if (sea.active) sea.complete_step(*this);
    structures.complete_step(*this);
    if (content_mode) herds.complete_step(*this);
    progression.complete_step(*this);
    if (fog_enabled) {
        Timed timed(profile(), Bucket::FOG);
        fog.update(*this);
    }
}

void World::update_unit(int32_t i) {
    if (sky.active && sky.is_plane(*this, i)) {
        DomainSwitch in_the_air(topology, AIR);
        sky.update(*this, i);
        if (alive[i] && !sky.landed(*this, i)) update_body(i);  // without an airfield it may just have fallen
        return;
    }
    if (sea.is_ship(*this, i)) {
        DomainSwitch at_sea(topology, WATER);
        update_body(i);
        return;
    }
    ASSERT(topology.domain == LAND, "somebody left the domain switched");
    update_body(i);
}

// On a march a unit takes on whoever comes near and doesn't run far off its way, or else the wall that shuts it out, and in
// a fight it may choose a better target. `combat`: it has one already. Answers whether it has one now.
static bool choose_target(World &w, int32_t i, bool combat) {
    const bool marches = w.unit_order[i] == ATTACK_MOVE;
    if (marches && (w.step_index + i) % 5 == 0 && !w.combat_state.swinging(w, i)) {
        Timed timed(w.profile(), Bucket::TARGET_SEARCH);
        const double reach = w.unit_improvements.reach_for(w.owner[i], w.type[i]);
        const TargetCode found = w.combat_state.passive(w, i) ? -1 : w.combat_state.pick(w, i, std::max(12.0, reach + 4.0));
        const bool runaway = w.combat_state.leads_away(w, i, found);
        if (found != -1 && !runaway) {
            w.combat_state.spread.take(w, i, found);
            combat = w.valid_target(i);
        }
        if (combat && w.combat_state.lets_go(w, i)) {
            w.combat_state.spread.take(w, i, -1);
            combat = false;
        }
        w.combat_state.keep_way(w, i, runaway || (combat && w.target[i] >= 0));
    }
    const bool gets_on = w.standstill.stands[i] == 0 && w.single_paths.status[size_t(i)] >= 0;  // else it may be shut out
    if (marches && !combat && w.goal[i] >= 0 && !gets_on) {
        const TargetCode wall = w.combat_state.barrier(w, i, w.goal[i]);
        if (wall != -1) w.combat_state.spread.take(w, i, wall);
        combat = wall != -1;
    }
    if (combat && w.target[i] >= 0) {
        w.combat_state.press(w, i);
        combat = w.valid_target(i);
    }
    return combat;
}

// Strikes at the target, or answers the way to where it can be struck.
static Vec2 fight(World &w, int32_t i) {
    if (w.combat_state.swinging(w, i)) {
        w.set_animation(i, Anim::ATTACK);
        return {};
    }
    const int32_t kind = w.type[i];
    const TargetCode t = w.target[i];
    const Vec2 at = w.position_of(t);
    Vec2 delta = at - w.position(i);
    const double distance = delta.length();
    bool in_reach = distance <= w.combat_runtime.attack_reach(w, i, t) + w.combat_runtime.contact(w, i, t) &&
                    distance >= w.combat_tables.minimum_range[kind];
    const bool stays_put = w.combat_state.stays(w, i);
    if (is_building_target(t) && CombatSpread::melee(w, i) && !stays_put) {
        // Those who strike a wall by hand first walk to a place of their own before it.
        const std::optional<Vec2> spot = w.combat_state.wall_spot(w, i, building_of(t));
        if (spot && (*spot - w.position(i)).length() > CombatState::WALL_SPOT_NEAR &&
            !w.standstill.tries(w, i, Standstill::STAY) && !(in_reach && w.standstill.held_since[i] >= 0)) {
            in_reach = false;
            delta = *spot - w.position(i);
        }
    }
    if (in_reach) {
        w.set_animation(i, Anim::ATTACK);
        if (w.cooldown[i] == 0) {
            w.cooldown[i] = w.combat_tables.period[kind];
            const int32_t wind_up = w.combat_tables.wind_up[kind];
            if (wind_up <= 0) w.combat_runtime.strike(w, i, t, at);
            else w.combat_state.begin_swing(w, i, t, wind_up);
        }
        return {};
    }
    if (stays_put) return {};
    if (w.combat_runtime.too_near(w, i, t)) return -delta.normalised();  // an engine backs off until it can shoot
    if (t >= 0) delta = w.combat_state.spread.walk_point(w, i, t) - w.position(i);
    return delta.normalised();
}

void World::update_body(int32_t i) {
    if (movement.walk_off(*this, i)) return;
    if (combat_state.down(*this, i)) {
        cooldown[i] = std::max(0, cooldown[i] - 1);
        set_animation(i, Anim::IDLE);
        ++standstill.stands[i];
        return;
    }
    if (content_mode && economy.update_citizen(*this, i)) return;
    cooldown[i] = std::max(0, cooldown[i] - 1);
    combat_state.tick(*this, i);
    land_swing(i);
    combat_state.track_run(*this, i);

    const auto parts = [&] { return standstill.among[i] != Standstill::NOBODY; };
    if (unit_order[i] == NO_ORDER && !movement.motion.settle_active[i]) {
        if (parts()) movement.update(*this, i, {}, false);
        set_animation(i, Anim::IDLE);
        return;
    }

    bool combat = valid_target(i);
    if (!combat) {
        target[i] = -1;
        if (unit_order[i] == ATTACK) {
            // Not `halt`: the next enemy mostly stands near the last one, so the way of this chase serves for the next.
            unit_order[i] = NO_ORDER;
            goal[i] = -1;
            combat_state.finished(*this, i);
            return;
        }
    }
    combat = choose_target(*this, i, combat);
    const Vec2 direction = combat ? fight(*this, i) : Vec2{};
    const bool stays = combat ? direction == Vec2{} : goal[i] < 0;
    if (!movement.need_move(*this, i, direction, combat) || (stays && !parts())) {
        ++standstill.stands[i];
        if (!combat) set_animation(i, Anim::IDLE);
        return;
    }
    Timed timed(profile(), Bucket::MOVEMENT_SEPARATION);
    movement.update(*this, i, direction, combat);
}

// The blow of a wound-up swing. Who has stepped out of reach meanwhile is missed.
void World::land_swing(int32_t i) {
    const TargetCode t = combat_state.landing(*this, i);
    if (t == -1 || !valid_target(i)) return;
    const Vec2 at = position_of(t);
    const double distance = (at - position(i)).length();
    const double reach = combat_runtime.attack_reach(*this, i, t) + combat_runtime.contact(*this, i, t);
    if (distance <= reach + combat_tables.landing_tolerance && distance >= combat_tables.minimum_range[type[i]])
        combat_runtime.strike(*this, i, t, at);
}
