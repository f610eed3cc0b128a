#pragma once
#include <optional>

#include "ai/war/troops.h"

class RivalEconomy;
class Value;

// Where the scouts go: exploring on their own, and between that to what the rival wants to know: where minerals are that its
// age needs, where its enemies live, where the known land ends.
class Scouting {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(scouts, stuck, failed)

private:
    struct Scout {
        std::optional<Vec2> goal;
        double progress = 0.0;        // the closest it came
        int64_t progress_step = 0;    // and when
        int32_t index = 0;            // of the next waypoint round home
        int64_t last = -1000000;      // order
        int32_t prospect_legs = 0;
        bool explores = false;        // was sent to, and hasn't come back yet
        int64_t explore_rest = -1000000;
        MEMBERS(goal, progress, progress_step, index, last, prospect_legs, explores, explore_rest)
    };
    void follow(Scout &scout, const RivalView::Unit &unit, int64_t step);
    std::optional<Vec2> choose_goal(const RivalEconomy &host, const RivalView &view, int32_t index, const Vec2 *home, Vec2 from) const;

    OrderedMap<UnitKey, Scout> scouts;
    OrderedMap<int64_t, int64_t> stuck;   // goals that a scout couldn't get to; for good
    OrderedMap<int64_t, int64_t> failed;  // goals that the match refused, and when
};
