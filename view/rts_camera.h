#pragma once
#include <optional>
#include <set>
#include <vector>

#include "engine/gfx/camera.h"
#include "engine/platform/event.h"

// The player's eye on the match. It looks north at a point of the ground that the player moves, from a distance that
// the player chooses; the farther, the more it looks down.
class RtsCamera : public Camera {
public:
    static constexpr double LENS = 24.0;
    static constexpr double LENS_SCALE = 1.349;  // the distances below were first found for a wider lens
    static constexpr double DEFAULT_DISTANCE = 76.0;
    static constexpr double MIN_DISTANCE = 20.4 * LENS_SCALE;
    static constexpr double MAX_DISTANCE = 250.0 * LENS_SCALE;
    static constexpr double MAX_DISTANCE_LARGE = 320.0 * LENS_SCALE;
    static constexpr double ZOOM_STEP = 0.88;
    static constexpr size_t ALERT_MEMORY = 5;
    static constexpr double ALERT_PAUSE = 8.0;  // seconds

    RtsCamera();

    Vec3 target;                     // what it looks at
    double distance = DEFAULT_DISTANCE;
    double wanted_distance = DEFAULT_DISTANCE;  // the drawn one eases toward it
    bool edge_pan = true;
    double pan_speed = 42.5;
    bool controls_enabled = true;    // off while a menu is open
    Vec3 home_position;
    double max_distance = MAX_DISTANCE;

    void set_map_bounds(Rect bounds);  // x and z; the target stays inside
    void focus_position(Vec3 point) { target = point, update_pose(); }
    void focus_home() { focus_position(home_position); }

    // The last few places where something happened to the player. Asking again and again goes back through them; after a
    // pause, or when something happens elsewhere, the latest comes first again.
    struct Alert {
        Vec3 position;
        double seconds = 0.0;  // of the camera's own clock, when something last happened there
    };
    void set_last_alert(Vec3 point);
    void focus_alert();
    const std::vector<Alert> &alerts() const { return alerts_; }

    void set_zoom(double wanted);
    void zoom_steps(double steps);     // notches; below 0 comes closer
    void update_pose();
    // Where the ray through a screen point meets the level of the target.
    std::optional<Vec3> ground_point(Point screen);
    // A menu has opened: nothing goes on moving under it.
    void release_controls() { held.clear(), dragging = selecting = false; }

    static double pitch_at(double distance);  // degrees
    static double wheel_notches(const InputEvent &event);

protected:
    void entered() override;
    void frame(double seconds) override;
    void input(InputEvent &event) override;
    bool unhandled(InputEvent &event) override;

private:
    void pan(double seconds);
    double narrowness() const;
    void fit_window();
    bool holds(int32_t key) const { return held.count(key) > 0; }

    Rect bounds;
    double wide_distance = DEFAULT_DISTANCE;  // from where a window that isn't upright would show as much; no limit cuts it
    void sort_alerts();
    std::vector<Alert> alerts_;  // the latest first, as it was when they were last asked for
    int alert_shown = -1;
    double clock = 0.0, alert_asked = 0.0;
    std::set<int32_t> held;
    bool dragging = false;
    bool selecting = false;        // the left button is held: a box may reach the window's edge
    std::optional<Point> pointer;  // none until it was seen in the window
};
