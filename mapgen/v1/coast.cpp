/*
 * Builds a map with a sea along one edge, and checks the result. lay_coast draws the shoreline and
 * writes the water, limit_slopes lowers the land to gentle steps, place_coast_sites spreads the
 * resources, and finish_coast sets the water's surface and tops up the fish. The sites are tested
 * with buildable(), so terrain and slopes have to be final before they are placed. All random
 * choices come from the stream passed in, in a fixed order, so moving a draw changes every map
 * after it. check_coast only reads, and gathers its failures in words.
 */
#include "engine/core/contains.h"
#include "mapgen/v1/ground.h"
#include "mapgen/v1/steps.h"
#include "mapgen/validate_sea.h"
#include "mapgen/walking.h"

namespace v1 {
namespace {

constexpr size_t FISH_PER_START = 2;

// The sea lies along an edge: its points are told by how far along the edge and how far inland they lie.
Vec2 from_shore(const MapData &map, double along, double inland) {
    // On a map of 600 m with coast_side 1, the point 100 along and 20 inland is (580, 100).
    // to_shore undoes this exactly, so the cases of the two must change together.
    const float size = float(map.size_m), u = float(along), v = float(inland);
    switch (map.coast_side) {
        case 0: return {u, v};
        case 1: return {size - v, u};
        case 2: return {size - u, size - v};
        default: return {v, size - u};
    }
}
Vec2 to_shore(const MapData &map, Vec2 p) {
    const float size = float(map.size_m);
    switch (map.coast_side) {
        case 0: return p;
        case 1: return {p.z, size - p.x};
        case 2: return {size - p.x, size - p.z};
        default: return {size - p.z, p.x};
    }
}

// A bell-shaped cut into the land: depth is its reach inland at the middle, width how fast it
// narrows.
struct Bay {
    double at, depth, width;
};

void add_site(MapData &map, int32_t c, uint8_t kind, int32_t amount) {
    map.resource_position.push_back(map.position(c));
    map.resource_kind.push_back(kind);
    map.resource_amount.push_back(amount);
}

bool holds_site(const MapData &map, int32_t c) {
    const std::vector<Vec2> &sites = map.resource_position;
    return contains(sites, map.position(c));
}

// Where a site can stand: two in one cell would look like one.
bool free_ground(const MapData &map, int32_t c) { return map.buildable(c) && !holds_site(map, c); }

// Some free cell round a start, or -1; one draw of a bearing and of a distance.
int32_t cell_round(const MapData &map, RandomStream &random, Vec2 start, double farthest) {
    // The bearing is drawn in a statement of its own, before the distance. Both draws are spent
    // even when the cell turns out useless.
    const double bearing = random.between(0.0, DetMath::TAU);
    const Vec2 p = start + DetMath::from_angle(bearing) * random.between(12.0, farthest);
    // cell_at would move a point off the map to the border, and sites would pile up there.
    if (p.x < 1.0f || p.z < 1.0f || p.x >= float(map.size_m) || p.z >= float(map.size_m)) return -1;
    const int32_t c = map.cell_at(p);
    return free_ground(map, c) ? c : -1;
}

void place_home_sites(MapData &map, RandomStream &random, Vec2 start) {
    for (const uint8_t kind : {MapData::FORAGE, MapData::FORAGE, MapData::HERD, MapData::STONE, MapData::GOLD, MapData::IRON}) {
        // A kind that finds no place in 300 tries is left out. The amount is drawn only after a
        // hit, so the number of draws depends on the ground.
        for (int32_t tries = 0; tries < 300; ++tries) {
            const int32_t c = cell_round(map, random, start, kind == MapData::IRON ? 57.0 : 34.0);
            if (c < 0) continue;
            const bool mine = kind >= MapData::STONE;
            add_site(map, c, kind, int32_t(random.between(mine ? 1450.0 : 580.0, mine ? 1550.0 : 620.0)));
            break;
        }
    }
}

void place_contested_sites(MapData &map, RandomStream &random) {
    constexpr int32_t AMOUNT = 2400;
    constexpr double CLEAR = 81.0;
    for (const uint8_t kind : {MapData::FORAGE, MapData::HERD, MapData::STONE, MapData::GOLD, MapData::IRON, MapData::STONE,
                               MapData::GOLD, MapData::IRON}) {
        for (int32_t tries = 0; tries < 3000; ++tries) {
            const double x = random.between(1.0, map.size_m - 1.0);
            const double z = random.between(1.0, map.size_m - 1.0);
            const Vec2 p{float(x), float(z)};
            // The cheap test on distance keeps these sites out of the reach of the home sites,
            // which lie within 57 m of their start.
            if (!away_from_starts(map, p, CLEAR) || !free_ground(map, map.cell_at(p))) continue;
            add_site(map, map.cell_at(p), kind, AMOUNT);
            break;
        }
    }
    std::vector<int32_t> sea;
    // One fishing ground goes to the open sea. With no water far enough from the starts, neither
    // the site nor the draw happens.
    for (int32_t c = 0; c < map.cell_count(); ++c)
        if (is_water(map, c) && away_from_starts(map, map.position(c), CLEAR)) sea.push_back(c);
    if (!sea.empty()) add_site(map, sea[size_t(random.choice(int64_t(sea.size())))], MapData::FISH, AMOUNT);
}

void place_start_food(MapData &map, RandomStream &random, Vec2 start) {
    for (size_t site = 0; site < map.resource_kind.size(); ++site) {
        // Home food lies within 34 m of its start before it is moved to the middle of a cell, so
        // 40 m catches all of it. The amounts drawn earlier are overwritten, which evens out the
        // sides.
        if (map.resource_position[site].distance_to(start) > 40.0f) continue;
        if (map.resource_kind[site] == MapData::FORAGE) map.resource_amount[site] = 800;
        if (map.resource_kind[site] == MapData::HERD) map.resource_amount[site] = 1000;
    }
    for (int32_t tries = 0; tries < 1000; ++tries) {
        const int32_t c = cell_round(map, random, start, 34.0);
        // Leaves after the first free cell: each start gets one more forage site at most.
        if (c >= 0) return add_site(map, c, MapData::FORAGE, 800);
    }
}

}  // namespace

void lay_coast(MapData &map, RandomStream &random) {
    constexpr double START_CLEAR = 61.0;
    // Three to five bays.
    std::vector<Bay> bays(size_t(3 + random.choice(3)));
    for (Bay &bay : bays) {
        bay.at = random.between(0.0, map.size_m);
        bay.depth = random.between(65.0, 115.0);
        bay.width = random.between(4.0, 9.0);
    }
    map.coast_side = int32_t(random.choice(4));
    const double phase = random.between(0.0, DetMath::TAU);
    for (int32_t column = 0; column < map.width; ++column) {
        const double along = 2.0 * column + 1.0;
        // Without a bay the sea is only 1.1 to 1.5 m deep inland, which still fills the first row
        // of cells.
        double depth = 1.3 + 0.2 * DetMath::sine(along / 5.0 + phase);
        for (const Bay &bay : bays) {
            const double out = (along - bay.at) / bay.width;
            // A bay 100 m deep and 5 m wide adds 100 m at its middle, about 37 m at 5 m aside and
            // about 2 m at 10 m aside.
            depth += bay.depth * DetMath::exponential(-out * out);
        }
        for (const Vec2 start : map.starts) {
            const Vec2 at = to_shore(map, start);
            const double aside = std::fabs(at.x - along);
            // Keeps the shore outside a circle of 61 m round the start. For a start 80 m inland
            // the limit is 19 m straight before it, and 20 m at 11 m aside, where the root is 60.
            // It doesn't fall below 2 m, so the strip along the edge survives.
            if (aside < START_CLEAR) depth = std::min(depth, std::max(2.0, at.z - std::sqrt(START_CLEAR * START_CLEAR - aside * aside)));
        }
        map.coastline.push_back(from_shore(map, along, depth));
        // Fills the column from the edge inward without a gap, and row 0 in any case, so that the
        // bays are joined along the edge. At a depth of 20 m the cells at 19 and 21 m become
        // shallow and those up to 17 m deep.
        for (int32_t row = 0; row <= int32_t(depth / 2.0); ++row) {
            const double inland = 2.0 * row + 1.0;
            map.terrain[map.cell_at(from_shore(map, along, inland))] = inland > depth - 2.0 ? MapData::SHALLOW : MapData::DEEP;
        }
    }
    lay_sand(map);
}

// Down to what can be built on.
void limit_slopes(MapData &map) {
    // In quanta this is 43.52, so two neighbours differ by 44 at most after rounding down, which
    // is just what step_build_ok allows.
    constexpr double STEP = 0.68;
    const int32_t w = map.width, n = map.cell_count();
    const auto limit = [&](int32_t c, int32_t by) { map.height[c] = float(std::min(double(map.height[c]), map.height[by] + STEP)); };
    // Heights only sink. This pass carries low ground towards +x and +z, the next one back towards
    // -x and -z; together they reach every direction. Heights of 0, 3, 3 in a row become 0, 0.68,
    // 1.36.
    for (int32_t c = 0; c < n; ++c) {
        if (c % w > 0) limit(c, c - 1);
        if (c >= w) limit(c, c - w);
    }
    for (int32_t c = n - 1; c >= 0; --c) {
        if (c % w + 1 < w) limit(c, c + 1);
        if (c + w < n) limit(c, c + w);
    }
}

void place_coast_sites(MapData &map, RandomStream &random) {
    // The home sites come first and so have the first pick of the ground. The food comes last
    // because it rewrites amounts of sites already there.
    for (const Vec2 start : map.starts) place_home_sites(map, random, start);
    place_contested_sites(map, random);
    for (const Vec2 start : map.starts) place_start_food(map, random, start);
}

// Water on the sea, and fish near every side.
void finish_coast(MapData &map, int32_t players) {
    constexpr float SPACING = 14.0f;
    std::vector<Vec2> fish;
    for (size_t site = 0; site < map.resource_kind.size(); ++site)
        if (map.resource_kind[site] == MapData::FISH) fish.push_back(map.resource_position[site]);
    std::vector<int32_t> sea;
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        // Water stands 0.12 m above its bed. On dry land the surface equals the ground, which
        // makes water_depth zero there.
        map.water_surface[c] = is_water(map, c) ? float(map.height[c] + 0.12) : map.height[c];
        if (is_water(map, c)) sea.push_back(c);
    }
    map.sync_metadata(players, "Coast");

    const size_t wanted = size_t(players) * FISH_PER_START;
    for (const Vec2 start : map.starts) {
        std::stable_sort(sea.begin(), sea.end(), [&](int32_t a, int32_t b) {
            const float near = map.position(a).distance_squared_to(start), far = map.position(b).distance_squared_to(start);
            // The cell number breaks ties, so the order doesn't depend on how the previous start
            // left the list.
            return near != far ? near < far : a < b;
        });
        size_t own = 0;
        for (const int32_t c : sea) {
            // Fish already in the sea count towards the total. With two players and one such site,
            // four are wanted: the first start gets two of its own and the second one.
            if (fish.size() >= wanted || own == FISH_PER_START) break;
            const Vec2 p = map.position(c);
            if (std::any_of(fish.begin(), fish.end(), [&](Vec2 other) { return other.distance_to(p) < SPACING; })) continue;
            add_site(map, c, MapData::FISH, 900);
            fish.push_back(p);
            ++own;
        }
    }
}

MapCheck check_coast(const MapData &map) {
    constexpr int32_t MIN_DOCKS = 3;
    const int64_t players = int64_t(map.starts.size()), wanted = players * int64_t(FISH_PER_START);
    MapCheck found;
    Value::Dict &report = found.report = {{"players", players}, {"sea_cells", 0}, {"sea_bodies", 0}, {"sea_touches_edge", false},
                                          {"starts_connected_by_land", false}, {"dock_sites", Value::Ints()}, {"fish_in_sea", 0},
                                          {"fish_required", wanted}};
    const auto fail = [&](const std::string &words) { found.failures.push_back(words); };

    std::vector<uint8_t> sails(map.terrain.size());
    // Here any water counts, fords or not, unlike in MapData::sails.
    for (int32_t c = 0; c < map.cell_count(); ++c) sails[c] = is_water(map, c);
    const auto first = std::find(sails.begin(), sails.end(), 1);
    // Everything below needs a first water cell to flood from. The report keeps its starting
    // values in this case.
    if (first == sails.end()) return fail("no sea at all"), found;

    const std::vector<uint8_t> sea = reached_from(sails, map.width, {int32_t(first - sails.begin())});
    // The flood began at the first water cell, so the first difference is a water cell it didn't
    // reach: the start of a second body.
    const auto cut = std::mismatch(sails.begin(), sails.end(), sea.begin()).first;
    const bool whole = cut == sails.end();
    if (!whole) fail("the sea is cut into more than one body at cell " + std::to_string(cut - sails.begin()));
    // If the sea is cut, the count stops at the cell where that was noticed, and 2 bodies stands
    // for two or more.
    report["sea_cells"] = int64_t(std::count(sails.begin(), whole ? cut : cut + 1, 1));
    report["sea_bodies"] = whole ? 1 : 2;
    bool at_edge = false;
    for (int32_t i = 0, w = map.width; i < w; ++i) at_edge = at_edge || sea[i] || sea[(w - 1) * w + i] || sea[i * w] || sea[i * w + w - 1];
    if (!at_edge) fail("the sea does not touch the map edge");
    report["sea_touches_edge"] = at_edge;

    const std::vector<uint8_t> ground = ValidateSea::land(map);
    std::vector<std::vector<uint8_t>> lands;
    bool connected = true;
    for (size_t seat = 0; seat < map.starts.size(); ++seat) {
        const int32_t home = map.cell_at(map.starts[seat]);
        lands.push_back(reached_from(ground, map.width, {home}));
        // Measured against the land of the first start; one flood for each seat is kept for
        // counting docks below.
        if (lands[0][home]) continue;
        connected = false;
        fail("start " + std::to_string(seat) + " is not connected to the others by land");
    }
    report["starts_connected_by_land"] = connected;
    const std::vector<uint8_t> docks = ValidateSea::dock_places(map);
    Value::Ints dock_sites;
    for (size_t seat = 0; seat < lands.size(); ++seat) {
        int32_t count = 0;
        // A dock place counts for a seat only if it lies on land that seat can reach. Seats joined
        // by land count the same places.
        for (size_t c = 0; c < docks.size(); ++c) count += docks[c] && lands[seat][c];
        dock_sites.push_back(count);
        if (count < MIN_DOCKS) fail("start " + std::to_string(seat) + ": " + std::to_string(count) + " dock sites");
    }
    report["dock_sites"] = dock_sites;
    int64_t fish = 0;
    for (size_t site = 0; site < map.resource_kind.size(); ++site) {
        if (map.resource_kind[site] != MapData::FISH) continue;
        const int32_t c = map.cell_at(map.resource_position[site]);
        // Fish must lie in the body found first. Water outside it and dry land are told apart in
        // the message.
        if (sea[c]) ++fish;
        else fail("fish site " + std::to_string(site) + (sails[c] ? " is outside the sea" : " is not in the water"));
    }
    report["fish_in_sea"] = fish;
    if (fish < wanted) fail(std::to_string(fish) + " fish sites in the sea, " + std::to_string(wanted) + " wanted");
    return found;
}

}  // namespace v1
