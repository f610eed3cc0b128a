#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Settlements beside far wild food, while there are no farms yet.
class Foraging {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
