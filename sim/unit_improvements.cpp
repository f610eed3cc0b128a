/*
 * Answers what a unit kind is worth in health, speed and reach straight from the world's combat
 * tables. The commands change nothing, and the bought points do not enter into the values.
 */
#include "sim/unit_improvements.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void UnitImprovements::setup(World &w) {}
// The player has no influence here: every side gets the same figure for a kind, which must be a
// valid row of the table.
double UnitImprovements::hp_for(const World &w, int32_t player, int32_t kind) const { return w.combat_tables.hp[kind]; }
double UnitImprovements::speed_for(const World &w, int32_t player, int32_t kind) const { return w.combat_tables.speed[kind]; }
double UnitImprovements::reach_for(const World &w, int32_t player, int32_t kind) const { return w.combat_tables.reach[kind]; }
std::string_view UnitImprovements::reason(const World &w, int32_t player, const Command &command) const { return {}; }
void UnitImprovements::apply(World &w, int32_t player, const Command &command) {}
CommandEntry UnitImprovements::plan(const World &w, int32_t player, std::string_view unit) const { return {}; }
void UnitImprovements::queue_done(World &w, int32_t building, int32_t type) {}
