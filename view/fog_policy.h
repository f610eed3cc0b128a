#pragma once
#include <memory>
#include <vector>

#include "sim/buildings/standing.h"
#include "sim/snapshot.h"

// What a player may be shown of a snapshot. Own things always, everything else only where the own side sees now: allies
// have their sight in the player's own tiles already. On explored ground out of sight he is shown what he remembers.
namespace Fog {
enum Sight : int32_t { UNEXPLORED, EXPLORED, IN_SIGHT };

Sight sight_at(const Snapshot &snapshot, int32_t player, Vec2 position);
inline bool live_visible(const Snapshot &snapshot, int32_t player, Vec2 position, int32_t owner) {
    return owner == player || sight_at(snapshot, player, position) == IN_SIGHT;
}
// A submarine may lie unseen on water that is in sight, and nobody sees who has taken shelter.
inline bool live_visible(const Snapshot &snapshot, int32_t player, int32_t unit) {
    return live_visible(snapshot, player, snapshot.position(unit), snapshot.owner[size_t(unit)]) &&
           (snapshot.match.visible_to[size_t(unit)] >> player & 1);
}

// The building columns of the snapshot, less the hidden slots, and in addition these buildings as they were last seen.
struct ShownBuildings {
    std::vector<uint8_t> hidden;  // per slot, dead ones included: a building falls before our eyes or unseen
    std::vector<RememberedBuilding> remembered;
};
// This and sites() are worked out once a step, however many ask for the same seat.
std::shared_ptr<const ShownBuildings> buildings(const Snapshot &snapshot, int32_t player);

// Whether he may choose this building, and be told of it.
inline bool shows(const Snapshot &snapshot, int32_t player, Ref building) {
    const Buildings &b = snapshot.buildings;
    return stands(b, building) && (b.owner[size_t(building.slot)] == player || !buildings(snapshot, player)->hidden[size_t(building.slot)]);
}

// Every resource site, as the player knows it; one with a full amount of 0 isn't shown at all.
struct ShownSite {
    int32_t kind = 0;
    Vec2 position;
    double amount = 0.0, full_amount = 0.0;
};
std::shared_ptr<const std::vector<ShownSite>> sites(const Snapshot &snapshot, int32_t player);

// What the player remembers on ground that he has explored and doesn't see now.
std::vector<RememberedBuilding> remembered_buildings(const Snapshot &snapshot, int32_t player);
struct SiteMemory {
    int32_t site = -1;
    RememberedSite last;
};
std::vector<SiteMemory> remembered_sites(const Snapshot &snapshot, int32_t player);
// The wood of every cell as last seen; empty without a memory.
const SharedBlocks<float> &remembered_wood(const Snapshot &snapshot, int32_t player);
}  // namespace Fog
