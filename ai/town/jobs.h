#pragma once
#include <array>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Spreads the citizens over the resources.
class Jobs {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    static std::array<int32_t, RESOURCES> work_counts(const RivalView &view);  // who works what now
};
