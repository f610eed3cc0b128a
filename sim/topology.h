#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/ordered_map.h"
#include "engine/core/shared.h"
#include "sim/types.h"

// Which cells a unit may enter. Terrain, slopes, buildings and deep mines close them; a gate is open to its owner. The
// answer is for the domain that is switched on: callers switch it around the work for one unit and back to land.
class Topology {
public:
    struct Footprint {
        std::vector<int32_t> cells;
        int32_t player = -1;  // whose gate it is; -1: closed to everyone
        MEMBERS(cells, player)
    };

    Shared<uint8_t> terrain_blocked, slope_blocked;
    Shared<int32_t> occupancy, gate_owner;
    OrderedMap<int32_t, Footprint> footprints;  // by building slot
    Shared<uint8_t> site_blocked;
    int32_t revision = 0;                       // grows with every change of blocking
    Domain domain = LAND;

    void setup(int32_t count);
    void sync_terrain(World &w);
    void refresh(World &w, int32_t cell);
    bool add(World &w, int32_t id, std::span<const int32_t> cells, int32_t player = -1);
    void remove(World &w, int32_t id);
    bool gate(World &w, int32_t id, int32_t player);
    void block_site(World &w, int32_t cell, bool on);
    bool clear_forest(World &w, int32_t cell);
    bool is_open(const World &w, int32_t cell, int32_t player) const;
    bool sails(const World &w, int32_t cell) const;

    // One code a cell for the domain switched on: -2 open to all, -1 closed, p open to seat p alone.
    const int32_t *movement_mask(const World &w) const;

    MEMBERS(terrain_blocked, slope_blocked, occupancy, gate_owner, footprints, site_blocked, revision, domain)
};

// Switches the domain for the work on one unit and back to land at the end.
class DomainSwitch {
public:
    DomainSwitch(Topology &topology, Domain domain) : topology(topology) { topology.domain = domain; }
    ~DomainSwitch() { topology.domain = LAND; }
    DomainSwitch(const DomainSwitch &) = delete;

private:
    Topology &topology;
};
