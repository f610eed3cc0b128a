#include "sim/market.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
Market::Prices Market::snapshot(const World &w) const { return {}; }
std::string_view Market::reason(const World &w, int32_t player, const Command &command) const { return {}; }
void Market::apply(World &w, int32_t player, const Command &command) {}
