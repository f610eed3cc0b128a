#include "ai/war/scouting.h"

#include "ai/economy.h"

void Scouting::decide(RivalEconomy &, const RivalView &, const Value &) {}
