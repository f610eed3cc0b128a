#include "ai/town/recruitment.h"

#include "ai/economy.h"

void Recruitment::decide(RivalEconomy &, const RivalView &, const Value &) {}
