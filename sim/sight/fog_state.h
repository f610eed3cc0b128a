#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/shared.h"
#include "sim/sight/fog_phase_profile.h"
#include "sim/sight/stamp_grid.h"
#include "sim/types.h"

// A building as a side last saw it. Its ground is the building's own: footprints never change.
struct RememberedBuilding {
    bool known = false;  // false: free for the next one
    int32_t player = -1; // who remembers
    int32_t slot = -1, generation = 0, owner = -1, type = -1, cell = -1;
    float health = 0, max_health = 0, progress = 0;
    int32_t look = 0;
    Vec2 position;
    float radius = 0;
    bool operator==(const RememberedBuilding &) const = default;
    MEMBERS(known, player, slot, generation, owner, type, cell, health, max_health, progress, look, position, radius)
};

struct RememberedSite {
    bool known = false;
    uint8_t kind = 0;
    Vec2 position;
    float amount = 0, full_amount = 0;
    bool operator==(const RememberedSite &) const = default;
    MEMBERS(known, kind, position, amount, full_amount)
};

// What each side sees, and what it remembers of what it has seen. Tiles of 4 m: everything in a tile sees alike.
//
// The sides take turns: each is refreshed every few steps, at most two in one step. Who sees which unit is told anew
// in every step.
class FogState {
public:
    static constexpr double TILE_METRES = 4.0;
    static constexpr int32_t PERIOD_STEPS = 5;
    enum Sight : uint8_t { UNEXPLORED, EXPLORED, VISIBLE };

    // For everybody outside. The same object is handed on until something in it changes.
    struct Memory {
        std::vector<RememberedBuilding> buildings;       // of all sides, by record
        std::vector<std::vector<RememberedSite>> sites;  // per seat
        std::vector<SharedBlocks<float>> forest_wood;    // per seat: each cell's wood as last seen
    };

    bool reveal_all = false;
    int32_t sight_width = 0;              // tiles a side of the map
    int32_t ground_width = 0;             // cells a side: the last tiles may reach past the edge
    std::vector<Shared<uint8_t>> sight;   // per seat; the match state shows the same buffers
    std::vector<int32_t> sight_revision, refreshed_step;
    int64_t last_step = -1;
    std::vector<RememberedBuilding> remembered;
    std::vector<int32_t> free_records;    // a stack
    std::vector<std::vector<RememberedSite>> sites;
    std::vector<SharedBlocks<float>> forest_wood;
    Shared<int32_t> forest_cells;         // the cells that had wood when the match began

    void prepare(World &w);  // what `update` would otherwise build in the first step after loading
    void update(World &w);   // after each step
    void refresh(World &w);  // every side at once
    void building_changed(int32_t building);
    void wood_changed(int32_t cell);

    int32_t tile_at(Vec2 point) const;  // -1 off the grid
    Sight state_at(int32_t player, Vec2 point) const;
    bool explored(int32_t player, Vec2 point) const { return state_at(player, point) != UNEXPLORED; }
    bool visible(int32_t player, Vec2 point) const { return state_at(player, point) == VISIBLE; }
    static double unit_sight_bonus(const World &w, double px, double pz);  // metres, from high ground
    // What a side's start shows at the beginning: the tiles round the place, or the whole map.
    void explore_start(World &w, int32_t player, Vec2 start, double radius, bool whole_map);

    std::shared_ptr<const Memory> snapshot() const;
    std::string fault(const World &w) const;

    // Everything below is built again when it is missing.
    struct Workings {
        std::vector<float> unit_radius, building_radius;  // per kind
        int32_t padding = 0;
        std::vector<StampGrid> grids;                     // per seat
        std::vector<std::vector<int32_t>> sources;        // per seat: what the buildings' share was made of
        std::vector<std::vector<int32_t>> building_tiles; // per building
        std::vector<std::vector<int32_t>> record_of;      // per seat and building
        std::vector<int64_t> examined;                    // per seat: the building changes that it has looked at
        std::vector<uint8_t> knows_wood;                  // per seat: all in sight is remembered but for `cut`
        std::vector<std::vector<int32_t>> cut;            // per seat: cells whose wood has changed since its last turn
        std::vector<int32_t> appeared;                    // tiles that came into sight when a side was refreshed last
        std::vector<int32_t> tile_start, tile_cells;      // the forest cells of each tile
        int64_t building_changes = 1;
    };
    mutable Memo<std::shared_ptr<const Memory>> published;
    Memo<Workings> workings;
    Memo<FogProfile *> phase_profile;  // only in measuring runs

    MEMBERS(reveal_all, sight_width, ground_width, sight, sight_revision, refreshed_step, last_step, remembered, free_records, sites,
            forest_wood, forest_cells, published, workings, phase_profile)

private:
    void refresh_side(World &w, int32_t player);
    bool look_around(World &w, int32_t player);  // true when a tile changed
    void stamp_buildings(const World &w, int32_t player, int32_t friends);
    void remember_buildings(const World &w, int32_t player, bool moved);
    void remember_resources(const World &w, int32_t player, bool moved);
    void publish(World &w);
    const std::vector<int32_t> &tiles_of(const World &w, int32_t building);
};
