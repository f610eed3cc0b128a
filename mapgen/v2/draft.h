#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <vector>

#include "engine/core/det_math.h"
#include "engine/core/noise.h"
#include "engine/core/numbers.h"
#include "engine/core/vec2.h"
#include "mapgen/geometry.h"
#include "mapgen/map_data.h"
#include "mapgen/random_stream.h"
#include "mapgen/v2_maps.h"

namespace v2 {

inline constexpr double WATER_LEVEL = 9.0;   // metres: every river, lake and sea
inline constexpr double KIT_RADIUS = 52.0;   // round a start, kept for its town, its woods and its first sites
inline constexpr double PAD_FLAT = 22.0;     // the flat ground of the town
inline constexpr double FORD_HALF = 7.0;
inline constexpr double ENDLESS = std::numeric_limits<double>::infinity();

inline constexpr uint8_t DRY = 0, RIVER = 1, LAKE = 2, SEA = 3;

inline double radians(double degrees) { return degrees * DetMath::PI / 180.0; }
inline double degrees_of(Vec2 v) { return DetMath::angle(v) * 180.0 / DetMath::PI; }
// Within half a turn to either side: [-half, half).
inline double wrapped(double value, double half) {
    return value - 2.0 * half * std::floor((value + half) / (2.0 * half));
}

// Noise over the ground; a warped one bends.
struct Noise {
    NoiseField field;
    NoiseWarp warp;
    double at(double x, double z = 0.0) const {
        if (warp.amplitude > 0.0) warp.bend(x, z);
        return field.at(x, z);
    }
    double at(Vec2 p) const { return at(p.x, p.z); }
};

struct Islet {
    Vec2 centre;
    double radius;
    const uint8_t *mines;  // MapData::ResourceKind
    int32_t mine_count;
};

// How the sides of a coast map sit round their sea: along a U, or in a ring round a bay with a channel.
struct Shore {
    double row = 0.0;  // metres from the edge of the sea
    bool has_bay = false;
    double bay_depth = 0.0, bay_half = 0.0, bay_inner = 0.0;
    double channel = ENDLESS;  // along the edge from its middle; none for the U
};

// A map in the making: the record and what the steps tell each other. Each attempt begins with a new one.
class Draft {
public:
    Draft(const V2Maps::Recipe &recipe, int32_t size_m, int32_t players, std::vector<int32_t> groups, int64_t seed);

    const V2Maps::Recipe &recipe;
    RandomStream random;
    MapData map;
    const int32_t players;
    const double size;   // metres
    const int32_t w, n;  // cells a side, and in all

    Vec2 middle;                     // of the sides' layout
    std::vector<float> frames;       // per side, the bearing from its start to the middle
    std::vector<int32_t> kit_owner;  // per cell, the side whose town ground it is, or -1
    std::vector<float> near_start;   // per cell, metres; 9999 far from all
    std::vector<uint8_t> water;      // per cell: DRY, RIVER, LAKE or SEA
    std::vector<uint8_t> ford;
    std::vector<float> base;         // heights before rock was raised
    std::vector<float> to_water;     // metres to the nearest wet cell, at most 64
    std::vector<float> to_land;      // and from a wet one to the nearest dry cell, at most 16

    std::vector<int32_t> group_sizes;  // neighbouring sides that share an island
    std::vector<Islet> islets;
    std::vector<uint8_t> islet_cell;
    Shore shore;
    double island_r = 72.0;
    double arena_r = 0.0;
    double woods_clear = 125.0;
    double gold_r = 22.0;
    double ring_far = 125.0;  // how far out a side's home sites lie

    Noise noise(double frequency, int32_t octaves, double warp = 0.0);

    Vec2 centre(int32_t c) const { return {float(c % w * 2 + 1), float(c / w * 2 + 1)}; }
    const Vec2 &start(int32_t seat) const { return map.starts[size_t(seat)]; }
    bool wet(int32_t c) const { return water[size_t(c)] != DRY; }
    bool open_ground(int32_t c) const { return map.terrain[c] == MapData::GRASS || map.terrain[c] == MapData::DIRT; }

    // Calls `visit(cell, centre)` for the square of cells round a point, row by row.
    template <class F> void near(Vec2 p, double radius, F &&visit) const {
        cells_near(w, p, radius, visit);
    }
    // The same for the cells whose centres lie within the radius.
    template <class F> void within_disc(Vec2 p, double radius, F &&visit) const {
        near(p, radius, [&](int32_t c, Vec2 at) {
            if (at.distance_to(p) <= radius) visit(c, at);
        });
    }

    int32_t nearest_start(Vec2 p) const;  // the lowest side on ties
    double edge_distance(Vec2 p) const { return std::min({double(p.x), double(p.z), size - p.x, size - p.z}); }
    // From a side's start; bearing 0 looks at the middle.
    Vec2 kit_point(int32_t seat, double metres, double degrees) const {
        return start(seat) + DetMath::from_angle(frames[seat] + radians(degrees)) * metres;
    }
    // A point as the side sees it: +x toward the middle.
    Vec2 local(int32_t seat, Vec2 p) const { return DetMath::rotated(p - start(seat), -double(frames[seat])); }

    // Back to open ground, as high as it was before woods and rock.
    void clear_to_grass(int32_t c) {
        map.terrain[c] = MapData::GRASS;
        map.height[c] = map.water_surface[c] = base[c];
    }

    void add_site(Vec2 p, uint8_t kind, int32_t amount);
    // Whether a site, or only a fish, stands closer than this.
    bool site_within(Vec2 p, double metres) const { return site_within(p, metres, false); }
    bool fish_within(Vec2 p, double metres) const { return site_within(p, metres, true); }

private:
    bool site_within(Vec2 p, double metres, bool only_fish) const;

    static constexpr double SQUARE = 16.0;
    int32_t squares;                               // a side
    std::vector<std::vector<int32_t>> site_grid;  // sites by the square that they stand in
};

double closest(const std::vector<Vec2> &points);     // the least distance between two of them
double quantile(std::vector<double> &values, double at);  // shuffles them
void sweep(std::vector<float> &distances, int32_t width);
// The chamfer distance in metres from the cells that `source` accepts, at most `cap`.
template <class F> std::vector<float> distances(int32_t width, float cap, F &&source) {
    std::vector<float> d(size_t(width) * width);
    for (size_t c = 0; c < d.size(); ++c) d[c] = source(int32_t(c)) ? 0.0f : cap;
    sweep(d, width);
    return d;
}

}  // namespace v2
