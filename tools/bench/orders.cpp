// How long the slices of a step take in which thousands of units are sent off at once, on the largest map: in a match
// that runs, and in one just loaded.
//
//     orders [UNITS [GROUP]]     as groups of 50, of 400 and all together, or as groups of this size only
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <numeric>

#include "engine/core/check.h"
#include "mapgen/generator.h"
#include "measure.h"
#include "sim/world.h"

namespace {

constexpr int64_t SLICE = 4000;  // the game's own allowance

// Finer than the processor's time, which itself takes longer to ask for than most slices.
double clock_time() {
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// The next step of the match, several times over. Every run cuts it alike, so the best time of each slice leaves out
// what else the machine was doing.
void time_step(const char *what, const World &match) {
    std::vector<double> best;
    std::vector<int32_t> phases;
    int64_t allocated = 0;
    for (int run = 0; run < 9; ++run) {
        World w = match;
        w.group_fields.setup(w);  // a copy shares its spare memory with the match, which would cost it time here
        size_t slice = 0;
        const auto timed = [&](int32_t phase, const std::function<bool()> &work) {
            const double since = clock_time();
            const bool done = work();
            const double took = clock_time() - since;
            if (run == 0) best.push_back(took), phases.push_back(phase);
            best[slice] = std::min(best[slice], took);
            ++slice;
            return done;
        };
        const int64_t before = allocations;
        timed(-2, [&] { w.begin_step(); return false; });
        while (!timed(w.phase, [&] { return w.run_slice(SLICE); })) {}
        allocated = allocations - before;
    }
    const size_t worst = size_t(std::max_element(best.begin(), best.end()) - best.begin());
    std::printf("  %-16s worst slice %6.0f us (phase %2d)   step %6.0f us   %lld allocations\n", what, best[worst], phases[worst],
                std::accumulate(best.begin(), best.end(), 0.0), static_cast<long long>(allocated));
}

}  // namespace

int main(int count, char **words) {
    const int32_t units = count > 1 ? std::atoi(words[1]) : 3200;
    const std::vector<int32_t> sizes = count > 2 ? std::vector<int32_t>{std::atoi(words[2])} : std::vector<int32_t>{50, 400, units};
    const std::optional<MapData> ground = Generator::generate({.seed = 2026, .size = 768});
    if (!ground) stop("No such map");
    WorldSettings settings;
    settings.players.resize(8);
    settings.bare = true;

    for (const int32_t group : sizes) {
        World w = World::create(*ground, settings);
        std::vector<int32_t> open;
        Regions regions;
        regions.label(w.topology.mask_of(w, LAND), w.width, 0);
        const int32_t home = w.movement.nearest_open(w, ground->starts[0], 0);
        for (int32_t c = 0; c < w.cell_count(); ++c)
            if (regions.joined(home, c)) open.push_back(c);
        // Each group stands in a crowd, and all of them are sent so far on, as a share of the whole land.
        const int32_t groups = (units + group - 1) / group;
        const auto middle_of = [&](int32_t g, double on) {
            return open[size_t((double(g) / groups + on) * double(open.size())) % open.size()];
        };
        for (int32_t g = 0; g < groups; ++g) {
            PathField around(w, middle_of(g, 0.0), g % 8);
            while (around.queue.size() < size_t(group)) around.advance(64);
            for (int32_t i = 0; i < group; ++i) w.spawn(g % 8, "axeman", w.centre(around.queue[size_t(i)]));
        }
        const auto send = [&](World &match, double on) {
            for (int32_t g = 0; g < groups; ++g) {
                std::vector<int32_t> slots;
                for (int32_t i = 0; i < group; ++i) slots.push_back(g * group + i);
                if (!match.command(g % 8, slots, Action::MOVE, w.centre(middle_of(g, on)))) stop("An order was refused");
            }
        };
        for (int i = 0; i < 3; ++i) w.step();
        const std::string saved = w.save();
        std::printf("%d groups of %d\n", groups, group);
        for (const double on : {0.5, 0.3}) {
            send(w, on);
            time_step("orders", w);
            w.step();
            time_step("the next step", w);
            for (int i = 0; i < 10; ++i) w.step();
        }
        World loaded = World::create(*ground, settings);
        if (const std::string fault = loaded.restore(saved); !fault.empty()) stop("Not loaded: " + fault);
        send(loaded, 0.5);
        time_step("just loaded", loaded);
    }
}
