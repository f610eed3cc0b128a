#include "view/landscape/map_edge_skirt.h"

#include <algorithm>
#include <cmath>

#include "mapgen/geometry.h"

MapData MapEdgeSkirt::widened(const MapData &map) {
    constexpr double STRETCHED = 3.0;
    MapData land;
    land.width = map.width + 2 * MARGIN_CELLS;
    land.size_m = land.width * MapData::CELL_METRES;
    land.seed_value = map.seed_value;
    land.map_type = map.map_type;
    land.landscape = map.landscape;
    land.crossing_width = map.crossing_width;
    for (const Vec2 crossing : map.crossings) land.crossings.push_back(crossing + Vec2{float(MARGIN_M), float(MARGIN_M)});

    // Which cell of the map is seen in each row and column, with a part of the next one.
    const double last = map.width - 1;
    std::vector<double> source;
    for (int32_t i = -MARGIN_CELLS; i < map.width + MARGIN_CELLS; ++i) {
        const double beyond = std::max({0.0, -0.5 - i, i - last - 0.5}), from_edge = std::clamp(beyond / STRETCHED - 0.5, 0.0, last);
        source.push_back(i < 0 ? from_edge : i > last ? last - from_edge : double(i));
    }
    const bool has_water = map.water_surface_known();
    for (const double z : source)
        for (const double x : source) {
            const int32_t i = int32_t(x), j = int32_t(z), next_i = std::min(i + 1, map.width - 1), next_j = std::min(j + 1, map.width - 1);
            const float u = float(x - i), v = float(z - j);
            const auto height = [&](int32_t at_x, int32_t at_z) { return map.height[size_t(map.cell({at_x, at_z}))]; };
            const float north = height(i, j) + (height(next_i, j) - height(i, j)) * u,
                        south = height(i, next_j) + (height(next_i, next_j) - height(i, next_j)) * u;
            const size_t nearest = size_t(map.cell({int32_t(std::lround(x)), int32_t(std::lround(z))}));
            land.height.push_back(north + (south - north) * v);
            land.terrain.push_back(map.terrain[nearest]);
            if (has_water) land.water_surface.push_back(map.water_surface[nearest]);
        }
    return land;
}

bool MapEdgeSkirt::has_sea(const MapData &map) {
    for (int32_t i = 0; i < map.width; ++i)
        for (const GridPoint edge : {GridPoint{i, 0}, GridPoint{i, map.width - 1}, GridPoint{0, i}, GridPoint{map.width - 1, i}})
            if (is_water(map, map.cell(edge))) return true;
    return false;
}
