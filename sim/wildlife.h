#pragma once
#include "sim/types.h"

struct WorldSettings;

// The wild seat: wolf packs at their dens.
namespace Wildlife {
// Adds the wild seat and the kinds of animal to a match that is about to be made.
void join(WorldSettings &settings);
void populate(World &w);
}
