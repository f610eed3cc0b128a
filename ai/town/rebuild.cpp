#include "ai/town/rebuild.h"

#include "ai/economy.h"

void Rebuild::decide(RivalEconomy &, const RivalView &, const Value &) {}
