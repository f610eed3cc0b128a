// Measures 1200 steps of four towns with 600 people, nine times over, natively and under node:
//   build/release/tools/town                a line a run: its digest and its times
//   build/release/tools/town --json         the whole records
//   build/release/tools/town --digests      only what is the same on every machine
//   build/release/tools/town --steps=100    shorter runs
//   build/release/tools/town --seeds=20     only which seeds have room for the towns
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "engine/core/json.h"
#include "measure.h"
#include "sim/setup/town_bench.h"
#include "sim/setup/town_scenario.h"

static int try_seeds(int count) {
    for (int64_t seed = TownBench::SEED; seed < TownBench::SEED + count; ++seed) {
        const TownScenario town(seed);
        std::printf("%lld %s\n", (long long)seed, town.provenance.find("setup_ok")->boolean() ? "ok" : town.failure.c_str());
    }
    return 0;
}

int main(int count, char **words) {
    bool json = false, digests = false;
    int steps = TownBench::STEPS;
    for (int i = 1; i < count; ++i) {
        if (!std::strcmp(words[i], "--json")) json = true;
        else if (!std::strcmp(words[i], "--digests")) digests = true;
        else if (!std::strncmp(words[i], "--steps=", 8)) steps = std::max(1, std::atoi(words[i] + 8));
        else if (!std::strncmp(words[i], "--seeds=", 8)) return try_seeds(std::atoi(words[i] + 8));
        else return std::fprintf(stderr, "Unknown option: %s\n", words[i]), 1;
    }
    int blocked = 0;
    for (const TownBench::Job &job : TownBench::jobs()) {
        const Value row = TownBench::run(job, steps, wall_microseconds);
        blocked += row["status"].text() == "BLOCKED_SETUP";
        if (json) std::puts(write_json(row, 2).c_str());
        else if (digests) std::printf("%-14s %s\n", job.name.c_str(), write_json(row["checkpoint_hashes"]).c_str());
        else
            std::printf("%-14s %-13s %.16s  mean %6.2f ms, p95 %6.2f ms, longest slice %6.2f ms  %s\n", job.name.c_str(),
                        row["status"].text().c_str(), row["hash"].text().c_str(), row["step_times"]["mean_ms"].number(),
                        row["step_times"]["p95_ms"].number(), row["slice_times"]["max_ms"].number(), row["provenance"]["obstruction"].text().c_str());
        std::fflush(stdout);
    }
    return blocked ? 2 : 0;
}
