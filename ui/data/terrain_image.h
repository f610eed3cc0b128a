#pragma once
#include <cstdint>

#include "engine/gfx/image.h"
#include "mapgen/map_data.h"
#include "sim/snapshot.h"

// The land as a side knows it, a pixel a cell: black where it has never been, dark where it can't see now.
Image terrain_image(const MapData &map, const Snapshot &snapshot, int32_t player);
