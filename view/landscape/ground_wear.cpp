#include "view/landscape/ground_wear.h"

#include <algorithm>
#include <cmath>

#include "view/fog_policy.h"

GroundWear::GroundWear(int size_m) : side(std::max(1, size_m)), grid(size_t(side) * size_t(side)) {}

bool GroundWear::tread(const Snapshot &s, int32_t player, double weight) {
    const int add = std::max(1, int(std::floor(STRENGTH * weight + 0.5)));
    bool any = false;
    for (size_t i = 0; i < s.x.size(); ++i) {
        if (!s.alive[i]) continue;
        const double moved = std::hypot(double(s.x[i]) - x[i], double(s.z[i]) - z[i]);
        if (moved < LEAST_MOVE_M || moved > FARTHEST_MOVE_M * weight) continue;
        const int column = int(s.x[i]), row = int(s.z[i]);
        if (column < 0 || row < 0 || column >= side || row >= side) continue;
        if (s.fog_memory && !Fog::live_visible(s, player, s.position(int32_t(i)), s.owner[i])) continue;
        uint8_t &texel = grid[size_t(row) * size_t(side) + size_t(column)];
        texel = uint8_t(std::min(255, texel + add));
        any = true;
    }
    return any;
}

bool GroundWear::consume(const Snapshot &s, int32_t player) {
    if (last_pass >= 0 && s.step - last_pass < EVERY_STEPS) return false;
    const double weight = last_pass < 0 ? 1.0 : std::min(double(s.step - last_pass) / EVERY_STEPS, 4.0);
    if (x.size() == s.x.size()) changed = tread(s, player, weight) || changed;
    x = s.x, z = s.z;
    last_pass = s.step;
    if (!changed || (last_upload >= 0 && s.step - last_upload < UPLOAD_STEPS)) return false;
    last_upload = s.step;
    changed = false;
    if (!texture) {
        Texture::Options options;
        options.mipmaps = true;
        texture = std::make_shared<Texture>(Image(side, side, Image::Format::R8), options);
    }
    texture->edit(0, side).bytes = grid;
    return true;
}

int64_t GroundWear::trodden() const { return int64_t(grid.size()) - std::count(grid.begin(), grid.end(), uint8_t(0)); }
