#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "sim/types.h"

// Lines and columns: who stands where, and which way they face when they have arrived.
class Formation {
public:
    void tick(World &w);
    void forget(World &w, std::span<const int32_t> units);
};
