#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "sim/movement_state.h"
#include "sim/types.h"

// Steering: from a wanted direction or a goal to the step that a unit really takes among its neighbours.
class Movement {
public:
    MovementState motion;
    std::vector<Vec2> destination;  // the exact spot of each unit
    double maximum_step = 0.0;      // the longest way that any unit so far can go in a step
    double body_max_land = 0.0;

    void spawned(World &w, int32_t slot, int32_t kind, bool ship);
    void born(World &w, int32_t slot);
    void assign(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation = 0, Vec2 facing = {});
    void march(World &w, std::span<const int32_t> units, int32_t goal, bool run);
    bool any_march() const;
    void march_pass(World &w);
    void boundary(World &w);  // idle settling, once a step
    bool need_move(World &w, int32_t slot, Vec2 pursuit, bool combat);
    void update(World &w, int32_t slot, Vec2 pursuit, bool combat);
    bool face(World &w, int32_t slot, Vec2 target);
    void rest(World &w, int32_t slot, bool walked = false);
    bool crowded_out(World &w, int32_t slot);
    void wake(World &w, int32_t slot);
    // Whether a unit of the player may walk the straight way, without entering a closed cell or cutting a closed corner.
    bool line_open(const World &w, Vec2 from, Vec2 to, int32_t player) const;
    int32_t nearest_open(const World &w, Vec2 point, int32_t player = -1) const;

    MEMBERS(motion, destination, maximum_step, body_max_land)
};
