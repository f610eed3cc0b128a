#pragma once
#include <functional>
#include <optional>

#include "engine/ui/label.h"

class Orders;

// Says beside the pointer what a right-click would do there, and what there is to gather. The pointer's picture says it,
// too.
class HoverCue : public Label {
public:
    explicit HoverCue(Orders &orders);

    std::function<bool(Point)> covered;  // by the interface, or by a menu
    void refresh_soon() { due = true; }  // the match has gone on, or something else was chosen

protected:
    void input(InputEvent &event) override;
    void frame(double seconds) override;
    void leaving() override;

private:
    void refresh();

    Orders &orders;
    std::optional<Point> at;             // the mouse; none until it was seen in the window, and none for fingers
    bool due = false;
    double cursor_due = 0.0;             // seconds
};
