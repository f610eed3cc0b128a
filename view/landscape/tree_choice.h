#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/vec2.h"
#include "mapgen/map_data.h"

// Which tree grows on a forest cell, and how it stands there: told by the cell alone, so that a map always looks the same.
namespace TreeChoice {
// Smooth noise, 0 to 1, by which trees of one kind stand together.
double stand_noise(double x, double z, int64_t salt);

int kind(int32_t x, int32_t z, int32_t width);                 // a Landscape::TreeKind, before the landscape has its say
size_t variant(int32_t x, int32_t z, int32_t width, size_t count);  // in the kind's list

struct Stand {
    Vec2 offset;     // from the cell's centre
    double scale, degrees;
    int turn;        // the nearest quarter turn
};
Stand stand(int64_t cell);

// What grows beside a tree: bushes where the wood ends, young trees inside.
struct Companion {
    bool young;
    size_t variant;  // in the list of young trees or of undergrowth
    Vec2 offset;     // from the tree
    double scale;
};
std::vector<Companion> companions(const MapData &map, int32_t cell, size_t undergrowth, size_t young);
}  // namespace TreeChoice
