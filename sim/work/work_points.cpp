/*
 * Keeps the surroundings of each building and, for each unit, a short list of work points to try
 * in order. add_footprint fills the building side, and until then the queries about a building
 * come back empty. choose stores a unit's list and hands over to poll, which moves a cursor past
 * points that are closed or can't be reached. cancel is what grows the per-unit arrays, so a slot
 * must have gone through it before choose writes there.
 */
#include "sim/work/work_points.h"

#include <algorithm>
#include <cmath>

#include "engine/core/contains.h"
#include "engine/core/distinct.h"
#include "sim/world.h"

void WorkPoints::add_footprint(World &w, int32_t building, std::span<const int32_t> cells) {
    // A dead or unknown building, or one without cells, loses what was stored for it. An index out
    // of range is harmless, as remove_footprint checks it again.
    if (building < 0 || building >= w.building_state.count() || !w.building_state.alive[building] || cells.empty())
        return remove_footprint(building);
    if (building >= int32_t(footprints->size())) footprints->resize(size_t(building) + 1);
    Footprint &made = (*footprints)[building];
    // A footprint is made once. Other cells for the same building take effect only after
    // remove_footprint.
    if (!made.ring.empty()) return;

    const float map = float(w.map_size), side = float(CELL_SIZE);
    // The box starts inside out, so the first cell sets all four sides.
    made.box = {{map, map}, {0.0f, 0.0f}};
    for (const int32_t cell : cells) {
        const Vec2 low{float(cell % w.width) * side, float(cell / w.width) * side};
        made.box.low = {std::min(made.box.low.x, low.x), std::min(made.box.low.z, low.z)};
        made.box.high = {std::max(made.box.high.x, low.x + side), std::max(made.box.high.z, low.z + side)};
        for (const int32_t neighbour : {cell - w.width, cell - 1, cell + 1, cell + w.width}) {
            if (neighbour < 0 || neighbour >= w.cell_count()) continue;
            // The last cell of a row and the first of the next are also one index apart. On a map
            // 100 cells wide, 199 and 200 aren't neighbours, and the row test drops them.
            if (std::abs(neighbour - cell) == 1 && neighbour / w.width != cell / w.width) continue;
            if (!contains(cells, neighbour)) made.perimeter.push_back(neighbour);
        }
    }
    // A cell in an inner corner touches two cells of the building and was added twice.
    make_distinct(made.perimeter);
    // The ring also serves as the mark that a footprint is known, here and in knows.
    WorkSpots::ring(made.box, made.ring);
}

void WorkPoints::remove_footprint(int32_t building) {
    if (building >= 0 && building < int32_t(footprints->size())) (*footprints)[building] = {};
}

// A footprint can outlast its building, so the building must be alive as well.
bool WorkPoints::knows(const World &w, int32_t building) const {
    return building >= 0 && building < int32_t(footprints->size()) && w.building_state.alive[building] &&
           !(*footprints)[building].ring.empty();
}

const CellRect *WorkPoints::box(const World &w, int32_t building) const {
    return knows(w, building) ? &(*footprints)[building].box : nullptr;
}

std::span<const int32_t> WorkPoints::ring(const World &w, int32_t building) const {
    if (!knows(w, building)) return {};
    return (*footprints)[building].ring;
}

std::span<const int32_t> WorkPoints::beside(const World &w, int32_t building) const {
    if (!knows(w, building)) return {};
    return (*footprints)[building].perimeter;
}

std::span<const int32_t> WorkPoints::perimeter(const World &w, int32_t slot, int32_t building) const {
    if (!knows(w, building)) return {};
    const std::vector<int32_t> &all = (*footprints)[building].perimeter;
    w.count(Work::POINT_PERIMETER_CELLS, int64_t(all.size()));
    nearest->clear();
    for (const int32_t cell : all)
        if (w.topology.is_open(w, cell, w.owner[slot])) nearest->push_back(cell);
    const Vec2 from = w.position(slot);
    // Equal distances are settled by cell number. Without that their order would be left to the
    // sort, which isn't stable.
    std::sort(nearest->begin(), nearest->end(), [&](int32_t a, int32_t b) {
        const float near = from.distance_squared_to(w.centre(a)), far = from.distance_squared_to(w.centre(b));
        return near != far ? near < far : a < b;
    });
    return *nearest;
}

void WorkPoints::cancel(int32_t slot) {
    // Each unit has three entries in a row: slot 4 owns 12, 13 and 14. Growing leaves the entries
    // of other units as they are.
    if (slot >= int32_t(count.size())) {
        const size_t units = size_t(slot) + 1;
        cells.resize(units * 3, -1);
        positions.resize(units * 3);
        destinations.resize(units * 3, -1);
        count.resize(units, 0);
        cursor.resize(units, 0);
        probing.resize(units, 0);
    }
    probing[slot] = 0;
    // With a count of zero has_choice and had_choices both say no, so the old points and cursor
    // may stay behind.
    count[slot] = 0;
}

int32_t WorkPoints::choose(World &w, int32_t slot, const WorkPointChoice &options) {
    w.count(Work::POINT_CHOICES);
    count[slot] = uint8_t(options.count);
    cursor[slot] = 0;
    probing[slot] = 1;
    for (int32_t i = 0; i < options.count; ++i) {
        const WorkPoint &point = options.at[size_t(i)];
        cells[slot * 3 + i] = point.cell;
        positions[slot * 3 + i] = point.position;
        destinations[slot * 3 + i] = point.building;
    }
    // No rerouting on this first look: the caller gets the cell and the unit's route isn't touched
    // here.
    return poll(w, slot, false);
}

// Returns the cell of the first point that still holds. The cursor only moves forward, so a point
// once passed over isn't tried again until the next choose.
int32_t WorkPoints::poll(World &w, int32_t slot, bool reroute) {
    if (!probing[slot]) return NOT_PROBING;
    for (; cursor[slot] < count[slot]; ++cursor[slot]) {
        const size_t at = selected(slot);
        const int32_t cell = cells[at], building = destinations[at];
        if (!w.topology.is_open(w, cell, w.owner[slot])) continue;
        // The drop-off may have been lost or changed hands since the choice, so it is checked at
        // each poll.
        if (building >= 0 && !(w.building_state.working(building) && w.building_state.owner[building] == w.owner[slot]))
            continue;
        // A negative answer rules the point out, and the next is tried in the same call. With any
        // other answer the unit keeps this point.
        if (w.single_paths.probe(w, slot, cell) < 0) continue;
        // A unit already bound for this cell keeps its route; otherwise each poll would start it
        // afresh.
        if (reroute && w.goal[slot] != cell) {
            w.route_unit(slot, cell, positions[at]);
            w.standstill.stands[slot] = 0;
        }
        return cell;
    }
    // NONE_LEFT is reported once. Later polls return NOT_PROBING until a new choice is made.
    probing[slot] = 0;
    return NONE_LEFT;
}

std::string WorkPoints::fault(const World &w) const {
    const size_t units = count.size();
    if (units != w.alive.size() || cursor.size() != units || probing.size() != units || cells.size() != units * 3 ||
        positions.size() != units * 3 || destinations.size() != units * 3)
        return "work points for " + std::to_string(units) + " units of " + std::to_string(w.alive.size());
    // The cursor may stand at the count once the choices have run out, but then the unit must no
    // longer be probing.
    for (size_t i = 0; i < units; ++i)
        if (count[i] > 3 || cursor[i] > 3 || (probing[i] && cursor[i] >= count[i])) return "a unit probes a work point that it hasn't got";
    for (const int32_t cell : cells)
        if (cell < -1 || cell >= w.cell_count()) return "a work point off the map";
    for (const Vec2 at : positions)
        if (!w.on_map(at)) return "a work point off the map";
    for (const int32_t building : destinations)
        if (building < -1 || building >= w.building_state.count()) return "a work point at no building";
    if (int32_t(footprints->size()) > w.building_state.count()) return "footprints of buildings that aren't there";
    for (const Footprint &footprint : *footprints)
        for (const int32_t cell : footprint.perimeter)
            if (cell < 0 || cell >= w.cell_count()) return "a footprint off the map";
    return "";
}
