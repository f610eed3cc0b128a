#pragma once
#include "engine/core/value.h"

// What one blow does, from rows as the documents hold them. The combat tables ask once for every pair and keep the
// answers; the rivals ask to compare kinds.
class Damage {
public:
    // 0 for a pair that cannot hurt: such a victim is no target at all. Any other blow hurts a little, however strong
    // the armour.
    static double hit(const Value &attacker, const Value &victim, const Value &counters);
};
