/*
 * Moves a child behind a fixed window and keeps a scroll bar in step with it. The offset isn't a
 * member but lies in the interface's state for this control. Finger, wheel, bar and show() all go
 * through scroll_to(), which clamps and stores it, asks for a new arrangement and then tells
 * listeners. arrange() reads it back to place the child and set the bar.
 */
#include "engine/ui/scroll.h"

#include "engine/ui/interface.h"

Control *Scroll::inner() const {
    // The bar is a child as well and must be passed over.
    for (const auto &child : children())
        if (Control *control = dynamic_cast<Control *>(child.get()); control && control != bar.get()) return control;
    return nullptr;
}

float Scroll::reach() const {
    const Control *child = inner();
    const float hidden = child ? child->size().y - size().y : 0.0f;
    return hidden > 0.5f ? hidden : 0.0f;  // less is rounding
}

float Scroll::offset() const {
    // The stored offset may come from a time when the content was higher, so it is limited again
    // at each reading.
    return interface() ? std::min(reach(), float(interface()->state(*this)["scroll"].number())) : 0.0f;
}

void Scroll::scroll_to(float offset) {
    if (!interface()) return;
    interface()->state(*this) = Value::Dict{{"scroll", double(std::clamp(offset, 0.0f, reach()))}};
    rearrange();
    scrolled.emit();
}

void Scroll::show(Rect part) {
    // With 100 in view from 0, a part from 150 to 180 scrolls to 80, just far enough to show its
    // end.
    if (part.position.y < offset()) scroll_to(part.position.y);
    else if (part.end().y > offset() + size().y) scroll_to(part.end().y - size().y);
}

void Scroll::arrange() {
    const float width = size().x - BESIDE;
    if (Control *child = inner()) {
        child->place({child->rect().position, {width, child->size().y}});  // wrapped text needs its width first
        child->place({{}, {width, std::max(size().y, child->minimum().y)}});
        child->place({{0.0f, -offset()}, child->size()});
    }
    if (!bar || !bar->parent()) {
        bar = Weak<ScrollBar>(&make<ScrollBar>());
        bar->name = "bar";
        bar->moved.connect([this](float offset) { scroll_to(offset); });
    }
    bar->visible = reach() > 0.0f;
    bar->place({{size().x - ScrollBar::THICKNESS, 0}, {ScrollBar::THICKNESS, size().y}});
    // set() emits nothing, so this doesn't come back through moved into scroll_to().
    bar->set(reach() + size().y, size().y, offset());
}

// A finger takes hold of the content itself.
bool Scroll::pressed(const InputEvent &, Point at) {
    // A place in the content, not in the window: dragged() keeps this same place under the finger.
    held_at = at.y + offset();
    return true;
}

void Scroll::dragged(const InputEvent &event, Point at) {
    if (event.from_touch) scroll_to(held_at - at.y);
}

bool Scroll::wheeled(const InputEvent &event, Point) {
    if (reach() <= 0.0f || (event.button != InputEvent::WHEEL_UP && event.button != InputEvent::WHEEL_DOWN)) return false;
    scroll_to(offset() + (event.button == InputEvent::WHEEL_UP ? -48.0f : 48.0f) * event.factor);
    return true;
}
