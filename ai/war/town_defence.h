#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Calls soldiers home and citizens in when the town is attacked.
class TownDefence {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    // When the town was last threatened; others wait a while from then.
    int64_t calm_from() const { return threat_step; }

    MEMBERS(threat_step)

private:
    int64_t threat_step = -1000000;
};
