#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"

class Node;
class Window;

// The settings that a player can change, as both settings pages offer them. Prefs keeps the values.
namespace SettingsRows {
struct Row {
    std::string key;                  // of the option; its title is the text of "opt_" + key
    std::vector<Value> values;
    std::vector<std::string> labels;  // ids of texts, one a value

    int32_t selected(const Value &options) const;  // the place of the current value, 0 when it isn't among them
};
std::vector<Row> rows();

// What a changed option does to the window and the renderer, at once. `on` stands anywhere in the running program.
void apply_here(const Node &on, std::string_view key, const Value &options);
void apply_window_size(Window &window, const Value &options);
void apply_frame_cap(Window &window, double cap);
void set_fullscreen(Window &window, bool on);
}  // namespace SettingsRows
