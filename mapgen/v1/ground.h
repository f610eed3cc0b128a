#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/core/det_math.h"
#include "engine/core/noise.h"
#include "mapgen/geometry.h"
#include "mapgen/map_data.h"

// How the first maps look at their ground.
namespace v1 {

// Softer than the noise of today's maps, or walls would find no ground to stand on between the hills. The octaves and the
// gain are the usual ones wherever a map doesn't ask for others.
struct Noise {
    NoiseField field;
    double at(Vec2 p) const { return 0.7 * field.at(p.x, p.z); }
};
inline Noise noise(int64_t seed, double frequency, int32_t octaves = 3, double gain = 0.6) {
    return {{.seed = int32_t(seed & 0x7fffffff), .frequency = frequency, .octaves = octaves, .gain = gain, .lacunarity = 1.6}};
}

inline bool open_ground(const MapData &map, int32_t c) { return map.terrain[c] <= MapData::SAND; }

inline double nearest_start(const MapData &map, Vec2 p) {
    double least = map.size_m * 2.0;
    for (const Vec2 start : map.starts) least = std::min(least, double(p.distance_to(start)));
    return least;
}
inline bool away_from_starts(const MapData &map, Vec2 p, double metres) {
    return std::all_of(map.starts.begin(), map.starts.end(),
                       [&](Vec2 start) { return p.distance_squared_to(start) >= metres * metres; });
}
// In cells, diagonals counted as one.
bool beside_start(const MapData &map, int32_t c, int32_t cells);

// -z, +z, -x, +x: unlike elsewhere. These maps grow and find their ways in this order.
template <class F> void neighbours(const MapData &map, int32_t c, F &&visit) {
    const int32_t w = map.width, x = c % w;
    if (c >= w) visit(c - w);
    if (c < w * (w - 1)) visit(c + w);
    if (x > 0) visit(c - 1);
    if (x + 1 < w) visit(c + 1);
}

// Where people could walk if the woods were cleared.
std::vector<uint8_t> clearable_mask(const MapData &map);

// Breadth first, remembering the way: from each cell back to a source.
struct Ways {
    static constexpr int32_t SOURCE = -1, UNSEEN = -2;
    std::vector<int32_t> back;
    int32_t goal = -1;
    bool reached(int32_t c) const { return back[c] != UNSEEN; }
    // The first of these cells that a way leads to, or -1.
    int32_t first_reached(const std::vector<int32_t> &cells) const;
    // From a cell that is reached to its source, both included.
    std::vector<int32_t> way_from(int32_t c) const;
};
// The sources needn't be open. The search ends at the first of the goals, if there are any.
Ways ways_from(const MapData &map, const std::vector<uint8_t> &open, const std::vector<int32_t> &sources,
               const std::vector<int32_t> &goals = {});

// All cells at distance 3 round a start, whatever lies there.
std::vector<int32_t> ring_of(const MapData &map, Vec2 start);

// How far the shore of a lobed lake or wood lies out in this direction, as a share of its radius.
inline double lobes(Vec2 offset, double phase, double depth) {
    const double angle = DetMath::angle(offset);
    return 1.0 + depth * DetMath::sine(3.0 * angle + phase) + 0.09 * DetMath::cosine(5.0 * angle - phase);
}
std::vector<int32_t> lobed_cells(const MapData &map, Vec2 centre, double radius, double phase);
// Fills these cells with deep water that lies a little below the ground.
void flood_lake(MapData &map, const std::vector<int32_t> &cells, Vec2 centre);

void remove_small_forests(MapData &map, size_t least);  // those of fewer cells
void lay_sand(MapData &map);           // on every dry cell beside water
void level_dry_surface(MapData &map);  // where there is no water, its surface is the ground

// Ways for walkers from the first start to all others, through the woods where they must.
void clear_ways(MapData &map);

}  // namespace v1
