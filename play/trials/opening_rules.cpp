/*
 * Answers the questions of the scripted opening from the arguments alone: what to gather next,
 * whether the next age is under way, when a granary is full and where another should stand.
 * Nothing is kept between calls, so their order doesn't matter.
 */
#include "play/trials/opening_rules.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "engine/core/contains.h"

std::span<const OpeningRules::Share> OpeningRules::split(int32_t age) {
    static constexpr Share EARLY[] = {{FOOD, 0.7}, {WOOD, 0.3}};
    static constexpr Share LATER[] = {{FOOD, 0.45}, {WOOD, 0.25}, {IRON, 0.1}, {GOLD, 0.1}, {STONE, 0.1}};
    return age <= STONE_AGE ? std::span<const Share>(EARLY) : std::span<const Share>(LATER);
}

std::vector<int32_t> OpeningRules::deficit_order(const Counts &counts, int32_t age) {
    int32_t total = 0;
    // Only resources in the split count towards the total. At age 1 with 6 on food and 4 on wood
    // it is 10, so food lacks 7 - 6 = 1, wood 3 - 4 = -1, and food comes first.
    for (const Share &share : split(age)) total += counts[size_t(share.resource)];
    std::vector<std::pair<double, int32_t>> missing;
    for (const Share &share : split(age)) missing.push_back({share.ratio * total - counts[size_t(share.resource)], share.resource});
    std::stable_sort(missing.begin(), missing.end(), [](const auto &a, const auto &b) { return a.first > b.first; });
    std::vector<int32_t> order;
    for (const auto &entry : missing) order.push_back(entry.second);
    return order;
}

bool OpeningRules::advance_confirmed(int32_t age, std::span<const QueueKind> queues) {
    return age > STONE_AGE || contains(queues, QueueKind::ADVANCE);
}

bool OpeningRules::granary_has_free_place(bool ring_ok, int32_t finished, int32_t occupied, int32_t most, int32_t left) {
    if (finished > occupied || left > 0) return true;
    return finished < most && ring_ok;
}

bool OpeningRules::extra_granary_needed(bool has_finished, bool newest_has_free_place, bool under_construction) {
    return !under_construction && !(has_finished && newest_has_free_place);
}

OpeningRules::Spot OpeningRules::choose_granary_spot(std::span<const Spot> spots) {
    Spot best{-1, std::numeric_limits<double>::infinity(), 0};
    // The count is negated so that the smallest tuple is the best. The starting value ranks behind
    // every spot with a count above 0.
    const auto rank = [](const Spot &spot) { return std::tuple(-spot.count, spot.distance, spot.cell); };
    for (const Spot &spot : spots)
        if (spot.count > 0 && rank(spot) < rank(best)) best = spot;
    return best;
}
