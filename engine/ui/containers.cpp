#include "engine/ui/containers.h"

static std::vector<Control *> shown_children(const Control &of) {
    std::vector<Control *> shown;
    for (const auto &child : of.children())
        if (Control *control = dynamic_cast<Control *>(child.get()); control && control->visible) shown.push_back(control);
    return shown;
}

void RowBox::arrange() {
    const std::vector<Control *> shown = shown_children(*this);
    const Rect room = margin.inside({{}, size()});
    const float length = down ? room.size.y : room.size.x, breadth = down ? room.size.x : room.size.y;
    float spare = length - gap * float(std::max(size_t(1), shown.size()) - 1), shares = 0.0f;
    for (const Control *control : shown) {
        // Wrapped text needs to know its width before its height.
        if (down && control->size().x != breadth) const_cast<Control *>(control)->place({control->rect().position, {breadth, control->size().y}});
        spare -= down ? control->minimum().y : control->minimum().x;
        shares += control->stretch;
    }
    float at = down ? room.position.y : room.position.x;
    for (Control *control : shown) {
        const Point least = control->minimum();
        const float own = (down ? least.y : least.x) + (shares > 0.0f ? std::max(0.0f, spare) * control->stretch / shares : 0.0f);
        control->place(down ? Rect{{room.position.x, at}, {breadth, own}} : Rect{{at, room.position.y}, {own, breadth}});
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
    const float gaps = gap * float(std::max(1, count) - 1);
    return needed + (down ? Point{0, gaps} : Point{gaps, 0}) + margin.sum();
}

GridBox::Sizes GridBox::sizes() const {
    Sizes s;
    s.widths.resize(size_t(columns));
    size_t i = 0;
    for (const Control *control : shown_children(*this)) {
        const Point least = control->minimum();
        const size_t column = i % size_t(columns);
        if (column == 0) s.heights.push_back(0.0f);
        s.widths[column] = std::max(s.widths[column], least.x);
        s.heights.back() = std::max(s.heights.back(), least.y);
        ++i;
    }
    return s;
}

void GridBox::arrange() {
    const Sizes s = sizes();
    Point at;
    size_t i = 0;
    for (Control *control : shown_children(*this)) {
        const size_t column = i % size_t(columns), row = i / size_t(columns);
        if (column == 0) at = {0.0f, row == 0 ? 0.0f : at.y + s.heights[row - 1] + gap};
        control->place({at, {s.widths[column], s.heights[row]}});
        at.x += s.widths[column] + gap;
        ++i;
    }
}

Point GridBox::content() const {
    const Sizes s = sizes();
    Point sum{-gap, -gap};
    for (const float width : s.widths) sum.x += width + gap;
    for (const float height : s.heights) sum.y += height + gap;
    return {std::max(0.0f, sum.x), std::max(0.0f, sum.y)};
}

void Centre::arrange() {
    for (Control *control : shown_children(*this)) {
        const Point least = control->minimum();
        control->place({{std::floor((size().x - least.x) / 2), std::floor((size().y - least.y) / 2)}, least});
    }
}

Point Centre::content() const {
    Point needed;
    for (const Control *control : shown_children(*this)) {
        const Point least = control->minimum();
        needed = {std::max(needed.x, least.x), std::max(needed.y, least.y)};
    }
    return needed;
}
