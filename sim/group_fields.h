#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "sim/path_field.h"
#include "sim/types.h"

// Groups of twelve and more share one flow field a goal. The fields themselves stand in the world's `fields`.
class GroupFields {
public:
    void unit(World &w, int32_t slot);
    void begin(World &w);
    bool advance(World &w, int32_t cells);
    bool assign(World &w, std::span<const int32_t> units, int32_t goal, int32_t player);
    void leave(World &w, int32_t slot);
    PathField *field(World &w, int32_t goal, int32_t player);
};
