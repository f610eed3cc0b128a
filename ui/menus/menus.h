#pragma once
#include <algorithm>
#include <cstdint>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "sim/realm/outcome.h"
#include "sim/setup/match_settings.h"

// The choices that the game's cards offer for a match, and the small rules between them. The interface names each
// choice by the id of its text: the prefix of its list and the value, such as "map_plains".
namespace Menus {

struct MapKind {
    const char *kind, *code;
};
inline constexpr MapKind MAPS[] = {
    {"continental", "CO"}, {"plains", "PL"},       {"highlands", "HI"},    {"forest", "FO"}, {"great_rivers", "GR"},
    {"coast", "CS"},       {"mediterranean", "ME"}, {"islands", "IS"},      {"team_islands", "TI"}, {"arena", "AR"},
    {"black_forest", "BF"}, {"gold_rush", "GO"},    {"nomad", "NO"},        {"random", "RA"}};
inline constexpr const char *VICTORIES[] = {"conquest", "score_30", "score_60", "score_90"};
inline constexpr const char *TEAM_PLACES[] = {"together", "random"};
inline constexpr int32_t POPULATION_CAPS[] = {150, 200, 300, 400};
inline constexpr const char *RESOURCE_LEVELS[] = {"low", "standard", "high"};
inline constexpr const char *PRESETS[] = {"quick", "standard", "long", "ancient", "medieval", "gunpowder", "modern_war", "custom"};
inline constexpr const char *COLOUR_NAMES[] = {"colour_teal", "colour_red", "colour_gold", "colour_violet",
                                               "colour_blue", "colour_green", "colour_pink", "colour_white"};
inline constexpr const char *COLOUR_NAMES_SAFE[] = {"colour_sky", "colour_orange", "colour_yellow", "colour_rose",
                                                    "colour_deep_blue", "colour_sea", "colour_vermilion", "colour_white"};
inline constexpr int32_t TEAM_COUNT = 4;  // that a seat can choose, besides none

// Where the item stands in a list, -1 when it doesn't.
template <class List, class Item> int32_t place_of(const List &list, const Item &item) {
    const auto found = std::find(std::begin(list), std::end(list), item);
    return found == std::end(list) ? -1 : int32_t(found - std::begin(list));
}

std::string clock_text(int64_t seconds);  // "12:05", "1:02:05"

// "GR512-4-600": kind, size, sides and seed of a map in one short text.
std::string map_code(const MatchSettings &settings);
struct MapChoice {
    std::string map;
    int32_t size = 0, sides = 0;
    int64_t seed = 0;
};
std::optional<MapChoice> parse_map_code(std::string_view text);

std::vector<int32_t> size_values(int32_t sides);  // that hold them
int32_t most_sides(int32_t size);
int32_t snap_population_cap(int32_t value);

// What a preset sets; nothing for "custom".
struct Preset {
    int32_t start_age, end_age;
    const char *resource_level;
    int32_t population_cap;
};
std::optional<Preset> preset_values(std::string_view id, int32_t ages);
std::string preset_of(const MatchSettings &settings, int32_t ages);

struct TeamPreset {
    std::string label;           // the id of its text
    std::vector<int32_t> teams;  // one a seat
};
std::vector<TeamPreset> team_presets(int32_t sides);
// A card lets each seat choose none (0) or a team from 1 to 4; a match wants a number for everybody.
std::vector<int32_t> teams_from_seats(const std::vector<int32_t> &choices, int32_t sides);
std::vector<int32_t> seats_from_teams(const std::vector<int32_t> &teams, int32_t sides);

std::vector<std::string> offered_age_ids(const Content &content);
std::vector<int32_t> end_age_choices(int32_t start_age, int32_t offered);

std::vector<std::string> levels_for(const MatchSettings &settings);
// The rivals' levels after the number of sides or the player's seat has changed: whoever sat there moves to his old one.
std::vector<std::string> carry_levels(const std::vector<std::string> &levels, int32_t old_human, int32_t sides, int32_t human);

// The short form of the new-game card.
struct Field {
    std::string id, label;
    std::vector<std::string> options;
    int32_t selected = -1;
    int32_t first = 0;
};
std::vector<Field> fields(const MatchSettings &settings);

}  // namespace Menus
