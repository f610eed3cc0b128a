#include "sim/explore.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
std::string_view Explore::reason(const World &w, const Command &command) const { return {}; }
void Explore::start(World &w, int32_t player, std::span<const int32_t> units) {}
void Explore::stop(int32_t slot) {}
void Explore::tick(World &w) {}
std::vector<int32_t> Explore::slots() const { return {}; }
