/*
 * Turns a seed, a kind, a size and a number of sides into a finished map. The request is first
 * settled into a recipe and island groups, then attempts are built from fresh drafts, each with
 * its own seed, until one passes its checks or the attempts run out. Nothing is carried from one
 * attempt to the next, so a map follows from its attempt's seed and the request alone.
 */
#include "mapgen/v2_maps.h"

#include <algorithm>
#include <numeric>

#include "engine/core/numbers.h"
#include "mapgen/v2/steps.h"

const V2Maps::Recipe *V2Maps::recipe(std::string_view map_type) {
    for (const Recipe &row : RECIPES)
        if (map_type == row.type) return &row;
    return nullptr;
}

bool V2Maps::supports(int32_t size_m, int32_t player_count) {
    const auto size = std::find(std::begin(SIZES), std::end(SIZES), size_m);
    // The place of the size in SIZES is also its place in MAX_PLAYERS, so the two tables must keep
    // the same order: 512 is third and holds up to 6.
    return size != std::end(SIZES) && player_count >= 2 && player_count <= MAX_PLAYERS[size - std::begin(SIZES)];
}

bool V2Maps::knows(std::string_view map_type) { return map_type == RANDOM || recipe(map_type); }

std::string V2Maps::resolve_type(std::string_view map_type, int64_t seed_value) {
    if (map_type != RANDOM) return std::string(map_type);
    std::vector<const char *> types;
    for (const Recipe &row : RECIPES)
        if (row.type != std::string_view("team_islands")) types.push_back(row.type);  // wants teams that are chosen
    // Multiplied as unsigned, where overflow wraps and is well defined; the modulo then gives an
    // index that can't be negative. Adding, removing or reordering recipes changes which kind a
    // seed stands for.
    const int64_t mixed = int64_t(uint64_t(seed_value) * 2654435761u + 1013904223u);
    return types[size_t(positive_modulo(mixed, 2147483647)) % types.size()];
}

std::vector<int32_t> V2Maps::island_groups(std::string_view map_type, int32_t player_count,
                                           const std::vector<int32_t> &team_sizes) {
    if (map_type != "team_islands") return std::vector<int32_t>(size_t(player_count), 1);
    // Team sizes are used only if there are two or more, none is empty or holds everyone, and they
    // add up to the number of sides. The sum is 64 bits wide so that wild input can't overflow it.
    const bool sound = team_sizes.size() >= 2 &&
                       std::all_of(team_sizes.begin(), team_sizes.end(), [&](int32_t t) { return t > 0 && t < player_count; }) &&
                       std::accumulate(team_sizes.begin(), team_sizes.end(), int64_t(0)) == player_count;
    if (sound) return team_sizes;
    // The odd side goes to the first island: 7 sides become 4 and 3.
    return {(player_count + 1) / 2, player_count / 2};
}

// One attempt. Every step reads what the ones before it left, and draws from the same dice: their order is the map's.
static void build(v2::Draft &d) {
    using Sea = V2Maps::Sea;
    using Plan = V2Maps::Plan;
    const V2Maps::Recipe &recipe = d.recipe;
    v2::place_starts(d);
    v2::measure_starts(d);
    if (recipe.sea == Sea::SIDE) v2::lay_side_sea(d);
    if (recipe.sea == Sea::CENTRE) v2::lay_inland_sea(d);
    if (recipe.sea == Sea::ISLANDS) v2::lay_islands(d);
    v2::lay_rivers(d);
    v2::lay_lakes(d);
    v2::shape_ground(d);
    if (recipe.rock > 0.0) v2::grow_ridges(d);
    if (recipe.plan == Plan::ARENA) v2::wall_arenas(d);
    v2::plant_forests(d);
    if (recipe.plan == Plan::ARENA) v2::clear_ways_out(d);
    if (recipe.plan == Plan::BLACK_FOREST) v2::cut_woods_lanes(d);
    if (recipe.plan == Plan::GOLD_RUSH) v2::plant_wood_round_gold(d);
    // After all the steps that plant woods, so that no later trees can close a lane.
    v2::connect_starts(d);
    if (recipe.rock > 0.0 || recipe.plan == Plan::ARENA) v2::raise_rock(d);
    v2::place_sites(d);
    d.map.sync_metadata(d.players, recipe.name);
}

std::optional<MapData> V2Maps::generate(int64_t seed_value, std::string_view map_type, int32_t size_m,
                                        int32_t player_count, const std::vector<int32_t> &team_sizes,
                                        const Watcher &watcher) {
    const std::string type = resolve_type(map_type, seed_value);
    const Recipe *row = recipe(type);
    if (!row || !supports(size_m, player_count)) return std::nullopt;
    const std::vector<int32_t> groups = island_groups(type, player_count, team_sizes);
    // Ends only through the return at the bottom: attempt 5 is the sixth and is handed back
    // whatever its checks say.
    for (int32_t attempt = 0;; ++attempt) {
        v2::Draft draft(*row, size_m, player_count, groups, attempt_seed(seed_value, attempt));
        build(draft);
        MapData &map = draft.map;
        // The caller's seed is kept beside the derived one that this attempt was built from.
        map.seed_value = seed_value;
        map.attempt = attempt;
        map.attempt_seed = attempt_seed(seed_value, attempt);
        const MapCheck found{v2::problems_of(map, groups)};
        map.validated = found.ok();
        // Has to come before the return, which moves the map out of the draft.
        if (watcher) watcher(map, found);
        // `map` is a reference into the draft, so without the move the whole map would be copied.
        if (map.validated || attempt + 1 == MAX_ATTEMPTS) return std::move(map);
    }
}
