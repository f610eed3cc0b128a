#pragma once
#include <vector>

#include "view/units/headings.h"
#include "view/units/unit_family.h"

// Riders, machines and hulls don't snap round: they turn to where they go, or to what they fight, so much a step.
class FacingEase {
public:
    static constexpr double STANCE_RAD = 1.22, STANCE_REACH_M = 3.5;  // riders stand side-on to whom they strike
    struct Facing {
        double now, before;
    };
    void clear() { records.clear(); }
    // Riders with blades take their stance, ships with guns along their sides show one of these; who shoots ahead has come
    // round when he does.
    enum Manner { PLAIN, STANCE, AIMS, BROADSIDE };
    // Once a step; further calls in the same step repeat the answer. `rate`: radians a step.
    Facing ease(const UnitsScene &scene, const DrawnUnit &unit, double rate, Manner manner);
    // Those with a turret look where they go.
    Facing follow(const UnitsScene &scene, const DrawnUnit &unit);
    // Planes look where they are seen to fly.
    Facing fly(const UnitsScene &scene, const DrawnUnit &unit, double rate);
    const Facing *find(int32_t slot, int32_t generation) const {
        return size_t(slot) < records.size() && records[size_t(slot)].generation == generation ? &records[size_t(slot)].facing : nullptr;
    }
    // He falls as he was last drawn.
    void fell(Corpse &corpse) const {
        if (size_t(corpse.slot) < records.size() && records[size_t(corpse.slot)].generation == corpse.generation)
            corpse.facing = corpse.facing_before = records[size_t(corpse.slot)].facing.now;
    }

private:
    struct Record {
        int32_t generation = -1;
        int64_t step = 0;
        Facing facing{};
    };
    Record &record_of(const UnitsScene &scene, const DrawnUnit &unit);
    std::vector<Record> records;  // by slot
};
