#pragma once
#include <cstdint>
#include <string>

// The game's own numbers for keys. The player's settings store them, so a number never changes its meaning: add new
// ones at the end. Letters, digits and signs are their ASCII codes (capital letters).
namespace Key {
enum : int32_t {
    NONE = 0,
    BACKSPACE = 8, TAB = 9, ENTER = 13, ESCAPE = 27, SPACE = 32, DELETE = 127,
    APOSTROPHE = '\'', COMMA = ',', MINUS = '-', PERIOD = '.', SLASH = '/', SEMICOLON = ';', EQUAL = '=',
    BRACKET_LEFT = '[', BACKSLASH = '\\', BRACKET_RIGHT = ']', BACKQUOTE = '`',
    LEFT = 256, RIGHT, UP, DOWN, HOME, END, PAGE_UP, PAGE_DOWN, INSERT,
    SHIFT = 272, CTRL, ALT, META, CAPS_LOCK, PAUSE, PRINT, SCROLL_LOCK, NUM_LOCK, MENU,
    F1 = 288,  // to F24
    KEYPAD_0 = 320,  // to 9
    KEYPAD_ENTER = 330, KEYPAD_PLUS, KEYPAD_MINUS, KEYPAD_TIMES, KEYPAD_DIVIDE, KEYPAD_PERIOD,
    EXTRA = 352,  // the key between Shift and Z that some keyboards have
};
constexpr int32_t F(int number) { return F1 + number - 1; }
constexpr int32_t CTRL_FLAG = 1 << 20;  // joins a key to "Ctrl and this key"; outside all numbers above

// The name in English: "F10", "Page Up", "A". Empty for a number that is no key.
std::string name(int32_t key);
// What the player's own keyboard prints on the key at this place; empty when the platform can't tell.
std::string label(int32_t key);

// From the platform's numbers.
int32_t from_place(int32_t scancode);
int32_t from_letter(int32_t keycode);
}  // namespace Key
