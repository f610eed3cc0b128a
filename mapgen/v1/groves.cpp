/*
 * Plants lobed groves on a map: one near each start where a place is found, then larger ones far
 * from the starts. Both kinds are drawn by blob(), which ranks cells from the inside out so that a
 * limit trims the rim. At the end the home groves are enlarged to bring the wood near their starts
 * closer to that of the richest start. Random numbers are drawn as the tries go, so another order
 * of draws or tests gives another map for the same seed.
 */
#include "mapgen/v1/ground.h"
#include "mapgen/v1/steps.h"

namespace v1 {
namespace {

struct Grove {
    Vec2 centre;
    double room;  // metres
};
struct HomeGrove {
    Vec2 start, centre;
    double phase;
};

// The cells of a lobed disc that can carry wood, the innermost first.
std::vector<int32_t> blob(const MapData &map, Vec2 centre, double radius, double phase, size_t most) {
    std::vector<std::pair<float, int32_t>> found;
    cells_near(map.width, centre, 1.3 * radius, [&](int32_t c, Vec2 p) {
        // A home grove may sit 27 m from its start and reach 1.22 * 18 = 22 m, so without the 8 m
        // limit it could grow up to the start.
        if (!open_ground(map, c) || nearest_start(map, p) <= 8.0) return;
        const Vec2 offset = p - centre;
        const double share = offset.length() / (radius * lobes(offset, phase, 0.13));
        if (share < 1.0) found.push_back({float(share), c});
    });
    // Equal shares are ordered by cell number, which keeps the choice the same on every run.
    std::sort(found.begin(), found.end());
    std::vector<int32_t> cells;
    for (size_t i = 0; i < std::min(most, found.size()); ++i) cells.push_back(found[i].second);
    return cells;
}

void plant(MapData &map, const std::vector<int32_t> &cells) {
    for (const int32_t c : cells) map.terrain[c] = MapData::FOREST;
}

// All starts get groves of the same size, as far as there is room.
std::vector<HomeGrove> plant_home_groves(MapData &map, RandomStream &random) {
    constexpr double EDGE = 19.0, RADIUS = 18.0;
    std::vector<HomeGrove> homes;
    for (const Vec2 start : map.starts) {
        // A start that finds no place in 100 tries gets no entry, so the result can be shorter
        // than the list of starts.
        for (int32_t tries = 0; tries < 100; ++tries) {
            const double bearing = random.between(0.0, DetMath::TAU);
            const Vec2 p = start + DetMath::from_angle(bearing) * random.between(27.0, 36.0);
            if (p.x < EDGE || p.z < EDGE || p.x > map.size_m - EDGE || p.z > map.size_m - EDGE) continue;
            const double phase = random.between(0.0, DetMath::TAU);
            const std::vector<int32_t> cells = blob(map, p, RADIUS, phase, 230);
            if (cells.size() < 210) continue;
            plant(map, cells);
            homes.push_back({start, p, phase});
            break;
        }
    }
    return homes;
}

// The list is a copy that begins with the home groves, and these count towards the number desired:
// with 2 homes and 16 desired, at most 14 are added.
void plant_far_groves(MapData &map, std::vector<Grove> groves, RandomStream &random) {
    const size_t desired = map.size_m == 256 ? 10 : map.size_m == 384 ? 16 : 20;
    const double size = map.size_m;
    for (int32_t tries = 0; tries < 1800 && groves.size() < desired; ++tries) {
        const double radius = random.between(21.0, 28.0) * size / 384.0, room = 1.25 * radius;
        const double x = random.between(radius + 4.0, size - radius - 4.0);
        const double z = random.between(radius + 4.0, size - radius - 4.0);
        const Vec2 p{float(x), float(z)};
        // Lobes reach 1.22 radii and the room is 1.25, so the wood itself stays at least 61 m from
        // every start.
        if (!away_from_starts(map, p, 61.0 + room)) continue;
        const auto too_near = [&](const Grove &grove) { return grove.centre.distance_to(p) < room + grove.room + 5.0; };
        if (std::any_of(groves.begin(), groves.end(), too_near)) continue;
        const std::vector<int32_t> cells = blob(map, p, radius, random.between(0.0, DetMath::TAU), 100000);
        // Drops places where too much of the ground is unfit. A radius of 21 asks for 0.8 * PI *
        // 441 / 4 = 277.1, so for 278 cells.
        if (double(cells.size()) < 0.8 * DetMath::PI * radius * radius / 4.0) continue;
        plant(map, cells);
        groves.push_back({p, room});
    }
}

size_t wood_near(const MapData &map, Vec2 start) {
    size_t count = 0;
    cells_near(map.width, start, 80.0, [&](int32_t c, Vec2 p) { count += map.terrain[c] == MapData::FOREST && p.distance_to(start) <= 80.0; });
    return count;
}

}  // namespace

void plant_groves(MapData &map, RandomStream &random) {
    const std::vector<HomeGrove> homes = plant_home_groves(map, random);
    std::vector<Grove> groves;
    for (const HomeGrove &home : homes) groves.push_back({home.centre, 21.0});
    plant_far_groves(map, groves, random);
    remove_small_forests(map, 16);
    size_t most = 0;
    for (const Vec2 start : map.starts) most = std::max(most, wood_near(map, start));
    std::vector<size_t> missing;  // counted before any grove grows: it may lie near two starts
    // `most` is the maximum over all starts, so this can't fall below zero. Counts of 300 and 260
    // give 0 and 40 missing.
    for (const HomeGrove &home : homes) missing.push_back(most - wood_near(map, home.start));
    // The same centre and phase with a larger radius give the same shape drawn wider, so the grove
    // grows outwards.
    for (size_t i = 0; i < homes.size(); ++i) plant(map, blob(map, homes[i].centre, 30.0, homes[i].phase, missing[i]));
    remove_small_forests(map, 16);
}

}  // namespace v1
