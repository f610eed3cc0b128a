#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "engine/platform/event.h"

// Which key does what. The player can give each action another key; a few keys have a fixed meaning.
namespace Keys {
inline constexpr int32_t GRID_SLOTS = 10;

using Bindings = OrderedMap<std::string, int32_t>;  // action -> key, in the order of the table

const Bindings &defaults();
const Bindings &bindings();                 // in force
int32_t code(std::string_view action);      // Key::NONE for a name that is no action
int32_t grid(int32_t slot);                 // of the command grid, 0 to 9

std::string_view group_of(std::string_view action);
std::vector<std::string> actions_in(std::string_view group);
bool clash(std::string_view a, std::string_view b);  // may not share a key
bool fixed(int32_t key);
bool valid(const Bindings &map);

int32_t of(const InputEvent &event);              // by place, else by letter
int32_t chord(const InputEvent &event);           // with the Ctrl flag while Ctrl or Meta is held
bool held_modifier(const InputEvent &event);      // Ctrl, Meta or Alt
std::string find_action(const InputEvent &event); // the building finder that the event calls, or ""
std::string_view found_building(std::string_view find_action);  // "find_dock" -> "dock"

struct Assigned {
    bool ok = false;
    std::string reason;              // an interface text
    std::vector<std::string> moved;  // actions that got the old key in exchange
};
Assigned assign(std::string_view action, int32_t key);
void reset();
bool is_default();

std::string label(int32_t key);
// The values for the help text of changed keys, in its order. The text of unchanged keys needs none.
std::vector<std::string> help_labels();
}  // namespace Keys
