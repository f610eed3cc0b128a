#pragma once
#include <string>
#include <vector>

#include "engine/core/value.h"
#include "play/frame_stats.h"

// What a performance test found, in ten lines: figures of the frames it drew, and the machine that drew them. What is
// missing about the machine reads "?".
namespace BenchmarkReport {
inline constexpr double SLOW_MS = 33.4;
std::string text(const std::vector<FrameStats::Sample> &frames, const Value::Dict &machine);
}  // namespace BenchmarkReport
