#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "mapgen/v2_maps.h"

// What a map is made from. Equal settings give the same map to the bit, on the desktop and in the page: a map's code, and
// the saves of the first version, hold them and not the map.
struct MapSettings {
    int64_t seed = 600;
    std::string map = "continental";
    int32_t size = 384;   // metres a side
    int32_t sides = 2;
    int32_t map_version = V2Maps::VERSION;
    std::vector<int32_t> team_sizes = {};  // for team islands: the sides of each team, teams as they first appear
    std::string landscape = "temperate";
};

// The one way to a map. Nothing comes back when the kind, the size and the sides don't go together.
class Generator {
public:
    static std::optional<MapData> generate(const MapSettings &settings, const V2Maps::Watcher &watcher = {});

    // From each side's team to the sizes that the settings want: 2, 1, 2 gives 2, 1.
    static std::vector<int32_t> team_sizes(const std::vector<int32_t> &teams);
};
