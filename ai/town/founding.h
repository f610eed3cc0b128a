#pragma once
#include <cstdint>
#include <vector>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Founds the first town of a rival that begins without one: finds a place, builds a settlement with everybody, and moves so
// many in that it grows into a town.
class Founding {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(done, built, has_spot, spot, spot_cell, order_step, failed_cells)

private:
    struct Candidate {
        double cost = 0.0;
        int32_t cell = -1;
        Vec2 position;
    };
    static std::vector<Candidate> ranked_spots(const RivalEconomy &host, const RivalView &view);
    void found(RivalEconomy &host, const RivalView &view);
    void help(RivalEconomy &host, const RivalView &view, const RivalView::Building &settlement);
    void settle(RivalEconomy &host, const RivalView &view, const RivalView::Building &settlement);
    static void mark(RivalEconomy &host, const std::vector<Ref> &builders);

    bool done = false;                   // for good: a town lost later isn't founded again
    bool built = false;                  // a settlement was finished
    bool has_spot = false;
    Vec2 spot;
    int32_t spot_cell = -1;
    int64_t order_step = -1;             // of the last settlement; -1 before the first
    std::vector<int32_t> failed_cells;
};
