#include "ai/town/building_plan.h"

#include "ai/economy.h"

void BuildingPlan::decide(RivalEconomy &, const RivalView &, const Value &) {}
