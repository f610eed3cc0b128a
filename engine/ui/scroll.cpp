#include "engine/ui/scroll.h"

#include "engine/ui/interface.h"

Control *Scroll::inner() const {
    return children().empty() ? nullptr : dynamic_cast<Control *>(children()[0].get());
}

float Scroll::reach() const {
    const Control *child = inner();
    return child ? std::max(0.0f, child->size().y - size().y) : 0.0f;
}

float Scroll::offset() const {
    return interface() ? std::min(reach(), float(interface()->state(*this)["scroll"].number())) : 0.0f;
}

void Scroll::scroll_to(float offset) {
    if (!interface()) return;
    interface()->state(*this) = Value::Dict{{"scroll", double(std::clamp(offset, 0.0f, reach()))}};
    rearrange();
}

void Scroll::show(Rect part) {
    if (part.position.y < offset()) scroll_to(part.position.y);
    else if (part.end().y > offset() + size().y) scroll_to(part.end().y - size().y);
}

void Scroll::arrange() {
    Control *child = inner();
    if (!child) return;
    const float width = size().x - BAR - 2;
    child->place({child->rect().position, {width, child->size().y}});  // wrapped text needs its width first
    child->place({{}, {width, std::max(size().y, child->minimum().y)}});
    child->place({{0.0f, -offset()}, child->size()});
    redraw();
}

Rect Scroll::grabber() const {
    const float all = reach() + size().y, length = std::max(24.0f, size().y * size().y / all);
    const float at = reach() > 0.0f ? offset() / reach() * (size().y - length) : 0.0f;
    return {{size().x - BAR, at}, {BAR, length}};
}

void Scroll::draw(Drawing &to) {
    if (reach() <= 0.0f) return;
    const Theme &t = look();
    t.trough->draw(to, {{size().x - BAR, 0}, {BAR, size().y}});
    (is_pressed() ? t.grabber_hovered : t.grabber)->draw(to, grabber());
}

bool Scroll::pressed(const InputEvent &event, Point at) {
    if (reach() <= 0.0f) return true;
    const Rect bar = grabber();
    if (event.from_touch && at.x < size().x - BAR) held_at = at.y + offset();
    else if (bar.contains(at)) held_at = at.y - bar.position.y;
    else if (at.x >= size().x - BAR) held_at = bar.size.y / 2, dragged(event, at);
    else held_at = -1.0f;
    return true;
}

void Scroll::dragged(const InputEvent &event, Point at) {
    if (held_at < 0.0f) return;
    if (event.from_touch && at.x < size().x - BAR) return scroll_to(held_at - at.y);
    const float way = size().y - grabber().size.y;
    if (way > 0.0f) scroll_to((at.y - held_at) / way * reach());
}

bool Scroll::wheeled(const InputEvent &event, Point) {
    if (reach() <= 0.0f || (event.button != InputEvent::WHEEL_UP && event.button != InputEvent::WHEEL_DOWN)) return false;
    scroll_to(offset() + (event.button == InputEvent::WHEEL_UP ? -48.0f : 48.0f) * event.factor);
    return true;
}
