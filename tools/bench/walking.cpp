// How long a step takes while 2,000 units walk, and whether anything is allocated meanwhile.
//
//     walking [UNITS]
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <numeric>

#include "measure.h"
#include "sim/setup/scenario.h"

namespace {

// Blocks of `group` units on one half of a meadow change over to the other.
void run(const char *name, int32_t units, int32_t group) {
    WorldSettings settings;
    settings.players.resize(2);
    for (SeatEntry &seat : settings.players) seat.kind = "computer";
    settings.bare = true;
    World w = World::create(flat_map(Value::Dict{{"flat", 192}}), settings);
    w.progression.conquest_enabled = false;
    const int32_t groups = (units + group - 1) / group, across = int32_t(std::ceil(std::sqrt(double(groups))));
    const int32_t a_row = int32_t(std::ceil(std::sqrt(double(group))));
    const double apart = 170.0 / across;
    for (int32_t g = 0; g < groups; ++g) {
        const Vec2 corner{float(10 + g % across * apart), float(10 + g / across * apart * 2)};
        Value::List walkers;
        for (int32_t i = 0; i < group; ++i) {
            const int32_t slot = w.spawn(0, "axeman", corner + Vec2{float(i % a_row), float(i / a_row)} * std::min(2.0, apart / a_row));
            walkers.push_back(Value::Dict{{"slot", int64_t(slot)}, {"generation", int64_t(w.generation[slot])}});
        }
        const Vec2 goal = corner + Vec2{190.0f, 0.0f};
        const Value::Dict command{{"type", "move"}, {"units", walkers}, {"position", goal}};
        if (const Verdict verdict = w.order(0, Command::parse(command)); !verdict.ok())
            std::printf("refused: %s\n", std::string(verdict.reason).c_str());
    }
    for (int32_t i = 0; i < 60; ++i) w.step();
    std::vector<double> times(200);
    allocations = 0;
    for (double &time : times) {
        const int64_t began = microseconds();
        w.step();
        time = double(microseconds() - began) / 1000.0;
    }
    const int64_t allocated = allocations;
    int32_t walking = 0;
    for (int32_t i = 0; i < w.slot_count(); ++i) walking += w.goal[i] >= 0;
    std::sort(times.begin(), times.end());
    std::printf("%-24s %5d of %d still walk   mean %.2f ms   median %.2f   95%% %.2f   worst %.2f   %lld allocations in 200 steps\n", name,
                walking, w.slot_count(), std::accumulate(times.begin(), times.end(), 0.0) / 200.0, times[100], times[190], times[199],
                static_cast<long long>(allocated));
}

}  // namespace

int main(int count, char **words) {
    const int32_t units = count > 1 ? std::atoi(words[1]) : 2000;
    run("groups of 50", units, 50);
    run("one crowd", units, units);
    run("each on its own", units, 1);
}
