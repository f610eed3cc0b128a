/*
 * Finds spots where a citizen can stand to work at a source, and ties him to one. The options are
 * the free spots within reach of the source that he can get to, in order of preference; adopting
 * takes the one under his feet, and the forest search uses them to prove that a cell can be
 * worked. The lists of keys, options and near cells are scratch space shared by the calls, so a
 * returned span holds only until options are asked for again. Apart from that, each unit has a
 * list of goals at which it got stuck.
 */
#include "sim/work/citizen_economy_reach.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "sim/ways/cells_near.h"
#include "sim/work/citizen_reach.h"
#include "sim/world.h"

// Plots share the reach of ordinary sites; only fish takes its reach from the rules.
double EconomyReach::reach_of(const World &w, SourceKind kind, int32_t id) {
    if (kind == SourceKind::FOREST) return FOREST_M;
    const bool fish = kind == SourceKind::SITE && w.match_state.site_kind[id] == MapData::FISH;
    return fish ? w.economy.rules.shore_fishing_reach : SITE_M;
}

std::span<const EconomyReach::Option> EconomyReach::options(const World &w, int32_t slot, SourceKind kind, int32_t id,
                                                            bool preserve) const {
    const Economy &e = w.economy;
    const int32_t player = w.owner[slot];
    // Every site but fish also has a least distance, so that nobody is placed too close to its
    // centre.
    const bool mine = kind == SourceKind::SITE && w.match_state.site_kind[id] != MapData::FISH;
    const int32_t wanted = kind == SourceKind::FOREST ? 8 : kind == SourceKind::PLOT ? 1 : WorkSpots::ALL;
    e.spots.around(w, e.position(w, kind, id), mine ? SITE_NEAREST_M : 0.0, reach_of(w, kind, id), wanted, player, *keys);

    const int32_t avoided = e.spots.avoid[slot];
    const SinglePaths::Start start = w.single_paths.start_of(w, slot);
    // Drops the spot that he is to avoid, those not free for him, and those that he can't reach
    // from where he is.
    std::erase_if(*keys, [&](int32_t key) {
        return key == avoided || !e.spots.is_free(w, key, slot) || !start.reaches(w.cell_at(WorkSpots::point(key)));
    });
    if (kind == SourceKind::FOREST) {
        const auto in_lane = [&](int32_t key) { return WorkSpots::in_lane(w, key, player); };
        // Spots in a lane go only if another is left. Of three with one in a lane, two remain; if
        // all three lie in lanes, all three stay, for a poor spot is better than none.
        if (!std::all_of(keys->begin(), keys->end(), in_lane)) std::erase_if(*keys, in_lane);
    }

    const Vec2 from = w.position(slot);
    found->clear();
    for (const int32_t key : *keys) {
        const Vec2 at = WorkSpots::point(key);
        // The running number settles ties between spots in one cell, as the sort itself doesn't
        // keep equal entries in order.
        found->push_back({from.distance_squared_to(at), w.cell_at(at), at, int32_t(found->size())});
    }
    // With `preserve` his present spot comes first, however near the others are, so that he
    // doesn't change places without need.
    const auto kept = [&](const Option &option) {
        return preserve && option.cell == e.work_cell[slot] && option.position == e.work_position[slot];
    };
    std::sort(found->begin(), found->end(), [&](const Option &a, const Option &b) {
        if (kept(a) != kept(b)) return kept(a);
        if (a.distance_squared != b.distance_squared) return a.distance_squared < b.distance_squared;
        return a.cell != b.cell ? a.cell < b.cell : a.order < b.order;
    });
    return *found;
}

// A job lapses when its source is no longer available; a plot must also belong to his side.
bool EconomyReach::job_valid(const World &w, int32_t slot) {
    const Economy &e = w.economy;
    const SourceKind kind = e.source_kind[slot];
    if (kind == SourceKind::NONE || !e.available(w, kind, e.source[slot])) return false;
    return kind != SourceKind::PLOT || e.is_plot_of(w, w.owner[slot], e.source[slot]);
}

// Whether the spot noted for him is still his and he is at it. The source is used unchecked, so
// job_valid has to come first.
bool EconomyReach::reserved(const World &w, int32_t slot) {
    const Economy &e = w.economy;
    const Vec2 spot = e.work_position[slot];
    const int32_t key = WorkSpots::key_at(spot);
    if (!w.topology.is_open(w, e.work_cell[slot], w.owner[slot])) return false;
    // Both directions must agree: the spot is the one he holds for work, and its holder is he.
    if (e.spots.of(slot, WorkSpots::WORK) != key || e.spots.holder.get(key, -1) != slot) return false;
    const SourceKind kind = e.source_kind[slot];
    if (double(spot.distance_to(e.position(w, kind, e.source[slot]))) > reach_of(w, kind, e.source[slot])) return false;
    // Who has no goal must be on the spot itself; who is still walking is measured by the stopping
    // distance.
    const double near = w.goal[slot] < 0 ? WorkSpots::ON_SPOT_M : WorkSpots::STOP_M;
    return double(spot.distance_to(w.position(slot))) <= near + Reach::EPS;
}

// Stops him only if there is something to end: a goal, an order, a standstill, a probe or a route
// under way.
void EconomyReach::stop_if_needed(World &w, int32_t slot) {
    const SinglePaths &routes = w.single_paths;
    if (w.goal[slot] >= 0 || w.unit_order[slot] != NO_ORDER || w.standstill.stands[slot] != 0 || w.economy.points.is_probing(slot) ||
        routes.routed[slot] || routes.queued[slot] || routes.requested[slot] >= 0)
        Reach::stop(w, slot);
}

// True means that he stands at a place of his own and can work there; false leaves his claim and
// his way untouched.
bool EconomyReach::adopt(World &w, int32_t slot) const {
    Economy &e = w.economy;
    if (!job_valid(w, slot) || !w.passable(w.position(slot), w.owner[slot])) return false;
    if (reserved(w, slot)) {
        // He has arrived, so the spot that he was to avoid is forgotten and may be offered to him
        // again.
        e.spots.avoid[slot] = -1;
        stop_if_needed(w, slot);
        return true;
    }
    // Who is on his way to a spot of his own goes on to it.
    if (w.goal[slot] >= 0 && e.spots.of(slot, WorkSpots::WORK) >= 0) return false;
    const SourceKind kind = e.source_kind[slot];
    const int32_t id = e.source[slot];
    const double on_spot = WorkSpots::ON_SPOT_M + Reach::EPS;
    // A quick no before the costly list: a spot lies at most the reach from the source and he at
    // most `on_spot` from it, so beyond the sum of both none can fit.
    if (double(w.position(slot).distance_to(e.position(w, kind, id))) > reach_of(w, kind, id) + on_spot) return false;
    for (const Option &option : options(w, slot, kind, id, true)) {
        // Goes on instead of ending the search, for the preserved spot comes first even when it
        // isn't the nearest.
        if (double(option.position.distance_to(w.position(slot))) > on_spot) continue;
        e.work_cell[slot] = option.cell;
        e.work_position[slot] = option.position;
        e.spots.claim(slot, WorkSpots::key_at(option.position), WorkSpots::WORK);
        stop_if_needed(w, slot);
        return true;
    }
    return false;
}

// Looks only within the piece of forest that carries the origin's label, and gives the nearest
// cell that has room, an open neighbour and a spot for him; -1 if there is none.
int32_t EconomyReach::forest_source(const World &w, int32_t slot, int32_t origin) const {
    if (origin < 0 || origin >= w.cell_count()) return -1;
    const ForestEdge &forest = w.api.forest_edge;
    const int32_t label = forest.label(w, origin);
    if (label < 0) return -1;
    near_cells->clear();
    cells_near(w.width, origin, FOREST_SEARCH_M, [&](int32_t cell, int32_t distance_squared) {
        if (forest.label(w, cell) == label) near_cells->push_back({distance_squared, cell});
    });
    // By squared distance, then by cell number, so that equal distances have a fixed order.
    std::sort(near_cells->begin(), near_cells->end());
    const Economy &e = w.economy;
    for (const std::pair<int32_t, int32_t> &near : *near_cells) {
        const int32_t cell = near.second;
        // The tests run from cheap to dear: the spots are searched only for a cell that passed the
        // others.
        if (e.has_room(w, SourceKind::FOREST, cell) && forest.open_neighbour(w, w.owner[slot], cell) &&
            !options(w, slot, SourceKind::FOREST, cell).empty())
            return cell;
    }
    return -1;
}

// Makes sure that the slot has a list and empties it, so that goals skipped earlier don't count
// any more.
void EconomyReach::unit(int32_t slot) {
    if (size_t(slot) >= skipped.size()) skipped.resize(size_t(slot) + 1);
    skipped[slot].clear();
}

// Notes the present goal as skipped, once, when its path is ready and the standstill calls for
// another door. False means that nothing was noted.
bool EconomyReach::stalled(const World &w, int32_t slot) {
    if (!w.single_paths.ready(w, slot, w.goal[slot]) || !w.standstill.tries(w, slot, Standstill::OTHER_DOOR)) return false;
    std::vector<int32_t> &cells = skipped[slot];
    if (!contains(cells, w.goal[slot])) cells.push_back(w.goal[slot]);
    return true;
}

std::string EconomyReach::fault(const World &w) const {
    // Every unit slot needs its list, even an empty one, since stalled indexes them unchecked.
    if (skipped.size() != w.alive.size()) return "carriers and units differ in number";
    return "";
}
