#include "ai/war/naval.h"

#include "ai/economy.h"

void Naval::reserve(RivalEconomy &, const RivalView &) {}
void Naval::decide(RivalEconomy &, const RivalView &, const Value &) {}
