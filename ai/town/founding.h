#pragma once
#include <cstdint>
#include <vector>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Founds a town for a rival that has none, at the start of a match or when its last one has fallen: finds a place, builds a
// settlement with everybody, and moves so many in that it grows into a town.
class Founding {
public:
    bool lacks_wood = false;             // for the settlement: nothing is worth more now

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(lacks_wood, spot_cell, order_step, failed_cells)

private:
    using People = std::vector<RivalView::Unit>;
    struct Candidate {
        double cost = 0.0;
        int32_t cell = -1;
        Vec2 position;
    };
    static std::vector<Candidate> ranked_spots(const RivalEconomy &host, const RivalView &view, Vec2 middle);
    void found(RivalEconomy &host, const RivalView &view, const People &people, Vec2 middle);
    static void help(RivalEconomy &host, const People &people, const RivalView::Building &settlement);
    static void settle(RivalEconomy &host, People people, const RivalView::Building &settlement);
    static void gather(RivalEconomy &host, const People &people, Vec2 at, bool wood_too);
    static void mark(RivalEconomy &host, const std::vector<Ref> &builders);

    int32_t spot_cell = -1;
    int64_t order_step = -1;             // of the last settlement; -1 before the first
    std::vector<int32_t> failed_cells;
};
