/*
 * Turns the length of the whole, the view and its beginning into a grabber on a track, and a drag
 * back into a beginning. A press notes where the grabber is held and then counts as a first drag.
 */
#include "engine/ui/scroll_bar.h"

void ScrollBar::set(float all, float seen, float from) {
    whole = all;
    view = seen;
    begin_ = std::clamp(from, 0.0f, reach());
    redraw();
}

Rect ScrollBar::grabber() const {
    // Of 400 with 100 in view, a track of 200 gives a grabber of 50; beginning at 150 of 300, it
    // stands at 75.
    const float track = along(size()), length = std::min(track, std::max(24.0f, track * view / std::max(whole, 1.0f)));
    const float at = reach() > 0.0f ? begin_ / reach() * (track - length) : 0.0f;
    return across ? Rect{{at, 0}, {length, size().y}} : Rect{{0, at}, {size().x, length}};
}

void ScrollBar::draw(Drawing &to) {
    if (reach() <= 0.0f) return;
    const Theme &t = look();
    t.trough->draw(to, {{}, size()});
    (is_pressed() || is_hovered() ? t.grabber_hovered : t.grabber)->draw(to, grabber());
}

// Beside the grabber, its middle comes to the pointer.
bool ScrollBar::pressed(const InputEvent &event, Point at) {
    const Rect bar = grabber();
    held_at = bar.contains(at) ? along(at - bar.position) : along(bar.size) / 2;
    dragged(event, at);
    return true;
}

void ScrollBar::dragged(const InputEvent &, Point at) {
    const float way = along(size()) - along(grabber().size), before = begin_;
    // A grabber as long as its track can't move, and the division below would be by zero.
    if (way <= 0.0f) return;
    set(whole, view, (along(at) - held_at) / way * reach());
    // Compared after set() has clamped, so pulling beyond an end emits nothing more.
    if (begin_ != before) moved.emit(begin_);
}
