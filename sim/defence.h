#pragma once
#include "sim/types.h"

// Buildings that shoot.
class Defence {
public:
    void tick(World &w);
};
