#pragma once
#include <string>
#include <string_view>

#include "engine/gfx/renderer.h"
#include "engine/platform/point.h"

// What the graphics choices "auto", "low", "medium" and "high" mean for the picture.
namespace GraphicsQuality {
struct Preset {
    const char *level;
    int samples;
    double scale;
    int shadow_texels;
    bool occlusion;
    int soft_shadows;  // 0 hard, 1 soft, 2 softer
};
// A choice that is no level lets the device decide.
const Preset &preset(std::string_view choice);
std::string_view resolve(std::string_view choice);
// Large windows are drawn smaller and enlarged, when the player left it to us.
double auto_scale(Point window);

void apply(Renderer &renderer, Point window, std::string_view choice);
// The player left it to us, and there is no card: what costs much and shows little is left out.
bool is_frugal();

// At the medium level, what darkens corners has to prove that the card can afford it; once it was too slow it stays off
// there, for as long as the program runs.
bool is_watched(std::string_view choice);
void drop_occlusion(Renderer &renderer);
}  // namespace GraphicsQuality

// Waits until a match runs smoothly, then looks at the card's time for 120 pictures.
class OcclusionGuard {
public:
    static constexpr double WAIT_SECONDS = 6.0, MOST_MS = 15.0;
    static constexpr int FRAMES = 120;

    bool is_measuring() const { return waited >= WAIT_SECONDS && frames < FRAMES; }
    bool is_too_slow(double seconds, double card_ms);  // once a frame; true once at most
    double mean() const { return frames ? sum / frames : 0.0; }

private:
    double waited = 0.0, sum = 0.0;
    int frames = 0;
};
