#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Builds houses before the room runs out.
class Housing {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
