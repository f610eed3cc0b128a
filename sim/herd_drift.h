#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "sim/types.h"

// Herds are sites of single animals that rest and drift.
class HerdDrift {
public:
    void split(World &w, std::span<const Vec2> starts);
    void complete_step(World &w);
};
