/*
 * Checks the settings of a world and builds its first state from a map. configure() lays the
 * ground, fits the content, seats the players, lays the resource sites, settles each side at its
 * start and only then counts the economy and prepares paths and fog. The helpers share no state
 * but the World they are handed, and they read what earlier ones wrote: settle() needs the ages
 * from seat_players(), and the fog needs the finished towns. That order also decides who is
 * spawned first, so changing it changes the match.
 */
#include "sim/setup/match_setup.h"

#include <algorithm>
#include <cstdlib>

#include "engine/core/check.h"
#include "engine/core/contains.h"
#include "sim/buildings/footprint.h"
#include "sim/setup/match_settings.h"
#include "sim/setup/wildlife.h"
#include "sim/world.h"

namespace Setup {

// Both ages are indices into the ladder and both ends are included: with ten ages 0 to 9 are
// legal, and a match may start and end in the same age.
std::string_view validate_age_range(int32_t start_age, int32_t end_age, int32_t ladder_size) {
    const auto outside = [&](int32_t age) { return age < 0 || age >= ladder_size; };
    if (outside(start_age) || outside(end_age)) return "age_range_outside";
    return start_age > end_age ? "age_range_reversed" : "";
}

SettingsVerdict validate_settings(const WorldSettings &settings, const MapData *map, int32_t ladder_size) {
    SettingsVerdict verdict;
    // Adds 1 for each seat that isn't wild, so the wild seat needs neither a start place nor room
    // within MAX_SEATS.
    for (const SeatEntry &seat : settings.players) verdict.players += seat.kind != "wild";
    verdict.starts = map ? int32_t(map->starts.size()) : 0;
    // Negative ages stand for defaults. Here they become the first and the last age, just for the
    // check; seat_players() works out the ages that the match really uses.
    verdict.start_age = settings.start_age < 0 ? 0 : settings.start_age;
    verdict.end_age = settings.end_age < 0 ? ladder_size - 1 : settings.end_age;
    verdict.reason = validate_age_range(verdict.start_age, verdict.end_age, ladder_size);
    // An age fault is reported before a wrong number of seats. Without a map, the start places
    // aren't compared at all.
    if (!verdict.ok()) return verdict;
    if (verdict.players < MIN_SEATS || verdict.players > MAX_SEATS) verdict.reason = "seat_count";
    else if (map && verdict.starts < verdict.players) verdict.reason = "missing_starts";
    return verdict;
}

// A ladder without "stone" gives a negative index, which becomes the first age.
int32_t fixture_start_age(const Content &content) { return std::max(0, content.ages().index_of("stone")); }

namespace {

// Folds the map's terrain into the few codes that movement asks about. Deep water and rock come
// out alike, and a terrain that isn't named here counts as open ground.
CellCode cell_code(uint8_t terrain) {
    switch (terrain) {
        case MapData::FOREST: return FOREST_GROUND;
        case MapData::DEEP:
        case MapData::ROCK: return CLOSED_GROUND;
        case MapData::SHALLOW: return SHALLOW_GROUND;
        default: return OPEN_GROUND;
    }
}

void lay_ground(World &w, const MapData &map) {
    w.generated_map.value = map;
    // The map's own terrain is kept beside the folded codes, which can no longer tell deep water
    // from rock.
    w.original_terrain = Shared<uint8_t>(map.terrain);
    w.map_size = map.size_m;
    w.width = map.width;
    w.map_height = Shared<float>(map.height);
    std::vector<uint8_t> &terrain = w.terrain.edit();
    terrain.resize(map.terrain.size());
    for (size_t i = 0; i < terrain.size(); ++i) terrain[i] = cell_code(map.terrain[i]);
    w.blocked.edit().assign(map.terrain.size(), 0);
    w.topology.setup(w.cell_count());
    w.topology.sync_terrain(w);
    // A fresh grid takes the place of the old one, so nothing stays registered from before. It
    // also loses its allies, which seat_players() sets again later.
    w.grid = SpatialGrid();
    w.grid.setup(w.map_size);
}

void seat_players(World &w, const WorldSettings &settings, const Value &economy) {
    MatchState &m = w.match_state;
    m.players = settings.players;
    w.wild_player = -1;
    // Counts downwards, so that with several wild seats the lowest one is kept.
    for (int32_t p = w.player_count - 1; p >= 0; --p)
        if (m.players[p].kind == "wild") w.wild_player = p;

    // A negative team means a side on its own, known by its seat number.
    const auto team = [&](int32_t p) { return m.players[p].team < 0 ? p : m.players[p].team; };
    bool teams = false;
    for (int32_t p = 0; p < w.player_count; ++p) teams = teams || team(p) != p;
    // Without teams the table stays empty. Otherwise bit q of entry p says that p and q share a
    // team, each side being its own ally: teams 0, 1, 0, 1 give 5, 10, 5, 10.
    w.ally_bits.assign(teams ? size_t(w.player_count) : 0, 0);
    for (int32_t p = 0; p < int32_t(w.ally_bits.size()); ++p)
        for (int32_t q = 0; q < w.player_count; ++q) w.ally_bits[p] |= int32_t(team(p) == team(q)) << q;
    w.grid.allies = w.ally_bits;

    // The length of the "age_up" list sets the last age. The end is clamped from the start
    // upwards, so it can't lie before it: start 4 and end 2 become 4 and 4.
    const int32_t top = std::max(0, int32_t(economy["age_up"].list().size()) - 1);
    const int32_t start = std::clamp(settings.start_age < 0 ? fixture_start_age(w.content()) : settings.start_age, 0, top);
    const int32_t end = std::clamp(settings.end_age < 0 ? top : settings.end_age, start, top);
    m.age.assign(size_t(w.player_count), start);
    for (SeatEntry &seat : m.players) seat.start_age = start, seat.end_age = end;
}

void lay_sites(World &w, const MapData &map, const Value &economy) {
    MatchState &m = w.match_state;
    m.site_kind = map.resource_kind;
    m.site_position = map.resource_position;
    m.site_amount.assign(map.resource_amount.begin(), map.resource_amount.end());
    const double mine = economy["mine_amount"].number();
    if (mine > 0.0 && map.validated) {
        for (size_t i = 0; i < m.site_kind.size(); ++i) {
            // Relies on the order of the kinds: those from STONE on are mines, the ones before it
            // keep the map's amounts. A mine also closes the cell it lies on.
            if (m.site_kind[i] < MapData::STONE) continue;
            m.site_amount[i] = float(mine);
            w.topology.block_site(w, w.cell_at(m.site_position[i]), true);
        }
    }
    if (map.validated) w.herds.split(w, map.starts);
    // Copied last, so that the full amounts are those that stand after the mines and herds have
    // been dealt with.
    m.site_full_amount = m.site_amount;
}

// One side's town, stock and people.
void settle(World &w, int32_t p, const MapData &map, const WorldSettings &settings, const Value &economy) {
    const Vec2 start = map.starts[p];
    const int32_t age = w.match_state.age[p];
    const Content::Table &buildings = w.content().buildings();
    const Value &settlement = buildings.row("settlement");
    const bool nomad = contains(MapData::NO_TOWN_TYPES, map.map_type);
    if (!nomad && !settings.bare) {
        const std::string &id = economy["starting_building"].text();
        const GridPoint size = cells_of(buildings.row(id));
        // The anchor is the footprint's corner cell, half a size to the left and half a size up,
        // with cells numbered row by row. On a map 128 cells wide a 4 by 4 town round cell 5000
        // gets 5000 - 2 - 256 = 4742.
        const int32_t anchor = w.cell_at(start) - size.x / 2 - size.z / 2 * w.width;
        const int32_t town = w.add_content_building(p, id, anchor);
        // The town centre stands on the start place itself, a metre off its footprint's centre when that is even.
        w.building_state.position[town] = start;
        w.building_state.look[town] = age;
    }

    const std::string &level = settings.resource_level;
    // The level scales the starting stock only. The price of a settlement that a nomad side gets
    // on top is added unscaled, so it can afford one even at "low".
    const double scale = level == "low" ? 0.5 : level == "high" ? 2.0 : 1.0;
    for (int32_t r = 0; r < RESOURCES; ++r) {
        const std::string &name = economy["resources"].at(size_t(r)).text();
        float &stock = w.match_state.resources[p * RESOURCES + r];
        stock = float(economy["starting_resources"][name].number() * scale);
        if (nomad) stock = float(double(stock) + settlement["cost"][name].number());
    }
    // A cap outside these four leaves the value that the match state was set up with.
    for (const int32_t cap : {150, 200, 300, 400})
        if (settings.population_cap == cap) w.match_state.population_hardcap[p] = cap;
    if (settings.bare) return;

    // Searched with the town already standing, so that people are placed on the ground it leaves
    // open.
    const std::vector<int32_t> room = reachable(w, start, p);
    // Shared by the calls of place() below: each unit takes the next nearest cell and no two get
    // the same one. The order of "starting_units" therefore decides who stands closest to the
    // start.
    size_t next = 0;
    const auto place = [&](const std::string &id, int64_t count, const char *lack) {
        const std::string member = line_member(w, id, age);
        for (; count > 0; --count, ++next) {
            // Running out of reachable cells ends the setup; a side with some of its people
            // missing would be an unequal match.
            if (next >= room.size()) stop(lack);
            w.spawn(p, member, w.centre(room[next]));
        }
    };
    for (const Value::Entry &unit : economy["starting_units"].dict())
        place(unit.key, int64_t(unit.value.number()), "Generated start needs room for citizens and tracker");
    // A nomad side gets as many gatherers more as the settlement's promotion counts citizens.
    if (nomad)
        place("gatherer", int64_t(settlement["promotion"]["citizens"].number()), "Generated start needs room for the settlers");
}

// What each side knows of the land at the beginning.
void explore_starts(World &w, const MapData &map, const WorldSettings &settings, const Value &economy) {
    // Starts are explored only where the content begins with a town centre; with another starting
    // building just the fog's own refresh counts.
    if (economy["starting_building"].text() != "town_centre") return;
    const double radius = economy["starting_explored_radius"].number();
    for (int32_t p = 0; p < std::min(w.player_count, int32_t(map.starts.size())); ++p)
        w.fog.explore_start(w, p, map.starts[p], radius, settings.reveal == "explored");
}

}  // namespace

void configure(World &w, const MapData &map, const WorldSettings &settings) {
    // The ground has to be first: the size of the terrain and the number of cells are used by the
    // steps below.
    lay_ground(w, map);
    if (settings.content) w.set_content(settings.content);
    // From here on w.content() can be asked, which the check of the ages and the economy table
    // need.
    w.use_content();
    // Callers validate the settings before they come here. If one didn't, a side too many gets no town, and the match goes on.
    const SettingsVerdict verdict = validate_settings(settings, &map, w.content().ages().count());
    if (!verdict.ok() && !settings.bare) warn("A match is set up from unsound settings: " + std::string(verdict.reason));
    *w.combat_state.hunt = false;  // idle siege engines wait for orders in a match
    const Value &economy = w.content().source["economy"];

    MatchState &m = w.match_state;
    // Sizes the columns of the match state, so it must come before the helpers that write into
    // them by seat.
    m.setup(w.player_count, w.width, w.content().technologies().count());
    const float wood = float(economy["forest_cell_wood"].number());
    std::vector<float> forest(w.terrain.size());
    // Each forest cell holds the same wood. It reads the folded terrain codes, hence after
    // lay_ground().
    for (size_t i = 0; i < forest.size(); ++i) forest[i] = w.terrain[i] == FOREST_GROUND ? wood : 0.0f;
    m.forest_wood = forest;
    seat_players(w, settings, economy);
    lay_sites(w, map, economy);
    w.economy.configure(w);

    // A seat beyond the last start place is left without a town, as there is no place to index.
    // The wild seat is passed over here and gets its animals once the sides have settled.
    for (int32_t p = 0; p < std::min(w.player_count, int32_t(map.starts.size())); ++p)
        if (p != w.wild_player) settle(w, p, map, settings, economy);
    if (w.wild_player >= 0 && !settings.bare) Wildlife::populate(w);

    w.economy.begin(w);
    // The economy prepares itself in portions and says when it is done; the recount must wait for
    // that.
    while (!w.economy.prepare(w, 128)) {}
    w.economy.recount(w);
    w.single_paths.setup(w);
    w.group_fields.setup(w);

    w.fog_enabled = true;
    // Set before the refresh, so that the first sight is already worked out under the match's
    // rule.
    w.fog.reveal_all = settings.reveal == "visible";
    w.fog.refresh(w);
    explore_starts(w, map, settings, economy);
    w.progression.conquest_enabled = true;
    // A minute is 600 steps: "score_30" ends after 18000. For other ways to win score_minutes()
    // gives 0.
    w.progression.score_limit_steps = 600 * MatchSettings::score_minutes(settings.victory);
}

// Spreads from the open cell nearest to the point over the four neighbours of each cell. The
// vector is both the queue and the result: the loop reads on while the body appends.
std::vector<int32_t> reachable(const World &w, Vec2 from, int32_t player) {
    const int32_t width = w.width;
    std::vector<uint8_t> seen(size_t(w.cell_count()));
    std::vector<int32_t> cells{w.movement.nearest_open(w, from, player)};
    seen[cells[0]] = 1;
    for (size_t next = 0; next < cells.size(); ++next) {
        const int32_t cell = cells[next];
        for (const int32_t neighbour : {cell - width, cell - 1, cell + 1, cell + width}) {
            if (neighbour < 0 || neighbour >= w.cell_count() || seen[neighbour]) continue;
            // Cells are numbered row by row, so the right-hand neighbour of a row's last cell is
            // the first of the next row. With a width of 128, cell 127 must not step to 128.
            if (std::abs(neighbour - cell) == 1 && neighbour / width != cell / width) continue;
            if (!w.topology.is_open(w, neighbour, player)) continue;
            seen[neighbour] = 1;
            cells.push_back(neighbour);
        }
    }
    // The walk's own order isn't the order of distance. Equal distances are settled by the cell
    // number, so that the result doesn't depend on how the sort treats ties.
    std::sort(cells.begin(), cells.end(), [&](int32_t a, int32_t b) {
        const float near = w.centre(a).distance_squared_to(from), far = w.centre(b).distance_squared_to(from);
        return near != far ? near < far : a < b;
    });
    return cells;
}

// Follows "upgrades_to" as long as the next member's age isn't later than the given one. Hidden
// members are walked through but not returned: if the second of three is hidden and the third is
// allowed, the third is the answer. An unknown id comes back unchanged, and the loop can't run
// longer than there are ages.
std::string line_member(const World &w, std::string id, int32_t age) {
    const Content::Table &units = w.content().units(), &ages = w.content().ages();
    std::string best = id;
    for (int32_t i = 0; i < ages.count(); ++i) {
        const int32_t row = units.index_of(id);
        const int32_t next = row < 0 ? -1 : units.index_of(units.text(row, "upgrades_to"));
        if (next < 0 || ages.index_of(units.text(next, "age")) > age) break;
        id = units.ids[next];
        if (!contains(MatchApi::HIDDEN_UNIT_IDS, id)) best = id;
    }
    return best;
}

int32_t add_building(World &w, int32_t player, std::string_view id, int32_t cell) {
    ASSERT(!w.active, "buildings are set up between steps");
    const Content::Table &buildings = w.content().buildings();
    const int32_t kind = buildings.index_of(id);
    ASSERT(kind >= 0 && player >= 0 && player < w.player_count, "no such building or seat");
    const GridPoint size = cells_of(buildings.row(kind));
    const std::vector<int32_t> cells = footprint_at(cell, size, w.width);
    const double radius = 0.5 * std::max(size.x, size.z) * CELL_SIZE;
    const int32_t slot = w.building_state.add(player, kind, cell, w.centre(cell), radius,
                                              buildings.number("hit_points", kind), cells);
    // Only a gate passes its owner on to the topology; other buildings give -1. An occupied cell
    // is an error of the caller and stops the setup.
    if (!w.topology.add(w, slot, cells, id == "gate" ? player : -1)) stop("Setup footprint must be free");
    // The look is that of the fixed starting age, whatever age the side is in.
    w.building_state.look[slot] = fixture_start_age(w.content());
    return slot;
}

}  // namespace Setup
