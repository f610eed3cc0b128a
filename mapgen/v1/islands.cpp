/*
 * Turns the planned islands into terrain. For any point, island_distance() blends the lobes and
 * bays of one island, and spot() picks the deepest island, then cuts in the channels and the sea
 * along the edge. lay_ground() stores that answer per cell as depth, owner and frame, and filling
 * lagoons, planting woods and placing sites all work from those arrays. Noise is sampled in a
 * frame's local coordinates, which gives matching homes the same coasts and woods.
 */
#include "mapgen/v1/islands.h"

#include "mapgen/walking.h"

namespace v1 {
namespace {

constexpr double SEA_LEVEL = 8.7, BEACH = 6.0, SHALLOW_SEA = 6.0, INLAND = BEACH + 4.0;
constexpr double EDGE_SEA = 12.0, EDGE_WANDER = 12.0, CHANNEL = 20.0, REACH = 60.0, SAFE = 30.0, START_CLEAR = 18.0;
constexpr float LAGOON_HEIGHT = 9.3f;

// The lesser of both, with its corner rounded off.
double soft_least(double a, double b) {
    // Equal inputs come out about 4.2 lower (6 * ln 2), but with 24 m between them the result is
    // only 0.1 below the lesser. That is why callers blend only within 24 m.
    constexpr double BLEND = 6.0;
    return -BLEND * DetMath::logarithm(DetMath::exponential(-a / BLEND) + DetMath::exponential(-b / BLEND));
}

}  // namespace

Islands::Islands(MapData &map, int64_t seed, int32_t players)
    : map(map), random(RandomStream::ISLANDS, seed), players(players), size(map.size_m),
      middle{map.size_m / 2.0f, map.size_m / 2.0f} {
    // These three draws come before any planning, so they are part of the sequence that a seed
    // stands for.
    coast = noise(random.next(), 0.02);
    woods = noise(random.next(), 0.03);
    detail = noise(random.next(), 0.043);
}

// The order is binding: planning fills the lists that spot() reads, lagoons are filled before
// woods are planted, and sites need the final woods_level. Paths come last because they lead to
// the sites.
void Islands::build() {
    plan_homes();
    plan_neutrals();
    for (int32_t p = 0; p < players; ++p) map.starts[p] = frames[p].origin;
    lay_ground();
    fill_lagoons();
    plant_woods();
    remove_small_forests(map, 5);
    // Twelve points on each lobe's planned circle, without noise or bays, so this is only a rough
    // outline.
    for (const Lobe &lobe : lobes)
        for (int32_t a = 0; a < 12; ++a) map.coastline.push_back(lobe.centre + DetMath::from_angle(a * DetMath::TAU / 12.0) * lobe.radius);
    place_sites();
    open_paths();
    map.sync_metadata(players, "Islands");
}

double Islands::edge(Vec2 p) const { return std::min({double(p.x), double(p.z), size - p.x, size - p.z}); }

// Metres into an island, all its lobes grown together; far below zero where none is near.
double Islands::island_distance(int32_t k, Vec2 p, int32_t &frame) const {
    constexpr double BLEND = 5.0, WOBBLE = 0.16;
    const Island &island = islands[k];
    // Returns before any noise is sampled, and leaves the frame argument untouched.
    if (p.distance_to(island.centre) > island.radius + REACH) return -1000.0;
    double sum = 0.0, largest = -1000.0;
    for (size_t l = island.first; l < island.first + island.count; ++l) {
        const Lobe &lobe = lobes[l];
        const double out = p.distance_to(lobe.centre);
        if (out > 1.2 * lobe.radius + REACH) continue;
        const double own = lobe.radius * (1.0 + WOBBLE * coast.at(frames[lobe.frame].local(p) + lobe.offset)) - out;
        // Summing exponentials and taking the logarithm joins lobes smoothly and swells the land
        // where they meet: two lobes that both end at a point give 5 * ln 2, about 3.5 m of land.
        sum += DetMath::exponential(own / BLEND);
        if (own > largest) largest = own, frame = lobe.frame;
    }
    // No lobe was in reach, and the logarithm of zero has to be avoided.
    if (sum == 0.0) return -1000.0;
    double distance = BLEND * DetMath::logarithm(sum);
    for (const Bay &bay : bays) {
        if (bay.island != k) continue;
        const double out = double(p.distance_to(bay.centre)) - bay.radius;
        if (out < distance + 24.0) distance = soft_least(distance, out);
    }
    // Comes after the bays so that they can't eat into the town: 10 m from the start the depth is
    // at least 20. spot() can still lower it for a channel or the map's edge.
    if (is_home(k)) distance = std::max(distance, SAFE - p.distance_to(frames[k].origin));
    return distance;
}

Islands::Spot Islands::spot(Vec2 p) const {
    Spot found;
    double second = -1000.0;
    for (int32_t k = 0; k < int32_t(islands.size()); ++k) {
        int32_t frame = 0;
        const double distance = island_distance(k, p, frame);
        if (distance > found.inside) {
            second = found.inside;
            found = {distance, k, frame};
        } else {
            second = std::max(second, distance);
        }
    }
    // Opens a channel wherever a second island comes near. At 5 m inside one island and 15 m
    // outside another the result is min(5, 15 - 20) = -5, which is water.
    if (second > -1000.0) found.inside = std::min(found.inside, -second - CHANNEL);
    // The sea along the edge of the map wanders, and the coast with it.
    double room = edge(p) - EDGE_SEA;
    // Skips the noise where the edge can't matter. While the noise stays within -1 and 1 it takes
    // off at most 12 m, so a lead of 40 remains above the 24 m in which the two are blended.
    if (found.island < 0 || room >= found.inside + 40.0 || room >= 60.0) {
        found.inside = std::min(found.inside, room);
        return found;
    }
    room -= EDGE_WANDER * (0.5 + 0.5 * coast.at(frames[found.frame].local(p) * 1.4 + Vec2{977, 331}));
    found.inside = std::fabs(room - found.inside) < 24.0 ? soft_least(found.inside, room) : std::min(found.inside, room);
    return found;
}

void Islands::lay_ground() {
    inside.resize(map.terrain.size());
    owner.resize(inside.size());
    frame_of.resize(inside.size());
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        const Vec2 p = map.position(c);
        const Spot at = spot(p);
        const double v = at.inside;
        inside[c] = float(v);
        owner[c] = at.island;
        frame_of[c] = uint8_t(at.frame);
        double height = 0.0;
        // Land climbs from 9.3 at the back of the beach to 10.9 once 30 m farther in; a depth of
        // 21 gives 10.1. Sand ends at 9.3 too, so there is no step between them.
        if (v >= BEACH) {
            map.terrain[c] = detail.at(frames[at.frame].local(p)) > 0.22 ? MapData::DIRT : MapData::GRASS;
            height = 9.3 + std::min(v - BEACH, 30.0) / 30.0 * 1.6;
        } else if (v >= 0.0) {
            map.terrain[c] = MapData::SAND;
            height = 8.9 + v / BEACH * 0.4;
        } else {
            map.terrain[c] = v >= -SHALLOW_SEA ? MapData::SHALLOW : MapData::DEEP;
            height = v >= -SHALLOW_SEA ? 8.6 + v / SHALLOW_SEA * 1.2 : std::max(3.0, 7.4 + (v + SHALLOW_SEA) * 0.12);
        }
        map.height[c] = float(height);
        map.water_surface[c] = v >= 0.0 ? map.height[c] : float(SEA_LEVEL);
    }
}

void Islands::fill_lagoons() {
    std::vector<uint8_t> sea(map.terrain.size());
    for (int32_t c = 0; c < map.cell_count(); ++c) sea[c] = is_water(map, c);
    // Spreads through water from cell 0, a corner that the sea along the edge keeps wet. Water it
    // doesn't reach is a lagoon.
    sea = reached_from(sea, map.width, {0});
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        if (!is_water(map, c) || sea[c]) continue;
        map.terrain[c] = MapData::GRASS;
        map.height[c] = map.water_surface[c] = LAGOON_HEIGHT;
        // The depth is raised to match the new land but stays below INLAND, so no woods grow
        // there.
        inside[c] = float(BEACH);
    }
}

// Each island has its own piece of the pattern; the homes share theirs.
double Islands::woods_at(Vec2 local, int32_t island) const {
    // A home's key is 0, which means no shift. Key 2 moves the pattern by (622, 346).
    const int32_t key = islands[island].woods;
    return woods.at(local + Vec2{311.0f * float(key), 173.0f * float(key)});
}

// Woods spread until every side has enough of them.
void Islands::plant_woods() {
    // Kept so that each pass can replant from scratch.
    const std::vector<uint8_t> bare = map.terrain;
    std::vector<int32_t> inland, wanted, wood;  // where they may stand
    wanted.resize(players);
    std::vector<double> value;
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        if (bare[c] > MapData::DIRT || inside[c] < float(INLAND) || owner[c] < 0) continue;
        const Vec2 local = frames[frame_of[c]].local(map.position(c));
        // Counted before the clearing round the start is skipped, so the town's ground adds to the
        // woods a side should get.
        if (is_home(owner[c])) ++wanted[owner[c]];
        if (is_home(owner[c]) && local.length() < START_CLEAR) continue;
        inland.push_back(c);
        value.push_back(woods_at(local, owner[c]));
    }
    // A home with 1000 inland cells wants 360 of woods; one with 300 would want 108 and is raised
    // to 140.
    for (int32_t &cells : wanted) cells = std::max(140, int32_t(0.36 * cells));
    bool enough = false;
    // One level serves all islands, so lowering it for the poorest home thickens the woods
    // everywhere. After ten passes the last planting stays, even if a side is still short.
    for (int32_t tries = 0; tries < 10 && !enough; ++tries) {
        map.terrain = bare;
        wood.assign(players, 0);
        for (size_t i = 0; i < inland.size(); ++i) {
            if (value[i] <= woods_level) continue;
            map.terrain[inland[i]] = MapData::FOREST;
            if (is_home(owner[inland[i]])) ++wood[owner[inland[i]]];
        }
        enough = true;
        for (int32_t p = 0; p < players; ++p) enough = enough && wood[p] >= wanted[p];
        if (!enough) woods_level -= 0.04;
    }
}

}  // namespace v1
