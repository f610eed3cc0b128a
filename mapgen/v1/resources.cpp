/*
 * Puts the sites to gather on a land map whose ground, woods and starts already stand. Prospector
 * first works out how far everybody walks to each cell, then chooses cells by those walks and by
 * straight distance. Homes are served first, side by side, then the contested sites, then one
 * shoal of fish. These steps share one random stream and one record of used cells, so changing
 * their order changes the map that a seed gives.
 */
#include "mapgen/v1/ground.h"
#include "mapgen/v1/steps.h"
#include "mapgen/walking.h"

namespace v1 {
namespace {

constexpr int32_t SHARE_STEPS = 40;  // 80 m: the ground of a side
constexpr int32_t CONTESTED_AMOUNT = 2400;
constexpr double CONTESTED_CLEAR = 81.0;

struct HomeSite {
    uint8_t kind;
    double metres;   // at most, from the start
    int32_t amount;  // about 1500 for 0
};
constexpr HomeSite HOME[] = {{MapData::FORAGE, 40, 800}, {MapData::FORAGE, 40, 800}, {MapData::FORAGE, 40, 800}, {MapData::HERD, 40, 1000},
                             {MapData::STONE, 34, 0},    {MapData::GOLD, 34, 0},     {MapData::IRON, 57, 0}};
constexpr uint8_t CONTESTED[] = {MapData::FORAGE, MapData::HERD, MapData::STONE, MapData::GOLD,
                                 MapData::IRON,   MapData::STONE, MapData::GOLD, MapData::IRON};

class Prospector {
public:
    // `free` is made from `passable`, which works because the members are declared in that order.
    Prospector(MapData &map, int64_t seed)
        : map(map), random(RandomStream::RESOURCES, seed), passable(passable_mask(map)), free(mask_without_pads(map, passable)),
          used(map.terrain.size()) {
        for (const Vec2 start : map.starts) walks.push_back(steps_from(free, map.width, ring_cells(map, free, start)));
        for (int32_t c = 0; c < map.cell_count(); ++c)
            if (free[c] && map.buildable(c)) ground.push_back(c);
    }

    // Both limits must hold: a cell 30 m from the start is left out if the way there takes 45
    // steps. A kind that finds no cell is skipped without a word.
    void place_home(size_t side) {
        for (const HomeSite &site : HOME) {
            std::vector<int32_t> cells;
            for (const int32_t c : ground) {
                const double metres = map.position(c).distance_to(map.starts[side]);
                if (walks[side][c] >= 0 && walks[side][c] <= SHARE_STEPS && metres >= 12.0 && metres <= site.metres) cells.push_back(c);
            }
            const int32_t c = pick(cells);
            if (c >= 0) add(c, site.kind, site.amount > 0 ? site.amount : int32_t(random.between(1450.0, 1550.0)));
        }
    }

    // Far from everybody, yet somebody can walk there.
    void place_contested() {
        // Nobody reaches a cell whose least walk is -1, and -1 fails this test as well, so one
        // comparison drops both near and cut-off cells.
        std::vector<int32_t> cells;
        for (const int32_t c : ground)
            if (away_from_starts(map, map.position(c), CONTESTED_CLEAR) && least_walk(c) > SHARE_STEPS) cells.push_back(c);
        for (const uint8_t kind : CONTESTED) {
            const int32_t c = pick(cells);
            if (c < 0) continue;
            add(c, kind, CONTESTED_AMOUNT);
            // `used` would keep the cell from being taken again, but pick would then pass its
            // chance on to the next cell in the list.
            cells.erase(std::find(cells.begin(), cells.end(), c));
        }
    }

    void place_fish() {
        std::vector<int32_t> cells;
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            if (!is_water(map, c) || !away_from_starts(map, map.position(c), CONTESTED_CLEAR)) continue;
            int32_t least = -1;
            // site_route is compared in metres, while the walks count steps, hence the factor
            // below. Fish without any route keep `least` at -1 and drop out.
            for (const std::vector<int32_t> &walk : walks) {
                const int32_t metres = site_route(map, passable, walk, map.position(c), MapData::FISH);
                if (metres >= 0 && (least < 0 || metres < least)) least = metres;
            }
            if (least > SHARE_STEPS * MapData::CELL_METRES) cells.push_back(c);
        }
        if (const int32_t c = pick(cells); c >= 0) add(c, MapData::FISH, CONTESTED_AMOUNT);
    }

private:
    MapData &map;
    RandomStream random;
    const std::vector<uint8_t> passable, free;
    std::vector<uint8_t> used;
    std::vector<std::vector<int32_t>> walks;  // per side
    std::vector<int32_t> ground;              // where a site can stand

    int32_t least_walk(int32_t c) const {
        int32_t least = -1;
        for (const std::vector<int32_t> &walk : walks)
            if (walk[c] >= 0 && (least < 0 || walk[c] < least)) least = walk[c];
        return least;
    }

    // Some cell of the list that holds nothing yet, or -1.
    int32_t pick(const std::vector<int32_t> &cells) {
        if (cells.empty()) return -1;
        // Starts at a random place and goes round the list once: with 5 cells and offset 3 it
        // tries 3, 4, 0, 1, 2. An empty list returns before anything is drawn.
        const size_t offset = size_t(random.choice(int64_t(cells.size())));
        for (size_t i = 0; i < cells.size(); ++i)
            if (const int32_t c = cells[(offset + i) % cells.size()]; !used[c]) return c;
        return -1;
    }

    void add(int32_t c, uint8_t kind, int32_t amount) {
        used[c] = 1;
        map.resource_position.push_back(map.position(c));
        map.resource_kind.push_back(kind);
        map.resource_amount.push_back(amount);
    }
};

}  // namespace

void place_resources(MapData &map, int64_t seed) {
    Prospector prospector(map, seed);
    for (size_t side = 0; side < map.starts.size(); ++side) prospector.place_home(side);
    prospector.place_contested();
    prospector.place_fish();
}

}  // namespace v1
