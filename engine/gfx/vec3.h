/*
 * Does arithmetic on triples of doubles, component by component except in dot and cross. Lengths
 * rest on dot, and Transform's inverse on both. Nothing here checks its input: zero divisors and
 * NaN pass through as IEEE arithmetic has them, and normalised alone handles the zero length.
 */
#pragma once
#include <cmath>

#include "engine/core/vec2.h"

// A place in the drawn world: metres, y up. In doubles, because rays over a whole map are too long for floats; what
// goes to the graphics card becomes float on the way.
struct Vec3 {
    double x = 0.0, y = 0.0, z = 0.0;

    constexpr Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr Vec3 &operator+=(Vec3 b) { return *this = {x + b.x, y + b.y, z + b.z}; }
    constexpr Vec3 &operator-=(Vec3 b) { return *this = {x - b.x, y - b.y, z - b.z}; }
    constexpr double dot(Vec3 b) const { return x * b.x + y * b.y + z * b.z; }
    // The order counts: x cross y is z, y cross x is -z.
    constexpr Vec3 cross(Vec3 b) const { return {y * b.z - z * b.y, z * b.x - x * b.z, x * b.y - y * b.x}; }
    double length() const { return std::sqrt(dot(*this)); }
    double distance_to(Vec3 b) const { return Vec3{b.x - x, b.y - y, b.z - z}.length(); }
    Vec3 normalised() const {
        const double l = length();
        // A zero vector has no direction and stays zero instead of becoming NaN. A NaN length
        // fails the comparison too and also gives zero.
        return l > 0.0 ? Vec3{x / l, y / l, z / l} : Vec3{};
    }
    bool is_finite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
    // Drops the height and narrows to float, so on_ground(v.ground(), v.y) can differ from v in
    // the last digits.
    constexpr Vec2 ground() const { return {float(x), float(z)}; }
    // 0 is x, 1 is y, and whatever else is given reads z.
    constexpr double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
};

constexpr Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vec3 operator*(Vec3 a, double by) { return {a.x * by, a.y * by, a.z * by}; }
constexpr Vec3 operator*(double by, Vec3 a) { return a * by; }
constexpr Vec3 operator*(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr Vec3 operator/(Vec3 a, double by) { return {a.x / by, a.y / by, a.z / by}; }
// Exact, without a tolerance: results of different calculations may differ by a rounding, and a
// NaN equals nothing, not even itself.
constexpr bool operator==(Vec3 a, Vec3 b) { return a.x == b.x && a.y == b.y && a.z == b.z; }
constexpr bool operator!=(Vec3 a, Vec3 b) { return !(a == b); }
constexpr Vec3 on_ground(Vec2 at, double height = 0.0) { return {double(at.x), height, double(at.z)}; }
constexpr double radians(double degrees) { return degrees * 3.14159265358979323846 / 180.0; }
