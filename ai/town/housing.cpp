#include "ai/town/housing.h"

#include "ai/economy.h"

void Housing::decide(RivalEconomy &, const RivalView &, const Value &) {}
