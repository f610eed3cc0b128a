#include "ai/town/founding.h"

#include "ai/economy.h"

void Founding::decide(RivalEconomy &, const RivalView &, const Value &) {}
