#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Buys at the market what is short, and sells what lies in heaps.
class Trading {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
