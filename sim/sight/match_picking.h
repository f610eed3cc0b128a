#pragma once
#include <cstdint>
#include <string_view>

#include "sim/types.h"

struct PickResult {
    enum class Kind : uint8_t { NONE, UNIT, BUILDING, SITE, FOREST };
    Kind kind = Kind::NONE;
    int32_t slot = -1;
    int32_t generation = 0;
    int32_t cell = -1;
    std::string_view reason = {};
};

// The nearest thing within the radius that the side sees now.
PickResult pick(const World &w, int32_t player, Vec2 position, double radius);
