#include "ai/town/expansion.h"

#include "ai/economy.h"

void Expansion::reserve(RivalEconomy &, const RivalView &) {}
void Expansion::decide(RivalEconomy &, const RivalView &, const Value &) {}
