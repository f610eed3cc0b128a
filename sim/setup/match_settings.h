#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"

// What a match is made from, as the new-game card, the launch parameters, a saved game or an online host give it.
// Equal settings make equal matches on every machine: map, seats, places and rivals all follow from them.
struct MatchSettings {
    static constexpr int32_t MAP_VERSION = 2, MIN_SIDES = 2, MAX_SIDES = 8, COLOURS = 8;
    static constexpr int32_t DRAWABLE_AGE_CEILING = 9;  // the last age that the picture knows
    static constexpr const char *STRENGTHS[] = {"none", "easy", "standard", "hard"};
    static constexpr const char *REVEALS[] = {"normal", "explored", "visible"};
    static constexpr const char *BONUS = "none (x1.0)";

    int64_t seed = 600;
    int32_t size = 256;                // metres a side
    int32_t sides = 2;
    int32_t human = 0;                 // the local player's seat
    std::vector<int32_t> humans;       // every person's seat, ascending; offline only the local one
    std::string map = "continental";
    int32_t map_version = MAP_VERSION;
    std::vector<std::string> levels;   // of the rival on each seat; ":base" behind it makes a plainer one
    std::string bonus = BONUS;
    int32_t start_age = 1, end_age = 2;
    int32_t colour = -1;               // of the local player; -1: the one of his seat
    std::vector<int32_t> colours;      // of every seat, or empty
    std::vector<int32_t> teams;        // of every seat; empty: each on its own
    std::string team_places = "together";
    int32_t population_cap = 150;
    std::string resource_level = "standard", landscape = "temperate", reveal = "normal", victory = "conquest";
    bool wildlife = false;
    std::vector<std::string> personalities;
    std::string map_data;              // online: the host's map, packed
    int64_t map_data_size = 0;

    // Reads them by name, whatever kind the values have; what is missing or unusable gets its default.
    static MatchSettings normalised(const Value::Dict &given);

    struct Refusal {
        std::string_view reason;       // empty: the match can be made
        int32_t seat = -1;             // whose fault it is, where a seat is at fault
        bool ok() const { return reason.empty(); }
    };
    Refusal validate(int32_t ages = 10) const;

    bool is_human(int32_t seat) const;
    // The size that a number of sides starts with, and whether a size holds them.
    static int32_t size_for(int32_t sides, int32_t version = MAP_VERSION);
    static bool legal_size(int32_t sides, int32_t size, int32_t version = MAP_VERSION);
    // The minutes of "score_30"; 0 for any other way to win.
    static int64_t score_minutes(std::string_view victory);
};

// Settings come as texts from a command line and as numbers from a card. Reals are cut; nothing for what is no number.
std::optional<int64_t> whole_number(const Value &value);
