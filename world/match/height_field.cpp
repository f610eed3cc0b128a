#include "world/match/height_field.h"

#include <algorithm>
#include <cmath>
#include <cstring>

Vec3 Height::vertex(const MapData &map, int32_t x, int32_t z) {
    const int32_t last = map.width - 1;
    const int32_t cell = std::clamp(z - 1, 0, last) * map.width + std::clamp(x - 1, 0, last);
    return {double(std::clamp(2 * x - 1, 0, map.size_m)), double(map.height[size_t(cell)]),
            double(std::clamp(2 * z - 1, 0, map.size_m))};
}

int32_t Height::quad_at(const MapData &map, double metres) {
    return std::clamp(int32_t(std::floor((metres - 1) / 2)) + 1, 0, map.width);
}

double Height::height_at(const MapData &map, Vec2 at) {
    const double px = std::clamp(double(at.x), 0.0, double(map.size_m)), pz = std::clamp(double(at.z), 0.0, double(map.size_m));
    const int32_t x = quad_at(map, px), z = quad_at(map, pz);
    const Vec3 a = vertex(map, x, z), c = vertex(map, x + 1, z + 1);
    const double u = (px - a.x) / (c.x - a.x), v = (pz - a.z) / (c.z - a.z);
    if (u >= v) {
        const double b = vertex(map, x + 1, z).y;
        return a.y + (b - a.y) * (u - v) + (c.y - a.y) * v;
    }
    const double d = vertex(map, x, z + 1).y;
    return a.y + (c.y - a.y) * u + (d - a.y) * (v - u);
}

std::shared_ptr<Texture> Height::texture(const MapData &map) {
    static std::shared_ptr<Texture> kept;
    const bool same =
        kept && kept->width() == map.width && std::memcmp(kept->image().bytes.data(), map.height.data(), kept->image().bytes.size()) == 0;
    if (!same) kept = std::make_shared<Texture>(Image::of_floats(map.width, map.width, Image::Format::R32F, map.height.data()));
    return kept;
}
