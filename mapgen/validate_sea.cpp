/*
 * Checks an island map: each start needs an island of its own with enough land, forest, dock
 * places and resources, and a dock on the same sea as the others. Land and dock places are worked
 * out once for the whole map, then each seat's island is flooded and its sites are counted against
 * it. The island check of a seat must come before its site check, and the look at neutral mines
 * comes last because it needs the islands of all seats. Failures are collected as text, beside a
 * report of the counts.
 */
#include "mapgen/validate_sea.h"

#include <array>

#include "mapgen/geometry.h"
#include "mapgen/walking.h"

namespace {

// Cells in x and z. The footprint is tried in this one position only and isn't turned.
constexpr GridPoint DOCK{4, 3};
// Water cells that the ring round the footprint must have at least.
constexpr size_t DOCK_WATER = 4;
constexpr int32_t MIN_LAND = 500, MIN_FOREST = 80, MIN_DOCKS = 12, MIN_FORAGE = 2, MIN_FISH = 2, MIN_NEUTRAL_MINES = 2;
constexpr float START_CLEAR_M = 14.0f, FISH_REACH_M = 110.0f;

// Filled from `map` alone; the masks are computed from it, so it has to stay the first member.
struct SeaCheck {
    const MapData &map;
    const std::vector<uint8_t> land = ValidateSea::land(map), docks = ValidateSea::dock_places(map), passable = passable_mask(map);
    std::vector<std::vector<uint8_t>> islands = {};  // per side
    std::vector<uint8_t> sea = {};                   // known once a side has a dock
    MapCheck found = {};
    Value::Ints land_cells = {}, forest_cells = {}, dock_sites = {}, fish_in_reach = {};  // per side

    // Joins words and numbers into one failure: "start ", 1, ": ", 40, " forest cells" becomes
    // "start 1: 40 forest cells".
    template <class... T> void add(const T &...words) {
        const auto text = [](const auto &word) {
            if constexpr (std::is_convertible_v<decltype(word), std::string>) return std::string(word);
            else return std::to_string(word);
        };
        found.failures.push_back((text(words) + ...));
    }

    void check_island(size_t seat) {
        const int32_t home = map.cell_at(map.starts[seat]);
        // Spreads over land, forest included, and not over shallows, so two islands joined only by
        // a ford count as separate.
        islands.push_back(reached_from(land, map.width, {home}));
        const std::vector<uint8_t> &island = islands.back();
        int32_t cells = 0, forest = 0, places = 0;
        int32_t dock_water = -1;
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            if (!island[c]) continue;
            ++cells;
            forest += map.terrain[c] == MapData::FOREST;
            places += docks[c];
            // The first water cell beside the first dock place stands for the seat's access to the
            // sea. `front` has something to return, as `docks` marks only cells whose list isn't
            // empty.
            if (docks[c] && dock_water < 0) dock_water = ValidateSea::dock_water(map, c).front();
        }
        land_cells.push_back(cells), forest_cells.push_back(forest), dock_sites.push_back(places);
        if (cells < MIN_LAND) add("start ", seat, ": island of ", cells, " cells");
        if (forest < MIN_FOREST) add("start ", seat, ": ", forest, " forest cells");
        if (places < MIN_DOCKS) add("start ", seat, ": ", places, " dock sites");
        // Looks back at earlier seats only, so each pair is reported once.
        for (size_t other = 0; other < seat; ++other)
            if (islands[other][home]) add("starts ", other, " and ", seat, " share an island");
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            if (map.position(c).distance_to(map.starts[seat]) > START_CLEAR_M || map.buildable(c)) continue;
            add("start ", seat, ": ground not clear at cell ", c);
            // One uncovered cell is enough; without this a bad start would give a failure for
            // every such cell.
            break;
        }
        if (dock_water < 0) return;
        // The first seat with a dock decides which body of water is the sea, and later seats must
        // have theirs on it. A seat without a dock has returned already and was reported for its
        // dock sites.
        if (sea.empty()) {
            std::vector<uint8_t> wet(land.size());
            for (int32_t c = 0; c < map.cell_count(); ++c) wet[c] = is_water(map, c);
            sea = reached_from(wet, map.width, {dock_water});
        }
        if (!sea[dock_water]) add("start ", seat, ": its dock water is cut off from the sea");
    }

    // Tests the cell and its eight neighbours. Rows and columns are checked apart, so a cell at
    // the left edge doesn't find a neighbour at the right edge of the row above.
    bool beside(int32_t c, const std::vector<uint8_t> &region) const {
        for (int32_t z = c / map.width - 1; z <= c / map.width + 1; ++z)
            for (int32_t x = c % map.width - 1; x <= c % map.width + 1; ++x)
                if (map.inside({x, z}) && region[map.cell({x, z})]) return true;
        return false;
    }

    void check_sites(size_t seat) {
        std::vector<uint8_t> open = land;
        // Walkers must stay on land: passable shallows are left out, and so is land that can't be
        // walked on.
        for (size_t c = 0; c < open.size(); ++c) open[c] = open[c] && passable[c];
        const std::vector<uint8_t> walk = reached_from(open, map.width, {map.cell_at(map.starts[seat])});
        std::array<int32_t, MapData::IRON + 1> counts{};
        for (size_t site = 0; site < map.resource_kind.size(); ++site) {
            const uint8_t kind = map.resource_kind[site];
            const Vec2 p = map.resource_position[site];
            const int32_t c = map.cell_at(p);
            const bool in_reach = p.distance_to(map.starts[seat]) <= FISH_REACH_M;
            // Fish are counted by straight distance and must lie in the shared sea; while no seat
            // has had a dock yet, any water will do. This comes before the island test, which fish
            // in the water would fail.
            if (kind == MapData::FISH) counts[kind] += in_reach && is_water(map, c) && (sea.empty() || sea[c]);
            else if (!islands[seat][c]) continue;
            else if (beside(c, walk)) ++counts[kind];
            else add("start ", seat, ": site ", site, " (kind ", int32_t(kind), ") has no work place a walker can reach");
        }
        fish_in_reach.push_back(counts[MapData::FISH]);
        if (counts[MapData::FORAGE] < MIN_FORAGE) add("start ", seat, ": ", counts[MapData::FORAGE], " forage sites");
        for (const int32_t mine : {MapData::STONE, MapData::GOLD, MapData::IRON})
            if (counts[mine] == 0) add("start ", seat, ": no site of kind ", mine);
        if (counts[MapData::FISH] < MIN_FISH) add("start ", seat, ": ", counts[MapData::FISH], " fish sites in reach");
    }

    void check_open_sea() {
        int32_t mines = 0;
        for (size_t site = 0; site < map.resource_kind.size(); ++site) {
            const int32_t c = map.cell_at(map.resource_position[site]);
            const bool owned = std::any_of(islands.begin(), islands.end(), [&](const auto &island) { return island[c] != 0; });
            // Neutral means on land that belongs to no start's island.
            mines += (map.resource_kind[site] == MapData::GOLD || map.resource_kind[site] == MapData::IRON) && land[c] && !owned;
        }
        if (mines < MIN_NEUTRAL_MINES) add(mines, " neutral gold or iron sites");
        for (size_t site = 0; site < map.resource_kind.size(); ++site)
            if (map.resource_kind[site] == MapData::FISH && !is_water(map, map.cell_at(map.resource_position[site])))
                add("fish site ", site, " is not in the water");
        found.report = {{"players", int64_t(map.starts.size())}, {"land_cells", land_cells}, {"forest_cells", forest_cells},
                        {"dock_sites", dock_sites}, {"fish_in_reach", fish_in_reach}, {"neutral_minerals", mines}};
    }
};

}  // namespace

// Relies on the order of the terrain values, with the land kinds numbered up to FOREST.
std::vector<uint8_t> ValidateSea::land(const MapData &map) {
    std::vector<uint8_t> land(map.terrain.size());
    for (size_t c = 0; c < land.size(); ++c) land[c] = map.terrain[c] <= MapData::FOREST;
    return land;
}

// `cell` is the corner with the lowest x and z. Returns the water in the ring round the footprint,
// corners included, or nothing if no dock fits; callers take an empty list as a no.
std::vector<int32_t> ValidateSea::dock_water(const MapData &map, int32_t cell) {
    const GridPoint at{cell % map.width, cell / map.width}, end{at.x + DOCK.x, at.z + DOCK.z};
    // `end` is one past the footprint, so being equal to the width still fits: on a map 128 wide,
    // a dock at x 124 covers 124 to 127.
    if (end.x > map.width || end.z > map.width) return {};
    std::vector<int32_t> found;
    for (int32_t z = at.z - 1; z <= end.z; ++z) {
        for (int32_t x = at.x - 1; x <= end.x; ++x) {
            if (!map.inside({x, z})) continue;
            const int32_t c = map.cell({x, z});
            if (x >= at.x && x < end.x && z >= at.z && z < end.z) {
                // One cell that can't be built on rules the place out, whatever water was found
                // before.
                if (!map.buildable(c)) return {};
            } else if (is_water(map, c)) {
                found.push_back(c);
            }
        }
    }
    return found.size() < DOCK_WATER ? std::vector<int32_t>() : found;
}

std::vector<uint8_t> ValidateSea::dock_places(const MapData &map) {
    std::vector<uint8_t> places(map.terrain.size());
    for (int32_t c = 0; c < map.cell_count(); ++c) places[c] = !dock_water(map, c).empty();
    return places;
}

// Seats are taken in order, since each is compared with the islands before it.
MapCheck ValidateSea::validate(const MapData &map) {
    SeaCheck check{map};
    for (size_t seat = 0; seat < map.starts.size(); ++seat) {
        check.check_island(seat);
        check.check_sites(seat);
    }
    check.check_open_sea();
    return check.found;
}
