#include "ai/war/endgame.h"

#include "ai/economy.h"

void Endgame::decide(RivalEconomy &, const RivalView &, const Value &) {}
