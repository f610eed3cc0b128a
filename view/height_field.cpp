/*
 * Works out the height of the drawn ground from one value a cell. quad_at() finds the square,
 * height_at() blends three of its corners and vertex() places those corners, so they must agree on
 * spacing and split. texture() turns the raw heights into an image and holds on to the last one.
 */
#include "view/height_field.h"

#include <algorithm>
#include <cstring>

Vec3 Height::vertex(const MapData &map, int32_t x, int32_t z) {
    const int32_t last = map.width - 1;
    const int32_t cell = std::clamp(z - 1, 0, last) * map.width + std::clamp(x - 1, 0, last);
    return {double(std::clamp(2 * x - 1, 0, map.size_m)), double(map.height[size_t(cell)]),
            double(std::clamp(2 * z - 1, 0, map.size_m))};
}

int32_t Height::quad_at(const MapData &map, double metres) {
    // Square x reaches from 2x - 1 to 2x + 1 metres: 4.5 metres give 5.5 / 2, so square 2, from 3
    // to 5.
    return std::clamp(int32_t((metres + 1) / 2), 0, map.width);
}

double Height::height_at(const MapData &map, Vec2 at) {
    const double px = std::clamp(double(at.x), 0.0, double(map.size_m)), pz = std::clamp(double(at.z), 0.0, double(map.size_m));
    const int32_t x = quad_at(map, px), z = quad_at(map, pz), last = map.width - 1;
    // Past the outermost corners the ground is level: there both sides of a square are the same cells.
    const int32_t west = std::max(x - 1, 0), east = std::min(x, last);
    const float *north = map.height.data() + std::max(z - 1, 0) * map.width, *south = map.height.data() + std::min(z, last) * map.width;
    const double u = (px - (2 * x - 1)) / 2, v = (pz - (2 * z - 1)) / 2, a = north[west], c = south[east];
    // At u = 0.75 and v = 0.25 this is half of the north-east corner and a quarter each of a and
    // c.
    return u >= v ? a + (north[east] - a) * (u - v) + (c - a) * v : a + (c - a) * u + (south[west] - a) * (v - u);
}

std::shared_ptr<Texture> Height::texture(const MapData &map) {
    static std::shared_ptr<Texture> kept;
    const bool same =
        kept && kept->width() == map.width && std::memcmp(kept->image().bytes.data(), map.height.data(), kept->image().bytes.size()) == 0;
    if (!same) kept = std::make_shared<Texture>(Image::of_floats(map.width, map.width, Image::Format::R32F, map.height.data()));
    return kept;
}
