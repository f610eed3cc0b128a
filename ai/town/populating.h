#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Moves citizens into settlements and granaries.
class Populating {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
