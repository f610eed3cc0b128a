#pragma once
#include <cstdint>

#include "engine/core/value.h"
#include "sim/setup/match_settings.h"

// How launch parameters become a match, and a match the parameters that make it again. They are texts when they come
// from a command line or a page's address, and numbers and lists from a card, a save or an online session.
namespace MatchParameters {

// A match that opens on the new-game card starts from the player's last choices, as far as nothing else is asked for,
// and with a seed of its own.
Value::Dict with_saved_choices(Value::Dict asked, const Value::Dict &choices, int64_t random_seed, int32_t ages);

// What a match is made from when the parameters leave nothing open: unlike plain settings, all ages from the first to
// the last. `lobby`: an online lobby is starting this match, so its people and its map count.
MatchSettings settings(const Value::Dict &asked, int32_t ages, bool lobby = false);

// The parameters that make this match again, with its seed.
Value::Dict effective(const Value::Dict &asked, const MatchSettings &settings);

// For a new match after this one, with what its card or its session says. Nothing of how this one was watched, filled
// or loaded goes along.
Value::Dict next(const Value::Dict &effective, const Value::Dict &options);
// The same for a guest. The host says what is played and with whom, and nothing about this machine: not what it loads,
// how fast it runs or who steers it.
Value::Dict next_of_guest(const Value::Dict &effective, const Value::Dict &from_host);

// For a match that goes on from a save: whatever else was asked for, it is the save's. How it is watched is free.
Value::Dict of_save(Value::Dict asked, const Value::Dict &saved);

// What goes into a save: nothing that was true of this run alone.
Value::Dict saved(const Value::Dict &effective);

// The match of the performance test: the same for everybody, so that the figures can be compared.
inline constexpr int32_t BENCHMARK_AGE = 1;
extern const Value::Dict BENCHMARK;

}  // namespace MatchParameters
