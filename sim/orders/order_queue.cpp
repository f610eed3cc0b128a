/*
 * Holds the orders that units are to carry out later and gives them out one at a time. split_job
 * decides for each citizen whether a job starts now or waits, add_job finds its place in the
 * queue, and tick hands out the next entry once a unit is free: to citizens by way of next_job, to
 * the others straight through issue. Each queue carries the generation of its unit, so one left by
 * an earlier holder of the slot counts as empty. issued_at marks who got an order in the current
 * step, so a second order in that step finds him busy.
 */
#include "sim/orders/order_queue.h"

#include <algorithm>
#include <optional>
#include <span>

#include "engine/core/contains.h"
#include "sim/ways/cells_near.h"
#include "sim/work/site_admission.h"
#include "sim/world.h"

namespace {

// The foundation that is named, or what is left of those laid with it; the named one when there is nothing left.
Ref first_unfinished(const World &w, Ref named) {
    if (MatchApi::valid_ref(w, named, true) && !w.building_state.finished(named.slot)) return named;
    const int32_t next = w.structures.tasks.build.after(w, named.slot);
    return next < 0 ? named : Ref{next, w.building_state.generation[next]};
}

// The work that a citizen leaves when he is sent to build, or that he has left before for another building.
std::optional<OrderQueue::Entry> left_work(const World &w, int32_t slot) {
    const Economy &e = w.economy;
    const int32_t source = e.source[slot];
    OrderQueue::Entry entry;
    // Marks work to go back to: it takes no room in full and lets other entries go ahead of it in
    // add_job.
    entry.resume = true;
    entry.job.type = Action::GATHER;
    if (e.source_kind[slot] == SourceKind::SITE) {
        entry.job.site = int64_t(source);
    } else if (e.source_kind[slot] == SourceKind::FOREST) {
        entry.job.forest_cell = int64_t(e.forest_origin[slot] >= 0 ? e.forest_origin[slot] : source);
    } else if (e.source_kind[slot] == SourceKind::PLOT && w.building_state.plot_granary[source] >= 0) {
        entry.job.type = Action::FARM;
        entry.job.building = Ref{w.building_state.plot_granary[source], w.building_state.plot_granary_generation[source]};
    } else {
        if (!w.order_queue.has_waiting(w, slot)) return std::nullopt;
        // He may be on his way to one building when he is sent to another. The old work then
        // stands only in his queue, which split_job clears next, so it is copied out.
        const std::vector<OrderQueue::Entry> &entries = w.order_queue.waiting.find(slot)->entries;
        const auto earlier = std::find_if(entries.begin(), entries.end(), [](const OrderQueue::Entry &other) { return other.resume; });
        return earlier == entries.end() ? std::nullopt : std::optional(*earlier);
    }
    return entry;
}

// From a mine that is exhausted or a tree that is felled to another of its kind near it. False when there is none.
bool find_another_source(const World &w, int32_t slot, Command &job) {
    const Economy &e = w.economy;
    if (job.site.given()) {
        const SiteAdmission::Plan plan = SiteAdmission::plan(w, std::span(&slot, 1), int32_t(*job.site));
        if (plan.ok()) job.site = int64_t(plan.sites[0]);
        return plan.ok();
    }
    const int32_t next = nearest_near(w.width, int32_t(*job.forest_cell), e.rules.retarget_radius,
                                      [&](int32_t cell) { return e.available(w, SourceKind::FOREST, cell); });
    if (next >= 0) job.forest_cell = int64_t(next);
    return next >= 0;
}

// Where the entry ends on the map, or nothing when its target or building is gone. Moves give the
// group's common point, without the unit's own aside.
std::optional<Vec2> place(const World &w, const OrderQueue::Entry &entry) {
    const Command &job = entry.job;
    switch (job.type) {
        case Action::MOVE:
        case Action::ATTACK_MOVE: return *job.position;
        case Action::PATROL: return entry.to;
        case Action::ATTACK:
            if (!w.stands(entry.target)) return std::nullopt;
            return w.position_of(entry.target);
        case Action::GATHER:
            return job.site.right() ? w.match_state.site_position[*job.site] : w.centre(int32_t(*job.forest_cell));
        default:
            if (!MatchApi::valid_ref(w, *job.building, true)) return std::nullopt;
            return w.building_state.position[job.building->slot];
    }
}

}  // namespace

bool OrderQueue::full(const World &w, int32_t slot) const {
    if (!has_waiting(w, slot)) return false;
    const std::vector<Entry> &entries = waiting.find(slot)->entries;
    return std::count_if(entries.begin(), entries.end(), [](const Entry &entry) { return !entry.resume; }) >= ROOM;
}

// Buildings have negative target codes too, so only -1 means no target. An attack-move with no
// goal left has arrived; without that case a patrol would never turn back, since its legs are
// attack-moves.
bool OrderQueue::idle(const World &w, int32_t slot) {
    if (w.target[slot] != -1 || w.sea.ferries(slot)) return false;
    return w.unit_order[slot] == NO_ORDER || (w.unit_order[slot] == ATTACK_MOVE && w.goal[slot] < 0);
}

// Has to be asked before waiting.find(slot) is used: it rules out a null queue, an empty one and
// one of an earlier unit in the slot.
bool OrderQueue::has_waiting(const World &w, int32_t slot) const {
    const Queue *queue = waiting.find(slot);
    return queue && queue->generation == w.generation[slot] && !queue->entries.empty();
}

bool OrderQueue::only_resume(const World &w, int32_t slot) const {
    // all_of is true for an empty list, so a unit with nothing waiting is turned away first.
    if (!has_waiting(w, slot)) return false;
    const std::vector<Entry> &entries = waiting.find(slot)->entries;
    return std::all_of(entries.begin(), entries.end(), [](const Entry &entry) { return entry.resume; });
}

static bool is_endless(Task task) { return task == Task::GATHER || task == Task::CARRY_BACK || task == Task::FARM; }

// Whoever gathers or farms can be called away at any time.
static bool works(const World &w, int32_t slot) { return w.economy.is_citizen(w, slot) && is_endless(w.match_state.task[slot]); }

bool OrderQueue::busy(const World &w, int32_t slot) const {
    return (!idle(w, slot) && !works(w, slot)) || has_waiting(w, slot) || issued_at.get(slot, -1) == w.step_index;
}

bool OrderQueue::citizen_busy(const World &w, int32_t slot) const {
    if (!w.economy.is_citizen(w, slot)) return false;
    // Gathering and farming don't count: a job queued behind them would never get its turn, so
    // split_job starts it at once.
    const Task task = w.match_state.task[slot];
    return has_waiting(w, slot) || issued_at.get(slot, -1) == w.step_index || w.sea.ferries(slot) || task == Task::MOVE ||
           task == Task::BUILD || task == Task::REPAIR;
}

OrderQueue::Entry OrderQueue::entry_for(const World &w, int32_t slot, const Command &command, Vec2 spot, int32_t formation,
                                       Vec2 facing) const {
    Entry entry;
    entry.job.type = command.type;
    if (command.type == Action::ATTACK) {
        entry.target = command.target->code();
        if (!is_building_target(entry.target)) entry.target_generation = w.generation[entry.target];
    } else if (command.type == Action::PATROL) {
        entry.from = w.position(slot);
        entry.to = spot;
    } else {
        entry.job.position = command.position;
        // The unit's place relative to the common point, which issue adds back: with the point at
        // (10, 10) and its spot at (12, 9), aside is (2, -1).
        entry.aside = spot - *command.position;
        entry.job.formation = int64_t(formation);
        entry.job.facing = facing;
    }
    return entry;
}

// Averages where the units will have stopped, each taken from the last source that has an answer:
// its goal or present position, a walk ordered in this step, its last waiting entry. Ends at (2,
// 4) and (6, 4) give (4, 4). units must not be empty, as the sum is divided by their number.
Vec2 OrderQueue::end_of_way(const World &w, std::span<const int32_t> units) const {
    std::vector<Vec2> ends(w.alive.size());
    for (const int32_t i : units) ends[i] = w.goal[i] >= 0 ? w.centre(w.goal[i]) : w.position(i);
    for (const CommandJob &job : w.commands)  // of this step
        if (is_walk(kind_of(job.type).unit_order))
            for (const Ref unit : job.units) ends[unit.slot] = job.position;
    Vec2 middle;
    for (const int32_t i : units) {
        const std::optional<Vec2> stop = has_waiting(w, i) ? place(w, waiting.find(i)->entries.back()) : std::nullopt;
        middle += stop.value_or(ends[i]);
    }
    return middle / double(units.size());
}

void OrderQueue::add(World &w, int32_t slot, Entry entry) {
    Queue &queue = waiting[slot];
    if (queue.generation != w.generation[slot]) queue = {w.generation[slot], {}};
    queue.entries.push_back(std::move(entry));
}

void OrderQueue::issue(World &w, int32_t slot, const Entry &entry) {
    issued_at[slot] = w.step_index;
    const int32_t player = w.owner[slot];
    const std::span<const int32_t> unit(&slot, 1);
    if (entry.job.type == Action::PATROL) {
        // There and back for ever: whoever sets out one way has the way back queued.
        Entry back = entry;
        // After A to B comes an entry from B to A, which turns round again when its turn comes. It
        // joins the end, so orders that already wait go first.
        std::swap(back.from, back.to);
        w.command(player, unit, Action::ATTACK_MOVE, entry.to);
        add(w, slot, std::move(back));
    } else if (entry.job.type == Action::ATTACK) {
        // A unit whose target is gone gets no order; if still idle, it takes its next entry in a
        // later step.
        if (entry.target >= 0 && !MatchApi::valid_ref(w, {entry.target, entry.target_generation})) return;
        w.command(player, unit, Action::ATTACK, {}, entry.target);
    } else {
        w.command(player, unit, entry.job.type, *entry.job.position + entry.aside, -1, false, int32_t(entry.job.formation.or_else(0)),
                  entry.job.facing.or_else({}));
    }
}

bool OrderQueue::issue_job(World &w, int32_t slot, const Entry &entry) {
    Command job = entry.job;
    job.units = std::vector<Ref>{w.ref(slot)};
    // Makes split_job pass him through. Otherwise he would be treated as freshly ordered, and
    // direct would throw away the rest of his queue.
    job.from_queue = true;
    if (job.type == Action::HELP) job.building = first_unfinished(w, *job.building);
    const auto possible = [&] { return w.check_order(w.owner[slot], job).ok(); };
    // possible reads job by reference, so the second call judges the new source that
    // find_another_source put in. Only gathering gets this second try.
    if (!possible() && !(job.type == Action::GATHER && find_another_source(w, slot, job) && possible())) return false;
    issued_at[slot] = w.step_index;
    w.order(w.owner[slot], job);
    return true;
}

// To be called before the new order enters w.commands, or that one would be struck out with the
// old ones.
void OrderQueue::direct(World &w, int32_t slot) {
    clear(slot);
    issued_at[slot] = w.step_index;
    // What an earlier order of this step told him no longer counts.
    for (CommandJob &job : w.commands) std::erase(job.units, w.ref(slot));
}

std::vector<Ref> OrderQueue::split_job(World &w, const Command &command, const Entry &entry) {
    const bool leaves_work = kind_of(command.type).task == Task::BUILD;
    std::vector<Ref> now;
    for (const Ref unit : command.unit_refs()) {
        const int32_t slot = unit.slot;
        if (!command.from_queue && w.economy.is_citizen(w, slot)) {
            if (command.queue && citizen_busy(w, slot)) {
                add_job(w, slot, entry);
                continue;
            }
            // Read before direct empties the queue and put back after it. A citizen who gathers
            // and is told to build thus has his gathering waiting as a resume entry when the
            // building is done.
            const std::optional<Entry> left = leaves_work ? left_work(w, slot) : std::nullopt;
            direct(w, slot);
            if (left) add(w, slot, *left);
        }
        now.push_back(unit);
    }
    return now;
}

static bool ends(const OrderQueue::Entry &entry) { return !is_endless(kind_of(entry.job.type).task); }

// Gathering and farming never end: what a citizen goes back to, or was told to live on, stays behind all that can be done first.
void OrderQueue::add_job(World &w, int32_t slot, const Entry &entry) {
    if (entry.job.type == Action::GATHER) drop_resume(w, slot);  // a field may be refused: he goes back then
    add(w, slot, entry);
    std::vector<Entry> &entries = waiting[slot].entries;
    const auto can_wait = [&](const Entry &other) { return other.resume || (!ends(other) && ends(entry)); };
    // The new entry moves forward from the end past what can wait. With a help job and a resume
    // entry in the queue, a second help job lands between them; farming added behind plain
    // gathering stays last, as neither ends.
    for (size_t i = entries.size() - 1; i > 0 && can_wait(entries[i - 1]); --i) std::swap(entries[i], entries[i - 1]);
}

bool OrderQueue::farms_later(World &w, int32_t slot, int32_t granary) {
    if (!has_waiting(w, slot)) return false;
    const std::vector<Entry> &entries = waiting[slot].entries;
    if (std::none_of(entries.begin(), entries.end(), [](const Entry &entry) { return ends(entry) && !entry.resume; })) return false;
    Entry farming;
    farming.job.type = Action::FARM;
    farming.job.building = Ref{granary, w.building_state.generation[granary]};
    add_job(w, slot, farming);
    return true;
}

void OrderQueue::drop_resume(const World &w, int32_t slot) {
    if (!has_waiting(w, slot)) return;
    std::vector<Entry> &entries = waiting[slot].entries;
    std::erase_if(entries, [](const Entry &entry) { return entry.resume; });
    if (entries.empty()) clear(slot);
}

void OrderQueue::tick(World &w) {
    issued_at.clear();
    if (waiting.empty()) return;
    slots->clear();
    for (const auto &queue : waiting) slots->push_back(queue.key);
    // The keys are copied because the loop clears and adds queues, and sorted so that units take
    // their turn by slot, whatever order waiting keeps them in.
    std::sort(slots->begin(), slots->end());
    // Who gets an order in this very step carries out that one, not the next of his queue.
    std::vector<int32_t> ordered;
    for (const PendingOrder &order : w.api.pending)
        for (const Ref unit : order.command.unit_refs()) ordered.push_back(unit.slot);
    std::sort(ordered.begin(), ordered.end());
    for (const int32_t slot : *slots) {
        if (std::binary_search(ordered.begin(), ordered.end(), slot)) continue;
        if (slot < w.slot_count() && !w.alive[slot] && contains(w.sea.slots_aboard(), slot)) continue;  // he goes on ashore
        if (slot >= w.slot_count() || !w.alive[slot] || !has_waiting(w, slot)) {
            clear(slot);
        } else if (w.economy.is_citizen(w, slot)) {
            // idle doesn't look at the task, so a citizen at work could pass it; his task has to
            // be IDLE as well.
            if (w.match_state.task[slot] == Task::IDLE && idle(w, slot)) next_job(w, slot);
        } else if (idle(w, slot)) {
            // Copied and taken out before issue, which may add the way back of a patrol to this
            // same queue.
            const Entry next = waiting[slot].entries.front();
            waiting[slot].entries.erase(waiting[slot].entries.begin());
            if (waiting[slot].entries.empty()) clear(slot);
            issue(w, slot, next);
        }
    }
}

// Jobs that can't be done any more are passed over.
void OrderQueue::next_job(World &w, int32_t slot) {
    bool issued = false;
    while (!issued && has_waiting(w, slot)) {
        std::vector<Entry> &entries = waiting[slot].entries;
        const Entry next = std::move(entries.front());
        entries.erase(entries.begin());
        // Only jobs can fail and let the next one try. Anything else ends the loop, even an attack
        // whose target is gone.
        if (kind_of(next.job.type).is_job()) issued = issue_job(w, slot, next);
        else issue(w, slot, next), issued = true;
    }
    if (!has_waiting(w, slot)) clear(slot);
}

std::vector<OrderQueue::Plan> OrderQueue::plans(const World &w) const {
    std::vector<Plan> plans;
    if (waiting.empty()) return plans;
    for (const int32_t slot : waiting.sorted_keys()) {
        if (!has_waiting(w, slot)) continue;
        Plan plan;
        plan.slot = slot;
        const auto add_point = [&](Vec2 at, Action action) {
            plan.points.push_back(at);
            plan.kinds.push_back(std::string(name_of(action)));
        };
        for (const Entry &entry : waiting.find(slot)->entries) {
            // An entry with no place left is skipped, and a patrol gives both its ends: a move to
            // A and a patrol from B to C make three points, with the kinds move, patrol, patrol.
            const std::optional<Vec2> at = place(w, entry);
            if (!at) continue;
            if (entry.job.type == Action::PATROL) add_point(entry.from, Action::PATROL);
            add_point(*at, entry.job.type);
        }
        if (!plan.points.empty()) plans.push_back(std::move(plan));
    }
    return plans;
}

std::string OrderQueue::fault(const World &w) const {
    // Covers what place and issue read without asking, such as a move's position. A kind of order
    // not listed here must never wait.
    const auto sound = [&](const Entry &entry) {
        const Command &job = entry.job;
        switch (job.type) {
            case Action::MOVE:
            case Action::ATTACK_MOVE: return job.position.right() && job.position->is_finite() && entry.aside.is_finite();
            case Action::PATROL: return entry.from.is_finite() && entry.to.is_finite();
            case Action::ATTACK:
                return entry.target >= 0 ? entry.target < w.slot_count()
                                         : is_building_target(entry.target) && building_of(entry.target) < w.building_state.count();
            case Action::GATHER:
                if (job.site.right()) return *job.site >= 0 && *job.site < int64_t(w.match_state.site_position.size());
                return job.forest_cell.right() && *job.forest_cell >= 0 && *job.forest_cell < w.cell_count();
            case Action::HELP:
            case Action::FARM:
            case Action::MOVE_IN: return job.building.right();
            default: return false;
        }
    };
    for (const auto &queue : waiting) {
        // Only the slot's range is tested; a queue left by a dead unit is in order until tick
        // clears it.
        if (queue.key < 0 || queue.key >= w.slot_count()) return "orders wait for a unit that isn't there";
        for (const Entry &entry : queue.value.entries)
            if (!sound(entry)) return "an order waits that can't be given";
    }
    return "";
}
