#pragma once
#include <cstdint>
#include <string_view>

#include "sim/orders/command.h"
#include "sim/types.h"

// Rally points, the fields round a granary, and the rows of the menu that buildings and builders have.
namespace BuildingQuestions {
std::string_view rally_check(const World &w, int32_t player, const Command &command);
// The eight places for fields, a verdict each; `cell` is the granary's lowest corner.
PlacementVerdict granary_plots(const World &w, int32_t player, int32_t cell);
struct Farmers {
    int32_t now = 0, room = 0;  // who farm there, and who could, with all the fields that fit round it
};
Farmers farmers(const World &w, int32_t granary);
int32_t place_plot(World &w, int32_t granary);  // a new field, paid for, or -1
void take_over_plots(World &w, int32_t granary);  // fields round it whose own granary is gone
void commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out);
// One row: whether the selection could give this order now.
CommandEntry entry(const World &w, int32_t player, const Command &selection, Action action, std::string_view id = "");
}
