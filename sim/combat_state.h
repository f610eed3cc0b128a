#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "sim/combat_spread.h"
#include "sim/types.h"

// How a soldier behaves: stances, posts, swings, charges, room at a wall.
class CombatState {
public:
    static constexpr double WALL_SPOT_NEAR = 1.0;
    static constexpr int32_t WALL_SPOT_BLOCKED = 10;

    CombatSpread spread;
    bool hunt = true;
    std::vector<int32_t> last_strike;

    void setup(int32_t players);
    void unit(World &w, int32_t slot);
    void ordered(World &w, int32_t slot);
    void tick(World &w, int32_t slot);
    bool down(const World &w, int32_t slot) const;
    void track_run(World &w, int32_t slot);
    void finished(World &w, int32_t slot);
    bool swinging(const World &w, int32_t slot) const;
    bool passive(const World &w, int32_t slot) const;
    bool held(const World &w, int32_t slot) const;
    bool set_stance(World &w, std::span<const int32_t> units, std::string_view stance);
    TargetCode pick(World &w, int32_t slot, double radius);
    void press(World &w, int32_t slot);
    Vec2 steer(World &w, int32_t slot, Vec2 direction);
    std::optional<Vec2> wall_spot(World &w, int32_t slot, int32_t building);
    bool wall_patience_out(World &w, int32_t slot, bool in_reach);
    int32_t wall_claim(const World &w, int32_t slot, int32_t building) const;
    Vec2 wall_point(const World &w, int32_t cell, int32_t building) const;
    void begin_swing(World &w, int32_t slot, TargetCode target, int32_t wind_up);
    TargetCode landing(World &w, int32_t slot);
    void fight_back(World &w, TargetCode victim, TargetCode attacker);
    void died(World &w, int32_t slot);
    void charging(const World &w, std::vector<uint8_t> &out) const;

    MEMBERS(spread, hunt, last_strike)
};
