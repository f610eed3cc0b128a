// What looking at the largest match costs: a snapshot, a digest, a save and a restore, with 3,200 units of eight sides.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

#include "mapgen/generator.h"
#include "sim/setup/match_setup.h"
#include "sim/world.h"

template <class F> static void measure(const char *name, int runs, F &&work) {
    std::vector<double> times;
    for (int i = 0; i < runs; ++i) {
        const auto began = std::chrono::steady_clock::now();
        work();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - began).count());
    }
    const double first = times.front();
    std::sort(times.begin(), times.end());
    std::printf("%-10s first %7.2f ms   best %6.3f   middle %6.3f\n", name, first, times.front(), times[times.size() / 2]);
}

int main() {
    const MapData map = *Generator::generate({.seed = 600, .map = "plains", .size = 768, .sides = 8});
    WorldSettings settings;
    for (int32_t p = 0; p < 8; ++p) settings.players.push_back({"computer", p, p, "", 0, 0});
    settings.start_age = 4;
    World w = World::create(map, settings);
    for (int32_t p = 0; p < 8; ++p) {
        const std::vector<int32_t> room = Setup::reachable(w, map.starts[p], p);
        for (size_t i = 0; i < 390; ++i) w.spawn(p, "archer", w.centre(room[200 + i]));
    }
    SnapshotPtr shown;
    measure("step", 60, [&] { w.step(); });
    measure("snapshot", 60, [&] { shown = w.snapshot(); });
    measure("digest", 20, [&] { w.state_hash(); });
    // As it is asked in a match: a step between two digests.
    for (const char *name : {"digest 2", "digest 3", "digest 4"}) {
        w.step();
        shown = w.snapshot();
        measure(name, 1, [&] { w.state_hash(); });
    }
    std::string bytes;
    measure("save", 5, [&] { bytes = w.save(); });
    measure("restore", 3, [&] { w.restore(bytes); });
    std::printf("%zu bytes, %d units\n", bytes.size(), w.alive_count());
}
