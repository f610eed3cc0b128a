#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Ends a match that is won, and gives up one that is lost.
class Endgame {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
