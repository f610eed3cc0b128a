#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "sim/building_growth.h"
#include "sim/building_placement.h"
#include "sim/building_queues.h"
#include "sim/citizen_tasks.h"
#include "sim/command.h"
#include "sim/types.h"

// All orders about buildings, and the work at the end of every step: towers, production, growth, people moving out.
class BuildingCore {
public:
    BuildingPlacement placement;
    BuildingQueues queues;
    BuildingGrowth growth;
    CitizenTasks tasks;

    static bool handles(Action action);
    std::string_view validate(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    void commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const;
    PlacementVerdict can_place(const World &w, int32_t player, std::string_view id, int32_t cell) const;
    PlacementVerdict wall_verdict(const World &w, int32_t player, std::span<const int32_t> cells) const;
    PlacementVerdict granary_plots(const World &w, int32_t player, int32_t cell) const;
    void complete_step(World &w);

    // For the citizens at work. Each answers false, and changes nothing, when it can't be done now.
    bool start_work(World &w, int32_t building);                    // makes a foundation solid
    bool set_progress(World &w, int32_t building, double value);    // never downwards; 1 finishes it
    bool set_entered(World &w, int32_t building, int32_t count);    // people inside
    int32_t place_plot(World &w, int32_t granary);                  // a new field, paid for, or -1

    std::string fault(const World &w) const { return tasks.fault(w); }

    MEMBERS(placement, queues, growth, tasks)
};
