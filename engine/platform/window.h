#pragma once
#include <chrono>
#include <functional>
#include <string>
#include <vector>

#include "engine/platform/event.h"
#include "engine/platform/point.h"

struct SDL_Window;

// The one window of the program, or the canvas of the page. SDL_VIDEODRIVER=offscreen draws the same pictures without
// a display. A headless window draws nothing and hears nothing: then only its size means something.
class Window {
public:
    struct Options {
        std::string title = "Velkorin";
        int width = 1280, height = 720;
        bool headless = false;
    };
    explicit Window(const Options &options);
    ~Window();
    Window(const Window &) = delete;
    Window &operator=(const Window &) = delete;

    bool is_headless() const { return window == nullptr; }
    Point size() const;         // in pixels: every place in the program is counted in them
    float pixel_ratio() const;  // pixels of one point, 2 on a fine display
    bool has_touchscreen() const;

    // What happened since the last call, in order.
    std::vector<InputEvent> poll();
    // Shows what was drawn.
    void swap();

    void set_fullscreen(bool on);
    bool is_fullscreen() const;
    // In the middle of what the desktop leaves free, and no larger than that.
    void set_size(Point wanted);
    static Rect placed(Point wanted, Rect free);
    // Frames a second, never more than the display shows; 0 for no other limit, 1000 for none at all. A page never waits
    // itself.
    void set_frame_limit(double frames);
    // While on, keys also arrive as typed text. Suggestions of an input method show beside the field `at`, in pixels.
    void set_text_input(bool on, Rect at = {});

    // The pointer's picture: rows of RGBA from the top. `name` keeps it for the next time.
    void set_cursor(const std::string &name, int width, int height, const uint8_t *rgba, Point hotspot);
    void reset_cursor();

    // A short buzz of the device in the player's hand, where there is one.
    static void vibrate(int milliseconds);

    // Whether this run has shown a window, or drawn one offscreen.
    static bool has_display();

    static std::string clipboard();
    static void set_clipboard(const std::string &text);

    // A page can lose everything on the graphics card at any time; this is called when there is a new one.
    std::function<void()> card_restored;

private:
    struct Cursor;
    int finger_index(int64_t id, bool pressed);

    std::chrono::steady_clock::duration frame_time{};  // at least, 0 for no limit
    std::chrono::steady_clock::time_point next_frame;
    SDL_Window *window = nullptr;
    void *context = nullptr;
    Point headless_size;
    std::vector<int64_t> fingers;  // by index; -1 where free
    uint16_t modifiers = 0;        // held when the last event happened: Ctrl may be up again before the frame begins
    std::vector<Cursor> cursors;
};
