#include "sim/work/citizen_tasks.h"

#include <algorithm>

#include "engine/core/distinct.h"
#include "sim/buildings/building_population.h"
#include "sim/work/back_to_work.h"
#include "sim/work/citizen_entry_jobs.h"
#include "sim/work/citizen_reach.h"
#include "sim/world.h"

namespace {

std::vector<int32_t> distinct_slots(std::span<const Ref> units) {
    std::vector<int32_t> slots;
    for (const Ref unit : units) slots.push_back(unit.slot);
    make_distinct(slots);
    return slots;
}

bool damaged(const World &w, int32_t building) {
    return w.building_state.health[building] < w.building_state.max_health[building];
}

}  // namespace

std::string_view CitizenTasks::validate(const World &w, int32_t player, const Command &command) const {
    if (command.unit_refs().empty() || !command.building.right()) return "invalid_command";
    for (const Ref unit : command.unit_refs())
        if (!w.economy.is_citizen(w, unit.slot)) return "invalid_command";
    const int32_t building = command.building->slot;
    const Buildings &b = w.building_state;
    if (command.type == Action::HELP) return !b.finished(building) || damaged(w, building) ? "" : "invalid_command";
    if (!b.finished(building)) return "need_buildings";
    if (command.type == Action::MOVE_IN) {
        const int32_t room = BuildingGrowth::capacity(w, building);
        if (room <= 0 || b.owner[building] != player) return "invalid_command";
        if (b.type[building] == w.economy.rules.settlement && b.growth_started[building]) return "growing_now";
        return b.moved_in[building] >= room ? "building_full" : "";
    }
    if (!FarmJobs::is_granary(w, player, building)) return "invalid_command";
    return farm.reason(w, *this, player, building, command.unit_refs().front().slot);
}

void CitizenTasks::apply(World &w, const Command &command) {
    const int32_t building = command.building->slot;
    for (const int32_t slot : distinct_slots(command.unit_refs())) {
        if (command.type == Action::FARM) farm.request(w, *this, slot, building);
        else if (command.type == Action::MOVE_IN) assign(w, slot, building, Task::ENTER);
        else assign(w, slot, building, w.building_state.finished(building) ? Task::REPAIR : Task::BUILD);
    }
}

void CitizenTasks::dispatch(World &w, std::span<const Ref> units, std::span<const int32_t> buildings) {
    if (buildings.empty()) return;
    build.chain(w, buildings);
    for (const int32_t slot : distinct_slots(units)) assign(w, slot, buildings.front());
}

std::string_view CitizenTasks::request_farm(World &w, int32_t slot, int32_t granary) {
    Command command;
    command.type = Action::FARM;
    command.units = std::vector<Ref>{w.ref(slot)};
    command.building = Ref{granary, w.building_state.generation[granary]};
    return w.order(w.owner[slot], command).reason;
}

void CitizenTasks::commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const {
    const std::vector<Ref> &units = selection.unit_refs();
    if (units.empty()) return;
    for (const Ref unit : units)
        if (!MatchApi::valid_ref(w, unit) || !w.economy.is_citizen(w, unit.slot)) return;

    const int32_t building =
        selection.building.right() && MatchApi::valid_ref(w, *selection.building, true) ? selection.building->slot : -1;
    const Content::Table &kinds = w.content().buildings();
    for (const Action action : {Action::HELP, Action::FARM, Action::MOVE_IN}) {
        if (!out.wants(action, "")) continue;
        CommandEntry row;
        row.type = action;
        if (building >= 0 && action == Action::HELP) {
            const double left = 1.0 - double(w.building_state.progress[building]);
            row.time = kinds.number("build_time", w.building_state.type[building]) * left;
        }
        if (building >= 0 && action == Action::FARM && FarmJobs::is_granary(w, player, building) &&
            farm.free_plot(w, *this, player, building, units.front().slot) < 0 &&
            farm.left_plot(w, *this, player, building, units.front().slot) < 0) {
            row.cost = BuildingPopulation::price(w, "buildings", w.economy.rules.farm_plot);
            row.time = kinds.number("build_time", w.economy.rules.farm_plot);
        }
        Command command = selection;
        command.type = action;
        row.reason = w.check_order(player, command).reason;
        out.add(std::move(row));
    }
}

bool CitizenTasks::current(const World &w, int32_t slot) const {
    const MatchState &m = w.match_state;
    return slot >= 0 && slot < int32_t(kind.size()) && kind[slot] != Task::IDLE && w.alive[slot] &&
           generation[slot] == w.generation[slot] && m.task[slot] == kind[slot] &&
           m.task_target_kind[slot] == TargetKind::BUILDING && m.task_target[slot] == target[slot];
}

bool CitizenTasks::valid_target(const World &w, int32_t slot) const {
    const int32_t building = target[slot];
    return building >= 0 && w.building_state.alive[building] && w.building_state.owner[building] == w.owner[slot];
}

bool CitizenTasks::at_point(const World &w, int32_t slot) const {
    return valid_target(w, slot) && Reach::building(w, slot, target[slot]);
}

bool CitizenTasks::near_spot(const World &w, int32_t slot) const {
    return double(spot[slot].distance_to(w.position(slot))) <= WorkSpots::ON_SPOT_M;
}

bool CitizenTasks::settled(const World &w, int32_t slot) const {
    if (!at_point(w, slot)) return false;
    return kind[slot] == Task::ENTER || w.goal[slot] < 0 || !spot[slot].is_finite() || near_spot(w, slot);
}

void CitizenTasks::resize(const World &w) {
    const size_t units = size_t(w.slot_count());
    if (kind.size() == units) return;
    kind.resize(units, Task::IDLE);
    generation.resize(units, 0);
    target.resize(units, -1);
    cell.resize(units, -1);
    spot.resize(units, NOWHERE);
    worked.resize(units, -1);
    granary.resize(units, -1);
}

void CitizenTasks::clear(World &w, int32_t slot, bool idle) {
    const bool same_unit = generation[slot] == w.generation[slot];
    if (current(w, slot) || (idle && same_unit)) {
        w.economy.points.cancel(slot);
        w.single_paths.cancel(w, slot);
        w.economy.spots.release(slot, WorkSpots::WORK);
    }
    farm.forget(target[slot], slot);
    kind[slot] = Task::IDLE;
    cell[slot] = worked[slot] = -1;
    spot[slot] = NOWHERE;
    std::erase(active, slot);
    if (idle && w.alive[slot] && same_unit) w.economy.release(w, slot);
}

void CitizenTasks::give_up(World &w, int32_t slot) {
    clear(w, slot);
    w.emit({.kind = EventKind::REFUSED, .slot = slot, .player = w.owner[slot], .reason = "unreachable"});
}

// The task in both places: here and where everybody sees it.
void CitizenTasks::record(World &w, int32_t slot, int32_t building, Task task) {
    if (generation[slot] != w.generation[slot]) granary[slot] = -1;  // that of an earlier unit in this slot
    kind[slot] = task;
    generation[slot] = w.generation[slot];
    target[slot] = building;
    w.set_task(slot, task, TargetKind::BUILDING, building);
    const auto at = std::lower_bound(active.begin(), active.end(), slot);
    if (at == active.end() || *at != slot) active.insert(at, slot);
    w.halt(slot);
}

void CitizenTasks::assign(World &w, int32_t slot, int32_t building, Task task) {
    resize(w);
    if (!w.economy.points.knows(w, building)) w.economy.points.add_footprint(w, building, w.building_state.cells(building));
    clear(w, slot, false);
    w.economy.release(w, slot);
    granary[slot] = -1;
    record(w, slot, building, task);
    route(w, slot);
}

void CitizenTasks::route(World &w, int32_t slot) {
    WorkSpots &spots = w.economy.spots;
    // A spot that he didn't get to is not chosen again.
    const int32_t held = spots.of(slot, WorkSpots::WORK);
    if (w.goal[slot] < 0 && held >= 0 && !at_point(w, slot)) spots.avoid[slot] = held;

    const int32_t chosen = build.workpoint(w, *this, slot, target[slot]);
    if (chosen < 0) {
        if (at_point(w, slot)) Reach::stop(w, slot);
        else give_up(w, slot);
        return;
    }
    cell[slot] = chosen;
    const bool stays = kind[slot] == Task::ENTER || spots.of(slot, WorkSpots::WORK) < 0 || near_spot(w, slot);
    if (stays && at_point(w, slot)) Reach::stop(w, slot);
    else w.economy.route(w, slot, chosen, spot[slot]);
}

bool CitizenTasks::update_citizen(World &w, int32_t slot) {
    if (slot >= int32_t(kind.size())) return false;
    // Somebody gave him other work.
    if (kind[slot] != Task::IDLE && !current(w, slot)) clear(w, slot, false);
    if (kind[slot] == Task::IDLE) return farm.update(w, *this, slot);

    // What comes after a building that is finished, or gone, is decided at the end of the step.
    const bool gone = !valid_target(w, slot);
    if (kind[slot] == Task::BUILD && (gone || w.building_state.finished(target[slot]))) return true;
    if (gone || (granary[slot] >= 0 && !FarmJobs::valid(w, *this, slot))) {
        clear(w, slot);
        return true;
    }

    if (settled(w, slot)) Reach::stop(w, slot);
    else if (cell[slot] < 0 || !w.topology.is_open(w, cell[slot], w.owner[slot])) route(w, slot);
    if (kind[slot] == Task::IDLE || (cell[slot] < 0 && !at_point(w, slot))) return true;

    if (w.economy.points.is_probing(slot)) {
        if (settled(w, slot)) {
            w.economy.points.arrived(slot);
        } else if (w.goal[slot] < 0 && kind[slot] != Task::SHELTER) {
            route(w, slot);
            return true;
        } else {
            const int32_t reachable = w.economy.points.poll(w, slot);
            if (reachable < 0) {
                give_up(w, slot);
                return true;
            }
            if (reachable != cell[slot]) {
                cell[slot] = reachable;
                build.hold(w, *this, slot);
            }
        }
    }

    if (kind[slot] == Task::SHELTER) shelter(w, slot);
    else if (w.goal[slot] >= 0) w.economy.transit(w, slot);
    else if (!at_point(w, slot)) route(w, slot);
    else if (kind[slot] == Task::ENTER) EntryJobs::consume(w, *this, slot);
    else work(w, slot);
    return true;
}

void CitizenTasks::work(World &w, int32_t slot) {
    // A foundation can't be begun until everybody has walked off it.
    if (!w.structures.start_work(w, target[slot])) return;
    worked[slot] = int32_t(w.step_index + 1);  // the step's number when builders are counted at its end
    face_work(w, slot);
    w.set_animation(slot, Anim::GATHER);
}

void CitizenTasks::face_work(World &w, int32_t slot) {
    uint8_t &turning = w.economy.spots.turning[slot];
    if (w.animation[slot] != Anim::GATHER) turning = 1;
    const CellRect *box = w.economy.points.box(w, target[slot]);
    if (!turning || !box) return;
    const Vec2 from = w.position(slot);
    Vec2 aim = box->nearest(from);
    if (double(aim.distance_squared_to(from)) < 0.01) aim = (box->low + box->high) * 0.5;
    if (w.movement.face(w, slot, aim)) turning = 0;
}

void CitizenTasks::begin_shelter(World &w, int32_t slot, int32_t building) {
    resize(w);
    if (!w.economy.points.knows(w, building)) w.economy.points.add_footprint(w, building, w.building_state.cells(building));
    // Gatherers and farmers keep their places and loads.
    if (current(w, slot)) clear(w, slot, false);
    w.economy.points.cancel(slot);
    w.single_paths.cancel(w, slot);
    record(w, slot, building, Task::SHELTER);
    worked[slot] = 0;
    route(w, slot);
}

void CitizenTasks::shelter(World &w, int32_t slot) {
    const int32_t building = target[slot];
    if (at_point(w, slot) || Reach::footprint_distance(w, slot, building) <= SHELTER_ARRIVE) return arrive(w, slot);
    if (w.goal[slot] >= 0) return w.economy.transit(w, slot);
    const auto wanted = [&](int32_t at) {
        return std::any_of(active.begin(), active.end(), [&](int32_t other) {
            return other != slot && kind[other] == Task::SHELTER && target[other] == building && w.goal[other] == at;
        });
    };
    for (const int32_t at : w.economy.points.perimeter(w, slot, building))
        if (!wanted(at)) return w.economy.route(w, slot, at);
    clear(w, slot);
}

bool CitizenTasks::sheltered(const World &w, int32_t slot) const {
    return current(w, slot) && kind[slot] == Task::SHELTER && worked[slot] == 1;
}

void CitizenTasks::arrive(World &w, int32_t slot) {
    if (worked[slot] != 1) {
        const int32_t building = target[slot];
        if (!w.structures.set_entered(w, building, w.building_state.sheltering[building] + 1)) return clear(w, slot);
        worked[slot] = 1;
        w.set_animation(slot, Anim::IDLE);
    }
    Reach::stop(w, slot);
}

void CitizenTasks::end_shelter(World &w, int32_t slot, Task task, int32_t saved, TargetKind saved_kind, int32_t goal) {
    if (slot >= int32_t(kind.size())) return;
    kind[slot] = Task::IDLE;
    target[slot] = worked[slot] = -1;
    spot[slot] = NOWHERE;
    std::erase(active, slot);
    w.economy.points.cancel(slot);
    w.economy.spots.release(slot, WorkSpots::WORK);
    w.single_paths.cancel(w, slot);

    // Builders gave their work up when the bell took them, so they get it anew.
    const Buildings &b = w.building_state;
    if ((task == Task::BUILD || task == Task::REPAIR) && saved >= 0 && saved < b.count() && b.alive[saved] &&
        b.owner[saved] == w.owner[slot] && (!b.finished(saved) || damaged(w, saved))) {
        const int32_t farmed_for = granary[slot];
        assign(w, slot, saved, b.finished(saved) ? Task::REPAIR : Task::BUILD);
        if (farmed_for >= 0 && kind[slot] == Task::BUILD) farm.reserve(*this, slot, saved, farmed_for);
        return;
    }
    // Others go back to where they were, if what they did can still be done; else they are free.
    const bool gathers = task == Task::GATHER || task == Task::CARRY_BACK || task == Task::FARM;
    const bool walks = (task == Task::MOVE || task == Task::FIGHT) && goal >= 0;
    if (gathers ? w.economy.source_kind[slot] == SourceKind::NONE : !walks) return w.economy.release(w, slot);
    w.set_task(slot, task, saved_kind, saved);
    if (goal >= 0) return w.economy.route(w, slot, goal);
    w.halt(slot);
    w.set_animation(slot, Anim::IDLE);
}

void CitizenTasks::complete_step(World &w) {
    if (active.empty()) return;
    build.tick(w, *this);
    const Buildings &b = w.building_state;
    bool recount = false;
    OrderedMap<int32_t, int32_t> picks;
    *finishing = active;
    for (const int32_t slot : *finishing) {
        const int32_t building = target[slot];
        if (!current(w, slot)) {
            clear(w, slot, false);
            continue;
        }
        const bool gone = !valid_target(w, slot);
        if (kind[slot] == Task::BUILD && (gone || b.finished(building))) {
            const int32_t next = build.after(w, building);
            clear(w, slot);
            if (!gone && FarmJobs::valid(w, *this, slot)) farm.finish(w, *this, slot, building, granary[slot]);
            else if (next >= 0) assign(w, slot, next);
            else if (!gone) BackToWork::after_build(w, slot, building, picks);
            recount = true;
        } else if (gone || (kind[slot] == Task::REPAIR && !damaged(w, building))) {
            clear(w, slot);
            recount = true;
        }
    }
    if (recount) w.economy.recount(w);
}

std::string CitizenTasks::fault(const World &w) const {
    const size_t units = kind.size();
    if (units > w.alive.size() || generation.size() != units || target.size() != units || cell.size() != units ||
        spot.size() != units || worked.size() != units || granary.size() != units)
        return "tasks of " + std::to_string(units) + " units";
    for (size_t i = 0; i < units; ++i) {
        if (kind[i] > Task::RETURN || cell[i] < -1 || cell[i] >= w.cell_count()) return "a task that isn't one";
        if (target[i] < -1 || target[i] >= w.building_state.count() || granary[i] < -1 || granary[i] >= w.building_state.count())
            return "a task at no building";
        if (kind[i] != Task::IDLE && target[i] < 0) return "a task without a building";
    }
    for (const int32_t slot : active)
        if (slot < 0 || slot >= int32_t(units)) return "a task of nobody";
    const std::string wrong = build.fault(w);
    return wrong.empty() ? farm.fault(w) : wrong;
}
