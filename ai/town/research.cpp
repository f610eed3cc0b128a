#include "ai/town/research.h"

#include "ai/economy.h"

void Research::decide(RivalEconomy &, const Value &, const std::array<int32_t, RESOURCES> &, int32_t) {}
