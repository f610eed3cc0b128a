#include "ai/war/town_defence.h"

#include "ai/economy.h"

void TownDefence::decide(RivalEconomy &, const RivalView &, const Value &) {}
