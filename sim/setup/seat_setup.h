#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "sim/match_state.h"

class MapData;
struct MatchSettings;

// Who sits where. All of it follows from the settings alone, so that every peer of an online match gets the same.
namespace SeatSetup {

// One entry a side, without the wild seat.
std::vector<SeatEntry> build_players(const MatchSettings &settings);

// The map's start place of each seat. "together" lets allies be neighbours, "random" shuffles.
std::vector<int32_t> start_places(const std::vector<SeatEntry> &players, const std::string &mode, int64_t seed);
// Puts each seat's own place at its number; a map with too few places stays as it is.
void seat_starts(MapData &map, const std::vector<SeatEntry> &players, const std::string &mode, int64_t seed);

// The sides of each team, teams as they first appear: 2, 1, 2, 1 gives 2, 2.
std::vector<int32_t> island_teams(const MatchSettings &settings);

}  // namespace SeatSetup
