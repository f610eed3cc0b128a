#include "ai/war/battle.h"

#include "ai/economy.h"

void Battle::observe(RivalEconomy &, const RivalView &) {}
void Battle::decide(RivalEconomy &, const RivalView &, const Value &) {}
