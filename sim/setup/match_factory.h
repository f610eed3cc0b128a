#pragma once
#include <memory>
#include <optional>
#include <string_view>

#include "sim/setup/match_settings.h"
#include "sim/world.h"

// A match that is ready for its first step, or why there is none.
struct NewMatch {
    std::string_view reason;  // of MatchSettings::validate(), or "map_unavailable"
    MapData map;
    std::unique_ptr<World> world;
    bool ok() const { return reason.empty(); }
};

// The one way from settings to a match: for the game, for scenarios, and for rivals that train without a window.
NewMatch create_match(const MatchSettings &settings, const std::shared_ptr<const Content> &content);

// Its two halves, for those who bring one of them: the map with every seat's start at its place, and what the world is
// told besides.
std::optional<MapData> make_map(const MatchSettings &settings);
// As the generator made it, before anybody has a seat: what an online host hands to all.
std::optional<MapData> generate_map(const MatchSettings &settings);
WorldSettings world_settings(const MatchSettings &settings, const std::shared_ptr<const Content> &content);
