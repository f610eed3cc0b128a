#include "ai/war/turtle.h"

#include "ai/economy.h"

void Turtle::decide(RivalEconomy &, const RivalView &, const Value &) {}
