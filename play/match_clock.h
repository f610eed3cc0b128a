#pragma once
#include <cstdint>
#include <vector>

// Turns real time into whole steps of a match. A step is done in slices, so that no frame waits for a long one; what a
// slow machine can't catch up is dropped, and the match slows down instead of standing still.
//
// What it drives fills in the rest: the match in the game, a few lines in a test.
class MatchClock {
public:
    static constexpr double STEP_SECONDS = 0.1;
    static constexpr int64_t FRAME_WORK_USEC = 4000;    // steps begin and slices run within this part of a frame
    static constexpr int64_t SLICE_WORK = 4000;         // the world's own measure
    static constexpr double MAX_BACKLOG_SECONDS = 0.5;

    virtual ~MatchClock() = default;

    bool paused = false;
    int64_t turbo = 0;              // above 0: so many whole steps a frame, whatever the time
    int64_t stop_step = -1;         // a turbo run pauses there

    bool active = false;            // a step has begun and not ended
    double accumulator = 0.0;       // game seconds owed to the match; a step is paid when it ends
    double dropped_seconds = 0.0;
    std::vector<double> step_times; // milliseconds, of every step
    double sim_frame_max_ms = 0.0;  // the most work of one frame

    void reset_clock();
    // The work of one frame that took so long.
    void run_steps(double seconds, int64_t frame_start);
    // Ends the step that is under way, with all that follows from it.
    void end_running_step();
    double fraction() const;        // how far the picture is from the last step to the next

protected:
    virtual int64_t now() const = 0;               // microseconds
    virtual int64_t step() const = 0;              // the last one that ended
    virtual bool may_begin() { return true; }      // online: everybody's orders are there
    virtual void begin_step() = 0;
    virtual bool run_slice(int64_t allowance) = 0;
    virtual void finish_step() = 0;                // tells everybody
    virtual bool think() = 0;                      // true when no rival thinks any more
    virtual void finish_thinking() = 0;

private:
    void begin();
    bool slice();
    void run_turbo();
    void run_due_steps(int64_t frame_start);

    int64_t step_work_usec = 0;     // of the step under way, over several frames
    int64_t looked = 0;             // what the clock showed last
};
