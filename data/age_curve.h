#pragma once
#include <cstdint>

#include "engine/core/value.h"

// Buildings grow with their side's age: hit points and armour are multiplied by this. 1 for the base age.
class AgeCurve {
public:
    static double scale(const Value &economy, int32_t age);
};
