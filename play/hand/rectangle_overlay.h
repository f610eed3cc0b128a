#pragma once
#include <optional>

#include "engine/ui/control.h"

// What the mouse drags over the map: the box that chooses units, and the arrow that turns a formation.
class RectangleOverlay : public Control {
public:
    RectangleOverlay() {
        name = "drag";
        pointer = Pointer::IGNORES;
        fill();
    }
    void show_box(std::optional<Rect> area);
    void show_arrow(std::optional<Point> from, Point to = {});
    const std::optional<Rect> &box() const { return box_; }

protected:
    void draw(Drawing &to) override;

private:
    std::optional<Rect> box_;
    std::optional<Point> from;
    Point tip;
};
