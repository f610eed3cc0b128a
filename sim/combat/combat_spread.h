#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "sim/types.h"

// Who crowds round whom. Those who fight by hand prefer an enemy with room round him, and walk to a free place in the
// ring instead of pushing from behind.
class CombatSpread {
public:
    static bool melee(const World &w, int32_t slot);
    int32_t others(const World &w, int32_t slot, TargetCode target) const;  // attackers of the target but this one
    int32_t room(const World &w, int32_t slot, int32_t target) const;
    bool full(const World &w, int32_t slot, TargetCode target, int32_t spare = 0) const;

    // Makes it the unit's target and keeps the counts.
    void take(World &w, int32_t slot, TargetCode target);
    int32_t choose(const World &w, int32_t slot, double radius, bool reach_only = false, bool citizens = true) const;
    int32_t in_reach(const World &w, int32_t slot) const;

    Vec2 walk_point(const World &w, int32_t attacker, int32_t target) const;
    bool walled(const World &w, int32_t slot, int32_t target) const;  // no free place on its side

    // Written straight into the columns, a target stays counted until the next step: so the counts are part of a save.
    mutable Unhashed<std::vector<int32_t>> engaged;
    mutable Unhashed<int64_t> counted_step;

    MEMBERS(engaged, counted_step, near, candidates, in_the_way, asked_attacker, asked_target, asked_step, answer)

private:
    struct Candidate {
        double score = 0.0;
        int32_t slot = -1;
        bool sure = false;  // nothing more to add to its score
    };
    struct Body {
        Vec2 at;
        double apart_squared = 0.0;
    };
    std::optional<Vec2> place(const World &w, int32_t slot, int32_t target, double side) const;
    void count(const World &w) const;
    bool counts(const World &w, int32_t slot) const;

    mutable Memo<std::vector<int32_t>> near;
    mutable Memo<std::vector<Candidate>> candidates;
    mutable Memo<std::vector<Body>> in_the_way;
    // The last answer of walk_point: movement asks again for the same two.
    mutable Memo<int32_t> asked_attacker, asked_target;
    mutable Memo<std::optional<int64_t>> asked_step;
    mutable Memo<std::optional<Vec2>> answer;
};
