#pragma once
#include <cmath>
#include <cstdint>

// The one way from a real to a whole number for values that may come from outside: cut toward zero, kept within
// [low, high]; NaN gives low. A plain cast of such a value is undefined.
constexpr int64_t trunc_clamped(double value, int64_t low, int64_t high) {
    if (!(value > double(low))) return low;
    if (!(value < double(high))) return high;
    return int64_t(value);
}

// Written so that NaN is outside.
constexpr bool within(double value, double low, double below) { return value >= low && value < below; }

constexpr double clamped(double value, double low, double high) { return value < low ? low : value > high ? high : value; }

// What stands behind the point, for numbers below 0 too.
inline double frac(double value) { return value - std::floor(value); }

// The remainder that is never negative, for a divisor above 0.
constexpr int64_t positive_modulo(int64_t value, int64_t by) {
    const int64_t rest = value % by;
    return rest < 0 ? rest + by : rest;
}
