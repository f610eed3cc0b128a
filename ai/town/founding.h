#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Founds the first town of a rival that begins without one.
class Founding {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
