// What a late match costs the program itself, with a graphics card that costs nothing: rivals on every seat play on for so
// many minutes, then every army is filled up and meets in the middle, in front of the camera.
//   SDL_VIDEODRIVER=offscreen late_match [minutes=20] [sides=8] [units=2400] [file]    keeps the battle in that file, if given
//   SDL_VIDEODRIVER=offscreen late_match file                                          measures it again
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "engine/platform/clock.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "ui/title/loading_card.h"
#include "own_time.h"

static double megabytes() {
    std::ifstream pages("/proc/self/statm");
    double all = 0, resident = 0;
    pages >> all >> resident;
    return resident * 4096 / 1e6;
}

// Every side sends soldiers of the same kinds, in ranks around the middle. On a rock nobody could get at them, and the
// search for somebody within reach would cost what it never does in a match.
static void fill_up(World &world, Vec2 middle, int sides, int units) {
    const int each = units / sides;
    for (int32_t side = 0; side < sides; ++side) {
        int has = 0;
        for (int32_t slot = 0; slot < world.slot_count(); ++slot) has += world.alive[size_t(slot)] && world.owner[size_t(slot)] == side;
        const double angle = 2 * M_PI * side / sides;
        for (int place = has; has < each && place < 20 * each; ++place) {
            const double out = 14 + place / 16 * 1.6, across = (place % 16 - 8) * 1.6;
            const Vec2 at =
                middle + Vec2{float(std::cos(angle) * out - std::sin(angle) * across), float(std::sin(angle) * out + std::cos(angle) * across)};
            if (!world.passable(at)) continue;
            world.spawn(side, place % 3 ? "swordsman" : "longbowman", at);
            ++has;
        }
    }
}

static void print(const char *what, std::vector<float> times) {
    if (times.empty()) return;
    std::sort(times.begin(), times.end());
    double sum = 0;
    for (const float time : times) sum += time;
    const auto share = [&](double part) { return times[size_t(double(times.size() - 1) * part)]; };
    std::printf("  %-16s mean %6.2f   half below %6.2f   99 %% below %6.2f   longest %6.2f ms\n", what, sum / double(times.size()), share(0.5),
                share(0.99), times.back());
}

static void measure(Stage &stage, Match &match, double seconds) {
    std::vector<float> frames, games, thoughts, views, huds, pictures;
    match.step_times.clear();
    const int64_t began = microseconds();
    while (microseconds() - began < int64_t(seconds * 1e6)) {
        const int64_t start = microseconds();
        stage.run_frame(1.0 / 60);
        const int64_t worked = microseconds() - start;
        frames.push_back(float(worked) * 1e-3f);
        const FrameStats::Sample parts = match.frame_stats.sample();
        games.push_back(parts.game), thoughts.push_back(parts.think), views.push_back(parts.view), huds.push_back(parts.hud);
        pictures.push_back(float(stage.drawing_ms));
        waited += std::max<int64_t>(0, 16667 - worked);
    }
    print("a frame", frames);
    print("  steps", games);
    print("  rivals", thoughts);
    print("  view", views);
    print("  interface", huds);
    print("  picture", pictures);
    print("a step", {match.step_times.begin(), match.step_times.end()});
}

// Rivals on every seat play for so many minutes; then all armies meet.
static void play(Stage &stage, Match &match, int minutes, int sides, int units) {
    for (int played = 0; played < minutes;) {
        match.turbo = 600;
        stage.draws = false;
        for (int i = 0; i < 5; ++i) stage.run_frame(1.0 / 60), ++played;
        match.turbo = 0;
        int alive = 0;
        for (const uint8_t is : match.world->alive) alive += is;
        std::printf("%3d minutes: %4d units, %4.0f MB\n", played, alive, megabytes());
    }
    stage.draws = true;
    measure(stage, match, 10);
    fill_up(*match.world, Vec2{1, 1} * (match.map.size_m / 2.0), sides, units);
    std::printf("%d units, and a battle in view\n", units);
}

int main(int count, char **arguments) {
    const auto given = [&](int place, int fallback) { return count > place ? std::atoi(arguments[place]) : fallback; };
    const int minutes = given(1, 20), sides = given(2, 8), units = given(3, 2400);
    const bool continued = count == 2 && minutes == 0;
    Window window({"Velkorin", 1920, 1080});
    Card::start();
    Stage stage(window);
    auto made = std::make_unique<Match>();
    if (continued) made->parameters = Value::Dict{{"load_from", arguments[1]}};
    else
        made->parameters = Value::Dict{{"sides", int64_t(sides)}, {"size", int64_t(640)}, {"population_cap", int64_t(units / sides)},
                                       {"rival", "standard"},  {"end_age", int64_t(9)}};
    LoadingCard &card = LoadingCard::cover(stage, "loading_match");  // much is prepared behind it
    Match &match = stage.root().add(std::move(made));
    card.reveal();
    while (!stage.group(LoadingCard::GROUP).empty()) stage.run_frame(1.0 / 60);
    if (!match.world) return std::puts("no match"), 1;
    match.spread_thinking = 1;
    RivalSeat player;
    player.level = "standard";
    player.map = match.settings.map;
    match.rivals.join(player.player, make_rival(player, match.content));
    std::printf("%d sides on %d m\n", match.settings.sides, match.settings.size);
    if (!continued) play(stage, match, minutes, sides, units);
    match.camera->focus_position(on_ground(Vec2{1, 1} * (match.map.size_m / 2.0)));
    if (count > 4) match.save_game(arguments[4], false);
    for (int i = 0; i < 4; ++i) measure(stage, match, 5);
    std::vector<float> begins, slices;
    const auto timed = [](std::vector<float> &times, auto &&work) {
        const int64_t began = microseconds();
        const bool done = work();
        times.push_back(float(microseconds() - began) * 1e-3f);
        return done;
    };
    match.end_running_step();
    for (int i = 0; i < 100; ++i) {
        timed(begins, [&] { return match.world->begin_step(), true; });
        while (!timed(slices, [&] { return match.world->run_slice(Match::SLICE_WORK); })) {}
    }
    print("a step's begin", begins);
    print("a slice of it", slices);
    Card::end();
}
