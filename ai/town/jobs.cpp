#include "ai/town/jobs.h"

#include "ai/economy.h"

void Jobs::decide(RivalEconomy &, const RivalView &, const Value &) {}
std::array<int32_t, RESOURCES> Jobs::work_counts(const RivalView &) { return {}; }
