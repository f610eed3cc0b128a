#pragma once
#include <cstdint>
#include <functional>

#include "engine/core/value.h"
#include "sim/world.h"

// A large fight on always the same ground, for measuring: four sides with a town and a block of soldiers each, who all
// march to one point beside a river that is crossed at two fords.
namespace BattleScenario {
inline constexpr int32_t UNITS = 600, STEPS = 1200;
inline constexpr int64_t SLICE_WORK = 4000;  // as in a match

World create(int32_t unit_count = UNITS, int64_t seed = 600);

// What is told before a run, and what after it. Only the steps themselves are timed.
Value::Dict opening_record();
Value::Dict run(const std::function<int64_t()> &microseconds);
}  // namespace BattleScenario
