/*
 * Turns a map into compressed bytes and back. Packing saves the state, compresses it and notes its
 * length; unpacking bounds that length, undoes both steps and then tests the map against what the
 * caller expects and against the room its starts need. A pack that fails at one of these points
 * gives no map at all.
 */
#include "mapgen/map_pack.h"

#include <utility>

#include "engine/core/compression.h"
#include "engine/core/state.h"

constexpr int64_t MOST_BYTES = 16 << 20;  // the largest map takes two

MapPack pack_map(const MapData &map) {
    const std::string bytes = save_state(map);
    return {compress(bytes), int64_t(bytes.size())};
}

// A match can't be set up without open ground for a town and its first people around every start.
static bool has_room_to_start(const MapData &map) {
    constexpr int32_t TOWN = 2, PEOPLE = 3;  // cells to each side of the start's own
    std::vector<uint8_t> taken(map.terrain.size());
    // Only mines take ground from a town: stone, gold and iron are the last kinds in ResourceKind.
    // Food may lie on it.
    for (size_t i = 0; i < map.resource_kind.size(); ++i)
        if (map.resource_kind[i] >= MapData::STONE) taken[size_t(map.cell_at(map.resource_position[i]))] = 1;
    for (const Vec2 start : map.starts) {
        const int32_t middle = map.cell_at(start), column = middle % map.width, row = middle / map.width;
        // Looks at 7 by 7 cells, which must be passable. The inner 5 by 5 must also be free of
        // mines and of the towns marked before, so two starts four cells apart in a row fail, and
        // five apart can pass.
        for (int32_t z = row - PEOPLE; z <= row + PEOPLE; ++z)
            for (int32_t x = column - PEOPLE; x <= column + PEOPLE; ++x) {
                if (!map.inside({x, z}) || !map.passable(map.cell({x, z}))) return false;
                if (std::max(std::abs(x - column), std::abs(z - row)) > TOWN) continue;
                if (std::exchange(taken[size_t(map.cell({x, z}))], uint8_t(1))) return false;
            }
    }
    return true;
}

std::optional<MapData> unpack_map(std::string_view data, int64_t size, int32_t size_m, int32_t sides) {
    // The claimed size is bounded before it is handed to decompress as the length to expect.
    if (data.empty() || size <= 0 || size > MOST_BYTES) return std::nullopt;
    const std::optional<std::string> bytes = decompress(data, size_t(size));
    if (!bytes || int64_t(bytes->size()) != size) return std::nullopt;
    MapData map;
    if (!load_state(map, *bytes, MOST_BYTES).empty() || map.size_m != size_m || int32_t(map.starts.size()) != sides) return std::nullopt;
    if (!has_room_to_start(map)) return std::nullopt;
    return map;
}
