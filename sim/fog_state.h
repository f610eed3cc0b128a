#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/shared.h"
#include "sim/types.h"

// What each side sees, and what it remembers of what it has seen. Tiles of 4 m.
class FogState {
public:
    // What the sides remember. Handed to every snapshot as it is: a side's part is a new object only when it changed.
    struct Memory {
        std::vector<Shared<float>> forest_wood;  // per seat: wood of each cell as last seen
    };
    std::shared_ptr<const Memory> snapshot() const;
    bool reveal_all = false;
    int32_t sight_width = 0;
    std::vector<Shared<uint8_t>> sight;   // a seat's tiles: 0 never seen, 1 explored, 2 in sight
    std::vector<int32_t> sight_revision;

    void update(World &w);
    void refresh(World &w);
    void building_changed(World &w, int32_t building);
    bool explored(int32_t player, Vec2 point) const;
    bool visible(int32_t player, Vec2 point) const;
    // What a side's start shows at the beginning: the tiles round the place, or the whole map.
    void explore_start(World &w, int32_t player, Vec2 start, double radius, bool whole_map);

    MEMBERS(reveal_all, sight_width, sight, sight_revision)
};
