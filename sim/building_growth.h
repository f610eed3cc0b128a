#pragma once
#include <cstdint>

#include "sim/types.h"

// Citizens who have moved into buildings, and settlements that grow into towns from them.
class BuildingGrowth {
public:
    static int32_t capacity(const World &w, int32_t building);  // 0: nobody can move in
    bool set_entered(World &w, int32_t building, int32_t count);
    void tick(World &w);
};
