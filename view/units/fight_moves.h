#pragma once
#include <cstdint>
#include <vector>

#include "sim/snapshot.h"

// What a fight looks like beyond its blows: no two strikes alike, and people reel from heavy hits.
class FightMoves {
public:
    static constexpr double STAGGER_SHARE = 0.12;  // of the health, in one step
    static constexpr int STAGGER_REST_STEPS = 15;
    static constexpr double STAGGER_STILL_M = 0.12;

    // What throws people down. Whoever looks at falls may want more of them, or none.
    static inline std::vector<EventKind> knock_events{EventKind::KNOCKED_DOWN};

    // The clips of a role for it.
    struct Blow {
        int slot;
        double contact;  // seconds until it lands; below 0: as the role's strike
    };
    struct Moves {
        std::vector<Blow> blows;
        int stagger = -1, stagger_steps = 0, knock = -1, knock_steps = 0;
        bool is_blow(int clip) const {
            for (const Blow &blow : blows)
                if (blow.slot == clip) return true;
            return false;
        }
    };

    struct Strike {
        int clip;
        double contact;
    };
    // The same landing always gives the same blow, whether it is announced or has happened. `landing`: its step, or -1.
    static Strike blow(const Moves &moves, double contact, int clip, int was, int32_t slot, int32_t generation, int64_t landing);
    static int pick(int32_t slot, int32_t generation, int64_t landing, int count);

    void clear() { records.clear(); }
    void hurt_from(const Snapshot &old, const Snapshot &latest, int32_t slot);
    void observe(const Snapshot &latest);

    struct Reaction {
        int clip;
        bool reacting, begins = false;
    };
    Reaction react(const Moves &moves, int32_t slot, int32_t generation, int64_t step, int clip, double moved, int64_t landing);

private:
    static constexpr int64_t NEVER = -1000000;
    struct Record {
        int32_t generation = -1;
        int64_t heavy = NEVER, knocked = NEVER, rest = NEVER, end = NEVER;
        int clip = 0;  // played until the end
    };
    Record &of(int32_t slot, int32_t generation);
    std::vector<Record> records;  // by slot
};
