#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"

class Stage;

// The settings that a player can change, as both settings pages offer them. Prefs keeps the values.
namespace SettingsRows {
struct Row {
    std::string key;                  // of the option; its title is the text of "opt_" + key
    std::vector<Value> values;
    std::vector<std::string> labels;  // ids of texts, one a value

    int selected(const Value &options) const;  // the place of the current value, the first when it isn't among them
};
std::vector<Row> rows();

// What a changed option does to the window and the picture, at once. The others act where they are read.
void apply_here(Stage &stage, std::string_view key, const Value &options);
}  // namespace SettingsRows
