#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Settlements far out: one beside a rich site, and an outpost where there is iron.
class Expansion {
public:
    void reserve(RivalEconomy &host, const RivalView &view);
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
