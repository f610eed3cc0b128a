/*
 * Turns shapes, pictures and texts into one list of vertices and one list of commands, each shape
 * command covering the vertices from its first to its end. Drawing order is the order of calls:
 * triangles_with continues the last command while texture and snapping match, and starts another
 * otherwise. Each shape asks for its command, appends its vertices and then moves the end, while a
 * text is a command of its own without vertices. Shapes with slanted or round edges also get a rim
 * that fades to transparent, built from the directions that ways_out computes.
 */
#include "engine/canvas/drawing.h"

#include <algorithm>
#include <cmath>

static constexpr float PI = 3.14159265f;

// Both go together, as commands hold positions in the vertex list.
void Drawing::clear() {
    vertices.clear();
    commands.clear();
}

// The caller must set the end after adding its vertices, and before another command is added,
// which can move the list and break the reference. Two plain rectangles in a row share one command
// with 12 vertices.
Drawing::Command &Drawing::triangles_with(const std::shared_ptr<Texture> &texture, bool snapped) {
    // A text has no texture either, so without the font test a plain shape could be joined to it.
    const bool goes_on = !commands.empty() && !commands.back().font && commands.back().texture == texture &&
                         commands.back().snapped == snapped;
    if (!goes_on) {
        commands.emplace_back();
        commands.back().texture = texture;
        commands.back().snapped = snapped;
        commands.back().first = vertices.size();
    }
    return commands.back();
}

void Drawing::quad(Rect area, Rect uv, Colour colour) {
    const Point a = area.position, c = area.end(), u = uv.position, w = uv.end();
    // Clockwise from the top left; the two triangles share the diagonal from corner 0 to corner 2.
    const Vertex corners[] = {{a, {}, u, colour}, {{c.x, a.y}, {}, {w.x, u.y}, colour}, {c, {}, w, colour}, {{a.x, c.y}, {}, {u.x, w.y}, colour}};
    for (const int i : {0, 1, 2, 0, 2, 3}) vertices.push_back(corners[i]);
}

void Drawing::rect(Rect area, Colour colour) {
    Command &to = triangles_with(nullptr, true);
    quad(area, {}, colour);
    to.end = vertices.size();
}

// The side bars leave out the corners, or a translucent colour would be laid twice there. A 10 by
// 6 frame of width 1 has bars 10 long above and below, and 4 long at the sides.
void Drawing::frame(Rect area, Colour colour, float width) {
    const Point p = area.position, s = area.size;
    rect({p, {s.x, width}}, colour);
    rect({{p.x, p.y + s.y - width}, {s.x, width}}, colour);
    rect({{p.x, p.y + width}, {width, s.y - 2 * width}}, colour);
    rect({{p.x + s.x - width, p.y + width}, {width, s.y - 2 * width}}, colour);
}

// The way out at each corner: its length makes both neighbouring edges move by 1. `side` is 1 when the corners run
// clockwise on the screen.
static std::vector<Point> ways_out(std::span<const Point> points, bool closed, float side) {
    const size_t n = points.size();
    std::vector<Point> ways(n);
    const auto normal = [&](size_t i) {  // of the edge from i to the next
        const Point d = points[(i + 1) % n] - points[i];
        // Two equal points would divide by zero; this way their normal is simply zero.
        const float length = std::max(d.length(), 1e-6f);
        // For an edge running right this is (0, -1), up on the screen: the outside when corners
        // run clockwise.
        return Point{d.y / length, -d.x / length} * side;
    };
    for (size_t i = 0; i < n; ++i) {
        // The ends of an open line have one edge only, which then counts as both neighbours. An
        // open line needs at least two points, which lines() makes sure of.
        const Point after = closed || i + 1 < n ? normal(i) : normal(i - 1);
        const Point before = closed || i > 0 ? normal((i + n - 1) % n) : after;
        const Point sum = before + after;
        // For a right angle with normals (0, -1) and (1, 0) the sum is (1, -1) and the factor 1,
        // so both edges move by 1. On a straight line the sum has length 2 and the factor is a
        // half.
        ways[i] = sum * (2.0f / std::max(sum.dot(sum), 0.5f));  // no spikes at sharp corners
    }
    return ways;
}

// Twice the signed area: 2 for a unit square with clockwise corners.
static float turn(std::span<const Point> corners) {  // above 0: clockwise on the screen
    float area = 0.0f;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point a = corners[i], b = corners[(i + 1) % corners.size()];
        area += a.x * b.y - b.x * a.y;
    }
    return area;
}

// A fan from corner 0 fills the inside, moved in by half a unit; a ring around it fades from the
// full colour to none, half inside and half outside the true edge. A square takes 6 + 24 vertices.
void Drawing::convex(std::span<const Point> corners, Colour colour) {
    const size_t n = corners.size();
    if (n < 3) return;
    const std::vector<Point> out = ways_out(corners, true, turn(corners) >= 0.0f ? 1.0f : -1.0f);
    Command &to = triangles_with(nullptr, false);
    // The same colour with no alpha, so the rim fades without changing its hue.
    const Colour gone = colour.with_alpha(0.0f);
    const auto inner = [&](size_t i) { return Vertex{corners[i], out[i] * -0.5f, {}, colour}; };
    const auto outer = [&](size_t i) { return Vertex{corners[i], out[i] * 0.5f, {}, gone}; };
    for (size_t i = 2; i < n; ++i) vertices.insert(vertices.end(), {inner(0), inner(i - 1), inner(i)});
    for (size_t i = 0; i < n; ++i) {
        const size_t next = (i + 1) % n;
        vertices.insert(vertices.end(), {inner(i), outer(i), outer(next), inner(i), outer(next), inner(next)});
    }
    to.end = vertices.size();
}

// Cuts off one ear after the other: a corner whose triangle holds no other corner.
void Drawing::polygon(std::span<const Point> corners, Colour colour) {
    const float side = turn(corners) >= 0.0f ? 1.0f : -1.0f;
    // Above 0 where the outline bulges outwards, below 0 where it turns in; side makes this hold
    // for both directions of the corners.
    const auto bend = [&](Point a, Point b, Point c) { return side * ((b.x - a.x) * (c.y - b.y) - (b.y - a.y) * (c.x - b.x)); };
    const size_t n = corners.size();
    bool is_convex = true;
    for (size_t i = 0; i < n; ++i) is_convex = is_convex && bend(corners[i], corners[(i + 1) % n], corners[(i + 2) % n]) >= 0.0f;
    // Fewer than three corners also end up here, and convex draws nothing for them.
    if (is_convex) return convex(corners, colour);

    const std::vector<Point> out = ways_out(corners, true, side);
    Command &to = triangles_with(nullptr, false);
    // Row numbers instead of points, so that each corner still finds its way out after others were
    // cut.
    std::vector<size_t> left(n);
    for (size_t i = 0; i < n; ++i) left[i] = i;
    const auto add = [&](size_t i, float way, Colour c) { vertices.push_back({corners[i], out[i] * way, {}, c}); };
    while (left.size() > 2) {
        // Stays 0 when no corner qualifies, as with an outline that crosses itself. One corner is
        // still removed each round, so the loop ends after n - 2 triangles.
        size_t ear = 0;
        for (size_t i = 0; i < left.size(); ++i) {
            const Point a = corners[left[(i + left.size() - 1) % left.size()]], b = corners[left[i]], c = corners[left[(i + 1) % left.size()]];
            if (bend(a, b, c) < 0.0f) continue;
            const bool is_free = std::none_of(left.begin(), left.end(), [&](size_t k) {
                const Point p = corners[k];
                // Corners at the same place as the triangle's own do not block it; one lying on
                // its edge does.
                return p != a && p != b && p != c && bend(a, b, p) >= 0 && bend(b, c, p) >= 0 && bend(c, a, p) >= 0;
            });
            if (is_free) {
                ear = i;
                break;
            }
        }
        // Adding the size before subtracting 1 keeps the unsigned index from wrapping below zero.
        // The ear is erased only after its triangle is written, because the neighbours are found
        // through it.
        for (const size_t i : {ear + left.size() - 1, ear, ear + 1}) add(left[i % left.size()], -0.5f, colour);
        left.erase(left.begin() + long(ear));
    }
    const Colour gone = colour.with_alpha(0.0f);
    // The rim follows all the original corners, not the list that was used up above.
    for (size_t i = 0; i < n; ++i) {
        const size_t next = (i + 1) % n;
        add(i, -0.5f, colour), add(i, 0.5f, gone), add(next, 0.5f, gone);
        add(i, -0.5f, colour), add(next, 0.5f, gone), add(next, -0.5f, colour);
    }
    to.end = vertices.size();
}

void Drawing::lines(std::span<const Point> points, Colour colour, float width, bool closed) {
    const size_t n = points.size();
    if (n < 2) return;
    // The direction of the points does not matter here, since the line spreads to both sides
    // alike.
    const std::vector<Point> out = ways_out(points, closed, 1.0f);
    Command &to = triangles_with(nullptr, false);
    const Colour gone = colour.with_alpha(0.0f);
    // Four rails along the line: outside, two edges, outside.
    const auto rail = [&](size_t i, int r) {
        // With width 4 the coloured edges lie 2 from the middle and are moved in by half a unit,
        // while the transparent rails start at the same place and are moved out by half.
        const float side = r < 2 ? -1.0f : 1.0f, spread = r == 0 || r == 3 ? 0.5f : -0.5f;
        return Vertex{points[i] + out[i] * (side * width / 2), out[i] * (side * spread), {}, r == 0 || r == 3 ? gone : colour};
    };
    // Three points make two pieces when open and three when closed; each piece takes 18 vertices.
    for (size_t i = 0; i + (closed ? 0 : 1) < n; ++i)
        for (int r = 0; r < 3; ++r) {
            const size_t next = (i + 1) % n;
            vertices.insert(vertices.end(), {rail(i, r), rail(i, r + 1), rail(next, r + 1), rail(i, r), rail(next, r + 1), rail(next, r)});
        }
    to.end = vertices.size();
}

void Drawing::line(Point a, Point b, Colour colour, float width) {
    const Point ends[] = {a, b};
    lines(ends, colour, width);
}

static std::vector<Point> arc_points(Point centre, float radius, float from, float to) {
    // Steps grow with the root of the radius: a full circle of radius 25 gets 51, one of radius
    // 100 gets 101. Both ends are included, so there is one point more than steps.
    const int steps = std::max(2, int(std::ceil(std::abs(to - from) * std::sqrt(std::max(radius, 1.0f)) * 1.6f)));
    std::vector<Point> points;
    for (int i = 0; i <= steps; ++i) {
        const float angle = from + (to - from) * float(i) / float(steps);
        points.push_back(centre + Point{std::cos(angle), std::sin(angle)} * radius);
    }
    return points;
}

void Drawing::circle(Point centre, float radius, Colour colour) {
    std::vector<Point> points = arc_points(centre, radius, 0.0f, 2 * PI);
    // After a full turn the last point lies on the first and would make an edge without length.
    points.pop_back();
    convex(points, colour);
}

void Drawing::arc(Point centre, float radius, float from, float to, Colour colour, float width) {
    std::vector<Point> points = arc_points(centre, radius, from, to);
    // The tolerance lets a full turn with rounding errors still count as closed, which avoids a
    // seam.
    const bool closed = std::abs(to - from) >= 2 * PI - 1e-4f;
    if (closed) points.pop_back();
    lines(points, colour, width, closed);
}

void Drawing::rounded(Rect area, float radius, Colour fill, Colour border, float border_width) {
    // At most half the shorter side, or the corners would overlap: 40 by 10 with radius 8 gets 5.
    radius = std::min(radius, std::min(area.size.x, area.size.y) / 2);
    if (radius <= 0.0f) {
        if (fill.a > 0.0f) rect(area, fill);
        if (border_width > 0.0f && border.a > 0.0f) frame(area, border, border_width);
        return;
    }
    const auto outline = [&](float inset) {
        std::vector<Point> points;
        const Rect r = area.grown(-inset);
        const float round = std::max(radius - inset, 0.0f);
        // Centres from the bottom right over bottom left and top left to the top right. With y
        // pointing down, the quarter turns in the loop join them into one clockwise outline.
        const Point corners[] = {r.end() - Point{round, round}, {r.position.x + round, r.end().y - round},
                                 r.position + Point{round, round}, {r.end().x - round, r.position.y + round}};
        for (int i = 0; i < 4; ++i) {
            const std::vector<Point> part = arc_points(corners[i], round, float(i) * PI / 2, float(i + 1) * PI / 2);
            points.insert(points.end(), part.begin(), part.end());
        }
        return points;
    };
    if (fill.a > 0.0f) convex(outline(0.0f), fill);
    // The line runs half its width inside, so the border stays within the area: width 2 runs along
    // an inset of 1 and covers 0 to 2.
    if (border_width > 0.0f && border.a > 0.0f) lines(outline(border_width / 2), border, border_width, true);
}

void Drawing::picture(const std::shared_ptr<Texture> &texture, Rect area, Colour tint) {
    // Parts of a picture are given in its pixels, not as shares from 0 to 1.
    if (texture) picture(texture, area, {{}, {float(texture->width()), float(texture->height())}}, tint);
}

void Drawing::picture(const std::shared_ptr<Texture> &texture, Rect area, Rect part, Colour tint) {
    if (!texture) return;
    Command &to = triangles_with(texture, true);
    quad(area, part, tint);
    to.end = vertices.size();
}

void Drawing::slices(const std::shared_ptr<Texture> &texture, Rect area, Cuts cuts, bool tiled, Colour tint) {
    if (!texture) return;
    const float width = float(texture->width()), height = float(texture->height());
    // Units of a pixel. A box smaller than its corners shrinks them.
    const float unit = 1.0f / cuts.density;
    const float across = std::max(cuts.left + cuts.right, 1.0f), down = std::max(cuts.top + cuts.bottom, 1.0f);
    // One factor for both directions, so corners keep their shape. Cuts of 8 and 8 in a box 10
    // wide give 10 / 16, and each corner becomes 5 wide.
    const float shrink = std::min({unit, area.size.x / across, area.size.y / down});
    struct Strip {
        float to, to_end, from, from_end;
    };
    const auto strips = [&](float start, float length, float low, float high, float texels) {
        std::vector<Strip> result{{start, start + low * shrink, 0.0f, low}};
        const float begin = start + low * shrink, end = start + length - high * shrink, middle = texels - low - high;
        // A whole number of tiles, stretched to fit: 100 to fill with a middle of 30 at density 1
        // makes three tiles of 33.3. Untiled, one piece takes up the whole length.
        const int tiles = tiled && middle > 0.0f ? std::max(1, int(std::round((end - begin) / (middle * unit)))) : 1;
        for (int i = 0; i < tiles; ++i)
            result.push_back(
                {begin + (end - begin) * float(i) / float(tiles), begin + (end - begin) * float(i + 1) / float(tiles), low, texels - high});
        result.push_back({end, start + length, texels - high, texels});
        return result;
    };
    Command &to = triangles_with(texture, true);
    // Strips without length are left out, such as the middle of a box that its corners fill.
    for (const Strip &y : strips(area.position.y, area.size.y, cuts.top, cuts.bottom, height))
        for (const Strip &x : strips(area.position.x, area.size.x, cuts.left, cuts.right, width))
            if (x.to_end > x.to && y.to_end > y.to)
                quad(Rect{{x.to, y.to}, {x.to_end - x.to, y.to_end - y.to}}, Rect{{x.from, y.from}, {x.from_end - x.from, y.from_end - y.from}},
                     tint);
    to.end = vertices.size();
}

// Each corner takes the colour at its own index, so there must be at least as many colours as
// corners, and three corners for each triangle.
void Drawing::triangles(std::span<const Point> corners, std::span<const Colour> colours) {
    Command &to = triangles_with(nullptr, false);
    for (size_t i = 0; i < corners.size(); ++i) vertices.push_back({corners[i], {}, {}, colours[i]});
    to.end = vertices.size();
}

void Drawing::text(const std::shared_ptr<Font> &font, float size, Point at, std::string_view words, Colour colour, Colour outline,
                   float outline_width) {
    if (!font || words.empty()) return;
    Command text;
    text.font = font;
    text.size = size;
    text.position = at;
    // Copied, because the command outlives the call and the view may not.
    text.words = std::string(words);
    text.colour = colour;
    text.outline = outline;
    text.outline_width = outline_width;
    commands.push_back(std::move(text));
}
