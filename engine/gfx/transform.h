/*
 * Maps vectors by weighing three stored axes with their components; points also gain the origin.
 * The product and the inverse are both built from that step, so at(p) * turned_y(a) * scaled(s)
 * first sizes a thing, then turns it, then moves it.
 */
#pragma once
#include "engine/gfx/vec3.h"

// Where the three axes of a thing point, with its size in their lengths, and where it stands.
struct Transform {
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    Vec3 origin;

    static Transform at(Vec3 place) { return {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, place}; }
    static Transform scaled(Vec3 by) { return {{by.x, 0, 0}, {0, by.y, 0}, {0, 0, by.z}, {}}; }
    // Angles in radians, counter-clockwise seen against the axis.
    static Transform turned_y(double angle) {
        const double c = std::cos(angle), s = std::sin(angle);
        // A quarter turn takes x to -z and z to x.
        return {{c, 0, -s}, {0, 1, 0}, {s, 0, c}, {}};
    }
    static Transform turned_x(double angle) {
        const double c = std::cos(angle), s = std::sin(angle);
        return {{1, 0, 0}, {0, c, s}, {0, -s, c}, {}};
    }
    static Transform turned_z(double angle) {
        const double c = std::cos(angle), s = std::sin(angle);
        return {{c, s, 0}, {-s, c, 0}, {0, 0, 1}, {}};
    }

    constexpr Vec3 direction(Vec3 v) const { return x * v.x + y * v.y + z * v.z; }
    constexpr Vec3 point(Vec3 p) const { return direction(p) + origin; }
    // (a * b) does b first.
    constexpr Transform operator*(const Transform &b) const {
        return {direction(b.x), direction(b.y), direction(b.z), point(b.origin)};
    }
    Transform inverse() const {
        // Each cross product is square to two axes, so it picks out the share of the third. The
        // axes must span a volume: if one is zero or all lie in a plane, the divisions give
        // infinities or NaN. For scaled({2, 4, 5}) yz is (20, 0, 0) and the volume 40, so a.x is
        // 0.5.
        const Vec3 yz = y.cross(z), zx = z.cross(x), xy = x.cross(y);
        const double volume = x.dot(yz);
        const Vec3 a = yz / volume, b = zx / volume, c = xy / volume;  // the rows
        Transform back{{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {}};
        // Needs the finished axes of `back`, and makes back.point(origin) come out as zero.
        back.origin = -back.direction(origin);
        return back;
    }
    constexpr bool operator==(const Transform &b) const { return x == b.x && y == b.y && z == b.z && origin == b.origin; }
    constexpr bool operator!=(const Transform &b) const { return !(*this == b); }
};
