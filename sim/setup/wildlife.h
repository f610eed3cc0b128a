#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "sim/types.h"

class Content;
class MapData;
struct SeatEntry;
struct WorldSettings;

// The wild seat: wolf packs at their dens, laid out from the map's seed, so that every peer meets the same wolves.
namespace Wildlife {

constexpr uint32_t COLOUR = 0x8c8476;

// The tables with the kinds of animal: the same when they have them already.
std::shared_ptr<const Content> with_animals(const std::shared_ptr<const Content> &content);
// Adds the wild seat and the kinds of animal to a match that is about to be made.
void join(WorldSettings &settings);

int32_t seat_of(const std::vector<SeatEntry> &players);  // -1 none
int32_t sides(const std::vector<SeatEntry> &players);    // without the wild seat

struct Den {
    Vec2 at;
    float turn = 0.0f;  // of its pack, in radians
};
std::vector<Den> dens(const MapData &map);
std::vector<int32_t> populate(World &w);  // the wolves' slots

}  // namespace Wildlife
