#pragma once
#include "sim/types.h"

// Idle units near their home buildings recover one hundredth of their hit points a second.
class Healing {
public:
    void tick(World &w) const;
};
