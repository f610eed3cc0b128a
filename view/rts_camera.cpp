/*
 * Keeps a camera that looks down at a ground point, `target`, from a distance that eases toward
 * `wanted_distance`. Events only change state: input() notes the pointer and whatever is let go,
 * and unhandled() starts holds, drags and zooms. frame() then turns held keys and the window's
 * edge into movement. Whatever changes the target or the distance must end in update_pose(), which
 * keeps the target inside the bounds and derives the transform from both.
 */
#include "view/rts_camera.h"

#include <algorithm>
#include <cmath>

#include "engine/core/contains.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "player/keys.h"

static constexpr double PITCH_NEAR = 30.0, PITCH = 35.0, PITCH_FAR = 55.0;
static constexpr double PAN_REFERENCE = 55.0 * 1.7 * RtsCamera::LENS_SCALE;  // here the target moves at pan_speed
static constexpr double KEY_ZOOM_RATE = 6.0;   // notches a second
static constexpr double EASING = 12.0;         // a second
static constexpr float EDGE_BAND = 12.0f;      // pixels
static constexpr double ALERT_SAME_M = 16.0;

RtsCamera::RtsCamera() {
    name = "camera";
    lens = LENS;
    near = 0.2;
    far = 1200.0;
}

// Goes by the logarithm of the distance, so that each zoom notch within one of the two ranges
// tilts by the same angle. 76 gives 35 degrees, and about 160, the geometric middle between 76 and
// MAX_DISTANCE, gives 45. On large maps the distance may pass MAX_DISTANCE; the clamp holds the
// pitch at 55 there.
double RtsCamera::pitch_at(double distance) {
    const double d = std::clamp(distance, MIN_DISTANCE, MAX_DISTANCE);
    if (d <= DEFAULT_DISTANCE) return PITCH_NEAR + (PITCH - PITCH_NEAR) * std::log(d / MIN_DISTANCE) / std::log(DEFAULT_DISTANCE / MIN_DISTANCE);
    return PITCH + (PITCH_FAR - PITCH) * std::log(d / DEFAULT_DISTANCE) / std::log(MAX_DISTANCE / DEFAULT_DISTANCE);
}

void RtsCamera::entered() {
    // Home is whatever the target is at this moment, so the target has to be set before the camera
    // enters the tree.
    home_position = target;
    tree()->resized.connect(*this, [this] { fit_window(); });
    fit_window();
}

// The lens spans the window's height. An upright one is narrow: from as near as usual one would see little more than the
// town centre, and whoever turns his phone would find everything twice as large. So the shorter side shows the same land.
double RtsCamera::narrowness() const {
    const Point window = tree() ? tree()->window.size() : Point{};
    return window.x > 0.0f ? std::max(1.0, double(window.y / window.x)) : 1.0;
}

void RtsCamera::fit_window() {
    // Sets both distances, so a resized window jumps to its view without easing. `wide_distance`
    // stays untouched: 76 becomes 152 in a window twice as high as wide, and 76 again when it is
    // turned back.
    distance = wanted_distance = std::clamp(wide_distance * narrowness(), MIN_DISTANCE, max_distance);
    update_pose();
}

void RtsCamera::update_pose() {
    // Bounds without an area mean no limit. The rectangle's y is the world's z.
    if (bounds.has_area()) {
        target.x = std::clamp(target.x, double(bounds.position.x), double(bounds.end().x));
        target.z = std::clamp(target.z, double(bounds.position.y), double(bounds.end().y));
    }
    const double pitch = radians(pitch_at(distance));
    transform = Transform::turned_x(-pitch);
    // Above the target and to its +z side: at 76 and 35 degrees, about 43.6 up and 62.3 back.
    transform.origin = target + Vec3{0, std::sin(pitch), std::cos(pitch)} * distance;
    focus = distance;
}

void RtsCamera::set_map_bounds(Rect map) {
    bounds = map;
    max_distance = std::max(map.size.x, map.size.y) > 300.0f ? MAX_DISTANCE_LARGE : MAX_DISTANCE;
    wanted_distance = std::min(wanted_distance, max_distance);
    update_pose();
}

void RtsCamera::set_zoom(double wanted) {
    wanted_distance = std::clamp(wanted, MIN_DISTANCE, max_distance);
    // Undoes the factor that fit_window() applies, so that a resize which keeps the window's
    // proportions gives the same distance again.
    wide_distance = wanted_distance / narrowness();
}

// Notches multiply, so as many back undo as many forth unless a limit was hit. One notch farther
// leads from 76 to about 86.4.
void RtsCamera::zoom_steps(double steps) { set_zoom(wanted_distance * std::pow(1.0 / ZOOM_STEP, steps)); }

double RtsCamera::wheel_notches(const InputEvent &event) {
    // An event without a factor counts as one whole notch.
    return event.factor > 0.0f ? std::clamp(double(event.factor), 0.05, 3.0) : 1.0;
}

std::optional<Vec3> RtsCamera::ground_point(Point screen) {
    const Ray through = ray(screen);
    const std::optional<double> distance = through.hit_level(target.y);
    if (!distance) return {};
    return through.at(*distance);
}

void RtsCamera::set_last_alert(Vec3 point) {
    // Something within 16 of a known place, height ignored, only renews that entry and leaves the
    // round of focus_alert() where it was.
    for (Alert &known : alerts_)
        if (std::hypot(known.position.x - point.x, known.position.z - point.z) <= ALERT_SAME_M) {
            known = {point, clock};  // in its place: a long fight must not hold up who goes back through them
            return;
        }
    // Renewed entries may be out of order by now. Unless they are sorted first, the resize below
    // could drop a place that was renewed a moment ago instead of the oldest.
    sort_alerts();
    alerts_.insert(alerts_.begin(), {point, clock});
    alerts_.resize(std::min(alerts_.size(), ALERT_MEMORY));
    alert_shown = -1;
}

void RtsCamera::sort_alerts() {
    std::stable_sort(alerts_.begin(), alerts_.end(), [](const Alert &a, const Alert &b) { return a.seconds > b.seconds; });
}

void RtsCamera::focus_alert() {
    if (alerts_.empty()) return;
    if (clock - alert_asked > ALERT_PAUSE) alert_shown = -1;
    // Only at the start of a round: sorting in the middle would move entries under `alert_shown`,
    // and some would be shown twice or skipped.
    if (alert_shown < 0) sort_alerts();  // an old place may be where they fight again
    alert_asked = clock;
    alert_shown = (alert_shown + 1) % int(alerts_.size());
    focus_position(alerts_[size_t(alert_shown)].position);
}

void RtsCamera::pan(double seconds) {
    const auto axis = [&](const char *less, const char *more, int32_t less_arrow, int32_t more_arrow) {
        // Opposite keys cancel out, and a letter held together with its arrow still counts once.
        return double(holds(Keys::code(more)) || holds(more_arrow)) - double(holds(Keys::code(less)) || holds(less_arrow));
    };
    double x = axis("pan_left", "pan_right", Key::LEFT, Key::RIGHT), z = axis("pan_up", "pan_down", Key::UP, Key::DOWN);
    const Point size = tree()->window.size();
    // No edge panning during a drag or a box selection, both of which may well bring the pointer
    // to the edge.
    if (edge_pan && pointer && !dragging && !selecting && Rect{{}, size}.contains(*pointer)) {
        x += double(pointer->x >= size.x - EDGE_BAND) - double(pointer->x < EDGE_BAND);
        z += double(pointer->y >= size.y - EDGE_BAND) - double(pointer->y < EDGE_BAND);
    }
    const double length = std::hypot(x, z);
    // Divided by the length, so that a diagonal, or a key together with the edge, is no faster.
    // The speed grows with the distance: at 76 it is 42.5 * 76 / 126.1, about 25.6 a second.
    if (length > 0.0) target += Vec3{x, 0, z} * (pan_speed * distance / PAN_REFERENCE * seconds / length);
}

void RtsCamera::frame(double seconds) {
    seconds = std::max(0.0, seconds);
    clock += seconds;
    if (controls_enabled) {
        pan(seconds);
        const int closer = holds(Key::KEYPAD_PLUS) + holds(Key::EQUAL) + holds(Keys::code("zoom_in"));
        const int farther = holds(Key::KEYPAD_MINUS) + holds(Key::MINUS) + holds(Keys::code("zoom_out"));
        if (closer != farther) zoom_steps(std::clamp(farther - closer, -1, 1) * KEY_ZOOM_RATE * seconds);
    }
    // The exponential makes the easing independent of the frame rate: after a tenth of a second
    // about 70 percent of the gap is closed, in one frame or in ten.
    distance += (wanted_distance - distance) * (1.0 - std::exp(-EASING * seconds));
    update_pose();
}

// Before the interface: what is let go counts wherever it happens.
void RtsCamera::input(InputEvent &event) {
    if (event.is_pointer()) pointer = event.position;
    if (event.kind == InputEvent::Kind::KEY && !event.pressed) held.erase(Keys::of(event));
    if (event.is_release(InputEvent::MIDDLE)) dragging = false;
    if (event.kind == InputEvent::Kind::BUTTON && event.button == InputEvent::LEFT) selecting = event.pressed;
    if (event.kind == InputEvent::Kind::MOUSE_LEFT) pointer.reset();
    if (event.kind == InputEvent::Kind::FOCUS_LOST) release_controls(), pointer.reset();
}

static bool is_camera_key(int32_t key) {
    for (const char *action : {"pan_left", "pan_right", "pan_up", "pan_down", "zoom_in", "zoom_out"})
        if (Keys::code(action) == key) return true;
    // These work whatever the player has bound to the actions above.
    constexpr int32_t ALWAYS[] = {Key::KEYPAD_PLUS, Key::EQUAL, Key::KEYPAD_MINUS, Key::MINUS, Key::LEFT, Key::RIGHT, Key::UP, Key::DOWN};
    return contains(ALWAYS, key);
}

bool RtsCamera::unhandled(InputEvent &event) {
    if (!controls_enabled) return false;
    const int32_t key = Keys::of(event);
    if (event.kind == InputEvent::Kind::KEY && is_camera_key(key)) {
        // A key pressed with a modifier isn't held, so shortcuts don't move the camera. Its
        // release is handled in input(), which also runs when controls are off.
        if (event.pressed && !Keys::held_modifier(event)) held.insert(key);
    } else if (event.is_key_press()) {
        if (key == Keys::code("home")) focus_home();
        if (key == Keys::code("alert")) focus_alert();
    }
    if (event.is_press(InputEvent::MIDDLE)) dragging = true;
    if (event.is_press(InputEvent::WHEEL_UP)) zoom_steps(-wheel_notches(event));
    if (event.is_press(InputEvent::WHEEL_DOWN)) zoom_steps(wheel_notches(event));
    if (event.kind == InputEvent::Kind::PAN) zoom_steps(std::clamp(double(event.motion.y), -3.0, 3.0));
    // Spreading to twice the size halves the distance.
    if (event.kind == InputEvent::Kind::MAGNIFY && event.factor > 0.0f) set_zoom(wanted_distance / double(event.factor));
    if (event.kind == InputEvent::Kind::MOTION && dragging) {
        // Keeps the ground under the pointer: if the point below it went from x 10 to x 12, the
        // target moves by -2. Both points lie on the target's level, so its height stays. Where
        // either ray misses that level, the motion is skipped.
        const std::optional<Vec3> before = ground_point(event.position - event.motion), after = ground_point(event.position);
        if (before && after) focus_position(target + *before - *after);
    }
    return false;  // others may listen, too
}
