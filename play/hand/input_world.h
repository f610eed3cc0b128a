#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "sim/buildings/building_questions.h"
#include "sim/orders/command.h"
#include "sim/sight/match_picking.h"

class Match;

// The one road on which the local player's hand reaches the match: questions go to the local world, orders to it or,
// online, to all peers.
class InputWorld {
public:
    explicit InputWorld(Match &match) : match(match) {}
    std::vector<CommandEntry> commands_for(int32_t player, const Command &selection) const;
    // The row of this very command, without weighing the others.
    std::optional<CommandEntry> command_entry(int32_t player, const Command &command) const;
    // Whether the side would be out of the match without these buildings.
    bool lost_without(int32_t player, const std::vector<Ref> &buildings) const;
    PickResult pick(int32_t player, Vec2 position, double radius) const;
    PlacementVerdict can_place(int32_t player, std::string_view id, int32_t cell) const;
    PlacementVerdict wall_cells(int32_t player, int32_t first, int32_t last) const;
    PlacementVerdict granary_plots(int32_t player, int32_t cell) const;
    BuildingQuestions::Farmers farmers(int32_t granary) const;
    // Units that can't reach the place, or can't stand there, go as near to it as they can.
    Verdict order(int32_t player, const Command &command);

private:
    Match &match;
};
