#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/orders/command.h"
#include "sim/types.h"

class CitizenTasks;

// Farmers of a granary: each gets a field round it, builds it first when there is none, and brings every load to his own
// granary, not to the nearest one.
class FarmJobs {
public:
    static bool is_granary(const World &w, int32_t player, int32_t building);  // a finished one of this side
    static bool valid(const World &w, const CitizenTasks &tasks, int32_t slot);
    int32_t free_plot(const World &w, const CitizenTasks &tasks, int32_t player, int32_t granary, int32_t worker = -1) const;
    int32_t left_plot(const World &w, const CitizenTasks &tasks, int32_t player, int32_t granary, int32_t worker = -1) const;
    std::string_view reason(const World &w, const CitizenTasks &tasks, int32_t player, int32_t granary, int32_t worker = -1) const;
    bool request(World &w, CitizenTasks &tasks, int32_t slot, int32_t granary);
    void finish(World &w, CitizenTasks &tasks, int32_t slot, int32_t plot, int32_t granary);
    bool carry(World &w, CitizenTasks &tasks, int32_t slot);
    bool update(World &w, CitizenTasks &tasks, int32_t slot);
    void reserve(CitizenTasks &tasks, int32_t slot, int32_t plot, int32_t granary);
    void forget(int32_t plot, int32_t slot);
    std::string fault(const World &w) const;

    MEMBERS(reserved, delivery_cell)

private:
    void leave(World &w, CitizenTasks &tasks, int32_t slot);

    OrderedMap<int32_t, int32_t> reserved;  // who was sent to build an unfinished plot
    std::vector<int32_t> delivery_cell;     // per unit: where at the granary it brings its load, -1 none
};
