#include "view/landscape/water.h"

#include <algorithm>
#include <cmath>

#include "engine/gfx/mesh_builder.h"
#include "view/height_field.h"

double Water::level(const MapData &map, int32_t cell) {
    if (map.water_surface_known()) return map.water_surface[size_t(cell)];
    return Height::height_at(map, map.position(cell)) + SKIN_M;
}

std::optional<double> Water::shore_level(const MapData &map, int32_t cell) {
    std::optional<double> highest;
    if (is_water(map, cell)) return highest;
    const int32_t x = cell % map.width, z = cell / map.width;
    for (int32_t j = std::max(0, z - 1); j <= std::min(map.width - 1, z + 1); ++j)
        for (int32_t i = std::max(0, x - 1); i <= std::min(map.width - 1, x + 1); ++i) {
            const int32_t other = map.cell({i, j});
            if (is_water(map, other)) highest = std::max(highest.value_or(-1e9), level(map, other));
        }
    return highest;
}

// The points lie 1 m apart. Each has the mean level of the cells around it, so that a river that falls has no steps.
class Skin {
public:
    explicit Skin(const MapData &map) : map(map), levels(map.terrain.size(), NAN) {
        for (int32_t i = 0; i < map.cell_count(); ++i)
            levels[size_t(i)] = float(is_water(map, i) ? Water::level(map, i) : Water::shore_level(map, i).value_or(NAN));
    }
    bool covers(int32_t x, int32_t z) const { return !std::isnan(levels[size_t(map.cell({x, z}))]); }

    Vec3 point(int32_t x, int32_t z) const {  // in metres
        double sum = 0.0;
        int count = 0;
        for (int32_t j = (z - 1) >> 1; j <= z >> 1; ++j)
            for (int32_t i = (x - 1) >> 1; i <= x >> 1; ++i)
                if (map.inside({i, j}) && covers(i, j)) sum += levels[size_t(map.cell({i, j}))], ++count;
        const double ground = Height::height_at(map, {float(x), float(z)}) + Water::SKIN_M, plain = sum / std::max(count, 1);
        return {double(x), std::max(plain, ground), double(z)};
    }

private:
    const MapData &map;
    std::vector<float> levels;  // of each cell that carries water
};

std::vector<std::shared_ptr<Mesh>> Water::meshes(const MapData &map) {
    constexpr int32_t BLOCK = 64, POINTS = 2 * BLOCK + 1;  // cells and points a side
    const Skin skin(map);
    std::vector<std::shared_ptr<Mesh>> result;
    std::vector<Vec3> places(size_t(POINTS) * POINTS);
    std::vector<int32_t> known(places.size());  // -2 for a place not asked for, -1 for one without a vertex
    for (int32_t bz = 0; bz < map.width; bz += BLOCK)
        for (int32_t bx = 0; bx < map.width; bx += BLOCK) {
            MeshBuilder to;
            std::fill(known.begin(), known.end(), -2);
            const auto place = [&](int32_t x, int32_t z) {
                const size_t i = size_t(z * POINTS + x);
                if (known[i] == -2) places[i] = skin.point(2 * bx + x, 2 * bz + z), known[i] = -1;
                return i;
            };
            const auto vertex = [&](int32_t x, int32_t z) {
                const size_t i = place(x, z);
                if (known[i] < 0) known[i] = int32_t(to.vertex(places[i]));
                return uint32_t(known[i]);
            };
            const auto square = [&](int32_t x, int32_t z, int32_t side) {
                const uint32_t a = vertex(x, z), b = vertex(x + side, z), c = vertex(x + side, z + side), d = vertex(x, z + side);
                to.triangle(a, b, c);
                to.triangle(a, c, d);
            };
            for (int32_t z = 0; z < std::min(BLOCK, map.width - bz); ++z)
                for (int32_t x = 0; x < std::min(BLOCK, map.width - bx); ++x) {
                    if (!skin.covers(bx + x, bz + z)) continue;
                    // Two triangles do where the skin is level; along banks it bends over the ground.
                    bool level = true;
                    for (int32_t i = 0; i < 9; ++i) level = level && places[place(2 * x + i % 3, 2 * z + i / 3)].y == places[place(2 * x, 2 * z)].y;
                    if (level) square(2 * x, 2 * z, 2);
                    else for (int32_t i = 0; i < 4; ++i) square(2 * x + i % 2, 2 * z + i / 2, 1);
                }
            if (!to.surface.indices.empty()) result.push_back(to.mesh());
        }
    return result;
}

const std::shared_ptr<Texture> &Water::ripples() {
    constexpr int SIDE = 256;
    static std::shared_ptr<Texture> kept;
    if (kept) return kept;
    Texture::Options options;
    options.mipmaps = options.repeats = true;
    return kept = std::make_shared<Texture>(Image::of_noise({.seed = 3107, .frequency = 0.022, .octaves = 3, .gain = 0.45}, SIDE).normal_map(6),
                                            options);
}
