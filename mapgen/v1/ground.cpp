/*
 * Gives the map generators their shared ground work: masks, breadth-first ways, lakes, sand and
 * the clearing of woods. ways_from() stores for each reached cell the one it was reached from, and
 * way_from() follows these links back to a source. clear_ways() joins the two to cut paths from
 * the first start to the others. Neighbours are the four cells beside a cell, visited in a fixed
 * order, which also settles which of several equally short ways is found.
 */
#include "mapgen/v1/ground.h"

#include "engine/core/contains.h"
#include "mapgen/walking.h"

namespace v1 {

// Compares columns and rows apart, which makes a square. With 2 cells and a start in column 10,
// row 10, the cell in column 12, row 8 counts and the one in column 13 doesn't.
bool beside_start(const MapData &map, int32_t c, int32_t cells) {
    return std::any_of(map.starts.begin(), map.starts.end(), [&](Vec2 start) {
        const int32_t middle = map.cell_at(start);
        return std::abs(c % map.width - middle % map.width) <= cells && std::abs(c / map.width - middle / map.width) <= cells;
    });
}

std::vector<uint8_t> clearable_mask(const MapData &map) {
    std::vector<uint8_t> open(map.terrain.size());
    for (int32_t c = 0; c < map.cell_count(); ++c)
        open[c] = map.terrain[c] != MapData::DEEP && map.terrain[c] != MapData::ROCK && map.slope_walk_ok(c);
    return open;
}

// The order of the list decides, not the length of the way.
int32_t Ways::first_reached(const std::vector<int32_t> &cells) const {
    for (const int32_t c : cells)
        if (reached(c)) return c;
    return -1;
}

std::vector<int32_t> Ways::way_from(int32_t c) const {
    std::vector<int32_t> way;
    // Both SOURCE and UNSEEN are negative and end the walk. Called with -1 it returns an empty
    // way, and for a cell that isn't reached just that cell.
    for (; c >= 0; c = back[c]) way.push_back(c);
    return way;
}

Ways ways_from(const MapData &map, const std::vector<uint8_t> &open, const std::vector<int32_t> &sources,
               const std::vector<int32_t> &goals) {
    Ways ways{std::vector<int32_t>(open.size(), Ways::UNSEEN)};
    std::vector<int32_t> queue;
    queue.reserve(open.size());
    const auto reach = [&](int32_t c, int32_t from) {
        // Each cell enters the queue once, so the first and shortest link stays and sources listed
        // twice do no harm.
        if (ways.reached(c)) return;
        ways.back[c] = from;
        queue.push_back(c);
    };
    for (const int32_t source : sources) reach(source, Ways::SOURCE);
    for (size_t next = 0; next < queue.size(); ++next) {
        const int32_t from = queue[next];
        // Tested when a cell leaves the queue, so cells queued before the goal stay marked as
        // reached. Without goals the search runs until nothing is left.
        if (contains(goals, from)) {
            ways.goal = from;
            break;
        }
        neighbours(map, from, [&](int32_t c) {
            if (open[c]) reach(c, from);
        });
    }
    return ways;
}

std::vector<int32_t> ring_of(const MapData &map, Vec2 start) {
    return ring_cells(map, std::vector<uint8_t>(map.terrain.size(), 1), start);
}

std::vector<int32_t> lobed_cells(const MapData &map, Vec2 centre, double radius, double phase) {
    std::vector<int32_t> cells;
    // The lobes reach at most 1 + 0.19 + 0.09 = 1.28 radii, so a search out to 1.3 misses none of
    // them.
    cells_near(map.width, centre, 1.3 * radius, [&](int32_t c, Vec2 at) {
        const Vec2 offset = at - centre;
        if (offset.length() < radius * lobes(offset, phase, 0.19)) cells.push_back(c);
    });
    return cells;
}

void flood_lake(MapData &map, const std::vector<int32_t> &cells, Vec2 centre) {
    // Needs at least one cell. If the lowest ground is 5.0, the surface lies at 4.6 and the bed at
    // 3.6.
    float lowest = map.height[cells.front()];
    for (const int32_t c : cells) lowest = std::min(lowest, map.height[c]);
    const double surface = lowest - 0.4;
    for (const int32_t c : cells) {
        map.terrain[c] = MapData::DEEP;
        map.height[c] = float(std::min(double(map.height[c]), surface - 1.0));
        map.water_surface[c] = float(surface);
    }
    map.lake_centres.push_back(centre);
}

void lay_sand(MapData &map) {
    const std::vector<uint8_t> before = map.terrain;
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        if (is_water(before[c])) continue;
        neighbours(map, c, [&](int32_t n) {
            if (is_water(before[n])) map.terrain[c] = MapData::SAND;
        });
    }
}

void level_dry_surface(MapData &map) {
    for (int32_t c = 0; c < map.cell_count(); ++c)
        if (!is_water(map, c)) map.water_surface[c] = map.height[c];
}

void remove_small_forests(MapData &map, size_t least) {
    std::vector<uint8_t> seen(map.terrain.size());
    std::vector<int32_t> wood;
    for (int32_t first = 0; first < map.cell_count(); ++first) {
        if (seen[first] || map.terrain[first] != MapData::FOREST) continue;
        seen[first] = 1;
        wood.assign(1, first);
        for (size_t next = 0; next < wood.size(); ++next) {
            neighbours(map, wood[next], [&](int32_t c) {
                if (!seen[c] && map.terrain[c] == MapData::FOREST) seen[c] = 1, wood.push_back(c);
            });
        }
        // With `least` 16, a wood of 15 cells goes and one of 16 stays. Woods that touch only at a
        // corner count as two.
        if (wood.size() >= least) continue;
        for (const int32_t c : wood) map.terrain[c] = MapData::GRASS;
    }
}

void clear_ways(MapData &map) {
    const std::vector<uint8_t> clearable = clearable_mask(map);
    std::vector<int32_t> sources = ring_cells(map, clearable, map.starts[0]);
    const int32_t home = map.cell_at(map.starts[0]);
    // The pads are masked out of the search, but a source needn't be open, so the start's own cell
    // can still be one.
    if (clearable[home]) sources.push_back(home);
    // Woods are open in this mask and cost nothing extra, so the ways are the shortest by steps,
    // with or without trees on them.
    const Ways ways = ways_from(map, mask_without_pads(map, clearable), sources);
    for (size_t p = 1; p < map.starts.size(); ++p)
        for (const int32_t c : ways.way_from(ways.first_reached(ring_of(map, map.starts[p]))))
            if (map.terrain[c] == MapData::FOREST) map.terrain[c] = MapData::GRASS;
}

}  // namespace v1
