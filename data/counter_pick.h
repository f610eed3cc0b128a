#pragma once
#include <cstdint>

#include "data/content.h"
#include "engine/core/ordered_map.h"
#include "engine/core/value.h"

// How well one kind of unit answers what the enemy was seen with. Two armies of equal price meet: strength grows with
// hit points and damage a second, falls with the square of the price, and the longer reach shoots first. Rows are taken
// as the units table holds them.
class CounterPick {
public:
    static constexpr double RATIO_MOST = 8.0;
    static constexpr double HEAD_START_MOST = 0.9;  // of its strength a walker keeps at least a tenth

    // The mean score against all seen kinds, weighted by how many were seen; 0 when there are none.
    static double score(const Value &row, const OrderedMap<int32_t, double> &seen, const Content &content);
    // Between -7/9 and 7/9; 0 for an even match.
    static double match_score(const Value &mine, const Value &theirs, const Value &rules);
    // My strength as a multiple of theirs, between 1/8 and 8.
    static double ratio(const Value &mine, const Value &theirs, const Value &rules);
    // The share of its strength that a walker loses while it closes the gap under fire.
    static double head_start(double gap_metres, const Value &walker, double shooters_each, double shooter_dps);
    static double dps(const Value &attacker, const Value &victim, const Value &rules);
    static double cost(const Value &row, const Value &rules);
    static const Value &counters_of(const Content &content);
};
