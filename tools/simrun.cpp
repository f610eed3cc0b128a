// Plays a match without a window from a scenario file and prints what it was told to watch, a JSON object a line:
//   simrun tests/scenarios/first_steps.json
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <numeric>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "sim/setup/scenario.h"

int main(int count, char **arguments) {
    if (count != 2) {
        std::fprintf(stderr, "simrun FILE.json\n");
        return 2;
    }
    const std::optional<std::string> text = read_file(arguments[1]);
    std::string wrong = "can't be read";
    const std::optional<Value> document = text ? parse_json(*text, &wrong) : std::nullopt;
    if (!document) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], wrong.c_str());
        return 1;
    }
    Scenario scenario(*document, [](const Value &line) { std::puts(write_json(line).c_str()); });
    scenario.clock = [] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    };
    if (const std::string fault = scenario.run(); !fault.empty()) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], fault.c_str());
        return 1;
    }
    const auto milliseconds = [](std::vector<double> times) -> Value {
        std::sort(times.begin(), times.end());
        const double mean = times.empty() ? 0.0 : std::accumulate(times.begin(), times.end(), 0.0) / double(times.size());
        const auto at = [&](double share) {
            return times.empty() ? 0.0 : 1000.0 * times[std::min(times.size() - 1, size_t(double(times.size()) * share))];
        };
        return Value::Dict{{"mean", 1000.0 * mean}, {"p95", at(0.95)}, {"worst", at(1.0)}};
    };
    Value end = Value::Dict{{"step", scenario.world->step_index},
                            {"kind", "end"},
                            {"steps", int64_t(scenario.step_seconds.size())},
                            {"units", int64_t(scenario.world->alive_count())},
                            {"step_ms", milliseconds(scenario.step_seconds)}};
    if (!scenario.think_seconds.empty()) (*end.as<Value::Dict>())["think_ms"] = milliseconds(scenario.think_seconds);
    std::puts(write_json(end).c_str());
}
