#pragma once
#include <algorithm>
#include <cmath>

inline double wrapped(double angle) {
    constexpr double HALF = 3.141592653589793;
    return std::abs(angle) <= HALF ? angle : std::remainder(angle, 2 * HALF);  // which is slow, and seldom needed
}

// The match leads units round each other and past corners with small sudden turns, several a second; tanks in a column
// turn back and forth in every fifth step. They are drawn on a gentle bend, which is never far from where the match has
// them look. A large turn is meant, and comes at once.
inline double bent(double from, double to) {
    constexpr double SHARE = 0.25, FAR = 0.3, LARGE = 1.0;  // of what is missing, each step; radians
    const double turn = wrapped(to - from);
    return std::abs(turn) < LARGE ? wrapped(to - std::clamp(turn * (1.0 - SHARE), -FAR, FAR)) : to;
}
