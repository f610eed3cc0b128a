#include "play/trials/benchmark_report.h"

#include <algorithm>
#include <cstdio>

namespace {
using Sample = FrameStats::Sample;

template <class... T> std::string line(const char *format, T... values) {
    char text[600];
    std::snprintf(text, sizeof text, format, values...);
    return std::string(text) + '\n';
}

// Of sorted times: the one below which so large a share of them lies.
double at_share(const std::vector<float> &sorted, double share) {
    if (sorted.empty()) return 0.0;
    return double(sorted[std::min(sorted.size() - 1, size_t(double(sorted.size()) * share))]);
}

// Where the time of some frames went, in milliseconds.
struct Work {
    int64_t frames = 0;
    double frame = 0, game = 0, think = 0, view = 0, hud = 0, drawing = 0;

    void add(const Sample &s) {
        ++frames;
        frame += double(s.frame);
        game += double(s.game);
        think += double(s.think);
        view += double(s.view);
        hud += double(s.hud);
        drawing += double(s.render_cpu);
    }
    std::string shares() const {
        const double n = double(std::max<int64_t>(frames, 1));
        const double rest = std::max(0.0, frame / n - (game + think + view + hud + drawing) / n);
        return line("game %.2f, rivals %.2f, view %.2f, interface %.2f, drawing %.2f, rest %.2f", game / n, think / n, view / n, hud / n,
                    drawing / n, rest);
    }
};
}  // namespace

std::string BenchmarkReport::text(const std::vector<Sample> &frames, const Value::Dict &machine) {
    const auto about = [&](const char *key) {
        const Value *known = machine.find(key);
        return known && !known->text().empty() ? known->text().c_str() : "?";
    };
    const Value *cores = machine.find("cores");

    Work all, slow;
    std::vector<float> times, card;
    int64_t compiled = 0, compiled_ahead = 0, slow_by_compiling = 0, most_draws = 0, most_triangles = 0;
    double draws = 0, triangles = 0;
    for (size_t i = 0; i < frames.size(); ++i) {
        const Sample &now = frames[i], &before = frames[i ? i - 1 : 0];
        const int64_t waited_for = std::max<int64_t>(0, now.compiled_draw - before.compiled_draw);
        compiled += waited_for;
        compiled_ahead += std::max<int64_t>(0, now.compiled_ahead - before.compiled_ahead);
        all.add(now);
        if (double(now.frame) > SLOW_MS) slow.add(now), slow_by_compiling += waited_for > 0;
        times.push_back(now.frame);
        if (now.gpu > 0) card.push_back(now.gpu);
        draws += double(now.draws);
        triangles += double(now.triangles);
        most_draws = std::max(most_draws, now.draws);
        most_triangles = std::max(most_triangles, now.triangles);
    }
    std::sort(times.begin(), times.end());
    std::sort(card.begin(), card.end());
    const double count = double(std::max<size_t>(frames.size(), 1));

    std::string text = "Velkorin performance test\n";
    text += line("machine: %s, %s (%d threads), %s (%s)", about("system"), about("processor"), cores ? int(cores->integer()) : 0,
                 about("graphics"), about("vendor"));
    text += line("renderer: %s / %s, window %s, graphics %s, Kordane %s", about("renderer"), about("driver"), about("window"),
                 about("quality"), about("engine"));
    text += line("frames: %d in %.1f s = %.1f fps", int(frames.size()), all.frame / 1000, 1000 * double(frames.size()) / std::max(all.frame, 1.0));
    text += line("frame ms: median %.1f, 95%% %.1f, 99%% %.1f, worst %.1f; over 33 ms: %d", at_share(times, 0.5), at_share(times, 0.95),
                 at_share(times, 0.99), at_share(times, 1.0), int(slow.frames));
    text += "work ms a frame: " + all.shares();
    if (slow.frames) {
        char lead[80];
        std::snprintf(lead, sizeof lead, "slow frames: %d, %.1f ms each: ", int(slow.frames), slow.frame / double(slow.frames));
        text += lead + slow.shares();
    } else {
        text += "slow frames: none\n";
    }
    if (!frames.empty() && std::string_view(about("renderer")) != "compatibility")
        text += line("pipelines compiled while measuring: %d at draw time, %d ahead of drawing; slow frames that compiled at draw time: %d of %d",
                     int(compiled), int(compiled_ahead), int(slow_by_compiling), int(slow.frames));
    else
        text += "pipelines compiled: not counted by this renderer\n";
    if (!card.empty())
        text += line("graphics card ms: mean %.2f, 95%% %.2f, worst %.2f", FrameStats::mean(card), at_share(card, 0.95), at_share(card, 1.0));
    else
        text += "graphics card ms: not measured by this renderer\n";
    text += line("drawn: %.0f draws (most %.0f), %.2f M triangles (most %.2f M)", draws / count, double(most_draws), triangles / count / 1e6,
                 double(most_triangles) / 1e6);
    return text;
}
