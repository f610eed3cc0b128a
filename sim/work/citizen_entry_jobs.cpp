#include "sim/work/citizen_entry_jobs.h"

#include "sim/world.h"

void EntryJobs::consume(World &w, CitizenTasks &tasks, int32_t slot) {
    const int32_t building = tasks.target[slot], inside = w.building_state.moved_in[building];
    const bool entered = w.building_state.alive[building] && w.structures.growth.set_entered(w, building, inside + 1);
    tasks.clear(w, slot);
    if (!entered) return;
    w.economy.discard(w, slot);
    w.combat_state.died(w, slot);
    w.health[slot] = 0.0f;
    w.structures.inside[building].push_back(slot);
    w.remove_unit(slot);
}
