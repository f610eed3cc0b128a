/*
 * Spreads the woods a map already has anew, as home groves of one size for the sides and as other
 * woods far from the pads. The old woods are remembered and cleared, steps are counted from each
 * side's ring over the bare ground, and pads, crossings and the ways between sides are reserved.
 * Home groves are planted next, and the far woods get the cells still owed. Both plantings read
 * the marks in reserved and planted, so the order in run() matters.
 */
#include "mapgen/v1/ground.h"
#include "mapgen/v1/steps.h"
#include "mapgen/walking.h"

namespace v1 {
namespace {

constexpr int32_t HOME_STEPS = 34;    // a side's own grove lies at most this far from its pad
constexpr int32_t OTHERS_STEPS = 44;  // and farther than this from everybody else's
constexpr int32_t FAR_STEPS = 42;     // all other woods lie farther than this from every pad
constexpr size_t GROVE_MOST = 230;
constexpr double CROSSING_CLEAR = 22.0;

class Forester {
public:
    Forester(MapData &map, int64_t seed) : map(map), random(RandomStream::FORESTS, seed) {}

    void run() {
        wooded.resize(map.terrain.size());
        size_t wood = 0;
        // The old places are kept because clear_all() overwrites the terrain, and plant_far()
        // later prefers to seed where woods stood.
        for (int32_t c = 0; c < map.cell_count(); ++c) wood += wooded[c] = map.terrain[c] == MapData::FOREST;
        if (wood == 0) return;
        clear_all();
        // Taken after clear_all(), so that the mask and the steps counted on it describe the
        // ground without its old woods.
        legal = mask_without_pads(map, passable_mask(map));
        for (const Vec2 start : map.starts) {
            rings.push_back(ring_cells(map, legal, start));
            walks.push_back(steps_from(legal, map.width, rings.back()));
        }
        reserved.resize(wooded.size());
        planted.resize(wooded.size());
        reserve_ground();
        // With 1000 cells of wood and 3 sides the share is 333, capped at 230. If all groves reach
        // that, 690 cells are used and 310 are left for the far woods.
        const size_t own = plant_home_groves(wood / map.starts.size());
        if (wood > own) plant_far(wood - own);
    }

private:
    MapData &map;
    RandomStream random;
    std::vector<uint8_t> wooded, legal, reserved, planted;
    std::vector<std::vector<int32_t>> rings, walks;  // per side

    void clear_all() {
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            if (!wooded[c]) continue;
            map.terrain[c] = MapData::GRASS;
            neighbours(map, c, [&](int32_t n) {
                if (is_water(map, n)) map.terrain[c] = MapData::SAND;
            });
        }
    }

    void reserve_way(const std::vector<int32_t> &way) {
        for (const int32_t c : way) reserved[c] = 1;
    }

    // Nothing grows on the pads, the fords and the ways between the sides.
    void reserve_ground() {
        for (const Vec2 start : map.starts)
            cells_near(map.width, map.position(map.cell_at(start)), 6.0, [&](int32_t c, Vec2) { reserved[c] = 1; });
        // The |= keeps marks that a pad or another crossing has already set on a cell beyond this
        // circle.
        for (const Vec2 crossing : map.crossings)
            cells_near(map.width, crossing, CROSSING_CLEAR, [&](int32_t c, Vec2 p) { reserved[c] |= p.distance_to(crossing) <= CROSSING_CLEAR; });
        // One search from the first side's ring serves all others. A ring it doesn't reach gives
        // -1, which makes an empty way and reserves nothing.
        const Ways ways = ways_from(map, legal, rings[0]);
        for (size_t p = 1; p < rings.size(); ++p) reserve_way(ways.way_from(ways.first_reached(rings[p])));
    }

    // A negative count rules a cell out for its own side but not for the others. A cell 30 steps
    // from its own ring is refused if another ring is 44 steps away, and accepted at 45. No cell
    // can therefore be home to two sides.
    bool is_home(size_t side, int32_t c) const {
        if (!legal[c] || !open_ground(map, c)) return false;
        for (size_t p = 0; p < walks.size(); ++p) {
            const int32_t steps = walks[p][c];
            if (p == side ? steps < 0 || steps > HOME_STEPS : steps >= 0 && steps <= OTHERS_STEPS) return false;
        }
        return true;
    }

    int32_t nearest_home(size_t side) const {
        int32_t best = -1;
        for (int32_t c = 0; c < map.cell_count(); ++c)
            if (!reserved[c] && is_home(side, c) && (best < 0 || walks[side][c] < walks[side][best])) best = c;
        return best;
    }

    // Spreads from a cell over all that `may` be wood, up to `most` cells.
    template <class F> std::vector<int32_t> grow(int32_t seed, size_t most, F &&may) {
        std::vector<int32_t> cells{seed};
        planted[seed] = 1;
        // Goes by index because push_back may move the elements. The seed is taken without asking
        // `may`, so at least one cell always comes back.
        for (size_t next = 0; next < cells.size(); ++next) {
            neighbours(map, cells[next], [&](int32_t c) {
                if (cells.size() >= most || planted[c] || !may(c)) return;
                planted[c] = 1;
                cells.push_back(c);
            });
        }
        return cells;
    }

    // As many cells for every side; how many in all.
    size_t plant_home_groves(size_t most) {
        std::vector<int32_t> seeds;
        for (size_t p = 0; p < rings.size(); ++p) {
            seeds.push_back(nearest_home(p));
            if (seeds[p] < 0) continue;
            const std::vector<int32_t> way = ways_from(map, legal, rings[p], {seeds[p]}).way_from(seeds[p]);
            // Leaves out the first cell, the seed itself, which must stay free for the grove to
            // start on.
            reserve_way({way.begin() + 1, way.end()});
        }
        std::vector<std::vector<int32_t>> groves(rings.size());
        size_t size = std::min(GROVE_MOST, most);
        for (size_t p = 0; p < rings.size(); ++p)
            if (seeds[p] >= 0 && reserved[seeds[p]]) seeds[p] = nearest_home(p);  // a later side's way leads over it
        for (size_t p = 0; p < rings.size(); ++p) {
            if (seeds[p] >= 0) groves[p] = grow(seeds[p], GROVE_MOST, [&](int32_t c) { return !reserved[c] && is_home(p, c); });
            // The smallest grove sets the size for all. A side without a seed has an empty grove,
            // so then nobody gets one and all the wood goes to plant_far().
            size = std::min(size, groves[p].size());
        }
        // Cells stand in the order they were reached, so cutting a grove to its first `size` cells
        // keeps it in one piece round its seed.
        for (const std::vector<int32_t> &grove : groves)
            for (size_t i = 0; i < size; ++i) map.terrain[grove[i]] = MapData::FOREST;
        return size * groves.size();
    }

    void plant_far(size_t wood) {
        std::vector<uint8_t> pool(wooded.size());
        std::vector<int32_t> cells, before;  // where woods can stand, and where they stood
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            if (planted[c] || reserved[c] || !open_ground(map, c) || !map.slope_walk_ok(c)) continue;
            if (std::any_of(walks.begin(), walks.end(), [&](const auto &walk) { return walk[c] >= 0 && walk[c] <= FAR_STEPS; })) continue;
            pool[c] = 1;
            cells.push_back(c);
            if (wooded[c]) before.push_back(c);
        }
        // With fewer places than cells owed, no far woods are planted at all. Otherwise the loop
        // below can place every cell, since each pass plants at least one.
        if (cells.size() < wood) return;
        const auto pick = [&](const std::vector<int32_t> &list) {
            if (list.empty()) return -1;
            const size_t offset = size_t(random.choice(int64_t(list.size())));
            for (size_t i = 0; i < list.size(); ++i)
                if (const int32_t c = list[(offset + i) % list.size()]; !planted[c]) return c;
            return -1;
        };
        while (wood > 0) {
            int32_t seed = pick(before);
            if (seed < 0) seed = pick(cells);
            if (seed < 0) return;
            // Never more than is still owed, or the unsigned subtraction below would wrap round.
            const size_t most = std::min(wood, size_t(70 + random.choice(141)));
            const std::vector<int32_t> grown = grow(seed, most, [&](int32_t c) { return pool[c] != 0; });
            for (const int32_t c : grown) map.terrain[c] = MapData::FOREST;
            wood -= grown.size();
        }
    }
};

}  // namespace

void share_forests(MapData &map, int64_t seed) { Forester(map, seed).run(); }

}  // namespace v1
