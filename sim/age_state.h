#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "sim/command.h"
#include "sim/technology_effects.h"
#include "sim/types.h"

// Research, ages, rearmed unit lines, and who is out and who has won.
class AgeState {
public:
    bool conquest_enabled = false;
    int64_t score_limit_steps = 0;
    TechnologyEffects effects;

    void setup(World &w);
    static bool handles(Action action);
    std::string_view validate(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    void commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const;
    std::string_view line_reason(const World &w, int32_t player, int32_t kind) const;
    void complete_step(World &w);
    // Production queues report here: kinds RESEARCH, ADVANCE and REARMING.
    void queue_done(World &w, int32_t building, uint8_t kind, int32_t type);
    void queue_progress(World &w, int32_t building, uint8_t kind, double share);  // -1: cancelled

    MEMBERS(conquest_enabled, score_limit_steps, effects)
};
