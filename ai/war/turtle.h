#pragma once
#include "ai/war/troops.h"

class RivalEconomy;
class Value;

// After a beaten army: towers round the town centre and a wall toward the enemy, until there is an army again.
class Turtle {
public:
    bool active = false;  // others hold back meanwhile

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(active, own_peak, recent_peak, recent_peak_step, turtle_peak, enemy_side, wall_sent, wall_tries)

private:
    void fortify(RivalEconomy &host, const RivalView &view, Vec2 home);
    void build_wall(RivalEconomy &host, const RivalView &view, Vec2 home, Vec2 side);

    int32_t own_peak = 0;                // the largest army since the last turtle
    int32_t recent_peak = 0;             // of enemies in sight
    int64_t recent_peak_step = -1000000;
    int32_t turtle_peak = 0;             // of enemies since it began
    Vec2 enemy_side;                     // the direction in which they stand, {0, 0} before any was seen
    bool wall_sent = false;
    int32_t wall_tries = 0;
};
