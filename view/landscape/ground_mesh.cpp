#include "view/landscape/ground_mesh.h"

#include <algorithm>

#include "world/match/height_field.h"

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

std::vector<std::shared_ptr<Mesh>> GroundMesh::chunks(const MapData &map) {
    const int32_t side = map.width + 2, quads = map.width + 1;
    const size_t row = size_t(side);
    std::vector<Vec3> points(row * row), normals(row * row);
    for (int32_t z = 0; z < side; ++z)
        for (int32_t x = 0; x < side; ++x) points[size_t(z) * row + size_t(x)] = Height::vertex(map, x, z);
    // Over the whole map before it is cut, so that no light changes where the cuts run.
    for (int32_t z = 0; z < quads; ++z)
        for (int32_t x = 0; x < quads; ++x) {
            const size_t a = size_t(z) * row + size_t(x), b = a + 1, c = b + row, d = a + row;
            const Vec3 east = (points[c] - points[a]).cross(points[b] - points[a]), south = (points[d] - points[a]).cross(points[c] - points[a]);
            normals[a] += east + south, normals[c] += east + south;
            normals[b] += east, normals[d] += south;
        }

    const std::vector<float> mean = mean_heights(map);
    std::vector<std::shared_ptr<Mesh>> result;
    const int32_t count = std::max(1, (map.width + CHUNK_QUADS - 1) / CHUNK_QUADS);
    const auto first = [](int32_t chunk) { return chunk * CHUNK_QUADS; };
    const auto end = [&](int32_t chunk) { return chunk + 1 == count ? quads : first(chunk + 1); };
    for (int32_t cz = 0; cz < count; ++cz)
        for (int32_t cx = 0; cx < count; ++cx) {
            Surface s;
            for (int32_t z = first(cz); z <= end(cz); ++z)
                for (int32_t x = first(cx); x <= end(cx); ++x) {
                    const size_t i = size_t(z) * row + size_t(x);
                    const Vec3 p = points[i], n = normals[i].normalised();
                    const size_t cell = size_t(std::clamp(z - 1, 0, map.width - 1) * map.width + std::clamp(x - 1, 0, map.width - 1));
                    s.points.insert(s.points.end(), {float(p.x), float(p.y), float(p.z)});
                    s.normals.insert(s.normals.end(), {float(n.x), float(n.y), float(n.z)});
                    s.uvs.insert(s.uvs.end(), {std::clamp((map.height[cell] - mean[cell]) / 1.5f, -1.0f, 1.0f), 0.0f});
                }
            const uint32_t wide = uint32_t(end(cx) - first(cx) + 1), deep = uint32_t(end(cz) - first(cz) + 1);
            for (uint32_t z = 0; z + 1 < deep; ++z)
                for (uint32_t x = 0; x + 1 < wide; ++x) {
                    const uint32_t a = z * wide + x, b = a + 1, c = b + wide, d = a + wide;
                    s.indices.insert(s.indices.end(), {a, c, b, a, d, c});
                }
            result.push_back(std::make_shared<Mesh>(std::move(s)));
        }
    return result;
}

int64_t GroundMesh::cliff_faces(const MapData &map) {
    int64_t count = 0;
    for (int32_t i = 0; i < map.cell_count(); ++i)
        if (map.terrain[size_t(i)] == MapData::ROCK)
            map.all_neighbours(i, [&](int32_t other) {
                count += map.terrain[size_t(other)] != MapData::ROCK && double(map.height[size_t(i)]) - double(map.height[size_t(other)]) >= CLIFF_DROP_M;
                return true;
            });
    return count;
}
