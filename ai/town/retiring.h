#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Sends citizens away whose places the army needs.
class Retiring {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
