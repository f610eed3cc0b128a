#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Towers and walls after a beaten army.
class Turtle {
public:
    bool active = false;

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(active)
};
