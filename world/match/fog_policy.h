#pragma once
#include "sim/snapshot.h"

// What a player may be shown of a snapshot. Own things always, everything else only where the own side sees now: allies
// have their sight in the player's own tiles already.
namespace Fog {
enum Sight : int32_t { UNEXPLORED, EXPLORED, IN_SIGHT };

Sight sight_at(const Snapshot &snapshot, int32_t player, Vec2 position);
inline bool live_visible(const Snapshot &snapshot, int32_t player, Vec2 position, int32_t owner) {
    return owner == player || sight_at(snapshot, player, position) == IN_SIGHT;
}
}  // namespace Fog
