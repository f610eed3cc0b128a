#include "ai/town/retiring.h"

#include "ai/economy.h"

void Retiring::decide(RivalEconomy &, const RivalView &, const Value &) {}
