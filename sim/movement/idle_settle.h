#pragma once
#include <span>

#include "sim/types.h"

class World;

// When a group has arrived, its units spread: whoever has just become idle within arm's length of a friend who was
// there before him walks to a free cell close by. And who is about to arrive where a friend stands idle walks onto the
// spot through him, to be spread afterwards.
class IdleSettle {
public:
    static void boundary(World &w);  // once a step
    // The same for a group that has just landed in a heap: to spots round the position, or in a formation.
    static void spread(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing);

    // Whether the unit is on a move order and about to arrive, and whether a friend stands idle on its spot.
    static bool arrives(const World &w, int32_t slot);
    static bool stands_on_spot_of(const World &w, int32_t slot, int32_t other);
};
