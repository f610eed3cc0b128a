#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "sim/types.h"

// Who can't get on: since when, who is in his way, and what he tries. Steering, fights and work all ask here.
//
// There are three ways of not getting on, and a clock for each: a unit stands still; it moves, but somebody holds it up; or
// it moves freely and comes back to where it was. The longer a clock runs, the more the unit does about it: that is the
// ladder below. What costs nothing stands in front of it: who is refused a step slides past, pushes an idle friend aside, or
// has walked round him before (movement_update.cpp).
class Standstill {
public:
    enum Clock : uint8_t { STANDS, HELD, CIRCLES };
    struct Remedy {
        Clock clock;
        int32_t citizen, soldier;  // tried from so many steps on
    };
    static constexpr int32_t NEVER = INT32_MAX;
    static constexpr Remedy
        STRAIGHT_ON{STANDS, 3, 3},          // walks round nobody any more
        ROUND_COMRADES{STANDS, NEVER, 3},   // in a fight: takes another enemy, or steps aside
        GO_ON{STANDS, 5, 5},                // has gone aside as far as it could
        TURN_SHARPLY{STANDS, 5, 5},         // at a corner: horses and carts, which else drive in arcs
        STAY{STANDS, 10, 10},               // near its spot, or at a wall: this place is good enough
        OTHER_DOOR{STANDS, 11, NEVER},      // hands in its load elsewhere
        PAST_STRANGERS{STANDS, 13, 13},     // who could have stayed is held up by strangers, too
        MAKE_WAY{STANDS, NEVER, 20},        // with enemies about: goes a few metres aside first
        OTHER_WAY{STANDS, 20, 20},          // in a chase: asks for its way anew
        STAND_FREE{STANDS, 25, 25},         // leaves whom it stands in
        FORGET_POST{STANDS, 30, 30},        // on the way back to its post: stays here

        SQUEEZE{HELD, 8, 20},               // keeps half the distance to friends
        SQUEEZE_HARD{HELD, 20, 40},         // walks through them
        THROUGH_STRANGERS{HELD, 40, 40},    // and through everybody
        BE_PARTED{HELD, 51, 71},            // has stood in others for too long: is pushed out of them

        ROUND_CROWD{CIRCLES, NEVER, 6},     // as ROUND_COMRADES
        THROUGH_ALL{CIRCLES, 80, 80},       // through everybody at once
        SHUT_OUT{CIRCLES, 120, 120};        // before a wall, near its spot: stays here

    // Whether a unit stands in somebody: one whom it passes, or one out of whom it is to be pushed.
    enum Among : uint8_t { NOBODY, PASSING, PARTING };

    // One entry a unit.
    std::vector<int32_t> stands;       // updates in a row without a move
    std::vector<int32_t> retry;        // blocked: not moved again before this step
    std::vector<int32_t> held_since;   // step, -1 while nobody holds it up
    std::vector<Vec2> held_at;         // where that began
    std::vector<int32_t> circles;      // updates in which it got no farther than a little way
    std::vector<Vec2> circles_at;      // from here
    std::vector<Among> among;
    std::vector<int32_t> round;        // whom it walks round, -1 nobody
    std::vector<uint8_t> right;        // it passes on this side
    std::vector<Vec2> aside;           // where it goes aside to, or last did
    std::vector<int32_t> aside_until;  // step

    void unit(int32_t slot);   // a unit is born
    void fit(int32_t slots);   // an older save knows nothing of all this

    // Asked several times for each unit in each step, and nearly always the answer is no.
    bool tries(const World &w, int32_t slot, const Remedy &remedy) const {
        const int32_t steps = remedy.clock == STANDS    ? stands[slot]
                              : remedy.clock == CIRCLES ? circles[slot]
                              : held_since[slot] < 0    ? -1
                                                        : held_for(w, slot);
        if (steps < std::min(remedy.citizen, remedy.soldier)) return false;
        return remedy.citizen == remedy.soldier || steps >= patience(w, slot, remedy);
    }
    // 0: it keeps its distance from friends, 1: half of it, 2: none.
    int32_t squeezes(const World &w, int32_t slot) const {
        return held_since[slot] < 0 ? 0 : tries(w, slot, SQUEEZE_HARD) ? 2 : tries(w, slot, SQUEEZE);
    }
    bool stays(const World &w, int32_t slot) const;  // near its spot: where it stands

    // What happens to a unit.
    void wake(int32_t slot);                                          // it can try again at once
    void ordered(int32_t slot);
    void walks(const World &w, int32_t slot, bool fights);            // it wants to get on in this update
    void hold_up(const World &w, int32_t slot, int32_t steps = 0);    // somebody does, for so many steps already
    void passes(const World &w, int32_t slot, Vec2 at, bool inside);  // held up, it steps there, perhaps into somebody
    void set_free(int32_t slot);

    // Round a crowd: a few metres to one side of the way there, for so many steps at most.
    void go_aside(World &w, int32_t slot, Vec2 there, double metres, int32_t steps);
    bool goes_aside(const World &w, int32_t slot) const;
    bool went_aside(const World &w, int32_t slot) const;  // it does, or did not long ago
    Vec2 way_aside(const World &w, int32_t slot);         // where to, NOWHERE when it doesn't

    std::string fault(const World &w) const;

    MEMBERS(stands, retry, held_since, held_at, circles, circles_at, among, round, right, aside, aside_until, near)

private:
    int32_t held_for(const World &w, int32_t slot) const;
    static int32_t patience(const World &w, int32_t slot, const Remedy &remedy);

    Memo<std::vector<int32_t>> near;
};
