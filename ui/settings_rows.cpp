#include "ui/settings_rows.h"

#include <algorithm>
#include <iterator>

#include "engine/platform/page.h"
#include "engine/ui/stage.h"
#include "player/prefs.h"
#include "view/graphics_quality.h"

template <class T> static std::vector<Value> listed(const T &values) {
    return std::vector<Value>(std::begin(values), std::end(values));
}

std::vector<SettingsRows::Row> SettingsRows::rows() {
    const std::vector<Value> volumes = listed(Prefs::VOLUMES), switched{false, true};
    const std::vector<std::string> loud{"volume_0", "volume_25", "volume_50", "volume_75", "volume_100"}, on_off{"off", "on"};
    std::vector<Row> rows{
        {"ui_scale", listed(Prefs::UI_SCALES), {"ui_scale_100", "ui_scale_125", "ui_scale_150"}},
        {"music", volumes, loud},
        {"effects", volumes, loud},
        {"voices", volumes, loud},
        {"fullscreen", switched, on_off},
        {"window_size", listed(Prefs::WINDOW_SIZES), {"window_0", "window_1", "window_2", "window_3"}},
        {"edge_pan", switched, on_off},
        {"camera_speed", listed(Prefs::CAMERA_SPEEDS), {"camera_60", "camera_100", "camera_150"}},
        {"graphics", listed(Prefs::GRAPHICS), {"graphics_auto", "graphics_low", "graphics_medium", "graphics_high"}},
        {"frame_cap", listed(Prefs::FRAME_CAPS), {"frame_cap_0", "frame_cap_60", "frame_cap_120", "frame_cap_unlimited"}},
        {"show_fps", {false, true, "details"}, {"off", "on", "fps_details"}},
        {"safe_colours", switched, on_off},
        {"primer_fog", {true, false}, {"fog_primer", "fog_dark"}},
    };
    if (Page::exists()) rows.erase(rows.begin() + 5);  // a page is as large as the browser's window
    return rows;
}

int SettingsRows::Row::selected(const Value &options) const {
    // The browser may have left the full screen by itself.
    const Value now = key == "fullscreen" && Page::exists() ? Value(Page::is_fullscreen()) : options[key];
    const auto at = std::find(values.begin(), values.end(), now);
    return at == values.end() ? 0 : int(at - values.begin());
}

static void apply_window_size(Window &window, const Value &options) {
    const int size = int(std::clamp(options["window_size"].number(), 0.0, 3.0));
    if (size == 0 || options["fullscreen"].boolean()) return;
    window.set_size({float(Prefs::WINDOW_PIXELS[size][0]), float(Prefs::WINDOW_PIXELS[size][1])});
}

void SettingsRows::apply_here(Stage &stage, std::string_view key, const Value &options) {
    if (key == "fullscreen") stage.window.set_fullscreen(options[key].boolean());
    if (key == "fullscreen" || key == "window_size") apply_window_size(stage.window, options);
    if (key == "graphics") GraphicsQuality::apply(stage.renderer, stage.window.size(), options[key].text());
    if (key == "frame_cap") stage.window.set_frame_limit(options[key].number());
}
