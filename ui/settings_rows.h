#pragma once
#include "engine/platform/page.h"
#include "player/prefs.h"

class Stage;

// The settings as both settings pages offer them, and what some do at once.
namespace SettingsRows {
using Row = Prefs::Setting;
std::vector<Row> rows(bool in_page = Page::exists());

// What a changed option does to the window and the picture, at once. The others act where they are read.
void apply_here(Stage &stage, std::string_view key, const Value &options);
}  // namespace SettingsRows
