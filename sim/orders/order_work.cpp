#include "sim/orders/order_work.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/contains.h"
#include "engine/core/distinct.h"
#include "sim/work/site_admission.h"
#include "sim/world.h"

namespace {

void gather(World &w, const CommandJob &job) {
    std::vector<int32_t> units;
    for (const Ref unit : job.units)
        if (MatchApi::valid_ref(w, unit)) units.push_back(unit.slot);
    make_distinct(units);
    const auto assign = [&](int32_t unit, int32_t source) {
        if (!w.economy.assign(w, unit, job.source_kind, source, job.forest_click)) w.economy.give_up(w, unit);
    };
    if (job.source_kind == SourceKind::FOREST) {
        for (const int32_t unit : units) assign(unit, job.source);
        return;
    }
    const SiteAdmission::Plan plan = SiteAdmission::plan(w, units, job.source);
    if (!plan.ok()) return w.emit({.kind = EventKind::REFUSED, .player = job.player, .reason = std::string(plan.reason)});
    for (size_t i = 0; i < plan.ids.size(); ++i) assign(plan.ids[i], plan.sites[i]);
}

bool target_is_gone(const World &w, const CommandJob &job) {
    return !w.stands(job.target) || (job.target >= 0 && w.generation[job.target] != job.target_generation);
}

void send(World &w, const CommandJob &job, Domain domain, std::span<const int32_t> units, Vec2 position) {
    const UnitOrder order = kind_of(job.type).unit_order;
    const bool walks = is_walk(order);
    int32_t goal = w.cell_at(position);
    if (order == ATTACK) {
        const Vec2 at = w.position_of(job.target);
        goal = is_building_target(job.target) ? w.movement.nearest_open(w, at, job.player) : w.cell_at(at);
    }

    const bool grouped = domain == LAND && walks && w.group_fields.assign(w, units, goal, job.player);
    if (!walks) w.formation.forget(units);
    else if (job.formation > 0 && domain == LAND) w.movement.assign(w, units, position, job.formation, job.facing);
    else w.movement.assign(w, units, position);

    for (const int32_t slot : units) {
        if (domain == WATER) w.sea.release(w, slot);
        if (w.content_mode) {
            w.economy.release(w, slot);
            w.set_task(slot, kind_of(job.type).task);
        }
        if (!grouped && domain != AIR) {
            w.group_fields.leave(w, slot);
            w.single_paths.cancel(w, slot);
            if (walks) w.single_paths.route(w, slot, goal, order);
        }
        w.unit_order[slot] = order;
        w.goal[slot] = order == NO_ORDER ? -1 : goal;
        w.target[slot] = order == ATTACK ? job.target : -1;
        w.target_generation[slot] = job.target_generation;
        w.combat_state.ordered(w, slot);
        if (order == ATTACK_MOVE && is_building_target(job.target)) w.combat_state.sent_against[slot] = building_of(job.target);
    }
    w.movement.march(w, units, goal, !walks || job.run);
}

// Sends the units of one domain. Those who can't get to the place while others can go as near as possible, the units of each
// island together. When nobody can get there, all stand until a way opens; but an army on an attack-move sets out at once, to
// the nearest shore or through the wall that shuts it out.
void send(World &w, const CommandJob &job, Domain domain) {
    DomainSwitch in(w.topology, domain);
    const int32_t goal = w.cell_at(job.position);
    const auto gets_there = [&](Ref unit) { return MatchApi::valid_ref(w, unit) && w.single_paths.reaches(w, unit.slot, goal); };
    std::vector<Ref> units;
    std::vector<uint8_t> seen(w.alive.size());
    for (const Ref unit : job.units)
        if (MatchApi::valid_ref(w, unit) && w.domain_of(unit.slot) == domain && !std::exchange(seen[unit.slot], 1)) units.push_back(unit);
    const bool as_near = job.type == Action::ATTACK_MOVE ||
                         (job.type == Action::MOVE &&
                          (!w.topology.is_open(w, goal, job.player) || std::any_of(job.units.begin(), job.units.end(), gets_there)));
    const bool army = job.type == Action::ATTACK_MOVE && domain == LAND;
    const int32_t open = army ? w.movement.open_cell(w, job.position, job.player) : goal;
    const Vec2 inside = open == goal ? job.position : w.centre(open);
    while (!units.empty()) {
        const Vec2 at = as_near ? w.single_paths.nearest_reachable(w, units, job.position) : job.position;
        std::vector<int32_t> together;
        std::vector<Ref> others;
        for (const Ref unit : units) {
            if (!as_near || w.single_paths.reaches(w, unit.slot, w.cell_at(at))) together.push_back(unit.slot);
            else others.push_back(unit);
        }
        if (together.empty()) {  // shut in on all sides
            for (const Ref unit : others) together.push_back(unit.slot);
            others.clear();
        }
        const auto breaks_through = [&](int32_t slot) { return w.combat_state.barrier(w, slot, open) != -1; };
        const bool storms = army && std::any_of(together.begin(), together.end(), breaks_through);
        send(w, job, domain, together, storms ? inside : at);
        units = std::move(others);
    }
}

void send(World &w, const CommandJob &job) {
    send(w, job, LAND);
    if (w.sea.active) send(w, job, WATER);
    if (w.sky.active) send(w, job, AIR);
}

// Units that can't get at their target set out on an attack-move to the place where it stands.
void send_attack(World &w, CommandJob job) {
    CommandJob distant = job;
    distant.type = Action::ATTACK_MOVE;
    distant.position = w.position_of(job.target);
    distant.units.clear();
    std::erase_if(job.units, [&](Ref unit) {
        if (!MatchApi::valid_ref(w, unit) || w.combat_runtime.gets_at(w, unit.slot, job.target)) return false;
        distant.units.push_back(unit);
        return true;
    });
    if (!job.units.empty()) send(w, job);
    if (!distant.units.empty()) send(w, distant);
}

}  // namespace

void OrderWork::carry_out(World &w) {
    w.api.apply(w);
    w.explore.tick(w);
    w.guard.tick(w);
    w.trade.tick(w);
    w.formation.tick(w);
    for (size_t i = 0; i < w.commands.size(); ++i) {
        const CommandJob job = w.commands[i];
        if (job.units.empty()) continue;  // all of them have newer orders
        if (job.type == Action::GATHER) {
            gather(w, job);
            continue;
        }
        if (job.type != Action::ATTACK) send(w, job);
        else if (!target_is_gone(w, job)) send_attack(w, job);
    }
    w.commands.clear();
}

void OrderWork::send_beside(World &w, std::span<const int32_t> closed) {
    const auto order_of = [&](int32_t i) { return w.unit_order[i] == MOVE ? Action::MOVE : Action::ATTACK_MOVE; };
    std::vector<int32_t> walkers;
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || !is_walk(w.unit_order[i]) || !contains(closed, w.goal[i]) || w.domain_of(i) != LAND) continue;
        const bool works = w.economy.is_citizen(w, i) && w.match_state.task[i] != kind_of(order_of(i)).task;  // he finds another way
        if (!works && !w.topology.is_open(w, w.goal[i], w.owner[i])) walkers.push_back(i);
    }
    while (!walkers.empty()) {  // each group together, as it was sent off
        const int32_t first = walkers.front(), march = w.movement.march_group[first];
        const auto rest = std::stable_partition(walkers.begin(), walkers.end(), [&](int32_t i) {
            return w.owner[i] == w.owner[first] && w.unit_order[i] == w.unit_order[first] && w.goal[i] == w.goal[first] &&
                   w.movement.march_group[i] == march;
        });
        const int32_t *building = w.combat_state.sent_against.find(first);
        const Formation::Member *ranks = w.formation.members_of.find(first);
        w.command(w.owner[first], std::span(walkers).first(size_t(rest - walkers.begin())), order_of(first), w.centre(w.goal[first]),
                  building ? building_target(*building) : -1, march < 0, ranks ? ranks->formation : Formation::NONE,
                  ranks ? DetMath::sin_cos(ranks->angle) : Vec2{});
        walkers.erase(walkers.begin(), rest);
    }
}
