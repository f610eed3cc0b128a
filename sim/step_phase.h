#pragma once
#include <cstdint>

// The phases of a step, in the order in which World::phase goes through them.
namespace StepPhase {
enum : int32_t { ECONOMY = -1, ROUTES = 0, GRID = 1, SHOTS = 2, UNITS = 3, COUNTS = 4 };
}
