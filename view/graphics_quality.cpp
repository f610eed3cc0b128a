/*
 * Turns the player's choice, or its absence, into settings that are written straight into the
 * renderer. apply() finds the preset through resolve(), then bends it to the window, to a page and
 * to a processor that draws. Two flags last between calls: the one for dropped occlusion stays set
 * once it is, while the other is worked out anew by each apply().
 */
#include "view/graphics_quality.h"

#include <algorithm>
#include <cmath>

#include "engine/gfx/processor_draws.h"
#include "engine/platform/page.h"
#include "player/device.h"

static constexpr GraphicsQuality::Preset PRESETS[] = {
    {"low", 0, 0.75, 2048, false, 0},
    {"medium", 2, 1.0, 4096, true, 1},
    {"high", 4, 1.0, 4096, true, 2},
};
static bool occlusion_dropped = false;  // for the rest of this run
static bool frugal = false;
static constexpr double AUTO_PIXELS = 2560.0 * 1440.0, PROCESSOR_PIXELS = 960.0 * 540.0;

std::string_view GraphicsQuality::resolve(std::string_view choice) {
    for (const Preset &preset : PRESETS)
        if (choice == preset.level) return choice;
    // Phones, tablets and small touch screens.
    static const bool small = Page::evaluate("matchMedia('(pointer: coarse)').matches && Math.min(screen.width, screen.height) < 820") == "true";
    return Device::is_phone() || small ? "low" : "medium";
}

const GraphicsQuality::Preset &GraphicsQuality::preset(std::string_view choice) {
    // resolve() gives the name of a level in every case, so the search below finds one and its
    // result can be followed without a check.
    const std::string_view level = resolve(choice);
    return *std::find_if(std::begin(PRESETS), std::end(PRESETS), [&](const Preset &preset) { return level == preset.level; });
}

double GraphicsQuality::auto_scale(Point window) {
    // 3840 x 2160 has 2.25 times the pixels aimed at, so each side shrinks to 1 / 1.5, about 0.67.
    // An empty window counts as one pixel instead of dividing by zero.
    return std::clamp(std::sqrt(AUTO_PIXELS / std::max(1.0, double(window.x) * double(window.y))), 0.5, 1.0);
}

void GraphicsQuality::apply(Renderer &renderer, Point window, std::string_view choice) {
    const Preset &wanted = preset(choice);
    const bool is_ours = choice != wanted.level, in_page = Page::exists();
    frugal = is_ours && processor_draws();
    // In a page the level alone decides how fine the picture is, and a browser's card is spared what costs more than it gives.
    renderer.quality.samples = wanted.samples;
    renderer.quality.scale = is_ours && !in_page ? std::min(wanted.scale, auto_scale(window)) : wanted.scale;
    renderer.quality.shadow_texels = wanted.shadow_texels;
    // Only medium remembers that occlusion was too slow; high asks for it again.
    renderer.quality.occlusion = wanted.occlusion && !in_page && !(is_watched(choice) && occlusion_dropped);
    renderer.shared.set("soft_shadows", std::max(wanted.soft_shadows, in_page ? 1 : 0));
    renderer.shared.set("sharpness", in_page || frugal ? 0.0 : 0.6);
    if (!frugal) return;
    renderer.quality.samples = 0;
    renderer.quality.scale = std::clamp(std::sqrt(PROCESSOR_PIXELS / std::max(1.0, double(window.x) * double(window.y))), 0.4, 0.75);
    renderer.quality.shadow_texels = 1024;
}

bool GraphicsQuality::is_frugal() { return frugal; }
bool GraphicsQuality::is_watched(std::string_view choice) { return resolve(choice) == "medium"; }

void GraphicsQuality::drop_occlusion(Renderer &renderer) {
    occlusion_dropped = true;
    renderer.quality.occlusion = false;
}

bool OcclusionGuard::is_too_slow(double seconds, double card_ms) {
    if (waited < WAIT_SECONDS) {
        waited += seconds;
        return false;
    }
    // The verdict comes with the 120th sample alone. From then on sum and count stand still, so
    // mean() keeps the value that was judged.
    if (frames == FRAMES) return false;
    sum += card_ms;
    return ++frames == FRAMES && mean() > MOST_MS;
}
