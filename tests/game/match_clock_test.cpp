#include "play/match_clock.h"

#include <gtest/gtest.h>

#include <string>

// A machine on which every piece of work takes as long as the test says.
struct FakeMatch : MatchClock {
    int64_t time = 0, slice_usec = 100, begin_usec = 10;
    int32_t slices_a_step = 3;
    bool online_waits = false;
    int32_t frames_of_thought = 0;  // how often the rivals still pause
    int64_t ended = 0;
    int32_t left = 0;
    int64_t pause_at = -1;
    std::string log;

    void frame(double seconds) { run_steps(seconds, time); }

    int64_t now() const override { return time; }
    int64_t step() const override { return ended; }
    bool may_begin() override { return log += '?', !online_waits; }
    void begin_step() override { log += 'b', left = slices_a_step, time += begin_usec; }
    bool run_slice(int64_t) override { return log += 's', time += slice_usec, --left == 0; }
    void finish_step() override { log += 'f', paused = ++ended == pause_at; }
    bool think() override { return frames_of_thought == 0 || (log += 't', --frames_of_thought, false); }
    void finish_thinking() override { frames_of_thought = 0; }
};

TEST(MatchClock, runs_what_is_due_and_drops_what_it_cannot_catch_up) {
    struct Case {
        const char *name;
        double owed;
        int64_t slice_usec;
        int64_t steps;
        double left, dropped;
    };
    for (const Case &c : {Case{"a free machine catches up", 0.9, 100, 9, 0.0, 0.0},
                          Case{"a busy one gives up what is beyond half a second", 0.9, 5000, 0, 0.5, 0.4},
                          Case{"nearly a step is one", 0.0999999995, 100, 1, 0.0, 0.0},
                          Case{"less isn't", 0.0999, 100, 0, 0.0999, 0.0}}) {
        SCOPED_TRACE(c.name);
        FakeMatch match;
        match.slice_usec = c.slice_usec;
        match.frame(c.owed);
        EXPECT_EQ(match.ended, c.steps);
        EXPECT_NEAR(match.accumulator, c.left, 1e-8);
        EXPECT_NEAR(match.dropped_seconds, c.dropped, 1e-8);
    }
}

TEST(MatchClock, a_step_may_take_several_frames) {
    FakeMatch match;
    match.slice_usec = 3000;
    match.frame(0.1);
    EXPECT_EQ(match.log, "?bss");
    EXPECT_TRUE(match.active);
    EXPECT_EQ(match.fraction(), 1.0);
    match.frame(0.016);
    EXPECT_EQ(match.log, "?bsssf");
    EXPECT_NEAR(match.accumulator, 0.016, 1e-9);
    EXPECT_EQ(match.step_times, std::vector<double>{9.01});
}

TEST(MatchClock, waits_for_rivals_and_for_the_others) {
    FakeMatch match;
    match.frames_of_thought = 2;
    match.frame(0.1);
    match.frame(0.0);
    EXPECT_EQ(match.log, "tt");
    match.frame(0.0);
    EXPECT_EQ(match.ended, 1);

    match.online_waits = true;
    for (int i = 0; i < 10; ++i) match.frame(0.1);
    EXPECT_EQ(match.ended, 1);
    EXPECT_NEAR(match.accumulator, 0.5, 1e-9);
}

TEST(MatchClock, stops_where_a_step_pauses_it) {
    FakeMatch match;
    match.pause_at = 2;
    match.frame(0.5);
    EXPECT_EQ(match.ended, 2);
    match.frame(0.5);
    EXPECT_EQ(match.ended, 2);
    EXPECT_NEAR(match.accumulator, 0.3, 1e-9);
    EXPECT_EQ(match.dropped_seconds, 0.0);
}

TEST(MatchClock, turbo_runs_whole_steps_whatever_the_time) {
    FakeMatch match;
    match.slice_usec = 50000;
    match.turbo = 8;
    match.frames_of_thought = 3;
    match.frame(0.0);
    EXPECT_EQ(match.ended, 8);
    EXPECT_EQ(match.fraction(), 1.0);
    match.stop_step = 10;
    match.frame(0.0);
    EXPECT_EQ(match.ended, 10);
    EXPECT_TRUE(match.paused);
}

TEST(MatchClock, ends_a_running_step_for_a_save) {
    FakeMatch match;
    match.slice_usec = 3000;
    match.frame(0.15);
    match.end_running_step();
    EXPECT_FALSE(match.active);
    EXPECT_EQ(match.ended, 1);
    EXPECT_NEAR(match.accumulator, 0.05, 1e-9);
    match.end_running_step();
    EXPECT_EQ(match.ended, 1);
}
