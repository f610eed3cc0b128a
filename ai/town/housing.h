#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Houses before the room runs out.
class Housing {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
