#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Docks, fishing boats, warships and landings.
class Naval {
public:
    void reserve(RivalEconomy &host, const RivalView &view);
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
