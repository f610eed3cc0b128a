/*
 * Runs no carts: the list of links is empty and born answers false.
 */
#include "sim/trade.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
std::vector<Trade::Link> Trade::links(const World &w) const { return {}; }
// An empty reason means yes by the convention of Verdict, whatever the command.
std::string_view Trade::reason(const World &w, int32_t player, const Command &command) const { return {}; }
void Trade::start(World &w, int32_t player, std::span<const int32_t> units, int32_t market) {}
void Trade::stop(int32_t slot) {}
void Trade::tick(World &w) {}
bool Trade::born(World &w, int32_t building, int32_t unit) { return {}; }
