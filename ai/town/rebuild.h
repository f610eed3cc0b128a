#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Builds again what the enemy destroyed.
class Rebuild {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
