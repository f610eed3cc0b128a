/*
 * Holds icons as lists of simple shapes and gives them out by name. Small helpers make single
 * shapes, others combine, move or repeat them, and five functions use these to fill tables from
 * names to icons. The first call of Figures::of merges the tables into one that stays for the rest
 * of the run, and later calls only look things up. What callers get are views into static lists,
 * so nothing is copied and nothing may be changed. Icons are laid out on a field about 32 units
 * wide, with y growing downwards.
 */
#include "ui/art/figures.h"

#include <cmath>
#include <initializer_list>
#include <map>

#include "ui/art/symbols.h"

namespace {

constexpr float PI = 3.14159265f;
using Shapes = std::vector<Figure>;

// The words in which the icons are written.
Figure line(float width, std::initializer_list<Point> points) { return {Figure::Kind::LINE, points, width}; }
// Unlike line, the last point is joined to the first, so corners are given once.
Figure closed(float width, std::initializer_list<Point> points) { return {Figure::Kind::CLOSED, points, width}; }
Figure fill(std::initializer_list<Point> points) { return {Figure::Kind::FILL, points}; }
// Angles are in radians and, as y grows downwards, go clockwise on the screen: from PI to 2 * PI
// is the upper half of a circle.
Figure arc(float width, Point centre, float radius, float from, float to) {
    return {Figure::Kind::ARC, {centre}, width, radius, from, to};
}
Figure ring(float width, Point centre, float radius) { return arc(width, centre, radius, 0, 2 * PI); }
// A dot has no stroke, and its radius stands in the place where a line has its width. moved()
// scales both fields, so dots shrink with the rest.
Figure dot(Point centre, float radius) { return {Figure::Kind::DOT, {centre}, radius}; }
// The second point is the size, not the opposite corner; moved() has to treat it differently for
// that reason.
Figure box(float x, float y, float w, float h) { return {Figure::Kind::BOX, {{x, y}, {w, h}}}; }
// An outline made of four corners. All its points are places, so it can be moved like any line.
Figure frame(float width, float x, float y, float w, float h) {
    return closed(width, {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}});
}
// The shape comes in by value, so the change is made to a copy, which the comma expression then
// returns.
Figure dark(Figure shape) { return shape.ink = Figure::Ink::DARK, shape; }
Figure shade(float strength, Figure shape) { return shape.ink = Figure::Ink::SHADE, shape.strength = strength, shape; }

// The left list is a copy and the right one is added behind it. The order matters wherever a dark
// shape has to lie on a filled one, so put the dark one last.
Shapes operator+(Shapes a, const Shapes &b) { return a.insert(a.end(), b.begin(), b.end()), a; }

// Scales about the origin first and shifts afterwards. HORSE's ear at {20, 2}, taken at 0.7 and
// moved by {5, 0}, comes to {19, 1.4}. Angles of arcs stay as they are, since both axes scale
// alike.
Shapes moved(Shapes shapes, Point by, float size = 1.0f) {
    for (Figure &shape : shapes) {
        const bool is_box = shape.kind == Figure::Kind::BOX;
        // A box's size is scaled but never shifted: box(14, 8, 4, 16) moved by {1, 0} starts at
        // {15, 8} and is still 4 by 16.
        for (size_t i = 0; i < shape.points.size(); ++i) shape.points[i] = shape.points[i] * size + (is_box && i == 1 ? Point{} : by);
        shape.width *= size;
        shape.radius *= size;
    }
    return shapes;
}

// A stroke that stays visible over what is filled.
Shapes across(float width, Point a, Point b) { return {dark(line(width + 3, {a, b})), line(width, {a, b})}; }

// A filled triangle whose tip is exactly at `tip`. With angle 0, size 10 and the tip at {20, 10},
// its back corners are {10, 16.2} and {10, 3.8}.
Figure head(Point tip, float angle, float size) {
    const Point along{std::cos(angle), std::sin(angle)}, side{-along.y, along.x};
    const Point back = tip - along * size;
    return fill({tip, back + side * (size * 0.62f), back - side * (size * 0.62f)});
}
Shapes arrow(float width, Point from, Point to, float size = 8.0f) {
    const float angle = std::atan2(to.y - from.y, to.x - from.x);
    // The shaft ends 0.8 of the head's size before the tip. That is inside the head, which reaches
    // back a full size, so there is neither a gap nor a blunt end beyond the tip.
    return {line(width, {from, to - Point{std::cos(angle), std::sin(angle)} * (size * 0.8f)}), head(to, angle, size)};
}
// The tip lies ahead on the circle, a little inward: so the head seems to follow the bend.
Figure turning_head(Point centre, float radius, float at, float size, float way = 1.0f) {
    // On a circle a stretch of length `size` takes size / radius radians. For size 7 on radius 10
    // the tip lies 0.7 further on, at 5.7 if the arc ends at 5.
    const float tip = at + way * size / radius;
    // A quarter turn from the radius gives the tangent, and half the stretch more gives the
    // direction of the chord from `at` to the tip. The head's back therefore sits close to the
    // arc's end. With way = -1 both turns go against the clock.
    const float angle = at + way * (PI / 2 + size / radius / 2);
    return head(centre + Point{std::cos(tip), std::sin(tip)} * radius, angle, size);
}

Shapes gold() {
    Shapes bars;
    // Three bars of height 8, one on top of the other: 22 to 30, 14 to 22 and 6 to 14. Each brings
    // its own shaded line near the lower edge.
    for (const float y : {22.0f, 14.0f, 6.0f})
        bars = bars + Shapes{fill({{5, y + 5}, {10, y}, {24, y}, {28, y + 5}, {24, y + 8}, {8, y + 8}}),
                             shade(0.3f, line(1, {{8, y + 7}, {25, y + 7}}))};
    return bars;
}

// One tooth for each x, all of the same size and height. Where they stand on a filled tower,
// callers let them reach a little into it so that no seam shows.
Shapes battlements(std::initializer_list<float> at, float y, float w, float h) {
    Shapes teeth;
    for (const float x : at) teeth.push_back(box(x, y, w, h));
    return teeth;
}

Shapes dots(std::initializer_list<Point> at, float radius) {
    Shapes all;
    for (const Point p : at) all.push_back(dot(p, radius));
    return all;
}

// Five short strokes around {16, 16}, from 5 to 10 units away. The angles lie evenly about 0, so
// they spread to the right, up to 1.2 radians to either side.
Shapes rays() {
    Shapes all;
    for (const float a : {-1.2f, -0.6f, 0.0f, 0.6f, 1.2f}) {
        const Point way{std::cos(a), std::sin(a)};
        all.push_back(line(2, {Point{16, 16} + way * 5, Point{16, 16} + way * 10}));
    }
    return all;
}

using Table = std::map<std::string_view, Shapes>;

// The shared shapes from here on are built when the program starts, in the order in which they are
// written. One that uses another has to stand below it, as REARM does with SWORD.
const Shapes SWORD = {line(3, {{4, 28}, {8.5f, 23.5f}}), line(3, {{5.5f, 18.5f}, {13.5f, 26.5f}}), line(3.4f, {{10, 22}, {24, 8}}),
                      fill({{29, 3}, {26, 10.6f}, {21.4f, 6}})};
// The eye is dark so that it shows on the filled head, and it comes second so that it lies on top.
const Shapes HORSE = {fill({{20, 2}, {21.5f, 6}, {26, 11}, {28.5f, 19}, {28, 29}, {13, 29}, {15, 23.5f}, {18, 18}, {13.5f, 18.5f},
                            {8.5f, 21.5f}, {4.5f, 21}, {3.5f, 17.5f}, {9, 10.5f}, {13.5f, 6.5f}, {17, 5.5f}}),
                      dark(dot({14.5f, 10.8f}, 1.5f))};
// The house and the orders to move in and out share this. The walls are only a frame, so a door or
// an arrow can be seen inside.
const Shapes ROOF_AND_WALLS = {fill({{16, 3}, {30, 15.5f}, {2, 15.5f}}), frame(2, 7, 15, 18, 13.5f)};
const Shapes FLAG = {line(2.5f, {{8, 3}, {8, 29}}), fill({{9, 4}, {27, 10}, {9, 16.5f}})};
// The half circle around {16, 12} with radius 7 ends at {9, 12} and {23, 12}, just where the line
// of the sides begins and ends. Move one and the other has to follow.
const Shapes BELL = {arc(2, {16, 12}, 7, PI, 2 * PI), line(2, {{9, 12}, {9, 18.5f}, {5, 24.5f}, {27, 24.5f}, {23, 18.5f}, {23, 12}})};

// Keys are string views and don't own their text, so they have to be literals or something else
// that lasts as long as the table. The same shapes may stand under several names; each entry then
// has its own copy.
Table resources() {
    // A round head over a body with rounded corners. The body is written out as a Figure because
    // no helper makes this kind: its stroke width is 0 and its corners have radius 5.
    const Shapes citizen = {dot({16, 9}, 5), Figure{Figure::Kind::ROUNDED, {{7, 17}, {18, 12}}, 0, 5}};
    return {
        {"citizen", citizen},
        {"unit_labour", citizen},
        {"food",
         {line(2, {{13.6f, 30}, {17.4f, 6}}), line(4, {{15, 25}, {8.6f, 19.6f}}), line(4, {{15.4f, 24.6f}, {22.6f, 20.6f}}),
          line(4, {{15.9f, 18.4f}, {10, 12.6f}}), line(4, {{16.2f, 18}, {23.4f, 13.8f}}), line(4, {{17, 11.4f}, {11.8f, 6}}),
          line(4, {{17.2f, 11}, {23.2f, 6.8f}})}},
        {"wood", {line(5, {{4.5f, 15}, {20.5f, 6}}), line(5, {{6.5f, 21.8f}, {26.5f, 10.8f}}), line(5, {{11, 27}, {28, 17.6f}})}},
        {"stone", {fill({{4, 21}, {8, 9}, {17, 4}, {28, 10}, {28, 22}, {15, 29}}), shade(0.35f, line(2, {{11, 8}, {15, 15}, {12, 20}}))}},
        {"gold", gold()},
        {"iron",
         {fill({{2, 8}, {27, 8}, {30, 11.5f}, {24, 14}, {21, 17.5f}, {21, 21}, {26, 25}, {26, 28.5f}, {7, 28.5f}, {7, 25}, {12, 21},
                {12, 17.5f}, {8.5f, 13.5f}})}},
        {"melee", SWORD},
        {"spear", SWORD},
        {"ranged",
         {arc(2, {8, 16}, 15, -1.2f, 1.2f), line(1.5f, {{13.4f, 2}, {13.4f, 30}}), line(2, {{4, 16}, {29, 16}}),
          line(2, {{25, 12.5f}, {29, 16}, {25, 19.5f}})}},
        {"mounted", HORSE},
        {"unit_mounted", HORSE},
    };
}

Table units() {
    Shapes ears = {line(2.5f, {{16, 30}, {16, 4}})}, trail;
    // Each height adds a pair of leaves, mirrored about the stem at x = 16: one from 15.5 out to
    // 6.5, the other from 16.5 out to 25.5.
    for (const float y : {25.0f, 19.5f, 14.0f, 8.5f})
        ears = ears + Shapes{fill({{15.5f, y}, {6.5f, y - 6}, {15.5f, y - 4}}), fill({{16.5f, y}, {25.5f, y - 6}, {16.5f, y - 4}})};
    // Each print lies 9 to the right of the one before and 7.5 higher. The last has its line from
    // {22, 13.5} to {26, 7.5} and its dot at {27.3, 3}.
    for (const float i : {0.0f, 1.0f, 2.0f})
        trail = trail + Shapes{line(3, {{4 + 9 * i, 28.5f - 7.5f * i}, {8 + 9 * i, 22.5f - 7.5f * i}}), dot({9.3f + 9 * i, 18 - 7.5f * i}, 2)};
    // The entry "unit_generic" isn't used by itself for a name that is missing: Figures::of
    // answers such a name with nothing, so the general icon has to be asked for.
    return {
        {"unit_forager",
         {arc(2.5f, {16, 17}, 9, 0, PI), line(2.5f, {{5, 17}, {27, 17}}), line(1.5f, {{11.5f, 18}, {11.5f, 24}}),
          line(1.5f, {{16, 18}, {16, 25}}), line(1.5f, {{20.5f, 18}, {20.5f, 24}}), arc(2, {16, 17}, 9, PI, 2 * PI)}},
        {"unit_farmer", ears},
        {"unit_club", {line(3, {{6, 27}, {20, 12}}), dot({22.5f, 9.5f}, 4)}},
        {"unit_axe", {line(3, {{6, 29}, {23, 4}}), fill({{21.2f, 6.6f}, {31, 8}, {24.4f, 20}, {18, 11.4f}})}},
        {"unit_sword", SWORD + Shapes{dot({4.5f, 27.5f}, 2.6f)}},
        {"unit_spear", {line(2.5f, {{5, 27}, {23, 9}}), fill({{29, 3}, {26, 12.5f}, {19.5f, 6}}), line(2, {{3.5f, 23.5f}, {8.5f, 28.5f}})}},
        {"unit_hoplite",
         {ring(2.5f, {12.5f, 18}, 9), line(2.5f, {{12.5f, 10}, {12.5f, 26}}), line(2.5f, {{26.5f, 30}, {26.5f, 9}}),
          fill({{26.5f, 1.5f}, {30, 10}, {23, 10}})}},
        {"unit_sling",
         {line(2.5f, {{16, 30}, {16, 20}, {7, 5}}), line(2.5f, {{16, 20}, {25, 5}}), arc(2, {16, 5}, 9, 0, PI), dot({16, 9}, 3.5f)}},
        {"unit_bow",
         {arc(2.5f, {8, 16}, 14, -1.15f, 1.15f), line(1.5f, {{13.7f, 3.2f}, {13.7f, 28.8f}}), line(2, {{3, 16}, {25, 16}}),
          fill({{31, 16}, {24, 11.5f}, {24, 20.5f}})}},
        {"unit_track", trail},
        {"unit_runner",
         {dot({20.5f, 5}, 3.2f), fill({{16, 9}, {21, 10.5f}, {17.5f, 19}, {12.5f, 18}}), line(3, {{15, 18}, {21, 21.5f}, {20, 29}}),
          line(3, {{14.5f, 18}, {11, 24.5f}, {4, 25.5f}}), line(2, {{19.5f, 11.5f}, {26, 15}}), line(2, {{16.5f, 10.5f}, {10, 11.5f}, {7, 16}})}},
        {"unit_ram",
         {line(5, {{4.5f, 18}, {22, 18}}), fill({{30.5f, 18}, {22, 12}, {22, 24}}), dot({8, 26.5f}, 3.5f), dot({19, 26.5f}, 3.5f),
          line(2, {{5, 17}, {13.5f, 5}, {22, 17}})}},
        {"unit_catapult",
         {line(3, {{4, 23}, {28, 23}}), dot({8.5f, 27}, 3), dot({23.5f, 27}, 3), line(2.5f, {{14, 23}, {14, 14}}),
          line(3, {{6.5f, 19.5f}, {23, 8.5f}}), ring(2.5f, {25.5f, 6.5f}, 3)}},
        {"unit_fishboat",
         {arc(2.5f, {13.5f, 18}, 11, 0, PI), line(2.5f, {{2.5f, 18}, {24.5f, 18}}), line(1.5f, {{8.5f, 19}, {8.5f, 26}}),
          line(1.5f, {{13.5f, 19}, {13.5f, 28}}), line(1.5f, {{18.5f, 19}, {18.5f, 26}}), line(2, {{19.5f, 17}, {29, 3}}),
          fill({{29.5f, 3}, {29.5f, 10}, {24.5f, 8}})}},
        {"unit_transport",
         {arc(2.5f, {16, 18}, 11, 0, PI), line(2.5f, {{4, 18}, {28, 18}}), frame(2, 10, 6, 12, 10), line(2, {{16, 6}, {16, 16}})}},
        {"unit_warship",
         Shapes{arc(3, {16, 17}, 12, 0, PI), line(3, {{3, 17}, {29, 17}}), line(2.5f, {{14, 17}, {14, 2}}),
                fill({{15.5f, 2.5f}, {27, 14}, {15.5f, 14}})} +
             dots({{9, 21}, {13.7f, 21}, {18.3f, 21}, {23, 21}}, 1.4f)},
        {"unit_generic", {arc(2.5f, {16, 16.5f}, 9, PI, 2 * PI), line(3, {{4.5f, 18}, {27.5f, 18}}), line(2.5f, {{16, 18}, {16, 26}})}},
    };
}

Table buildings() {
    // The arrow's tip is the centre of both rings. The short stroke starts at {26, 26}, which is
    // 10.6 from the centre and so on the outer ring, and carries the arrow's line on beyond it.
    const Shapes target = Shapes{ring(2, {18.5f, 18.5f}, 10.5f), ring(2, {18.5f, 18.5f}, 5)} + arrow(2.5f, {3, 3}, {18.5f, 18.5f}, 7) +
                          Shapes{line(2.5f, {{26, 26}, {29.5f, 29.5f}})};
    // An outline on two wheels with an arm across it; the box at the arm's upper end is its
    // weight. Used under two names, like the target and the tools.
    const Shapes engine = {closed(2.5f, {{7, 25}, {14, 9}, {21, 25}}), dot({7, 26}, 4), dot({21, 26}, 4), line(3, {{4, 16.5f}, {26, 8}}),
                           box(23.5f, 5, 6, 8)};
    // Two handles, a pick and a spade.
    const Shapes tools = {line(3, {{6, 28}, {23, 9}}),   arc(3, {14.5f, 18.5f}, 13.5f, -1.35f, -0.2f),
                          line(3, {{26, 28}, {11, 11}}), fill({{13, 8}, {8.5f, 13}, {3, 9}, {3.5f, 3}, {9, 3}})};
    // The castle starts as a low wall with three towers that overlap it. All are filled, so the
    // overlaps merge into one outline.
    Shapes fields, castle = {box(3, 15, 26, 14), box(3, 9, 7, 20), box(12.5f, 6, 7, 23), box(22, 9, 7, 20)};
    // Three rows, each with a short upright at its left end that reaches 2 units above and below
    // it.
    for (const float y : {16.0f, 21.5f, 27.0f}) fields = fields + Shapes{line(2, {{5, y}, {28, y}}), line(2, {{5, y - 2}, {5, y + 2}})};
    fields = fields + Shapes{line(1.5f, {{13, 14}, {13, 29}}), line(1.5f, {{21, 14}, {21, 29}}), line(2, {{23, 12}, {23, 2}}),
                             fill({{24, 2}, {30, 4.5f}, {24, 7.5f}})};
    // The teeth line up with the towers: the left one runs from 3 to 10, and its teeth start at 3
    // and 7.6 with a width of 2.4, so the second ends at 10. They reach half a unit down into the
    // tower. The dark gate has to come last, or the filled wall would hide it.
    castle =
        castle + battlements({3, 7.6f, 22, 26.6f}, 5.5f, 2.4f, 4) + battlements({12.5f, 17.1f}, 2.5f, 2.4f, 4) + Shapes{dark(box(12, 19, 8, 10))};
    // Names that share a picture, such as "siege" and "siege_workshop", have to be listed one by
    // one; nothing here maps one name to another.
    return {
        {"town_centre",
         {fill({{16, 7}, {30, 16}, {2, 16}}), frame(2, 6, 16, 20, 12.5f), line(2, {{12.5f, 17}, {12.5f, 28}}), line(2, {{19.5f, 17}, {19.5f, 28}}),
          line(2, {{16, 8}, {16, 1.5f}}), fill({{17, 1}, {24, 3.2f}, {17, 5.8f}})}},
        {"settlement",
         {fill({{9, 4}, {17.5f, 13}, {0.5f, 13}}), frame(1.8f, 3.5f, 13, 11, 10), fill({{22.5f, 11.5f}, {31.5f, 20.5f}, {13.5f, 20.5f}}),
          frame(1.8f, 17, 20.5f, 11, 8.5f)}},
        {"house", ROOF_AND_WALLS + Shapes{box(13.5f, 20, 5, 8.5f)}},
        {"granary",
         {arc(2.5f, {16, 14}, 10, PI, 2 * PI), frame(2, 6, 14, 20, 14.5f), line(1.8f, {{6, 17.5f}, {26, 17.5f}}),
          line(1.8f, {{6, 21}, {26, 21}}), box(13.2f, 21, 5.6f, 7.5f)}},
        {"farm_plot", fields},
        {"barracks",
         Shapes{frame(2, 4, 9, 24, 20), line(2.5f, {{10, 13.5f}, {22, 25}}), line(2.5f, {{22, 13.5f}, {10, 25}})} +
             battlements({3, 10.3f, 17.7f, 25}, 4, 4, 5)},
        {"archery_range", target},
        {"range", target},
        {"stable", moved(HORSE, {5, 0}, 0.7f) + Shapes{line(2, {{2.5f, 24}, {29.5f, 24}}), line(2, {{6, 21.5f}, {6, 30}}), line(2, {{26, 21.5f}, {26, 30}})}},
        {"siege_workshop", engine},
        {"siege", engine},
        {"market",
         {fill({{3, 11}, {7, 3}, {25, 3}, {29, 11}}), dot({7.3f, 11}, 4.2f), dot({16, 11}, 4.2f), dot({24.7f, 11}, 4.2f),
          line(2, {{5, 13}, {5, 29}}), line(2, {{27, 13}, {27, 29}}), frame(2, 5, 22, 22, 7), dot({16, 18.6f}, 2.2f)}},
        {"dock",
         {line(2, {{2.5f, 7}, {29.5f, 7}}), line(2, {{2.5f, 11}, {29.5f, 11}}), line(2.5f, {{6, 7}, {6, 29}}), line(2.5f, {{26, 7}, {26, 29}}),
          line(2, {{6, 16}, {26, 16}}), arc(2, {16, 22}, 5, 0, PI), line(2, {{10.5f, 22}, {21.5f, 22}})}},
        {"tower", Shapes{frame(2, 11, 7, 10, 22), box(14.5f, 13, 3, 6)} + battlements({9, 14.2f, 19.4f}, 3, 3.6f, 5)},
        {"wall",
         {frame(2, 3, 8, 26, 17), line(1.8f, {{3, 13.7f}, {29, 13.7f}}), line(1.8f, {{3, 19.3f}, {29, 19.3f}}), line(1.8f, {{12, 8}, {12, 13.7f}}),
          line(1.8f, {{21, 8}, {21, 13.7f}}), line(1.8f, {{8, 13.7f}, {8, 19.3f}}), line(1.8f, {{16.5f, 13.7f}, {16.5f, 19.3f}}),
          line(1.8f, {{25, 13.7f}, {25, 19.3f}}), line(1.8f, {{12, 19.3f}, {12, 25}}), line(1.8f, {{21, 19.3f}, {21, 25}})}},
        {"gate",
         {frame(2, 3, 9, 26, 20), line(2.5f, {{10.5f, 29}, {10.5f, 19}}), line(2.5f, {{21.5f, 29}, {21.5f, 19}}),
          arc(2.5f, {16, 19}, 5.5f, PI, 2 * PI), box(3, 4, 7, 5), box(22, 4, 7, 5)}},
        {"fortress", castle},
        {"tank_factory",
         Shapes{fill({{3, 14}, {3, 7}, {11, 14}}), fill({{11, 14}, {11, 7}, {19, 14}}), fill({{19, 14}, {19, 7}, {27, 14}}), box(25, 2, 4, 12),
                frame(2, 4, 14, 24, 8), line(3, {{4, 29}, {28, 29}})} +
             dots({{7, 25.5f}, {13, 25.5f}, {19, 25.5f}, {25, 25.5f}}, 1.9f)},
        {"airfield",
         {line(3, {{16, 3}, {16, 19}}), fill({{16, 6.5f}, {30, 13}, {30, 15.5f}, {2, 15.5f}, {2, 13}}), line(2, {{11.5f, 19}, {20.5f, 19}}),
          line(2, {{3, 23.5f}, {29, 23.5f}}), line(1.5f, {{5, 27}, {27, 27}}), line(1.5f, {{8, 30}, {24, 30}})}},
        {"naval_yard",
         {line(2.5f, {{3, 4}, {3, 29}, {29, 29}, {29, 4}}), line(1.5f, {{6, 25.8f}, {26, 25.8f}}), arc(2.5f, {16, 14.5f}, 9, 0, PI),
          line(2, {{7, 14.5f}, {25, 14.5f}}), line(2, {{14, 14}, {14, 7.5f}, {21, 13.5f}}), line(2.5f, {{2, 4}, {30, 4}})}},
        {"anti_air_gun",
         {dot({11, 25}, 4), line(3, {{8, 23}, {23, 8.5f}}), fill({{28.5f, 3}, {26.5f, 11}, {20.5f, 5}}), arc(2, {22, 9.5f}, 8, 0.35f, 1.5f),
          line(2, {{7, 4}, {7, 13}}), line(2, {{2.5f, 8.5f}, {11.5f, 8.5f}})}},
        {"farm", tools},
        {"gather", tools},
    };
}

// The sword is made smaller to leave room for the bent arrow at the lower right. The arrow's head
// starts at 2.3 while the arc runs on to 2.4, so the two overlap and no gap opens between them.
const Shapes REARM = moved(SWORD, {-1.5f, -1}, 0.82f) +
                     Shapes{arc(2, {23, 22.5f}, 6, -1.4f, 2.4f), turning_head({23, 22.5f}, 6, 2.3f, 5.5f)};

// Keys here have no level in them. Figures::of takes digits from 1 to 9 off the end of a "tech_"
// name before it looks, so a key that ended in one could never be found.
Table technologies() {
    return {
        {"tech_leaf", {line(2.5f, {{6, 29}, {15, 18}}), fill({{12, 21.5f}, {10, 12}, {16, 6}, {29, 3.5f}, {27, 16}, {21, 21.5f}})}},
        {"tech_log",
         {line(8, {{7, 24.5f}, {25, 24.5f}}), shade(0.5f, ring(1.5f, {25, 24.5f}, 1.8f)), line(3, {{8, 17}, {20, 5}}),
          fill({{17.8f, 4.6f}, {27, 5.5f}, {21.6f, 16}, {15, 8.4f}})}},
        {"tech_rock", Shapes{fill({{4, 22}, {8, 13}, {17, 10}, {26, 14}, {28.5f, 23}, {22, 29}, {9, 29}})} + across(2.5f, {10, 25}, {24, 7}) +
                          Shapes{arc(2.5f, {16, 16}, 12, -1.75f, -0.1f)}},
        {"tech_coin",
         {ring(2.5f, {16, 17.5f}, 9), line(2, {{16, 12}, {16, 23}}), line(2, {{12.5f, 14.5f}, {19.5f, 14.5f}}),
          line(2, {{12.5f, 20.5f}, {19.5f, 20.5f}})}},
        {"tech_iron",
         {fill({{2.5f, 29}, {5, 22}, {13, 22}, {15.3f, 29}}), fill({{16.7f, 29}, {19, 22}, {27, 22}, {29.5f, 29}}),
          fill({{9.5f, 19.5f}, {12, 12.5f}, {20, 12.5f}, {22.5f, 19.5f}})}},
        {"tech_pack", {frame(2.5f, 7, 8.5f, 18, 20), line(2, {{8, 9.5f}, {24, 27.5f}}), line(2, {{24, 9.5f}, {8, 27.5f}})}},
        {"tech_sprout", {line(2.5f, {{16, 29}, {16, 14}}), fill({{16, 20}, {6, 18.5f}, {3.5f, 9.5f}, {13, 11.5f}}), fill({{16, 16}, {19, 7.5f}, {29, 5}, {26, 14.5f}})}},
        {"tech_brick",
         {frame(2, 5, 10.5f, 22, 15), line(1.8f, {{5, 15.5f}, {27, 15.5f}}), line(1.8f, {{5, 20.5f}, {27, 20.5f}}), line(1.8f, {{12, 10.5f}, {12, 15.5f}}),
          line(1.8f, {{19, 15.5f}, {19, 20.5f}}), line(1.8f, {{12, 20.5f}, {12, 25.5f}})}},
        {"tech_tower", Shapes{frame(2.5f, 10.5f, 13, 11, 16), box(14.5f, 17, 3, 6)} + battlements({8.8f, 14.2f, 19.6f}, 7.5f, 3.6f, 5.5f)},
        {"tech_rearm", REARM},
        {"tech_generic", {ring(2, {16, 16}, 9), dot({16, 16}, 2.5f)}},
    };
}

Table orders() {
    // One cross for both "delete" and "cancel"; change it and both change.
    const Shapes cross = {line(3, {{7, 7}, {25, 25}}), line(3, {{25, 7}, {7, 25}})};
    // A single Figure, not a list, so it can stand directly among the other shapes of "defensive".
    const Figure shield = closed(2.5f, {{4, 6}, {16, 2.5f}, {28, 6}, {26.5f, 18}, {16, 29.5f}, {5.5f, 18}});
    // Struck-out icons are put together from the plain one and across(), as in "resign" and
    // "bell_clear". The stroke's dark border keeps it apart from the filled parts it crosses.
    return {
        {"move", arrow(3, {5, 27}, {28.5f, 3.5f}, 13)},
        {"attack",
         {line(2.5f, {{6, 5}, {24, 25}}), line(2.5f, {{26, 5}, {8, 25}}), line(2.5f, {{4.5f, 21.5f}, {10.5f, 27.5f}}),
          line(2.5f, {{27.5f, 21.5f}, {21.5f, 27.5f}})}},
        {"aggressive", Shapes{line(3, {{10, 28}, {24, 6}}), fill({{24, 2}, {28, 12}, {18, 10}})} + rays()},
        {"rearm", moved(REARM, {1, 0})},
        {"repair", {line(5, {{7, 26}, {17.5f, 14.5f}}), arc(3, {21, 10.5f}, 5, 0, 4)}},
        {"advance",
         {line(3, {{16, 18}, {16, 9}}), fill({{16, 2}, {23, 10.5f}, {9, 10.5f}}), line(2.5f, {{8, 23}, {16, 17.5f}, {24, 23}}),
          line(2.5f, {{8, 29}, {16, 23.5f}, {24, 29}})}},
        {"help",
         {fill({{3, 29}, {6, 14.5f}, {17.5f, 26}}), line(3, {{12, 20}, {21, 11}}),
          fill({{19.5f, 8.5f}, {25.5f, 2.5f}, {29.5f, 6.5f}, {23.5f, 12.5f}})}},
        {"move_in", ROOF_AND_WALLS + arrow(2.5f, {30.5f, 22}, {11, 22}, 7)},
        {"move_out", ROOF_AND_WALLS + arrow(2.5f, {11, 22}, {31, 22}, 7)},
        {"patrol", {arc(2.5f, {16, 16}, 10, 0.6f, 5), turning_head({16, 16}, 10, 5, 7), turning_head({16, 16}, 10, 0.6f, 7, -1)}},
        {"explore", Shapes{ring(2.5f, {16, 16}, 12), fill({{23, 9}, {18.2f, 18.2f}, {13.8f, 13.8f}}),
                           closed(1.5f, {{9.5f, 22.5f}, {13.8f, 13.8f}, {18.2f, 18.2f}})} +
                        dots({{16, 7}, {25, 16}, {16, 25}, {7, 16}}, 1.2f)},
        {"delete", cross},
        {"cancel", cross},
        {"bell", BELL + Shapes{line(2, {{16, 5}, {16, 2}}), dot({16, 28}, 2.4f)}},
        {"bell_clear", BELL + across(2.5f, {5, 29}, {27, 4})},
        {"stop", {frame(3, 7, 7, 18, 18)}},
        {"flag", FLAG},
        {"hold",
         {line(2.5f, {{16, 7}, {16, 28}}), line(2.5f, {{10, 11}, {22, 11}}), ring(2, {16, 4.5f}, 2.5f), arc(2.5f, {16, 17}, 11, 0.25f, PI - 0.25f),
          line(2, {{21.5f, 20.5f}, {27, 18.5f}, {29, 23.5f}}), line(2, {{10.5f, 20.5f}, {5, 18.5f}, {3, 23.5f}})}},
        {"guard",
         {closed(2.5f, {{2.5f, 8}, {10, 5}, {17.5f, 8}, {16.5f, 18}, {10, 27}, {3.5f, 18}}), dot({25, 8}, 3), line(2.5f, {{25, 12}, {25, 20}}),
          line(2, {{25, 20}, {22, 29}}), line(2, {{25, 20}, {28, 29}})}},
        {"no_attack",
         {line(2.5f, {{16, 26}, {16, 6}}), line(2.5f, {{11.5f, 20.5f}, {20.5f, 20.5f}}), ring(2, {16, 16}, 13),
          line(2, {{6.8f, 6.8f}, {25.2f, 25.2f}})}},
        {"defensive", {shield, line(2, {{16, 8}, {16, 23.5f}}), line(2, {{9.5f, 13.5f}, {22.5f, 13.5f}})}},
        {"formation", dots({{7, 11}, {16, 11}, {25, 11}, {7, 21}, {16, 21}, {25, 21}}, 3)},
        {"form_column", dots({{11, 6}, {21, 6}, {11, 16}, {21, 16}, {11, 26}, {21, 26}}, 3)},
        {"form_free", dots({{6, 9}, {16, 5}, {26, 11}, {8, 22}, {17.5f, 17}, {25, 26}}, 3)},
        {"resign", FLAG + across(2, {3, 23}, {28, 3})},
        {"heal", {dot({16, 16}, 10), dark(box(14, 8, 4, 16)), dark(box(8, 14, 16, 4))}},
        {"tribute",
         {fill({{11.5f, 10}, {20.5f, 10}, {26, 16}, {28, 22}, {26, 28}, {16, 29.5f}, {6, 28}, {4, 22}, {6, 16}}),
          fill({{11, 8.5f}, {9, 3}, {13, 4.5f}, {16, 2.5f}, {19, 4.5f}, {23, 3}, {21, 8.5f}}), shade(0.5f, line(1.5f, {{10.5f, 10}, {21.5f, 10}})),
          shade(0.5f, ring(1.5f, {16, 20}, 4))}},
        {"menu", {line(3, {{6, 9}, {26, 9}}), line(3, {{6, 16}, {26, 16}}), line(3, {{6, 23}, {26, 23}})}},
        {"techtree",
         {line(2, {{16, 10}, {16, 16}}), line(2, {{8, 22}, {8, 16}, {24, 16}, {24, 22}}), box(11.5f, 3, 9, 8), box(3.5f, 21, 9, 8),
          box(19.5f, 21, 9, 8)}},
        {"unknown", {closed(2.5f, {{16, 3}, {29, 16}, {16, 29}, {3, 16}}), arc(2, {16, 13}, 4, -1.2f, 2), dot({16, 23}, 2)}},
    };
}

Shapes hexagon() {
    Figure shape = closed(2, {});
    // Corners 60 degrees apart on a circle of radius 5.5 around {8, 8}: the first is {13.5, 8},
    // the second about {10.75, 12.76}. The shape is a closed one, so six points are enough and the
    // first isn't repeated.
    for (int i = 0; i < 6; ++i) shape.points.push_back({8 + 5.5f * std::cos(float(i) * PI / 3), 8 + 5.5f * std::sin(float(i) * PI / 3)});
    return {shape};
}

}  // namespace

int Figures::level(std::string_view symbol) {
    // back() mustn't be called on an empty view, so an empty symbol is read as a blank, which is
    // no digit.
    const char last = symbol.empty() ? ' ' : symbol.back();
    // Only the last digit counts, and only after "tech_": "tech_leaf3" has level 3, while
    // "tech_leaf" and "unit_axe" have 0. A final 0 also gives 0, the same as no level.
    return symbol.starts_with("tech_") && last >= '0' && last <= '9' ? last - '0' : 0;
}

std::span<const Figure> Figures::of(std::string_view symbol) {
    // Built on the first call and never changed afterwards, which is why spans into it stay valid
    // for the rest of the run.
    static const Table FIGURES = [] {
        Table all;
        // merge moves entries out of `part`, so each table is taken by value; the elements of the
        // list itself are constant. If two tables had the same name, the one listed earlier would
        // win and the other would be dropped without a word.
        for (Table part : {resources(), units(), buildings(), technologies(), orders()}) all.merge(part);
        return all;
    }();
    while (level(symbol) > 0) symbol.remove_suffix(1);
    // By now the level is gone: "tech_leaf3" is looked up as "tech_leaf". With two such digits at
    // the end the loop above takes off both, although level() reports only the last.
    const auto found = FIGURES.find(symbol);
    // An unknown name gives an empty span, so a caller that goes through the shapes simply draws
    // nothing.
    return found == FIGURES.end() ? std::span<const Figure>() : std::span<const Figure>(found->second);
}

std::span<const Figure> Figures::mark(std::string_view command_group) {
    // These lists are static because the spans returned below point into them; as plain locals
    // they would be gone when the function returns.
    static const Shapes BUILD = {line(2, {{14, 2}, {3, 2}, {3, 14}}), line(2, {{3, 26}, {14, 26}})};
    static const Shapes TRAIN = {ring(2, {8, 8}, 6.5f)}, RESEARCH = hexagon();
    // Walls come with their own command group but carry the same mark as other buildings. A group
    // that isn't named here gets no mark.
    if (command_group == "build" || command_group == "wall") return BUILD;
    if (command_group == "train") return TRAIN;
    if (command_group == "research") return RESEARCH;
    return {};
}
