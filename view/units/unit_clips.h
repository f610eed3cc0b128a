#pragma once
#include <map>
#include <vector>

#include "mapgen/map_data.h"
#include "view/units/fight_moves.h"
#include "view/units/unit_blows.h"
#include "view/units/unit_motion.h"

// Which clip every person plays, and since when. The match only says "walks" or "attacks"; here that becomes a stride
// that fits the ground covered, a blow that lands when its victim is hurt, a worker who looks at his tree, somebody who
// scratches his head, and a first step as soon as an order is given.
//
// Three clocks: a step ends at its `seconds`; what is drawn begins at `base`, a step earlier; and a clip that the match
// began at step s starts at (s - 1) * 0.1.
class UnitClips {
public:
    struct State {
        int32_t generation = -1;
        int role = -1;
        int clip = 0, previous = 0;
        double start = 0.0;           // of a clip that plays by time
        double phase = 0.0;           // share of the clip by which it is ahead of its neighbours'
        double into = 0.0;            // seconds into the clip at the base
        double advance = 0.0;         // and how many pass in this step
        double previous_into = 0.0;   // where the clip before was left
        double facing = 0.0, facing_before = 0.0;
        int64_t changed = -100;       // step
        int64_t ready_until = 0;
        int64_t fidget_next = -1, fidget_until = 0;
        int64_t answer_until = -1;    // an order that the match hasn't carried out yet
        Vec2 answer_goal;
        Vec2 position;
        Foe foe;
        int still = 0;
        int code = 0;                 // ClipCode
        bool on_time = false;
        bool live = false;            // driven in the latest step
    };

    UnitClips(const UnitMotion &motion, UnitBlows &blows, FightMoves &fights, std::map<int32_t, int> sheet = {})
        : motion(motion), blows(blows), fights(fights), sheet(std::move(sheet)) {}
    void clear();

    std::vector<Vec2> building_sizes;  // by type, in metres: who builds looks at the wall before him

    // Once a step, with the drawn people of each role.
    void advance(const Snapshot &snapshot, const MapData *map, const std::vector<std::vector<int32_t>> &slots_by_role);

    const State *live(int32_t slot) const { return size_t(slot) < states.size() && states[size_t(slot)].live ? &states[size_t(slot)] : nullptr; }
    const State *find(int32_t slot, int32_t generation) const {
        return size_t(slot) < states.size() && states[size_t(slot)].generation == generation ? &states[size_t(slot)] : nullptr;
    }
    const MotionSpec &spec(const State &state) const { return *motion.of(state.role); }
    double into(const State &state, double at) const;  // seconds into its clip

    // Turns the unit towards the goal and lets it start, in the middle of a step; `range_m` is how near is near enough, and
    // `delay` how many steps the match waits with the order. False when it doesn't answer.
    bool answer(const Snapshot &snapshot, Ref unit, Vec2 goal, double range_m, bool fights, double alpha, int64_t delay = 0);

    static int64_t fidget_roll(int32_t slot, int32_t generation, int64_t step);
    static int64_t fidget_wait(int32_t slot, int32_t generation, int64_t step, int64_t from, int64_t to);

private:
    void update(const Snapshot &snapshot, const MapData *map, const MotionSpec &spec, int32_t slot, int64_t steps);
    void play(State &state, const MotionSpec &spec, int clip, bool anew, double start, double phase, int64_t step);
    static void set_code(State &state, int64_t step);

    const UnitMotion &motion;
    UnitBlows &blows;
    FightMoves &fights;
    const std::map<int32_t, int> sheet;  // clips that are looked at, by slot
    std::vector<State> states;  // by slot
    int64_t last_step = -1;
    double base = 0.0;
};
