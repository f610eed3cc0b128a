// The game. Without a display: SDL_VIDEODRIVER=offscreen draws all the same, --headless draws nothing.
//   velkorin --scene=match --seed=7
//   velkorin --picture=frame.png --frames=30 --width=1600 --height=900    ends after a picture of that frame
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>

#include "boot/boot.h"
#include "data/content_check.h"
#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/gfx/card_queue.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "engine/sound/mixer.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "player/launch.h"
#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#include <emscripten/html5.h>
#endif

// In a page main() ends before the first frame: what the game needs must not live on its stack.
static std::unique_ptr<Window> window;
static std::unique_ptr<Stage> stage;
static double last_frame = 0.0;

static void run_frame() {
    const double now = seconds_now();
    stage->run_frame(now - last_frame);
    last_frame = now;
}

#ifdef __EMSCRIPTEN__
// A page that is hidden may never be seen again, and no frame comes any more to save the match in. When it is left or
// loaded anew, the other call comes first: after this one the next page might already be reading.
static bool keep_match() {
    Match *match = stage->root().find<Match>();
    return !match || match->page_hidden();
}
static EM_BOOL visibility_changed(int, const EmscriptenVisibilityChangeEvent *event, void *) {
    if (event->hidden) keep_match();
    Mixer::set_halted(event->hidden);
    if (!event->hidden) last_frame = seconds_now();  // nobody wants a frame of minutes: the camera would leap across the map
    return EM_FALSE;
}
static void run_without_picture() {
    const bool draws = std::exchange(stage->draws, false);
    run_frame();
    stage->draws |= draws;
}
// A page that opens with a match keeps its own loading card until there is a picture of it. Any other before that one would
// have to wait for all that the card prepares for the match.
static bool has_begun = false;
static bool waits_for_match() {
    const Match *match = stage->root().find<Match>();
    return !has_begun && match && !match->view;
}
static void run_page_frame() {
    static CardQueue queue;
    if (waits_for_match()) {
        run_without_picture();
        if (waits_for_match()) return;
    } else if (queue.is_busy()) {
        return run_without_picture();
    }
    run_frame();
    if (!stage->draws) return;
    queue.picture_given();
    if (!std::exchange(has_begun, true)) EM_ASM({ Module.begun(); });
}
// A page gets no frame while its card is busy with a picture. On a slow machine the match keeps its pace all the same.
static void go_on_unseen(void *) {
    EmscriptenVisibilityChangeEvent page;
    emscripten_get_visibility_status(&page);
    const Match *match = stage->root().find<Match>();
    if (page.hidden || !match || seconds_now() - last_frame < 0.05) return;
    if (waits_for_match()) run_page_frame();
    else if (match->view) run_without_picture();
}
static const char *before_unload(int, const void *, void *) {
    return keep_match() ? nullptr : "Not saved";  // the browser asks in its own words
}
#endif

static bool has_screen() {
#ifdef __linux__
    const auto set = [](const char *name) { return std::getenv(name) && *std::getenv(name); };
    return set("DISPLAY") || set("WAYLAND_DISPLAY") || set("SDL_VIDEODRIVER");
#else
    return true;
#endif
}

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    const Value::Dict parameters = Launch::requested_parameters();
    if (Launch::has_flag("--help")) {
        std::fputs(Launch::help().c_str(), stdout);
        return 0;
    }
    const std::string wrong = Launch::fault(Launch::arguments(), parameters);
    if (!wrong.empty() && !Page::exists()) stop(wrong);
    if (!wrong.empty()) warn(wrong);  // an address may carry marks of the page that led here
#ifndef NDEBUG
    // A misspelt key stops nothing: something just never happens in the match.
    for (const std::string &error : check_content(shipped_documents()).errors) warn(error);
#endif
    Window::Options options;
    options.width = Launch::number(parameters, "width", options.width);
    options.height = Launch::number(parameters, "height", options.height);
    options.headless = Launch::has_flag("--headless");
    if (!options.headless && !has_screen())
        stop("There is no display. --headless plays without one, and SDL_VIDEODRIVER=offscreen draws without one");
    window = std::make_unique<Window>(options);
    stage = std::make_unique<Stage>(*window);
    stage->root().make<Boot>();
    last_frame = seconds_now();

#ifdef __EMSCRIPTEN__
    emscripten_set_visibilitychange_callback(nullptr, false, visibility_changed);
    emscripten_set_beforeunload_callback(nullptr, before_unload);
    emscripten_set_interval(go_on_unseen, 25, nullptr);
    emscripten_set_main_loop(run_page_frame, 0, false);
#else
    const Value *picture = parameters.find("picture");
    for (int left = picture ? Launch::number(parameters, "frames", 1) : -1; !stage->quit && left != 0; --left) run_frame();
    if (picture && !write_file(picture->text(), stage->picture().png())) stop("Can't write " + picture->text());
    stage.reset();
    Card::end();
    window.reset();
#endif
}
