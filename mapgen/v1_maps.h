#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "mapgen/map_check.h"
#include "mapgen/map_data.h"

// The maps of the game's first version, for the games and settings that still name it: four kinds for two to four sides.
class V1Maps {
public:
    static constexpr int32_t MAX_ATTEMPTS = 8;
    static constexpr const char *TYPES[] = {"continental", "highlands", "coast", "islands"};

    static bool supports(int32_t size_m, int32_t players);
    static bool knows(std::string_view map_type);

    // Told after every attempt, with what its checks found; no failure ends the search.
    using Watcher = std::function<void(const MapData &map, const MapCheck &found)>;

    // The first of eight attempts that passes its checks, or else the last one with `validated` false. Nothing when the
    // size isn't made for so many sides or the kind is unknown.
    static std::optional<MapData> generate(int64_t seed_value, std::string_view map_type, int32_t size_m, int32_t players,
                                           const Watcher &watcher = {});
};
