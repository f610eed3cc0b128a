#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "sim/snapshot.h"
#include "view/units/unit_deaths.h"

// How a horse goes: told from the ground that it covers, with some reluctance to change. The match only says that a rider
// moves, fights or charges.
class MountGait {
public:
    enum Gait : int { IDLE, WALK, TROT, GALLOP, ATTACK, DIE, CHARGE };
    static constexpr double TURN_RADIUS_M = 0.8;  // turning on the spot is walking, too
    static constexpr int SLOTS = 8, BLEND_STEPS = 3;

    // A kind of rider's clips. Lengths on the ground are as drawn.
    struct Rig {
        int first = 0;  // row of the poses
        std::array<float, SLOTS> seconds{}, strides{};  // stride: metres in a cycle; 0: the clip goes by time
        uint32_t once = 0;
    };
    // What the shader is told: gait, blend and the gait before; the clip's share for strides, seconds for others, and
    // -(1 + seconds) for a blow; the same of the gait before.
    struct Word {
        int code;
        double time, previous;
    };

    void clear() { riders.clear(); }
    void observe(const Snapshot &latest);
    // `start`: of the blow, below 0 when its landing is known. `way` and `turned`: in the last step as drawn, metres and radians.
    Word word(const Snapshot &now, int32_t slot, const Rig &rig, double start, double way, double turned = 0.0);
    // Notes out of which gait a horse goes down.
    void fell(Corpse &corpse, const Rig &rig) const;

private:
    struct Rider {
        int32_t generation = -1;
        int64_t step = -1, changed = -100, charges_until = -1;
        int32_t charge_generation = -1;
        int gait = IDLE, previous = IDLE, still = 0;
        double phase = 0.0, advance = 0.0, previous_time = 0.0, idle_from = 0.0, struck = 0.0;
    };
    static int wanted(const Rider &rider, bool strikes, double speed);
    // A change that began a step ago hardly shows yet.
    static int shown(const Rider &rider, int64_t step) { return rider.changed == step - 1 ? rider.previous : rider.gait; }
    static double time_of(const Rider &rider, int gait, const Rig &rig, double base);
    std::vector<Rider> riders;  // by slot
};
