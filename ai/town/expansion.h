#pragma once
#include <cstdint>
#include <string>
#include <utility>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Settlements far out: one where the town has nothing near, and outposts where there is iron. When none is known, a citizen
// goes and looks.
class Expansion {
public:
    void reserve(RivalEconomy &host, const RivalView &view);  // keeps the prospector away from other work
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(target_slot, target_position, ordered, iron_slot, iron_position, iron_order_step, iron_short_step, prospector, has_goal,
            prospect_goal, prospect_best, prospect_step, prospect_stuck)

private:
    enum class Iron : uint8_t { OUTPOST, NOT_SHORT, NEAR_HOME, NO_SITE };
    Iron iron_outpost(RivalEconomy &host, const RivalView &view, Vec2 home, bool is_short);
    void prospect(RivalEconomy &host, const RivalView &view, Vec2 home);
    void work_far_settlement(RivalEconomy &host, const RivalView &view, const RivalView::Building &settlement);
    static std::pair<int32_t, int32_t> place_of(Vec2 goal);
    bool stuck_at(Vec2 goal) const;

    int32_t target_slot = -1;              // the far site, chosen once
    Vec2 target_position;
    bool ordered = false;                  // its settlement, once a match
    int32_t iron_slot = -1;                // of the outpost
    Vec2 iron_position;
    int64_t iron_order_step = -1000000, iron_short_step = -1000000;
    UnitKey prospector = -1;
    bool has_goal = false;
    Vec2 prospect_goal;
    double prospect_best = 0.0;            // how near he has come to it, and when
    int64_t prospect_step = -1;
    std::vector<std::pair<int32_t, int32_t>> prospect_stuck;  // goals that were given up, in whole metres
};
