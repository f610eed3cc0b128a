#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/members.h"
#include "engine/core/numbers.h"
#include "engine/core/vec2.h"

// A cell by its column and row, or a size in cells.
struct GridPoint {
    int32_t x = 0;
    int32_t z = 0;
    constexpr bool operator==(const GridPoint &) const = default;
};

// One generated map, and the rules that everybody who looks at it shares: where people walk, build and sail.
//
// The map is a square grid of 2 m cells, row by row: cell i lies in column i % width and row i / width. Its neighbours
// are the cells that share a side with it, always visited in the order +x, -x, +z, -z. Filled once by the generator;
// only the world's own copy changes later, when a wood is felled.
class MapData {
public:
    enum Terrain : uint8_t { GRASS, DIRT, SAND, FOREST, SHALLOW, DEEP, ROCK };
    enum ResourceKind : uint8_t { FORAGE, HERD, FISH, STONE, GOLD, IRON };

    static constexpr int32_t CELL_METRES = 2;
    static constexpr double HEIGHT_QUANTUM = 1.0 / 64.0;  // metres
    static constexpr double MAX_BUILD_SLOPE = 0.35;       // rise per metre
    static constexpr double MAX_WALK_SLOPE = 0.75;
    static constexpr int32_t WOOD_PER_CELL = 250;
    // Four times what the richest map has. Herds, for one, become single animals, and each looks around.
    static constexpr size_t MOST_SITES = 1000, MOST_FORDS = 24, MOST_POINTS = 2000;
    static constexpr int64_t MOST_RESOURCES = 2400000;
    static constexpr int32_t SCHEMA_VERSION = 1;
    static constexpr const char *NO_TOWN_TYPES[] = {"nomad"};  // sides start without a town
    static constexpr const char *RECIPES[] = {"Continental", "Highlands", "Coast", "Islands"};

    int32_t size_m = 0;
    int32_t width = 0;  // cells a side
    int64_t seed_value = 0;
    std::string map_type;
    std::vector<float> height;     // metres, per cell
    std::vector<uint8_t> terrain;  // Terrain, per cell
    std::vector<Vec2> starts;      // one a side
    std::vector<Vec2> resource_position;
    std::vector<uint8_t> resource_kind;
    std::vector<int32_t> resource_amount;
    std::vector<Vec2> crossings;  // fords
    std::vector<float> crossing_width;
    std::vector<Vec2> river_course;
    std::vector<Vec2> coastline;
    std::vector<Vec2> lake_centres;
    int32_t coast_side = -1;           // the edge along which a side sea lies
    std::vector<float> water_surface;  // metres, per cell; may be empty
    std::string recipe_name;
    std::string landscape = "temperate";
    int32_t players = 0;
    int32_t schema_version = SCHEMA_VERSION;
    int32_t attempt = 0;
    int32_t recipe_version = 1;
    int64_t attempt_seed = 0;
    bool validated = false;

    MEMBERS(size_m, width, seed_value, map_type, height, terrain, starts, resource_position, resource_kind,
            resource_amount, crossings, crossing_width, river_course, coastline, lake_centres, coast_side,
            water_surface, recipe_name, landscape, players, schema_version, attempt, recipe_version, attempt_seed,
            validated)

    int32_t cell_count() const { return int32_t(terrain.size()); }
    bool inside(GridPoint at) const { return at.x >= 0 && at.z >= 0 && at.x < width && at.z < width; }
    int32_t cell(GridPoint at) const { return at.z * width + at.x; }

    // Points off the map fall on the nearest border cell, and no point at all on the first.
    int32_t cell_at(Vec2 p) const { return row_at(p.z) * width + row_at(p.x); }
    Vec2 position(int32_t i) const { return {float(i % width * 2 + 1), float(i / width * 2 + 1)}; }
    Vec2 cell_centre(int32_t i) const { return position(i); }

    // Calls `ok` with each neighbour until one is refused.
    template <class F> bool all_neighbours(int32_t i, F &&ok) const {
        const int32_t x = i % width, z = i / width;
        return (x + 1 == width || ok(i + 1)) && (x == 0 || ok(i - 1)) && (z + 1 == width || ok(i + width)) &&
               (z == 0 || ok(i - width));
    }

    // Slopes are compared in whole quanta, never in metres.
    static int32_t quantised(double height_m) { return int32_t(std::floor(height_m / HEIGHT_QUANTUM)); }
    static constexpr int32_t threshold_quanta(double slope) { return int32_t(slope * CELL_METRES / HEIGHT_QUANTUM); }
    int32_t step_quanta(int32_t a, int32_t b) const { return std::abs(quantised(height[a]) - quantised(height[b])); }
    bool step_build_ok(int32_t a, int32_t b) const { return step_quanta(a, b) <= threshold_quanta(MAX_BUILD_SLOPE); }
    bool step_walk_ok(int32_t a, int32_t b) const { return step_quanta(a, b) <= threshold_quanta(MAX_WALK_SLOPE); }

    bool terrain_blocks_walk(int32_t i) const {
        return terrain[i] == DEEP || terrain[i] == ROCK || terrain[i] == FOREST;
    }
    bool terrain_step_ok(int32_t a, int32_t b) const { return !terrain_blocks_walk(b) && step_walk_ok(a, b); }
    bool slope_walk_ok(int32_t i) const;
    bool passable(int32_t i) const { return !terrain_blocks_walk(i) && slope_walk_ok(i); }
    bool buildable(int32_t i) const;
    bool shore_buildable(int32_t i) const;  // water beside it may lie deeper: for what touches the shore
    bool sails(int32_t i) const;            // not in the shallows of a ford; false outside the map

    // A footprint is told by its lowest corner and its size in cells. Its sides: 0 = +z, 1 = +x, 2 = -z, 3 = -x.
    struct SideScores {
        int32_t side[4] = {};
    };
    SideScores shore_water(GridPoint origin, GridPoint cells) const;
    int32_t shore_side(GridPoint origin, GridPoint cells) const;  // where most water to sail on lies, or -1
    // The cells just outside one side, the inner ones first and then the two corners.
    std::vector<int32_t> shore_side_cells(GridPoint origin, GridPoint cells, int32_t side) const;

    bool water_surface_known() const { return !water_surface.empty() && water_surface.size() == height.size(); }
    float water_surface_metres(int32_t i) const { return water_surface_known() ? water_surface[i] : height[i]; }
    double water_depth(int32_t i) const { return std::max(0.0, double(water_surface_metres(i)) - double(height[i])); }

    // Called by the generators when a map is built.
    void sync_metadata(int32_t player_count = 0, std::string_view name = "");

    // What the map looks like, as 64 hexadecimal digits. How it came about (attempt, recipe) doesn't enter.
    std::string state_hash() const;

    // What is wrong with a map that came from a file or a peer, or "".
    std::string fault() const;

private:
    int32_t row_at(float metres) const { return int32_t(trunc_clamped(metres / CELL_METRES, 0, width - 1)); }
};
