// Looks for stutters while a town goes into its next ages, whose models and pictures are read from the disk as they are
// needed: the processor's time of the game's own thread, with a graphics card that costs nothing. A rival plays for the player.
//   SDL_VIDEODRIVER=offscreen new_age [ages=2]
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "engine/platform/clock.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "own_time.h"

// Plays a match of two sides quickly up to each advance into a new age, then runs it at normal
// speed and times frame after frame, printing those that take longer than 12 ms. Each round waits
// for the advance to begin, watches until the age has come and for 600 frames more, and ends with
// a summary. Measured times are added to the shared clock's waiting time, so the game sees frames
// of normal length though nobody waits.
int main(int count, char **arguments) {
    const int ages = count > 1 ? std::atoi(arguments[1]) : 2;
    constexpr double LONG_MS = 12;
    Window window({"Velkorin", 1280, 720});
    Card::start();
    Stage stage(window);
    auto made = std::make_unique<Match>();
    made->parameters = Value::Dict{{"sides", int64_t(2)}, {"seed", int64_t(600)}, {"rival", "easy"}, {"start_age", int64_t(1)}};
    Match &match = stage.root().add(std::move(made));
    stage.run_frame(1.0 / 60);
    if (!match.world) return std::puts("no match"), 1;
    RivalSeat player;
    player.level = "hard";
    player.map = match.settings.map;
    match.rivals.join(player.player, make_rival(player, match.content));
    // Below zero while no advance is under way, which is what the fast loop waits on.
    const auto progress = [&] { return match.current->match.advance_progress[size_t(player.player)]; };
    const auto age = [&] { return match.current->match.age[size_t(player.player)]; };

    // The last age is fixed at the start: from age 1 with two ages to go, the rounds are for 2 and
    // 3.
    for (int next = age() + 1, last = age() + ages; next <= last; ++next) {
        match.turbo = 5;
        stage.draws = false;
        while (progress() < 0 && !match.paused) stage.run_frame(1.0 / 60);
        if (match.paused) return std::puts("the match is over"), 1;
        match.turbo = 0;
        stage.draws = true;
        std::printf("to age %d from %.0f s on\n", next, double(match.current->step) / 10);
        std::vector<double> times;
        // Counts a frame only once the new age is there, so however long the advance takes, ten
        // seconds at 60 frames each follow it.
        for (int after = 0; after < 600 && !match.paused; after += age() >= next) {
            const int64_t began = microseconds();
            stage.run_frame(1.0 / 60);
            const double ms = double(microseconds() - began) * 1e-3;
            times.push_back(ms);
            const FrameStats::Sample parts = match.frame_stats.sample();
            if (ms > LONG_MS)
                std::printf("  %6.1f s, age %d: %3.0f ms, of them steps %2.0f, rivals %2.0f, view %2.0f, interface %2.0f, picture %2.0f\n",
                            double(match.current->step) / 10, age(), ms, parts.game, parts.think, parts.view, parts.hud, stage.drawing_ms);
            // Fills the frame up to a sixtieth of a second: after 4 ms of work the clock is set
            // 12667 microseconds forward, after 20 ms not at all.
            waited += std::max<int64_t>(0, 16667 - int64_t(ms * 1000));
        }
        // Never empty here: the match wasn't paused when the loop began, so at least one frame was
        // timed.
        std::sort(times.begin(), times.end());
        std::printf("  %zu frames, half below %.1f ms, 99 %% below %.1f ms\n", times.size(), times[times.size() / 2], times[times.size() * 99 / 100]);
    }
    Card::end();
}
