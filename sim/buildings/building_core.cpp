/*
 * Checks and carries out a player's orders about buildings, and does their share of the work at
 * the end of a step. validate() answers with a reason, empty when the order may go ahead, and
 * apply() relies on it, reading fields of the command without testing them again. Much of the work
 * goes to placement, queues, growth, tasks, defence and bell, which share the building state kept
 * in World. MOVE_OUT merely notes the building in releases; complete_step() lets the people out
 * later, after growth and before the queues.
 */
#include "sim/buildings/building_core.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "sim/buildings/building_questions.h"
#include "sim/work/citizen_reach.h"
#include "sim/world.h"

namespace {

constexpr int64_t MOST_UNITS = 10;  // of one order to train or to cancel

// A number from outside as a cell; -1 for one off the map.
int32_t cell_of(const World &w, int64_t number) { return number >= 0 && number < w.cell_count() ? int32_t(number) : -1; }

bool is_gate(const World &w, int32_t building) {
    return w.building_state.type[building] >= 0 && w.content().buildings().ids[w.building_state.type[building]] == "gate";
}

// A locked gate is open to nobody.
bool is_locked(const World &w, int32_t gate) {
    // The footprint's player carries the lock: apply() passes -1 to lock and the player's number
    // to unlock. A gate without a footprint counts as unlocked.
    const Topology::Footprint *footprint = w.topology.footprints.find(gate);
    return footprint && footprint->player < 0;
}

// How many units an order is about; 0 when it can't be told.
int64_t unit_count(const Command &command) {
    // No count means 1. A count out of range isn't cut down but refused: 10 gives 10, while 11
    // gives 0, which train_reason() and cancel_reason() turn into invalid_command.
    if (command.also.given() && !command.also.right()) return 0;
    if (!command.count.given()) return 1;
    return command.count.right() && *command.count >= 1 && *command.count <= MOST_UNITS ? *command.count : 0;
}

}  // namespace

// The building, when there is one, lives and is the player's own by now; so are the units.
std::string_view BuildingCore::validate(const World &w, int32_t player, const Command &command) const {
    const Action type = command.type;
    const OrderKind &kind = kind_of(type);
    if (command.queue && !kind.may_queue()) return "not_implemented";
    if (type == Action::BELL) return bell.validate(w, command);
    if (kind.aim == Aim::BUILDING) return tasks.validate(w, player, command);
    if (kind.aim == Aim::FREE_GROUND) {
        // One unit that isn't a citizen refuses the whole order.
        for (const Ref unit : command.unit_refs())
            if (!w.economy.is_citizen(w, unit.slot)) return "invalid_command";
        if (type == Action::BUILD) {
            // The fields are tested before they are read, here and for walls below. A cell number
            // off the map still goes on to the placement query, as -1.
            if (!command.id.right() || !command.cell.right()) return "invalid_command";
            return placement.query(w, player, *command.id, cell_of(w, *command.cell)).reason;
        }
        if (!command.from.right() || !command.to.right()) return "invalid_command";
        return w.wall_cells(player, cell_of(w, *command.from), cell_of(w, *command.to)).reason;
    }
    // Deleting is the one order from here on that may come without a building, provided it names
    // units; apply() then takes the units instead.
    if (!command.building.right()) return type == Action::DELETE && !command.unit_refs().empty() ? "" : "invalid_command";

    const int32_t building = command.building->slot;
    const Buildings &b = w.building_state;
    switch (type) {
        case Action::TRAIN: return train_reason(w, player, command);
        case Action::CANCEL: return cancel_reason(w, player, command);
        case Action::RALLY: return BuildingQuestions::rally_check(w, player, command);
        case Action::GATE: return gate_reason(w, command);
        case Action::MOVE_OUT:
            if (!b.finished(building) || BuildingGrowth::capacity(w, building) <= 0) return "invalid_command";
            if (b.moved_in[building] <= 0) return "nobody_inside";
            // A settlement that has begun to grow keeps its people until that is over.
            return b.type[building] == w.economy.rules.settlement && b.growth_started[building] ? "growing_now" : "";
        default: return "";  // delete
    }
}

std::string_view BuildingCore::train_reason(const World &w, int32_t player, const Command &command) const {
    if (!command.id.right() || unit_count(command) == 0) return "invalid_command";
    const std::string_view refused = queues.train_reason(w, player, command.building->slot, *command.id);
    // A full queue at the chosen building isn't the last word: if shortest() finds another
    // producer that can take the unit, the order stands. Any other reason is final.
    if (refused != "queue_full") return refused;
    return queues.shortest(w, player, queues.producers(w, player, command), *command.id) >= 0 ? "" : refused;
}

std::string_view BuildingCore::cancel_reason(const World &w, int32_t player, const Command &command) const {
    const int32_t building = command.building->slot;
    // Cancelling a foundation is for unfinished buildings, and is looked at before the unit and
    // the queue index, in the same order as in cancel().
    if (command.cancel_foundation.or_else(false)) return w.building_state.finished(building) ? "invalid_command" : "";
    if (command.unit.given()) {
        if (!command.unit.right() || unit_count(command) == 0) return "invalid_command";
        const int32_t kind = w.content().units().index_of(*command.unit);
        // An unknown unit has kind -1 and stops here, before the queues are searched for it.
        const bool waits = kind >= 0 && queues.last_of(w, queues.producers(w, player, command), kind).index >= 0;
        return waits ? "" : "invalid_command";
    }
    // A missing index becomes -1 and fails the range test, so cancel() can read queue_index
    // without looking again.
    const int64_t index = command.queue_index.or_else(-1);
    return index >= 0 && index < queues.count(w, building) ? "" : "invalid_command";
}

std::string_view BuildingCore::gate_reason(const World &w, const Command &command) const {
    const int32_t gate = command.building->slot;
    const bool stands = w.building_state.finished(gate) && w.topology.footprints.contains(gate);
    if (!is_gate(w, gate) || !stands) return "invalid_command";
    const std::string id = command.id.or_else("");
    const bool lock = id == "lock_gate";
    // Refuses an order that would change nothing: lock_gate on a locked gate compares true with
    // true.
    if ((!lock && id != "unlock_gate") || is_locked(w, gate) == lock) return "invalid_command";
    const std::span<const int32_t> cells = w.building_state.cells(gate);
    // Only locking looks at the units, and a living unit of any owner on one of the gate's cells
    // prevents it. Unlocking skips the loop.
    for (int32_t i = 0; lock && i < w.slot_count(); ++i)
        if (w.alive[i] && contains(cells, w.cell_at(w.position(i)))) return "gate_in_use";
    return "";
}

void BuildingCore::apply(World &w, int32_t player, const Command &command) {
    // Stays -1 when the order names units instead of a building, which DELETE uses to tell the two
    // apart.
    const int32_t building = command.building.right() ? command.building->slot : -1;
    switch (command.type) {
        case Action::HELP:
        case Action::FARM:
        case Action::MOVE_IN: {
            OrderQueue::Entry entry;
            entry.job.type = command.type;
            entry.job.building = command.building;
            Command now = command;
            // tasks hears only of the units that split_job() returns; if there are none, nothing
            // is started now.
            now.units = w.order_queue.split_job(w, command, entry);
            if (!now.unit_refs().empty()) tasks.apply(w, now);
            break;
        }
        case Action::BELL: bell.apply(w, player, command); break;
        case Action::BUILD: build(w, player, command); break;
        case Action::WALL: build_wall(w, player, command); break;
        case Action::TRAIN: train(w, player, command); break;
        case Action::CANCEL: cancel(w, player, command); break;
        case Action::RALLY: rally(w, command); break;
        case Action::DELETE:
            if (building >= 0) retire(w, building, false);
            else
                for (const Ref unit : command.unit_refs())
                    if (MatchApi::valid_ref(w, unit)) w.hurt(unit.slot, w.health[unit.slot]);
            break;
        case Action::GATE:
            // The gate can still refuse here although gate_reason() let the order through, and the
            // player is then told by an event.
            if (!w.topology.gate(w, building, *command.id == "lock_gate" ? -1 : player))
                w.raise({.kind = EventKind::REFUSED, .player = player, .reason = "gate_in_use"});
            break;
        case Action::MOVE_OUT:
            // Noted once however often it is ordered, and worked off in complete_step().
            if (!contains(releases, building)) releases.push_back(building);
            break;
        default: break;
    }
}

void BuildingCore::build(World &w, int32_t player, const Command &command) {
    // Placing can fail even after validate() agreed. Builders are sent only to a foundation that
    // exists; otherwise the player gets a refusal.
    const int32_t foundation = placement.place(w, player, *command.id, cell_of(w, *command.cell));
    if (foundation >= 0) return send_builders(w, command, {&foundation, 1});
    w.raise({.kind = EventKind::REFUSED, .player = player, .reason = "cannot_build_here"});
}

void BuildingCore::build_wall(World &w, int32_t player, const Command &command) {
    // The line is worked out anew, with a verdict for each cell at the same index. Cells that are
    // refused are left out and the rest is still built: five cells with a bad third one give at
    // most four foundations.
    const PlacementVerdict line = w.wall_cells(player, cell_of(w, *command.from), cell_of(w, *command.to));
    std::vector<int32_t> foundations;
    for (size_t i = 0; i < line.cells.size(); ++i) {
        const int32_t wall = line.verdicts[i].ok() ? placement.place(w, player, "wall", line.cells[i]) : -1;
        if (wall >= 0) foundations.push_back(wall);
    }
    if (!foundations.empty()) send_builders(w, command, foundations);
}

// The list must not be empty, because front() is read at once; both callers see to that. The job
// names the first foundation, with its generation, while dispatch() gets them all.
void BuildingCore::send_builders(World &w, const Command &command, std::span<const int32_t> foundations) {
    OrderQueue::Entry entry;
    entry.job.type = Action::HELP;
    entry.job.building = Ref{foundations.front(), w.building_state.generation[foundations.front()]};
    tasks.dispatch(w, w.order_queue.split_job(w, command, entry), foundations);
}

void BuildingCore::train(World &w, int32_t player, const Command &command) {
    const Content::Table &units = w.content().units();
    const std::vector<int32_t> producers = queues.producers(w, player, command);
    const int32_t kind = units.index_of(*command.id);
    const Price price = BuildingPopulation::price(w, "units", kind);
    for (int64_t left = unit_count(command); left > 0; --left) {
        // Asked again for every unit, since each one queued can change which producer is the right
        // one. When none is left the order ends quietly, and the units already queued stay.
        const int32_t building = queues.shortest(w, player, producers, *command.id);
        if (building < 0) return;
        queues.enqueue(w, building, QueueKind::TRAINING, kind, price, units.number("train_time", kind),
                       w.economy.population_cost[kind]);
    }
}

void BuildingCore::cancel(World &w, int32_t player, const Command &command) {
    const int32_t building = command.building->slot;
    if (command.cancel_foundation.or_else(false)) return retire(w, building, true);
    if (!command.unit.given()) {
        queues.cancel(w, building, int32_t(*command.queue_index));
        return;
    }
    const std::vector<int32_t> producers = queues.producers(w, player, command);
    const int32_t kind = w.content().units().index_of(*command.unit);
    for (int64_t left = unit_count(command); left > 0; --left) {
        // Looked up anew each time, because the cancellation before has changed the queues. Asking
        // for 5 when 3 are waiting cancels those 3 and stops.
        const BuildingQueues::Place last = queues.last_of(w, producers, kind);
        if (last.index < 0) return;
        queues.cancel(w, last.building, last.index);
    }
}

// Keeps the first target given, in the order granary or foundation, site, forest, and otherwise a
// bare position. Granary, foundation and site replace a given position with their own; a forest
// keeps it and falls back on the centre of its cell. With neither target nor position the building
// rallies to itself. Only granaries and foundations come with a generation, and the other kinds
// store 0.
void BuildingCore::rally(World &w, const Command &command) {
    Buildings &b = w.building_state;
    const int32_t building = command.building->slot;
    RallyKind kind = RallyKind::POSITION;
    Ref target{-1, 0};
    Vec2 at = command.position.or_else(b.position[building]);
    if (command.granary.given() || command.foundation.given()) {
        kind = command.granary.given() ? RallyKind::GRANARY : RallyKind::FOUNDATION;
        target = command.granary.given() ? *command.granary : *command.foundation;
        at = b.position[target.slot];
    } else if (command.site.given()) {
        kind = RallyKind::SITE;
        target.slot = int32_t(*command.site);
        at = w.match_state.site_position[target.slot];
    } else if (command.forest_cell.given()) {
        kind = RallyKind::FOREST;
        target.slot = int32_t(*command.forest_cell);
        if (!command.position.given()) at = w.centre(target.slot);
    }
    b.rally_kind[building] = kind;
    b.rally_target[building] = target.slot;
    b.rally_generation[building] = target.generation;
    b.rally_position[building] = at;
}

// Takes a building out of the world, whether deleted or cancelled as a foundation. The price comes
// back only for an unfinished building and only with refund set, while the queues get the flag in
// both cases. alive has to be cleared before bell.release(), which would otherwise set the number
// sheltering in a building that is going.
void BuildingCore::retire(World &w, int32_t building, bool refund) {
    Buildings &b = w.building_state;
    if (refund && !b.finished(building)) {
        Price paid;
        // The payments of all buildings lie in one row, RESOURCES numbers for each. With 4
        // resources, building 3 would have the numbers 12 to 15.
        std::copy_n(b.foundation_paid.begin() + building * RESOURCES, RESOURCES, paid.begin());
        BuildingPopulation::transfer(w, b.owner[building], paid, 1);
    }
    queues.retire(w, building, refund);
    b.alive[building] = 0;
    b.health[building] = 0.0f;
    bell.release(w, building);
    w.fog.building_changed(building);
    w.topology.remove(w, building);
    BuildingPopulation::refresh(w);
    emit(w, EventKind::BUILDING_DESTROYED, building);
}

// Raises an event that describes the building by its slot, owner, generation, place and cells. A
// type below 0 has no entry in ids, so the event then carries an empty id.
void BuildingCore::emit(World &w, EventKind kind, int32_t building) {
    const Buildings &b = w.building_state;
    const std::span<const int32_t> cells = b.cells(building);
    w.raise({.kind = kind,
             .player = b.owner[building],
             .building = building,
             .building_generation = b.generation[building],
             .position = b.position[building],
             .id = b.type[building] < 0 ? std::string() : w.content().buildings().ids[b.type[building]],
             .cells = {cells.begin(), cells.end()}});
}

bool BuildingCore::start_work(World &w, int32_t building) { return placement.start_work(w, building); }

bool BuildingCore::set_progress(World &w, int32_t building, double value) {
    Buildings &b = w.building_state;
    // Written as a negated range so that NaN is refused too, as every comparison with it is false.
    if (building < 0 || building >= b.count() || !b.alive[building] || !(value >= 0.0 && value <= 1.0)) return false;
    // Compared as float, the way it is stored. 0.1 as a float is slightly above 0.1 as a double,
    // so without the conversion reporting 0.1 twice would look like a step backwards and be
    // refused.
    const float before = b.progress[building], now = float(value);
    // Progress above 0 needs the foundation to be made solid first, and if that fails the old
    // progress stays. A value of 0 doesn't start the work.
    if (now < before || (value > 0.0 && !start_work(w, building))) return false;
    b.progress[building] = now;
    if (now != before) w.fog.building_changed(building);
    // Holds only on the step across 1, so reporting 1 again answers true without a second event.
    if (before < 1.0f && b.finished(building)) {
        BuildingPopulation::refresh(w);
        if (b.type[building] >= 0 && b.type[building] == w.economy.rules.granary) BuildingQuestions::take_over_plots(w, building);
        emit(w, EventKind::BUILDING_FINISHED, building);
    }
    return true;
}

bool BuildingCore::set_entered(World &w, int32_t building, int32_t count) {
    Buildings &b = w.building_state;
    if (building < 0 || building >= b.count() || !b.alive[building]) return false;
    // Buildings with a bell count people as sheltering, apart from those who move in, which growth
    // looks after. bell.release() comes through here to set the count back to 0.
    if (!AlarmBell::has_bell(w, building)) return growth.set_entered(w, building, count);
    if (!b.finished(building) || count < 0) return false;
    b.sheltering[building] = count;
    return true;
}

int32_t BuildingCore::place_plot(World &w, int32_t granary) { return BuildingQuestions::place_plot(w, granary); }

PlacementVerdict BuildingCore::can_place(const World &w, int32_t player, std::string_view id, int32_t cell) const {
    return placement.query(w, player, id, cell);
}
PlacementVerdict BuildingCore::wall_verdict(const World &w, int32_t player, std::span<const int32_t> cells) const {
    return placement.wall_query(w, player, cells);
}
PlacementVerdict BuildingCore::granary_plots(const World &w, int32_t player, int32_t cell) const {
    return BuildingQuestions::granary_plots(w, player, cell);
}

// Closes the step, and the order matters. Queues of buildings that died are dropped and their
// people forgotten before growth and moving out, and the queues run last, so that buildings
// finished or grown on the way can still be told with this step.
void BuildingCore::complete_step(World &w) {
    defence.tick(w);
    tasks.complete_step(w);
    for (size_t i = 0; i < w.events.size(); ++i) {
        if (w.events[i].kind != EventKind::DIED || w.events[i].building < 0) continue;
        // A building lost this way gives nothing back for what was in its queue.
        queues.retire(w, w.events[i].building, false);
        BuildingPopulation::refresh(w);
    }
    forget_buried(w);
    growth.tick(w);
    if (!releases.empty()) move_out(w);
    queues.tick(w);

    // What is finished at the end of a step is told with it. Everything else raised from here on, such as the buildings
    // that a beaten side loses, comes with the next step.
    const auto at_once = [](const Event &event) {
        return event.kind == EventKind::SETTLEMENT_GREW || event.kind == EventKind::BUILDING_FINISHED;
    };
    // The same test copies and then erases, so an event ends up in one of the two lists, and both
    // keep their order.
    std::copy_if(w.pending_events.begin(), w.pending_events.end(), std::back_inserter(w.events), at_once);
    std::erase_if(w.pending_events, at_once);
}

// They go where those go who are trained there. Who finds no room outside stays inside until the next order.
void BuildingCore::move_out(World &w) {
    Buildings &b = w.building_state;
    for (const int32_t building : releases) {
        if (!b.alive[building]) continue;
        while (b.moved_in[building] > 0) {
            const Vec2 at = Reach::birth(w, building);
            // No finite place means no room outside. With 4 inside and room for 3, one stays, and
            // as releases is cleared below he needs a new order.
            if (!at.is_finite()) break;
            queues.apply_rally(w, building, come_out(w, building, at));
            // Lowered only after come_out() has taken the person off the inside list, so that list
            // never outgrows moved_in on the way, which fault() checks.
            --b.moved_in[building];
        }
    }
    releases.clear();
}

// Brings one person out, first those on the building's inside list, who keep their slot, then
// newly spawned ones. With 3 moved in and 2 on the list, two are brought back and the third is
// spawned.
int32_t BuildingCore::come_out(World &w, int32_t building, Vec2 at) {
    const int32_t player = w.building_state.owner[building], kind = w.progression.current_member(w, player, "gatherer");
    int32_t slot;
    if (std::vector<int32_t> *people = inside.find(building)) {
        slot = people->front();
        people->erase(people->begin());
        // An empty list must not stay, since fault() counts it as an error. The pointer people is
        // of no use after this.
        if (people->empty()) inside.erase(building);
        w.type[slot] = kind;  // what his side's citizens have become meanwhile
        w.bring_back(slot, at);
    } else {
        slot = w.spawn(player, kind, at);
        --w.match_state.population[player];  // spawn() counts him as new, but he was counted while inside
    }
    // Relies on the last pending event being the one for this person's arrival, so nothing else
    // may be raised between bringing him out and this line.
    w.pending_events.back().building = building;
    w.move_last_spawn();
    return slot;
}

// Who was in a building that is gone doesn't come back.
void BuildingCore::forget_buried(World &w) {
    for (const int32_t building : inside.keys()) {
        if (w.building_state.alive[building]) continue;
        // The slots are given back before the list goes, because the list is what names them.
        for (const int32_t slot : *inside.find(building)) w.free_slot(slot);
        inside.erase(building);
    }
}

void BuildingCore::commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const {
    BuildingQuestions::commands_for(w, player, selection, out);
    tasks.commands_for(w, player, selection, out);
    // The entries above are offered without a building too; those for bell and gate need one that
    // is valid and the player's own.
    if (!selection.building.right() || !MatchApi::valid_ref(w, *selection.building, true)) return;
    const int32_t building = selection.building->slot;
    if (w.building_state.owner[building] != player) return;
    if (AlarmBell::has_bell(w, building)) {
        for (const bool clear : {false, true}) {
            const std::string_view id = clear ? "all_clear" : "bell";
            if (!out.wants(Action::BELL, id)) continue;
            Command command = selection;
            // Set before entry() is called, since AlarmBell::validate() refuses a command without
            // clear. The row gets it as well, so the two bell entries can be told apart.
            command.clear = clear;
            CommandEntry row = BuildingQuestions::entry(w, player, command, Action::BELL, id);
            row.clear = clear;
            out.add(std::move(row));
        }
    }
    if (is_gate(w, building) && w.building_state.finished(building)) {
        // Offers just the one that would change something, in line with gate_reason().
        const std::string_view id = is_locked(w, building) ? "unlock_gate" : "lock_gate";
        if (out.wants(Action::GATE, id)) out.add(BuildingQuestions::entry(w, player, selection, Action::GATE, id));
    }
}

// Answers with the first thing found wrong, or an empty string. The inside list may be shorter
// than moved_in, because come_out() spawns the rest, but never longer. The parts are asked in
// turn, and a later one only if those before it found nothing.
std::string BuildingCore::fault(const World &w) const {
    for (const int32_t building : releases)
        if (building < 0 || building >= w.building_state.count() || w.building_state.type[building] < 0) return "people leave no building";
    for (const auto &people : inside)
        if (people.key < 0 || people.key >= w.building_state.count() || people.value.empty() ||
            int64_t(people.value.size()) > w.building_state.moved_in[people.key])
            return "somebody is in no building";
    std::string wrong = tasks.fault(w);
    if (wrong.empty()) wrong = queues.fault(w);
    if (wrong.empty()) wrong = growth.fault(w);
    return wrong.empty() ? bell.fault(w) : wrong;
}
