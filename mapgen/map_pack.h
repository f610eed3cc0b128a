#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "mapgen/map_data.h"

// A map on its way to another machine: its compressed bytes and how many they were.
struct MapPack {
    std::string data;
    int64_t size = 0;
};
MapPack pack_map(const MapData &map);

// The bytes come from a stranger: nothing for any that don't unpack to a sound map of this size with so many starts.
std::optional<MapData> unpack_map(std::string_view data, int64_t size, int32_t size_m, int32_t sides);
