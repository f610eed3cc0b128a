#pragma once
#include <map>
#include <optional>
#include <string>

#include "engine/core/value.h"
#include "view/battle/battle_batches.h"

// Machines that fire where the units' layer draws none that could be seen firing. The body turns to its goal, an arm
// throws, a ram strikes.
class SiegeMachines {
public:
    static constexpr double RAM_STROKE = 0.9;  // metres
    struct Pose {
        double angle, thrust;  // of the arm, in radians; metres by which a ram has driven forward
    };
    // Nothing while it stands still: long before and after its release.
    static std::optional<Pose> pose(std::string_view machine, double since_release);

    void build(Node &below);
    void begin();
    void show(std::string_view machine, Vec3 at, Vec2 goal, double since_release);

    const std::map<std::string, EffectBatch *, std::less<>> &bodies() const { return body_batches; }
    const std::map<std::string, EffectBatch *, std::less<>> &arms() const { return arm_batches; }
    void report(Value::Dict &metrics) const;

private:
    void give_shape(EffectBatch &batch, bool is_arm, std::string_view machine);

    std::map<std::string, EffectBatch *, std::less<>> body_batches, arm_batches;  // by machine
    Value::Dict standins;  // what is missing, and why
};
