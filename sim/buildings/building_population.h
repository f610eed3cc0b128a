#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/core/value.h"
#include "sim/types.h"

// Prices paid and given back, and the room that units need.
namespace BuildingPopulation {
Price price(const World &w, std::string_view table, int32_t kind);
Price price_of(const Value &cost);  // of any document's row: {"wood": 50}
int32_t age_of(const World &w, const Value &row);  // "stone" for a row without one, -1 for an unknown one
std::string_view affordable(const World &w, int32_t player, const Price &price);  // "not_enough_wood", or ""
void transfer(World &w, int32_t player, const Price &price, int32_t sign);        // 1 gives, -1 pays
// Whether so many more can live here, beside those that the queues have promised a place.
std::string_view reason(const World &w, int32_t player, int32_t extra, int32_t reserved);
int32_t actual_population(const World &w, int32_t player);
void refresh(World &w);  // room and drop-offs, when a building is finished or lost

// The people there are while a step's orders are carried out: one order may kill somebody, and the next may use his room.
// Nobody is born meanwhile, so the count holds until another slot becomes free.
struct Headcount {
    int64_t step = -1;
    size_t free_slots = 0;
    std::vector<int32_t> units;  // per side, in population
};
}
