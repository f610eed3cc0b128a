#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/value.h"
#include "engine/gfx/vec3.h"
#include "engine/scene/node.h"
#include "engine/ui/control.h"
#include "play/frame_stats.h"

class Label;
class Match;

// The performance test. It plays the first five minutes of its match without drawing them, the player's own side too,
// then flies a fixed path over it for half a minute and says how smoothly that went: on a card, in a file of the
// player's folder and, with --benchmark-quit, in the terminal.
//
//     velkorin --scene=match --benchmark=1 --seed=600 --size=384 --sides=4 --rival=hard --map=continental
//              --reveal=visible --benchmark-quit
class Benchmark : public Node {
public:
    static constexpr int64_t FROM_STEP = 3000, STEPS_A_FRAME = 8;
    static constexpr double WARM_SECONDS = 3.0, RUN_SECONDS = 30.0;
    static constexpr double AWAY_METRES = 120.0;

    // `draws`: the match's own switch for showing its steps.
    Benchmark(Match &match, bool &draws) : match(match), draws(draws) { name = "Benchmark"; }

    enum class Phase : uint8_t { PREPARE, WARM, RUN, DONE };
    Phase phase = Phase::PREPARE;
    std::vector<FrameStats::Sample> samples;
    std::string result_text;

    Value::Dict machine() const;

    // Where the camera looks after so many seconds, from 0 at home to 1 at the far end of its way, and from how far: 0
    // near, 1 as far as it can.
    struct Look {
        double away = 0.0, height = 0.0;
    };
    static Look path(double seconds);

protected:
    void entered() override;
    void leaving() override;
    void frame(double seconds) override;

private:
    void start_drawing();
    void fly();
    void finish();
    void build();
    void say(const std::string &text);
    void set_muted(bool on);

    Match &match;
    bool &draws;
    int64_t last_frame = -1;  // microseconds
    double clock = 0.0;       // seconds of this phase
    Vec3 home, away;
    bool muted = false;       // by the test
    Weak<Layer> sheet;
    Weak<Label> status;
};
