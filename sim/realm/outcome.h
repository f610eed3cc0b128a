#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "sim/realm/match_stats.h"

class World;

// How the match stands or ended for one seat: a row of the end card.
struct Outcome {
    int32_t seat = 0;
    std::string name;    // "You" for the local player alone, "Rival 2" for everybody else
    std::string level;   // of a rival
    bool out = false;
    std::string reason;  // "winner", "running", "conquest", "score" or "resignation"
    bool winner = false; // allies win together
    bool ally = false;   // of the local player
};

// Whether this seat is among the winners of a match that is over.
bool has_won(const World &world, const Snapshot &now, int32_t seat);

// One row a seat, without the wild one. The snapshot doesn't keep why somebody is out: the numbers of the match do.
std::vector<Outcome> outcomes(const World &world, const Snapshot &now, int32_t local_player, const MatchStats &stats);
