#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/shared.h"
#include "sim/types.h"

// The way to one goal from everywhere: distances flooded from the goal cell, a portion at a time.
class PathField {
public:
    Shared<int32_t> distance;  // -1 where the flood hasn't come
    std::vector<int32_t> queue;
    int32_t cursor = 0;
    bool complete = false;
    Shared<uint8_t> blocked;
    Shared<int32_t> gates;
    Shared<uint8_t> terrain_blocked;

    MEMBERS(distance, queue, cursor, complete, blocked, gates, terrain_blocked)
};
