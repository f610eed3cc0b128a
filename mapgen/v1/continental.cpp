/*
 * Shapes a map with hills, a winding river with three fords, and usually a lake, and then makes
 * sure that people can get about. shape_continent raises the hills, takes the river's level from
 * them, cuts the bed, adds the lake, forms the fords and lifts the banks; each step reads the
 * heights and terrain left by the one before. connect_continent clears the fords of forest and
 * evens out ways to starts that are cut off. Both lean on ford_ground, so that the ground cleared
 * is the ground that was shaped.
 */
#include "mapgen/v1/ground.h"
#include "mapgen/v1/steps.h"
#include "mapgen/walking.h"

namespace v1 {
namespace {

constexpr double DEEP_DEPTH = 1.5, SHALLOW_DEPTH = 0.3, FREEBOARD = 0.1;  // metres below and above the water's surface
constexpr double RIVER_HALF = 5.0, START_CLEAR = 48.0;
constexpr double FORD_ALONG = 8.0, FORD_HALF = 6.0, FORD_BAND_HALF = 5.0;
constexpr double LANES[] = {-3.0, -1.0, 1.0, 3.0};  // on which people wade, along the river
constexpr double LANE_HALF = 12.5, LANE_ROOM = 4.5;
// 0.45 m for each metre, or 0.9 m from cell to cell, well under the 1.5 m that can still be
// walked.
constexpr double RAMP = 0.6 * MapData::MAX_WALK_SLOPE;  // rise per metre

struct River {
    double level = 9.0;  // metres
    std::vector<Vec2> points;
    std::vector<Vec2> mouths;  // from where the points end to the edge of the map
};

// Flat shelves with short risers between them.
double terraced(double value) {
    constexpr double STEP = 0.32, RISER = 0.3;
    const double steps = value / STEP, shelf = std::floor(steps);
    // Rounds to the nearest multiple of 0.32 and blends over the middle 30 percent between two
    // shelves: 0.08 gives 0, 0.16 stays 0.16 and 0.24 gives 0.32. With floor this holds below zero
    // as well.
    return (shelf + smoothstep(0.5 - RISER / 2.0, 0.5 + RISER / 2.0, steps - shelf)) * STEP;
}

void raise_hills(MapData &map, RandomStream &random) {
    // Each noise takes its seed from a draw in its own statement, so the order of the two is
    // fixed.
    const Noise hills = noise(random.next(), 0.011, 3, 0.45);
    const Noise detail = noise(random.next(), 0.05);
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        const Vec2 p = map.position(c);
        // Ground within 42 m of a start stays as it is, and the hills reach their full height 88 m
        // away.
        const double weight = smoothstep(42.0, 88.0, nearest_start(map, p));
        if (weight > 0.0) map.height[c] = float(map.height[c] + 6.0 * terraced(hills.at(p)) * weight + 1.2 * detail.at(p) * weight);
    }
}

bool on_map(const MapData &map, Vec2 p) { return within(p.x, 0.0, map.size_m) && within(p.z, 0.0, map.size_m); }

// Two full bends across the whole map, round the towns.
void plan_river(const MapData &map, RandomStream &random, double angle, River &river) {
    const double size = map.size_m;
    const Vec2 middle{map.size_m / 2.0f, map.size_m / 2.0f}, along = DetMath::from_angle(angle), across = along.perpendicular();
    // The length of a straight line through the middle from edge to edge: 600 m on a map of 600 m
    // when it runs along an axis, about 849 m on the diagonal.
    const double span = size / std::max(std::fabs(along.x), std::fabs(along.z));
    const double phase = random.between(0.0, DetMath::TAU);
    const double amplitude = size * random.between(0.115, 0.135);
    const double shift = random.between(-9.0, 9.0);
    // The line is 16 m longer than the span, so the points lie about 2 m apart along it and the
    // ends stick out 8 m each.
    const int32_t steps = int32_t(span / 2.0) + 8;
    const auto point = [&](int32_t s) {
        const double t = double(s) / steps;
        Vec2 p = middle + along * ((t - 0.5) * (span + 16.0)) + across * (shift + amplitude * DetMath::sine(2.0 * DetMath::TAU * t + phase));
        for (const Vec2 start : map.starts) {
            // Everything is measured in the river's own directions. The sign of side tells on
            // which bank the start belongs, and the river is pushed the other way. A start exactly
            // on the middle line pushes nothing.
            const double ahead = (start - p).dot(along), aside = (start - p).dot(across), side = (start - middle).dot(across);
            if (std::fabs(ahead) >= START_CLEAR) continue;
            // Half the width of the 48 m circle at this point. Level with the start it is 48 m, so
            // a river passing at 30 m is moved by 18 m.
            const double required = std::sqrt(START_CLEAR * START_CLEAR - ahead * ahead);
            if (side > 0.0 && aside < required) p -= across * (required - aside);
            if (side < 0.0 && aside > -required) p += across * (required + aside);
        }
        return p;
    };
    for (int32_t s = 0; s <= steps; ++s) river.points.push_back(point(s));
    // A river that runs aslant can bend back over the map at its ends. It flows on, or people would walk round it.
    for (int32_t s = 0; on_map(map, point(s)); --s) river.mouths.push_back(point(s));
    for (int32_t s = steps; on_map(map, point(s)); ++s) river.mouths.push_back(point(s));
}

void choose_level(MapData &map, River &river) {
    std::vector<float> heights;
    for (const Vec2 p : river.points) {
        // The points past the edge would otherwise count as border cells and weigh on the median.
        if (!on_map(map, p)) continue;
        map.river_course.push_back(p);
        heights.push_back(map.height[map.cell_at(p)]);
    }
    // With no point on the map the level stays at its preset.
    if (heights.empty()) return;
    std::sort(heights.begin(), heights.end());
    // The median, so that a single hill or hollow on the way doesn't set the level for the whole
    // river.
    river.level = heights[heights.size() / 2];
}

void lay_river(MapData &map, const River &river) {
    // Bed and ford are marked first and written at the end, as a cell is often touched by many
    // points. A ford cell outside the bed gets no water here.
    std::vector<uint8_t> bed(map.terrain.size()), ford(bed.size());
    for (const std::vector<Vec2> *points : {&river.points, &river.mouths})
        for (const Vec2 p : *points)
            cells_near(map.width, p, RIVER_HALF, [&](int32_t c, Vec2 at) { bed[c] |= at.distance_to(p) <= RIVER_HALF; });
    for (const double share : {0.3, 0.52, 0.73}) {
        const int32_t last = int32_t(river.points.size()) - 1, at = int32_t(share * last);
        // The flow is taken over three points to each side, held within the list at its ends.
        // Should the two ends coincide, the x axis stands in, since a zero vector has no
        // direction.
        const Vec2 crossing = river.points[at], flow = river.points[std::min(at + 3, last)] - river.points[std::max(at - 3, 0)];
        const Vec2 along = flow.length() < 0.001f ? Vec2{1, 0} : flow.normalised();
        map.crossings.push_back(crossing);
        map.crossing_width.push_back(float(2.0 * FORD_ALONG));
        // The ford is a box of 16 by 12 m, whose corners lie sqrt(8 * 8 + 6 * 6) = 10 m from the
        // middle: hence the 2 m on top.
        cells_near(map.width, crossing, FORD_ALONG + 2.0, [&](int32_t c, Vec2 p) {
            const Vec2 offset = p - crossing;
            ford[c] |= std::fabs(offset.dot(along)) <= FORD_ALONG && std::fabs(offset.dot(along.perpendicular())) <= FORD_HALF;
        });
    }
    // Land only sinks toward a ford, so that each lies at the foot of a cone.
    constexpr double RAMP_RADIUS = 48.0;
    for (const Vec2 crossing : map.crossings) {
        cells_near(map.width, crossing, RAMP_RADIUS, [&](int32_t c, Vec2 p) {
            const double metres = p.distance_to(crossing);
            if (bed[c] || metres > RAMP_RADIUS) return;
            // At 15 m from the ford the land may rise to 0.1 + 0.45 * 10 = 4.6 m above the water.
            // Lower land keeps its height.
            map.height[c] = float(std::min(double(map.height[c]), river.level + FREEBOARD + RAMP * std::max(0.0, metres - RIVER_HALF)));
        });
    }
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        if (!bed[c]) continue;
        map.terrain[c] = ford[c] ? MapData::SHALLOW : MapData::DEEP;
        map.height[c] = float(river.level - (ford[c] ? SHALLOW_DEPTH : DEEP_DEPTH));
        map.water_surface[c] = float(river.level);
    }
}

bool starts_joined(const MapData &map, const std::vector<uint8_t> &open) {
    // Floods from the ring round the first start. Another start counts as joined if its own cell
    // or part of its ring was reached. The map must have at least one start.
    const std::vector<uint8_t> reached = reached_from(open, map.width, ring_cells(map, open, map.starts[0]));
    return std::all_of(map.starts.begin() + 1, map.starts.end(), [&](Vec2 start) {
        return reached[map.cell_at(start)] || !ring_cells(map, reached, start).empty();
    });
}

void lay_lake(MapData &map, RandomStream &random) {
    const double size = map.size_m, radius = size * 0.037;
    const std::vector<uint8_t> clearable = clearable_mask(map);
    // Asked before there is a lake: if the starts are apart already, the lake isn't refused for
    // it, and ramp_to_cut_off_starts deals with them later.
    const bool joined = starts_joined(map, clearable);
    const auto has_room = [&](Vec2 centre) {
        if (!away_from_starts(map, centre, 85.0 + radius)) return false;
        for (const Vec2 crossing : map.crossings)
            if (centre.distance_to(crossing) < radius + 14.0) return false;
        bool dry = true;
        // Looks for water around the planned shore, so that the lake keeps 15 m from the river.
        cells_near(map.width, centre, radius + 15.0, [&](int32_t c, Vec2 p) {
            dry = dry && !(is_water(map, c) && p.distance_to(centre) < radius + 15.0);
        });
        return dry;
    };
    for (int32_t tries = 0; tries < 300; ++tries) {
        const double x = random.between(radius + 8.0, size - radius - 8.0);
        const double z = random.between(radius + 8.0, size - radius - 8.0);
        const Vec2 centre{float(x), float(z)};
        if (!has_room(centre)) continue;
        // This draw happens only for a centre with room, so the draws that follow depend on the
        // ground.
        const std::vector<int32_t> cells = lobed_cells(map, centre, radius, random.between(0.0, DetMath::TAU));
        // Fewer than 50 cells, or 200 square metres, is too small for a lake.
        if (cells.size() < 50) continue;
        std::vector<uint8_t> open = clearable;
        for (const int32_t c : cells) open[c] = 0;
        // Tries the lake on a copy of the mask first, as flooding can't be taken back.
        if (joined && !starts_joined(map, open)) continue;
        // The first place that fits is taken. After 300 failures the map has no lake.
        return flood_lake(map, cells, centre);
    }
}

// The ground on which people cross, from bank to bank.
std::vector<int32_t> ford_ground(const MapData &map, Vec2 crossing) {
    // Four parallel lanes of 25 m across the river, each with 4.5 m of room to both sides, make a
    // strip about 15 m wide along the river and up to 34 m long.
    const Vec2 along = river_direction(map, crossing), across = along.perpendicular();
    std::vector<int32_t> cells;
    cells_near(map.width, crossing, LANE_HALF + LANE_ROOM + 4.0, [&](int32_t c, Vec2 p) {
        for (const double offset : LANES) {
            const Vec2 lane = crossing + along * offset;
            if (segment_distance(p, lane - across * LANE_HALF, lane + across * LANE_HALF) > LANE_ROOM) continue;
            cells.push_back(c);
            // Leaves at the first lane that fits, since the lanes overlap and a cell must be
            // listed once.
            return;
        }
    });
    return cells;
}

// A straight band of shallows, and dry ramps up both banks.
void shape_fords(MapData &map, double level) {
    constexpr double KNEE = 2.0;
    for (const Vec2 crossing : map.crossings) {
        const Vec2 across = river_direction(map, crossing).perpendicular();
        const std::vector<int32_t> ground = ford_ground(map, crossing);
        std::vector<int32_t> band;
        for (const int32_t c : ground)
            if (std::fabs((map.position(c) - crossing).dot(across)) <= FORD_BAND_HALF) band.push_back(c);
        for (const int32_t c : ground) {
            double margin = map.size_m;
            // The distance to the nearest cell of the band. A cell of the band finds itself at
            // exactly 0, which the test below relies on.
            for (const int32_t b : band) margin = std::min(margin, double(map.position(c).distance_to(map.position(b))));
            if (margin == 0.0) {
                map.terrain[c] = MapData::SHALLOW;
                map.height[c] = float(level - SHALLOW_DEPTH);
                map.water_surface[c] = float(level);
                continue;
            }
            // River bed outside the band is filled in, which leaves the band as the only wet part
            // of this ground.
            if (is_water(map, c)) map.terrain[c] = MapData::GRASS;
            // The first dry cell, 2 m from the band, lies 0.1 m above the water; at 4 m it is 0.1
            // + 0.45 * 2 = 1.0 m. The water's surface moves along, so dry ground has no depth.
            map.height[c] = map.water_surface[c] = float(level + FREEBOARD + RAMP * std::max(0.0, margin - KNEE));
        }
    }
}

// No dry ground beside water lies lower than the water; behind it the land comes down again gently.
void raise_banks(MapData &map) {
    // The height demanded of each cell so far, as distinct from the height it has. The value here
    // means no demand yet.
    std::vector<float> least(map.terrain.size(), -1e20f);
    std::vector<int32_t> queue;
    const auto raise = [&](int32_t c, float to) {
        map.height[c] = std::max(map.height[c], to);
        // Only a higher demand is passed on. That ends the spreading, as a demand shrinks by 0.9 m
        // with each cell and can't come back stronger.
        if (least[c] >= to) return;
        least[c] = to;
        queue.push_back(c);
    };
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        if (is_water(map, c)) continue;
        float bank = -1e20f;
        neighbours(map, c, [&](int32_t n) {
            if (is_water(map, n)) bank = std::max(bank, float(map.water_surface[n] + FREEBOARD));
        });
        if (map.height[c] < bank) raise(c, bank);
    }
    // Goes by index because raise() appends to the queue meanwhile. A bank at 9.1 m asks for 8.2 m
    // of the next cell and 7.3 m of the one after; water is neither raised nor crossed.
    for (size_t next = 0; next < queue.size(); ++next) {
        const float behind = float(least[queue[next]] - RAMP * MapData::CELL_METRES);
        neighbours(map, queue[next], [&](int32_t n) {
            if (!is_water(map, n)) raise(n, behind);
        });
    }
}

// Evens out a way, and the ground beside it, until it can be walked.
void ramp(MapData &map, const std::vector<int32_t> &way) {
    // 1.35 m, or 86.4 quanta, which leaves room below the limit of 96 after rounding.
    constexpr double MAX_STEP = MapData::MAX_WALK_SLOPE * MapData::CELL_METRES * 0.9;
    // Water, rock and the ground close to a start keep their height.
    const auto soft = [&](int32_t c) { return map.terrain[c] <= MapData::FOREST && !beside_start(map, c, 3); };
    const auto follow = [&](int32_t c, double &height) {
        // The height before it on the way sets the range: after 0, cells at 5 and 5 become 1.35
        // and 2.7. A cell that isn't soft is left alone and becomes the new base, even if the step
        // to it is too high.
        if (soft(c)) map.height[c] = map.water_surface[c] = float(clamped(map.height[c], height - MAX_STEP, height + MAX_STEP));
        height = map.height[c];
    };
    // Going both ways lets fixed cells pull on the ground before them as well as behind them. The
    // way must not be empty.
    for (int32_t sweep = 0; sweep < 3; ++sweep) {
        double height = map.height[way.front()];
        for (size_t i = 1; i < way.size(); ++i) follow(way[i], height);
        for (size_t i = way.size() - 1; i-- > 0;) follow(way[i], height);
    }
    std::vector<uint8_t> on_way(map.terrain.size());
    for (const int32_t c : way) on_way[c] = 1;
    // slope_walk_ok looks at all neighbours of a cell, so a steep edge beside the way would still
    // close it. Cells on the way itself are skipped to keep the slope just made.
    for (const int32_t c : way) {
        cells_near(map.width, map.position(c), 2.0, [&](int32_t n, Vec2) {
            if (!on_way[n] && soft(n)) map.height[n] = map.water_surface[n] = map.height[c];
        });
    }
}

// Where steep ground shuts a side in.
void ramp_to_cut_off_starts(MapData &map) {
    // Each pass helps one start and looks again, since one ramp may join several. The number of
    // passes is bounded because a ramp can fail over ground that isn't soft.
    for (size_t pass = 0; pass <= map.starts.size(); ++pass) {
        const std::vector<uint8_t> clearable = clearable_mask(map);
        const std::vector<uint8_t> reached = reached_from(clearable, map.width, ring_cells(map, clearable, map.starts[0]));
        const auto cut_off = std::find_if(map.starts.begin() + 1, map.starts.end(),
                                          [&](Vec2 start) { return ring_cells(map, reached, start).empty(); });
        if (cut_off == map.starts.end()) return;
        std::vector<uint8_t> firm(map.terrain.size());
        std::vector<int32_t> sources;
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            // Steepness is ignored here: the way may cross slopes that ramp() then evens out, but
            // not deep water or rock.
            firm[c] = map.terrain[c] != MapData::DEEP && map.terrain[c] != MapData::ROCK;
            if (reached[c]) sources.push_back(c);
        }
        const Ways ways = ways_from(map, firm, sources, ring_of(map, *cut_off));
        std::vector<int32_t> way = ways.way_from(ways.goal);
        // No way, or one without a step in it, leaves nothing to even out, and another pass would
        // find the same.
        if (way.size() < 2) return;
        std::reverse(way.begin(), way.end());
        ramp(map, way);
    }
}

}  // namespace

void shape_continent(MapData &map, int64_t seed, double rotation, int32_t players) {
    RandomStream random(RandomStream::CONTINENTAL, seed);
    raise_hills(map, random);
    River river;
    // Two players turn the river by 90 degrees and four by 45. Three would get 60 but take 90. The
    // count must be above zero.
    plan_river(map, random, rotation + (players == 3 ? DetMath::PI / 2.0 : DetMath::PI / players), river);
    choose_level(map, river);
    lay_river(map, river);
    lay_lake(map, random);
    shape_fords(map, river.level);
    // Comes once river, lake and fords have their final surface, as the banks are measured against
    // it. It changes heights alone, so the dry surface is levelled after it.
    raise_banks(map);
    lay_sand(map);
    level_dry_surface(map);
    map.sync_metadata(players, "Continental");
}

void connect_continent(MapData &map) {
    for (const Vec2 crossing : map.crossings) {
        const auto clear = [&](int32_t c) {
            // Forest blocks walking, so it would close a ford. Other terrain is left as it is.
            if (map.terrain[c] == MapData::FOREST) map.terrain[c] = MapData::GRASS;
        };
        for (const int32_t c : ford_ground(map, crossing)) clear(c);
        cells_near(map.width, crossing, FORD_ALONG + 4.0, [&](int32_t c, Vec2 p) {
            if (p.distance_to(crossing) <= FORD_ALONG + 4.0) clear(c);
        });
    }
    // Runs after the fords are cleared and before the ways are, so that ways can lead over ground
    // it has just evened out.
    ramp_to_cut_off_starts(map);
    clear_ways(map);
}

}  // namespace v1
