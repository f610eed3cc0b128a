#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/value.h"
#include "sim/step_profile.h"

// Times the match at its fullest (TownScenario): nine runs, each in a world of its own. The first three tell where the
// time goes; the others carry no observer, whole steps and slices in turn.
namespace TownBench {

inline constexpr int64_t SEED = 600;
inline constexpr int32_t STEPS = 1200;

enum class Mode : uint8_t { COUNT, PROFILE, TIMED };
struct Job {
    std::string name;
    Mode mode;
    bool sliced;
};
std::vector<Job> jobs();

Value::Dict run(const Job &job, int32_t steps, StepProfile::Clock microseconds, int64_t seed = SEED);
Value::List round(StepProfile::Clock microseconds, int32_t steps = STEPS);

// Of durations in milliseconds; nothing for none.
Value::Dict stats(std::vector<double> values);

}  // namespace TownBench
