#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// The great attacks: gathering, departing, coming back.
class Waves {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
