#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "sim/types.h"

class Movement;

// What each unit's motion remembers from step to step: its speed, whom it is held up by, how it squeezes past, and
// whether it gets on. One entry a slot in each column, made anew when a unit is born.
class MovementState {
public:
    static constexpr int32_t EASE_AFTER = 25;  // standing steps after which a squeezing unit is pushed out instead

    // How it gets through its own people: nothing, pressing on or hard; an easing unit is pushed out of whom it stands in.
    enum Squeeze : uint8_t { SOFT, HARD, EASING };

    std::vector<int32_t> retry;                        // blocked: not moved again before this step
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
    std::vector<int32_t> held_since, squeeze_until;    // held up by a neighbour since; squeezes before this step
    std::vector<Vec2> held_at;
    std::vector<Squeeze> squeeze_hard;
    std::vector<int32_t> dodge_unit;                   // whom it is walking around, -1 nobody
    std::vector<uint8_t> dodge_side;                   // 1: along the positive perpendicular
    std::vector<Vec2> watch_at;                        // it has got no farther than half a metre from here
    std::vector<int32_t> watch_count;                  // for so many updates
    Unhashed<std::vector<Vec2>> circle_at;             // the same for four metres: it may walk in circles
    Unhashed<std::vector<int32_t>> circle_count;

    // Only for the eye.
    Unhashed<std::vector<int32_t>> shown_step;
    Unhashed<std::vector<float>> shown_speed, accel_now, turn_now;

    void unit(const World &w, int32_t slot);
    void wake(int32_t slot) { retry[slot] = (*circle_count)[slot] = 0; }
    // Whether a unit that has something to do, or squeezes, is to be moved in this step at all.
    bool need(const World &w, int32_t slot, Vec2 pursuit, bool combat);

    float speed_before(int32_t slot, int64_t step) const { return motion_step[slot] == step - 1 ? speed_now[slot] : 0.0f; }
    void moved(int32_t slot, int64_t step, double before, double speed, double turn);
    // Blocked while pressing on at that speed: it goes on with it in the step in which it may move again.
    void hold(int32_t slot, double speed, int64_t until) {
        speed_now[slot] = float(speed);
        motion_step[slot] = int32_t(until - 1);
    }

    // A neighbour holds it up, and has since that step.
    void hold_up(int32_t slot, int64_t since, Vec2 at) {
        held_since[slot] = int32_t(since);
        held_at[slot] = at;
    }

    void squeeze(int32_t slot, int64_t until) {
        squeeze_until[slot] = int32_t(until);
        *horizon = std::max(*horizon, until);
    }
    void squeeze(int32_t slot, int64_t until, Squeeze how) {
        squeeze(slot, until);
        squeeze_hard[slot] = how;
    }
    void end_squeeze(int32_t slot) {
        squeeze_until[slot] = 0;
        squeeze_hard[slot] = SOFT;
    }
    bool easing(int32_t slot, int64_t step) const { return step < *horizon && squeeze_until[slot] > step; }
    // 0, 1 or 2, by how long it has been held and what window is open.
    int32_t squeezing(int32_t slot, int64_t step, int32_t after, int32_t hard) const;
    // No window is open from this step on: most questions end here.
    int64_t ease_horizon() const { return *horizon; }
    void fit_horizon();

    // Whether the way to the target lies open, as asked at most five steps ago. Within 4 m it counts as open.
    bool pursuit_open(const World &w, const Movement &movement, int32_t slot, Vec2 from, Vec2 to);

    // Speed, acceleration and turn of the units that moved in the given step, 0 for the others.
    void columns(int32_t count, int64_t step, std::vector<float> &speed, std::vector<float> &accel, std::vector<float> &turn) const;

    std::string fault(const World &w) const;

    Memo<int64_t> horizon;

    MEMBERS(retry, identity, target_generation, ray_due, ray_revision, ray_known, ray_open, idle_since,
            settle_attempted, settle_active, settle_cell, speed_now, motion_step, held_since, squeeze_until, held_at,
            squeeze_hard, dodge_unit, dodge_side, watch_at, watch_count, circle_at, circle_count, shown_step,
            shown_speed, accel_now, turn_now, horizon)
};
