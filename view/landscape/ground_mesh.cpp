#include "view/landscape/ground_mesh.h"

#include <algorithm>
#include <cmath>

#include "engine/core/noise.h"
#include "view/landscape/shore_field.h"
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

GroundMesh::GroundMesh(const MapData &map) : quads(map.width + 1), corners(size_t(quads + 1) * size_t(quads + 1)) {
    const std::vector<float> mean = mean_heights(map);
    std::vector<uint8_t> rock(map.terrain.size());
    std::transform(map.terrain.begin(), map.terrain.end(), rock.begin(), [](uint8_t kind) { return kind == MapData::ROCK; });
    const std::vector<float> inside = ShoreField::signed_distance(rock, map.width, 12);
    const size_t row = size_t(quads) + 1;
    for (int32_t z = 0; z <= quads; ++z)
        for (int32_t x = 0; x <= quads; ++x) {
            const size_t cell = size_t(std::clamp(z - 1, 0, map.width - 1) * map.width + std::clamp(x - 1, 0, map.width - 1));
            corners[size_t(z) * row + size_t(x)] = {Height::vertex(map, x, z), {}, std::clamp((double(map.height[cell]) - double(mean[cell])) / 1.5, -1.0, 1.0),
                                                    std::max(0.0, double(inside[cell]))};
        }
    // Over the whole map before it is cut, so that no light changes where the cuts run.
    for (int32_t z = 0; z < quads; ++z)
        for (int32_t x = 0; x < quads; ++x) {
            Corner &a = corners[size_t(z) * row + size_t(x)], &b = *(&a + 1), &d = *(&a + row), &c = *(&d + 1);
            const Vec3 east = (c.at - a.at).cross(b.at - a.at), south = (d.at - a.at).cross(c.at - a.at);
            const bool rocky = is_rock(x, z);  // a meadow is lit as one right up to the cliff
            const auto count = [&](Corner &corner, Vec3 normal) { corner.normal += rocky && corner.inside <= 0 ? normal * 1e-6 : normal; };
            count(a, east + south), count(b, east), count(c, east + south), count(d, south);
        }
    for (Corner &c : corners) c.normal = c.normal.normalised();
}

std::vector<GroundMesh::Range> GroundMesh::ranges() const {
    const int32_t count = std::max(1, (quads - 1 + CHUNK_QUADS - 1) / CHUNK_QUADS);
    const auto first = [](int32_t chunk) { return chunk * CHUNK_QUADS; };
    const auto end = [&](int32_t chunk) { return chunk + 1 == count ? quads : first(chunk + 1); };
    std::vector<Range> all;
    for (int32_t z = 0; z < count; ++z)
        for (int32_t x = 0; x < count; ++x) all.push_back({first(x), end(x), first(z), end(z)});
    return all;
}

bool GroundMesh::is_rock(int32_t x, int32_t z) const {
    return x >= 0 && z >= 0 && x < quads && z < quads &&
           corner(x, z).inside + corner(x + 1, z).inside + corner(x, z + 1).inside + corner(x + 1, z + 1).inside > 0;
}

// On the triangles between the corners. Who asks for a point from two sides gets the same to the last bit.
GroundMesh::Corner GroundMesh::between(int32_t fine_x, int32_t fine_z) const {
    const int32_t x = std::min(fine_x / FINE, quads - 1), z = std::min(fine_z / FINE, quads - 1);
    const double u = double(fine_x - x * FINE) / FINE, v = double(fine_z - z * FINE) / FINE;
    const Corner &a = corner(x, z), &b = corner(x + 1, z), &c = corner(x + 1, z + 1), &d = corner(x, z + 1);
    return u >= v ? a + (b - a) * u + (c - b) * v : a + (c - d) * u + (d - a) * v;
}

static uint32_t add(Surface &to, Vec3 at, Vec3 normal, double lie, double cleft) {
    to.points.insert(to.points.end(), {float(at.x), float(at.y), float(at.z)});
    to.normals.insert(to.normals.end(), {float(normal.x), float(normal.y), float(normal.z)});
    to.uvs.insert(to.uvs.end(), {float(lie), float(cleft)});
    return uint32_t(to.vertices() - 1);
}

// A quad beside rock has the rock's finer points on that side: without them, the background would shine through here
// and there.
void GroundMesh::stitch(Surface &to, int32_t x, int32_t z) const {
    const auto point = [&](int32_t i, int32_t j) {
        const Corner c = between(x * FINE + i, z * FINE + j);
        return add(to, c.at, c.normal.normalised(), c.lie, 0.0);
    };
    const uint32_t middle = point(FINE / 2, FINE / 2), first = point(0, 0);
    uint32_t last = first;
    const auto side = [&](int32_t across, int32_t along, GridPoint from, GridPoint step) {
        for (int32_t i = is_rock(x + across, z + along) ? 1 : FINE; i <= FINE; ++i) {
            const uint32_t next = point(from.x + step.x * i, from.z + step.z * i);
            to.indices.insert(to.indices.end(), {middle, last, next});
            last = next;
        }
    };
    side(-1, 0, {0, 0}, {0, 1});
    side(0, 1, {0, FINE}, {1, 0});
    side(1, 0, {FINE, FINE}, {0, -1});
    side(0, -1, {FINE, 0}, {-1, 0});
}

std::vector<std::shared_ptr<Mesh>> GroundMesh::chunks() const {
    std::vector<std::shared_ptr<Mesh>> result;
    for (const Range &r : ranges()) {
        Surface s;
        for (int32_t z = r.first_z; z <= r.end_z; ++z)
            for (int32_t x = r.first_x; x <= r.end_x; ++x) {
                const Corner &c = corner(x, z);
                add(s, c.at, c.normal, c.lie, 0.0);
            }
        const uint32_t row = uint32_t(r.end_x - r.first_x + 1);
        for (int32_t z = r.first_z; z < r.end_z; ++z)
            for (int32_t x = r.first_x; x < r.end_x; ++x) {
                if (is_rock(x, z)) continue;
                const uint32_t a = uint32_t(z - r.first_z) * row + uint32_t(x - r.first_x), b = a + 1, c = b + row, d = a + row;
                if (is_rock(x - 1, z) || is_rock(x + 1, z) || is_rock(x, z - 1) || is_rock(x, z + 1)) stitch(s, x, z);
                else s.indices.insert(s.indices.end(), {a, c, b, a, d, c});
            }
        if (!s.indices.empty()) result.push_back(std::make_shared<Mesh>(std::move(s)));
    }
    return result;
}

// Boulders grown together, `apart` metres from each other: from 0 in the clefts to 1 on the largest.
static double boulders(Vec3 at, double apart) {
    constexpr double MARGIN = 0.2, SMALLEST = 0.4, LARGEST = 0.7;  // so that only the eight nearest can matter
    const Vec3 p = at / apart;
    const auto first = [](double v) { return int64_t(std::floor(v - 0.5)); };
    const int64_t x = first(p.x), y = first(p.y), z = first(p.z);
    double highest = 0.0;
    for (int corner = 0; corner < 8; ++corner) {
        const int64_t i = x + (corner & 1), j = y + (corner >> 1 & 1), k = z + (corner >> 2);
        uint64_t h = uint64_t(i) * 0x9E3779B97F4A7C15u ^ uint64_t(j) * 0xC2B2AE3D27D4EB4Fu ^ uint64_t(k) * 0x165667B19E3779F9u;
        h = (h ^ (h >> 31)) * 0xD6E8FEB86659FD93u, h ^= h >> 29;
        const auto part = [&](int shift) { return double((h >> shift) & 0xFFFF) / 65536; };
        const auto within = [&](int shift) { return MARGIN + (1 - 2 * MARGIN) * part(shift); };
        const Vec3 middle{double(i) + within(0), double(j) + within(16), double(k) + within(32)};
        highest = std::max(highest, SMALLEST + (LARGEST - SMALLEST) * part(48) - p.distance_to(middle));
    }
    return highest / LARGEST;
}

// Where a point of the skin lies once the rock has its form, and the second of its uvs. Massifs rise toward their
// middle, walls and ledges take turns, and all of it is made of boulders.
std::pair<Vec3, double> GroundMesh::carved(const Corner &plain) {
    constexpr double LEDGE_M = 3.2;
    static const NoiseField ridges{.seed = 5, .frequency = 1 / 34.0, .octaves = 3, .ridged = true};
    if (plain.inside <= 0) return {plain.at, 0.0};
    const double large = boulders(plain.at, 8.5), small = boulders(plain.at, 3.1);
    const double level = plain.at.y / LEDGE_M + 1.5 * large, part = level - std::floor(level), wall = std::clamp((part - 0.6) / 0.35, 0.0, 1.0);
    const double ledge = (wall * wall * (3 - 2 * wall) - part) * LEDGE_M;
    const double free = std::clamp(1.6 * plain.inside - 0.6, 0.0, 1.0);  // people walk beside it
    const Vec3 rise{0, plain.inside * (0.75 + 0.75 * ridges.at(plain.at.x, plain.at.z)) + free * 0.7 * ledge, 0};
    return {plain.at + rise + plain.normal.normalised() * (free * (2.2 * large + 0.8 * small)), std::min(1.0, plain.inside) * (0.5 + 0.5 * std::max(0.0, 1 - std::min(3 * large, 2 * small)))};
}

std::vector<std::shared_ptr<Mesh>> GroundMesh::crags() const {
    const int32_t last = quads * FINE;
    std::vector<std::shared_ptr<Mesh>> result;
    std::vector<Vec3> points;
    std::vector<float> clefts;
    std::vector<uint32_t> vertices;
    for (const Range &r : ranges()) {
        size_t rocks = 0;
        for (int32_t z = r.first_z; z < r.end_z; ++z)
            for (int32_t x = r.first_x; x < r.end_x; ++x) rocks += is_rock(x, z);
        if (rocks == 0) continue;

        // With a row more on every side, for the normals.
        const int32_t left = r.first_x * FINE - 1, top = r.first_z * FINE - 1;
        const size_t row = size_t(r.end_x - r.first_x) * FINE + 3, all = row * (size_t(r.end_z - r.first_z) * FINE + 3);
        points.assign(all, {NAN, 0, 0});
        clefts.assign(all, 0.0f);
        vertices.assign(all, UINT32_MAX);
        const auto known = [&](int32_t x, int32_t z) {
            x = std::clamp(x, 0, last), z = std::clamp(z, 0, last);
            const size_t i = size_t(z - top) * row + size_t(x - left);
            if (!std::isnan(points[i].x)) return i;
            const auto [at, cleft] = carved(between(x, z));
            points[i] = at;
            clefts[i] = float(cleft);
            return i;
        };
        Surface s;
        const size_t most = rocks * (FINE + 1) * (FINE + 1);
        s.points.reserve(most * 3), s.normals.reserve(most * 3), s.uvs.reserve(most * 2), s.indices.reserve(rocks * FINE * FINE * 6);
        const auto vertex = [&](int32_t x, int32_t z) {
            const size_t i = known(x, z);
            if (vertices[i] != UINT32_MAX) return vertices[i];
            const Vec3 east = points[known(x + 1, z)] - points[known(x - 1, z)], south = points[known(x, z + 1)] - points[known(x, z - 1)];
            return vertices[i] = add(s, points[i], south.cross(east).normalised(), between(x, z).lie, clefts[i]);
        };
        for (int32_t z = r.first_z; z < r.end_z; ++z)
            for (int32_t x = r.first_x; x < r.end_x; ++x) {
                if (!is_rock(x, z)) continue;
                for (int32_t j = z * FINE; j < (z + 1) * FINE; ++j)
                    for (int32_t i = x * FINE; i < (x + 1) * FINE; ++i) {
                        const uint32_t a = vertex(i, j), b = vertex(i + 1, j), c = vertex(i + 1, j + 1), d = vertex(i, j + 1);
                        s.indices.insert(s.indices.end(), {a, c, b, a, d, c});
                    }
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
