#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Calls soldiers home and citizens in when the town is attacked.
class TownDefence {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
