#include "world/match/fog_policy.h"

#include <algorithm>
#include <cmath>

Fog::Sight Fog::sight_at(const Snapshot &s, int32_t player, Vec2 position) {
    const int32_t width = s.match.sight_width;
    if (player < 0 || size_t(player) >= s.match.sight.size() || !position.is_finite()) return UNEXPLORED;
    const double x = std::floor(position.x / FogState::TILE_METRES), z = std::floor(position.z / FogState::TILE_METRES);
    if (!(x >= 0 && z >= 0 && x < width && z < width)) return UNEXPLORED;
    const Shared<uint8_t> &tiles = s.match.sight[size_t(player)];
    const size_t tile = size_t(z) * size_t(width) + size_t(x);
    return tile < tiles.size() ? Sight(std::min<int32_t>(tiles[tile], IN_SIGHT)) : UNEXPLORED;
}

std::vector<RememberedBuilding> Fog::remembered_buildings(const Snapshot &s, int32_t player) {
    std::vector<RememberedBuilding> found;
    if (!s.fog_memory) return found;
    const int32_t width = int32_t(std::lround(std::sqrt(double(s.match.forest_wood.size()))));  // cells a side
    for (const RememberedBuilding &memory : s.fog_memory->buildings) {
        if (!memory.known || memory.player != player || sight_at(s, player, memory.position) != EXPLORED) continue;
        // Any part of its ground in sight: then the player sees what is really there.
        bool in_sight = false;
        if (memory.slot >= 0 && memory.slot < s.buildings.count())
            for (const int32_t cell : s.buildings.cells(memory.slot))
                in_sight = in_sight || sight_at(s, player, {float(2 * (cell % width) + 1), float(2 * (cell / width) + 1)}) == IN_SIGHT;
        if (!in_sight) found.push_back(memory);
    }
    return found;
}

std::shared_ptr<const Fog::ShownBuildings> Fog::buildings(const Snapshot &s, int32_t player) {
    static const Snapshot *last = nullptr;
    static int64_t last_step = -1;
    static int32_t last_player = -1;
    static std::shared_ptr<const ShownBuildings> kept;
    if (kept && last == &s && last_step == s.step && last_player == player) return kept;

    auto shown = std::make_shared<ShownBuildings>();
    const Buildings &b = s.buildings;
    for (int32_t slot = 0; slot < b.count(); ++slot)
        shown->hidden.push_back(!live_visible(s, player, b.position[size_t(slot)], b.owner[size_t(slot)]));
    for (const RememberedBuilding &memory : remembered_buildings(s, player)) {
        const size_t i = size_t(memory.slot);
        const bool live = memory.slot >= 0 && memory.slot < b.count() && !shown->hidden[i] && b.alive[i] && b.generation[i] == memory.generation;
        if (!live) shown->remembered.push_back(memory);
    }
    last = &s;
    last_step = s.step;
    last_player = player;
    return kept = shown;
}

std::vector<Fog::ShownSite> Fog::sites(const Snapshot &s, int32_t player) {
    const MatchState &m = s.match;
    std::vector<ShownSite> shown(m.site_position.size());
    const bool remembers = s.fog_memory && player >= 0 && size_t(player) < s.fog_memory->sites.size();
    for (size_t i = 0; i < shown.size(); ++i) {
        shown[i] = {m.site_kind[i], m.site_position[i], m.site_amount[i], m.site_full_amount[i]};
        const Sight sight = sight_at(s, player, m.site_position[i]);
        if (!s.fog_memory || sight == IN_SIGHT) continue;
        const RememberedSite *memory = remembers && i < s.fog_memory->sites[size_t(player)].size() ? &s.fog_memory->sites[size_t(player)][i] : nullptr;
        if (memory && memory->known && sight == EXPLORED) shown[i] = {memory->kind, memory->position, memory->amount, memory->full_amount};
        else shown[i].full_amount = 0.0;
    }
    return shown;
}

const Shared<float> &Fog::remembered_wood(const Snapshot &s, int32_t player) {
    static const Shared<float> NONE;
    const bool there = s.fog_memory && player >= 0 && size_t(player) < s.fog_memory->forest_wood.size();
    return there ? s.fog_memory->forest_wood[size_t(player)] : NONE;
}
