#include "mapgen/map_pack.h"

#include "engine/core/compression.h"
#include "engine/core/state.h"

constexpr int64_t MOST_BYTES = 16 << 20;  // the largest map takes two

MapPack pack_map(const MapData &map) {
    const std::string bytes = save_state(map);
    return {compress(bytes), int64_t(bytes.size())};
}

std::optional<MapData> unpack_map(std::string_view data, int64_t size, int32_t size_m, int32_t sides) {
    if (data.empty() || size <= 0 || size > MOST_BYTES) return std::nullopt;
    const std::optional<std::string> bytes = decompress(data, size_t(size));
    if (!bytes || int64_t(bytes->size()) != size) return std::nullopt;
    MapData map;
    if (!load_state(map, *bytes).empty() || map.size_m != size_m || int32_t(map.starts.size()) != sides) return std::nullopt;
    return map;
}
