#include "view/landscape/ground_mesh.h"

#include <algorithm>
#include <cmath>

#include "engine/core/noise.h"
#include "mapgen/geometry.h"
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

// Rock, and meadows that end in a wall which nobody can climb.
static bool is_rocky(const MapData &map, int32_t cell) {
    const uint8_t kind = map.terrain[size_t(cell)];
    if (kind == MapData::ROCK || is_water(kind)) return kind == MapData::ROCK;
    return !map.all_neighbours(cell, [&](int32_t other) {
        return map.height[size_t(other)] >= map.height[size_t(cell)] || map.step_walk_ok(cell, other) || is_water(map, other);
    });
}

GroundMesh::GroundMesh(const MapData &map, int32_t margin)
    : quads(map.width + 1), margin(margin), corners(size_t(quads + 1) * size_t(quads + 1)), grounds(size_t(quads) * size_t(quads), PLAIN) {
    static const NoiseField ridges{.seed = 5, .frequency = 1 / 34.0, .octaves = 3, .ridged = true};
    const std::vector<float> mean = mean_heights(map);
    std::vector<uint8_t> rock(map.terrain.size());
    for (int32_t i = 0; i < map.cell_count(); ++i) rock[size_t(i)] = is_rocky(map, i);
    const std::vector<float> inside = ShoreField::signed_distance(rock, map.width, 12), foot = ShoreField::smoothed(inside, map.width);
    const size_t row = size_t(quads) + 1;
    for (int32_t z = 0; z <= quads; ++z)
        for (int32_t x = 0; x <= quads; ++x) {
            const size_t cell = size_t(std::clamp(z - 1, 0, map.width - 1) * map.width + std::clamp(x - 1, 0, map.width - 1));
            Corner &c = corners[size_t(z) * row + size_t(x)];
            c.at = Height::vertex(map, x, z) - Vec3{2.0 * margin, 0, 2.0 * margin};
            // Outside the ground runs on level: toward the border it passes into that.
            const double from_border = std::max(0, std::min({x, z, quads - x, quads - z}) - margin) / 5.0;
            c.lie = std::clamp((double(map.height[cell]) - double(mean[cell])) / 1.5, -1.0, 1.0) * std::min(1.0, from_border);
            c.foot = double(foot[cell]);
            if (!rock[cell]) continue;
            const bool is_meadow = map.terrain[cell] != MapData::ROCK;  // its wall is of rock, not its top
            c.inside = is_meadow ? 0.5 : double(inside[cell]);
            if (!is_meadow) c.massif = c.inside * (0.75 + 0.75 * ridges.at(c.at.x, c.at.z));
            for (int32_t j = std::max(0, z - 2); j <= std::min(quads - 1, z + 1); ++j)
                for (int32_t i = std::max(0, x - 2); i <= std::min(quads - 1, x + 1); ++i) {
                    Ground &quad = grounds[size_t(j) * size_t(quads) + size_t(i)];
                    quad = std::max(quad, (j == z || j == z - 1) && (i == x || i == x - 1) ? ROCK : BESIDE_ROCK);
                }
        }
    // Over the whole map before it is cut, so that no light changes where the cuts run.
    for (int32_t z = 0; z < quads; ++z)
        for (int32_t x = 0; x < quads; ++x) {
            Corner &a = corners[size_t(z) * row + size_t(x)], &b = *(&a + 1), &d = *(&a + row), &c = *(&d + 1);
            const Vec3 east = (c.at - a.at).cross(b.at - a.at), south = (d.at - a.at).cross(c.at - a.at);
            const bool rocky = ground(x, z) == ROCK;  // a meadow is lit as one right up to the cliff
            const auto count = [&](Corner &corner, Vec3 normal) { corner.normal += rocky && corner.inside <= 0 ? normal * 1e-6 : normal; };
            count(a, east + south), count(b, east), count(c, east + south), count(d, south);
        }
    for (int32_t z = 0; z <= quads; ++z)
        for (int32_t x = 0; x <= quads; ++x) {
            Corner &c = corners[size_t(z) * row + size_t(x)];
            const bool is_border = x == 0 || z == 0 || x == quads || z == quads;
            c.normal = is_border && c.inside <= 0 ? Vec3{0, 1, 0} : c.normal.normalised();
        }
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

// On the triangles between the corners. Who asks for a point from two sides gets the same to the last bit.
GroundMesh::Corner GroundMesh::between(int32_t fine_x, int32_t fine_z) const {
    const int32_t x = std::min(fine_x / FINE, quads - 1), z = std::min(fine_z / FINE, quads - 1);
    const double u = double(fine_x - x * FINE) / FINE, v = double(fine_z - z * FINE) / FINE;
    const Corner &a = corner(x, z), &b = corner(x + 1, z), &c = corner(x + 1, z + 1), &d = corner(x, z + 1);
    return u >= v ? a + (b - a) * u + (c - b) * v : a + (c - d) * u + (d - a) * v;
}

// Where rock stands high above the ground beside it, its foot runs smoothly past the corners of cells.
GroundMesh::Corner GroundMesh::on_rock(int32_t fine_x, int32_t fine_z) const {
    constexpr double LOWEST_CLIFF_M = 0.9;
    const int32_t x = std::min(fine_x / FINE, quads - 1), z = std::min(fine_z / FINE, quads - 1);
    const double u = double(fine_x - x * FINE) / FINE, v = double(fine_z - z * FINE) / FINE;
    const std::pair<const Corner &, double> around[] = {
        {corner(x, z), (1 - u) * (1 - v)}, {corner(x + 1, z), u * (1 - v)}, {corner(x + 1, z + 1), u * v}, {corner(x, z + 1), (1 - u) * v}};
    double share = 0.0;
    for (const auto &[c, weight] : around)
        if (c.inside > 0) share += weight;
    const Corner plain = between(fine_x, fine_z);
    if (share <= 0 || share >= 1) return plain;
    Corner rock{}, ground{};
    for (const auto &[c, weight] : around)
        if (c.inside > 0) rock = rock + c * (weight / share);
        else ground = ground + c * (weight / (1 - share));
    const double smooth = std::clamp(0.5 + (ground.foot + (rock.foot - ground.foot) * share) / (2 * double(ShoreField::EDGE)), 0.0, 1.0),
                 cliff = std::clamp(2 * (std::abs(rock.at.y - ground.at.y) - LOWEST_CLIFF_M), 0.0, 1.0);
    Corner result = ground + (rock - ground) * (share + (smooth - share) * cliff);
    result.at.x = plain.at.x, result.at.z = plain.at.z;
    return result;
}

static uint32_t add(Surface &to, Vec3 at, Vec3 normal, double lie, double cleft) {
    const auto append = [](std::vector<float> &values, auto... more) {
        const size_t end = values.size();
        values.resize(end + sizeof...(more));
        float *next = &values[end];
        ((*next++ = float(more)), ...);
    };
    append(to.points, at.x, at.y, at.z);
    append(to.normals, normal.x, normal.y, normal.z);
    append(to.uvs, lie, cleft);
    return uint32_t(to.vertices() - 1);
}

static void add_quad(Surface &to, uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    const size_t end = to.indices.size();
    to.indices.resize(end + 6);
    uint32_t *next = &to.indices[end];
    for (const uint32_t vertex : {a, c, b, a, d, c}) *next++ = vertex;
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
        for (int32_t i = ground(x + across, z + along) == ROCK ? 1 : FINE; i <= FINE; ++i) {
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

static Batch::Part part_of(const Surface &s, size_t first_vertex, size_t first_index) {
    Batch::Part part{{}, first_index, s.indices.size() - first_index};
    for (size_t i = first_vertex; i < s.vertices(); ++i) part.bounds.add(s.point(i));
    return part;
}

GroundMesh::Whole GroundMesh::whole() const {
    Whole result;
    Surface s;
    std::vector<RockPoint> points;
    const size_t squares = grounds.size() + size_t(std::count(grounds.begin(), grounds.end(), ROCK)) * FINE * FINE, vertices = squares * 9 / 8;
    s.points.reserve(vertices * 3), s.normals.reserve(vertices * 3), s.uvs.reserve(vertices * 2);
    s.indices.reserve(squares * 6);
    for (const Range &r : ranges()) {
        const size_t first_vertex = s.vertices(), first_index = s.indices.size();
        const uint32_t row = uint32_t(r.end_x - r.first_x + 1);
        size_t rocks = 0;
        for (int32_t z = r.first_z; z < r.end_z; ++z)
            for (int32_t x = r.first_x; x < r.end_x; ++x) rocks += ground(x, z) == ROCK;
        if (rocks < size_t(r.end_x - r.first_x) * size_t(r.end_z - r.first_z))
            for (int32_t z = r.first_z; z <= r.end_z; ++z)
                for (int32_t x = r.first_x; x <= r.end_x; ++x) {
                    const Corner &c = corner(x, z);
                    add(s, c.at, c.normal, c.lie, 0.0);
                }
        for (int32_t z = r.first_z; z < r.end_z; ++z)
            for (int32_t x = r.first_x; x < r.end_x; ++x) {
                if (ground(x, z) == ROCK) continue;
                const uint32_t a = uint32_t(first_vertex) + uint32_t(z - r.first_z) * row + uint32_t(x - r.first_x);
                if (ground(x, z) == BESIDE_ROCK) stitch(s, x, z);
                else add_quad(s, a, a + 1, a + 1 + row, a + row);
            }
        if (rocks > 0) add_rock(s, r, points);
        result.chunks.push_back(part_of(s, first_vertex, first_index));
    }
    result.mesh = std::make_shared<Mesh>(std::move(s));
    return result;
}

// Boulders grown together, so many metres from each other: those in a part of the land.
class Boulders {
public:
    Boulders(double apart, const Box &part) : apart(apart) {
        const auto cell = [&](double metres) { return int64_t(std::floor(metres / apart - 0.5)); };
        const int64_t x = cell(part.low.x), y = cell(part.low.y), z = cell(part.low.z);
        const int64_t end_x = cell(part.high.x) + 2, end_y = cell(part.high.y) + 2, end_z = cell(part.high.z) + 2;
        first = {double(x), double(y), double(z)};
        row = size_t(end_x - x), layer = row * size_t(end_y - y);
        all.reserve(layer * size_t(end_z - z));
        for (int64_t k = z; k < end_z; ++k)
            for (int64_t j = y; j < end_y; ++j)
                for (int64_t i = x; i < end_x; ++i) {
                    uint64_t h = uint64_t(i) * 0x9E3779B97F4A7C15u ^ uint64_t(j) * 0xC2B2AE3D27D4EB4Fu ^ uint64_t(k) * 0x165667B19E3779F9u;
                    h = (h ^ (h >> 31)) * 0xD6E8FEB86659FD93u, h ^= h >> 29;
                    const auto part = [&](int shift) { return double((h >> shift) & 0xFFFF) / 65536; };
                    const auto within = [&](int shift) { return MARGIN + (1 - 2 * MARGIN) * part(shift); };
                    all.push_back({float(double(i) + within(0)), float(double(j) + within(16)), float(double(k) + within(32)),
                                   float(SMALLEST + (LARGEST - SMALLEST) * part(48))});
                }
    }

    // From 0 in the clefts to 1 on the largest.
    double at(Vec3 place) const {
        const Vec3 p = place / apart, from = p - first - Vec3{0.5, 0.5, 0.5};
        const Boulder *nearest = &all[size_t(from.z) * layer + size_t(from.y) * row + size_t(from.x)];
        const float x = float(p.x), y = float(p.y), z = float(p.z);
        float highest = 0.0f;
        for (const size_t i : {size_t(0), row, layer, layer + row})
            for (const Boulder &b : {nearest[i], nearest[i + 1]}) {
                const float dx = x - b.x, dy = y - b.y, dz = z - b.z;
                highest = std::max(highest, b.size - std::sqrt(dx * dx + dy * dy + dz * dz));
            }
        return double(highest) / LARGEST;
    }

private:
    static constexpr double MARGIN = 0.2, SMALLEST = 0.4, LARGEST = 0.7;  // so that only the eight nearest can matter
    struct Boulder { float x, y, z, size; };  // as the distance between them is 1

    double apart;
    Vec3 first;
    size_t row, layer;
    std::vector<Boulder> all;
};

// Massifs rise toward their middle, walls and ledges take turns, and all of it is made of boulders.
void GroundMesh::add_rock(Surface &to, const Range &r, std::vector<RockPoint> &points) const {
    constexpr double LEDGE_M = 3.2;
    // With a row more on every side, for the normals.
    const int32_t last = quads * FINE, left = r.first_x * FINE - 1, top = r.first_z * FINE - 1, right = r.end_x * FINE + 1,
                  bottom = r.end_z * FINE + 1;
    const size_t row = size_t(right - left + 1);
    points.assign(row * size_t(bottom - top + 1), {});
    const auto point = [&](int32_t x, int32_t z) -> RockPoint & {
        return points[size_t(std::clamp(z, 0, last) - top) * row + size_t(std::clamp(x, 0, last) - left)];
    };

    const Range around{std::max(0, r.first_x - 1), std::min(quads, r.end_x + 1), std::max(0, r.first_z - 1), std::min(quads, r.end_z + 1)};
    Box part;
    for (int32_t z = around.first_z; z <= around.end_z; ++z)
        for (int32_t x = around.first_x; x <= around.end_x; ++x) part.add(corner(x, z).at);
    const Boulders large(8.5, part), small(3.1, part);
    for (int32_t quad_z = around.first_z; quad_z < around.end_z; ++quad_z)
        for (int32_t quad_x = around.first_x; quad_x < around.end_x; ++quad_x) {
            if (ground(quad_x, quad_z) == PLAIN) continue;
            const int32_t end_x = std::min(right, quad_x * FINE + (quad_x + 1 == quads ? FINE : FINE - 1)),
                          end_z = std::min(bottom, quad_z * FINE + (quad_z + 1 == quads ? FINE : FINE - 1));
            for (int32_t z = std::max(top, quad_z * FINE); z <= end_z; ++z)
                for (int32_t x = std::max(left, quad_x * FINE); x <= end_x; ++x) {
                    const Corner plain = on_rock(x, z);
                    RockPoint &p = point(x, z);
                    p.at = plain.at;
                    p.lie = float(plain.lie);
                    if (plain.inside <= 0) continue;
                    const double boulder = large.at(plain.at), stone = small.at(plain.at);
                    const double level = plain.at.y / LEDGE_M + 1.5 * boulder, part = level - std::floor(level),
                                 wall = std::clamp((part - 0.6) / 0.35, 0.0, 1.0);
                    const double ledge = (wall * wall * (3 - 2 * wall) - part) * LEDGE_M;
                    const double free = std::clamp(1.6 * plain.inside - 0.6, 0.0, 1.0);  // people walk beside it
                    p.at += Vec3{0, plain.massif + free * 0.7 * ledge, 0} + plain.normal.normalised() * (free * (2.2 * boulder + 0.8 * stone));
                    p.cleft = float(std::min(1.0, plain.inside) * (0.5 + 0.5 * std::max(0.0, 1 - std::min(3 * boulder, 2 * stone))));
                }
        }

    const auto vertex = [&](int32_t x, int32_t z) {
        RockPoint &p = point(x, z);
        if (p.vertex != UINT32_MAX) return p.vertex;
        const Vec3 east = point(x + 1, z).at - point(x - 1, z).at, south = point(x, z + 1).at - point(x, z - 1).at;
        const Vec3 normal = p.cleft > 0 ? south.cross(east) : between(x, z).normal;  // at its foot it is lit as the meadow is
        return p.vertex = add(to, p.at, normal.normalised(), double(p.lie), double(p.cleft));
    };
    for (int32_t z = r.first_z; z < r.end_z; ++z)
        for (int32_t x = r.first_x; x < r.end_x; ++x) {
            if (ground(x, z) != ROCK) continue;
            for (int32_t j = z * FINE; j < (z + 1) * FINE; ++j)
                for (int32_t i = x * FINE; i < (x + 1) * FINE; ++i) {
                    const uint32_t a = vertex(i, j), b = vertex(i + 1, j), c = vertex(i + 1, j + 1), d = vertex(i, j + 1);
                    add_quad(to, a, b, c, d);
                }
        }
}

GroundMesh::Whole GroundMesh::rocks_around(int32_t reach) const {
    const int32_t first = margin + 1, last = quads - first;  // the border runs through the quads before and behind
    const int32_t begin = first - reach, end = last + reach;
    Whole result;
    Surface s;
    std::vector<RockPoint> points;
    const auto add = [&](const Range &r) {
        const size_t first_vertex = s.vertices(), first_index = s.indices.size();
        add_rock(s, r, points);
        if (s.indices.size() > first_index) result.chunks.push_back(part_of(s, first_vertex, first_index));
    };
    for (int32_t i = begin; i < end; i += CHUNK_QUADS) {
        const int32_t next = std::min(i + CHUNK_QUADS, end), from = std::max(i, first), to = std::min(next, last);
        add({i, next, begin, first});
        add({i, next, last, end});
        if (from < to) add({begin, first, from, to}), add({last, end, from, to});
    }
    result.mesh = std::make_shared<Mesh>(std::move(s));
    return result;
}

int64_t GroundMesh::cliff_faces(const MapData &map) {
    int64_t count = 0;
    for (int32_t i = 0; i < map.cell_count(); ++i)
        if (map.terrain[size_t(i)] == MapData::ROCK)
            map.all_neighbours(i, [&](int32_t other) {
                count +=
                    map.terrain[size_t(other)] != MapData::ROCK && double(map.height[size_t(i)]) - double(map.height[size_t(other)]) >= CLIFF_DROP_M;
                return true;
            });
    return count;
}
