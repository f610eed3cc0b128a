#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/buildings/alarm_bell.h"
#include "sim/buildings/building_growth.h"
#include "sim/buildings/building_placement.h"
#include "sim/buildings/building_population.h"
#include "sim/buildings/building_queues.h"
#include "sim/combat/defence.h"
#include "sim/event.h"
#include "sim/orders/command.h"
#include "sim/types.h"
#include "sim/work/citizen_tasks.h"

// All orders about buildings, and the work at the end of every step: towers, production, growth, people moving out.
class BuildingCore {
public:
    BuildingPlacement placement;
    BuildingQueues queues;
    BuildingGrowth growth;
    CitizenTasks tasks;
    Defence defence;
    AlarmBell bell;

    std::string_view validate(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    void commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const;
    PlacementVerdict can_place(const World &w, int32_t player, std::string_view id, int32_t cell) const;
    PlacementVerdict wall_verdict(const World &w, int32_t player, std::span<const int32_t> cells) const;
    PlacementVerdict granary_plots(const World &w, int32_t player, int32_t cell) const;
    void complete_step(World &w);

    // Takes a building off the map: deleted, cancelled, replaced, or its side is out. With a refund, an unfinished one
    // and everything in its queue are paid back.
    void retire(World &w, int32_t building, bool refund);
    // Buildings tell what happens to them by this way alone. At the end of a step, only a few kinds still reach the
    // step's own events: see complete_step.
    void emit(World &w, EventKind kind, int32_t building);

    // For the citizens at work. Each answers false, and changes nothing, when it can't be done now.
    bool start_work(World &w, int32_t building);                    // makes a foundation solid
    bool set_progress(World &w, int32_t building, double value);    // never downwards; 1 finishes it
    bool set_entered(World &w, int32_t building, int32_t count);    // people inside
    int32_t place_plot(World &w, int32_t granary);                  // a new field, paid for, or -1

    std::string fault(const World &w) const;

    OrderedMap<int32_t, std::vector<int32_t>> inside;  // the slots of those who moved into a building; older saves know only how many
    mutable Memo<BuildingPopulation::Headcount> headcount;

    MEMBERS(placement, queues, growth, tasks, defence, bell, inside, headcount, releases)

private:
    std::string_view train_reason(const World &w, int32_t player, const Command &command) const;
    std::string_view cancel_reason(const World &w, int32_t player, const Command &command) const;
    std::string_view gate_reason(const World &w, const Command &command) const;
    void build(World &w, int32_t player, const Command &command);
    void build_wall(World &w, int32_t player, const Command &command);
    void send_builders(World &w, const Command &command, std::span<const int32_t> foundations);
    void train(World &w, int32_t player, const Command &command);
    void cancel(World &w, int32_t player, const Command &command);
    void rally(World &w, const Command &command);
    void move_out(World &w);
    int32_t come_out(World &w, int32_t building, Vec2 at);  // answers who does
    void forget_buried(World &w);

    std::vector<int32_t> releases;  // whose people leave at the end of this step
};
