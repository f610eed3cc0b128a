#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/core/value.h"

// The documents that make one rival unlike another. All their numbers are reals, however they are written: 2 and 2.0 must
// not scale differently.
//
// A plan reads a row with a default of its own: level_row["first_wave"].number(12).
namespace RivalTables {

Value read(std::string_view name);    // "levels": ai/levels.json, each number a real
const Value &levels();
const Value &plans();
const Value &personalities();
const Value &openings();

}  // namespace RivalTables

// What each age asks of a rival.
namespace PlanTables {

// The fields that an opening may set.
inline constexpr std::string_view AGE_FIELDS[] = {
    "citizen_target", "gather_split", "house_margin", "build_priorities", "production_order", "production_reserve",
    "age_reserve", "army_weights", "counters", "rally_radius", "wave_thresholds", "earliest_attack_seconds",
    "recovery_seconds", "expansion_citizens"};

int32_t ages();
std::string age_id(int32_t age);      // "" outside
Value age_row(int32_t age);           // empty when missing

}  // namespace PlanTables

// How a rival's character bends its level and its plans.
namespace Personality {

// Who sits there: "" for nobody in particular. A name asks for him, "none" for nobody, anything else lets the seed choose.
std::string choose(int64_t seed, int32_t seat, std::string_view asked);
void apply_level(Value &level_row, std::string_view name);
void apply_age(Value &age_row, std::string_view name);
Value scaled(const Value &value, double factor);

}  // namespace Personality

// How a match begins: other values for some ages, by the kind of map, the personality and the start age.
namespace Openings {

std::string group_of(std::string_view map);
Value choose(std::string_view map, std::string_view personality, int32_t start_age);  // null for none
void apply_age(Value &age_row, std::string_view age, const Value &opening);

}  // namespace Openings
