/*
 * Puts resources on ground that has already been laid and planted, then fells trees so that they
 * can be reached. Home sites are chosen once in the first frame and copied through all the others;
 * neutral sites follow from the planned lobes. Planning asks spot() for exact distances, but
 * place() and place_fish() have the last word on real cells and may refuse. Accepted sites land in
 * the map's parallel resource lists, which later placements read to keep their distance.
 */
#include "mapgen/v1/islands.h"

namespace v1 {

using DetMath::from_angle;
using DetMath::TAU;

constexpr double HOME_DEPTH = 10.0, NEUTRAL_DEPTH = 6.0, TOP_UP_DEPTH = 4.0;  // metres into the land
constexpr double SITE_CLEAR = 19.0, SITE_APART = 15.0, FISH_OUT = 9.0;
constexpr int32_t HOME_MINE = 1500, NEUTRAL_AMOUNT = 2400, FISH_AMOUNT = 1600, MIN_NEUTRAL_MINES = 4;

struct KitRow {
    uint8_t kind;
    double out;  // share of the home's size
    int32_t amount;
};
// Earlier rows choose first, and later ones must keep clear of them. The distance is never below
// SITE_CLEAR: a home of 43.5 would put the first forage at 14.8 m, so it goes to 19.
constexpr KitRow KIT[] = {{MapData::FORAGE, 0.34, 800}, {MapData::FORAGE, 0.40, 800},      {MapData::FORAGE, 0.46, 800},
                          {MapData::HERD, 0.52, 1000},  {MapData::STONE, 0.56, HOME_MINE}, {MapData::GOLD, 0.60, HOME_MINE},
                          {MapData::IRON, 0.66, HOME_MINE}};

// The copies need the chosen sites and fish, and the topping up reads the count of mines that the
// neutral sites leave behind.
void Islands::place_sites() {
    choose_home_sites();
    choose_home_fish();
    copy_home_sites();
    place_neutral_sites();
    top_up_mines();
}

// With open set, the point and a ring 5 m around it must also be free of woods. It repeats the
// planting rule, including the 18 m clearing at a home's start, and reads woods_level, so
// plant_woods() has to run first.
bool Islands::ground(Vec2 p, int32_t island, double depth, bool open) const {
    const Spot at = spot(p);
    if (at.island != island || at.inside < depth) return false;
    const auto wooded = [&](Vec2 point) {
        const Vec2 local = frames[at.frame].local(point);
        return woods_at(local, island) > woods_level && !(is_home(island) && local.length() < 18.0f);
    };
    if (!open) return true;
    if (wooded(p)) return false;
    for (int32_t a = 0; a < 8; ++a)
        if (wooded(p + from_angle(a * TAU / 8.0) * 5.0)) return false;
    return true;
}

// Chosen once, on the first side's island; where the plan finds no room, a little nearer or farther out.
void Islands::choose_home_sites() {
    const auto is_free = [&](Vec2 p, double apart) {
        return std::none_of(home_sites.begin(), home_sites.end(), [&](const HomeSite &site) { return site.at.distance_to(p) < apart; });
    };
    // The nesting sets what is given up first: bearing, then open ground, then the planned
    // distance, and spacing last. Wooded land at the planned distance therefore beats open land
    // farther out. If nothing fits, the row is left out for all homes.
    const auto find = [&](const KitRow &row, double distance, double bearing) {
        for (const double apart : {SITE_APART, SITE_APART - 2.0}) {
            for (const double factor : {1.0, 0.9, 0.8, 1.15, 1.3, 0.7, 1.5, 1.8, 2.2, 2.6}) {
                for (const bool open : {true, false}) {
                    for (int32_t t = 0; t < 36; ++t) {
                        // Bearings go round in steps of 10 degrees. Small factors can't bring a
                        // site too near the town: 22 * 0.7 = 15.4 is raised to 19.
                        const Vec2 p = from_angle(bearing + t * TAU / 36.0) * std::max(SITE_CLEAR, distance * factor);
                        // Asks for 1.5 m more depth than place() does, as slack for copies that
                        // are nudged and snapped to a cell.
                        if (!is_free(p, apart) || !ground(frames[0].world(p), 0, HOME_DEPTH + 1.5, open)) continue;
                        home_sites.push_back({p, row.kind, row.amount});
                        return;
                    }
                }
            }
        }
    };
    for (KitRow row : KIT) {
        const double bearing = random.between(0.0, TAU);
        // The row is a copy, so KIT stays as it is. The change is made before copying, so every
        // home gets the same amount. The comparison relies on the numeric order of the kinds.
        if (row.kind >= MapData::STONE) row.amount += int32_t(random.between(-50.0, 50.0));
        find(row, std::max(SITE_CLEAR, home * row.out), bearing);
    }
    // Some homes have a mine more, at their far end.
    if (random.choice(2) != 0 || home_plan.size() < 2) return;
    // Only the centre of the last planned lobe is tried, with no search around it.
    const Vec2 far = home_plan.back().centre;
    const uint8_t kind = uint8_t(MapData::STONE + random.choice(3));
    if (is_free(far, SITE_APART) && far.length() > SITE_CLEAR && ground(frames[0].world(far), 0, HOME_DEPTH + 1.5, false))
        home_sites.push_back({far, kind, HOME_MINE});
}

// The first point off the coast in this direction.
bool Islands::offshore(Vec2 from, double bearing, double metres, double limit, Vec2 &found) const {
    // Walks in steps of 2 m until the water is deep enough, and gives up within 8 m of the map's
    // edge. The output point is overwritten at each step, so it means nothing when false is
    // returned.
    const Vec2 out = from_angle(bearing);
    for (double walked = 2.0; walked < limit + 2.0; walked += 2.0) {
        found = from + out * walked;
        if (edge(found) < 8.0) return false;
        if (spot(found).inside <= -metres) return true;
    }
    return false;
}

void Islands::choose_home_fish() {
    struct Found {
        double metres;
        int32_t order;
        Vec2 at;
    };
    std::vector<Found> found;
    const double bearing = random.between(0.0, TAU);
    for (int32_t t = 0; t < 16; ++t) {
        Vec2 p;
        // Every second bearing asks for 12 m off the coast instead of 9.
        if (offshore(frames[0].origin, bearing + t * TAU / 16.0, FISH_OUT + 3.0 * (t % 2), 100.0, p))
            found.push_back({p.distance_to(frames[0].origin), t, frames[0].local(p)});
    }
    // Equal distances are settled by the order of search, because std::sort may leave ties in any
    // order and the same seed should give the same map.
    std::sort(found.begin(), found.end(), [](const Found &a, const Found &b) {
        return a.metres != b.metres ? a.metres < b.metres : a.order < b.order;
    });
    // Takes the nearest spot, then the nearest one at least 24 m away from it. A home may end up
    // with one or none.
    for (const Found &spot : found) {
        if (home_fish.size() == 2) return;
        if (home_fish.empty() || home_fish[0].distance_to(spot.at) >= 24.0f) home_fish.push_back(spot.at);
    }
}

void Islands::copy_home_sites() {
    for (int32_t p = 0; p < players; ++p) {
        for (const HomeSite &site : home_sites) {
            const Vec2 at = frames[p].world(site.at);
            // Both draws happen before any placement is tried, so a refused site doesn't shift the
            // random stream for the next.
            const double bearing = random.between(0.0, TAU);
            const double nudge = random.between(2.5, 3.2);
            bool placed = false;
            // Tries eight directions round the planned point, then the point itself. If all of
            // them are refused, this side goes without the site.
            for (int32_t t = 0; t < 8 && !placed; ++t)
                placed = place(at + from_angle(bearing + t * TAU / 8.0) * nudge, p, site.kind, site.amount, HOME_DEPTH);
            if (!placed) place(at, p, site.kind, site.amount, HOME_DEPTH);
        }
        for (const Vec2 fish : home_fish) place_fish(frames[p].world(fish));
    }
}

// All copies belong to one island index, as try_neutral() set it up. Copies that coincide at the
// middle yield one site, because place() refuses a second within 8 m. Stone isn't counted as a
// mine.
int32_t Islands::place_copies(Vec2 local, int32_t island, uint8_t kind, double depth) {
    int32_t placed = 0;
    for (const Frame &frame : frames) placed += place(frame.world(local), island, kind, NEUTRAL_AMOUNT, depth);
    if (kind != MapData::STONE) neutral_mines += placed;
    return placed;
}

void Islands::place_neutral_sites() {
    constexpr uint8_t ROTATING[] = {MapData::GOLD, MapData::IRON, MapData::STONE};
    size_t turn = 0;
    for (const Neutral &neutral : neutrals) {
        const Vec2 core = neutral.lobes[0].centre;
        const double radius = neutral.lobes[0].radius;
        // The turn advances only if at least one copy was placed, so a kind that found no room is
        // offered again at the next spot.
        const auto place_next = [&](Vec2 at) { turn += place_copies(at, neutral.island, ROTATING[turn % 3], NEUTRAL_DEPTH) > 0; };
        if (neutral.big) {
            const double bearing = random.between(0.0, TAU);
            const double ring = radius * random.between(0.42, 0.58);
            // At least about 1.6 radians from the gold either way round. With a radius of 20 the
            // ring is 8.4 m or more, which keeps the two about 12 m apart, beyond the 8 m that
            // place() demands.
            const Vec2 across = from_angle(bearing + random.between(1.6, 4.6));
            const uint8_t second = neutral.lobes.size() > 1 && random.choice(2) == 0 ? MapData::GOLD : MapData::IRON;
            place_copies(core, neutral.island, MapData::STONE, NEUTRAL_DEPTH);
            place_copies(core + from_angle(bearing) * ring, neutral.island, MapData::GOLD, NEUTRAL_DEPTH);
            place_copies(core + across * ring, neutral.island, MapData::IRON, NEUTRAL_DEPTH);
            if (neutral.lobes.size() > 1) place_copies(neutral.lobes[1].centre, neutral.island, second, NEUTRAL_DEPTH);
        } else {
            place_next(core);
            if (neutral.lobes.size() > 1 && neutral.lobes[1].radius >= 11.0) place_next(neutral.lobes[1].centre);
        }
        Vec2 fish;
        // Searched from the first frame's copy only, then repeated through the frames. For a
        // radius of 15 it looks up to 60 m out, and the island gets no fish if that fails.
        if (!offshore(frames[0].world(core), random.between(0.0, TAU), FISH_OUT, 2.0 * radius + 30.0, fish)) continue;
        const Vec2 local = frames[0].local(fish);
        for (const Frame &frame : frames) place_fish(frame.world(local));
    }
}

// Something to sail out for.
void Islands::top_up_mines() {
    // Tries eight points around each lobe's centre, at a smaller depth than before. The total is
    // checked before each attempt and one attempt can add a mine per frame, so it may pass the
    // minimum; it may also stay below if no point fits.
    int32_t turn = 0;
    for (const Neutral &neutral : neutrals) {
        for (const PlannedLobe &lobe : neutral.lobes) {
            for (int32_t b = 0; b < 8; ++b) {
                if (neutral_mines >= MIN_NEUTRAL_MINES) return;
                const Vec2 at = lobe.centre + from_angle(b * TAU / 8.0 + 0.4) * (0.4 * lobe.radius);
                turn += place_copies(at, neutral.island, turn % 2 == 0 ? MapData::GOLD : MapData::IRON, TOP_UP_DEPTH) > 0;
            }
        }
    }
}

// All tests come before the first change, so a refusal leaves the map as it was. The edge is
// tested first because the cell index is used straight afterwards.
bool Islands::place(Vec2 p, int32_t island, uint8_t kind, int32_t amount, double depth) {
    if (edge(p) < 2.0) return false;
    const int32_t c = map.cell_at(p);
    const Vec2 centre = map.position(c);
    // The terrain test relies on the numeric order of the types: whatever ranks above FOREST is
    // refused.
    if (owner[c] != island || inside[c] < depth || map.terrain[c] > MapData::FOREST) return false;
    for (size_t site = 0; site < map.resource_kind.size(); ++site)
        if (map.resource_kind[site] != MapData::FISH && map.resource_position[site].distance_to(centre) < 8.0f) return false;
    // Fells the trees within 4 m, so that a site chosen in the woods isn't walled in.
    cells_near(map.width, centre, 4.0, [&](int32_t near, Vec2) {
        if (map.terrain[near] == MapData::FOREST) map.terrain[near] = MapData::GRASS;
    });
    map.terrain[c] = MapData::GRASS;
    add_site(c, kind, amount);
    return true;
}

// Skips silently near the edge, on land or within 20 m of other fish, so coinciding copies leave a
// single shoal.
void Islands::place_fish(Vec2 p) {
    if (edge(p) < 6.0) return;
    const int32_t c = map.cell_at(p);
    if (!is_water(map, c)) return;
    for (size_t site = 0; site < map.resource_kind.size(); ++site)
        if (map.resource_kind[site] == MapData::FISH && map.resource_position[site].distance_to(map.position(c)) < 20.0f) return;
    add_site(c, MapData::FISH, FISH_AMOUNT);
}

// One index across the three lists is one site, so they must always grow together.
void Islands::add_site(int32_t c, uint8_t kind, int32_t amount) {
    map.resource_position.push_back(map.position(c));
    map.resource_kind.push_back(kind);
    map.resource_amount.push_back(amount);
}

// Home islands carry their player's index as owner, so this picks each side's own land sites.
// Neutral sites get no path.
void Islands::open_paths() {
    for (int32_t side = 0; side < players; ++side)
        for (size_t site = 0; site < map.resource_kind.size(); ++site)
            if (map.resource_kind[site] != MapData::FISH && owner[map.cell_at(map.resource_position[site])] == side)
                open_path(side, int32_t(site));
}

// The way through the fewest trees: ground reached without felling another one is looked at first.
void Islands::open_path(int32_t side, int32_t site) {
    constexpr int32_t FAR = 1 << 30;
    const int32_t from = map.cell_at(map.starts[side]), to = map.cell_at(map.resource_position[site]);
    // For each cell, the fewest trees felled to get there and the cell it was reached from. Cells
    // costing no further tree join the current queue, the others wait for the next round.
    std::vector<int32_t> trees(map.terrain.size(), FAR), back(trees.size(), -1), now{from}, later;
    trees[from] = 0;
    for (bool found = false; !found && !now.empty(); now.swap(later), later.clear()) {
        // Goes by index because the queue grows while it is being read, which would invalidate
        // iterators.
        for (size_t next = 0; next < now.size() && !found; ++next) {
            const int32_t c = now[next], felled = trees[c];
            found = c == to;
            if (found) break;
            map.all_neighbours(c, [&](int32_t n) {
                if (owner[n] != side || is_water(map, n) || map.terrain[n] == MapData::ROCK) return true;
                const bool tree = map.terrain[n] == MapData::FOREST;
                // Only a strictly cheaper way counts, so the search ends and the steps back can't
                // form a loop. A long detour over open ground costs 0 and beats a single tree,
                // which costs 1.
                if (felled + tree >= trees[n]) return true;
                trees[n] = felled + tree;
                back[n] = c;
                (tree ? later : now).push_back(n);
                return true;
            });
        }
    }
    // Zero means that the way is already open. FAR means that it was never reached, and then there
    // are no steps back to follow.
    if (trees[to] == 0 || trees[to] == FAR) return;
    for (int32_t c = to; c != from; c = back[c]) {
        if (map.terrain[c] == MapData::FOREST) map.terrain[c] = MapData::GRASS;
        // Clears the cell to the right as well, to widen the path. The remainder test stops it
        // from wrapping round to the next row.
        if ((c + 1) % map.width != 0 && owner[c + 1] == side && map.terrain[c + 1] == MapData::FOREST) map.terrain[c + 1] = MapData::GRASS;
    }
}

}  // namespace v1
