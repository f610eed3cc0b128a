#include "ai/town/trading.h"

#include "ai/economy.h"

void Trading::decide(RivalEconomy &, const RivalView &, const Value &) {}
