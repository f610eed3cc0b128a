/*
 * Checks the sums the bench makes, that its towns fit on the maps, and two runs of twelve steps
 * against each other. The runs differ in their mode and flag but must pass through the same
 * states, which the checkpoint hashes compare.
 */
#include "sim/setup/town_bench.h"

#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "sim/setup/town_scenario.h"

// Time stands still. None of the results asserted for the runs depends on a duration.
static int64_t no_clock() { return 0; }

TEST(TownBench, sums_up_durations) {
    EXPECT_TRUE(TownBench::stats({}).empty());
    std::vector<double> times;
    // Put in from 20 down to 1, so the percentiles come out right only if the order of the samples
    // doesn't matter.
    for (int32_t i = 20; i > 0; --i) times.push_back(i);
    const Value stats = TownBench::stats(times);
    struct Case { const char *key; double value; };
    // With 20 samples the 95th percentile is the 19th smallest, and 19.8 is rounded up to the 20th
    // for the 99th. Over 12 lie 13 to 20, eight of them.
    for (const Case &c : {Case{"samples", 20}, Case{"mean_ms", 10.5}, Case{"p95_ms", 19}, Case{"p99_ms", 20}, Case{"max_ms", 20},
                          Case{"over12_count", 8}, Case{"over12_max_ms", 20}})
        EXPECT_EQ(stats[c.key].number(), c.value) << c.key;
    // Exactly 12 is not over 12.
    EXPECT_EQ(Value(TownBench::stats({12.0}))["over12_max_ms"].number(), 0.0);
}

// Maps change now and then; these must keep room for four towns.
TEST(TownScenario, fits_on_the_maps_it_is_measured_on) {
    for (const int64_t seed : {600, 604}) EXPECT_EQ(TownScenario(seed).failure, "") << "seed " << seed;
}

// Only towns that are whole can be compared with the last measurement.
TEST(TownBench, measures_whole_towns_that_play_alike) {
    const Value direct = TownBench::run({"direct", TownBench::Mode::COUNT, false}, 12, no_clock);
    const Value sliced = TownBench::run({"sliced", TownBench::Mode::TIMED, true}, 12, no_clock);
    EXPECT_EQ(direct["provenance"]["obstruction"].text(), "");
    EXPECT_EQ(direct["status"].text(), "DIAGNOSTIC");
    EXPECT_EQ(sliced["status"].text(), "MEASURED");
    EXPECT_EQ(direct["checkpoint_hashes"].dict().size(), 4u) << "0, 1, 10 and the last";
    EXPECT_EQ(direct["checkpoint_hashes"], sliced["checkpoint_hashes"]);
    // Of twelve steps only the eleventh and twelfth come after the tenth.
    EXPECT_EQ(sliced["post_tenth_step_times"]["samples"].integer(), 2);

    const Value &start = direct["provenance"]["actual_start"];
    EXPECT_EQ(start["units"].integer(), TownScenario::UNITS);
    EXPECT_EQ(start["buildings"].integer(), TownScenario::BUILDINGS);
    EXPECT_EQ(direct["provenance"]["generated_hash"], direct["provenance"]["fixture_generated_map_hash"]);
    EXPECT_EQ(direct["orders"]["requested"].integer(), 244);
    EXPECT_EQ(direct["orders"]["boundary_refused"].integer(), 0);
    EXPECT_EQ(direct["orders"]["applied_subjects"].integer(), TownScenario::UNITS);
}
