#include "view/landscape/match_lighting.h"

#include <cstdio>
#include <utility>

#include "engine/ui/stage.h"
#include "player/prefs.h"

static constexpr Colour HAZE = Colour::hex("acb9c0"), NIGHT = Colour::hex("060605");

void MatchLighting::entered() {
    Environment &air = make<Environment>();
    environment = &air;
    air.haze = HAZE;
    air.haze_strength = 0.8;
    air.ambient = Colour::hex("d0d6da");
    air.ambient_energy = 0.52;
    air.film = true;
    air.exposure = 1.18, air.contrast = 1.1, air.saturation = 1.12;
    Sun &sun = make<Sun>();
    const Vec3 back = -SUN_DIRECTION, right = Vec3{0, 1, 0}.cross(back).normalised();
    sun.transform = {right, back.cross(right), back, {}};
    sun.colour = Colour::hex("ffe6c2");
    sun.energy = 1.25;
    Stage *stage = Stage::of(*this);
    if (!stage) return;
    show_beyond(stage->renderer);
}

// What the land fades into where the map ends: light haze, but the dark when unknown land lies in the dark.
void MatchLighting::show_beyond(Renderer &renderer) {
    const auto is_set = [&](const char *name) {
        const Inputs::Input *input = renderer.shared.find(name);
        return input && !input->numbers.empty() && input->numbers[0] != 0;
    };
    environment->background = is_set("dark_unknown") && is_set("hides_land") ? NIGHT : HAZE;
    renderer.shared.set("beyond", environment->background);
}

void MatchLighting::frame(double seconds) {
    Stage *stage = Stage::of(*this);
    if (!stage) return;
    show_beyond(stage->renderer);
    const bool on = stage->renderer.quality.occlusion && GraphicsQuality::is_watched(Prefs::options()["graphics"].text());
    if (std::exchange(was_on, on) != on) {
        if (guard.is_measuring()) stage->measures = measured_before;
        guard = {};
    }
    if (!on) return;
    const bool measuring = guard.is_measuring();
    const bool too_slow = guard.is_too_slow(seconds, stage->card_timer.milliseconds());
    if (guard.is_measuring() != measuring) {
        if (!measuring) measured_before = stage->measures;
        stage->measures = !measuring || measured_before;
    }
    if (!too_slow) return;
    GraphicsQuality::drop_occlusion(stage->renderer);
    std::printf("TOLVAR_SSAO_GUARD off: %.1f ms a frame on the graphics card\n", guard.mean());
    std::fflush(stdout);
}
