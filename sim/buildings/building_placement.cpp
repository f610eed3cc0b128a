/*
 * Decides where a building may stand, lays its foundation and later makes the ground solid. query
 * gives a verdict for each cell and one reason for the whole, and place asks it again before it
 * takes the price and adds the building. The foundation stays open ground until start_work closes
 * it, which may take several calls while people walk off. Both send people away through clear,
 * which finds a spot for each with free_position and moves nobody unless all have one. occupant
 * keeps a lazily updated map from cells to buildings that the other checks rely on.
 */
#include "sim/buildings/building_placement.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <tuple>

#include "engine/core/contains.h"
#include "sim/buildings/building_population.h"
#include "sim/buildings/footprint.h"
#include "sim/orders/order_work.h"
#include "sim/world.h"

namespace {

// The largest pocket, in cells, out of which a new wall sends its own side's people before it
// closes. A bigger one counts as a yard and they stay inside.
constexpr size_t WALLED_NOOK_CELLS = 8;
constexpr int32_t NEAR_RINGS = 10;  // of cells: so far a unit that leaves a footprint looks for a place from which it can get out

// The cells of a rectangle that hold a resource with something left.
std::vector<int32_t> sites_in(const World &w, int32_t corner, GridPoint size) {
    const MatchState &m = w.match_state;
    // The far edges are left out in the test below, so a site exactly on the border belongs to one
    // rectangle alone and not to both neighbours.
    const Vec2 low = w.centre(corner) - Vec2{1.0f, 1.0f}, high = low + Vec2{float(size.x), float(size.z)} * CELL_SIZE;
    std::vector<int32_t> cells;
    for (size_t i = 0; i < m.site_position.size(); ++i) {
        const Vec2 at = m.site_position[i];
        if (at.x >= low.x && at.x < high.x && at.z >= low.z && at.z < high.z && m.site_amount[i] > 0.0f)
            cells.push_back(w.cell_at(at));
    }
    return cells;
}

}  // namespace

// Reads the remembered building of a cell after entering those added since the last call. Deaths
// are not entered; they are noticed when the cell is read, so nobody has to report them.
int32_t BuildingPlacement::occupant(const World &w, int32_t cell) const {
    if (cell < 0 || cell >= w.cell_count()) return -1;
    const Buildings &b = w.building_state;
    Occupants &known = *occupants;
    if (known.at.size() != size_t(w.cell_count())) {
        known.at.assign(size_t(w.cell_count()), -1);
        known.buildings = 0;
    }
    for (; known.buildings < b.count(); ++known.buildings) {
        if (!b.alive[known.buildings]) continue;
        for (const int32_t covered : b.cells(known.buildings)) {
            int32_t &there = known.at[covered];
            // A living building keeps its cell against a later one, and the flag notes that the
            // later one is hidden. A dead one is simply written over.
            if (there >= 0 && b.alive[there]) known.overlap = true;
            else there = known.buildings;
        }
    }
    const int32_t found = known.at[cell];
    if (found < 0 || b.alive[found]) return found;
    // Only needed after an overlap: with 3 and 7 on one cell the map holds 3, and when 3 dies the
    // search from 4 on finds 7. Without an overlap a dead entry means a free cell.
    for (int32_t i = found + 1; known.overlap && i < b.count(); ++i)
        if (b.alive[i] && contains(b.cells(i), cell)) return i;
    return -1;
}

std::vector<int32_t> BuildingPlacement::gate_walls(const World &w, int32_t player, std::span<const int32_t> footprint) const {
    const Buildings &b = w.building_state;
    const int32_t wall = w.content().buildings().index_of("wall");
    std::vector<int32_t> walls;
    for (const int32_t cell : footprint) {
        const int32_t there = occupant(w, cell);
        // One cell that doesn't fit empties the whole answer, so callers can tell a full match by
        // its size. A wall longer than one cell doesn't count, as its other cells would be lost
        // with it.
        if (there < 0 || b.owner[there] != player || b.type[there] != wall || b.footprint_count[there] != 1) return {};
        walls.push_back(there);
    }
    return walls;
}

std::string_view BuildingPlacement::cell_reason(const World &w, int32_t player, int32_t cell, std::span<const int32_t> ignore,
                                                bool shore) const {
    if (cell < 0 || cell >= w.cell_count()) return "cannot_build_here";
    // Asked before the ground and the buildings, so that an unexplored cell doesn't give away what
    // lies there.
    if (w.fog_enabled && !w.fog.explored(player, w.centre(cell))) return "not_explored";
    if (w.has_map()) {
        const MapData &map = *w.generated_map;
        if (shore ? !map.shore_buildable(cell) : !map.buildable(cell)) return "cannot_build_here";
    } else if (w.terrain[cell] != OPEN_GROUND) {
        return "cannot_build_here";
    }
    const int32_t there = occupant(w, cell);
    // The ignored buildings are the walls that a gate is about to replace; they must not refuse
    // the gate that takes their place.
    return there >= 0 && !contains(ignore, there) ? "cannot_build_here" : "";
}

PlacementVerdict BuildingPlacement::query(const World &w, int32_t player, std::string_view id, int32_t cell,
                                          bool by_granary) const {
    PlacementVerdict verdict;
    const Content::Table &kinds = w.content().buildings();
    const int32_t kind = kinds.index_of(id);
    if (player < 0 || player >= w.player_count) verdict.reason = "invalid_player";
    else if (kind < 0) verdict.reason = "unknown_data_id";
    if (!verdict.ok()) return verdict;

    const Value &row = kinds.row(kind);
    GridPoint size = cells_of(row);
    verdict.cells = footprint_at(cell, size, w.width);
    std::vector<int32_t> replaced;
    // A gate stands only on three walls of its own side. The footprint from its data is tried
    // first, then one cell wide and three deep: at cell 205 on a map 100 wide, that is 205, 305
    // and 405. If neither fits, the first footprint stays, so that the verdicts still have cells
    // to speak of.
    if (id == "gate") {
        replaced = gate_walls(w, player, verdict.cells);
        if (replaced.size() != 3) {
            const std::vector<int32_t> turned = footprint_at(cell, {1, 3}, w.width);
            replaced = gate_walls(w, player, turned);
            if (replaced.size() == 3) {
                size = {1, 3};
                verdict.cells = turned;
            }
        }
    }

    const bool plot = id == "farm_plot";
    // A refusal here doesn't end the query: the cells below still get their own verdicts, while
    // the reason already set is kept for the whole.
    if (plot ? !by_granary : !row["direct_build"].boolean(true)) verdict.reason = "cannot_build_here";
    else if (!plot) verdict.reason = w.api.building_buildable(w, player, id);

    const bool shore = row["placement"].text() == "shore", on_map = cell >= 0 && cell < w.cell_count();
    const int32_t x = cell % w.width, z = cell / w.width;
    const std::vector<int32_t> sites = on_map ? sites_in(w, cell, size) : std::vector<int32_t>();
    verdict.verdicts.reserve(verdict.cells.size());
    for (int32_t j = 0; j < int32_t(verdict.cells.size()); ++j) {
        // Beyond the right edge lies the next row: no cell of this footprint.
        const bool inside = on_map && x + j % size.x < w.width && z + j / size.x < w.width;
        std::string_view refused =
            inside ? cell_reason(w, player, verdict.cells[size_t(j)], replaced, shore) : "cannot_build_here";
        if (refused.empty() && contains(sites, verdict.cells[size_t(j)])) refused = "cannot_build_here";
        verdict.verdicts.push_back({refused});
        if (verdict.ok()) verdict.reason = refused;
    }
    if (verdict.ok() && shore && int32_t(shore_cells(w, verdict.cells).size()) < SHORE_CELLS) verdict.reason = "need_shore";
    // The price comes last, so a player who is short of goods still learns first that the place
    // itself is wrong.
    if (verdict.ok())
        verdict.reason = BuildingPopulation::affordable(w, player, BuildingPopulation::price(w, "buildings", kind));
    return verdict;
}

// Asks only what doesn't depend on a cell, in the same order as query, so a building refused here
// would be refused by query on every cell. An empty answer promises no place for it.
std::string_view BuildingPlacement::refusal_anywhere(const World &w, int32_t player, std::string_view id) const {
    if (player < 0 || player >= w.player_count) return "invalid_player";
    const int32_t kind = w.content().buildings().index_of(id);
    if (kind < 0) return "unknown_data_id";
    if (id == "farm_plot" || !w.content().buildings().row(kind)["direct_build"].boolean(true)) return "cannot_build_here";
    const std::string_view refused = w.api.building_buildable(w, player, id);
    if (!refused.empty()) return refused;
    return BuildingPopulation::affordable(w, player, BuildingPopulation::price(w, "buildings", kind));
}

// Judges each cell as a single wall and adds up the price along the line, so the goods go to the
// cells in the order given. At 5 stone each and 12 in stock, two free cells pass with a sum of 10,
// and the third fails since it would need 15. A refused cell adds nothing to the sum and doesn't
// stop those after it; the line as a whole is refused only when no cell passes.
PlacementVerdict BuildingPlacement::wall_query(const World &w, int32_t player, std::span<const int32_t> line) const {
    PlacementVerdict all;
    const Price unit = BuildingPopulation::price(w, "buildings", w.content().buildings().index_of("wall"));
    std::string_view refused = "cannot_build_here";
    bool any = false;
    all.cells.assign(line.begin(), line.end());
    for (const int32_t cell : line) {
        std::string_view reason = query(w, player, "wall", cell).reason;
        if (reason.empty()) {
            Price sum = all.cost;
            for (size_t r = 0; r < sum.size(); ++r) sum[r] += unit[r];
            reason = BuildingPopulation::affordable(w, player, sum);
            if (reason.empty()) all.cost = sum;
        }
        any = any || reason.empty();
        if (!reason.empty()) refused = reason;  // the last one speaks for a line that can't be built at all
        all.verdicts.push_back({reason});
        all.costs.push_back(reason.empty() ? unit : Price{});
    }
    if (!any) all.reason = refused;
    return all;
}

int32_t BuildingPlacement::place(World &w, int32_t player, std::string_view id, int32_t cell, bool by_granary) {
    const PlacementVerdict verdict = query(w, player, id, cell, by_granary);
    // Must come before any change: from here on walls are taken down and goods are spent. Fields
    // send nobody away because they never become solid.
    if (!verdict.ok() || (id != "farm_plot" && !clear(w, player, verdict.cells, Leaving::FRIENDS))) return -1;

    Buildings &b = w.building_state;
    bool solid = false;
    if (id == "gate") {
        // The walls are looked up again because the verdict names only cells. They are retired
        // before the gate is added, so that occupant finds them dead and gives their cells to the
        // gate. One solid wall among the three is enough to close the gate at once.
        for (const int32_t wall : gate_walls(w, player, verdict.cells)) {
            solid = solid || b.solid[wall];
            w.structures.retire(w, wall, false);
        }
    }
    const int32_t kind = w.content().buildings().index_of(id);
    // Measured from the verdict's cells and not from the data, since a gate may have been turned.
    const GridPoint size = box_of(verdict.cells, w.width).size();
    // The cell is the corner of lowest x and z. For a size of 3 by 1 the shift is (2, 0) times
    // half a cell, which is one whole cell along x: the centre of the middle one.
    const Vec2 centre = w.centre(cell) + Vec2{float(size.x - 1), float(size.z - 1)} * (CELL_SIZE / 2);
    const double radius = std::min(size.x, size.z) * CELL_SIZE / 2;
    const double hit_points = w.content().buildings().number("hit_points", kind);
    const int32_t slot = b.add(player, kind, cell, centre, radius, hit_points, verdict.cells);
    b.progress[slot] = 0.0f;
    b.solid[slot] = 0;
    b.look[slot] = w.match_state.age[player];
    w.fog.building_changed(slot);

    const Price price = BuildingPopulation::price(w, "buildings", kind);
    // What was paid is kept with the foundation, in a run of RESOURCES values that begins at slot
    // * RESOURCES.
    std::copy(price.begin(), price.end(), b.foundation_paid.begin() + slot * RESOURCES);
    BuildingPopulation::transfer(w, player, price, -1);
    if (solid) start_work(w, slot);  // no gap in the wall while the gate is built
    w.structures.emit(w, EventKind::BUILDING_PLACED, slot);
    return slot;
}

// Can be called again until it answers true. The first call that succeeds in clearing closes the
// ground; later ones find the footprint in the topology and only wait for those still on it.
bool BuildingPlacement::start_work(World &w, int32_t building) {
    Buildings &b = w.building_state;
    if (building < 0 || building >= b.count() || !b.alive[building]) return false;
    if (b.solid[building] || (b.type[building] >= 0 && b.type[building] == w.economy.rules.farm_plot)) return true;

    const std::vector<int32_t> cells(b.cells(building).begin(), b.cells(building).end());
    const bool gate = b.type[building] >= 0 && b.type[building] == w.content().buildings().index_of("gate");
    // Walls enclose yards and the people in them on purpose, but no corner of a few cells. A gate lets its side out.
    const bool wall = b.type[building] == w.content().buildings().index_of("wall");
    const size_t nook = gate ? 0 : wall ? WALLED_NOOK_CELLS : Topology::NOOK_CELLS;
    // The ground is closed first, so that nobody else walks onto it; work begins when the last one has left.
    if (!w.topology.footprints.contains(building)) {
        // Places are sought while the footprint is still open. If somebody finds none, nothing has
        // changed and the next call starts afresh.
        if (!clear(w, b.owner[building], cells, Leaving::ALL, nook)) return false;
        if (!w.topology.add(w, building, cells, gate ? b.owner[building] : -1)) return false;
        OrderWork::send_beside(w, cells);
    }
    // Those told to leave are waited for only while they live, are still on their way out and
    // stand on these cells.
    for (const auto &way : w.movement.leaving)
        if (w.alive[way.key] && w.movement.leaves(w, way.key) && contains(cells, w.cell_at(w.position(way.key)))) return false;
    b.solid[building] = 1;
    // People whose place of work is now covered lose their task, or they would keep heading for a
    // cell they can't reach. Where the cell is still open to their side, as it can be under their
    // own gate, they keep it.
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || w.economy.source_kind[i] == SourceKind::NONE || !contains(cells, w.economy.work_cell[i])) continue;
        if (w.topology.is_open(w, w.economy.work_cell[i], w.owner[i])) continue;
        w.economy.release(w, i);
    }
    return true;
}

// The nooks that the footprint would close: a way leads out of them now.
static std::vector<int32_t> closes(const World &w, int32_t player, std::span<const int32_t> footprint, size_t most) {
    std::vector<int32_t> all;
    for (const int32_t cell : footprint)
        for (const int32_t beside : {cell - w.width, cell - 1, cell + 1, cell + w.width}) {
            if (contains(footprint, beside) || contains(all, beside) || !w.topology.is_open(w, beside, player)) continue;
            // Asked twice, with the footprint closed and without it. Only a pocket that is shut in
            // the first case and open in the second is the new building's doing; one that was shut
            // before is left alone.
            const std::vector<int32_t> nook = w.topology.nook(w, beside, player, footprint, most);
            if (!nook.empty() && w.topology.nook(w, beside, player, {}, most).empty()) all.insert(all.end(), nook.begin(), nook.end());
        }
    return all;
}

// Plans first and moves afterwards: units and spots are gathered side by side, and the orders are
// written only when everyone has a spot.
bool BuildingPlacement::clear(World &w, int32_t host, std::span<const int32_t> footprint, Leaving who, size_t nook) {
    std::vector<int32_t> units;
    std::vector<Vec2> spots;
    standing->clear();
    const std::vector<int32_t> nooks = nook > 0 ? closes(w, host, footprint, nook) : std::vector<int32_t>();
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || w.sky.is_plane(w, i) || (who == Leaving::FRIENDS && w.hostile(host, w.owner[i]))) continue;
        const int32_t cell = w.cell_at(w.movement.foothold(w, i));
        // On the footprint everybody who passed the test above must go; in a nook only the host's
        // own people.
        if (!contains(footprint, cell) && (w.owner[i] != host || !contains(nooks, cell))) continue;
        // The sorted list of who stands where is made for the first one who has to move, so an
        // empty footprint costs no sorting. It covers all living units, since any of them may
        // block a spot.
        if (standing->empty()) {
            for (int32_t other = 0; other < w.slot_count(); ++other)
                if (w.alive[other]) standing->push_back({w.cell_at(w.movement.foothold(w, other)), other});
            std::sort(standing->begin(), standing->end());
        }
        const DomainSwitch ground(w.topology, w.domain_of(i));
        // The spots already given out are passed along, so that two people aren't sent to the same
        // place.
        const Vec2 spot = free_position(w, i, host, footprint, spots, nook > 0 && w.owner[i] == host);
        if (!spot.is_finite()) return false;
        units.push_back(i);
        spots.push_back(spot);
    }
    for (size_t i = 0; i < units.size(); ++i) w.movement.leaving[units[i]] = {w.generation[units[i]], spots[i]};
    return true;
}

// Where no open way leads, it may pass between houses of its own side and of the host: not over water, nor through an
// enemy's wall.
bool BuildingPlacement::gets_through(const World &w, int32_t unit, int32_t host, Vec2 to) const {
    const Vec2 from = w.position(unit);
    // Four samples to a unit of length, plus one: a distance of 3 gives 13 parts, each shorter
    // than a quarter. The starting point isn't tested, as the unit already stands there.
    const int32_t parts = int32_t(from.distance_to(to) * 4.0f) + 1;
    for (int32_t i = 1; i <= parts; ++i) {
        const int32_t cell = w.cell_at(from + (to - from) * (float(i) / float(parts)));
        if (w.topology.is_open(w, cell, w.owner[unit])) continue;
        const int32_t house = occupant(w, cell);
        const int32_t owner = house < 0 ? -1 : w.building_state.owner[house];
        if (owner != host && owner != w.owner[unit]) return false;
    }
    return true;
}

// The nearest free cell centre, in square rings of cells round the unit, to which it walks straight and from which it gets
// away. When there is none near, the host's people squeeze out between the houses; others stay in their nook.
Vec2 BuildingPlacement::free_position(const World &w, int32_t unit, int32_t host, std::span<const int32_t> excluded,
                                      std::span<const Vec2> planned, bool squeezes) const {
    const Vec2 from = w.position(unit);
    const int32_t start = w.cell_at(from), player = w.owner[unit], width = w.width;
    const int32_t cx = start % width, cz = start / width;
    const auto near = [](Vec2 a, Vec2 b) { return double(a.distance_squared_to(b)) < CLEARANCE_M * CLEARANCE_M; };
    // Who is so near to a cell's centre stands in that cell.
    const auto clear = [&](int32_t cell) {
        const Vec2 centre = w.centre(cell);
        // Unit slots start at 0, so the pair of the cell and 0 finds the first entry of that cell
        // in the sorted list.
        for (auto at = std::lower_bound(standing->begin(), standing->end(), std::pair(cell, 0));
             at != standing->end() && at->first == cell; ++at)
            if (at->second != unit && near(w.movement.foothold(w, at->second), centre)) return false;
        return std::none_of(planned.begin(), planned.end(), [&](Vec2 spot) { return near(spot, centre); });
    };

    // In order of preference: a straight way, a way between houses, a place that is itself shut
    // in. The best of each is kept, and the last loop takes the first kind that has one, even if a
    // later kind is nearer.
    enum Way { STRAIGHT, SQUEEZED, CAUGHT, WAYS };
    struct Spot {
        float distance = std::numeric_limits<float>::infinity();
        int32_t cell = -1;
        bool operator<(const Spot &o) const { return std::tie(distance, cell) < std::tie(o.distance, o.cell); }
    };
    std::array<Spot, WAYS> best;
    for (int32_t r = 0; r < width; ++r) {
        // A poorer place is accepted once the near rings hold no straight way. With no place at
        // all, the search goes on over the whole map.
        if ((best[SQUEEZED].cell >= 0 || best[CAUGHT].cell >= 0) && r > NEAR_RINGS) break;
        // The unit may stand up to half a cell off its cell's centre, so a centre in ring 3 is at
        // least 2.5 cells away. When that exceeds the best straight spot, no later ring can beat
        // it.
        const double least = (r - 0.5) * CELL_SIZE;  // from here on no cell is nearer
        if (best[STRAIGHT].cell >= 0 && r > 0 && least * least > double(best[STRAIGHT].distance)) break;
        for (int32_t z = std::max(0, cz - r); z <= std::min(width - 1, cz + r); ++z) {
            const bool whole_row = r == 0 || std::abs(z - cz) == r;
            // Inner rows visit only their two ends: for r = 2 that is 5 + 2 + 2 + 2 + 5 = 16
            // cells, the ring without its inside. Ring 0 counts as a whole row, since a step of 2
            // * r would be 0 there and never end.
            for (int32_t x = cx - r; x <= cx + r; x += whole_row ? 1 : 2 * r) {
                if (x < 0 || x >= width) continue;
                const int32_t cell = z * width + x;
                const Spot spot{from.distance_squared_to(w.centre(cell)), cell};
                // The cheap tests stand before the tracing of ways below. Whatever is no nearer
                // than the best straight spot is dropped for every kind, as it couldn't be chosen
                // any more.
                if (contains(excluded, cell) || !w.topology.is_open(w, cell, player) || !(spot < best[STRAIGHT]) || !clear(cell)) continue;
                Way way = w.movement.line_open(w, from, w.centre(cell), player) ? STRAIGHT : squeezes ? SQUEEZED : CAUGHT;
                if (way != STRAIGHT && !gets_through(w, unit, host, w.centre(cell))) continue;
                // A place from which no way leads on once the footprint is closed falls to the
                // last kind. This is asked only of a spot that would win, since any other leaves
                // the best unchanged.
                if (way != CAUGHT && spot < best[way] && !w.topology.nook(w, cell, player, excluded).empty()) way = CAUGHT;
                best[way] = std::min(best[way], spot);
            }
        }
    }
    for (const Spot &spot : best)
        if (spot.cell >= 0) return w.centre(spot.cell);
    // Not a finite position, by which clear knows that this unit has no place to go.
    return NOWHERE;
}

// Looks at the ring of cells round the footprint, corners included and cut off at the map's edges:
// 16 cells round a footprint of 3 by 3. Only those that can be sailed on are kept.
std::vector<int32_t> BuildingPlacement::shore_cells(const World &w, std::span<const int32_t> footprint) const {
    std::vector<int32_t> found;
    if (footprint.empty()) return found;
    const CellBox box = box_of(footprint, w.width);
    for (int32_t z = std::max(0, box.low.z - 1); z <= std::min(w.width - 1, box.high.z + 1); ++z)
        for (int32_t x = std::max(0, box.low.x - 1); x <= std::min(w.width - 1, box.high.x + 1); ++x) {
            const int32_t cell = z * w.width + x;
            if (w.topology.sails(w, cell) && !contains(footprint, cell)) found.push_back(cell);
        }
    return found;
}

int32_t BuildingPlacement::facing_side(const World &w, std::span<const int32_t> footprint) const {
    if (!w.has_map() || footprint.empty()) return -1;
    const CellBox box = box_of(footprint, w.width);
    return w.generated_map->shore_side(box.low, box.size());
}

std::vector<int32_t> BuildingPlacement::facing_cells(const World &w, std::span<const int32_t> footprint) const {
    const int32_t side = facing_side(w, footprint);
    if (side < 0) return {};
    const CellBox box = box_of(footprint, w.width);
    std::vector<int32_t> cells = w.generated_map->shore_side_cells(box.low, box.size(), side);
    // The map names the cells of the side; those on which no ship can sail are dropped, so the
    // answer may be empty even when a side was found.
    std::erase_if(cells, [&](int32_t cell) { return !w.topology.sails(w, cell); });
    return cells;
}
