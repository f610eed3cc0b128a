/*
 * Builds a full match in a bare world and records how it was made. The constructor generates a
 * map, raises the towns of the four sides, then spawns the people side by side and gives them
 * their orders; the first obstacle ends this and leaves its reason in failure. TownLayout decides
 * where things stand, while the world places buildings, spawns units and judges orders. Several
 * tables are indexed by unit slot, so the order of spawning matters. Once the match runs,
 * completed gathers what became of the orders, and observe and orders report it.
 */
#include "sim/setup/town_scenario.h"

#include <algorithm>
#include <numeric>

#include "engine/core/check.h"
#include "mapgen/generator.h"
#include "sim/buildings/footprint.h"

namespace {

// 600 units over 4 sides make 150 a side. Numbers 0 to 59 are citizens and 60 to 149 soldiers.
constexpr int32_t PEOPLE = TownScenario::UNITS / TownScenario::SIDES, CITIZENS = 60;
constexpr int32_t MAP_METRES = 384, PLOTS = 8;
constexpr GridPoint FARM{9, 9};  // a granary with its plots round it

struct BuildingCount {
    const char *id;
    int32_t count;
};
// These are 43 buildings a side. With 150 walls, 2 gates, 2 granaries and 16 plots that makes 213,
// and four sides give the 852 of BUILDINGS; a change here has to be carried over to that constant.
constexpr BuildingCount INSIDE[] = {{"town_centre", 3}, {"house", 30}, {"barracks", 2}, {"archery_range", 2}, {"siege_workshop", 2}, {"tower", 4}};

MapData generated(int64_t seed) {
    MapSettings settings;
    settings.seed = seed, settings.map = "continental", settings.size = MAP_METRES, settings.sides = TownScenario::SIDES;
    settings.map_version = 1;
    return *Generator::generate(settings);
}

// Without its starts, a map gets no towns of the match's own.
World empty_world(MapData map, int64_t seed) {
    // The map came by value, so the caller's still has its starts, and the constructor takes the
    // homes from there.
    map.starts.clear();
    WorldSettings settings;
    settings.seed = seed;
    settings.start_age = 2;
    settings.players.resize(TownScenario::SIDES);
    for (SeatEntry &seat : settings.players) seat.kind = "human";
    settings.bare = true;
    return World::create(map, settings);
}

Value points(const std::vector<Vec2> &from) { return Value::Points(from); }

}  // namespace

// The map is generated once and lives until the other constructor has ended, which needs its
// starts after the world has been made without them.
TownScenario::TownScenario(int64_t seed) : TownScenario(seed, generated(seed)) {}

// world is declared first in the header and so exists before layout and site_users, which read it.
TownScenario::TownScenario(int64_t seed, const MapData &map)
    : world(empty_world(map, seed)), homes(map.starts), layout(world), site_users(world.match_state.site_kind.size()) {
    // The jobs and the soldier mix are written out by hand and have to agree with the blocks in
    // post: forage_herd 10, for example, is 6 at forage and 4 at herds.
    provenance = {
        {"seed", seed},
        {"map_m", MAP_METRES},
        {"players", SIDES},
        {"generated_hash", map.state_hash()},
        {"generated_starts", points(homes)},
        {"requested_units", UNITS},
        {"requested_buildings", BUILDINGS},
        {"requested_jobs_per_player", Value::Dict{{"wheat", 16}, {"wood", 14}, {"forage_herd", 10}, {"stone", 6}, {"gold", 8}, {"iron", 6}}},
        {"starts_control", "clear starts on generated input copy to avoid duplicate production-start units; terrain/height/sites untouched"},
        {"soldier_mix_per_player", Value::Dict{{"axeman", 30}, {"hoplite", 30}, {"archer", 20}, {"runner", 10}}},
        {"ram_omitted", "90 one-pop Bronze soldiers +60 citizens = hardcap150; rams cost2"},
    };
    build();
    // This and the entries below are filled in after a failure too, and then describe the
    // unfinished world.
    provenance["building_counts"] = building_counts();
    provenance["layout_search"] = layout.searches;
    provenance["actual_start"] = observe();
    provenance["orders"] = orders();
    // An order refused at once doesn't stop the setup as an obstacle does, so it has to be asked
    // for separately.
    provenance["setup_ok"] = failure.empty() && refused_at_once == 0;
    if (!failure.empty()) provenance["obstruction"] = failure;
}

// The towns of all sides come before the first unit, because the layout doesn't look at units when
// it gives out ground. An early return also skips the check of the totals at the end.
void TownScenario::build() {
    for (int32_t player = 0; player < SIDES; ++player)
        if (!build_town(player)) return;
    check_map();
    for (int32_t player = 0; player < SIDES; ++player)
        if (!settle(player)) return;
    BuildingPopulation::refresh(world);
    world.fog.refresh(world);
    ASSERT(world.alive_count() == UNITS && world.building_state.count() == BUILDINGS, "everybody has a place");
}

// Returns false so that a caller can pass the failure straight on. As build stops at the first
// one, no later reason replaces it.
bool TownScenario::fail(int32_t player, const std::string &reason) {
    failure = "player" + std::to_string(player) + reason;
    return false;
}

// The towns must stand on the ground that was generated.
void TownScenario::check_map() {
    // Works on a copy, so the world's map stays without starts. With the homes put back, the hash
    // has to equal the one taken before the world was made; any other change to the map would show
    // here.
    MapData map = *world.generated_map;
    provenance["controlled_map_hash"] = map.state_hash();
    map.starts = homes;
    provenance["fixture_generated_map_hash"] = map.state_hash();
    ASSERT(provenance["fixture_generated_map_hash"] == provenance["generated_hash"], "the map is as it was generated");
}

// The cell is the upper left one of the footprint. Ground is closed in the layout together with
// the building, so whatever goes through here can't overlap; the result is the building's slot.
int32_t TownScenario::place(int32_t player, const char *id, int32_t cell) {
    const Content::Table &buildings = world.content().buildings();
    const GridPoint size = cells_of(buildings.row(id));
    ASSERT(layout.free({cell % world.width, cell / world.width}, size), "this ground is taken");
    layout.reserve(cell, size);
    return world.add_content_building(player, id, cell);
}

bool TownScenario::build_town(int32_t player) {
    const TownLayout::Ring ring = layout.ring(player, homes[player]);
    if (!ring.found()) return fail(player, ": no legal rectangular 156-cell perimeter in disclosed search; irregular rings not yet searched");
    const GridPoint end = ring.end();
    // Both gates leave five cells of wall to their corner. In a ring from x = 10 to 49, end.x is
    // 50, so they start at 15 and 42 and cover 15 to 17 and 42 to 44.
    const int32_t gates[] = {ring.first.x + TownLayout::GATES[0], end.x - TownLayout::GATES[1]};
    for (int32_t z = ring.first.z; z < end.z; ++z) {
        for (int32_t x = ring.first.x; x < end.x; ++x) {
            const bool border = x == ring.first.x || x == end.x - 1 || z == ring.first.z || z == end.z - 1;
            const bool gate = z == ring.first.z && std::any_of(std::begin(gates), std::end(gates), [&](int32_t first) {
                return x >= first && x < first + TownLayout::GATE_CELLS;
            });
            // Of the 156 border cells, the two gates take 6 in the upper wall, which leaves 150
            // pieces of wall.
            if (border && !gate) place(player, "wall", z * world.width + x);
        }
    }
    for (const int32_t x : gates) place(player, "gate", ring.first.z * world.width + x);
    // The farms go first, as they need a whole block of 9 by 9 cells, which smaller buildings
    // could break up.
    for (int32_t farm = 0; farm < 2; ++farm)
        if (!build_farm(player, ring)) return false;
    for (const BuildingCount &kind : INSIDE) {
        const Content::Table &buildings = world.content().buildings();
        const GridPoint size = cells_of(buildings.row(kind.id));
        for (int32_t i = 0; i < kind.count; ++i) {
            // find only looks; place closes the ground, and so the next search finds another spot.
            const int32_t cell = layout.find(ring, size);
            if (cell < 0) return fail(player, std::string(": cannot pack requested ") + kind.id + " footprint");
            place(player, kind.id, cell);
        }
    }
    // Has to come after the farms, since build_farm fills up the wood to pay for its plots. This
    // sets the side's stock to its starting values again.
    constexpr Price STOCK{300, 250, 100, 100, 0};
    std::copy(STOCK.begin(), STOCK.end(), world.match_state.resources.begin() + player * RESOURCES);
    return true;
}

bool TownScenario::build_farm(int32_t player, const TownLayout::Ring &ring) {
    const int32_t corner = layout.find(ring, FARM);
    if (corner < 0) return fail(player, ": cannot pack 9x9 legal granary+8 canonical contiguous plots");
    // The granary starts three cells in from the block's corner on both axes, which leaves a band
    // for the plots round it.
    const int32_t granary = place(player, "granary", corner + 3 * world.width + 3);
    granaries[player].push_back(granary);
    world.match_state.resources[player * RESOURCES + WOOD] = 10000.0f;  // plots are paid for
    // And laid only where the side has been; from its first cell a granary doesn't see all of its ground.
    world.fog.refresh(world);
    world.fog.explore_start(world, player, world.centre(corner + 4 * world.width + 4), 12.0, false);
    for (int32_t plot = 0; plot < PLOTS; ++plot) {
        const int32_t placed = world.structures.place_plot(world, granary);
        if (placed < 0)
            return fail(player, " granary" + std::to_string(granary) + ": real plot placement refused at plot" + std::to_string(plot));
        world.structures.set_progress(world, placed, 1.0);
        // The world picks the place of a plot itself, so its cells are read back and closed one by
        // one. Otherwise find could offer them to the next building.
        for (const int32_t cell : world.building_state.cells(placed)) layout.reserve(cell, {1, 1});
    }
    return true;
}

const char *TownScenario::name_of(Job job) {
    // Indexed by the value of Job, so the names have to keep the order of the enum.
    constexpr const char *NAMES[] = {"wheat", "wood", "forage_herd", "stone", "gold", "iron", "soldier"};
    return NAMES[size_t(job)];
}

TownScenario::Post TownScenario::post(int32_t number) {
    struct Block {
        int32_t below;
        Post post;
    };
    constexpr Block BLOCKS[] = {{16, {Job::WHEAT, "farmer", -1}},
                                {30, {Job::WOOD, "farmer", -1}},
                                {36, {Job::FORAGE_HERD, "farmer", MapData::FORAGE}},
                                {40, {Job::FORAGE_HERD, "farmer", MapData::HERD}},
                                {46, {Job::STONE, "farmer", MapData::STONE}},
                                {54, {Job::GOLD, "farmer", MapData::GOLD}},
                                {60, {Job::IRON, "farmer", MapData::IRON}},
                                {90, {Job::SOLDIER, "axeman", -1}},
                                {120, {Job::SOLDIER, "hoplite", -1}},
                                {140, {Job::SOLDIER, "archer", -1}},
                                {PEOPLE, {Job::SOLDIER, "runner", -1}}};
    // The first block whose limit lies above the number wins: 35 is below 36 and goes to forage,
    // 36 itself falls to the next block and goes to a herd. The number has to be below PEOPLE, or
    // there is no block to read from.
    return std::find_if(std::begin(BLOCKS), std::end(BLOCKS), [&](const Block &block) { return number < block.below; })->post;
}

bool TownScenario::settle(int32_t player) {
    // Sorted by distance from this side's home, so it has to be made anew before the side's
    // woodcutters are sent out.
    woods = wood_edges(homes[player]);
    for (int32_t number = 0; number < PEOPLE; ++number)
        if (!send_to_work(player, number)) return fail(player, std::string(": missing legal spawn/source for ") + name_of(post(number).job));
    Command march;
    march.type = Action::ATTACK_MOVE;
    march.position = Vec2{MAP_METRES / 2.0f, MAP_METRES / 2.0f};
    std::vector<Ref> army;
    // Counts on slots being given out in order from 0, with the sides settled one after another:
    // soldier 60 of player 2 is in slot 2 * 150 + 60 = 360.
    for (int32_t number = CITIZENS; number < PEOPLE; ++number) army.push_back(world.ref(player * PEOPLE + number));
    march.units = std::move(army);
    order(player, std::move(march));
    return true;
}

bool TownScenario::send_to_work(int32_t player, int32_t number) {
    const Post post = TownScenario::post(number);
    Command work;
    Vec2 near = homes[player];
    if (post.job == Job::WHEAT) {
        // Farmers 0 to 7 go to the first granary and 8 to 15 to the second, one for each of its
        // eight plots.
        const int32_t granary = granaries[player][size_t(number / 8)];
        work.type = Action::FARM;
        work.building = Ref{granary, world.building_state.generation[granary]};
        near = world.building_state.position[granary];
    } else if (post.job == Job::WOOD) {
        // Woodcutters are numbers 16 to 29, and two share a forest cell: 16 and 17 get rank 0, 28
        // and 29 rank 6. So seven cells at the wood's edge are enough for a side.
        const size_t rank = size_t(number - 16) / 2;
        if (rank >= woods.size()) return false;
        work.type = Action::GATHER;
        work.forest_cell = int64_t(woods[rank]);
        near = world.centre(woods[rank]);
    } else if (post.site_kind >= 0) {
        const int32_t site = site_with_room(homes[player], post.site_kind);
        if (site < 0) return false;
        work.type = Action::GATHER;
        work.site = int64_t(site);
        near = world.match_state.site_position[site];
    }
    const int32_t cell = layout.take_unit_cell(world, near, player);
    if (cell < 0) return false;
    const int32_t slot = world.spawn(player, post.unit, world.centre(cell));
    // Pushed once per spawn, so that the index in spawned and jobs is the unit's slot. A unit
    // spawned elsewhere in between would shift them.
    spawned.push_back(world.centre(cell));
    jobs.push_back(post.job);
    // Soldiers get no order here; settle sends the side's 90 off with a single command.
    if (post.job == Job::SOLDIER) return true;
    work.units = std::vector<Ref>{world.ref(slot)};
    order(player, std::move(work));
    return true;
}

void TownScenario::order(int32_t player, Command command) {
    const Verdict verdict = world.order(player, command);
    // Counts commands, not units: a side that is fully settled gives 60 for its citizens and one
    // for its army, so four sides make 244.
    ++(verdict.ok() ? queued : refused_at_once);
    commands.push_back(Value::Dict{{"player", player},
                                   {"command", command.to_value()},
                                   {"result", Value::Dict{{"ok", verdict.ok()}, {"reason", verdict.reason}}}});
}

// The nearest one with ground beside it for one more.
int32_t TownScenario::site_with_room(Vec2 home, int32_t kind) {
    const MatchState &m = world.match_state;
    const auto room = [&](int32_t site) {
        const Vec2 at = m.site_position[site];
        const int32_t cell = world.cell_at(at);
        int32_t count = 0;
        for (int32_t z = cell / world.width - 2; z <= cell / world.width + 2; ++z) {
            for (int32_t x = cell % world.width - 2; x <= cell % world.width + 2; ++x) {
                if (x < 0 || z < 0 || x >= world.width || z >= world.width) continue;
                const int32_t beside = z * world.width + x;
                // For a site in the middle of its cell, straight neighbours are 2 m away and
                // diagonal ones about 2.83 m, both within 2.9, while the next cells at 4 m are
                // not.
                count += world.topology.is_open(world, beside, 0) && world.centre(beside).distance_to(at) <= 2.9;
            }
        }
        // Room is bounded by the ground and by what the economy allows at the site, whichever is
        // less.
        return std::min(count, world.economy.maximum(world, SourceKind::SITE, site));
    };
    int32_t best = -1;
    for (int32_t site = 0; site < int32_t(m.site_kind.size()); ++site) {
        // site_users is shared by the sides, so workers sent by an earlier side take up room for
        // the later ones.
        if (m.site_kind[site] != kind || site_users[site] >= room(site)) continue;
        if (best < 0 || m.site_position[site].distance_squared_to(home) < m.site_position[best].distance_squared_to(home)) best = site;
    }
    if (best >= 0) ++site_users[best];
    return best;
}

std::vector<int32_t> TownScenario::wood_edges(Vec2 home) const {
    std::vector<std::pair<float, int32_t>> found;
    for (int32_t c = 0; c < world.cell_count(); ++c) {
        if (world.match_state.forest_wood[c] <= 0.0f) continue;
        // Wood with no open cell beside it can't be reached from a neighbouring cell, so it is
        // left out.
        const bool enclosed = world.generated_map->all_neighbours(c, [&](int32_t n) { return !world.topology.is_open(world, n, 0); });
        if (!enclosed) found.push_back({world.centre(c).distance_squared_to(home), c});
    }
    // Pairs compare by distance and then by cell, so wood at equal distances has a fixed order
    // too.
    std::sort(found.begin(), found.end());
    std::vector<int32_t> cells;
    for (const auto &entry : found) cells.push_back(entry.second);
    return cells;
}

void TownScenario::completed() {
    // Adds up the refusals found at this call, so a second call after the same step would count
    // them twice.
    for (const Event &event : world.events) refused_later += event.kind == EventKind::REFUSED;
    // Looks just once, after the first step, at how many units have taken up their order. If that
    // call is left out, applied stays 0.
    if (world.step_index != 1) return;
    for (int32_t slot = 0; slot < world.slot_count(); ++slot)
        applied += world.economy.source_kind[slot] != SourceKind::NONE || world.unit_order[slot] == ATTACK_MOVE ||
                   world.structures.tasks.current(world, slot);
}

Value::Dict TownScenario::building_counts() const {
    Value::Dict counts;
    // Goes by the type of the slots and doesn't ask which buildings still stand, as observe does.
    // The constructor calls it before the first step.
    for (const int32_t kind : world.building_state.type) {
        Value &count = counts[world.content().buildings().ids[kind]];
        count = count.integer() + 1;
    }
    return counts;
}

// The copy kept in provenance is made before any step, so its boundary_refused and
// applied_subjects are 0; a later call gives the present counts.
Value::Dict TownScenario::orders() const {
    return {{"requested", queued + refused_at_once}, {"queued", queued},           {"immediate_refused", refused_at_once},
            {"boundary_refused", refused_later},     {"applied_subjects", applied}, {"commands", commands}};
}

int32_t TownScenario::soldiers_on_the_way() const {
    int32_t count = 0;
    for (size_t slot = 0; slot < jobs.size(); ++slot)
        count += jobs[slot] == Job::SOLDIER && world.position(int32_t(slot)).distance_to(spawned[slot]) > 0.05;
    return count;
}

Value::Dict TownScenario::observe() const {
    const MatchState &m = world.match_state;
    Value::Dict workers;
    for (int32_t slot = 0; slot < world.slot_count(); ++slot) {
        if (!world.alive[slot] || world.economy.source_kind[slot] == SourceKind::NONE) continue;
        // Units beyond those of the setup have no entry in jobs. The keys join side and job, as in
        // "2/wood".
        const char *job = size_t(slot) < jobs.size() ? name_of(jobs[slot]) : "unknown";
        Value &count = workers[std::to_string(world.owner[slot]) + "/" + job];
        count = count.integer() + 1;
    }
    const std::vector<uint8_t> &standing = world.building_state.alive;
    const std::vector<float> wood = m.forest_wood.values();
    // The forest is summed from 0.0, since a whole number as the start would cut off the fraction
    // at every addition.
    return {{"units", world.alive_count()},
            {"buildings", int64_t(std::count(standing.begin(), standing.end(), 1))},
            {"active_workers", std::move(workers)},
            {"citizens_per_resource", m.citizens_per_resource},
            {"population", m.population},
            {"population_limit", m.population_limit},
            {"population_hardcap", m.population_hardcap},
            {"resources", m.resources},
            {"forest_remaining", std::accumulate(wood.begin(), wood.end(), 0.0)},
            {"sites_remaining", m.site_amount}};
}
