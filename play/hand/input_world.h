#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "sim/buildings/building_questions.h"
#include "sim/orders/command.h"
#include "sim/sight/match_picking.h"

// The one road on which the local player's hand reaches the match: questions go to the local world, orders to it or,
// online, to all peers.
class InputWorld {
public:
    virtual ~InputWorld() = default;
    virtual std::vector<CommandEntry> commands_for(int32_t player, const Command &selection) const = 0;
    // The row of this very command, without weighing the others.
    virtual std::optional<CommandEntry> command_entry(int32_t player, const Command &command) const = 0;
    // Whether the side would be out of the match without these buildings.
    virtual bool lost_without(int32_t player, const std::vector<Ref> &buildings) const = 0;
    virtual PickResult pick(int32_t player, Vec2 position, double radius) const = 0;
    virtual PlacementVerdict can_place(int32_t player, std::string_view id, int32_t cell) const = 0;
    virtual PlacementVerdict wall_cells(int32_t player, int32_t first, int32_t last) const = 0;
    virtual PlacementVerdict granary_plots(int32_t player, int32_t cell) const = 0;
    virtual BuildingQuestions::Farmers farmers(int32_t granary) const = 0;
    // Units that can't reach the place, or can't stand there, go as near to it as they can.
    virtual Verdict order(int32_t player, const Command &command) = 0;
};
