#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "sim/orders/command.h"
#include "sim/types.h"
#include "sim/work/citizen_build_jobs.h"
#include "sim/work/citizen_farm_jobs.h"

// What citizens do at buildings: build, repair, move in, take shelter.
//
// A record holds only while the match state says the same of the unit. Whoever gives a citizen other work writes it
// there, and that alone ends the task; so nobody may write a unit's `task` merely for show.
class CitizenTasks {
public:
    static constexpr double SHELTER_ARRIVE = 2.5;  // metres from the walls

    BuildJobs build;
    FarmJobs farm;

    // Orders "help", "farm" and "move_in".
    std::string_view validate(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, const Command &command);
    void commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const;
    // Sends the builders of new foundations to the first; they go on from one to the next.
    void dispatch(World &w, std::span<const Ref> units, std::span<const int32_t> buildings);
    // A citizen trained at a building whose rally point is a granary.
    std::string_view request_farm(World &w, int32_t slot, int32_t granary);

    bool update_citizen(World &w, int32_t slot);  // true: the unit's step is done
    void complete_step(World &w);

    void begin_shelter(World &w, int32_t slot, int32_t building);
    bool sheltered(const World &w, int32_t slot) const;  // has reached the walls: no enemy sees or hurts it there
    // Back to what the citizen did when the bell rang, as far as that can still be done.
    void end_shelter(World &w, int32_t slot, Task task, int32_t target, TargetKind target_kind, int32_t goal);

    // For the jobs beside this class.
    bool current(const World &w, int32_t slot) const;
    bool at_point(const World &w, int32_t slot) const;
    void assign(World &w, int32_t slot, int32_t building, Task task = Task::BUILD);
    void clear(World &w, int32_t slot, bool idle = true);
    void resize(const World &w);
    std::string fault(const World &w) const;

    // Per unit.
    std::vector<Task> kind;           // IDLE: no task at a building
    std::vector<int32_t> generation;  // of the unit when the task or its farm work began
    std::vector<int32_t> target;      // the building
    std::vector<int32_t> cell;        // of the chosen work point, -1 none
    std::vector<Vec2> spot;           // the exact point in it, infinite: none
    std::vector<int32_t> worked;      // the step in which it last worked; sheltering: 1 inside
    std::vector<int32_t> granary;     // of a farmer, also while he builds his plot; -1 none
    std::vector<int32_t> active;      // who has a task, ascending

    MEMBERS(build, farm, kind, generation, target, cell, spot, worked, granary, active, finishing)

private:
    bool valid_target(const World &w, int32_t slot) const;
    bool settled(const World &w, int32_t slot) const;
    bool near_spot(const World &w, int32_t slot) const;
    void record(World &w, int32_t slot, int32_t building, Task task);
    void route(World &w, int32_t slot);
    void give_up(World &w, int32_t slot);  // and say so: no way leads to the building, or nobody finds room beside it
    void work(World &w, int32_t slot);
    void face_work(World &w, int32_t slot);
    void shelter(World &w, int32_t slot);
    void arrive(World &w, int32_t slot);

    Memo<std::vector<int32_t>> finishing;
};
