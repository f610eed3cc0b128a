#pragma once
#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Builds what the age row lists, one kind after the other.
class BuildingPlan {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
};
