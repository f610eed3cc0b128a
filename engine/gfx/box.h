#pragma once
#include <algorithm>
#include <limits>
#include <optional>

#include "engine/gfx/transform.h"

// A box along the axes. One that holds nothing yet has its low corner above the high one.
struct Box {
    Vec3 low{1e300, 1e300, 1e300}, high{-1e300, -1e300, -1e300};

    static constexpr Box sized(Vec3 position, Vec3 size) { return {position, position + size}; }
    constexpr bool is_empty() const { return low.x > high.x || low.y > high.y || low.z > high.z; }
    constexpr Vec3 size() const { return is_empty() ? Vec3{} : high - low; }
    constexpr Vec3 centre() const { return is_empty() ? Vec3{} : (low + high) * 0.5; }
    void add(Vec3 p) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
    void add(const Box &b) {
        if (!b.is_empty()) add(b.low), add(b.high);
    }
    constexpr Box grown(double by) const { return {low - Vec3{by, by, by}, high + Vec3{by, by, by}}; }
    constexpr Vec3 corner(int i) const {
        return {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
    }
    // The box around this one after it was carried.
    Box carried(const Transform &by) const {
        Box result;
        if (!is_empty())
            for (int i = 0; i < 8; ++i) result.add(by.point(corner(i)));
        return result;
    }
};

// The side on which `normal` points is outside.
struct Plane {
    Vec3 normal;
    double distance = 0.0;  // from the origin, along the normal
    constexpr double above(Vec3 p) const { return normal.dot(p) - distance; }
    // Whether all of the box is outside.
    constexpr bool leaves_out(const Box &box) const {
        const Vec3 nearest{normal.x > 0 ? box.low.x : box.high.x, normal.y > 0 ? box.low.y : box.high.y,
                           normal.z > 0 ? box.low.z : box.high.z};
        return above(nearest) > 0.0;
    }
};

struct Ray {
    Vec3 origin, direction;

    constexpr Vec3 at(double distance) const { return origin + direction * distance; }

    // Distances are in lengths of the direction. Only what lies ahead counts; either face of a triangle does.
    std::optional<double> hit(Vec3 a, Vec3 b, Vec3 c) const {
        const Vec3 ab = b - a, ac = c - a, p = direction.cross(ac);
        const double det = ab.dot(p);
        if (std::abs(det) < 1e-14) return {};
        const Vec3 from_a = origin - a, q = from_a.cross(ab);
        const double u = from_a.dot(p) / det, v = direction.dot(q) / det, t = ac.dot(q) / det;
        if (u < 0.0 || v < 0.0 || u + v > 1.0 || t < 0.0) return {};
        return t;
    }
    std::optional<double> hit_level(double y) const {
        if (std::abs(direction.y) < 1e-5) return {};
        const double t = (y - origin.y) / direction.y;
        if (t < 0.0) return {};
        return t;
    }
    // Where the ray enters the box; 0 when it starts inside.
    std::optional<double> hit(const Box &box) const {
        double enter = 0.0, leave = std::numeric_limits<double>::infinity();
        for (int axis = 0; axis < 3; ++axis) {
            const double o = origin[axis], d = direction[axis];
            if (std::abs(d) < 1e-12) {
                if (o < box.low[axis] || o > box.high[axis]) return {};
                continue;
            }
            const double t1 = (box.low[axis] - o) / d, t2 = (box.high[axis] - o) / d;
            enter = std::max(enter, std::min(t1, t2));
            leave = std::min(leave, std::max(t1, t2));
        }
        if (leave < enter) return {};
        return enter;
    }
};
