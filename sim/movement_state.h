#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"

// What each unit's motion remembers from step to step.
class MovementState {
public:
    std::vector<float> speed_now;        // metres a second of the latest move
    std::vector<int32_t> motion_step;    // the step of that move, -1 none
    std::vector<uint8_t> settle_active;  // just idle, still spreading to a free cell

    void unit(int32_t slot);
    bool easing(int32_t slot, int64_t step) const;
    int64_t ease_horizon() const;
    void fit_horizon();
    // Speed, acceleration and turn of the units that moved in the given step, 0 for the others.
    void columns(int32_t count, int64_t step, std::vector<float> &speed, std::vector<float> &accel, std::vector<float> &turn) const;

    MEMBERS(speed_now, motion_step, settle_active)
};
