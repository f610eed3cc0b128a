#include "play/hand/rectangle_overlay.h"

void RectangleOverlay::show_box(std::optional<Rect> area) {
    if (area != box_) redraw();
    box_ = area;
}

void RectangleOverlay::show_arrow(std::optional<Point> start, Point end) {
    if (start != from || end != tip) redraw();
    from = start;
    tip = end;
}

void RectangleOverlay::draw(Drawing &to) {
    constexpr Colour CYAN = Colour::hex("5fe0ee"), GOLD = Colour::hex("e2c27a");
    if (box_) {
        to.rect(*box_, CYAN.with_alpha(0.12f));
        to.frame(*box_, CYAN);
    }
    if (!from || from->distance_to(tip) < 4.0f) return;
    const Point along = (tip - *from) / from->distance_to(tip), across{-along.y, along.x};
    to.line(*from - across * 26, *from + across * 26, GOLD, 3);
    to.line(*from, tip - along * 10, GOLD, 2);
    const Point head[] = {tip, tip - along * 14 + across * 7, tip - along * 14 - across * 7};
    to.polygon(head, GOLD);
}
