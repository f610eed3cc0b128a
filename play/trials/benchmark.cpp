#include "play/trials/benchmark.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <thread>

#include "ai/economy.h"
#include "engine/core/files.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "engine/sound/mixer.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/panel.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "play/trials/benchmark_report.h"
#include "player/device.h"
#include "player/launch.h"
#include "player/prefs.h"
#include "ui/art/ui_theme.h"
#include "ui/title/loading_card.h"
#include "view/graphics_quality.h"

void Benchmark::entered() {
    RivalSeat seat;
    seat.player = match.local_player;
    seat.level = "hard";
    seat.personality = "none";
    seat.first_step = 1 + int64_t(match.rivals.seats.size());
    auto own = std::make_unique<RivalEconomy>(seat, match.content);
    own->controller.opening = Value();
    match.rivals.join(seat.player, std::move(own));

    if (Stage *stage = Stage::of(*this)) match.frame_stats.measure(*stage);
    draws = false;
    match.turbo = STEPS_A_FRAME;
    match.camera->controls_enabled = match.camera->edge_pan = false;
    if (!Mixer::is_muted()) set_muted(true);
    build();
    tree()->resized.connect(*this, [this] { build(); });
}

void Benchmark::leaving() {
    set_muted(false);
    if (Stage *stage = Stage::of(*this)) stage->renderer.enabled = true;
}

// What the player had muted himself stays so.
void Benchmark::set_muted(bool on) {
    if (on != muted) Mixer::set_muted(muted = on);
}

void Benchmark::frame(double) {
    const int64_t now = microseconds();
    clock += last_frame < 0 ? 0.0 : double(now - last_frame) * 1e-6;
    last_frame = now;
    char text[80] = "Performance test: starting";
    switch (phase) {
    case Phase::PREPARE:
        // Behind the loading card, the shaders still want to be drawn with once.
        if (Stage *stage = Stage::of(*this)) stage->renderer.enabled = !tree()->group(LoadingCard::GROUP).empty();
        std::snprintf(text, sizeof text, "Performance test: preparing the match, %d%%",
                      int(std::min<int64_t>(99, match.current->step * 100 / FROM_STEP)));
        if (match.current->step >= FROM_STEP) start_drawing();
        break;
    case Phase::WARM:
        if (clock < WARM_SECONDS) break;
        phase = Phase::RUN;
        std::puts("TOLVAR_BENCH phase=run");
        std::fflush(stdout);
        clock = 0.0;
        samples.clear();
        break;
    case Phase::RUN:
        fly();
        samples.push_back(match.frame_stats.sample());
        std::snprintf(text, sizeof text, "Performance test: measuring, %d s left", std::max(0, int(std::ceil(RUN_SECONDS - clock))));
        if (clock >= RUN_SECONDS) return finish();
        break;
    case Phase::DONE:
        match.paused = true;  // also when he has pressed the pause key
        return;
    }
    say(text);
}

void Benchmark::start_drawing() {
    match.turbo = 0;
    draws = true;
    match.presentation.completed();
    if (Stage *stage = Stage::of(*this)) stage->renderer.enabled = true;
    set_muted(false);
    home = match.camera->home_position;
    const float half = float(match.map.size_m) / 2;
    const Vec3 inwards = Vec3{half, 0, half} - home;
    away = inwards.length() > 0 ? home + inwards * (AWAY_METRES / inwards.length()) : home;
    match.camera->focus_home();
    match.camera->set_zoom(RtsCamera::DEFAULT_DISTANCE);
    phase = Phase::WARM;
    std::printf("TOLVAR_BENCH phase=warm step=%d\n", int(match.current->step));
    std::fflush(stdout);
    clock = 0.0;
}

Benchmark::Look Benchmark::path(double seconds) {
    const auto eased = [seconds](double from, double to) {
        const double x = std::clamp((seconds - from) / (to - from), 0.0, 1.0);
        return x * x * (3 - 2 * x);
    };
    return seconds < 26 ? Look{eased(8, 16), eased(16, 21)} : Look{1 - eased(26, 30), 1 - eased(26, 29)};
}

void Benchmark::fly() {
    const Look look = path(clock);
    RtsCamera &camera = *match.camera;
    camera.set_zoom(RtsCamera::DEFAULT_DISTANCE + (camera.max_distance - RtsCamera::DEFAULT_DISTANCE) * look.height);
    const Vec3 at = home + (away - home) * look.away;
    camera.focus_position({at.x, camera.target.y, at.z});
}

void Benchmark::finish() {
    phase = Phase::DONE;
    match.paused = true;
    result_text = BenchmarkReport::text(samples, machine());
    char stamp[32];
    const std::time_t now = std::time(nullptr);
    std::strftime(stamp, sizeof stamp, "%Y-%m-%d-%H%M%S", std::localtime(&now));
    write_file(user_path(std::string("benchmark-") + stamp + ".txt"), result_text);
    say("");
    if (!Launch::has_flag("--benchmark-quit")) return build();
    std::printf("TOLVAR_BENCH_RESULT\n%sTOLVAR_BENCH_END\n", result_text.c_str());
    std::fflush(stdout);
    tree()->quit = true;
}

static std::string processor_name() {
    std::ifstream about("/proc/cpuinfo");
    for (std::string line; std::getline(about, line);)
        if (line.starts_with("model name") && line.find(": ") != line.npos) return line.substr(line.find(": ") + 2);
    return "";
}

Value::Dict Benchmark::machine() const {
    const auto card = [](GLenum what) {
        const GLubyte *text = Card::is_there() ? glGetString(what) : nullptr;
        return text ? std::string(reinterpret_cast<const char *>(text)) : std::string();
    };
    const Point size = tree()->window.is_headless() ? Point{} : tree()->window.size();
    const std::string system = Page::exists() ? Device::browser_os() : Device::guess_platform();
    const std::string threads = Page::evaluate("String(navigator.hardwareConcurrency)");
    return {{"system", Device::platform_title(system == "linuxbsd" ? "linux" : system)},
            {"processor", processor_name()},
            {"cores", threads.empty() ? int64_t(std::thread::hardware_concurrency()) : int64_t(std::atoll(threads.c_str()))},
            {"graphics", card(GL_RENDERER)},
            {"vendor", card(GL_VENDOR)},
            {"renderer", Page::exists() ? "webgl2" : "gles3"},
            {"driver", card(GL_VERSION)},
            {"window", std::to_string(int(size.x)) + "x" + std::to_string(int(size.y))},
            {"quality", GraphicsQuality::resolve(Prefs::options()["graphics"].text("auto"))},
            {"engine", Device::build_info().version}};
}

void Benchmark::say(const std::string &text) {
    if (status && status->text() != text) status->set_text(text);
}

// The line that says how far it is, and in the end the card.
void Benchmark::build() {
    const std::string said = status ? status->text() : "";
    if (sheet) sheet->free();
    Layer &layer = make<Layer>(20);
    sheet = Weak<Layer>(&layer);
    Control &all = layer.make<Control>();
    all.pointer = Control::Pointer::IGNORES;
    const Point window = tree()->window.size();
    all.scale = std::max(std::clamp(window.y / 1080.0f, 0.6f, 2.0f), 0.65f * UiTheme::screen_density(tree()->window));
    const Point size = window / all.scale;
    all.place({{}, size});

    Label &line = all.make<Label>(said, 24.0f);
    line.set_font(UiTheme::body(600));
    line.set_colour(UiTheme::CREAM);
    line.set_outline({0, 0, 0, 0.8f}, 3);
    line.set_align(Align::MIDDLE, Align::MIDDLE);
    line.place({{0, 0.16f * size.y}, {size.x, 40}});
    status = Weak<Label>(&line);
    if (phase != Phase::DONE) return;

    constexpr float MARGIN = 28, TEXT = 18, BUTTON = 46, GAP = 16;
    Plate dark;
    dark.fill = UiTheme::STONE;
    dark.border = UiTheme::GOLD_DEEP;
    dark.border_width = 1.5f;
    dark.radius = 10;
    const float width = std::min(980.0f, 0.94f * size.x), inner = width - 2 * MARGIN;
    const std::shared_ptr<Font> font = UiTheme::body(450);
    const float height = font ? float(font->lines(result_text, TEXT, inner).size()) * font->line_height(TEXT) : 400;
    Panel &card = all.make<Panel>(std::make_shared<const Plate>(dark));
    const Point card_size{width, height + BUTTON + GAP + 2 * MARGIN};
    card.place({(size - card_size) * 0.5f, card_size});
    Label &report = card.make<Label>(result_text, TEXT);
    report.set_font(font);
    report.set_colour(UiTheme::CREAM);
    report.set_wrap(true);
    report.place({{MARGIN, MARGIN}, {inner, height}});

    RowBox &row = card.make<RowBox>(GAP);
    row.place({{MARGIN, MARGIN + height + GAP}, {inner, BUTTON}});
    const auto button = [&](const char *id, const char *text) -> Button & {
        Button &made = row.make<Button>(text);
        made.name = id;
        made.set_font(UiTheme::body(600), 19);
        made.minimum_size = {(inner - GAP) / 2, BUTTON};
        return made;
    };
    Button &copy = button("BenchCopy", "Copy the results");
    copy.clicked.connect([this, &copy] {
        Window::set_clipboard(result_text);
        copy.set_text("Copied");
    });
    button("BenchBack", "Back to the title").clicked.connect([this] { match.back_to_title(); });
}
