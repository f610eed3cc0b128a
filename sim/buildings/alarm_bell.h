#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "sim/orders/command.h"
#include "sim/types.h"

// The bell calls the citizens round a building into its shelter; the all clear sends them back to what they did. They
// stay on the map, at its walls.
class AlarmBell {
public:
    std::string_view validate(const World &w, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    void ring(World &w, int32_t player, int32_t building);
    void all_clear(World &w, int32_t player, int32_t building);
    void release(World &w, int32_t building);
    static bool has_bell(const World &w, int32_t building);
    std::string fault(const World &w) const;

    MEMBERS(called)

private:
    // Per unit: which building called it, and what it was doing.
    struct Call {
        int32_t building = -1;  // -1: none did
        int32_t generation = 0;
        Task task = Task::IDLE;
        TargetKind target_kind = TargetKind::NONE;
        int32_t target = -1;
        int32_t goal = -1;
        MEMBERS(building, generation, task, target_kind, target, goal)
    };
    bool sheltered(const World &w, int32_t unit) const;

    std::vector<Call> called;
};
