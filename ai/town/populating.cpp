#include "ai/town/populating.h"

#include "ai/economy.h"

void Populating::decide(RivalEconomy &, const RivalView &, const Value &) {}
