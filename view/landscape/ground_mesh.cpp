#include "view/landscape/ground_mesh.h"

#include <algorithm>
#include <cmath>

#include "mapgen/geometry.h"
#include "view/height_field.h"

// The mean height around each cell, over about 20 m.
static std::vector<float> mean_heights(const MapData &map) {
    constexpr int32_t REACH = 5;
    std::vector<float> from = map.height, to(from.size());
    const int32_t width = map.width;
    for (int pass = 0; pass < 4; ++pass) {
        const size_t along = pass % 2 == 0 ? 1 : size_t(width), across = pass % 2 == 0 ? size_t(width) : 1;
        for (int32_t line = 0; line < width; ++line) {
            const auto at = [&](int32_t i) { return double(from[size_t(line) * across + size_t(std::clamp(i, 0, width - 1)) * along]); };
            double sum = 0.0;
            for (int32_t i = -REACH; i <= REACH; ++i) sum += at(i);
            for (int32_t i = 0; i < width; ++i) {
                to[size_t(line) * across + size_t(i) * along] = float(sum / (2 * REACH + 1));
                sum += at(i + REACH + 1) - at(i - REACH);
            }
        }
        std::swap(from, to);
    }
    return from;
}

// Blocks are as wide as some cells: nowhere may the ground look out between them. At a cliff it runs on level as it lies before it.
static double floor_under_rock(const MapData &map, int32_t cell) {
    const int32_t x = cell % map.width, z = cell / map.width;
    const auto lowest = [&](int32_t reach, auto &&counts) {
        double low = map.height[size_t(cell)];
        for (int32_t j = std::max(0, z - reach); j <= std::min(map.width - 1, z + reach); ++j)
            for (int32_t i = std::max(0, x - reach); i <= std::min(map.width - 1, x + reach); ++i)
                if (const int32_t other = map.cell({i, j}); counts(other)) low = std::min(low, double(map.height[size_t(other)]));
        return low;
    };
    bool is_edge = false;
    const double before = lowest(1, [&](int32_t other) {
        const bool open = map.terrain[size_t(other)] != MapData::ROCK;
        is_edge |= open;
        return open && !map.step_walk_ok(cell, other);
    });
    return is_edge ? before : lowest(2, [&](int32_t other) { return !is_water(map, other); });
}

GroundMesh::GroundMesh(const MapData &map, int32_t margin)
    : quads(map.width + 1), margin(margin), corners(size_t(quads + 1) * size_t(quads + 1)), crags(map, margin) {
    const std::vector<float> mean = mean_heights(map);
    const size_t row = size_t(quads) + 1;
    std::vector<uint8_t> rock(corners.size());
    for (int32_t z = 0; z <= quads; ++z)
        for (int32_t x = 0; x <= quads; ++x) {
            const size_t cell = size_t(std::clamp(z - 1, 0, map.width - 1) * map.width + std::clamp(x - 1, 0, map.width - 1));
            Corner &c = corners[size_t(z) * row + size_t(x)];
            c.at = Height::vertex(map, x, z) - Vec3{2.0 * margin, 0, 2.0 * margin};
            // Outside the ground runs on level: toward the border it passes into that.
            const double from_border = std::max(0, std::min({x, z, quads - x, quads - z}) - margin) / 5.0;
            c.lie = std::clamp((double(map.height[cell]) - double(mean[cell])) / 1.5, -1.0, 1.0) * std::min(1.0, from_border);
            rock[size_t(z) * row + size_t(x)] = map.terrain[cell] == MapData::ROCK;
            if (rock[size_t(z) * row + size_t(x)]) c.at.y = floor_under_rock(map, int32_t(cell));
        }
    // Over the whole map before it is cut, so that no light changes where the cuts run.
    for (int32_t z = 0; z < quads; ++z)
        for (int32_t x = 0; x < quads; ++x) {
            const size_t first = size_t(z) * row + size_t(x);
            Corner &a = corners[first], &b = *(&a + 1), &d = *(&a + row), &c = *(&d + 1);
            const Vec3 east = (c.at - a.at).cross(b.at - a.at), south = (d.at - a.at).cross(c.at - a.at);
            const bool rocky = rock[first] || rock[first + 1] || rock[first + row] || rock[first + row + 1];
            const auto count = [&](Corner &corner, Vec3 normal) {
                const bool is_rock = rock[size_t(&corner - corners.data())];
                corner.normal += rocky && !is_rock ? normal * 1e-6 : normal;  // a meadow is lit as one right up to the cliff
            };
            count(a, east + south), count(b, east), count(c, east + south), count(d, south);
        }
    for (int32_t z = 0; z <= quads; ++z)
        for (int32_t x = 0; x <= quads; ++x) {
            Corner &c = corners[size_t(z) * row + size_t(x)];
            const bool is_border = x == 0 || z == 0 || x == quads || z == quads;
            c.normal = is_border ? Vec3{0, 1, 0} : c.normal.normalised();
        }
}

static Batch::Part part_of(const Surface &s, size_t first_vertex, size_t first_index) {
    Batch::Part part{{}, first_index, s.indices.size() - first_index};
    for (size_t i = first_vertex; i < s.vertices(); ++i) part.bounds.add(s.point(i));
    return part;
}

GroundMesh::Whole GroundMesh::whole() const {
    Whole result;
    Surface s;
    const size_t vertices = corners.size() * 9 / 8 + crags.count() * 24;
    s.points.reserve(vertices * 3), s.normals.reserve(vertices * 3), s.uvs.reserve(vertices * 2);
    s.indices.reserve(corners.size() * 6 + crags.count() * 130);
    const int32_t count = std::max(1, (quads - 1 + CHUNK_QUADS - 1) / CHUNK_QUADS);
    for (int32_t j = 0; j < count; ++j)
        for (int32_t i = 0; i < count; ++i) {
            const int32_t left = i * CHUNK_QUADS, right = i + 1 == count ? quads : left + CHUNK_QUADS;
            const int32_t top = j * CHUNK_QUADS, bottom = j + 1 == count ? quads : top + CHUNK_QUADS;
            const size_t first_vertex = s.vertices(), first_index = s.indices.size();
            for (int32_t z = top; z <= bottom; ++z)
                for (int32_t x = left; x <= right; ++x) {
                    const Corner &c = corner(x, z);
                    s.points.insert(s.points.end(), {float(c.at.x), float(c.at.y), float(c.at.z)});
                    s.normals.insert(s.normals.end(), {float(c.normal.x), float(c.normal.y), float(c.normal.z)});
                    s.uvs.insert(s.uvs.end(), {float(c.lie), 0.0f});
                }
            const uint32_t row = uint32_t(right - left + 1);
            for (int32_t z = top; z < bottom; ++z)
                for (int32_t x = left; x < right; ++x) {
                    const uint32_t a = uint32_t(first_vertex) + uint32_t(z - top) * row + uint32_t(x - left), b = a + 1, d = a + row, c = d + 1;
                    s.indices.insert(s.indices.end(), {a, c, b, a, d, c});
                }
            crags.add(s, {corner(left, top).at.x, corner(left, top).at.z, corner(right, bottom).at.x, corner(right, bottom).at.z});
            result.chunks.push_back(part_of(s, first_vertex, first_index));
        }
    result.mesh = std::make_shared<Mesh>(std::move(s));
    return result;
}

GroundMesh::Whole GroundMesh::rocks_around(int32_t reach) const {
    const double size = 2.0 * (quads - 1 - 2 * margin), out = 2.0 * reach;
    constexpr double LONG = 2 * CHUNK_QUADS;
    Whole result;
    Surface s;
    const auto add = [&](const Crags::Area &area) {
        const size_t first_vertex = s.vertices(), first_index = s.indices.size();
        crags.add(s, area);
        if (s.indices.size() > first_index) result.chunks.push_back(part_of(s, first_vertex, first_index));
    };
    for (double at = -out; at < size + out; at += LONG) {
        const double next = std::min(at + LONG, size + out), from = std::max(at, 0.0), to = std::min(next, size);
        add({at, -out, next, 0});
        add({at, size, next, size + out});
        if (from < to) add({-out, from, 0, to}), add({size, from, size + out, to});
    }
    result.mesh = std::make_shared<Mesh>(std::move(s));
    return result;
}
