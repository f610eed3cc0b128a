#pragma once
#include <functional>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/platform/event.h"
#include "engine/scene/node.h"

class Match;
class RtsCamera;
class Window;

// Fingers on the map. The match hears of clicks, as from a mouse; the camera is moved from here.
//   a tap               chooses, or orders what is chosen
//   two quick taps      choose all of a kind
//   held still, drawn   a box round those to choose; ends a command that waits for its place
//   drawn               moves the land
//   two fingers         zoom
class TouchInput : public Node {
public:
    static constexpr double DOUBLE_TAP_MS = 320;
    static constexpr float SLOP_SHARE = 0.03f, SLOP_MIN_PX = 6;  // a finger that moves less still taps; of the shorter side
    static constexpr float BESIDE_PX = 14;  // people are drawn smaller than a fingertip: so near to one, a tap still means him
    static constexpr float ZOOM_MIN_SPREAD_PX = 8;

    explicit TouchInput(Node &boot) : boot(boot) { name = "TouchInput"; }
    static bool wanted(const Window &window);

    Match *driver() const;  // the match that is being played; null on the title screen
    bool handle(const InputEvent &event);  // true when it was used
    std::string_view mode() const;

    std::function<double()> clock;  // milliseconds; the machine's by custom

protected:
    void frame(double seconds) override;
    void input(InputEvent &event) override;
    bool unhandled(InputEvent &event) override { return handle(event); }

private:
    enum class Mode : uint8_t { IDLE, PENDING, PAN, BOX, PINCH, SPENT };

    double now() const;
    float slop() const;
    void down(int32_t finger, Point at);
    void drag(int32_t finger, Point at);
    void up(int32_t finger, Point at);
    void long_press();
    void tap(Point at);

    bool is_targeting() const;      // a command or a building waits for its place
    bool orders_at(Point at) const; // rather than choosing what is there
    bool is_own(Point at) const;
    void send(InputEvent::Button button, Point at, bool pressed, bool twice = false);
    void send_motion(Point at, bool held);
    void click(InputEvent::Button button, Point at, bool twice = false);

    RtsCamera *camera() const;      // null while a menu holds it
    void pan(Point from, Point to);
    std::pair<float, Point> pinch() const;  // how far the first two fingers are apart, and their middle

    Node &boot;
    std::vector<std::pair<int32_t, Point>> touches;  // in the order in which they came
    Mode now_in = Mode::IDLE;
    Point start, last;
    double started = 0.0;
    bool has_asked = false;  // for the full screen
    double last_tap = -100000.0;
    Point last_tap_at{-1000, -1000};
    float first_spread = 0.0f;
    double first_distance = 0.0;    // of the camera
    Point middle;
};
