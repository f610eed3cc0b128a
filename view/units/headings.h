#pragma once
#include <cmath>

inline double wrapped(double angle) { return std::remainder(angle, 6.283185307179586); }

// The match leads units round each other and past corners with small sudden turns, several a second. They are drawn on a
// gentle bend: each step makes up for a share of what is missing. A large turn is meant, and comes at once.
inline double bent(double from, double to) {
    constexpr double SHARE = 0.25, LARGE = 1.0;  // radians
    const double turn = wrapped(to - from);
    return std::abs(turn) < LARGE ? wrapped(from + turn * SHARE) : to;
}
