/*
 * Drives the profile with a clock that moves only when a test adds to `now`, so that nested timers
 * give exact figures, and once without a clock to check the counts of work.
 */
#include "sim/step_profile.h"

#include <gtest/gtest.h>

namespace {
int64_t now = 0;
int64_t test_clock() { return now; }
}  // namespace

TEST(StepProfile, each_bucket_has_its_own_time_only) {
    StepProfile profile(test_clock);
    {
        Timed fighting(&profile, Bucket::FIGHTING);
        now += 40;
        {
            Timed moving(&profile, Bucket::MOVEMENT_SEPARATION);
            now += 30;
        }
        now += 30;
    }
    // 100 pass while the outer timer lives. The 30 of the inner one are taken off, which leaves 40
    // + 30.
    EXPECT_EQ(profile.usec[size_t(Bucket::FIGHTING)], 70);
    EXPECT_EQ(profile.usec[size_t(Bucket::MOVEMENT_SEPARATION)], 30);
    // 70 microseconds over 2 steps are 35 a step, reported as 0.035 milliseconds.
    EXPECT_DOUBLE_EQ(profile.means(2)["fighting"].number(), 0.035);
}

TEST(StepProfile, the_largest_kinds_of_work_come_first_and_ties_by_name) {
    StepProfile silent;  // no clock: it only counts
    { Timed timed(&silent, Bucket::FOG); }
    for (const Work kind : {Work::SCAN_CELLS, Work::PATH_PROBES, Work::MASK_CELLS, Work::ECONOMY_ASSIGNS}) silent.add_work(kind, 6);
    silent.add_work(Work::GRID_REBUILDS, 9);
    const Value report = silent.report(0);
    EXPECT_EQ(report["largest"].at(0)["name"].text(), "grid_rebuilds");
    EXPECT_EQ(report["largest"].at(1)["name"].text(), "economy_assigns");
    EXPECT_EQ(report["largest"].at(2)["name"].text(), "mask_cells");
    EXPECT_EQ(report["largest"].at(2)["per_step"].number(), 6) << "no step counts as one";
    EXPECT_EQ(report["counts"]["path_probes"].integer(), 6);
    // Without a clock a timer leaves even the number of calls at zero.
    EXPECT_EQ(silent.calls[size_t(Bucket::FOG)], 0);
}
