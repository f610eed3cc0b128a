#include "sim/tribute.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
std::string_view Tribute::reason(const World &w, int32_t player, const Command &command) { return {}; }
void Tribute::apply(World &w, int32_t player, const Command &command) {}
