#pragma once
#include <cmath>
#include <cstdint>

// A point or a direction on the ground. Every operation rounds to float, on every machine alike; a real that
// scales a pair is rounded to float before it does. What leaves the pair (a component, a length) widens exactly
// when it meets scalar arithmetic, which is done in double.
struct Vec2 {
    float x = 0.0f;
    float z = 0.0f;

    constexpr Vec2 operator-() const { return {-x, -z}; }
    constexpr Vec2 &operator+=(Vec2 b) { return *this = {x + b.x, z + b.z}; }
    constexpr Vec2 &operator-=(Vec2 b) { return *this = {x - b.x, z - b.z}; }

    constexpr float dot(Vec2 b) const { return x * b.x + z * b.z; }
    constexpr float length_squared() const { return x * x + z * z; }
    float length() const { return std::sqrt(length_squared()); }
    constexpr float distance_squared_to(Vec2 b) const { return Vec2{b.x - x, b.z - z}.length_squared(); }
    float distance_to(Vec2 b) const { return std::sqrt(distance_squared_to(b)); }

    // The direction with length 1; a pair of length 0 stays as it is.
    Vec2 normalised() const {
        const float squared = length_squared();
        if (squared == 0.0f) return {};
        const float by = std::sqrt(squared);
        return {x / by, z / by};
    }
    // A quarter turn to the side on which dodges and side steps go: from +x to -z.
    constexpr Vec2 perpendicular() const { return {z, -x}; }
    bool is_finite() const { return std::isfinite(x) && std::isfinite(z); }
};

constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.z + b.z}; }
constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.z - b.z}; }
constexpr Vec2 operator*(Vec2 a, double by) { return {a.x * float(by), a.z * float(by)}; }
constexpr Vec2 operator*(double by, Vec2 a) { return a * by; }
constexpr Vec2 operator/(Vec2 a, double by) { return {a.x / float(by), a.z / float(by)}; }
constexpr bool operator==(Vec2 a, Vec2 b) { return a.x == b.x && a.z == b.z; }
constexpr bool operator!=(Vec2 a, Vec2 b) { return !(a == b); }
