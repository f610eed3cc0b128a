/*
 * Rates one unit row against the kinds an enemy was seen with. score averages match_score, which
 * squeezes the result of ratio into a range around 0; ratio builds both strengths from cost and
 * dps, then takes off what the side with the shorter reach loses in head_start. Nothing is kept
 * between calls.
 */
#include "data/counter_pick.h"

#include <algorithm>

#include "data/damage.h"
#include "data/resource_names.h"
#include "engine/core/numbers.h"

double CounterPick::score(const Value &row, const OrderedMap<int32_t, double> &seen, const Content &content) {
    const Value &rules = counters_of(content);
    double total = 0.0;
    double count = 0.0;
    for (const int32_t kind : seen.sorted_keys()) {  // one order for all, or the sums differ in their last bits
        const double weight = seen.get(kind);
        const Value &theirs = content.units().row(kind);
        // Written as a negation so that NaN is dropped too. A skipped kind adds to neither sum, so
        // it does not pull the mean towards 0.
        if (!(weight > 0.0) || theirs.dict().empty()) continue;
        total += weight * match_score(row, theirs, rules);
        count += weight;
    }
    return count > 0.0 ? total / count : 0.0;
}

double CounterPick::match_score(const Value &mine, const Value &theirs, const Value &rules) {
    const double strength = ratio(mine, theirs, rules);
    // Swapping the sides only flips the sign: a ratio of 3 gives 0.5, one of 1/3 gives -0.5.
    return (strength - 1.0) / (strength + 1.0);
}

double CounterPick::ratio(const Value &mine, const Value &theirs, const Value &rules) {
    const double my_cost = cost(mine, rules);
    const double their_cost = cost(theirs, rules);
    const double my_dps = dps(mine, theirs, rules);
    const double their_dps = dps(theirs, mine, rules);
    double my_strength = mine["hit_points"].number(1.0) * my_dps / (my_cost * my_cost);
    double their_strength = theirs["hit_points"].number(1.0) * their_dps / (their_cost * their_cost);
    // Settled before the division below: two harmless sides are even, one harmless side gets the
    // extreme.
    if (my_strength <= 0.0) return their_strength <= 0.0 ? 1.0 : 1.0 / RATIO_MOST;
    if (their_strength <= 0.0) return RATIO_MOST;

    const double gap = mine["range"].number(1.0) - theirs["range"].number(1.0);
    // The side with the shorter reach walks. The price ratio tells how many shooters the same
    // money puts against each walker: 100 against 50 makes two. The loss counts squared, so losing
    // half leaves a quarter of the strength.
    const double lost = gap > 0.0   ? head_start(gap, theirs, their_cost / my_cost, my_dps)
                        : gap < 0.0 ? head_start(-gap, mine, my_cost / their_cost, their_dps)
                                    : 0.0;
    (gap > 0.0 ? their_strength : my_strength) *= (1.0 - lost) * (1.0 - lost);
    return clamped(my_strength / their_strength, 1.0 / RATIO_MOST, RATIO_MOST);
}

double CounterPick::head_start(double gap_metres, const Value &walker, double shooters_each, double shooter_dps) {
    // A gap of 4 at speed 2 takes 2 seconds; one shooter with 5 damage a second then takes a
    // quarter of 40 hit points.
    const double seconds = gap_metres / std::max(0.5, walker["speed"].number(1.0));
    const double lost = shooters_each * shooter_dps * seconds / std::max(1.0, walker["hit_points"].number(1.0));
    return std::min(HEAD_START_MOST, lost);
}

double CounterPick::dps(const Value &attacker, const Value &victim, const Value &rules) {
    const double blow = Damage::hit(attacker, victim, rules);
    return blow > 0.0 ? blow / std::max(0.1, attacker["cooldown"].number(1.0)) : 0.0;
}

double CounterPick::cost(const Value &row, const Value &rules) {
    double total = 0.0;
    for (const char *resource : RESOURCE_NAMES)
        total += row["cost"][resource].number() * rules["cost_weights"][resource].number(1.0);
    // ratio divides by this, so a free unit counts as costing 1.
    return std::max(1.0, total);
}

const Value &CounterPick::counters_of(const Content &content) { return content.source["counters"]; }
