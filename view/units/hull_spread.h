#pragma once
#include <vector>

#include "sim/snapshot.h"
#include "view/units/unit_table.h"

// Large hulls may stand on one spot in the match. They are drawn side by side.
class HullSpread {
public:
    static constexpr int ROUNDS = 6;
    static constexpr double MARGIN_M = 0.15, STEP_M = 0.8;

    struct Offset {
        int32_t generation = -1;
        Vec2 now, before;  // after this step and the one before it
    };
    void consume(const Snapshot &latest, const std::vector<DrawEntry> &table);
    Offset of(int32_t slot, int32_t generation) const {
        return size_t(slot) < offsets.size() && offsets[size_t(slot)].generation == generation ? offsets[size_t(slot)] : Offset();
    }
    void clear() { offsets.clear(); }

    // An upright box on the ground: its middle, where its long side points, half its length and width.
    struct Footprint {
        Vec2 middle, along;
        double half_length, half_width;
    };
    // How far `b` must go to leave `a`; nothing when they don't touch.
    static Vec2 overlap(const Footprint &a, const Footprint &b);

private:
    struct Hull {
        int32_t slot;
        Vec2 base, offset;
        Footprint print;
        bool is_new;
        int64_t square = 0;  // where it lies
    };
    void find_neighbours();
    bool push_apart();  // one round; whether anything moved

    std::vector<Offset> offsets;  // by slot
    std::vector<Hull> hulls;      // of this step
    std::vector<std::pair<int32_t, int32_t>> neighbours;
};
