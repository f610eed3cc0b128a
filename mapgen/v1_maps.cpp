/*
 * Makes a map of the first version by trying seeds until one passes its checks. Each attempt
 * builds a whole new map: starts on a circle, rolling land beneath them, then the steps of its
 * kind, which shape the ground before anything is placed on it. One random stream runs through the
 * starts, the land, the coast and the groves, so an extra draw anywhere changes all that follows.
 */
#include "mapgen/v1_maps.h"

#include "engine/core/contains.h"
#include "mapgen/v1/ground.h"
#include "mapgen/v1/islands.h"
#include "mapgen/v1/steps.h"
#include "mapgen/validate_land.h"
#include "mapgen/validate_sea.h"

bool V1Maps::supports(int32_t size_m, int32_t players) {
    return (size_m == 256 && players == 2) || (size_m == 384 && players >= 2 && players <= 4) || (size_m == 512 && players == 4);
}

bool V1Maps::knows(std::string_view map_type) {
    return contains(TYPES, map_type);
}

static void place_starts(MapData &map, RandomStream &random, double rotation, int32_t players) {
    const Vec2 middle{map.size_m / 2.0f, map.size_m / 2.0f};
    for (int32_t p = 0; p < players; ++p) {
        // Sides stand evenly round the middle, give or take 0.045 radians. On a 384 m map they lie
        // about 129 to 148 m from it.
        const double angle = rotation + p * DetMath::TAU / players + random.between(-0.045, 0.045);
        map.starts.push_back(middle + DetMath::from_angle(angle) * (map.size_m * random.between(0.335, 0.385)));
    }
}

// Rolling land, with a flat place for every town.
static void lay_ground(MapData &map, RandomStream &random) {
    const v1::Noise land = v1::noise(random.next(), 0.005, 3, 0.3);
    const v1::Noise detail = v1::noise(random.next(), 0.043);
    const auto rolling = [&](Vec2 p) { return 10.0 + 6.0 * land.at(p); };
    std::vector<double> flat;
    for (const Vec2 start : map.starts) flat.push_back(rolling(start));
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        const Vec2 p = map.position(c);
        double height = rolling(p);
        // Within 18 m of a start the ground has exactly the start's height, and from 75 m on it is
        // left as it was. Halfway, at 46.5 m, a start at 12 and land at 15 give 13.5.
        for (size_t seat = 0; seat < flat.size(); ++seat)
            height = flat[seat] + (height - flat[seat]) * smoothstep(18.0, 75.0, p.distance_to(map.starts[seat]));
        map.height[c] = float(height);
        map.terrain[c] = detail.at(p) > 0.22 ? MapData::DIRT : MapData::GRASS;
    }
}

static MapData build(int64_t seed, int64_t seed_value, std::string_view map_type, int32_t size_m, int32_t players) {
    RandomStream random(RandomStream::GENERATOR, seed);
    MapData map;
    map.seed_value = seed_value;  // the highlands read it
    map.map_type = map_type;
    map.size_m = size_m;
    map.width = size_m / MapData::CELL_METRES;
    map.height.resize(size_t(map.width) * map.width);
    map.terrain.resize(map.height.size());
    map.water_surface.resize(map.height.size());
    const double rotation = random.between(0.0, DetMath::TAU);
    place_starts(map, random, rotation, players);
    lay_ground(map, random);
    if (map_type == "islands") {
        v1::Islands(map, seed, players).build();
        return map;
    }
    if (map_type == "coast") {
        v1::lay_coast(map, random);
        v1::limit_slopes(map);
        v1::plant_groves(map, random);
        v1::place_coast_sites(map, random);
        v1::finish_coast(map, players);
        return map;
    }
    if (map_type == "highlands") {
        const std::vector<v1::Ridge> ridges = v1::shape_highlands(map, seed, players);
        v1::plant_groves(map, random);
        v1::connect_highlands(map, ridges);
    } else {
        v1::shape_continent(map, seed, rotation, players);
        v1::plant_groves(map, random);
        v1::connect_continent(map);
    }
    // These come last because sites are chosen by walking distance, which the woods and the opened
    // ways change. Islands and coast have returned by now.
    v1::share_forests(map, seed);
    v1::place_resources(map, seed);
    return map;
}

static MapCheck check(const MapData &map) {
    if (map.map_type == "islands") return ValidateSea::validate(map);
    if (map.map_type == "coast") return v1::check_coast(map);
    return {ValidateLand::validate(map)};
}

std::optional<MapData> V1Maps::generate(int64_t seed_value, std::string_view map_type, int32_t size_m, int32_t players,
                                        const Watcher &watcher) {
    if (!knows(map_type) || !supports(size_m, players)) return std::nullopt;
    // The loop needs no condition: attempts run from 0 to 7, and the last returns its map whether
    // it passed or not.
    for (int32_t attempt = 0;; ++attempt) {
        MapData map = build(attempt_seed(seed_value, attempt), seed_value, map_type, size_m, players);
        map.attempt = attempt;
        map.attempt_seed = attempt_seed(seed_value, attempt);
        const MapCheck found = check(map);
        map.validated = found.ok();
        // `validated` is set before the watcher is called, so it sees the map just as it may be
        // returned.
        if (watcher) watcher(map, found);
        if (map.validated || attempt + 1 == MAX_ATTEMPTS) return map;
    }
}
