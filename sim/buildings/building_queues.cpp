/*
 * Keeps the work queues of buildings, a fixed run of ten entries for each in flat columns. enqueue
 * takes the price and appends, tick moves each head forward by DT, complete carries out what is
 * due, and cancel removes an entry and closes the gap. The list active holds the buildings whose
 * queue isn't empty; enqueue and cancel keep it so, and tick and the sums over queues go by it. A
 * trained unit passes through give_birth to apply_rally, which sends it to work or to the rally
 * point.
 */
#include "sim/buildings/building_queues.h"

#include <algorithm>

#include "data/lists.h"
#include "engine/core/contains.h"
#include "sim/buildings/building_population.h"
#include "sim/work/citizen_reach.h"
#include "sim/world.h"

namespace {

// Sums of tenths end a little below the whole.
constexpr double ALMOST = 0.00000001;

// Moves the entries behind `from` one place forward. With from 12 and end 15, entries 13 and 14
// land on 12 and 13, and 14 keeps its old content until the caller clears it. `each` is the number
// of values that an entry has in the column.
template <class Column> void close_gap(Column &column, int32_t from, int32_t end, int32_t each = 1) {
    std::copy(column.begin() + (from + 1) * each, column.begin() + end * each, column.begin() + from * each);
}

}  // namespace

// Stops at the first empty entry, so it is right only while queues have no gaps.
int32_t BuildingQueues::count(const World &w, int32_t building) const {
    const QueueKind *head = &w.building_state.queue_kind[building * QUEUE_LENGTH];
    int32_t filled = 0;
    while (filled < QUEUE_LENGTH && head[filled] != QueueKind::EMPTY) ++filled;
    return filled;
}

// Walks only buildings with work, since an empty queue holds no room. Empty entries have
// population 0, so all ten can be added up.
int32_t BuildingQueues::reserved(const World &w, int32_t player) const {
    const Buildings &b = w.building_state;
    int32_t sum = 0;
    for (const int32_t building : active) {
        if (!b.alive[building] || b.owner[building] != player) continue;
        for (int32_t i = 0; i < QUEUE_LENGTH; ++i) sum += b.queue_population[building * QUEUE_LENGTH + i];
    }
    return sum;
}

// A negative type matches any entry of that kind.
bool BuildingQueues::holds(const World &w, int32_t player, QueueKind kind, int32_t type) const {
    const Buildings &b = w.building_state;
    for (const int32_t building : active) {
        if (!b.alive[building] || b.owner[building] != player) continue;
        for (int32_t i = building * QUEUE_LENGTH; i < (building + 1) * QUEUE_LENGTH; ++i)
            if (b.queue_kind[i] == kind && (type < 0 || b.queue_type[i] == type)) return true;
    }
    return false;
}

// The first objection wins, from what can't be mended by waiting to what can: a full queue is
// reported before missing room, and missing room before a missing price. The id is resolved first
// because kind is an index further down.
std::string_view BuildingQueues::train_reason(const World &w, int32_t player, int32_t building, std::string_view id) const {
    const int32_t kind = w.content().units().index_of(id);
    if (kind < 0) return "unknown_data_id";
    if (!w.building_state.finished(building)) return "need_buildings";
    if (const std::string_view refused = w.api.unit_trainable(w, player, id); !refused.empty()) return refused;
    if (!lists(w.content().buildings().row(w.building_state.type[building])["trains"], id)) return "not_implemented";
    if (count(w, building) >= QUEUE_LENGTH) return "queue_full";
    const std::string_view crowded =
        BuildingPopulation::reason(w, player, w.economy.population_cost[kind], reserved(w, player));
    return crowded.empty() ? BuildingPopulation::affordable(w, player, BuildingPopulation::price(w, "units", kind)) : crowded;
}

// All tests come before the first write, so false means that nothing was changed or paid.
bool BuildingQueues::enqueue(World &w, int32_t building, QueueKind kind, int32_t type, const Price &price, double seconds,
                             int32_t population) {
    Buildings &b = w.building_state;
    if (building < 0 || building >= b.count() || !b.working(building)) return false;
    // Written as a negation so that NaN is refused too. tick divides by this duration, so it must
    // be above zero.
    if (kind == QueueKind::EMPTY || !(seconds > 0.0)) return false;
    const int32_t index = count(w, building), player = b.owner[building];
    if (index >= QUEUE_LENGTH || !BuildingPopulation::affordable(w, player, price).empty()) return false;
    // Work that brings nobody into the world, with population 0, goes on even when there is no
    // room.
    if (population > 0 && !BuildingPopulation::reason(w, player, population, reserved(w, player)).empty()) return false;

    const int32_t at = building * QUEUE_LENGTH + index;
    b.queue_kind[at] = kind;
    b.queue_type[at] = type;
    b.queue_elapsed[at] = 0.0;
    b.queue_duration[at] = seconds;
    b.queue_population[at] = population;
    b.queue_progress[at] = 0.0f;
    // The price is kept with the entry, so a refund gives back what was paid, whatever the price
    // is by then.
    std::copy(price.begin(), price.end(), b.queue_paid.begin() + at * RESOURCES);
    BuildingPopulation::transfer(w, player, price, -1);
    // A building already at work keeps its turn. Listed twice, it would advance twice in a step.
    if (!contains(active, building)) active.push_back(building);
    return true;
}

// Removes one entry, or returns false when the index names none.
bool BuildingQueues::cancel(World &w, int32_t building, int32_t index, bool refund, bool notify) {
    Buildings &b = w.building_state;
    const int32_t filled = count(w, building);
    if (index < 0 || index >= filled) return false;
    // For building 2 with 3 entries and index 1: at is 21, end is 23 and last is 22.
    const int32_t at = building * QUEUE_LENGTH + index, end = building * QUEUE_LENGTH + filled, last = end - 1;
    // Told while the entry is still in its place. tick passes notify as false, because a completed
    // age isn't a cancelled one.
    if (notify && b.queue_kind[at] == QueueKind::ADVANCE) w.progression.age_cancel(w, building);
    if (refund) {
        Price paid;
        std::copy_n(b.queue_paid.begin() + at * RESOURCES, RESOURCES, paid.begin());
        BuildingPopulation::transfer(w, b.owner[building], paid, 1);
    }
    close_gap(b.queue_kind, at, end);
    close_gap(b.queue_type, at, end);
    close_gap(b.queue_elapsed, at, end);
    close_gap(b.queue_duration, at, end);
    close_gap(b.queue_population, at, end);
    close_gap(b.queue_progress, at, end);
    close_gap(b.queue_paid, at, end, RESOURCES);
    // After the shift the last entry is a leftover copy. Unless it is cleared, count would find
    // one entry too many and reserved would hold its room twice.
    b.queue_kind[last] = QueueKind::EMPTY;
    b.queue_type[last] = -1;
    b.queue_elapsed[last] = b.queue_duration[last] = 0.0;
    b.queue_population[last] = 0;
    b.queue_progress[last] = 0.0f;
    std::fill_n(b.queue_paid.begin() + last * RESOURCES, RESOURCES, 0.0f);
    // filled was counted before the removal, so 1 means that the queue is empty now.
    if (filled == 1) std::erase(active, building);
    return true;
}

void BuildingQueues::retire(World &w, int32_t building, bool refund) {
    // Takes the head each time until cancel finds nothing. notify keeps its default, so an age
    // under way is reported as cancelled.
    while (cancel(w, building, 0, refund)) {}
}

void BuildingQueues::tick(World &w) {
    Buildings &b = w.building_state;
    *ticking = active;
    // Goes through a copy, because completing work can change active during the loop. A building
    // that gets its first work in this step starts with the next one.
    for (const int32_t building : *ticking) {
        if (!b.alive[building]) {
            // What a lost building had queued is lost with it, without a refund.
            retire(w, building, false);
            continue;
        }
        const int32_t head = building * QUEUE_LENGTH;
        const QueueKind kind = b.queue_kind[head];
        if (kind == QueueKind::EMPTY) continue;  // emptied by what another building has just completed
        // Capped at the duration, so an entry that has to wait stays exactly full and is tried
        // again at each tick.
        const double duration = b.queue_duration[head], elapsed = std::min(duration, b.queue_elapsed[head] + DT);
        b.queue_elapsed[head] = elapsed;
        b.queue_progress[head] = float(std::min(1.0, elapsed / duration));
        if (kind == QueueKind::ADVANCE) w.progression.age_progress(w, building, b.queue_progress[head]);
        // Ten steps of 0.1 add up to 0.9999999999999999; without the allowance, work of 1 second
        // would need an eleventh step.
        if (elapsed + ALMOST < duration) continue;
        // False leaves the entry at the head. On true the head is removed by its index, so
        // completing must not take it out of the queue itself.
        if (complete(w, building, kind, b.queue_type[head])) cancel(w, building, 0, false, false);
    }
}

// True means carried out and ready to be removed; false means try again.
bool BuildingQueues::complete(World &w, int32_t building, QueueKind kind, int32_t type) {
    switch (kind) {
        case QueueKind::TRAINING: return give_birth(w, building, type);
        case QueueKind::RESEARCH: return w.progression.research_done(w, building, type);
        case QueueKind::ADVANCE: return w.progression.age_done(w, building);
        case QueueKind::REARMING: return w.progression.rearm_done(w, building, type);
        case QueueKind::IMPROVEMENT: return w.unit_improvements.completed(w, building, type);
        case QueueKind::EMPTY: break;
    }
    return false;
}

// Waits while a house was lost or the building's surroundings are blocked.
bool BuildingQueues::give_birth(World &w, int32_t building, int32_t unit_kind) {
    const int32_t player = w.building_state.owner[building];
    // Asked with nothing reserved, because this unit's own place is among those reserved. With
    // room for 20, 19 alive and 1 held, counting both would make 21 and the unit could never be
    // born.
    if (!BuildingPopulation::reason(w, player, w.economy.population_cost[unit_kind], 0).empty()) return false;
    const bool ship = w.sea.ship_kind(w, unit_kind);
    Vec2 at;
    {
        // The braces limit the switch to the search for a spot.
        DomainSwitch in(w.topology, ship ? WATER : LAND);
        at = ship ? Reach::berth(w, building, unit_kind) : Reach::birth(w, building);
    }
    // No free spot was found. Nothing has been spawned yet, so the entry can simply wait.
    if (!at.is_finite()) return false;
    const int32_t unit = w.spawn(player, unit_kind, at);
    w.move_last_spawn();
    apply_rally(w, building, unit);
    return true;
}

void BuildingQueues::apply_rally(World &w, int32_t building, int32_t unit) {
    const Buildings &b = w.building_state;
    MatchState &m = w.match_state;
    const int32_t player = w.owner[unit], aim = b.rally_target[building];
    const RallyKind kind = b.rally_kind[building];
    const bool citizen = w.economy.is_citizen(w, unit);
    // Runs at most once on any path; a second call would take somebody else out of the idle count.
    const auto has_work = [&] { --(citizen ? m.idle_citizens : m.idle_soldiers)[player]; };  // at birth he was counted as idle
    if (w.trade.born(w, building, unit)) {
        w.set_task(unit, Task::MOVE);
        return has_work();
    }
    if (kind == RallyKind::NONE) return;
    // Nobody has clicked just now: who finds no work where he was called to counts as idle, and refuses nothing.
    // Who was called to build a granary farms there when it stands.
    if (citizen && (kind == RallyKind::GRANARY || (kind == RallyKind::FOUNDATION && FarmJobs::is_granary(w, player, aim)))) {
        // A refusal isn't reported: the citizen stays where he was born and still counts as idle.
        if (w.structures.tasks.request_farm(w, unit, aim).empty()) has_work();
        return;
    }

    const bool fishes = kind == RallyKind::SITE && w.sea.is_fishing_boat(w, unit);
    // Only citizens take up work at the target, apart from fishing boats at a site. All others
    // walk to the rally point further down.
    if (fishes || (citizen && kind != RallyKind::POSITION)) {
        Command job;
        job.units = std::vector<Ref>{w.ref(unit)};
        job.type = kind == RallyKind::FOUNDATION ? Action::HELP : Action::GATHER;
        // Only sites, forests and foundations get here, so the last branch is a foundation. Its
        // generation goes along, so that a stale reference can be told.
        if (kind == RallyKind::SITE) job.site = int64_t(aim);
        else if (kind == RallyKind::FOREST) job.forest_cell = int64_t(aim);
        else job.building = Ref{aim, b.rally_generation[building]};
        if (w.order(player, job).ok()) return has_work();
        OrderQueue::Entry near;
        near.job = job;
        // A refused gathering order gets a second try through the order queue. Refused help
        // doesn't, and the unit walks to the point instead.
        if (job.type == Action::GATHER && w.order_queue.issue_job(w, unit, near)) return has_work();
    }

    // From here on, what is passable is judged for the unit's own domain, land or water.
    DomainSwitch in(w.topology, w.domain_of(unit));
    Vec2 to = b.rally_position[building];
    // Nobody can stand in a mine or a tree: he waits beside it.
    if (!w.passable(to, player)) to = w.single_paths.nearest_reachable(w, std::vector{w.ref(unit)}, to);
    if (w.sea.is_ship(w, unit)) to = w.centre(w.sea.berth_near(w, unit, w.cell_at(to)));
    w.route_unit(unit, w.cell_at(to), to);
    w.set_task(unit, Task::MOVE);
    has_work();
}

// The building named in the order comes first and isn't tested here. The others must be valid, of
// the same player and of its type; repeated ones are dropped.
std::vector<int32_t> BuildingQueues::producers(const World &w, int32_t player, const Command &command) const {
    const Buildings &b = w.building_state;
    std::vector<int32_t> found{command.building->slot};
    for (const Ref ref : command.also.value) {
        if (!MatchApi::valid_ref(w, ref, true) || b.owner[ref.slot] != player || b.type[ref.slot] != b.type[found[0]]) continue;
        if (!contains(found, ref.slot)) found.push_back(ref.slot);
    }
    return found;
}

// Starting from the full length rules out full queues. On a tie the earlier building wins: with 3,
// 1 and 1 waiting it is the second. -1 when none can train the unit.
int32_t BuildingQueues::shortest(const World &w, int32_t player, std::span<const int32_t> buildings, std::string_view id) const {
    int32_t best = -1, least = QUEUE_LENGTH;
    for (const int32_t building : buildings) {
        const int32_t filled = count(w, building);
        if (filled < least && train_reason(w, player, building, id).empty()) best = building, least = filled;
    }
    return best;
}

// Counts only entries that train this unit, and gives the last of them. On a tie the later
// building wins, the reverse of shortest, so cancelling undoes orders from the back. Place stays
// at -1 when nobody trains it.
BuildingQueues::Place BuildingQueues::last_of(const World &w, std::span<const int32_t> buildings, int32_t unit_kind) const {
    const Buildings &b = w.building_state;
    Place best;
    int32_t most = 1;
    for (const int32_t building : buildings) {
        int32_t waiting = 0, last = -1;
        for (int32_t i = 0; i < QUEUE_LENGTH; ++i) {
            const int32_t at = building * QUEUE_LENGTH + i;
            if (b.queue_kind[at] == QueueKind::TRAINING && b.queue_type[at] == unit_kind) ++waiting, last = i;
        }
        if (waiting >= most) best = {building, last}, most = waiting;
    }
    return best;
}

// Checks the rules that the other methods rely on and returns the first one broken, or "" when all
// hold.
std::string BuildingQueues::fault(const World &w) const {
    const Buildings &b = w.building_state;
    std::vector<uint8_t> seen(size_t(b.count()));
    for (const int32_t building : active) {
        // The range is tested before seen is indexed. The mark is read and raised in one go, so a
        // second visit finds it set.
        if (building < 0 || building >= b.count() || seen[size_t(building)]++) return "work at no building, or twice";
        if (count(w, building) == 0) return "a building works at nothing";
    }
    // The other direction: each queue with entries must be in active, or tick would never advance
    // it.
    for (int32_t building = 0; building < b.count(); ++building) {
        const int32_t filled = count(w, building);
        if (filled > 0 && !seen[size_t(building)]) return "a queue that nobody works on";
        for (int32_t i = 0; i < QUEUE_LENGTH; ++i) {
            const int32_t at = building * QUEUE_LENGTH + i;
            // Filled entries need a positive duration and no negative elapsed time; behind them
            // there may be only empty ones.
            if (i < filled ? !(b.queue_duration[at] > 0.0 && b.queue_elapsed[at] >= 0.0) : b.queue_kind[at] != QueueKind::EMPTY)
                return "a queue with a gap, or an entry without time";
            if (b.queue_population[at] < 0) return "room held for less than nobody";
        }
    }
    return "";
}
