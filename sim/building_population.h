#pragma once
#include <cstdint>
#include <string_view>

#include "sim/types.h"

// Prices paid and given back, and the room that units need.
namespace BuildingPopulation {
Price price(const World &w, std::string_view table, int32_t kind);
std::string_view affordable(const World &w, int32_t player, const Price &price);  // "not_enough_wood", or ""
void transfer(World &w, int32_t player, const Price &price, int32_t sign);
int32_t actual_population(const World &w, int32_t player);
void refresh(World &w);  // room and drop-offs, when a building is finished or lost
}
