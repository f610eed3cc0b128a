#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"

// From the forest cell that was clicked to one that can be felled.
class ForestEdge {
public:
    int32_t source(const World &w, int32_t player, int32_t clicked) const;
};
