#include "ui/settings_rows.h"

#include <algorithm>

#include "engine/ui/stage.h"
#include "view/graphics_quality.h"

std::vector<SettingsRows::Row> SettingsRows::rows(bool in_page) {
    std::vector<Row> offered = Prefs::settings();
    if (in_page) std::erase_if(offered, [](const Row &row) { return row.offered == Row::ON_THE_DESKTOP; });
    return offered;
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
