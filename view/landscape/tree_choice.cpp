#include "view/landscape/tree_choice.h"

#include <cmath>

#include "view/landscape/landscape.h"

static double lattice(int64_t x, int64_t z, int64_t salt) {
    return double((x * 73856093 ^ z * 19349663 ^ salt * 83492791) % 1000) / 999.0;
}

double TreeChoice::stand_noise(double x, double z, int64_t salt) {
    const auto eased = [](double f) { return f * f * (3 - 2 * f); };
    const auto mixed = [](double a, double b, double by) { return a + (b - a) * by; };
    const double ix = std::floor(x), iz = std::floor(z), fx = eased(x - ix), fz = eased(z - iz);
    const int64_t i = int64_t(ix), j = int64_t(iz);
    return mixed(mixed(lattice(i, j, salt), lattice(i + 1, j, salt), fx), mixed(lattice(i, j + 1, salt), lattice(i + 1, j + 1, salt), fx), fz);
}

int TreeChoice::kind(int32_t x, int32_t z, int32_t width) {
    const int64_t cell = int64_t(z) * width + x;
    if ((cell * 31 + 7) % 100 < 10) return Landscape::YOUNG;
    const bool conifer = stand_noise(x / 6.0, z / 6.0, 3) < 0.5, stranger = (cell * 53 + 11) % 100 < 12;
    return conifer != stranger ? Landscape::CONIFER : Landscape::BROADLEAF;
}

size_t TreeChoice::variant(int32_t x, int32_t z, int32_t width, size_t count) {
    const int64_t cell = int64_t(z) * width + x, k = cell * 7919 + cell / 3;
    if (k % 100 >= 70) return size_t(k) % count;
    return size_t(stand_noise(x / 4.0, z / 4.0, 7) * 2.0 * double(count)) % count;
}

TreeChoice::Stand TreeChoice::stand(int64_t cell) {
    constexpr double FARTHEST = 1.1;
    const double x = double((cell * 43 + 17) % 221) * 0.01 - FARTHEST, z = double((cell * 71 + 23) % 221) * 0.01 - FARTHEST;
    const double shorter = std::min(1.0, FARTHEST / std::max(std::hypot(x, z), 1e-9)), degrees = double(cell * 61 % 360);
    return {{float(x * shorter), float(z * shorter)}, 0.84 + double(cell * 37 % 100) / 100 * 0.34, degrees, int(std::floor(degrees / 90 + 0.5)) % 4};
}

static Vec2 turned(Vec2 v, double by) {
    const double c = std::cos(by), s = std::sin(by);
    return {float(v.x * c - v.z * s), float(v.x * s + v.z * c)};
}

std::vector<TreeChoice::Companion> TreeChoice::companions(const MapData &map, int32_t cell, size_t undergrowth, size_t young) {
    Vec2 outside;
    for (const GridPoint side : {GridPoint{1, 0}, GridPoint{-1, 0}, GridPoint{0, 1}, GridPoint{0, -1}}) {
        const GridPoint at{cell % map.width + side.x, cell / map.width + side.z};
        if (!map.inside(at) || map.terrain[size_t(map.cell(at))] != MapData::FOREST) outside += Vec2{float(side.x), float(side.z)};
    }
    const int64_t h = (int64_t(cell) * 2654435 + 97) % 1000;
    std::vector<Companion> result;
    if (outside.length_squared() > 0) {
        const Vec2 out = outside.normalised();
        if (undergrowth == 0) return result;
        result.push_back({false, size_t(h) % undergrowth, out * (1.3 + double(h % 7) * 0.12), 0.85 + double(h % 5) * 0.08});
        if (h % 3 == 0) result.push_back({false, size_t(h / 7) % undergrowth, turned(out, 0.9) * 1.7, 0.8});
    } else if (h % 100 < 15 && young > 0) {
        result.push_back({true, size_t(h) % young, turned({1.6f, 0}, double(h) * 0.37), 0.7 + double(h % 4) * 0.08});
    }
    return result;
}
