#include "ai/town/foraging.h"

#include "ai/economy.h"

void Foraging::decide(RivalEconomy &, const RivalView &, const Value &) {}
