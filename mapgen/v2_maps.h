#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "mapgen/map_check.h"
#include "mapgen/map_data.h"

// The maps of today's game: thirteen kinds on five sizes for two to eight sides, all from one table of recipes.
class V2Maps {
public:
    static constexpr int32_t VERSION = 2;
    static constexpr int32_t MAX_ATTEMPTS = 6;
    static constexpr int32_t SIZES[] = {256, 384, 512, 640, 768};  // metres a side
    static constexpr int32_t MAX_PLAYERS[] = {2, 4, 6, 8, 8};      // on each of them
    static constexpr const char *RANDOM = "random";

    enum class Sea { NONE, SIDE, CENTRE, ISLANDS };
    enum class Plan { NONE, ARENA, BLACK_FOREST, GOLD_RUSH, NOMAD };

    struct Recipe {
        const char *type;
        const char *name;
        double forest;   // share of the land that can carry it
        double relief;   // metres
        int32_t rivers;
        double lakes;    // per 384 m of side
        double rock;     // share of the land that can carry it
        double herds;    // wild ones per hectare
        double forage;
        Sea sea;
        Plan plan;
    };
    static constexpr Recipe RECIPES[] = {
        {"continental", "Continental", 0.17, 6.0, 1, 2.0, 0.0, 0.2, 0.1, Sea::NONE, Plan::NONE},
        {"plains", "Plains", 0.07, 3.0, 0, 1.0, 0.0, 0.4, 0.18, Sea::NONE, Plan::NONE},
        {"highlands", "Highlands", 0.14, 12.0, 0, 1.0, 0.14, 0.16, 0.08, Sea::NONE, Plan::NONE},
        {"forest", "Forest", 0.42, 5.0, 0, 1.0, 0.0, 0.14, 0.14, Sea::NONE, Plan::NONE},
        {"great_rivers", "Great Rivers", 0.14, 4.0, 2, 0.0, 0.0, 0.24, 0.14, Sea::NONE, Plan::NONE},
        {"coast", "Coast", 0.17, 6.0, 0, 1.0, 0.0, 0.2, 0.1, Sea::SIDE, Plan::NONE},
        {"mediterranean", "Mediterranean", 0.16, 6.0, 0, 0.0, 0.0, 0.2, 0.1, Sea::CENTRE, Plan::NONE},
        {"islands", "Islands", 0.16, 4.0, 0, 0.0, 0.0, 0.2, 0.1, Sea::ISLANDS, Plan::NONE},
        {"team_islands", "Team Islands", 0.16, 4.0, 0, 0.0, 0.0, 0.2, 0.1, Sea::ISLANDS, Plan::NONE},
        {"arena", "Arena", 0.18, 4.0, 0, 0.0, 0.0, 0.2, 0.1, Sea::NONE, Plan::ARENA},
        {"black_forest", "Black Forest", 0.0, 4.0, 0, 0.0, 0.0, 0.12, 0.08, Sea::NONE, Plan::BLACK_FOREST},
        {"gold_rush", "Gold Rush", 0.12, 5.0, 0, 0.0, 0.0, 0.2, 0.1, Sea::NONE, Plan::GOLD_RUSH},
        {"nomad", "Nomad", 0.17, 6.0, 1, 2.0, 0.0, 0.2, 0.1, Sea::NONE, Plan::NOMAD},
    };
    static const Recipe *recipe(std::string_view map_type);  // null for "random" and unknown names

    static bool supports(int32_t size_m, int32_t player_count);
    static bool knows(std::string_view map_type);
    // The kind that "random" stands for with this seed; any other name comes back as it is.
    static std::string resolve_type(std::string_view map_type, int64_t seed_value);
    // How many neighbouring sides share an island.
    static std::vector<int32_t> island_groups(std::string_view map_type, int32_t player_count,
                                              const std::vector<int32_t> &team_sizes);

    // Told after every attempt, with what its checks found; no failure ends the search.
    using Watcher = std::function<void(const MapData &map, const MapCheck &found)>;

    // The first of six attempts that passes its checks, or else the last one with `validated` false. Nothing when the
    // size doesn't hold the sides or the kind is unknown.
    static std::optional<MapData> generate(int64_t seed_value, std::string_view map_type, int32_t size_m,
                                           int32_t player_count, const std::vector<int32_t> &team_sizes = {},
                                           const Watcher &watcher = {});
};
