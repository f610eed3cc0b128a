#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Small parties against citizens far from their town.
class Raids {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
