#pragma once
#include <cstdint>
#include <string_view>

#include "sim/building_state.h"
#include "sim/types.h"

// What buildings make: units, research, ages, rearming and improvements, one after another.
class BuildingQueues {
public:
    std::string_view enqueue(World &w, int32_t building, QueueKind kind, int32_t type, double seconds, const Price &price, int32_t population);
    void cancel(World &w, int32_t building, int32_t index, bool refund, bool notify);
    void tick(World &w);
    int32_t length(const World &w, int32_t building) const;
};
