/*
 * Looks a finished map over and puts into words whatever breaks its rules; an empty list means
 * that it passes. Ground holds the masks, the rings round the towns and the list of problems that
 * the checks add to. Maps of islands are checked for teams kept apart by sea and for shores where
 * boats can land, other maps for ways on foot between all seats. Both then count what lies near
 * each start, and maps with a sea must also offer every seat a dock with fish.
 */
#include <cstdio>

#include "mapgen/geometry.h"
#include "mapgen/v2/steps.h"
#include "mapgen/walking.h"

namespace v2 {
namespace {

constexpr GridPoint DOCK{4, 3};                       // cells
constexpr int32_t DOCK_RING = 4;                      // cells of water that a dock needs beside it
// The first is measured from the start to the middle of the dock, the second from there to the
// water where the fish are.
constexpr double DOCK_NEAR = 120.0, DOCK_FISH_NEAR = 80.0;  // metres
constexpr int32_t LANDING_MIN = 6, DOCK_SITES_MIN = 12;     // of a side's island
// KIT_WALK is in metres along the route, unlike KIT_RADIUS, which is measured in a straight line.
constexpr int32_t KIT_MINES = 5, KIT_FOOD = 4, KIT_WALK = 80;

// The numbers must match the format's placeholders, as with printf. Text beyond 159 characters is
// cut off.
template <class... Numbers> std::string text(const char *format, Numbers... numbers) {
    char line[160];
    std::snprintf(line, sizeof line, format, numbers...);
    return line;
}

// What both kinds of check begin with.
struct Ground {
    const MapData &map;
    const std::vector<uint8_t> passable;
    const std::vector<uint8_t> free;  // with the towns standing
    std::vector<std::vector<int32_t>> rings;
    std::vector<std::string> problems;

    explicit Ground(const MapData &map)
        : map(map), passable(passable_mask(map)), free(mask_without_pads(map, passable)) {
        for (const Vec2 start : map.starts) {
            // A bad pad is noted but its ring is still added, so that `rings` keeps one entry per
            // seat.
            if (!pad_ok(map, start)) problems.push_back("town-centre pad buildable");
            rings.push_back(ring_cells(map, passable, start));
        }
    }

    int32_t seats() const { return int32_t(map.starts.size()); }
    std::vector<int32_t> walk(int32_t seat, int32_t limit = -1) const {
        return steps_from(free, map.width, rings[seat], limit);
    }
    // One cell of the ring is enough. The pad itself can't be asked, since `free` leaves out the
    // ground under the towns.
    bool meets(int32_t seat, const std::vector<int32_t> &walk) const {
        return std::any_of(rings[seat].begin(), rings[seat].end(), [&](int32_t c) { return walk[c] >= 0; });
    }
    int32_t route(const std::vector<int32_t> &walk, size_t site) const {
        return site_route(map, passable, walk, map.resource_position[site], map.resource_kind[site]);
    }
    // One walk that gets there is enough, whoever's it is. check_land passes a walk for every
    // seat, check_islands one for every team.
    bool reached(const std::vector<std::vector<int32_t>> &walks, size_t site) const {
        return std::any_of(walks.begin(), walks.end(), [&](const auto &walk) { return route(walk, site) >= 0; });
    }

    void check_kit(int32_t seat, const std::vector<int32_t> &walk) {
        int32_t mines = 0, food = 0;
        for (size_t site = 0; site < map.resource_position.size(); ++site) {
            const uint8_t kind = map.resource_kind[site];
            // Fish count for neither total; harbours are checked for them separately.
            if (kind == MapData::FISH || map.resource_position[site].distance_to(map.starts[seat]) > KIT_RADIUS) continue;
            const int32_t metres = route(walk, site);
            // Without a route `metres` is negative, which would pass as a short walk if it weren't
            // refused here.
            if (metres < 0 || metres > KIT_WALK) continue;
            // Forage and herds are food, and whatever else is left counts as a mine. A seat with 5
            // mines and 3 food fails, as it needs 4.
            ++(kind == MapData::FORAGE || kind == MapData::HERD ? food : mines);
        }
        if (mines < KIT_MINES || food < KIT_FOOD)
            problems.push_back(text("seat %d kit whole (mines %d, food %d)", seat, mines, food));
    }
    void unreachable(size_t site) {
        problems.push_back(text("site %d (kind %d) reachable", int(site), int(map.resource_kind[site])));
    }
};

// Water that a boat can reach from a shore on the first side's walk.
std::vector<uint8_t> boat_water(const MapData &map, const std::vector<int32_t> &walk) {
    std::vector<uint8_t> water(map.terrain.size());
    std::vector<int32_t> shores;
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        water[c] = is_water(map, c);
        // The test inside is true for neighbours that don't matter: water, or land that the walk
        // never reached. A cell is therefore a shore as soon as one neighbour is dry and has been
        // walked, and a lake on cut-off land starts nothing.
        if (water[c] && !map.all_neighbours(c, [&](int32_t n) { return is_water(map, n) || walk[n] < 0; })) shores.push_back(c);
    }
    return reached_from(water, map.width, shores);
}

struct Dock {
    GridPoint at;  // its lowest corner
    // Two opposite corners are enough for a rectangle: from {10, 10} the other one is {13, 12}.
    bool inside(const MapData &map) const { return map.inside(at) && map.inside({at.x + DOCK.x - 1, at.z + DOCK.z - 1}); }
    // In metres, with cells of 2 m: a dock at {10, 10} has its middle at {24, 23}.
    Vec2 centre() const { return {float(2 * at.x + DOCK.x), float(2 * at.z + DOCK.z)}; }

    template <class F> bool all_cells(const MapData &map, F &&ok) const {
        for (int32_t z = at.z; z < at.z + DOCK.z; ++z)
            for (int32_t x = at.x; x < at.x + DOCK.x; ++x)
                if (!ok(map.cell({x, z}))) return false;
        return true;
    }
    // The cells round it that the mask has.
    std::vector<int32_t> ring(const MapData &map, const std::vector<uint8_t> &mask) const {
        // At most 18 cells, corners included: 6 by 5 less the 12 under the dock. Cells beyond the
        // map's edge are left out, so a dock at the edge has fewer.
        std::vector<int32_t> cells;
        for (int32_t z = at.z - 1; z <= at.z + DOCK.z; ++z)
            for (int32_t x = at.x - 1; x <= at.x + DOCK.x; ++x) {
                const bool under = x >= at.x && x < at.x + DOCK.x && z >= at.z && z < at.z + DOCK.z;
                if (!under && map.inside({x, z}) && mask[map.cell({x, z})]) cells.push_back(map.cell({x, z}));
            }
        return cells;
    }
};

// Where a side could build its dock and fish from it. Ships keep off the fords, so this asks where they sail.
class Harbours {
public:
    // `site` and `fish` are copied from `sails` while it still holds only zeros, so they start out
    // empty and of the same size.
    explicit Harbours(const MapData &map) : map(map), sails(map.terrain.size()), site(sails), fish(sails), seen(sails.size()) {
        for (int32_t c = 0; c < map.cell_count(); ++c) sails[c] = map.sails(c);
        for (size_t i = 0; i < map.resource_position.size(); ++i) {
            const int32_t c = map.cell_at(map.resource_position[i]);
            site[c] = 1;
            if (map.resource_kind[i] == MapData::FISH) fish[c] = 1;
        }
    }

    // Whether a dock near this start has fish in its water.
    bool serves(Vec2 start) {
        // A dock place borders on many cells of the shore, so each is judged once. The marks
        // belong to one start, because the distance does too.
        std::vector<uint8_t> tried(sails.size());
        // 64 cells each way. The 8 m to spare are for shores that lie a little farther out than
        // the middle of their dock.
        const int32_t reach = int32_t((DOCK_NEAR + 8.0) / 2.0);
        const int32_t middle = map.cell_at(start);
        const GridPoint from{middle % map.width, middle / map.width};
        for (int32_t z = std::max(0, from.z - reach); z <= std::min(map.width - 1, from.z + reach); ++z) {
            for (int32_t x = std::max(0, from.x - reach); x <= std::min(map.width - 1, from.x + reach); ++x) {
                const int32_t shore = map.cell({x, z});
                // A shore is water for ships with dry land next to it. A ford beside it is water
                // too and doesn't make it one.
                if (!sails[shore] || map.all_neighbours(shore, [&](int32_t n) { return sails[n] || is_water(map, n); }))
                    continue;
                // All places whose footprint or ring holds this cell of the shore.
                for (int32_t az = z - 3; az <= z + 1; ++az) {
                    // At x - 4 the dock ends just before this cell and its ring holds it; at x + 1
                    // the ring holds it from the other side. The rows work likewise with a depth
                    // of 3.
                    for (int32_t ax = x - 4; ax <= x + 1; ++ax) {
                        const Dock dock{{ax, az}};
                        if (!dock.inside(map) || tried[map.cell(dock.at)]) continue;
                        tried[map.cell(dock.at)] = 1;
                        // The cheapest question comes first, and the search through the water is
                        // left for docks that fit.
                        if (dock.centre().distance_to(start) <= DOCK_NEAR && fits(dock) && fish_near(dock)) return true;
                    }
                }
            }
        }
        return false;
    }

private:
    bool fits(const Dock &dock) const {
        // The ground must be free of sites and fit for a shore building, and 4 cells of the ring
        // must be water for ships.
        return dock.all_cells(map, [&](int32_t c) { return !site[c] && map.shore_buildable(c); }) &&
               int32_t(dock.ring(map, sails).size()) >= DOCK_RING;
    }
    // Spreads from the water round the dock until it meets fish, so fish behind a spit of land
    // count only if ships can sail round within 80 m of the dock.
    bool fish_near(const Dock &dock) {
        queue.clear();
        // A new number for each search makes all old marks in `seen` void without clearing them.
        // It is raised before use, so the zeros at the beginning never match.
        ++round;
        bool found = false;
        const auto reach = [&](int32_t c) {
            if (seen[c] == round) return;
            seen[c] = round;
            queue.push_back(c);
            found = found || fish[c];
        };
        for (const int32_t c : dock.ring(map, sails)) reach(c);
        // The queue grows while it is read, which is why this goes by index.
        for (size_t next = 0; next < queue.size() && !found; ++next)
            map.all_neighbours(queue[next], [&](int32_t n) {
                if (sails[n] && map.position(n).distance_to(dock.centre()) <= DOCK_FISH_NEAR) reach(n);
                // Returning false would end the look round this cell early.
                return true;
            });
        return found;
    }

    const MapData &map;
    std::vector<uint8_t> sails, site, fish;
    std::vector<int32_t> seen, queue;
    int32_t round = 0;
};

// Kinds without a recipe or without a sea ask for no docks.
void check_harbours(Ground &ground) {
    const V2Maps::Recipe *recipe = V2Maps::recipe(ground.map.map_type);
    if (!recipe || recipe->sea == V2Maps::Sea::NONE) return;
    Harbours harbours(ground.map);
    for (int32_t seat = 0; seat < ground.seats(); ++seat)
        if (!harbours.serves(ground.map.starts[seat]))
            ground.problems.push_back(text("seat %d has a dock spot with fish within %d m", seat, int(DOCK_NEAR)));
}

void check_land(Ground &ground) {
    const MapData &map = ground.map;
    std::vector<std::vector<int32_t>> walks;
    for (int32_t seat = 0; seat < ground.seats(); ++seat) walks.push_back(ground.walk(seat));
    // Everybody is compared with seat 0 alone: four seats take three comparisons, not six.
    for (int32_t seat = 1; seat < ground.seats(); ++seat)
        if (!ground.meets(seat, walks[0])) ground.problems.push_back(text("seat %d reaches seat 0 on foot", seat));
    // Filled when the first fish turns up that nobody can walk to; until then, empty means not
    // worked out yet.
    std::vector<uint8_t> boats;
    for (size_t site = 0; site < map.resource_position.size(); ++site) {
        if (ground.reached(walks, site)) continue;
        if (map.resource_kind[site] == MapData::FISH) {
            if (boats.empty()) boats = boat_water(map, walks[0]);
            if (boats[map.cell_at(map.resource_position[site])]) continue;
        }
        ground.unreachable(site);
    }
    for (int32_t seat = 0; seat < ground.seats(); ++seat) ground.check_kit(seat, walks[seat]);
}

// The pieces of land, as ships find them.
class Islands {
public:
    // `landings` counts all land cells beside the sea. `docks` stops at DOCK_SITES_MIN, so it
    // tells whether there are enough, not how many there are.
    struct Island {
        int32_t landings = 0, docks = 0;
    };

    // The order matters: explore needs the finished `sea` to know a landing, and docks can be
    // counted only after it has numbered the land and marked the corners.
    explicit Islands(const Ground &ground)
        : map(ground.map), sea(map.terrain.size()), dock_corner(sea), island_of(sea.size(), -1) {
        std::vector<int32_t> border;
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            sea[c] = is_water(map, c);
            const int32_t x = c % map.width, z = c / map.width;
            if (x == 0 || z == 0 || x == map.width - 1 || z == map.width - 1) border.push_back(c);
        }
        // Keeps only water joined to the map's edge, so the shore of an inland lake is no landing.
        sea = reached_from(sea, map.width, border);
        for (int32_t c = 0; c < map.cell_count(); ++c)
            if (ground.passable[c] && island_of[c] < 0) explore(ground.passable, c);
        // A dock counts for the island under its lowest corner; one whose corner lies on no island
        // counts for nobody.
        for (int32_t c = 0; c < map.cell_count(); ++c)
            if (dock_corner[c] && island_of[c] >= 0 && islands[island_of[c]].docks < DOCK_SITES_MIN)
                islands[island_of[c]].docks += takes_dock(c);
    }

    // The one under a place, or null.
    const Island *at(Vec2 place) const {
        const int32_t island = island_of[map.cell_at(place)];
        return island < 0 ? nullptr : &islands[island];
    }
    // Whether boats bring people to a site.
    bool by_boat(size_t site) const {
        const Vec2 place = map.resource_position[site];
        // Fish must lie in the sea itself; any other site needs an island with at least 6
        // landings.
        if (map.resource_kind[site] == MapData::FISH) return sea[map.cell_at(place)];
        return at(place) && at(place)->landings >= LANDING_MIN;
    }

private:
    // All land that hangs together with the first cell.
    void explore(const std::vector<uint8_t> &passable, int32_t first) {
        const int32_t island = int32_t(islands.size());
        // This reference holds because no other island is added before the search ends.
        Island &found = islands.emplace_back();
        // Cells are numbered when they join the queue, not when they leave it, so none is queued
        // twice.
        island_of[first] = island;
        queue.assign(1, first);
        for (size_t next = 0; next < queue.size(); ++next) {
            const int32_t c = queue[next];
            bool landing = false;
            map.all_neighbours(c, [&](int32_t n) {
                landing = landing || sea[n];
                if (passable[n] && island_of[n] < 0) island_of[n] = island, queue.push_back(n);
                return true;
            });
            if (!landing) continue;
            ++found.landings;
            const GridPoint at{c % map.width, c / map.width};
            for (int32_t z = at.z - 4; z <= at.z + 1; ++z)  // one row more than the harbours look at
                for (int32_t x = at.x - 4; x <= at.x + 1; ++x)
                    if (map.inside({x, z})) dock_corner[map.cell({x, z})] = 1;
        }
    }
    // Unlike the harbours' own test, this one ignores sites and counts sea cells, not those where
    // ships sail.
    bool takes_dock(int32_t corner) const {
        const Dock dock{{corner % map.width, corner / map.width}};
        return dock.inside(map) && dock.all_cells(map, [&](int32_t c) { return map.shore_buildable(c); }) &&
               int32_t(dock.ring(map, sea).size()) >= DOCK_RING;
    }

    const MapData &map;
    std::vector<uint8_t> sea;          // water from which ships reach the border
    std::vector<uint8_t> dock_corner;  // where a dock beside a landing may begin
    std::vector<int32_t> island_of;    // each cell; -1 for none
    std::vector<Island> islands;
    std::vector<int32_t> queue;
};

// Allies can walk to each other, rivals can't. The walks from each team's first seat.
std::vector<std::vector<int32_t>> check_teams(Ground &ground, const std::vector<int32_t> &groups) {
    const int32_t seats = ground.seats();
    std::vector<int32_t> team;
    // Groups of {2, 2} give the teams 0, 0, 1, 1, so allies always have neighbouring seats.
    for (size_t g = 0; g < groups.size(); ++g) team.insert(team.end(), size_t(groups[g]), int32_t(g));
    // Groups that don't add up to the number of seats are dropped and everybody stands alone: 0,
    // 1, 2, 3 for four.
    if (int32_t(team.size()) != seats) {
        team.clear();
        for (int32_t seat = 0; seat < seats; ++seat) team.push_back(seat);
    }
    std::vector<std::vector<int32_t>> walks;
    for (int32_t p = 0; p < seats; ++p) {
        // Only a team's first seat walks, and a seat is first when the one before it belongs to
        // another team.
        if (p > 0 && team[p] == team[p - 1]) continue;
        walks.push_back(ground.walk(p));
        for (int32_t q = 0; q < seats; ++q) {
            // Right when both sides agree: allies who meet, or rivals who don't. Two first seats
            // that meet are named twice, once from each side.
            if (q == p || ground.meets(q, walks.back()) == (team[q] == team[p])) continue;
            ground.problems.push_back(text(team[q] == team[p] ? "allies %d and %d walk to each other"
                                                              : "rivals %d and %d lie apart by sea", p, q));
        }
    }
    return walks;
}

void check_islands(Ground &ground, const std::vector<int32_t> &groups) {
    const MapData &map = ground.map;
    const std::vector<std::vector<int32_t>> walks = check_teams(ground, groups);
    const Islands islands(ground);
    for (int32_t seat = 0; seat < ground.seats(); ++seat) {
        const Islands::Island *home = islands.at(map.starts[seat]);
        // Too few landings hide the question of docks, so a seat gets one of these problems at
        // most.
        if (!home || home->landings < LANDING_MIN) ground.problems.push_back(text("seat %d island has its landings", seat));
        else if (home->docks < DOCK_SITES_MIN)
            ground.problems.push_back(text("seat %d island has %d dock sites on the sea", seat, home->docks));
    }
    for (size_t site = 0; site < map.resource_position.size(); ++site)
        if (!ground.reached(walks, site) && !islands.by_boat(site)) ground.unreachable(site);
    // Every seat needs a walk of its own here, as those above start only from first seats. It may
    // stop after 41 steps, just past the 80 m that the kit allows.
    for (int32_t seat = 0; seat < ground.seats(); ++seat) ground.check_kit(seat, ground.walk(seat, KIT_WALK / 2 + 1));
}

}  // namespace

std::vector<std::string> problems_of(const MapData &map, const std::vector<int32_t> &groups) {
    Ground ground(map);
    const V2Maps::Recipe *recipe = V2Maps::recipe(map.map_type);
    // A kind without a recipe is checked as land.
    if (recipe && recipe->sea == V2Maps::Sea::ISLANDS) check_islands(ground, groups);
    else check_land(ground);
    check_harbours(ground);
    // A member of a local isn't moved by a plain return, so without this the list would be copied.
    return std::move(ground.problems);
}

}  // namespace v2
