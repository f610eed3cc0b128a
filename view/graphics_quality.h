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
};
// A choice that is no level lets the device decide.
const Preset &preset(std::string_view choice);
std::string_view resolve(std::string_view choice);
// Large windows are drawn smaller and enlarged, when the player left it to us.
double auto_scale(Point window);

void apply(Renderer &renderer, Point window, std::string_view choice);
}  // namespace GraphicsQuality
