#include "view/landscape/shore_field.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "mapgen/geometry.h"

double ShoreField::encode_shore(double cells) {
    const double far = std::abs(cells), pressed = far <= SHORE_LINEAR_CELLS ? far : SHORE_LINEAR_CELLS + (far - SHORE_LINEAR_CELLS) / SHORE_FAR_SCALE;
    return 0.5 + std::copysign(std::min(pressed, SHORE_RANGE_CELLS), cells) / (2 * SHORE_RANGE_CELLS);
}

double ShoreField::decode_shore(double stored) {
    const double e = (stored - 0.5) * 2 * SHORE_RANGE_CELLS;
    return e + std::copysign(std::max(std::abs(e) - SHORE_LINEAR_CELLS, 0.0) * (SHORE_FAR_SCALE - 1), e);
}

// Each cell hands on to its neighbours which cell beyond the edge is nearest.
std::vector<float> ShoreField::signed_distance(const std::vector<uint8_t> &mask, int32_t width, double cap) {
    const size_t count = mask.size();
    const int32_t too_far = int32_t(cap * cap) + 1;
    std::vector<int32_t> best(count, too_far), nearest(count, -1), queue;
    for (int32_t i = 0; i < int32_t(count); ++i) {
        const int32_t x = i % width, z = i / width;
        const auto is_other = [&](int32_t q) { return mask[size_t(q)] != mask[size_t(i)]; };
        const int32_t other = x > 0 && is_other(i - 1)                ? i - 1
                              : x + 1 < width && is_other(i + 1)      ? i + 1
                              : z > 0 && is_other(i - width)          ? i - width
                              : z + 1 < width && is_other(i + width)  ? i + width
                                                                      : -1;
        if (other < 0) continue;
        best[size_t(i)] = 1;
        nearest[size_t(i)] = other;
        queue.push_back(i);
    }
    for (size_t at = 0; at < queue.size(); ++at) {
        const int32_t c = queue[at], x = c % width, z = c / width, o = nearest[size_t(c)], ox = o % width, oz = o / width;
        for (int32_t qz = std::max(0, z - 1); qz <= std::min(width - 1, z + 1); ++qz)
            for (int32_t qx = std::max(0, x - 1); qx <= std::min(width - 1, x + 1); ++qx) {
                const int32_t q = qz * width + qx, squared = (qx - ox) * (qx - ox) + (qz - oz) * (qz - oz);
                if (mask[size_t(q)] != mask[size_t(c)] || squared >= best[size_t(q)]) continue;
                best[size_t(q)] = squared;
                nearest[size_t(q)] = o;
                queue.push_back(q);
            }
    }
    std::vector<float> result(count);
    for (size_t i = 0; i < count; ++i) {
        const double distance = std::min(std::sqrt(double(best[i])), cap);
        result[i] = float(mask[i] ? distance : -distance);
    }
    return result;
}

// The mean of each value and its neighbours, which count half.
static void blur(std::vector<float> &values, int32_t width) {
    std::vector<float> line(size_t(width), 0.0f);
    const auto along = [&](size_t first, size_t stride) {
        for (int32_t i = 0; i < width; ++i) {
            const auto at = [&](int32_t k) { return values[first + size_t(std::clamp(k, 0, width - 1)) * stride]; };
            line[size_t(i)] = (at(i - 1) + 2 * at(i) + at(i + 1)) / 4;
        }
        for (int32_t i = 0; i < width; ++i) values[first + size_t(i) * stride] = line[size_t(i)];
    };
    for (int32_t z = 0; z < width; ++z) along(size_t(z) * size_t(width), 1);
    for (int32_t x = 0; x < width; ++x) along(size_t(x), size_t(width));
}

// Blurred, but never across the line: each cell stays on its own side.
static std::vector<float> smoothed_distance(const std::vector<uint8_t> &mask, int32_t width, double cap) {
    constexpr float PIN = 0.35f;
    std::vector<float> values = ShoreField::signed_distance(mask, width, cap);
    blur(values, width);
    blur(values, width);
    for (size_t i = 0; i < values.size(); ++i) {
        const float pinned = mask[i] ? std::max(values[i], PIN) : std::min(values[i], -PIN);
        values[i] = std::clamp(pinned, float(-cap), float(cap));
    }
    return values;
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

std::vector<float> ShoreField::cells(const MapData &map) {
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
    const std::vector<float> shore = smoothed_distance(water, map.width, SHORE_REACH_CELLS),
                             sand = smoothed_distance(beach, map.width, BEACH_RANGE_CELLS);
    std::vector<float> result;
    result.reserve(count * 4);
    for (size_t i = 0; i < count; ++i)
        for (const double value : {encode_shore(shore[i]), depth[i] / DEPTH_RANGE_M, 0.5 + sand[i] / (2 * BEACH_RANGE_CELLS), double(ford[i])})
            result.push_back(float(std::clamp(value, 0.0, 1.0)));
    return result;
}

// For numbers from 0 to about 2.
static uint16_t half(float value) {
    if (value < 6.2e-5f) return 0;
    uint32_t bits;
    std::memcpy(&bits, &value, 4);
    return uint16_t(((bits + 0x1000) >> 13) - (112 << 10));
}

// Twice as fine as the cells, with a smooth (cubic) curve through them: each texel lies a quarter beside a cell's middle.
std::shared_ptr<Texture> ShoreField::texture(const MapData &map) {
    constexpr float FAR = -9.0f / 128, NEAR = 111.0f / 128, NEXT = 29.0f / 128, BEYOND = -3.0f / 128;
    const int32_t fine = map.width * FINENESS;
    const size_t row = size_t(map.width) * 4;
    const std::vector<float> coarse = cells(map);
    std::vector<float> line(row);
    Image image(fine, fine, Image::Format::RGBA16F);
    // The four numbers around each texel's own, from the one behind it to the second one before it.
    const auto around = [&](const float *values, size_t stride, int32_t texel) {
        const int32_t own = texel / 2, side = texel % 2 ? 1 : -1;
        const auto at = [&](int32_t cell) { return values + size_t(std::clamp(cell, 0, map.width - 1)) * stride; };
        return std::array{at(own - side), at(own), at(own + side), at(own + 2 * side)};
    };
    const auto curve = [&](const std::array<const float *, 4> &v, size_t i) {
        return FAR * v[0][i] + NEAR * v[1][i] + NEXT * v[2][i] + BEYOND * v[3][i];
    };
    for (int32_t z = 0; z < fine; ++z) {
        const std::array<const float *, 4> rows = around(coarse.data(), row, z);
        for (size_t i = 0; i < row; ++i) line[i] = curve(rows, i);
        uint8_t *to = image.pixel(0, z);
        for (int32_t x = 0; x < fine; ++x) {
            const std::array<const float *, 4> texels = around(line.data(), 4, x);
            for (size_t channel = 0; channel < 4; ++channel, to += 2) {
                const uint16_t value = half(std::clamp(curve(texels, channel), 0.0f, 1.0f));
                std::memcpy(to, &value, 2);
            }
        }
    }
    return std::make_shared<Texture>(std::move(image));
}
