#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "sim/buildings/building_state.h"
#include "sim/types.h"

// The decisions of the scripted opening that depend on nothing but what is asked. Ages are rows of the content's table.
namespace OpeningRules {
inline constexpr int32_t STONE_AGE = 1;
inline constexpr int32_t GRANARY_PLOT_MAX = 8;
inline constexpr int32_t RESOURCE_OF[] = {FOOD, FOOD, FOOD, STONE, GOLD, IRON};  // by kind of site

// Which resources are gathered in an age, and by which share of the gatherers.
struct Share {
    int32_t resource = FOOD;
    double ratio = 0.0;
};
std::span<const Share> split(int32_t age);

// Workers by resource. Of equal deficits the earlier share comes first.
using Counts = std::array<int32_t, RESOURCES>;
std::vector<int32_t> deficit_order(const Counts &counts, int32_t age);
inline int32_t furthest_deficit(const Counts &counts, int32_t age) { return deficit_order(counts, age)[0]; }

bool advance_confirmed(int32_t age, std::span<const QueueKind> queues);
inline int32_t train_cap(int32_t age, bool confirmed) { return confirmed || age > STONE_AGE ? 80 : 22; }
inline bool stone_settlement_allowed(int32_t age) { return age > STONE_AGE; }

// Whether one more citizen can farm at a granary. `left`: fields that were begun and left alone.
bool granary_has_free_place(bool ring_ok, int32_t finished, int32_t occupied, int32_t most = GRANARY_PLOT_MAX, int32_t left = 0);
bool extra_granary_needed(bool has_finished, bool newest_has_free_place, bool under_construction);

struct Spot {
    int32_t cell = -1;
    double distance = 0.0;  // squared metres
    int32_t count = 0;      // free places for fields
};
// The most fields, then the nearest, then the lowest cell. Without any field: cell -1.
Spot choose_granary_spot(std::span<const Spot> spots);
}  // namespace OpeningRules
