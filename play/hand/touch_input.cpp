#include "play/hand/touch_input.h"

#include <algorithm>
#include <utility>

#include "engine/platform/clock.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "play/match.h"
#include "player/device.h"

bool TouchInput::wanted(const Window &window) { return Device::has_touchscreen(window); }

Match *TouchInput::driver() const {
    for (const auto &child : boot.children())
        if (Match *match = dynamic_cast<Match *>(child.get()); match && match->orders) return match;
    return nullptr;
}

std::string_view TouchInput::mode() const {
    constexpr std::string_view NAMES[] = {"idle", "pending", "pan", "box", "pinch", "spent"};
    return NAMES[size_t(now_in)];
}

double TouchInput::now() const { return clock ? clock() : seconds_now() * 1000.0; }

float TouchInput::slop() const {
    const Point view = tree() ? tree()->window.size() : Point{844, 390};
    return std::max(SLOP_MIN_PX, SLOP_SHARE * std::min(view.x, view.y));
}

bool TouchInput::handle(const InputEvent &event) {
    if (event.is_pointer()) return event.from_touch && driver();  // the match hears of each finger once, and from here
    if (event.kind == InputEvent::Kind::TOUCH_MOTION) return drag(event.finger, event.position), true;
    if (event.kind != InputEvent::Kind::TOUCH) return false;
    if (event.pressed) down(event.finger, event.position);
    else up(event.finger, event.position);
    return true;
}

void TouchInput::down(int32_t finger, Point at) {
    std::erase_if(touches, [&](const auto &touch) { return touch.first == finger; });
    touches.push_back({finger, at});
    if (touches.size() == 1) {
        now_in = Mode::PENDING;
        start = last = at;
        started = now();
    } else if (touches.size() == 2 && (now_in == Mode::PENDING || now_in == Mode::PAN)) {
        now_in = Mode::PINCH;
        std::tie(first_spread, middle) = pinch();
        first_distance = camera() ? camera()->wanted_distance : 0.0;
    }
}

void TouchInput::drag(int32_t finger, Point at) {
    const auto touch = std::find_if(touches.begin(), touches.end(), [&](const auto &t) { return t.first == finger; });
    if (touch == touches.end()) return;
    touch->second = at;
    if (now_in == Mode::PENDING && at.distance_to(start) > slop()) now_in = Mode::PAN;
    if (now_in == Mode::PAN) {
        pan(last, at);
        last = at;
    } else if (now_in == Mode::BOX) {
        send_motion(last = at, true);
    } else if (now_in == Mode::PINCH) {
        const auto [spread, between] = pinch();
        if (camera() && first_distance > 0.0) camera()->set_zoom(first_distance * double(first_spread / spread));
        pan(middle, between);
        middle = between;
    }
}

void TouchInput::up(int32_t finger, Point at) {
    if (std::erase_if(touches, [&](const auto &touch) { return touch.first == finger; }) == 0) return;
    const Mode was = now_in;
    if (was == Mode::PENDING || was == Mode::BOX) now_in = Mode::IDLE;
    if (was == Mode::PINCH) now_in = Mode::SPENT;  // the finger that is still down must not move the land
    if (touches.empty()) now_in = Mode::IDLE;
    if (was == Mode::PENDING) tap(at);
    if (was == Mode::BOX) send(InputEvent::LEFT, at, false);
}

// A phone's panels are too small to read when it is held upright; held sideways, the browser's own bar takes a good part of
// the height. A page may turn and fill the screen only in answer to a touch. Held sideways it asks only once: a player who
// leaves the full screen doesn't want it.
void TouchInput::input(InputEvent &event) {
    if (event.kind != InputEvent::Kind::TOUCH || event.pressed) return;
    if (Device::upright_phone(tree()->window.size()) || !std::exchange(has_asked, true)) Device::ask_landscape();
}

void TouchInput::frame(double) {
    const Match *match = driver();
    if (!match) return;
    match->camera->edge_pan = false;  // a tap near the edge isn't meant to scroll
    if (now_in == Mode::PENDING && now() - started >= Device::LONG_PRESS_MS) long_press();
}

void TouchInput::long_press() {
    Window::vibrate(Device::BUZZ_MS);
    if (is_targeting()) {
        now_in = Mode::SPENT;
        send(InputEvent::RIGHT, start, true);
        send(InputEvent::RIGHT, start, false);
    } else {
        now_in = Mode::BOX;
        send(InputEvent::LEFT, start, true);
    }
}

void TouchInput::tap(Point at) {
    if (!driver()) return;
    const double time = now();
    const bool twice = time - last_tap <= DOUBLE_TAP_MS && at.distance_to(last_tap_at) <= 2 * slop();
    last_tap = twice ? -100000.0 : time;
    last_tap_at = at;
    // A drag moves the land, so a wall is drawn by tapping its two ends.
    if (const PlacementPreview &wall = driver()->placement->preview(); wall.id == Placement::WALL) {
        send_motion(at, false);
        send(InputEvent::LEFT, at, wall.from < 0);
        return;
    }
    if (!driver()->placement->active()) at = driver()->orders->aimed(at, BESIDE_PX);
    // Two quick taps on one's own choose all of that kind. Anywhere else they give the same order twice.
    const bool chooses = is_targeting() || !orders_at(at) || (twice && is_own(at));
    click(chooses ? InputEvent::LEFT : InputEvent::RIGHT, at, twice);
}

bool TouchInput::is_targeting() const {
    const Match *match = driver();
    return match && (match->orders->armed() || match->placement->active());
}

// A tap on one's own people or buildings chooses them, unless there is work for those that are chosen.
bool TouchInput::orders_at(Point at) const {
    const Match &match = *driver();
    const Selection &chosen = match.orders->selection();
    const std::optional<Command> intent = chosen.units.empty() && !chosen.has_building() ? std::nullopt : match.orders->intent(at);
    if (!intent) return false;
    return kind_of(intent->type).aim != Aim::PLACE || !is_own(at);
}

bool TouchInput::is_own(Point at) const {
    const Match &match = *driver();
    const PickResult under = match.orders->pick(at);
    const Snapshot &now = *match.current;
    if (under.kind == PickResult::Kind::UNIT) return now.owner[size_t(under.slot)] == match.local_player;
    return under.kind == PickResult::Kind::BUILDING && now.buildings.owner[size_t(under.slot)] == match.local_player;
}

void TouchInput::send(InputEvent::Button button, Point at, bool pressed, bool twice) {
    Match *match = driver();
    if (!match) return;
    match->handle_input({.kind = InputEvent::Kind::BUTTON, .button = button, .pressed = pressed, .double_click = twice, .from_touch = true,
                         .shift = match->orders->finger_adds, .position = at});
}

void TouchInput::send_motion(Point at, bool held) {
    Match *match = driver();
    if (!match) return;
    const uint8_t buttons = held ? 1 << InputEvent::LEFT : 0;
    match->handle_input({.kind = InputEvent::Kind::MOTION, .held = buttons, .from_touch = true, .position = at});
}

void TouchInput::click(InputEvent::Button button, Point at, bool twice) {
    send_motion(at, false);
    send(button, at, true, twice);
    send(button, at, false);
}

RtsCamera *TouchInput::camera() const {
    const Match *match = driver();
    return match && match->camera->controls_enabled ? match->camera : nullptr;
}

// The land follows the finger.
void TouchInput::pan(Point from, Point to) {
    RtsCamera *eye = camera();
    if (!eye) return;
    const std::optional<Vec3> held = eye->ground_point(from), there = eye->ground_point(to);
    if (held && there) eye->focus_position(eye->target + *held - *there);
}

std::pair<float, Point> TouchInput::pinch() const {
    const Point a = touches[0].second, b = touches[1].second;
    return {std::max(ZOOM_MIN_SPREAD_PX, a.distance_to(b)), (a + b) * 0.5f};
}
