#pragma once
#include <algorithm>

// Walk, jog or stand: told from the ground that a unit really covered, not from what it is ordered to do.
namespace UnitGait {
inline constexpr double WALK_BELOW = 0.68, JOG_ABOVE = 0.82;  // of the jog's pace; between them a unit keeps its gait
inline constexpr double STILL_SHARE = 0.15;
inline constexpr int STILL_STEPS = 2;
inline constexpr double TURN_STEP_MIN = 0.25, RATE_MAX = 1.5;

struct Slots {
    int idle, jog, carry, walk;  // clips; walk may be -1
};
struct Choice {
    int clip, still;  // how many steps it has stood
};
// `moved`: metres in this step. `known`: it was drawn before. A jog speed of 0 leaves the clip alone.
constexpr Choice pick(int clip, int was, int still, double moved, bool known, const Slots &slots, double jog_speed) {
    if (jog_speed <= 0.0 || (clip != slots.jog && clip != slots.carry && clip != slots.walk)) return {clip, 0};
    const double pace = jog_speed * 0.1;
    still = moved < STILL_SHARE * pace ? still + 1 : 0;
    if (still >= STILL_STEPS) return {slots.idle, still};
    if (clip != slots.jog || slots.walk < 0 || !known) return {clip, still};  // soldiers carry things at a jog, too
    const bool walked = was == slots.walk;
    if (still == 1) return {walked ? slots.walk : slots.jog, still};
    return {moved < (walked ? JOG_ABOVE : WALK_BELOW) * pace ? slots.walk : slots.jog, still};
}
constexpr bool turn_step(double turn) { return turn > TURN_STEP_MIN || turn < -TURN_STEP_MIN; }
// Seconds of the clip that pass in a step.
constexpr double advance(double moved, double clip_speed, bool on_time) {
    return on_time ? 0.1 : std::min(moved / clip_speed, 0.1 * RATE_MAX);
}
}  // namespace UnitGait
