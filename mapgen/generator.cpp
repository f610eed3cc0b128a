/*
 * Picks the map generator by the settings' version and counts the sides in each team. Versions
 * below V2Maps::VERSION go to V1Maps, which isn't given the team sizes.
 */
#include "mapgen/generator.h"

#include <algorithm>

#include "mapgen/v1_maps.h"

std::optional<MapData> Generator::generate(const MapSettings &settings, const V2Maps::Watcher &watcher) {
    std::optional<MapData> map =
        settings.map_version < V2Maps::VERSION
            ? V1Maps::generate(settings.seed, settings.map, settings.size, settings.sides, watcher)
            : V2Maps::generate(settings.seed, settings.map, settings.size, settings.sides, settings.team_sizes, watcher);
    // Neither generator is given the landscape, so it is written into the finished map.
    if (map) map->landscape = settings.landscape;
    return map;
}

std::vector<int32_t> Generator::team_sizes(const std::vector<int32_t> &teams) {
    std::vector<int32_t> seen, sizes;
    for (const int32_t team : teams) {
        // The position in seen is also the index in sizes: teams 5, 5, 3 give 2, 1.
        const size_t at = size_t(std::find(seen.begin(), seen.end(), team) - seen.begin());
        if (at == seen.size()) seen.push_back(team), sizes.push_back(0);
        ++sizes[at];
    }
    return sizes;
}
