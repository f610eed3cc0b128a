#include "ui/data/terrain_image.h"

#include <algorithm>

#include "engine/gfx/colour.h"

constexpr int32_t KINDS = 7, SIGHTS = 3;
constexpr const char *TEMPERATE[KINDS] = {"719563", "8a795d", "c0ae78", "3e6944", "6b9fa5", "3b687d", "858b84"};
constexpr const char *WINTER[KINDS] = {"dfe5ea", "dfe5ea", "dfe5ea", "4f6b5e", "6b9fa5", "3b687d", "858b84"};
constexpr const char *STEPPE[KINDS] = {"b59f5c", "a8704a", "c0ae78", "3e6944", "6b9fa5", "3b687d", "858b84"};
constexpr float SHARES[SIGHTS] = {0.0f, 0.45f, 1.0f};  // never seen, explored, in sight

Image terrain_image(const MapData &map, const Snapshot &snapshot, int32_t player) {
    const auto &colours = map.landscape == "winter" ? WINTER : map.landscape == "steppe" ? STEPPE : TEMPERATE;
    uint8_t table[KINDS][SIGHTS][3];
    for (int32_t kind = 0; kind < KINDS; ++kind)
        for (int32_t seen = 0; seen < SIGHTS; ++seen) {
            const Colour colour = Colour::hex(colours[kind]);
            const float channels[3] = {colour.r, colour.g, colour.b};
            for (int32_t i = 0; i < 3; ++i) table[kind][seen][i] = uint8_t(std::clamp(channels[i] * SHARES[seen] * 255.0f, 0.0f, 255.0f));
        }
    Image image(map.width, map.width, Image::Format::RGB8);
    const MatchState &match = snapshot.match;
    const bool has_sight = size_t(player) < match.sight.size() && !match.sight[size_t(player)].empty();
    const uint8_t *sight = has_sight ? match.sight[size_t(player)].data() : nullptr;
    uint8_t *pixel = image.bytes.data();
    for (int32_t z = 0; z < map.width; ++z)
        for (int32_t x = 0; x < map.width; ++x, pixel += 3) {
            const int32_t seen = sight ? std::min<int32_t>(sight[z / 2 * match.sight_width + x / 2], SIGHTS - 1) : SIGHTS - 1;
            const uint8_t kind = std::min<uint8_t>(map.terrain[size_t(z * map.width + x)], KINDS - 1);
            std::copy_n(table[kind][seen], 3, pixel);
        }
    return image;
}
