/*
 * Does arithmetic on pairs of floats, and builds, tests and cuts upright rectangles kept as upper
 * left corner and size. The far corner is not stored but worked out from both. Sizes are expected
 * not to be negative: between and overlap keep to that, while a Rect filled by hand or shrunk by
 * grown may break it, and then contains finds no point in it.
 */
#pragma once
#include <algorithm>
#include <cmath>

// A place on the screen or in a picture, in pixels or in the interface's points; y grows downward.
struct Point {
    float x = 0.0f;
    float y = 0.0f;

    constexpr Point operator-() const { return {-x, -y}; }
    constexpr Point &operator+=(Point b) { return *this = {x + b.x, y + b.y}; }
    constexpr Point &operator-=(Point b) { return *this = {x - b.x, y - b.y}; }
    constexpr float dot(Point b) const { return x * b.x + y * b.y; }
    float length() const { return std::sqrt(dot(*this)); }
    float distance_to(Point b) const { return Point{b.x - x, b.y - y}.length(); }
    bool is_finite() const { return std::isfinite(x) && std::isfinite(y); }
};

constexpr Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
constexpr Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
constexpr Point operator*(Point a, float by) { return {a.x * by, a.y * by}; }
constexpr Point operator*(Point a, Point b) { return {a.x * b.x, a.y * b.y}; }
constexpr Point operator/(Point a, float by) { return {a.x / by, a.y / by}; }
// Component by component, as for the ratio of two sizes; a zero in b gives an infinity or NaN.
constexpr Point operator/(Point a, Point b) { return {a.x / b.x, a.y / b.y}; }
constexpr bool operator==(Point a, Point b) { return a.x == b.x && a.y == b.y; }
constexpr bool operator!=(Point a, Point b) { return !(a == b); }

struct Rect {
    Point position, size;

    // The corners may come in any order: (5, 1) and (2, 4) give position (2, 1) and size (3, 3).
    static Rect between(Point a, Point b) {
        const Point low{std::min(a.x, b.x), std::min(a.y, b.y)};
        return {low, {std::max(a.x, b.x) - low.x, std::max(a.y, b.y) - low.y}};
    }
    constexpr Point end() const { return position + size; }
    constexpr Point centre() const { return position + size * 0.5f; }
    constexpr bool has_area() const { return size.x > 0.0f && size.y > 0.0f; }
    // The left and upper edge belong to a rectangle, the right and lower one don't: neighbours share no point.
    constexpr bool contains(Point p) const {
        return p.x >= position.x && p.y >= position.y && p.x < position.x + size.x && p.y < position.y + size.y;
    }
    // The size grows by twice the amount because the corner moves out by it once; so the centre
    // stays. A negative amount shrinks without a stop at zero: a width of 10 grown by -6 becomes
    // -2.
    constexpr Rect grown(float by) const { return {position - Point{by, by}, size + Point{2 * by, 2 * by}}; }
    Rect overlap(Rect b) const {
        const Point low{std::max(position.x, b.position.x), std::max(position.y, b.position.y)};
        const Point high{std::min(end().x, b.end().x), std::min(end().y, b.end().y)};
        // Spans 0 to 10 and 6 to 14 share 6 to 10, a width of 4. For 0 to 10 and 12 to 20 the
        // difference is -2 and is held at 0, so ask has_area whether two rectangles meet.
        return {low, {std::max(0.0f, high.x - low.x), std::max(0.0f, high.y - low.y)}};
    }
};

// Exact, and position counts even without area: two empty rectangles in different places are
// unequal.
constexpr bool operator==(Rect a, Rect b) { return a.position == b.position && a.size == b.size; }
constexpr bool operator!=(Rect a, Rect b) { return !(a == b); }
