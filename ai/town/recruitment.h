#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Trains citizens beyond those that the host trains itself, up to what the age wants.
class Recruitment {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
