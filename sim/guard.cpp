#include "sim/guard.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
std::string_view Guard::reason(const World &w, int32_t player, const Command &command) const { return {}; }
void Guard::start(World &w, int32_t player, std::span<const int32_t> units, int32_t ward) {}
void Guard::stop(int32_t slot) {}
void Guard::tick(World &w) {}
std::vector<std::pair<int32_t, int32_t>> Guard::links(const World &w) const { return {}; }
