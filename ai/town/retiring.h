#pragma once
#include <cstdint>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// At the population's cap with full stores: dismisses citizens whose places the army needs, a few a minute.
class Retiring {
public:
    OrderedMap<UnitKey, int64_t> deleted;  // and when; their deaths are nobody's attack

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(deleted, window, in_window)

private:
    int64_t window = -1000000;             // the running minute's first step
    int32_t in_window = 0;
};
