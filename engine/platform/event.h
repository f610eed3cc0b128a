#pragma once
#include <cstdint>
#include <string>

#include "engine/platform/keys.h"
#include "engine/platform/point.h"

// Something that the player or the window did. Places are pixels of the window.
struct InputEvent {
    enum class Kind : uint8_t {
        NONE,
        KEY,        // pressed, repeated or let go
        TEXT,       // typed letters, after the keyboard's own rules
        BUTTON,     // of the mouse; a turn of the wheel is a press of WHEEL_UP and the like, without a release
        MOTION,
        TOUCH,      // a finger comes or goes
        TOUCH_MOTION,
        PAN,        // two fingers on a trackpad, slowly: `motion` in notches of a wheel, right and down
        MAGNIFY,    // fingers drawn apart on a trackpad: `factor` above 1
        MOUSE_LEFT, // the window
        FOCUS_LOST,
        RESIZED,
        QUIT,
    };
    enum Button : uint8_t { NO_BUTTON, LEFT, RIGHT, MIDDLE, WHEEL_UP, WHEEL_DOWN, BACK, FORWARD, WHEEL_LEFT, WHEEL_RIGHT };

    Kind kind = Kind::NONE;
    Button button = NO_BUTTON;
    uint8_t held = 0;           // which mouse buttons are down during a motion: 1 << button
    bool pressed = false;
    bool repeated = false;      // the keyboard's own repetition of a held key
    bool double_click = false;
    bool from_touch = false;    // made up from a finger
    bool shift = false, ctrl = false, alt = false, meta = false;
    int32_t key = Key::NONE;    // by its place, named as on an American keyboard: what hotkeys go by
    int32_t letter = Key::NONE; // by what is printed on it
    int32_t finger = 0;
    float factor = 1.0f;        // notches of the wheel, or how far two fingers went apart
    Point position{}, motion{};
    std::string text{};

    bool is_key_press() const { return kind == Kind::KEY && pressed && !repeated; }
    bool is_press(Button b) const { return kind == Kind::BUTTON && pressed && button == b; }
    bool is_release(Button b) const { return kind == Kind::BUTTON && !pressed && button == b; }
    bool holds(Button b) const { return held >> b & 1; }
    bool is_wheel() const {
        return kind == Kind::BUTTON && (button == WHEEL_UP || button == WHEEL_DOWN || button == WHEEL_LEFT || button == WHEEL_RIGHT);
    }
    bool is_pointer() const { return kind == Kind::BUTTON || kind == Kind::MOTION; }
};
