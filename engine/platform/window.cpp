#include "engine/platform/window.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "engine/core/check.h"
#include "engine/gfx/image.h"
#include "engine/platform/page.h"
#ifdef __EMSCRIPTEN__
#include <emscripten/html5.h>
#endif

struct Window::Cursor {
    std::string name;
    SDL_Cursor *made;
};

Window::Window(const Options &options) : headless_size{float(options.width), float(options.height)} {
    if (options.headless) return;
    SDL_SetHint(SDL_HINT_EMSCRIPTEN_KEYBOARD_ELEMENT, "#canvas");  // else text fields of the page get no keys
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");                 // else each touch is a click as well
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    SDL_SetHint(SDL_HINT_MOUSE_DOUBLE_CLICK_RADIUS, "5");          // two quick clicks on neighbours are no double click
    if (SDL_Init(SDL_INIT_VIDEO)) stop(std::string("No display: ") + SDL_GetError());
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);  // as our own pictures: else they can't be copied to the page's canvas
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                              options.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window) context = SDL_GL_CreateContext(window);
    if (!context) stop(std::string("No OpenGL ES 3: ") + SDL_GetError());
    SDL_StopTextInput();
#ifdef __EMSCRIPTEN__
    const auto lost = [](int, const void *, void *) -> EM_BOOL { return true; };  // true asks the browser for a new one
    const auto restored = [](int, const void *, void *self) -> EM_BOOL {
        if (const auto &tell = static_cast<Window *>(self)->card_restored) tell();
        return true;
    };
    // Two fingers drawn apart on a trackpad reach a page as a turn of the wheel with Ctrl.
    EM_ASM({
        Module.magnified = 1;
        Module.canvas.addEventListener("wheel", event => {
            if (!event.ctrlKey) return;
            event.preventDefault();
            event.stopImmediatePropagation();
            Module.magnified *= Math.exp(-event.deltaY / 100);
        }, { capture: true, passive: false });
    });
    emscripten_set_webglcontextlost_callback("#canvas", this, false, lost);
    emscripten_set_webglcontextrestored_callback("#canvas", this, false, restored);
#endif
}

bool Window::has_display() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

Window::~Window() {
    if (!window) return;
    for (const Cursor &cursor : cursors) SDL_FreeCursor(cursor.made);
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Point Window::size() const {
    if (!window) return headless_size;
    int width, height;
    SDL_GL_GetDrawableSize(window, &width, &height);
    return {float(width), float(height)};
}

float Window::pixel_ratio() const {
    if (!window) return 1.0f;
    int width, height;
    SDL_GetWindowSize(window, &width, &height);
    return width > 0 ? size().x / float(width) : 1.0f;
}

bool Window::has_touchscreen() const {
    if (!window) return false;
#ifdef __EMSCRIPTEN__
    return EM_ASM_INT({ return navigator.maxTouchPoints > 0; });
#else
    for (int i = 0; i < SDL_GetNumTouchDevices(); ++i)
        if (SDL_GetTouchDeviceType(SDL_GetTouchDevice(i)) == SDL_TOUCH_DEVICE_DIRECT) return true;
    return false;
#endif
}

static InputEvent::Button button_of(uint8_t sdl) {
    switch (sdl) {
    case SDL_BUTTON_LEFT: return InputEvent::LEFT;
    case SDL_BUTTON_RIGHT: return InputEvent::RIGHT;
    case SDL_BUTTON_MIDDLE: return InputEvent::MIDDLE;
    case SDL_BUTTON_X1: return InputEvent::BACK;
    case SDL_BUTTON_X2: return InputEvent::FORWARD;
    default: return InputEvent::NO_BUTTON;
    }
}

// Fingers are told apart by small numbers, the first free one for a new finger.
int Window::finger_index(int64_t id, bool pressed) {
    for (size_t i = 0; i < fingers.size(); ++i)
        if (fingers[i] == id) return int(i);
    if (!pressed) return -1;
    for (size_t i = 0; i < fingers.size(); ++i)
        if (fingers[i] < 0) return fingers[i] = id, int(i);
    fingers.push_back(id);
    return int(fingers.size()) - 1;
}

namespace {

// A wheel turns by whole notches, or a little more or less; only a trackpad by so few.
constexpr float SLOW_NOTCHES = 0.5f;
#ifdef __EMSCRIPTEN__
constexpr float WHEEL_ACROSS = 0.01f;  // SDL counts notches down a page, but pixels across it
#else
constexpr float WHEEL_ACROSS = 1.0f;
#endif

// What has happened, translated event by event.
struct Heard {
    const float ratio;   // SDL tells places in points
    uint16_t modifiers;  // held while it happened
    std::vector<InputEvent> events{};

    InputEvent &add(InputEvent::Kind kind, Point at = {}) {
        InputEvent &e = events.emplace_back();
        e.kind = kind;
        e.shift = modifiers & KMOD_SHIFT;
        e.ctrl = modifiers & KMOD_CTRL;
        e.alt = modifiers & KMOD_ALT;
        e.meta = modifiers & KMOD_GUI;
        e.position = at * ratio;
        return e;
    }
    InputEvent &add_at_pointer(InputEvent::Kind kind) {
        int x, y;
        SDL_GetMouseState(&x, &y);
        return add(kind, {float(x), float(y)});
    }

    void key(const SDL_KeyboardEvent &from) {
        modifiers = from.keysym.mod;
        InputEvent &e = add(InputEvent::Kind::KEY);
        e.pressed = from.type == SDL_KEYDOWN;
        e.repeated = from.repeat != 0;
        e.key = Key::from_place(from.keysym.scancode);
        e.letter = Key::from_letter(from.keysym.sym);
    }

    void button(const SDL_MouseButtonEvent &from) {
        InputEvent &e = add(InputEvent::Kind::BUTTON, {float(from.x), float(from.y)});
        e.button = button_of(from.button);
        e.pressed = from.type == SDL_MOUSEBUTTONDOWN;
        e.double_click = e.pressed && from.clicks % 2 == 0;
    }

    void motion(const SDL_MouseMotionEvent &from) {
        InputEvent &e = add(InputEvent::Kind::MOTION, {float(from.x), float(from.y)});
        e.motion = Point{float(from.xrel), float(from.yrel)} * ratio;
        for (const uint8_t button : {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE})
            if (from.state & SDL_BUTTON(button)) e.held = uint8_t(e.held | 1 << button_of(button));
        // Fast mice tell sixteen motions a frame: one that goes on joins the one before.
        if (events.size() < 2) return;
        InputEvent &before = events[events.size() - 2];
        if (before.kind != InputEvent::Kind::MOTION || before.held != e.held) return;
        before.position = e.position;
        before.motion += e.motion;
        events.pop_back();
    }

    void wheel(const SDL_MouseWheelEvent &from) {
        const Point turned{from.preciseX * WHEEL_ACROSS, -from.preciseY};
        if (turned.length() < SLOW_NOTCHES) {
            add_at_pointer(InputEvent::Kind::PAN).motion = turned;
            return;
        }
        const auto turn = [&](float notches, InputEvent::Button less, InputEvent::Button more) {
            if (notches == 0.0f) return;
            InputEvent &e = add_at_pointer(InputEvent::Kind::BUTTON);
            e.button = notches < 0.0f ? less : more;
            e.pressed = true;
            e.factor = std::abs(notches);
        };
        turn(turned.y, InputEvent::WHEEL_UP, InputEvent::WHEEL_DOWN);
        turn(turned.x, InputEvent::WHEEL_LEFT, InputEvent::WHEEL_RIGHT);
    }

    // What the page's own text field took in.
    void typed(const std::string &letters) {
        for (const char letter : letters) {
            const int32_t key = letter == '\b' ? Key::BACKSPACE : letter == '\n' ? Key::ENTER : Key::NONE;
            if (key == Key::NONE) {
                if (events.empty() || events.back().kind != InputEvent::Kind::TEXT) add(InputEvent::Kind::TEXT);
                events.back().text += letter;
                continue;
            }
            for (const bool pressed : {true, false}) {
                InputEvent &e = add(InputEvent::Kind::KEY);
                e.pressed = pressed;
                e.key = e.letter = key;
            }
        }
    }
};

}  // namespace

std::vector<InputEvent> Window::poll() {
    if (!window) return {};
    Heard heard{pixel_ratio(), modifiers};
#ifdef __EMSCRIPTEN__
    const double magnified = EM_ASM_DOUBLE({
        const factor = Module.magnified;
        Module.magnified = 1;
        return factor;
    });
    if (magnified != 1.0) heard.add_at_pointer(InputEvent::Kind::MAGNIFY).factor = float(magnified);
#endif
    for (SDL_Event from; SDL_PollEvent(&from);) {
        switch (from.type) {
        case SDL_QUIT: heard.add(InputEvent::Kind::QUIT); break;
        case SDL_WINDOWEVENT:
            if (from.window.event == SDL_WINDOWEVENT_LEAVE) heard.add(InputEvent::Kind::MOUSE_LEFT);
            if (from.window.event == SDL_WINDOWEVENT_FOCUS_LOST) heard.add(InputEvent::Kind::FOCUS_LOST);
            if (from.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) heard.add(InputEvent::Kind::RESIZED);
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP: heard.key(from.key); break;
        case SDL_TEXTINPUT: heard.add(InputEvent::Kind::TEXT).text = from.text.text; break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: heard.button(from.button); break;
        case SDL_MOUSEMOTION: heard.motion(from.motion); break;
        case SDL_MOUSEWHEEL: heard.wheel(from.wheel); break;
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION: {
            const int finger = finger_index(from.tfinger.fingerId, from.type == SDL_FINGERDOWN);
            if (finger < 0) break;
            InputEvent &e = heard.add(from.type == SDL_FINGERMOTION ? InputEvent::Kind::TOUCH_MOTION : InputEvent::Kind::TOUCH);
            e.finger = finger;
            e.pressed = from.type == SDL_FINGERDOWN;
            e.position = Point{from.tfinger.x, from.tfinger.y} * size();
            e.motion = Point{from.tfinger.dx, from.tfinger.dy} * size();
            if (from.type == SDL_FINGERUP) fingers[size_t(finger)] = -1;
            break;
        }
        default: break;
        }
    }
    modifiers = heard.modifiers = uint16_t(SDL_GetModState());
    if (Page::exists() && SDL_IsTextInputActive()) heard.typed(Page::evaluate("Module.takeTyped()"));
    return std::move(heard.events);
}

void Window::swap() {
    if (window) SDL_GL_SwapWindow(window);
    if (frame_time.count() == 0) return;
    std::this_thread::sleep_until(next_frame);
    next_frame = std::max(next_frame + frame_time, std::chrono::steady_clock::now());
}

void Window::set_fullscreen(bool on) {
    if (!window) return;
    if (Page::exists()) return Page::set_fullscreen(on);
    SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

bool Window::is_fullscreen() const {
    if (Page::exists()) return Page::is_fullscreen();
    return window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
}

Rect Window::placed(Point wanted, Rect free) {
    const Point size{std::min(wanted.x, free.size.x), std::min(wanted.y, free.size.y)};
    const Point room = (free.size - size) * 0.5f;
    return {free.position + Point{std::floor(room.x), std::floor(room.y)}, size};
}

void Window::set_size(Point wanted) {
    if (!window) headless_size = wanted;
    SDL_Rect free;
    if (!window || Page::exists() || SDL_GetDisplayUsableBounds(std::max(0, SDL_GetWindowDisplayIndex(window)), &free)) return;
    const Rect place = placed(wanted, {{float(free.x), float(free.y)}, {float(free.w), float(free.h)}});
    SDL_SetWindowSize(window, int(place.size.x), int(place.size.y));
    SDL_SetWindowPosition(window, int(place.position.x), int(place.position.y));
}

void Window::set_frame_limit(double frames) {
    if (!window || Page::exists()) return;  // the browser says when a page draws
    SDL_GL_SetSwapInterval(frames < 1000.0 ? 1 : 0);
    const std::chrono::duration<double> seconds(frames > 0.0 && frames < 1000.0 ? 1.0 / frames : 0.0);
    frame_time = std::chrono::duration_cast<std::chrono::steady_clock::duration>(seconds);
}

void Window::set_text_input(bool on, Rect at) {
    if (!window) return;
    if (!on) {
        Page::evaluate("Module.stopTyping()");
        return SDL_StopTextInput();
    }
    const float ratio = pixel_ratio();
    const SDL_Rect place{int(at.position.x / ratio), int(at.position.y / ratio), int(at.size.x / ratio), int(at.size.y / ratio)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
    if (!Page::exists()) return;
    std::string call = "Module.typeAt(";
    for (const int points : {place.x, place.y, place.w, place.h}) call += std::to_string(points) + ",";
    Page::evaluate(call + ")");
}

#ifdef __EMSCRIPTEN__
// SDL would draw the picture on a canvas and read it back. For that a page waits until its card has drawn all it was given.
EM_JS(void, show_pointer, (const char *png, int size, int x, int y), {
    const bytes = String.fromCharCode.apply(null, HEAPU8.subarray(png, png + size));
    const picture = "url(data:image/png;base64," + btoa(bytes) + ") " + x + " " + y + ", auto";
    document.documentElement.style.setProperty("--pointer", size ? picture : "auto");
});

void Window::set_cursor(const std::string &, int width, int height, const uint8_t *rgba, Point hotspot) {
    const std::string png = Image(width, height, Image::Format::RGBA8, {rgba, rgba + width * height * 4}).png();
    show_pointer(png.data(), int(png.size()), int(hotspot.x), int(hotspot.y));
}

void Window::reset_cursor() { show_pointer("", 0, 0, 0); }
#else
void Window::set_cursor(const std::string &name, int width, int height, const uint8_t *rgba, Point hotspot) {
    if (!window) return;
    for (const Cursor &cursor : cursors)
        if (cursor.name == name) return SDL_SetCursor(cursor.made);
    SDL_Surface *picture = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t *>(rgba), width, height, 32, width * 4,
                                                              SDL_PIXELFORMAT_RGBA32);
    SDL_Cursor *made = picture ? SDL_CreateColorCursor(picture, int(hotspot.x), int(hotspot.y)) : nullptr;
    SDL_FreeSurface(picture);
    if (!made) return warn("The pointer's picture " + name + " can't be shown: " + SDL_GetError());
    cursors.push_back({name, made});
    SDL_SetCursor(made);
}

void Window::reset_cursor() {
    if (window) SDL_SetCursor(SDL_GetDefaultCursor());
}
#endif

void Window::vibrate([[maybe_unused]] int milliseconds) {
#ifdef __EMSCRIPTEN__
    EM_ASM({ if (navigator.vibrate) navigator.vibrate($0); }, milliseconds);
#endif
}

std::string Window::clipboard() {
    char *text = SDL_GetClipboardText();
    const std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void Window::set_clipboard(const std::string &text) {
    SDL_SetClipboardText(text.c_str());
#ifdef __EMSCRIPTEN__
    // There SDL keeps it to itself.
    EM_ASM({ if (navigator.clipboard) navigator.clipboard.writeText(UTF8ToString($0)).catch(function() {}); }, text.c_str());
#endif
}
