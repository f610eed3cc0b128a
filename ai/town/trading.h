#pragma once
#include <cstdint>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Buys at the market what orders lack, and sells what lies in heaps when gold is thin.
class Trading {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(next_step)

private:
    int64_t next_step = 0;
};
