#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"

// Aircraft: sorties, fuel, landing and rearming. Off until the first plane is born.
class Sky {
public:
    struct View {
        std::vector<int32_t> landed;  // planes on the ground, by rising slot
    };
    View snapshot(const World &w) const;
    bool active = false;

    void configure(World &w);
    void spawned(World &w, int32_t kind);
    void unit(World &w, int32_t slot);
    bool is_plane(const World &w, int32_t slot) const;
    bool grounded(const World &w, int32_t slot) const;
    bool landed(const World &w, int32_t slot) const;
    void update(World &w, int32_t slot);

    MEMBERS(active)
};
