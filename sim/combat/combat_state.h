#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/combat/combat_spread.h"
#include "sim/types.h"

// How a soldier behaves between orders: his stance, the post that he guards, whom he takes on and how far he follows,
// how he swings, charges and falls, and how he finds room in a crowd.
class CombatState {
public:
    static constexpr const char *STANCES[] = {"aggressive", "hold_ground", "defensive", "no_attack"};
    static constexpr double WALL_SPOT_NEAR = 1.0;      // metres: near enough to strike

    CombatSpread spread;
    Unhashed<bool> hunt{true};                         // idle units march on the enemy by themselves

    void setup(int32_t players) { living->assign(size_t(players), 0); }
    void unit(World &w, int32_t slot);     // a unit is born
    void died(World &w, int32_t slot);     // or has gone aboard, or into a building
    void ordered(World &w, int32_t slot);  // a command has reached it
    void tick(World &w, int32_t slot);
    void finished(World &w, int32_t slot); // its target is gone
    void fight_back(World &w, TargetCode victim, TargetCode attacker);
    TargetCode pick(World &w, int32_t slot, double radius);
    bool lets_go(const World &w, int32_t slot) const;  // on an attack-move: its target keeps it from going on
    bool leads_away(const World &w, int32_t slot, TargetCode target) const;  // runs too far from its post
    void keep_way(World &w, int32_t slot, bool chases);  // on a march its post is where it left its way
    double sight_radius(const World &w, int32_t slot) const;
    double roams(const World &w, int32_t slot) const;  // so many metres for an enemy whom it chose itself
    bool tension(const World &w, int32_t player) const;  // is anybody else there?

    bool set_stance(World &w, std::span<const int32_t> units, std::string_view stance);
    bool passive(const World &w, int32_t slot) const;
    bool held(const World &w, int32_t slot) const;
    bool stays(const World &w, int32_t slot) const;  // doesn't walk to its target
    bool defensive(const World &w, int32_t slot) const;

    // Blows that take time, charges and knock-downs.
    void begin_swing(World &w, int32_t slot, TargetCode target, int32_t wind_up);
    bool swinging(const World &w, int32_t slot) const;
    TargetCode landing(World &w, int32_t slot);  // whose blow lands now; asked once
    void struck(World &w, int32_t slot) { last_strike[slot] = int32_t(step(w)); }
    bool strikes(const World &w, int32_t slot) const { return step(w) - last_strike[slot] < 20; }  // in the last two seconds
    void track_run(World &w, int32_t slot);
    bool charge_blow(World &w, int32_t slot, TargetCode target);
    void knock(World &w, int32_t victim, int32_t attacker);
    bool down(const World &w, int32_t slot) const { return down_until[slot] > step(w); }
    void charging(const World &w, std::vector<uint8_t> &out) const;

    // A place of one's own at a wall.
    std::optional<Vec2> wall_spot(World &w, int32_t slot, int32_t building);
    int32_t wall_claim(int32_t slot, int32_t building) const;
    TargetCode barrier(const World &w, int32_t slot, int32_t cell) const;  // what shuts it out and can be razed, -1 nothing
    Vec2 wall_point(const World &w, int32_t cell, int32_t building) const;

    void press(World &w, int32_t slot);  // through a crowd to the target

    struct StuckStats {
        int32_t living_with_goal = 0, stuck_100_steps = 0;
        double stuck_fraction() const { return double(stuck_100_steps) / (living_with_goal > 0 ? living_with_goal : 1); }
    };
    StuckStats stuck_stats(const World &w) const;
    std::string fault(const World &w) const;

    // Per unit.
    std::vector<Vec2> anchor;             // its post
    std::vector<uint8_t> returning;       // walks back to it
    std::vector<uint8_t> self_acquired;   // chose its target by itself
    std::vector<int32_t> last_strike;     // step of its last blow
    std::vector<int32_t> swing_due, swing_target, swing_generation;
    std::vector<int32_t> wall_cell;       // -2: there was none
    std::vector<int32_t> wall_building;
    std::vector<float> run_m;             // towards a charge
    std::vector<int32_t> down_until;      // knocked down before this step
    OrderedMap<int32_t, OrderedMap<int32_t, int32_t>> wall_claims;  // building, cell: who claimed it last
    OrderedMap<int32_t, int32_t> sent_against;   // by unit on an attack-move: the building that it is to attack there
    Unhashed<std::vector<int32_t>> living;       // per seat

    MEMBERS(spread, hunt, anchor, returning, self_acquired, last_strike, swing_due, swing_target, swing_generation,
            wall_cell, wall_building, run_m, down_until, wall_claims, sent_against, living, owners_step, owners,
            siege_only, near)

private:
    static int64_t step(const World &w);
    bool waiting(const World &w, int32_t slot) const;
    bool breaks_through(const World &w, int32_t slot) const;  // attacks what shuts it out from where it goes
    bool is_citizen(const World &w, int32_t slot) const;
    bool harmless(const World &w, int32_t slot, int32_t other) const;  // a citizen, or who can't hurt it, as a transport
    bool can_hurt(const World &w, int32_t slot, TargetCode target) const;  // a unit; buildings always count
    double leash(const World &w, int32_t slot) const;
    double hold_radius(const World &w, int32_t slot) const;
    bool in_reach(const World &w, int32_t slot, TargetCode target) const;
    bool near_anchor(const World &w, int32_t slot, TargetCode target) const;
    int32_t threat(World &w, int32_t slot, double radius);
    void acquire(World &w, int32_t slot);
    void claim(World &w, int32_t slot, TargetCode target);
    void reconsider(World &w, int32_t slot);
    bool turns_on(const World &w, int32_t victim, TargetCode attacker) const;
    void begin_return(World &w, int32_t slot);
    void arrive(World &w, int32_t slot);
    void home(World &w, int32_t slot);

    void make_way(World &w, int32_t slot);
    bool holds_wall(const World &w, int32_t holder, int32_t building, int32_t cell) const;
    bool siege_march(World &w, int32_t slot);
    int32_t nearest_enemy_far(const World &w, int32_t slot) const;

    mutable Memo<std::optional<int64_t>> owners_step;  // who owns a building, asked once a step
    mutable Memo<int32_t> owners;
    Memo<std::vector<uint8_t>> siege_only;             // per kind: hurts no unit
    Memo<std::vector<int32_t>> near;
};
