#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "data/content.h"
#include "sim/types.h"

// Every kind's numbers for fighting and moving, compiled from the content. They are saved with the match: a save keeps
// its own numbers when the documents have been tuned since.
class CombatTables {
public:
    static constexpr const char *PALETTE[] = {"axeman", "hoplite", "archer", "runner", "battering_ram"};

    std::vector<float> hp, armour, speed, damage, reach, minimum_range;
    std::vector<int32_t> period, wind_up;  // steps
    std::vector<float> shot_speed, splash;
    std::vector<uint8_t> touches;          // the weapon reaches by contact
    std::vector<float> body, side, half, span;
    std::vector<float> start_seconds, stop_seconds, turn_rate, turn_stop, turn_keep;
    double landing_tolerance = 0.0, soft_margin = 0.4, march_radius = 15.0, march_ahead_pace = 0.85;

    void compile(const Content &content, bool canonical);
    double amount(int32_t attacker, int32_t victim) const;  // the damage of one blow, 0 when it can't hurt
    int32_t kinds() const { return int32_t(hp.size()); }

    MEMBERS(hp, armour, speed, damage, reach, minimum_range, period, wind_up, shot_speed, splash, touches, body, side,
            half, span, start_seconds, stop_seconds, turn_rate, turn_stop, turn_keep, landing_tolerance, soft_margin,
            march_radius, march_ahead_pace)
};
