#pragma once
#include "engine/platform/page.h"
#include "player/prefs.h"

// The settings as both settings pages offer them.
namespace SettingsRows {
using Row = Prefs::Setting;

inline std::vector<Row> rows(bool in_page = Page::exists()) {
    std::vector<Row> offered = Prefs::settings();
    if (in_page) std::erase_if(offered, [](const Row &row) { return row.offered == Row::ON_THE_DESKTOP; });
    return offered;
}
}  // namespace SettingsRows
