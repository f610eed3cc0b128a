#include "sim/sight/fog_state.h"

#include <algorithm>
#include <cmath>

#include "engine/core/check.h"
#include "engine/core/distinct.h"
#include "engine/core/numbers.h"
#include "sim/height_bonus.h"
#include "sim/world.h"

namespace {

const HeightBonus &sight_bonus() {
    static const HeightBonus BONUS("sight_from_height");
    return BONUS;
}

// Opens a bracket of the phase timer, when somebody measures.
class Bracket {
public:
    Bracket(FogProfile *profile, bool full) : profile(profile) {
        if (profile) profile->begin(full);
    }
    ~Bracket() {
        if (profile) profile->finish();
    }
    void phase(FogProfile::Phase next) {
        if (profile) profile->phase(next);
    }

private:
    FogProfile *profile;
};

void enter(FogProfile *profile, FogProfile::Phase phase) {
    if (profile) profile->phase(phase);
}

// Writes only what differs, so that a shared buffer is copied only when something changed.
template <class T> void write(Shared<T> &column, std::vector<T> *&open, size_t i, T value) {
    if (column[i] == value) return;
    if (!open) open = &column.edit();
    (*open)[i] = value;
}

}  // namespace

void FogState::update(World &w) {
    ASSERT(!w.active, "Fog publishes only completed World steps");
    Bracket bracket(phase_profile.value, false);
    bracket.phase(FogProfile::GATHERING);
    prepare(w);
    bracket.phase(FogProfile::SETUP_RESIDUAL);
    if (w.step_index != last_step) {
        const int32_t turns = std::min(w.player_count, PERIOD_STEPS);
        for (int32_t p = 0; p < w.player_count; ++p)
            if (p % turns == w.step_index % turns) refresh_side(w, p);
        last_step = w.step_index;
    }
    publish(w);
}

void FogState::refresh(World &w) {
    ASSERT(!w.active, "Fog publishes only completed World steps");
    Bracket bracket(phase_profile.value, true);
    bracket.phase(FogProfile::GATHERING);
    prepare(w);
    bracket.phase(FogProfile::SETUP_RESIDUAL);
    for (int32_t p = 0; p < w.player_count; ++p) refresh_side(w, p);
    last_step = w.step_index;
    publish(w);
}

void FogState::building_changed(int32_t building) {
    if (building >= 0) ++workings->building_changes;
}

void FogState::wood_changed(int32_t cell) {
    for (std::vector<int32_t> &cells : workings->cut) cells.push_back(cell);
}

int32_t FogState::tile_at(Vec2 point) const {
    const double x = std::floor(point.x / TILE_METRES), z = std::floor(point.z / TILE_METRES);
    return within(x, 0, sight_width) && within(z, 0, sight_width) ? int32_t(z) * sight_width + int32_t(x) : -1;
}

FogState::Sight FogState::state_at(int32_t player, Vec2 point) const {
    if (player < 0 || player >= int32_t(sight.size())) return UNEXPLORED;
    const double extent = ground_width * CELL_SIZE;
    if (!within(point.x, 0.0, extent) || !within(point.z, 0.0, extent)) return UNEXPLORED;
    return Sight(sight[player][tile_at(point)]);
}

double FogState::unit_sight_bonus(const World &w, double px, double pz) {
    if (!w.content_mode || !w.has_map()) return 0.0;
    static const int32_t DATUM = MapData::quantised(HeightBonus::rules("sight_from_height")["datum_metres"].number());
    return sight_bonus().of(MapData::quantised(w.generated_map->height[w.cell_at(px, pz)]) - DATUM);
}

void FogState::prepare(World &w) {
    const size_t seats = size_t(w.player_count);
    const MatchState &m = w.match_state;
    if (sight_width == 0) {
        sight_width = int32_t(std::ceil(w.map_size / TILE_METRES));
        ground_width = w.width;
        ASSERT(sight_width == m.sight_width, "the match state has other tiles");
        sight = m.sight;
        sight_revision = m.sight_revision;
        refreshed_step.assign(seats, -1);
        sites.assign(seats, std::vector<RememberedSite>(m.site_kind.size()));
        forest_wood.assign(seats, std::vector<float>(size_t(w.cell_count())));
        std::vector<int32_t> cells;
        for (int32_t cell = 0; cell < w.cell_count(); ++cell)
            if (m.forest_wood[cell] > 0.0f) cells.push_back(cell);
        forest_cells = Shared<int32_t>(std::move(cells));
    }
    ASSERT(sites[0].size() == m.site_kind.size(), "sites are static");
    Workings &work = *workings;
    if (!work.grids.empty()) return;

    // The first time, and after a load.
    double widest = 0.0;
    const auto radii = [&](const char *table, int32_t count, std::vector<float> &out) {
        for (int32_t kind = 0; kind < count; ++kind) {
            out.push_back(float(std::max(0.0, w.fog_sight_radius(table, kind))));
            widest = std::max(widest, double(out.back()));
        }
    };
    radii("units", w.combat_tables.kinds(), work.unit_radius);
    radii("buildings", w.content().buildings().count(), work.building_radius);
    widest += sight_bonus().most;
    work.padding = int32_t(std::ceil(widest / TILE_METRES + 0.5)) + 1;
    work.grids.resize(seats);
    for (size_t p = 0; p < seats; ++p) work.grids[p].setup(sight_width, work.padding, sight[p].data());
    work.sources.assign(seats, {-1});  // no list of buildings equals this, so the first look stamps them
    work.record_of.assign(seats, {});
    work.examined.assign(seats, 0);
    work.knows_wood.assign(seats, 0);
    work.cut.assign(seats, {});
    for (size_t r = 0; r < remembered.size(); ++r) {
        const RememberedBuilding &known = remembered[r];
        if (!known.known) continue;
        std::vector<int32_t> &records = work.record_of[known.player];
        if (records.size() <= size_t(known.slot)) records.resize(size_t(known.slot) + 1, -1);
        records[known.slot] = int32_t(r);
    }

    work.tile_start.assign(size_t(sight_width) * size_t(sight_width) + 1, 0);
    const auto tile_of = [&](int32_t cell) { return cell / w.width / 2 * sight_width + cell % w.width / 2; };
    for (const int32_t cell : forest_cells) ++work.tile_start[tile_of(cell) + 1];
    for (size_t t = 1; t < work.tile_start.size(); ++t) work.tile_start[t] += work.tile_start[t - 1];
    std::vector<int32_t> next(work.tile_start.begin(), work.tile_start.end() - 1);
    work.tile_cells.resize(forest_cells.size());
    for (const int32_t cell : forest_cells) work.tile_cells[next[tile_of(cell)]++] = cell;
}

void FogState::refresh_side(World &w, int32_t p) {
    FogProfile *profile = phase_profile.value;
    if (profile) profile->phase(FogProfile::SETUP_RESIDUAL), profile->player_refreshed();
    w.count(Work::FOG_PLAYERS_REFRESHED);
    w.count(Work::WHOLE_MAP_SCANS);
    w.count(Work::SCAN_CELLS, w.cell_count());
    const bool moved = look_around(w, p);
    if (moved) ++sight_revision[p];
    refreshed_step[p] = int32_t(w.step_index);
    w.match_state.sight[p] = sight[p];
    w.match_state.sight_revision[p] = sight_revision[p];
    enter(profile, FogProfile::REMEMBERED_BUILDINGS);
    remember_buildings(w, p, moved);
    enter(profile, FogProfile::REMEMBERED_RESOURCES);
    remember_resources(w, p, moved);
    enter(profile, FogProfile::SETUP_RESIDUAL);
}

bool FogState::look_around(World &w, int32_t p) {
    FogProfile *profile = phase_profile.value;
    StampGrid &grid = workings->grids[p];
    const std::vector<int32_t> &before = grid.begin();
    enter(profile, FogProfile::STAMPING);
    const int32_t friends = (w.ally_bits.empty() ? 0 : w.ally_bits[p]) | 1 << p;
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (!w.alive[i] || (friends >> w.owner[i] & 1) == 0) continue;
        const double radius = double(workings->unit_radius[w.type[i]]) + unit_sight_bonus(w, w.x[i], w.z[i]);
        grid.circle(w.position(i), std::max(0.0, radius));
    }
    if (reveal_all) grid.fill_all();
    stamp_buildings(w, p, friends);
    for (const int32_t index : grid.static_cells) grid.stamp(index);
    w.count(Work::FOG_STAMP_WRITES, int64_t(grid.touched.size()));

    enter(profile, FogProfile::COMPARING_PUBLISHING);
    Shared<uint8_t> &tiles = sight[p];
    // The match state shows the same buffer; letting go of it first saves a copy.
    w.match_state.sight[p] = {};
    std::vector<uint8_t> *open = nullptr;
    int64_t written = 0;
    std::vector<int32_t> &appeared = workings->appeared;
    appeared.clear();
    const auto set = [&](int32_t index, Sight state) {
        const int32_t tile = grid.tile(index);
        if (tile < 0 || tiles[tile] == state) return;
        write(tiles, open, size_t(tile), uint8_t(state));
        if (state == VISIBLE) appeared.push_back(tile);
        ++written;
    };
    for (const int32_t index : before)
        if (!grid.stamped(index)) set(index, EXPLORED);
    for (const int32_t index : grid.touched) set(index, VISIBLE);
    w.count(Work::FOG_CELLS_WRITTEN, written);
    return written > 0;
}

// Buildings stand still: their share of the sight is stamped once and merged in from then on. Damage and repair never
// change it.
void FogState::stamp_buildings(const World &w, int32_t p, int32_t friends) {
    Workings &work = *workings;
    if (work.examined[p] == work.building_changes) return;
    const Buildings &b = w.building_state;
    std::vector<int32_t> sources;
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.working(i) || !(b.health[i] > 0.0f) || (friends >> b.owner[i] & 1) == 0) continue;
        sources.push_back(i);
        sources.push_back(b.type[i]);
    }
    if (sources == work.sources[p]) return;
    work.sources[p] = std::move(sources);
    StampGrid own;
    own.setup(sight_width, work.padding, std::vector<uint8_t>(size_t(sight_width) * size_t(sight_width)).data());
    for (size_t i = 0; i < work.sources[p].size(); i += 2) {
        const int32_t kind = work.sources[p][i + 1];
        own.circle(b.position[work.sources[p][i]], kind < 0 ? 0.0 : double(work.building_radius[kind]));
    }
    w.count(Work::FOG_BUILDING_REBUILDS);
    w.count(Work::FOG_STAMP_WRITES, int64_t(own.touched.size()));
    work.grids[p].static_cells = std::move(own.touched);
}

// The tiles under a building's centre and under each cell of its ground.
const std::vector<int32_t> &FogState::tiles_of(const World &w, int32_t building) {
    std::vector<std::vector<int32_t>> &known = workings->building_tiles;
    if (size_t(building) >= known.size()) known.resize(w.building_state.alive.size());
    std::vector<int32_t> &tiles = known[building];
    if (tiles.empty()) {
        tiles.push_back(tile_at(w.building_state.position[building]));
        for (const int32_t cell : w.building_state.cells(building)) tiles.push_back(tile_at(w.centre(cell)));
        make_distinct(tiles);
    }
    return tiles;
}

// A building in sight is remembered as it stands. One that is gone is forgotten when its side sees the empty place, one's
// own and an ally's at once.
void FogState::remember_buildings(const World &w, int32_t p, bool moved) {
    Workings &work = *workings;
    if (!moved && work.examined[p] == work.building_changes) return;
    work.examined[p] = work.building_changes;
    const Buildings &b = w.building_state;
    std::vector<int32_t> &records = work.record_of[p];
    records.resize(b.alive.size(), -1);
    const Shared<uint8_t> &tiles = sight[p];
    const auto in_sight = [&](int32_t building) {
        for (const int32_t tile : tiles_of(w, building))
            if (tile >= 0 && tiles[tile] == VISIBLE) return true;
        return false;
    };
    // First the forgotten ones, in the order of their records: their places are taken again at once.
    std::vector<int32_t> gone;
    for (int32_t i = 0; i < b.count(); ++i)
        if (records[i] >= 0 && !(b.alive[i] && b.health[i] > 0.0f) && (!w.hostile(p, b.owner[i]) || in_sight(i)))
            gone.push_back(records[i]);
    std::sort(gone.begin(), gone.end());
    for (const int32_t record : gone) {
        records[remembered[record].slot] = -1;
        remembered[record].known = false;
        free_records.push_back(record);
        published->reset();
    }
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.alive[i] || !(b.health[i] > 0.0f) || !in_sight(i)) continue;
        const RememberedBuilding now{true, p, i, b.generation[i], b.owner[i], b.type[i], b.cell[i], b.health[i],
                                     b.max_health[i], b.progress[i], b.look[i], b.position[i], b.radius[i]};
        int32_t &record = records[i];
        if (record < 0 && !free_records.empty()) {
            record = free_records.back();
            free_records.pop_back();
        } else if (record < 0) {
            record = int32_t(remembered.size());
            remembered.emplace_back();
        }
        if (remembered[record] == now) continue;
        remembered[record] = now;
        published->reset();
    }
}

void FogState::remember_resources(const World &w, int32_t p, bool moved) {
    const MatchState &m = w.match_state;
    for (size_t i = 0; i < m.site_kind.size(); ++i) {
        if (!visible(p, m.site_position[i])) continue;
        const RememberedSite now{true, m.site_kind[i], m.site_position[i], m.site_amount[i], m.site_full_amount[i]};
        if (sites[p][i] == now) continue;
        sites[p][i] = now;
        published->reset();
    }

    Workings &work = *workings;
    std::vector<int32_t> &cut = work.cut[p];
    if (!moved && cut.empty() && work.knows_wood[p]) return;
    SharedBlocks<float> &known = forest_wood[p];
    const auto remember = [&](int32_t cell) {
        if (known[cell] == m.forest_wood[cell]) return;
        published->reset();
        known.set(size_t(cell), m.forest_wood[cell]);
    };
    const auto remember_tile = [&](int32_t tile) {
        for (int32_t k = work.tile_start[tile]; k < work.tile_start[tile + 1]; ++k) remember(work.tile_cells[k]);
    };
    if (work.knows_wood[p]) {
        // What has been in sight since the last time is known but for the trees that were felled meanwhile.
        for (const int32_t tile : work.appeared) remember_tile(tile);
        for (const int32_t cell : cut)
            if (sight[p][tile_at(w.centre(cell))] == VISIBLE) remember(cell);
    } else {
        for (const int32_t index : work.grids[p].touched)
            if (const int32_t tile = work.grids[p].tile(index); tile >= 0) remember_tile(tile);
        work.knows_wood[p] = 1;
    }
    cut.clear();
}

// Who sees which unit now. A unit that one side sees is seen by its whole team.
void FogState::publish(World &w) {
    FogProfile *profile = phase_profile.value;
    enter(profile, FogProfile::COMPARING_PUBLISHING);
    enter(profile, FogProfile::UNITS_SEEN);
    std::vector<int32_t> &masks = w.match_state.visible_to;
    const uint8_t *tiles[9] = {};
    for (int32_t p = 0; p < w.player_count; ++p) tiles[p] = sight[p].data();
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        masks[i] = 0;
        if (!w.alive[i]) continue;
        if (w.structures.tasks.sheltered(w, i)) continue;  // nobody sees who is indoors, not even his own side
        int32_t seen = 1 << w.owner[i];
        if (w.on_map(w.position(i))) {
            const int32_t tile = int32_t(w.z[i] / 4.0f) * sight_width + int32_t(w.x[i] / 4.0f);
            for (int32_t p = 0; p < w.player_count; ++p) seen |= int32_t(tiles[p][tile] == VISIBLE) << p;
        }
        masks[i] = seen;
    }
    if (w.sea.active) w.sea.hide_submarines(w, masks);
    if (!w.ally_bits.empty()) {
        for (int32_t &mask : masks) {
            const int32_t seen = mask;
            for (int32_t p = 0; p < w.player_count; ++p)
                if (seen >> p & 1) mask |= w.ally_bits[p];
        }
    }
    enter(profile, FogProfile::COMPARING_PUBLISHING);
    enter(profile, FogProfile::SETUP_RESIDUAL);
}

void FogState::explore_start(World &w, int32_t p, Vec2 start, double radius, bool whole_map) {
    const size_t count = size_t(sight_width) * size_t(sight_width);
    std::vector<uint8_t> mask(count, whole_map);
    if (!whole_map) {
        // The place moves to the middle of its tile, so that every start shows the same disc.
        const double cx = std::floor(start.x / TILE_METRES), cz = std::floor(start.z / TILE_METRES);
        for (int32_t z = 0; z < sight_width; ++z)
            for (int32_t x = 0; x < sight_width; ++x)
                mask[size_t(z * sight_width + x)] =
                    ((x - cx) * (x - cx) + (z - cz) * (z - cz)) * TILE_METRES * TILE_METRES <= radius * radius;
    }
    std::vector<uint8_t> *open = nullptr;
    for (size_t tile = 0; tile < count; ++tile)
        if (mask[tile] && sight[p][tile] == UNEXPLORED) write(sight[p], open, tile, uint8_t(EXPLORED));
    if (open) ++sight_revision[p];
    w.match_state.sight[p] = sight[p];
    w.match_state.sight_revision[p] = sight_revision[p];

    const MatchState &m = w.match_state;
    for (size_t i = 0; i < m.site_kind.size(); ++i)
        if (w.on_map(m.site_position[i]) && mask[tile_at(m.site_position[i])])
            sites[p][i] = {true, m.site_kind[i], m.site_position[i], m.site_amount[i], m.site_full_amount[i]};
    for (const int32_t cell : forest_cells)
        if (mask[tile_at(w.centre(cell))]) forest_wood[p].set(size_t(cell), m.forest_wood[cell]);
    published->reset();
}

std::shared_ptr<const FogState::Memory> FogState::snapshot() const {
    if (!*published) *published = std::make_shared<Memory>(Memory{remembered, sites, forest_wood});
    return *published;
}

std::string FogState::fault(const World &w) const {
    if (!w.fog_enabled) return "";
    const size_t seats = size_t(w.player_count), tiles = size_t(sight_width) * size_t(sight_width);
    if (sight_width != w.match_state.sight_width || ground_width != w.width) return "sight_width doesn't fit the map";
    if (sight.size() != seats || sight_revision.size() != seats || refreshed_step.size() != seats ||
        sites.size() != seats || forest_wood.size() != seats)
        return "not every seat has its fog";
    for (size_t p = 0; p < seats; ++p)
        if (sight[p].size() != tiles || sites[p].size() != w.match_state.site_kind.size() ||
            forest_wood[p].size() != size_t(w.cell_count()))
            return "a seat's fog is of another size";
    for (const Shared<uint8_t> &tiles_of_seat : sight)
        for (const uint8_t state : tiles_of_seat)
            if (state > VISIBLE) return "a tile is neither seen nor unseen";
    for (const std::vector<RememberedSite> &known : sites)
        for (const RememberedSite &site : known)
            if (site.kind > MapData::IRON) return "a remembered site is of no kind";
    for (const int32_t cell : forest_cells)
        if (cell < 0 || cell >= w.cell_count()) return "a forest cell lies off the map";
    const int32_t records = int32_t(remembered.size());
    for (const RememberedBuilding &known : remembered)
        if (known.known &&
            (known.player < 0 || known.player >= w.player_count || known.slot < 0 ||
             known.slot >= w.building_state.count() || known.owner < 0 || known.owner >= w.player_count ||
             known.type < -1 || known.type >= w.content().buildings().count() || known.cell < 0 || known.cell >= w.cell_count() ||
             known.look < 0 || known.look >= w.content().ages().count() || !w.on_map(known.position)))
            return "a remembered building is nobody's";
    std::vector<uint8_t> listed(remembered.size());
    for (const int32_t record : free_records) {
        if (record < 0 || record >= records || remembered[record].known || listed[record])
            return "free_records is wrong";
        listed[record] = 1;
    }
    return "";
}
