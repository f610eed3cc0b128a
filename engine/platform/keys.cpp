/*
 * Translates SDL's key codes into the game's numbers, and those into texts. Scancodes go through
 * from_place, by arithmetic where both sides run in step and by the ROWS table elsewhere; keycodes
 * go through from_letter, which hands keys without a character on to from_place. The way back, for
 * label, searches with from_place itself, so the two directions can't disagree. Only label depends
 * on SDL's state and the keyboard's layout.
 */
#include "engine/platform/keys.h"

#include <SDL.h>

namespace Key {

// Several places may share one key, as both Shifts do; name takes the first row with the key, so
// such rows must carry the same name.
struct Row {
    int32_t key;
    SDL_Scancode place;
    const char *name;
};

// Letters, top-row digits, function keys and keypad digits follow each other on both sides and need no rows.
static const Row ROWS[] = {
    {BACKSPACE, SDL_SCANCODE_BACKSPACE, "Backspace"},
    {TAB, SDL_SCANCODE_TAB, "Tab"},
    {ENTER, SDL_SCANCODE_RETURN, "Enter"},
    {ESCAPE, SDL_SCANCODE_ESCAPE, "Escape"},
    {SPACE, SDL_SCANCODE_SPACE, "Space"},
    {DELETE, SDL_SCANCODE_DELETE, "Delete"},
    {APOSTROPHE, SDL_SCANCODE_APOSTROPHE, "'"},
    {COMMA, SDL_SCANCODE_COMMA, ","},
    {MINUS, SDL_SCANCODE_MINUS, "-"},
    {PERIOD, SDL_SCANCODE_PERIOD, "."},
    {SLASH, SDL_SCANCODE_SLASH, "/"},
    {SEMICOLON, SDL_SCANCODE_SEMICOLON, ";"},
    {EQUAL, SDL_SCANCODE_EQUALS, "="},
    {BRACKET_LEFT, SDL_SCANCODE_LEFTBRACKET, "["},
    {BACKSLASH, SDL_SCANCODE_BACKSLASH, "\\"},
    {BRACKET_RIGHT, SDL_SCANCODE_RIGHTBRACKET, "]"},
    {BACKQUOTE, SDL_SCANCODE_GRAVE, "`"},
    {LEFT, SDL_SCANCODE_LEFT, "Left"},
    {RIGHT, SDL_SCANCODE_RIGHT, "Right"},
    {UP, SDL_SCANCODE_UP, "Up"},
    {DOWN, SDL_SCANCODE_DOWN, "Down"},
    {HOME, SDL_SCANCODE_HOME, "Home"},
    {END, SDL_SCANCODE_END, "End"},
    {PAGE_UP, SDL_SCANCODE_PAGEUP, "Page Up"},
    {PAGE_DOWN, SDL_SCANCODE_PAGEDOWN, "Page Down"},
    {INSERT, SDL_SCANCODE_INSERT, "Insert"},
    {SHIFT, SDL_SCANCODE_LSHIFT, "Shift"},
    {SHIFT, SDL_SCANCODE_RSHIFT, "Shift"},
    {CTRL, SDL_SCANCODE_LCTRL, "Ctrl"},
    {CTRL, SDL_SCANCODE_RCTRL, "Ctrl"},
    {ALT, SDL_SCANCODE_LALT, "Alt"},
    {ALT, SDL_SCANCODE_RALT, "Alt"},
    {META, SDL_SCANCODE_LGUI, "Meta"},
    {META, SDL_SCANCODE_RGUI, "Meta"},
    {CAPS_LOCK, SDL_SCANCODE_CAPSLOCK, "Caps Lock"},
    {PAUSE, SDL_SCANCODE_PAUSE, "Pause"},
    {PRINT, SDL_SCANCODE_PRINTSCREEN, "Print Screen"},
    {SCROLL_LOCK, SDL_SCANCODE_SCROLLLOCK, "Scroll Lock"},
    {NUM_LOCK, SDL_SCANCODE_NUMLOCKCLEAR, "Num Lock"},
    {MENU, SDL_SCANCODE_APPLICATION, "Menu"},
    {KEYPAD_0, SDL_SCANCODE_KP_0, "Keypad 0"},
    {KEYPAD_ENTER, SDL_SCANCODE_KP_ENTER, "Keypad Enter"},
    {KEYPAD_PLUS, SDL_SCANCODE_KP_PLUS, "Keypad +"},
    {KEYPAD_MINUS, SDL_SCANCODE_KP_MINUS, "Keypad -"},
    {KEYPAD_TIMES, SDL_SCANCODE_KP_MULTIPLY, "Keypad *"},
    {KEYPAD_DIVIDE, SDL_SCANCODE_KP_DIVIDE, "Keypad /"},
    {KEYPAD_PERIOD, SDL_SCANCODE_KP_PERIOD, "Keypad ."},
    {EXTRA, SDL_SCANCODE_NONUSBACKSLASH, "<"},
};

int32_t from_place(int32_t scancode) {
    if (scancode >= SDL_SCANCODE_A && scancode <= SDL_SCANCODE_Z) return 'A' + scancode - SDL_SCANCODE_A;
    // SDL puts 0 behind 9, so the digits need two steps: in one run with the others 0 would come
    // out as ':'.
    if (scancode >= SDL_SCANCODE_1 && scancode <= SDL_SCANCODE_9) return '1' + scancode - SDL_SCANCODE_1;
    if (scancode == SDL_SCANCODE_0) return '0';
    if (scancode >= SDL_SCANCODE_F1 && scancode <= SDL_SCANCODE_F12) return F1 + scancode - SDL_SCANCODE_F1;
    // SDL's F13 doesn't follow its F12, though the game's numbers do run on: F(13) is 300.
    if (scancode >= SDL_SCANCODE_F13 && scancode <= SDL_SCANCODE_F24) return F(13) + scancode - SDL_SCANCODE_F13;
    // Here too SDL has 0 behind 9, so the run starts at 1 and ROWS holds Keypad 0.
    // SDL_SCANCODE_KP_3 gives 320 + 1 + 2 = 323.
    if (scancode >= SDL_SCANCODE_KP_1 && scancode <= SDL_SCANCODE_KP_9) return KEYPAD_0 + 1 + scancode - SDL_SCANCODE_KP_1;
    for (const Row &row : ROWS)
        if (row.place == scancode) return row.key;
    return NONE;
}

static int32_t to_place(int32_t key) {
    // Starts at 1 because 0 is SDL_SCANCODE_UNKNOWN. The lowest match wins: for SHIFT that is the
    // left one.
    for (int32_t scancode = 1; scancode < SDL_NUM_SCANCODES; ++scancode)
        if (from_place(scancode) == key) return scancode;
    return SDL_SCANCODE_UNKNOWN;
}

int32_t from_letter(int32_t keycode) {
    // SDL sets this bit in the keycode of a key that has no character; the remaining bits are its
    // scancode.
    if (keycode & SDLK_SCANCODE_MASK) return from_place(keycode & ~SDLK_SCANCODE_MASK);
    if (keycode >= 'a' && keycode <= 'z') return keycode - 'a' + 'A';
    // Only ASCII passes. Without the limit a letter such as ā, keycode 257, would be taken for
    // RIGHT.
    return keycode > 0 && keycode < 128 ? keycode : int32_t(NONE);
}

std::string name(int32_t key) {
    if ((key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9')) return std::string(1, char(key));
    // 24 numbers from 288 on: 297 gives "F10".
    if (key >= F1 && key < F1 + 24) return "F" + std::to_string(key - F1 + 1);
    if (key > KEYPAD_0 && key <= KEYPAD_0 + 9) return "Keypad " + std::to_string(key - KEYPAD_0);
    for (const Row &row : ROWS)
        if (row.key == key) return row.name;
    return "";
}

std::string label(int32_t key) {
    const int32_t place = to_place(key);
    // SDL knows the player's layout only once its video part runs, so before that the answer is
    // empty.
    if (!SDL_WasInit(SDL_INIT_VIDEO) || place == SDL_SCANCODE_UNKNOWN) return "";
    // The scancode stands for a place and the keycode for what the layout puts there: on a French
    // keyboard the key 'Q' is labelled "A".
    return SDL_GetKeyName(SDL_GetKeyFromScancode(SDL_Scancode(place)));
}

}  // namespace Key
