#pragma once
#include <array>
#include <cstdint>

// Soldiers who are about to fight move with their weapons raised.
namespace WeaponReady {
inline constexpr int64_t HOLD_STEPS = 10;  // after the last reason

// For each clip the one with the weapon raised, and back. -1: none.
struct Twins {
    std::array<int8_t, 16> ready, unready;
    Twins() { ready.fill(-1), unready.fill(-1); }
    void add(int gait, int raised) {
        if (gait >= 0 && raised >= 0) ready[size_t(gait)] = int8_t(raised), unready[size_t(raised)] = int8_t(gait);
    }
    int gait_of(int clip) const { return unready[size_t(clip)] >= 0 ? unready[size_t(clip)] : clip; }
};

struct Choice {
    int clip;
    int64_t until;  // the step to which the weapon stays up
};
inline Choice pick(int clip, const Twins &twins, bool engaged, bool fresh, int64_t until, int64_t step) {
    if (twins.ready[size_t(clip)] < 0) return {clip, until};
    if (engaged) until = step + HOLD_STEPS;
    else if (fresh) until = 0;
    return {until > step ? twins.ready[size_t(clip)] : clip, until};
}
}  // namespace WeaponReady
