#pragma once
#include "sim/types.h"

// The wild seat: wolf packs at their dens.
namespace Wildlife {
void populate(World &w);
}
