#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "engine/core/shared.h"
#include "sim/types.h"

// Which cells a unit may enter. Terrain, slopes, buildings and deep mines close them; a gate is open to its owner. The
// answer is for the domain that is switched on: callers switch it around the work for one unit and back to land.
class Topology {
public:
    // What a movement mask says of a cell; a seat's number: open to this seat alone.
    static constexpr int32_t OPEN = -2, CLOSED = -1;
    static constexpr bool lets_in(int32_t code, int32_t player) {
        return code == OPEN || (player >= 0 && code == player);
    }

    struct Footprint {
        std::vector<int32_t> cells;
        int32_t player = -1;  // whose gate it is; -1: closed to everyone
        MEMBERS(cells, player)
    };

    Shared<uint8_t> terrain_blocked, slope_blocked;
    Shared<int32_t> occupancy, gate_owner;
    OrderedMap<int32_t, Footprint> footprints;  // by building slot
    Shared<uint8_t> site_blocked;               // empty until the first site is blocked
    int32_t revision = 0;                       // grows with every change of blocking
    Domain domain = LAND;

    void setup(int32_t count);
    void sync_terrain(World &w);  // after the map came into the world
    void refresh(World &w, int32_t cell) { refresh(w, std::span(&cell, 1)); }
    void refresh(World &w, std::span<const int32_t> cells);
    bool add(World &w, int32_t id, std::span<const int32_t> cells, int32_t player = -1);
    void remove(World &w, int32_t id);
    bool gate(World &w, int32_t id, int32_t player);
    void block_site(World &w, int32_t cell, bool on);
    bool clear_forest(World &w, int32_t cell);
    bool is_open(const World &w, int32_t cell, int32_t player) const;
    bool sails(const World &w, int32_t cell) const;
    // The cells of a nook, from one of them: so little ground, between buildings and trees, that whoever is shut in there
    // is trapped; more of it is a yard that somebody wanted. None when a way leads out. `closed` is taken for closed, too.
    static constexpr size_t NOOK_CELLS = 64;
    std::vector<int32_t> nook(const World &w, int32_t cell, int32_t player, std::span<const int32_t> closed = {},
                              size_t most = NOOK_CELLS) const;

    // One code a cell. The pointer holds until the next change of the map or of blocking.
    const int32_t *movement_mask(const World &w) const { return mask_of(w, domain); }  // of the domain switched on
    const int32_t *mask_of(const World &w, Domain domain) const;

    // Whether every cell of the rectangle between these two is open to everybody in the domain: then so is each straight
    // line in it. A quick yes; a no says nothing.
    bool clear_between(const World &w, Domain in, int32_t a, int32_t b) const;

    std::string fault(const World &w) const;

    // Built when first asked for. The land mask then follows every change, cell by cell; the others never change.
    mutable Memo<std::vector<int32_t>> land_mask, water_mask, air_mask;
    // How many cells above and left of a corner aren't open to all, and up to which row this still holds.
    struct ClosedCounts {
        std::vector<int32_t> counts;
        int32_t rows = 0;
    };
    mutable Memo<ClosedCounts> land_counts, water_counts;

    MEMBERS(terrain_blocked, slope_blocked, occupancy, gate_owner, footprints, site_blocked, revision, domain,
            land_mask, water_mask, air_mask, land_counts, water_counts)

private:
    int32_t land_code(const World &w, int32_t cell) const;
    // Whether a unit that doesn't belong to `friends` stands in one of the cells and stays there; -1: any unit.
    bool occupied(const World &w, std::span<const int32_t> cells, int32_t friends) const;
    void own_gate(std::span<const int32_t> cells, int32_t player);
    void changed(World &w, std::span<const int32_t> cells);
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
