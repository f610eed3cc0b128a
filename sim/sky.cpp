/*
 * Gives neutral answers about aircraft: the snapshot has an empty landed list, every yes-or-no
 * question gets false, and the other calls change neither the world nor active.
 */
#include "sim/sky.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
Sky::View Sky::snapshot(const World &w) const { return {}; }
void Sky::configure(World &w) {}
void Sky::spawned(World &w, int32_t kind) {}
void Sky::unit(World &w, int32_t slot) {}
bool Sky::is_plane(const World &w, int32_t slot) const { return {}; }
bool Sky::grounded(const World &w, int32_t slot) const { return {}; }
bool Sky::landed(const World &w, int32_t slot) const { return {}; }
void Sky::update(World &w, int32_t slot) {}
