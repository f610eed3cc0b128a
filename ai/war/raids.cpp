#include "ai/war/raids.h"

#include "ai/economy.h"

void Raids::decide(RivalEconomy &, const RivalView &, const Value &) {}
