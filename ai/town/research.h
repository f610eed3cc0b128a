#pragma once
#include <array>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Orders technologies. No subject of its own: the host runs it when it buys.
class Research {
public:
    void decide(RivalEconomy &host, const Value &age_row, const std::array<int32_t, RESOURCES> &workers, int32_t farmers);
};
