#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "sim/types.h"

class Movement;

// What each unit's motion remembers from step to step: its speed, whether it sees its target, and how long it has been idle.
// One entry a slot in each column, made anew when a unit is born.
class MovementState {
public:
    std::vector<TargetCode> identity;                  // the target that the gate last saw
    std::vector<int32_t> target_generation;
    std::vector<int32_t> ray_due, ray_revision;        // the straight way to a target, asked once in five steps
    std::vector<uint8_t> ray_known, ray_open;
    std::vector<int32_t> idle_since;                   // step, -1 while it has something to do
    std::vector<uint8_t> settle_attempted;
    std::vector<uint8_t> settle_active;                // just idle, still spreading to a free cell
    std::vector<int32_t> settle_cell;
    std::vector<float> speed_now;                      // metres a second at the end of `motion_step`
    std::vector<int32_t> motion_step;

    // Only for the eye.
    Unhashed<std::vector<int32_t>> shown_step;
    Unhashed<std::vector<float>> shown_speed, accel_now, turn_now;

    void unit(const World &w, int32_t slot);
    // Whether a unit that has something to do, or stands in somebody, is to be moved in this step at all.
    bool need(World &w, int32_t slot, Vec2 pursuit, bool combat);

    float speed_before(int32_t slot, int64_t step) const { return motion_step[slot] == step - 1 ? speed_now[slot] : 0.0f; }
    void moved(int32_t slot, int64_t step, double before, double speed, double turn);
    // Blocked while pressing on at that speed: it goes on with it in the step in which it may move again.
    void hold(int32_t slot, double speed, int64_t until) {
        speed_now[slot] = float(speed);
        motion_step[slot] = int32_t(until - 1);
    }

    // Whether the way to the target lies open: within 4 m now, from farther away as asked at most five steps ago.
    bool pursuit_open(const World &w, const Movement &movement, int32_t slot, Vec2 from, Vec2 to);

    // Speed, acceleration and turn of the units that moved in the given step, 0 for the others.
    void columns(int32_t count, int64_t step, std::vector<float> &speed, std::vector<float> &accel, std::vector<float> &turn) const;

    std::string fault(const World &w) const;

    MEMBERS(identity, target_generation, ray_due, ray_revision, ray_known, ray_open, idle_since, settle_attempted,
            settle_active, settle_cell, speed_now, motion_step, shown_step, shown_speed, accel_now, turn_now)
};
