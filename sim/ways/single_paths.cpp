#include "sim/ways/single_paths.h"

#include <algorithm>

#include "sim/world.h"

void SinglePaths::setup(World &w) {
    regions->assign(size_t(w.player_count) + 2, {});
    // What the first orders would otherwise build all in one step.
    regions_for(w, w.topology.mask_of(w, LAND), LAND, -1);
    w.topology.clear_between(w, LAND, 0, 0);
    search->reserve(size_t(w.cell_count()));
}

void SinglePaths::changed(std::span<const int32_t> cells) { *changed_cells += int64_t(cells.size()); }

void SinglePaths::unit(World &w, int32_t slot) {
    const size_t i = size_t(slot);
    if (i >= generation.size()) {
        const size_t count = i + 1;
        for (auto *column : {&generation, &requested, &status, &revision, &retry, &made, &progress, &pulled_revision,
                             &pursuit_due})
            column->resize(count);
        for (auto *column : {&queued, &pursuit_mode, &routed}) column->resize(count);
        route_mode.resize(count);
        waypoints.resize(count);
    }
    generation[i] = w.generation[i];
    requested[i] = revision[i] = pulled_revision[i] = -1;
    status[i] = retry[i] = made[i] = progress[i] = pursuit_due[i] = 0;
    queued[i] = pursuit_mode[i] = routed[i] = 0;
    route_mode[i] = NO_ORDER;
    waypoints[i].clear();
}

bool SinglePaths::current(const World &w, int32_t slot) const {
    return size_t(slot) < generation.size() && generation[size_t(slot)] == w.generation[size_t(slot)];
}

void SinglePaths::validate(World &w, int32_t slot) {
    if (!current(w, slot)) unit(w, slot);
}

void SinglePaths::cancel(World &w, int32_t slot) {
    const int32_t due = size_t(slot) < pursuit_due.size() ? pursuit_due[size_t(slot)] : 0;
    unit(w, slot);
    pursuit_due[size_t(slot)] = due;
}

void SinglePaths::finish(World &w, int32_t slot) {
    if (!current(w, slot)) return;
    if (status[size_t(slot)] == 1) queued[size_t(slot)] = 0;
    else cancel(w, slot);
}

int32_t SinglePaths::probe(World &w, int32_t slot, int32_t cell) {
    w.count(Work::PATH_PROBES);
    validate(w, slot);
    const size_t i = size_t(slot);
    if (requested[i] != cell) {
        requested[i] = cell;
        status[i] = progress[i] = retry[i] = 0;
        queued[i] = 1;
        waypoints[i].clear();
    } else if (!queued[i]) {
        if (status[i] == -1 && (w.step_index >= retry[i] || reaches(w, slot, cell))) {  // or a way has opened
            status[i] = 0;
            queued[i] = 1;
        } else if (status[i] == 1 && revision[i] != w.topology.revision && w.step_index - made[i] >= STALE_STEPS) {
            queued[i] = 1;  // the old way stays until the new one is there
        }
    }
    return queued[i] ? 0 : status[i];
}

void SinglePaths::route(World &w, int32_t slot, int32_t cell, UnitOrder mode) {
    w.count(Work::PATH_ROUTES);
    probe(w, slot, cell);
    routed[size_t(slot)] = 1;
    route_mode[size_t(slot)] = mode;
    pursuit_mode[size_t(slot)] = 0;
}

void SinglePaths::prioritize(int32_t slot) {
    priority->push_back(slot);
    *priority_cursor = 0;
}

void SinglePaths::begin(World &w) {
    // When the searches didn't suffice for everybody, it goes on with those who had to wait: many who ask again and
    // again for ways that don't exist would else take all of them for good.
    const bool all_had = queries_step < SEARCHES_A_STEP || w.slot_count() == 0;
    *first = all_had ? 0 : cursor % w.slot_count();
    cursor = *first;
    queries_step = 0;
    priority->clear();
    *priority_cursor = 0;
    for (int32_t slot = 0; slot < w.slot_count(); ++slot) {
        const size_t i = size_t(slot);
        if (!w.alive[i]) continue;
        validate(w, slot);
        if (!routed[i] || requested[i] < 0) continue;
        if (status[i] == -1) {
            if (w.step_index >= retry[i]) probe(w, slot, requested[i]);
        } else if (status[i] == 1 && !queued[i] && w.goal[i] == requested[i]) {
            if (pulled_revision[i] != w.topology.revision) pull_remaining(w, slot);
            probe(w, slot, requested[i]);
        }
    }
}

// Blocking has changed: the unit may see a farther waypoint than the one it walks to.
void SinglePaths::pull_remaining(World &w, int32_t slot) {
    const size_t i = size_t(slot);
    const DomainSwitch domain(w.topology, w.sea.domain_of(w, slot));
    for (int32_t at = int32_t(waypoints[i].size()) - 1; at > progress[i]; --at) {
        if (!w.movement.line_open(w, w.position(slot), w.centre(waypoints[i][size_t(at)]), w.owner[i])) continue;
        progress[i] = at;
        break;
    }
    pulled_revision[i] = w.topology.revision;
}

int32_t SinglePaths::next_slot(const World &w) {
    const auto waits = [&](int32_t slot) {
        return queued[size_t(slot)] && w.alive[size_t(slot)] && current(w, slot);
    };
    while (size_t(*priority_cursor) < priority->size()) {
        const int32_t slot = (*priority)[size_t((*priority_cursor)++)];
        if (size_t(slot) < queued.size() && waits(slot)) return slot;
    }
    const int32_t count = std::min(w.slot_count(), int32_t(queued.size()));
    while (cursor < count + *first) {
        const int32_t slot = cursor++ % count;
        if (waits(slot)) return slot;
    }
    return -1;
}

bool SinglePaths::advance(World &w) {
    if (queries_step == SEARCHES_A_STEP) return true;
    const int32_t slot = next_slot(w);
    if (slot < 0) return true;
    const size_t i = size_t(slot);
    const Domain domain = w.sea.domain_of(w, slot);
    const std::vector<int32_t> &cells = find(w, domain, w.owner[i], w.cell_at(w.movement.foothold(w, slot)), requested[i]);
    shorten(w, slot, domain, cells);
    const bool found = !cells.empty();
    progress[i] = 0;
    revision[i] = pulled_revision[i] = w.topology.revision;
    made[i] = int32_t(w.step_index);
    queued[i] = 0;
    status[i] = found ? 1 : -1;
    retry[i] = found ? 0 : made[i] + RETRY_STEPS;
    if (pursuit_mode[i]) pursuit_due[i] = made[i] + PURSUIT_STEPS;
    ++queries_step;
    ++*queries_total;
    if (!found) ++*unreachable_total;
    else if (routed[i] && w.goal[i] < 0) {
        // The order was dropped because there was no way. Now there is one.
        w.goal[i] = requested[i];
        w.unit_order[i] = route_mode[i];
    }
    return false;
}

const std::vector<int32_t> &SinglePaths::find(const World &w, Domain domain, int32_t player, int32_t start,
                                              int32_t goal) {
    static const std::vector<int32_t> NONE;
    if (goal < 0 || goal >= w.cell_count()) return NONE;
    if (domain == WATER) player = -1;
    const int32_t *mask = w.topology.mask_of(w, domain);
    if (!regions_for(w, mask, domain, player).joined(start, goal)) return NONE;
    return search->find(mask, w.width, player, start, goal);
}

// Labelled anew when blocking has changed. Water never does, and seats without a gate of their own share one answer.
const Regions &SinglePaths::regions_for(const World &w, const int32_t *mask, Domain domain, int32_t player) const {
    if (regions->empty()) regions->resize(size_t(w.player_count) + 2);
    const auto labelled = [&](int32_t place, int32_t seat, int32_t at_revision) -> const Regions & {
        Regions &found = (*regions)[size_t(place)];
        if (found.revision != at_revision) {
            found.label(mask, w.width, seat);
            found.revision = at_revision;
        }
        return found;
    };
    if (domain == WATER) return labelled(0, -1, 0);
    const Regions &common = labelled(1, -1, w.topology.revision);
    return common.gated(player) ? labelled(player + 2, player, w.topology.revision) : common;
}

// From the unit on: as far along the way as it can go straight, then on from there.
void SinglePaths::shorten(World &w, int32_t slot, Domain domain, const std::vector<int32_t> &cells) {
    std::vector<int32_t> &kept = waypoints[size_t(slot)];
    kept.clear();
    if (cells.size() == 1) kept.push_back(cells[0]);
    const DomainSwitch switched(w.topology, domain);
    Vec2 from = w.position(slot);
    for (size_t at = 1; at < cells.size(); ++at) {
        while (at + 1 < cells.size() && w.movement.line_open(w, from, w.centre(cells[at + 1]), w.owner[size_t(slot)])) ++at;
        kept.push_back(cells[at]);
        from = w.centre(cells[at]);
    }
}

Vec2 SinglePaths::direction(World &w, int32_t slot, int32_t cell, bool pursuit) {
    w.count(Work::PATH_DIRECTIONS);
    validate(w, slot);
    const size_t i = size_t(slot);
    if (pursuit) {
        pursuit_mode[i] = 1;
        routed[i] = 0;
        if (w.step_index >= pursuit_due[i]) {
            probe(w, slot, cell);
            pursuit_due[i] = int32_t(w.step_index) + PURSUIT_STEPS;
        }
    } else if (requested[i] != cell) {
        route(w, slot, cell, w.unit_order[i]);
    } else {
        probe(w, slot, cell);
    }
    if (queued[i] || status[i] == 0) return {};
    if (status[i] == -1) {
        if (!pursuit) {
            w.unit_order[i] = NO_ORDER;
            w.goal[i] = -1;
            if (w.content_mode) w.set_task(slot, Task::IDLE);
        }
        return {};
    }

    const Vec2 here = w.position(slot);
    const std::vector<int32_t> &way = waypoints[i];
    const CombatTables &tables = w.combat_tables;
    const double near = tables.body.empty() ? 0.3 : tables.body[size_t(w.type[i])] + tables.soft_margin;
    const int32_t player = w.owner[i], last = int32_t(way.size()) - 1;
    const bool goes_round = w.standstill.round[i] >= 0;  // somebody who may stand on the waypoint: it would circle him for ever
    while (progress[i] < last) {
        const double gap = here.distance_to(w.centre(way[size_t(progress[i])]));
        if (gap > 0.3 && ((gap > near && !goes_round) || !w.movement.line_open(w, here, w.centre(way[size_t(progress[i]) + 1]), player))) break;
        ++progress[i];
    }
    const int32_t next = way[size_t(progress[i])];
    if (!w.movement.line_open(w, here, w.centre(next), player)) {
        // It was pushed off its way. In a chase that mostly mends itself, or the unit strikes from where it stands.
        if (!pursuit || (w.standstill.tries(w, slot, Standstill::OTHER_WAY) && w.step_index - made[i] >= PURSUIT_STEPS)) queued[i] = 1;
        return {};
    }
    return (w.centre(next) - here).normalised();
}

bool SinglePaths::ready(const World &w, int32_t slot, int32_t cell) const {
    const size_t i = size_t(slot);
    return current(w, slot) && requested[i] == cell && status[i] == 1 && !queued[i];
}

bool SinglePaths::waiting(const World &w, int32_t slot) const {
    const size_t i = size_t(slot);
    return current(w, slot) && requested[i] >= 0 && (queued[i] || status[i] == 0);
}

std::string SinglePaths::fault(const World &w) const {
    const size_t count = generation.size();
    if (cursor < 0) return "searches for nobody";
    for (const auto *column : {&requested, &status, &revision, &retry, &made, &progress, &pulled_revision, &pursuit_due})
        if (column->size() != count) return "columns of different lengths";
    for (const auto *column : {&queued, &pursuit_mode, &routed})
        if (column->size() != count) return "columns of different lengths";
    if (route_mode.size() != count || waypoints.size() != count || count > size_t(w.slot_count()))
        return "columns of different lengths";
    for (size_t i = 0; i < count; ++i) {
        if (route_mode[i] > ATTACK) return "a way serves no order";
        if (requested[i] < -1 || requested[i] >= w.cell_count()) return "a way leads off the map";
        if (status[i] < -1 || status[i] > 1 || (status[i] == 1 && waypoints[i].empty())) return "a way without waypoints";
        if (progress[i] < 0 || (progress[i] > 0 && size_t(progress[i]) >= waypoints[i].size()))
            return "a unit is beyond its waypoints";
        for (const int32_t cell : waypoints[i])
            if (cell < 0 || cell >= w.cell_count()) return "a waypoint off the map";
    }
    return "";
}
