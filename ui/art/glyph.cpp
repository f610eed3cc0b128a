#include "ui/art/glyph.h"

#include <algorithm>
#include <array>

#include "ui/art/figures.h"
#include "ui/art/symbols.h"

static constexpr Colour CUT = Colour::hex("182626");

// Puts figures into a control: all lengths grow with it.
struct Pen {
    Drawing &to;
    Point origin;
    float unit;  // of the control, for one of the 32
    Colour ink;

    Point place(Point p) const { return origin + p * unit; }

    void draw(const Figure &figure) const {
        const Colour colour = figure.ink == Figure::Ink::OWN    ? ink
                              : figure.ink == Figure::Ink::DARK ? CUT
                                                                : Colour{0, 0, 0, figure.strength};
        std::vector<Point> at;
        for (const Point p : figure.points) at.push_back(place(p));
        const float width = figure.width * unit, radius = figure.radius * unit;
        const auto round_end = [&](Point p) {
            if (figure.width >= 2.0f && figure.ink != Figure::Ink::SHADE) to.circle(p, width * 0.5f, colour);
        };
        switch (figure.kind) {
        case Figure::Kind::LINE: to.lines(at, colour, width), round_end(at.front()), round_end(at.back()); break;
        case Figure::Kind::CLOSED: to.lines(at, colour, width, true); break;
        case Figure::Kind::FILL: to.polygon(at, colour); break;
        case Figure::Kind::ARC: to.arc(at[0], radius, figure.from, figure.to, colour, width); break;
        case Figure::Kind::DOT: to.circle(at[0], width, colour); break;
        case Figure::Kind::BOX: to.polygon(corners(figure), colour); break;
        case Figure::Kind::ROUNDED: to.rounded({at[0], figure.points[1] * unit}, radius, colour); break;
        }
    }

private:
    std::array<Point, 4> corners(const Figure &box) const {
        const Point a = place(box.points[0]), size = box.points[1] * unit;
        return {a, a + Point{size.x, 0}, a + size, a + Point{0, size.y}};
    }
};

std::string_view Glyph::symbol_for(std::string_view id) { return Symbols::of(id); }

void Glyph::draw(Drawing &to) {
    if (glyph.empty()) return;
    const float unit = std::min(size().x, size().y) / 32.0f;
    const Pen pen{to, (size() - Point{32, 32} * unit) * 0.5f, unit, ink};
    const std::string_view symbol = symbol_for(glyph);
    for (const Figure &figure : Figures::of(symbol)) pen.draw(figure);
    for (int i = 0; i < std::min(3, Figures::level(symbol)); ++i) pen.draw({Figure::Kind::DOT, {{6.0f + 5.0f * float(i), 4}}, 1.6f});
    for (const Figure &figure : Figures::mark(command_group)) pen.draw(figure);
}
