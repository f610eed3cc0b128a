/*
 * Answers each question about prices and people with a default value, such as 0 people or an empty
 * refusal, and leaves the world as it is in transfer() and refresh().
 */
#include "sim/building_population.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
Price BuildingPopulation::price(const World &w, std::string_view table, int32_t kind) { return {}; }
std::string_view BuildingPopulation::affordable(const World &w, int32_t player, const Price &price) { return {}; }
void BuildingPopulation::transfer(World &w, int32_t player, const Price &price, int32_t sign) {}
int32_t BuildingPopulation::actual_population(const World &w, int32_t player) { return {}; }
void BuildingPopulation::refresh(World &w) {}
