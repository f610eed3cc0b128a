#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"

class Node;

// The player's settings on this device, in one document: options, changed keys, and the choices of the last match that
// was started. Read once a run, written whole with every change. Without a display it is empty and stays so.
namespace Prefs {
inline constexpr double UI_SCALES[] = {1.0, 1.25, 1.5};
inline constexpr double VOLUMES[] = {0.0, 0.25, 0.5, 0.75, 1.0};
inline constexpr double WINDOW_SIZES[] = {0.0, 1.0, 2.0, 3.0};  // as it opened, and the sizes below
inline constexpr int32_t WINDOW_PIXELS[][2] = {{0, 0}, {1280, 720}, {1600, 900}, {1920, 1080}};
inline constexpr double CAMERA_SPEEDS[] = {0.6, 1.0, 1.5};
inline constexpr const char *GRAPHICS[] = {"auto", "low", "medium", "high"};
inline constexpr double FRAME_CAPS[] = {0.0, 60.0, 120.0, 1000.0};  // 0: as the display; 1000: no limit

// One thing that a player can set: a row of the table in prefs.cpp, from which the title screen and a match make their
// lists. Its title is the text "opt_" and the key.
struct Setting {
    enum Offered : uint8_t { EVERYWHERE, ON_THE_DESKTOP, BESIDES_PHONES };

    std::string key;
    Value first;                      // until the player chooses
    std::vector<Value> values;        // to choose from
    std::vector<std::string> labels;  // the ids of their texts
    Offered offered = EVERYWHERE;

    int selected(const Value &options) const;  // the place of the current value, the first when it isn't among them
};
const std::vector<Setting> &settings();

bool active();

// Every setting's value, of its own kind and allowed, whatever the document holds.
Value options();
Value set_option(std::string_view key, const Value &value);  // the options as they read afterwards
// What settings do: `act` is called now, and whenever one of them is chosen while the node lives.
void follow(const Node &node, std::vector<std::string_view> keys, std::function<void(const Value &options)> act);

const Value &keys();          // action -> key, those that differ from the defaults
int64_t keys_revision();      // changes with them
void set_keys(Value::Dict changed);

Value choices();
void set_choices(const Value &settings);  // of the match that starts

// For tests: the document as text, in place of the stored one; written ones come back from written().
void use_document(std::string_view text);
std::string written();
}  // namespace Prefs
