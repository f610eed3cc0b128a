/*
 * Keeps the reasons that close a cell in separate columns (terrain, slope, buildings, sites) and
 * merges them into the world's blocked flags and, once it is built, the land mask. Every edit
 * takes the same path: it changes its own column, has refresh merge the touched cells, then calls
 * changed, which raises the revision and tells the single paths. Queries read a mask for one
 * domain, built when first asked for, and the rectangle test reads running counts made from such a
 * mask. The columns are indexed unchecked, so setup has to size them first.
 */
#include "sim/ways/topology.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "sim/world.h"

namespace {

bool closes(uint8_t terrain) { return terrain == FOREST_GROUND || terrain == CLOSED_GROUND; }

}  // namespace

// The resized columns keep the values that they already hold, while slopes and gates start anew.
// Empty masks and rows at 0 make the next query build them again.
void Topology::setup(int32_t count) {
    const size_t cells = size_t(count);
    terrain_blocked.edit().resize(cells, 0);
    occupancy.edit().resize(cells, 0);
    slope_blocked.edit().assign(cells, 0);
    gate_owner.edit().assign(cells, -1);
    land_mask->clear();
    water_mask->clear();
    air_mask->clear();
    land_counts->rows = water_counts->rows = 0;
}

void Topology::sync_terrain(World &w) {
    const int32_t count = w.cell_count();
    std::vector<uint8_t> &steep = slope_blocked.edit();
    steep.assign(size_t(count), 0);
    if (w.has_map())
        for (int32_t c = 0; c < count; ++c) steep[size_t(c)] = !w.generated_map->slope_walk_ok(c);
    std::vector<int32_t> all(static_cast<size_t>(count));
    for (int32_t c = 0; c < count; ++c) all[size_t(c)] = c;
    refresh(w, all);
    // Water comes from the map alone and refresh doesn't touch it, so a new map has to drop mask
    // and counts here.
    water_mask->clear();
    water_counts->rows = 0;
}

void Topology::refresh(World &w, std::span<const int32_t> cells) {
    // The writable column is asked for only when a flag really differs: a building put up or
    // pulled down changes no terrain.
    const auto stale = [&](int32_t c) { return terrain_blocked[size_t(c)] != uint8_t(closes(w.terrain[size_t(c)])); };
    if (std::any_of(cells.begin(), cells.end(), stale)) {
        std::vector<uint8_t> &flags = terrain_blocked.edit();
        for (const int32_t c : cells) flags[size_t(c)] = closes(w.terrain[size_t(c)]);
    }
    std::vector<uint8_t> &blocked = w.blocked.edit();
    for (const int32_t c : cells) {
        const size_t i = size_t(c);
        // Merged afresh from every reason, never just switched off: a cleared forest cell on a
        // steep slope stays blocked.
        blocked[i] = terrain_blocked[i] || slope_blocked[i] || occupancy[i] > 0 ||
                     (!site_blocked.empty() && site_blocked[i]);
    }
    // A mask that isn't built yet needs no care: mask_of will read the flags as they are by then.
    if (land_mask->empty()) return;
    for (const int32_t c : cells) {
        (*land_mask)[size_t(c)] = land_code(w, c);
        // A count covers all rows above it, so a change spoils its own row and those below. At
        // width 100, cell 250 lies in row 2: rows 0 and 1 stay counted.
        land_counts->rows = std::min(land_counts->rows, c / w.width);
    }
}

// Terrain and slope close a cell even to the owner of a gate on it. Otherwise the gate's seat is
// the code; where there is no gate that is -1, the same number as CLOSED.
int32_t Topology::land_code(const World &w, int32_t cell) const {
    const size_t i = size_t(cell);
    if (!w.blocked[i]) return OPEN;
    return terrain_blocked[i] || slope_blocked[i] ? CLOSED : gate_owner[i];
}

bool Topology::occupied(const World &w, std::span<const int32_t> cells, int32_t friends) const {
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        // With friends at -1 nobody is passed over. Planes never count as standing in a cell.
        if (!w.alive[size_t(i)] || (friends >= 0 && w.owner[size_t(i)] == friends)) continue;
        if (contains(cells, w.cell_at(w.movement.foothold(w, i))) && !w.sky.is_plane(w, i)) return true;
    }
    return false;
}

// Flow fields hold the column too, so a write copies it whole. Most buildings are no gates and change nothing in it.
void Topology::own_gate(std::span<const int32_t> cells, int32_t player) {
    if (std::all_of(cells.begin(), cells.end(), [&](int32_t c) { return gate_owner[size_t(c)] == player; })) return;
    std::vector<int32_t> &owners = gate_owner.edit();
    for (const int32_t c : cells) owners[size_t(c)] = player;
}

// Callers refresh first, so the flags are already new when the paths hear of the change.
void Topology::changed(World &w, std::span<const int32_t> cells) {
    ++revision;
    w.single_paths.changed(cells);
}

// All checks come before the first write, so a refusal leaves nothing half done. Neither terrain
// nor slope is asked about here, only the seat, the id, the map's bounds, other footprints and
// units.
bool Topology::add(World &w, int32_t id, std::span<const int32_t> cells, int32_t player) {
    if (player < -1 || player >= w.player_count || footprints.contains(id) || cells.empty()) return false;
    for (const int32_t c : cells)
        if (c < 0 || c >= w.cell_count() || occupancy[size_t(c)] > 0) return false;
    if (occupied(w, cells, -1)) return false;

    footprints[id] = {{cells.begin(), cells.end()}, player};
    std::vector<int32_t> &covers = occupancy.edit();
    for (const int32_t c : cells) ++covers[size_t(c)];
    own_gate(cells, player);
    refresh(w, cells);
    changed(w, cells);
    w.economy.points.add_footprint(w, id, cells);
    w.fog.building_changed(id);
    return true;
}

void Topology::remove(World &w, int32_t id) {
    const Footprint *footprint = footprints.find(id);
    if (!footprint) return;
    w.fog.building_changed(id);
    w.economy.points.remove_footprint(id);
    // A copy, for the footprint is erased before changed needs the cells.
    const std::vector<int32_t> cells = footprint->cells;
    std::vector<int32_t> &covers = occupancy.edit();
    for (const int32_t c : cells) --covers[size_t(c)];
    own_gate(cells, -1);
    refresh(w, cells);
    footprints.erase(id);
    changed(w, cells);
}

bool Topology::gate(World &w, int32_t id, int32_t player) {
    Footprint *footprint = footprints.find(id);
    if (player < -1 || player >= w.player_count || !footprint) return false;
    // The new owner's units may stand in the gate, since it stays open to them. With player -1 any
    // unit prevents the change, for it would be shut in.
    if (occupied(w, footprint->cells, player)) return false;
    w.fog.building_changed(id);
    footprint->player = player;
    own_gate(footprint->cells, player);
    refresh(w, footprint->cells);
    changed(w, footprint->cells);
    return true;
}

void Topology::block_site(World &w, int32_t cell, bool on) {
    if (cell < 0 || cell >= w.cell_count()) return;
    if (site_blocked.size() < size_t(w.cell_count())) site_blocked.edit().resize(size_t(w.cell_count()), 0);
    // A call that changes nothing ends here, so the revision doesn't grow for it.
    if ((site_blocked[size_t(cell)] != 0) == on) return;
    site_blocked.edit()[size_t(cell)] = on;
    refresh(w, cell);
    changed(w, std::span(&cell, 1));
}

bool Topology::clear_forest(World &w, int32_t cell) {
    if (cell < 0 || cell >= w.cell_count() || w.terrain[size_t(cell)] != FOREST_GROUND) return false;
    // The terrain has to change before refresh, which derives the flags from it. The generated map
    // gets the same change, so that the two agree.
    w.terrain.edit()[size_t(cell)] = OPEN_GROUND;
    if (w.has_map()) w.generated_map->terrain[size_t(cell)] = MapData::GRASS;
    if (size_t(cell) < w.match_state.forest_wood.size()) w.match_state.forest_wood.set(size_t(cell), 0.0f);
    w.fog.wood_changed(cell);
    refresh(w, cell);
    changed(w, std::span(&cell, 1));
    Event event;
    event.kind = EventKind::FOREST_CELLS_CLEARED;
    event.cells = {cell};
    w.raise(std::move(event));
    return true;
}

// Answers for the domain that is switched on. A cell beyond the map counts as closed.
bool Topology::is_open(const World &w, int32_t cell, int32_t player) const {
    if (cell < 0 || cell >= w.cell_count()) return false;
    return lets_in(movement_mask(w)[cell], player);
}

// Spreads from the start cell to its four neighbours; `found` is both the queue and the list of
// cells already seen. The start itself isn't tested. With the usual limit, 64 cells are still a
// nook and the 65th gives an empty answer, which also keeps the linear searches short.
std::vector<int32_t> Topology::nook(const World &w, int32_t cell, int32_t player, std::span<const int32_t> closed, size_t most) const {
    std::vector<int32_t> found{cell};
    for (size_t i = 0; i < found.size(); ++i) {
        const int32_t at = found[i], x = at % w.width;
        // Left and right are checked by column, else the step would wrap into the next row. Above
        // and below may leave the map, where is_open says no.
        for (const int32_t beside : {x > 0 ? at - 1 : -1, x + 1 < w.width ? at + 1 : -1, at - w.width, at + w.width})
            if (is_open(w, beside, player) && !contains(closed, beside) && !contains(found, beside)) found.push_back(beside);
        if (found.size() > most) return {};
    }
    return found;
}

bool Topology::sails(const World &w, int32_t cell) const {
    return cell >= 0 && cell < w.cell_count() && mask_of(w, WATER)[cell] == OPEN;
}

const int32_t *Topology::mask_of(const World &w, Domain domain) const {
    std::vector<int32_t> &mask = domain == LAND ? *land_mask : domain == WATER ? *water_mask : *air_mask;
    const size_t count = size_t(w.cell_count());
    // The size tells whether the mask is built: one that was cleared, or made for another cell
    // count, is filled again.
    if (mask.size() == count) return mask.data();
    mask.assign(count, domain == AIR ? OPEN : CLOSED);
    if (domain == LAND)
        for (size_t c = 0; c < count; ++c) mask[c] = land_code(w, int32_t(c));
    // Without a map all water stays closed.
    if (domain == WATER && w.has_map())
        for (size_t c = 0; c < count; ++c) mask[c] = w.generated_map->sails(int32_t(c)) ? OPEN : CLOSED;
    return mask.data();
}

bool Topology::clear_between(const World &w, Domain in, int32_t a, int32_t b) const {
    if (in == AIR) return true;
    ClosedCounts &known = in == LAND ? *land_counts : *water_counts;
    const int32_t width = w.width, side = width + 1;
    // Only rows from the first spoiled one on are counted again. The map is taken for square, with
    // as many rows as columns.
    if (known.rows < width) {
        const int32_t *mask = mask_of(w, in);
        if (known.rows == 0) known.counts.assign(size_t(side) * size_t(side), 0);
        for (int32_t z = known.rows; z < width; ++z) {
            // The extra first row and column stay 0, so rectangles at the edge need no special
            // case. At width 4 a line has 5 entries, and row 0 fills entries 6 to 9.
            const int32_t *above = &known.counts[size_t(z * side) + 1];
            int32_t *here = &known.counts[size_t((z + 1) * side) + 1], closed = 0;
            for (int32_t x = 0; x < width; ++x) {
                closed += mask[z * width + x] != OPEN;
                here[x] = above[x] + closed;
            }
        }
        known.rows = width;
    }
    const int32_t ax = a % width, az = a / width, bx = b % width, bz = b / width;
    const int32_t *top = &known.counts[size_t(std::min(az, bz) * side)];
    const int32_t *bottom = &known.counts[size_t((std::max(az, bz) + 1) * side)];
    const int32_t left = std::min(ax, bx), right = std::max(ax, bx) + 1;
    // Everything down to the lower right corner, less what lies left and above, plus the part
    // taken off twice. For cells (1,1) and (2,3) left is 1, right 3, and the lines are 1 and 4.
    return bottom[right] - bottom[left] - top[right] + top[left] == 0;
}

// Names the first rule that is broken; an empty text means that all of them hold.
std::string Topology::fault(const World &w) const {
    const size_t count = size_t(w.cell_count());
    if (terrain_blocked.size() != count || slope_blocked.size() != count || occupancy.size() != count ||
        gate_owner.size() != count || (!site_blocked.empty() && site_blocked.size() != count))
        return "its columns don't fit the map";
    if (std::any_of(gate_owner.begin(), gate_owner.end(), [&](int32_t p) { return p < -1 || p >= w.player_count; }))
        return "a gate belongs to no seat";
    for (const auto &entry : footprints) {
        if (entry.value.player < -1 || entry.value.player >= w.player_count) return "a gate belongs to no seat";
        for (const int32_t c : entry.value.cells)
            if (c < 0 || size_t(c) >= count) return "a footprint reaches beyond the map";
    }
    // Between the work on two units the domain has to be back at land.
    if (revision < 0 || domain != LAND) return "its revision or domain can't be";
    return "";
}
