/*
 * Gives each method of BuildingCore a body that leaves the world as it is, apart from
 * complete_step(), which hands the step on to tasks. The others answer with a default value
 * whatever they are asked: false from handles(), an empty string_view from validate(), a default
 * verdict from the placement questions. place_plot() answers -1, which stands for no field.
 */
#include "sim/building_core.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
bool BuildingCore::handles(Action action) { return {}; }
std::string_view BuildingCore::validate(const World &w, int32_t player, const Command &command) const { return {}; }
void BuildingCore::apply(World &w, int32_t player, const Command &command) {}
void BuildingCore::commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const {}
PlacementVerdict BuildingCore::can_place(const World &w, int32_t player, std::string_view id, int32_t cell) const { return {}; }
PlacementVerdict BuildingCore::wall_verdict(const World &w, int32_t player, std::span<const int32_t> cells) const { return {}; }
PlacementVerdict BuildingCore::granary_plots(const World &w, int32_t player, int32_t cell) const { return {}; }
void BuildingCore::complete_step(World &w) { tasks.complete_step(w); }
bool BuildingCore::start_work(World &w, int32_t building) { return {}; }
bool BuildingCore::set_progress(World &w, int32_t building, double value) { return {}; }
bool BuildingCore::set_entered(World &w, int32_t building, int32_t count) { return {}; }
int32_t BuildingCore::place_plot(World &w, int32_t granary) { return -1; }
