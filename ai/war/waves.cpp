#include "ai/war/waves.h"

#include "ai/economy.h"

void Waves::decide(RivalEconomy &, const RivalView &, const Value &) {}
