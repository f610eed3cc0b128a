#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Whether a fight can be won: when to leave, to break off, whom to strike.
class Battle {
public:
    void observe(RivalEconomy &host, const RivalView &view);
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
