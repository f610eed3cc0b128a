#include "world/match/fog_policy.h"

#include <algorithm>
#include <cmath>

static constexpr double TILE_METRES = 4.0;

Fog::Sight Fog::sight_at(const Snapshot &s, int32_t player, Vec2 position) {
    const int32_t width = s.match.sight_width;
    if (player < 0 || size_t(player) >= s.match.sight.size() || !position.is_finite()) return UNEXPLORED;
    const double x = std::floor(position.x / TILE_METRES), z = std::floor(position.z / TILE_METRES);
    if (!(x >= 0 && z >= 0 && x < width && z < width)) return UNEXPLORED;
    const Shared<uint8_t> &tiles = s.match.sight[size_t(player)];
    const size_t tile = size_t(z) * size_t(width) + size_t(x);
    return tile < tiles.size() ? Sight(std::min<int32_t>(tiles[tile], IN_SIGHT)) : UNEXPLORED;
}
