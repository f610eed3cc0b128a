#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "sim/building_placement.h"
#include "sim/building_queues.h"
#include "sim/command.h"
#include "sim/types.h"

// All orders about buildings, and the work at the end of every step: towers, production, growth, people moving out.
class BuildingCore {
public:
    BuildingPlacement placement;
    BuildingQueues queues;

    static bool handles(Action action);
    std::string_view validate(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    void commands_for(const World &w, int32_t player, const Command &selection, std::vector<CommandEntry> &out) const;
    PlacementVerdict can_place(const World &w, int32_t player, std::string_view id, int32_t cell) const;
    PlacementVerdict wall_verdict(const World &w, int32_t player, std::span<const int32_t> cells) const;
    PlacementVerdict granary_plots(const World &w, int32_t player, int32_t cell) const;
    void complete_step(World &w);

    MEMBERS(placement, queues)
};
