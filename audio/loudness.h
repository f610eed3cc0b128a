#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/scene/tree.h"
#include "engine/platform/window.h"
#include "sim/match_state.h"

// A sound's own level and the player's setting, 0 to 1, as one number for the device.
inline double loudness_db(double base_db, double setting) { return base_db + 20.0 * std::log10(std::max(setting, 0.001)); }

// Without a display everything is chosen and counted, but nobody listens.
inline bool is_heard(const Node &node) { return node.tree() && !node.tree()->window.is_headless(); }

// Whether two sides fight each other, as the match's list of players tells it.
inline bool is_hostile(const MatchState &match, int32_t a, int32_t b) {
    const auto team = [&](int32_t seat) { return seat >= 0 && seat < int32_t(match.players.size()) ? match.players[size_t(seat)].team : -1; };
    return a != b && (team(a) < 0 || team(a) != team(b));
}
