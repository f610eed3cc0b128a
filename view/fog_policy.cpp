#include "view/fog_policy.h"

#include <algorithm>
#include <cmath>

#include "mapgen/map_data.h"
#include "sim/types.h"
#include "sim/work/single_animal.h"

Fog::Sight Fog::sight_at(const Snapshot &s, int32_t player, Vec2 position) {
    const int32_t width = s.match.sight_width;
    if (player < 0 || size_t(player) >= s.match.sight.size() || !position.is_finite()) return UNEXPLORED;
    const double x = std::floor(position.x / FogState::TILE_METRES), z = std::floor(position.z / FogState::TILE_METRES);
    if (!(x >= 0 && z >= 0 && x < width && z < width)) return UNEXPLORED;
    const Shared<uint8_t> &tiles = s.match.sight[size_t(player)];
    const size_t tile = size_t(z) * size_t(width) + size_t(x);
    return tile < tiles.size() ? Sight(std::min<int32_t>(tiles[tile], IN_SIGHT)) : UNEXPLORED;
}

// Any part of its ground: then the player sees what is really there.
static bool is_edge_in_sight(const Snapshot &s, int32_t player, int32_t slot) {
    if (slot < 0 || slot >= s.buildings.count()) return false;
    const int32_t width = int32_t(std::lround(std::sqrt(double(s.match.forest_wood.size()))));  // cells a side
    for (const int32_t cell : s.buildings.cells(slot))
        if (Fog::sight_at(s, player, {float(2 * (cell % width) + 1), float(2 * (cell / width) + 1)}) == Fog::IN_SIGHT) return true;
    return false;
}

std::vector<RememberedBuilding> Fog::remembered_buildings(const Snapshot &s, int32_t player) {
    std::vector<RememberedBuilding> found;
    if (!s.fog_memory) return found;
    for (const RememberedBuilding &memory : s.fog_memory->buildings) {
        if (!memory.known || memory.player != player || sight_at(s, player, memory.position) != EXPLORED) continue;
        if (!is_edge_in_sight(s, player, memory.slot)) found.push_back(memory);
    }
    return found;
}

std::vector<Fog::SiteMemory> Fog::remembered_sites(const Snapshot &s, int32_t player) {
    std::vector<SiteMemory> found;
    if (!s.fog_memory || player < 0 || size_t(player) >= s.fog_memory->sites.size()) return found;
    const std::vector<RememberedSite> &sites = s.fog_memory->sites[size_t(player)];
    for (size_t i = 0; i < sites.size(); ++i)
        if (sites[i].known && sight_at(s, player, sites[i].position) == EXPLORED) found.push_back({int32_t(i), sites[i]});
    return found;
}

// What was worked out last, for whoever asks again in the same step.
template <class Shown> class Kept {
public:
    template <class Work> std::shared_ptr<const Shown> get(const Snapshot &s, int32_t player, Work work) {
        // A later match may have its snapshot at the same address, but not its memory, which is held here.
        if (shown && snapshot == &s && memory == s.fog_memory && step == s.step && seat == player) return shown;
        snapshot = &s, memory = s.fog_memory, step = s.step, seat = player;
        return shown = std::make_shared<const Shown>(work(s, player));
    }

private:
    const Snapshot *snapshot = nullptr;
    std::shared_ptr<const FogState::Memory> memory;
    int64_t step = -1;
    int32_t seat = -1;
    std::shared_ptr<const Shown> shown;
};

static Fog::ShownBuildings shown_buildings(const Snapshot &s, int32_t player) {
    Fog::ShownBuildings shown;
    const Buildings &b = s.buildings;
    for (int32_t slot = 0; slot < b.count(); ++slot)
        shown.hidden.push_back(!Fog::live_visible(s, player, b.position[size_t(slot)], b.owner[size_t(slot)]) && !is_edge_in_sight(s, player, slot));
    for (const RememberedBuilding &memory : Fog::remembered_buildings(s, player)) {
        const size_t i = size_t(memory.slot);
        const bool live = memory.slot >= 0 && memory.slot < b.count() && !shown.hidden[i] && b.alive[i] && b.generation[i] == memory.generation;
        if (!live) shown.remembered.push_back(memory);
    }
    return shown;
}

std::shared_ptr<const Fog::ShownBuildings> Fog::buildings(const Snapshot &s, int32_t player) {
    static Kept<ShownBuildings> kept;
    return kept.get(s, player, shown_buildings);
}

// Hunters kneel round an animal that lies there. Those that still live are drawn, and clicked, a little farther off, so that
// it is plain which one is hunted and nobody is hidden behind the others.
static void shy_away(const Snapshot &s, std::vector<Fog::ShownSite> &shown) {
    constexpr float CLEAR_M = 5.0f, MOST_M = 2.5f;
    const auto is_animal = [](const Fog::ShownSite &site) {
        return site.kind == MapData::HERD && site.amount > 0.0 && site.full_amount > 0.0 && is_single_animal(site.full_amount);
    };
    std::vector<Vec2> fallen;
    for (const Fog::ShownSite &site : shown)
        if (is_animal(site) && site.amount < site.full_amount - 0.001) fallen.push_back(site.position);
    if (fallen.empty()) return;
    std::vector<uint8_t> stays(shown.size());  // a hunter is after it: it doesn't move aside
    for (size_t unit = 0; unit < size_t(s.unit_count()); ++unit) {
        const int32_t site = s.match.task_target[unit];
        if (s.alive[unit] && s.match.task_target_kind[unit] == TargetKind::SITE && size_t(site) < stays.size()) stays[size_t(site)] = 1;
    }
    for (size_t i = 0; i < shown.size(); ++i) {
        if (stays[i] || !is_animal(shown[i]) || shown[i].amount < shown[i].full_amount - 0.001) continue;
        const Vec2 at = shown[i].position;
        Vec2 away;
        for (const Vec2 other : fallen)
            if (const float near = at.distance_to(other); near > 0.01f && near < CLEAR_M) away += (at - other) * (0.7f * (CLEAR_M - near) / near);
        if (away == Vec2()) continue;
        if (away.length() > MOST_M) away = away.normalised() * MOST_M;
        const Buildings &b = s.buildings;
        bool free = true;  // not into a wall
        for (size_t slot = 0; free && slot < b.alive.size(); ++slot)
            free = !b.alive[slot] || (at + away).distance_to(b.position[slot]) > b.radius[slot] + 1.0f;
        if (free) shown[i].position += away;
    }
}

static std::vector<Fog::ShownSite> shown_sites(const Snapshot &s, int32_t player) {
    const MatchState &m = s.match;
    std::vector<Fog::ShownSite> shown(m.site_position.size());
    for (size_t i = 0; i < shown.size(); ++i) {
        shown[i] = {m.site_kind[i], m.site_position[i], m.site_amount[i], m.site_full_amount[i]};
        if (s.fog_memory && Fog::sight_at(s, player, m.site_position[i]) != Fog::IN_SIGHT) shown[i].amount = shown[i].full_amount = 0.0;
    }
    shy_away(s, shown);
    for (const Fog::SiteMemory &memory : Fog::remembered_sites(s, player))
        if (size_t(memory.site) < shown.size() && Fog::sight_at(s, player, m.site_position[size_t(memory.site)]) == Fog::EXPLORED)
            shown[size_t(memory.site)] = {memory.last.kind, memory.last.position, memory.last.amount, memory.last.full_amount};
    return shown;
}

std::shared_ptr<const std::vector<Fog::ShownSite>> Fog::sites(const Snapshot &s, int32_t player) {
    static Kept<std::vector<ShownSite>> kept;
    return kept.get(s, player, shown_sites);
}

const SharedBlocks<float> &Fog::remembered_wood(const Snapshot &s, int32_t player) {
    static const SharedBlocks<float> NONE;
    const bool there = s.fog_memory && player >= 0 && size_t(player) < s.fog_memory->forest_wood.size();
    return there ? s.fog_memory->forest_wood[size_t(player)] : NONE;
}
