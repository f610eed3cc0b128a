#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"

// Places of one metre, each for one citizen.
class WorkSpots {
public:
    void fit(int32_t count);
};
