#include "play/frame_stats.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/ui/stage.h"

static void keep(std::vector<float> &series, double milliseconds) {
    if (series.capacity() < FrameStats::KEEP + 1) series.reserve(FrameStats::KEEP + 1);
    series.push_back(float(milliseconds));
    if (series.size() > FrameStats::KEEP) series.erase(series.begin());
}

void FrameStats::frame(double seconds, int64_t game_usec, int64_t think_usec, int64_t view_usec, int64_t hud_usec) {
    keep(frame_ms, seconds * 1000.0);
    keep(game_ms, double(game_usec) / 1000.0);
    keep(think_ms, double(think_usec) / 1000.0);
    keep(view_ms, double(view_usec) / 1000.0);
    keep(hud_ms, double(hud_usec) / 1000.0);
}

void FrameStats::measure(Stage &view) {
    measured = &view;
    view.measures = true;
}

FrameStats::Sample FrameStats::sample() const {
    Sample s;
    if (!frame_ms.empty()) s = {frame_ms.back(), game_ms.back(), think_ms.back(), view_ms.back(), hud_ms.back()};
    if (measured) {
        s.gpu = float(measured->card_timer.milliseconds());
        s.render_cpu = float(measured->drawing_ms);
    }
    s.draws = Card::calls;
    s.triangles = Card::triangles;
    s.objects = Card::objects;
    s.compiled_draw = Card::compiled_drawing;
    s.compiled_ahead = Card::compiled_ahead;
    return s;
}

double FrameStats::mean(const std::vector<float> &values) {
    double sum = 0.0;
    for (const float value : values) sum += double(value);
    return values.empty() ? 0.0 : sum / double(values.size());
}

std::string FrameStats::details_text() const {
    if (frame_ms.empty()) return "—";
    const double frame = mean(frame_ms), game = mean(game_ms), think = mean(think_ms), view = mean(view_ms), hud = mean(hud_ms);
    const Sample last = sample();
    char card[32] = "—", text[400];
    if (last.gpu > 0.0f) std::snprintf(card, sizeof card, "%.1f ms", double(last.gpu));
    std::snprintf(text, sizeof text,
                  "%d fps · %.1f ms · worst %.1f ms\n"
                  "game %.1f · rivals %.1f · view %.1f · interface %.1f · other %.1f ms\n"
                  "graphics card %s · %d draws · %.2f M triangles",
                  int(std::round(1000.0 / std::max(frame, 0.001))), frame, double(*std::max_element(frame_ms.begin(), frame_ms.end())),
                  game, think, view, hud, std::max(0.0, frame - game - think - view - hud), card, int(last.draws), double(last.triangles) / 1e6);
    return text;
}
