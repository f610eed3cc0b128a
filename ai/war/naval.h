#pragma once
#include "ai/war/colonies.h"
#include "ai/war/ferry.h"
#include "ai/war/fishing.h"
#include "ai/war/fleet.h"
#include "ai/war/invasion.h"
#include "ai/war/shores.h"

// All that a rival does at sea. It judges from what it has seen whether its enemies live beyond the water; then the army goes
// there by ship, and the plans for war on land stand back.
class Naval {
public:
    Shores shores;
    Fishing fishing;
    Fleet fleet;
    Ferry ferry;
    Colonies colonies;
    Invasion invasion;
    bool lacks_port = false;  // and the war goes over the water

    void reserve(RivalEconomy &host, const RivalView &view);
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    const Islands &land(const RivalEconomy &host) const;
    // Whether somebody can walk from one place to the other; walls and woods don't count.
    bool same_island(const RivalEconomy &host, Vec2 a, Vec2 b) const;

    MEMBERS(shores, fishing, fleet, ferry, colonies, invasion, met_at_sea, met_war, lacks_port, islands)

private:
    static void find_enemies(AtSea &sea);
    void meet_ships(const AtSea &sea);
    void build_ports(AtSea &sea);

    bool met_at_sea = false, met_war = false;
    mutable Memo<Islands> islands;
};
