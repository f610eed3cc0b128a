#include "play/match_clock.h"

#include <algorithm>

void MatchClock::reset_clock() {
    accumulator = dropped_seconds = 0.0;
    active = false;
    step_times.clear();
}

void MatchClock::begin() {
    const int64_t began = now();
    begin_step();
    looked = now();
    step_work_usec = looked - began;
    active = true;
}

// True when the step has ended. A large army's step has thousands of slices: each looks at the clock only when it ends.
bool MatchClock::slice() {
    const int64_t began = looked;
    const bool complete = run_slice(SLICE_WORK);
    looked = now();
    step_work_usec += looked - began;
    if (!complete) return false;
    active = false;
    step_times.push_back(double(step_work_usec) / 1000.0);
    finish_step();
    looked = now();
    return true;
}

void MatchClock::run_steps(double seconds, int64_t frame_start) {
    if (paused) return;
    if (turbo > 0) {
        run_turbo();
    } else {
        accumulator += seconds;
        run_due_steps(frame_start);
        if (accumulator > MAX_BACKLOG_SECONDS) {
            dropped_seconds += accumulator - MAX_BACKLOG_SECONDS;
            accumulator = MAX_BACKLOG_SECONDS;
        }
    }
    sim_frame_max_ms = std::max(sim_frame_max_ms, double(now() - frame_start) / 1000.0);
}

void MatchClock::run_turbo() {
    finish_thinking();
    looked = now();
    for (int64_t i = 0; i < turbo && !paused; ++i) {
        if (stop_step >= 0 && step() >= stop_step) {
            paused = true;
            return;
        }
        if (!active) {
            if (!may_begin()) return;
            begin();
        }
        while (!slice()) {}
    }
}

void MatchClock::run_due_steps(int64_t frame_start) {
    looked = now();
    // A step can end the match or open a menu: then nothing more begins.
    while (!paused && looked - frame_start < FRAME_WORK_USEC) {
        if (!active) {
            if (!think() || paused) return;
            if (accumulator + 1e-9 < STEP_SECONDS) return;
            if (!may_begin()) return;
            begin();
            if (looked - frame_start >= FRAME_WORK_USEC) return;
        }
        if (slice()) accumulator = std::max(0.0, accumulator - STEP_SECONDS);
    }
}

void MatchClock::end_running_step() {
    if (!active) return;
    looked = now();
    while (!slice()) {}
    if (turbo == 0) accumulator = std::max(0.0, accumulator - STEP_SECONDS);
}

double MatchClock::fraction() const {
    return turbo > 0 || stop_step >= 0 ? 1.0 : std::clamp(accumulator / STEP_SECONDS, 0.0, 1.0);
}
