#include "view/landscape/shore_field.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "mapgen/geometry.h"
#include "view/landscape/tree_choice.h"

double ShoreField::encode_shore(double cells) {
    const double far = std::abs(cells), pressed = far <= SHORE_LINEAR_CELLS ? far : SHORE_LINEAR_CELLS + (far - SHORE_LINEAR_CELLS) / SHORE_FAR_SCALE;
    return 0.5 + std::copysign(std::min(pressed, SHORE_RANGE_CELLS), cells) / (2 * SHORE_RANGE_CELLS);
}

double ShoreField::decode_shore(double stored) {
    const double e = (stored - 0.5) * 2 * SHORE_RANGE_CELLS;
    return e + std::copysign(std::max(std::abs(e) - SHORE_LINEAR_CELLS, 0.0) * (SHORE_FAR_SCALE - 1), e);
}

// Exact, in two passes: along the columns first, then along the rows, where each column's answer is a parabola over the
// row and the lowest of them counts.
std::vector<float> ShoreField::signed_distance(const std::vector<uint8_t> &mask, int32_t width, double cap) {
    struct Parabola {
        float lowest_at, height, from;  // it is the lowest one from there on
    };
    const size_t row = size_t(width);
    const float farthest = float(cap);
    std::vector<float> result(mask.size()), column(mask.size());
    std::vector<Parabola> lowest;
    for (const uint8_t side : {0, 1}) {  // for the cells on this side, to the nearest one on the other
        for (size_t i = 0; i < mask.size(); ++i) column[i] = mask[i] != side ? 0 : i < row ? farthest + 1 : column[i - row] + 1;
        for (size_t i = mask.size() - row; i-- > 0;) column[i] = std::min(column[i], column[i + row] + 1);
        for (size_t first = 0; first < mask.size(); first += row) {
            lowest.clear();
            for (size_t x = 0; x < row; ++x) {
                const float steps = column[first + x], at = float(x), height = steps * steps + at * at;
                if (steps > farthest) continue;
                float from = -1;
                for (; !lowest.empty(); lowest.pop_back()) {
                    from = (height - lowest.back().height) / (2 * (at - lowest.back().lowest_at));
                    if (from > lowest.back().from) break;
                    from = -1;
                }
                lowest.push_back({at, height, from});
            }
            size_t k = 0;
            for (size_t x = 0; x < row; ++x) {
                const float at = float(x);
                while (k + 1 < lowest.size() && lowest[k + 1].from < at) ++k;
                if (mask[first + x] != side) continue;
                const float distance = lowest.empty() ? farthest : std::sqrt(lowest[k].height + at * (at - 2 * lowest[k].lowest_at));
                result[first + x] = std::min(distance, farthest) * (side ? 1.0f : -1.0f);
            }
        }
    }
    return result;
}

// The mean of each value and its neighbours, which count half: along the rows, then along the columns.
static void blur(std::vector<float> &values, int32_t width) {
    const size_t row = size_t(width);
    for (size_t first = 0; first < values.size(); first += row) {
        float *v = &values[first], before = v[0];
        for (size_t x = 0; x < row; ++x) {
            const float own = v[x];
            v[x] = (before + 2 * own + v[std::min(x + 1, row - 1)]) / 4;
            before = own;
        }
    }
    std::vector<float> above(values.begin(), values.begin() + width);
    for (size_t first = 0; first < values.size(); first += row) {
        float *v = &values[first];
        const float *below = first + row < values.size() ? v + row : v;
        for (size_t x = 0; x < row; ++x) {
            const float own = v[x];
            v[x] = (above[x] + 2 * own + below[x]) / 4;
            above[x] = own;
        }
    }
}

std::vector<float> ShoreField::smoothed(const std::vector<float> &distances, int32_t width) {
    std::vector<float> result = distances;
    blur(result, width);
    blur(result, width);
    for (size_t i = 0; i < result.size(); ++i) result[i] = distances[i] > 0 ? std::max(result[i], EDGE) : std::min(result[i], -EDGE);
    return result;
}

static double ford_at(const MapData &map, Vec2 place) {
    double most = 0.0;
    for (size_t k = 0; k < map.crossings.size(); ++k) {
        const double end = (k < map.crossing_width.size() ? double(map.crossing_width[k]) : 8.0) + 4.0;
        const double t = std::clamp((double((place - map.crossings[k]).length()) - (end - 4.0)) / 4.0, 0.0, 1.0);
        most = std::max(most, 1.0 - t * t * (3.0 - 2.0 * t));
    }
    return most;
}

// The four channels of a place side by side: the processor reckons with all of them at once.
using Four = float __attribute__((vector_size(16)));
using FourBits = uint32_t __attribute__((vector_size(16)));
using FourHalves = uint16_t __attribute__((vector_size(8)));

// Ponds and islands are made round. Bays and spits, up to a cell deep, hide that; farther from the shore nothing changes.
static float bend(int32_t x, int32_t z, float shore) {
    constexpr double DEEPEST = 1.5, WIDE = 6, NARROW = 2.5;  // in cells
    const double near = std::max(0.0, 1 - std::abs(double(shore)) / ShoreField::SHORE_LINEAR_CELLS);
    if (near == 0) return 0;
    const double bays = TreeChoice::stand_noise(x / WIDE, z / WIDE, 5) - 0.5, notches = TreeChoice::stand_noise(x / NARROW, z / NARROW, 11) - 0.5;
    return float(near * DEEPEST * (1.5 * bays + 0.5 * notches));
}

// For each cell: the stored shore, depth, beach and ford, 0 to 1.
static std::vector<Four> cells(const MapData &map) {
    const size_t count = map.terrain.size();
    const bool known = map.water_surface_known();
    std::vector<uint8_t> water(count), beach(count);
    std::vector<float> depth(count), ford(count);
    for (size_t i = 0; i < count; ++i) {
        const uint8_t kind = map.terrain[i];
        water[i] = is_water(kind);
        beach[i] = water[i] || kind == MapData::SAND;
        if (water[i]) depth[i] = known ? float(map.water_depth(int32_t(i))) : kind == MapData::SHALLOW ? 0.9f : 2.2f;
        if (kind == MapData::SHALLOW) ford[i] = float(ford_at(map, map.position(int32_t(i))));
    }
    blur(depth, map.width);
    blur(depth, map.width);
    blur(ford, map.width);
    using namespace ShoreField;
    const std::vector<float> shore = smoothed(signed_distance(water, map.width, SHORE_REACH_CELLS), map.width),
                             sand = smoothed(signed_distance(beach, map.width, BEACH_RANGE_CELLS), map.width);
    std::vector<Four> result(count);
    for (size_t i = 0; i < count; ++i) {
        const float bent = bend(int32_t(i) % map.width, int32_t(i) / map.width, shore[i]);
        const double narrower = 2.2 * TreeChoice::stand_noise(double(int32_t(i) % map.width) / 7, double(int32_t(i) / map.width) / 7, 17) - 0.6;
        result[i] = Four{float(encode_shore(shore[i] + bent)), std::min(depth[i] / float(DEPTH_RANGE_M), 1.0f),
                         0.5f + (sand[i] + bent - float(narrower)) / float(2 * BEACH_RANGE_CELLS), ford[i]};
    }
    return result;
}

// For numbers below 2. What is nearly 0 becomes 0.
static FourHalves halves(Four values) {
    const FourBits bits = reinterpret_cast<FourBits>(values), counts = reinterpret_cast<FourBits>(values > 6.2e-5f);
    return __builtin_convertvector((((bits + 0x1000) >> 13) - (112 << 10)) & counts, FourHalves);
}

// A smooth (cubic) curve through four neighbouring cells, at one place between the inner two.
struct Curve {
    Four before, near, next, beyond;  // the cells' shares
    int first;                        // which cell that is, seen from the one that the place lies in

    explicit Curve(float place) {  // in its cell, 0 to 1
        first = place < 0.5f ? -2 : -1;
        const float t = place + (place < 0.5f ? 0.5f : -0.5f);
        const auto all = [](float share) { return Four{share, share, share, share}; };
        before = all(t * (-0.5f + t * (1 - 0.5f * t))), near = all(1 + t * t * (-2.5f + 1.5f * t));
        next = all(t * (0.5f + t * (2 - 1.5f * t))), beyond = all(t * t * (-0.5f + 0.5f * t));
    }
    Four at(Four a, Four b, Four c, Four d) const { return before * a + near * b + next * c + beyond * d; }
};

std::shared_ptr<Texture> ShoreField::texture(const MapData &map) {
    std::vector<Curve> curves;
    for (int i = 0; i < FINENESS; ++i) curves.emplace_back((float(i) + 0.5f) / FINENESS);
    const int width = map.width;
    const std::vector<Four> all = cells(map);
    std::vector<Four> line(size_t(width) + 4);  // with two cells more at either end
    Image image(width * FINENESS, width * FINENESS, Image::Format::RGBA16F);
    for (int z = 0; z < image.height; ++z) {
        const Curve &down = curves[size_t(z % FINENESS)];
        const auto row = [&](int i) { return &all[size_t(std::clamp(z / FINENESS + down.first + i, 0, width - 1) * width)]; };
        const Four *a = row(0), *b = row(1), *c = row(2), *d = row(3);
        for (int x = 0; x < width; ++x) line[size_t(x + 2)] = down.at(a[x], b[x], c[x], d[x]);
        line[0] = line[1] = line[2], line[size_t(width + 2)] = line[size_t(width + 3)] = line[size_t(width + 1)];
        uint8_t *to = image.pixel(0, z);
        for (int x = 0; x < width; ++x)
            for (const Curve &across : curves) {
                const Four *v = &line[size_t(x + 2 + across.first)];
                const FourHalves texel = halves(across.at(v[0], v[1], v[2], v[3]));
                std::memcpy(to, &texel, sizeof texel);
                to += sizeof texel;
            }
    }
    return std::make_shared<Texture>(std::move(image));
}
