#pragma once
#include "ai/rival_view.h"
#include "data/content.h"
#include "sim/snapshot.h"

// Makes a rival's view of a step: its own side whole, the others through its own fog.
//
// Woods and the edge of the known land are long lists that seldom change: they are made again only when the fog gives out
// another column. Thrown away, the cache changes no answer.
class Perception {
public:
    RivalView read(const Snapshot &s, int32_t player, const Content &content);

private:
    bool is_friend(const Snapshot &s, int32_t player, int32_t other) const;
    void read_units(const Snapshot &s, int32_t player, RivalView &view) const;
    void read_buildings(const Snapshot &s, int32_t player, const Content &content, RivalView &view) const;
    void read_memory(const Snapshot &s, int32_t player, const Content &content, RivalView &view);
    void read_woods(const SharedBlocks<float> &now, RivalView &view);
    void read_frontier(const Shared<uint8_t> &tiles, int32_t width, RivalView &view);

    std::vector<std::string_view> roles;  // of each kind of unit
    const Content *roles_of = nullptr;
    SharedBlocks<float> wood;
    Shared<int32_t> forests;
    Shared<uint8_t> sight;
    Shared<Vec2> frontier;
};
