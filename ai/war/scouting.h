#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Where the scouts go: exploring, and prospecting for what the age needs.
class Scouting {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
