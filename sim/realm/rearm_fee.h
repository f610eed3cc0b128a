#pragma once
#include "sim/types.h"

class Content;
class Value;

// What turning one unit kind into the next costs: `rearming` is a row of the upgrades. Most rows name no cost of their
// own and ask for a multiple of what the new unit costs.
Price rearm_fee(const Content &content, const Value &rearming);
