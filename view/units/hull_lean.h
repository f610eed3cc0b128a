#pragma once
#include <algorithm>
#include <cmath>

#include "view/units/mechanical_table.h"

// Hulls lean back when they gather speed and to the side when they turn.
namespace HullLean {
inline constexpr double FOLLOW = 0.45;  // of what is missing, each step
inline constexpr double RANGE = 0.8, LEVELS = 4095.0;

struct Tilt {
    double pitch = 0.0, roll = 0.0;  // radians
};
inline Tilt target(Hulls::Lift lift, double accel, double speed, double turn) {
    struct Gains {
        double pitch, most_pitch, roll, most_roll;  // degrees
    };
    constexpr Gains BY_LIFT[] = {{1.0, 3.0, 2.0, 6.0}, {0.0, 0.0, -5.8, 35.0}, {1.4, 5.0, 1.8, 6.0}};  // water, air, ground
    const Gains &gains = BY_LIFT[lift];
    constexpr double DEGREE = 3.14159265358979323846 / 180.0;
    return {std::clamp(accel * gains.pitch, -gains.most_pitch, gains.most_pitch) * DEGREE,
            std::clamp(speed * turn / 0.1 * gains.roll, -gains.most_roll, gains.most_roll) * DEGREE};
}
inline Tilt follow(Tilt from, Tilt to) { return {from.pitch + (to.pitch - from.pitch) * FOLLOW, from.roll + (to.roll - from.roll) * FOLLOW}; }

// Two angles in one real of 32 bits, which holds whole numbers up to 2^24 exactly.
inline double level(double angle) { return std::floor((std::clamp(angle, -RANGE, RANGE) + RANGE) / (2 * RANGE) * LEVELS + 0.5); }
inline float pack(double before, double now) { return float(level(before) * 4096.0 + level(now)); }
struct Angles {
    double before, now;
};
inline Angles unpack(float packed) {
    const double high = std::floor(double(packed) / 4096.0), low = double(packed) - high * 4096.0;
    return {high / LEVELS * 2 * RANGE - RANGE, low / LEVELS * 2 * RANGE - RANGE};
}
}  // namespace HullLean
