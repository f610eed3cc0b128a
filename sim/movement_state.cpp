/*
 * Reports no unit as easing and a horizon of 0, and leaves the vectors handed to columns as they
 * came.
 */
#include "sim/movement_state.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void MovementState::unit(int32_t slot) {}
bool MovementState::easing(int32_t slot, int64_t step) const { return {}; }
int64_t MovementState::ease_horizon() const { return {}; }
void MovementState::fit_horizon() {}
void MovementState::columns(int32_t count, int64_t step, std::vector<float> &speed, std::vector<float> &accel, std::vector<float> &turn) const {}
