/*
 * Lays out visible child controls along one axis and stretches them across the other. content()
 * adds up the same minimum sizes and gaps that arrange() hands out, and both take their children
 * from shown_children(), so a hidden child costs neither room nor gap.
 */
#include "engine/ui/containers.h"

static std::vector<Control *> shown_children(const Control &of) {
    std::vector<Control *> shown;
    for (const auto &child : of.children())
        if (Control *control = dynamic_cast<Control *>(child.get()); control && control->visible) shown.push_back(control);
    return shown;
}

void RowBox::arrange() {
    const float breadth = down ? size().x : size().y;
    float at = 0.0f;
    for (Control *control : shown_children(*this)) {
        // Wrapped text needs to know its width before its height.
        if (down && control->size().x != breadth) control->place({control->rect().position, {breadth, control->size().y}});
        const Point least = control->minimum();
        const float own = down ? least.y : least.x;
        control->place(down ? Rect{{0, at}, {breadth, own}} : Rect{{at, 0}, {own, breadth}});
        // Heights of 20 and 30 with a gap of 4 are placed at 0 and 24.
        at += own + gap;
    }
}

Point RowBox::content() const {
    Point needed;
    int count = 0;
    for (const Control *control : shown_children(*this)) {
        const Point least = control->minimum();
        needed = down ? Point{std::max(needed.x, least.x), needed.y + least.y} : Point{needed.x + least.x, std::max(needed.y, least.y)};
        ++count;
    }
    // Three children have two gaps; the maximum keeps an empty box from counting minus one.
    const float gaps = gap * float(std::max(1, count) - 1);
    return needed + (down ? Point{0, gaps} : Point{gaps, 0});
}
