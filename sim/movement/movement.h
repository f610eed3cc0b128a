#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/movement/motion_model.h"
#include "sim/movement/movement_state.h"
#include "sim/types.h"

class PathField;

// Steering: from an order to the steps that hundreds of units really take among each other.
//
// An order gives each unit a spot of its own (`assign`) and a march group (`march`). From then on `update` moves one
// unit by one step: along its route, apart from its neighbours, round who stands in the way, past friends who would
// hold it up for ever, and to a stop. Units move one after the other: each sees where the lower slots already are.
//
//   movement.cpp          a unit's life and whether it moves at all; its body
//   movement_orders.cpp   spots and march groups
//   movement_routes.cpp   the way to go in this step
//   movement_update.cpp   the step: read this one first
//   standstill.h          what is tried when it doesn't get on, and after how long
//   movement_squeeze.cpp  walking round others, and out of whom it stands in
//   movement_nudge.cpp    pushing idle friends aside; turning on the spot; flying and leaving
//   movement_safe.cpp     whether a step is allowed
class Movement {
public:
    static constexpr double ARRIVED_M = 0.12;   // from its spot

    MovementState motion;
    std::vector<Vec2> destination;  // the exact spot of each unit, while it has a goal
    double maximum_step = 0.0;      // the longest way that any unit so far can go in a step
    Unhashed<std::vector<Vec2>> came_from;  // where it stood before its last move
    Unhashed<double> body_max_land, body_max_sea;  // the largest span seen

    // Who was ordered off together walks at the pace of the slowest.
    struct March {
        int32_t goal = -1;
        double speed = 0.0;
        // As the last pass found them.
        Unhashed<int32_t> count;
        Unhashed<Vec2> centre;
        Unhashed<double> remain;  // mean distance to the spots
        Unhashed<double> accel;
        MEMBERS(goal, speed, count, centre, remain, accel)
    };
    std::vector<int32_t> march_group;  // of each unit, -1 none
    OrderedMap<int32_t, March> marches;
    int32_t march_next = 0;
    Unhashed<int64_t> march_step{-1};  // of the last pass; -1: something has changed since

    // Who stands where something is built walks off, whatever he is at, past everybody, and over ground that is closed already.
    struct Leaving {
        int32_t generation = 0;
        Vec2 spot;
        MEMBERS(generation, spot)
    };
    OrderedMap<int32_t, Leaving> leaving;  // by unit
    bool leaves(const World &w, int32_t slot) const;
    bool walk_off(World &w, int32_t slot);  // the unit's step is done
    // Where it stands, or will when it has left: its ways begin there.
    Vec2 foothold(const World &w, int32_t slot) const;

    // A unit's life.
    void spawned(World &w, int32_t slot, int32_t kind, bool ship);
    void born(World &w, int32_t slot);

    // Orders. `position` is where the group goes, the spots lie around it.
    void assign(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation = 0, Vec2 facing = {});
    // The spots, by slot, for a group of which each sets out when he is free.
    std::vector<Vec2> spots_later(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing) const;
    void march(World &w, std::span<const int32_t> units, int32_t goal, bool run);
    bool any_march() const { return !marches.empty(); }
    void march_pass(World &w);
    void boundary(World &w);  // idle settling, once a step

    // A step. `pursuit` is the way in which a fighting unit wants to walk, {} when it needs none.
    bool need_move(World &w, int32_t slot, Vec2 pursuit, bool combat);
    void update(World &w, int32_t slot, Vec2 pursuit, bool combat);

    // For those who work: turning to it, stopping at it, and whether an idle friend takes the room there.
    bool face(World &w, int32_t slot, Vec2 target);
    void rest(World &w, int32_t slot, bool walked = false);
    bool crowded_out(World &w, int32_t slot);

    // Whether a unit of the player may walk the straight way, without entering a closed cell or cutting a closed corner.
    bool line_open(const World &w, Vec2 from, Vec2 to, int32_t player) const;
    // The same for a step shorter than a cell.
    bool can_cross(const World &w, Vec2 from, Vec2 to, int32_t player) const;
    // The cell nearest to the point that is open, never the point's own.
    int32_t nearest_open(const World &w, Vec2 point, int32_t player = -1) const;
    int32_t nearest_open(const World &w, Vec2 point, int32_t player, Domain domain) const;
    int32_t open_cell(const World &w, Vec2 point, int32_t player) const;  // the point's own one if it is open

    double walking_speed(const World &w, int32_t slot) const;  // with the points that its side has bought
    double spot_gap(const World &w, int32_t kind) const;  // between the spots of two of a kind

    // One kind's numbers side by side, as steering reads them.
    struct Kind {
        Motion::Rates rates;
        float body = 0.0f, side = 0.0f, half = 0.0f, span = 0.0f;
        uint8_t citizen = 0;
    };
    const Kind *all_kinds(const World &w) const;
    const Kind &kind_of(const World &w, int32_t slot) const;

    std::string fault(const World &w) const;

    // What the unit being moved looks at; nothing here outlives its update.
    struct Attempt {
        std::vector<int32_t> near, near_nudged, near_chained;  // who stands around: it, a friend it pushes, a third
        std::array<int32_t, 6> nearest;
        int32_t nearest_count = 0;
        int32_t blocker = -1;            // who refused the last step tried
        int32_t refused_own = -1;        // a friend who refused one of the steps tried
        int32_t refused_stranger = -1;   // somebody else who did
        bool terrain_refused = false;
        bool has_gone = false;           // the friend who was last pushed can't go farther in this step
    };
    Memo<Attempt> now;
    mutable Memo<std::vector<Kind>> kinds;
    // Each unit's facing as a direction, and the facing it was made from.
    mutable Memo<std::vector<Vec2>> axis_of;
    mutable Memo<std::vector<float>> axis_facing;

    MEMBERS(motion, destination, maximum_step, came_from, body_max_land, body_max_sea, march_group, marches, march_next,
            march_step, leaving, now, kinds, axis_of, axis_facing)

private:
    static constexpr double WORKER_TRIM_M = 0.1;  // closer to who works
    static constexpr double SIDE_LOOK_M = 1.1;    // how far a way round somebody is looked at

    // Bodies.
    struct Gap {
        Vec2 offset;     // between the nearest circles, the first body's less the second's
        double spacing;  // they touch at this distance
        bool clear() const { return offset.length_squared() >= spacing * spacing - 0.000001; }
        bool deep() const { return offset.length_squared() < spacing * spacing * 0.25; }  // half inside each other
    };
    struct Body {  // one circle or two
        Vec2 circles[2];
        int32_t count;
    };
    Vec2 axis(const World &w, int32_t slot) const;
    Body body_at(const World &w, int32_t slot, const Kind &kind, Vec2 at) const;
    Gap gap(const World &w, int32_t a, Vec2 at_a, int32_t b, Vec2 at_b) const;
    static Vec2 nearest_gap(const Body &a, const Body &b);
    void find_near(const World &w, Vec2 at, double radius, std::vector<int32_t> &out) const;
    double widest_body(const World &w) const;

    // Orders.
    void lay_out(const World &w, std::span<const int32_t> units, Vec2 position, std::vector<Vec2> &spots) const;
    void lay_rings(const World &w, std::span<const int32_t> left, Vec2 position, std::span<const Vec2> placed, std::vector<Vec2> &spots) const;
    std::vector<int32_t> keep_shape(const World &w, std::span<const int32_t> units, Vec2 position, std::vector<Vec2> &placed,
                                    std::vector<Vec2> &spots) const;
    const March *march_of(World &w, int32_t slot);
    void forget_empty_marches();
    double pace(World &w, int32_t slot, Vec2 at, double own);
    double march_accel(World &w, int32_t slot, double own);

    // Ways.
    Vec2 field_direction(World &w, int32_t slot, int32_t goal);
    Vec2 offset_direction(World &w, int32_t slot, int32_t goal, Vec2 old, Vec2 desired, const PathField &field);
    bool field_reached(const World &w, int32_t goal, Vec2 old, Vec2 desired, const PathField &field) const;
    void wait_for_route(World &w, int32_t slot, bool combat);
    void end_move(World &w, int32_t slot);

    // Steps.
    struct Stride {         // a step in the making
        Vec2 old;
        bool combat = false, had_goal = false;
        Vec2 direction, desired;        // where it wants to walk now, and its spot
        Vec2 spot = NOWHERE;            // where it comes to a stop
        Vec2 separation = {};           // the push of its neighbours
        Vec2 candidate = {}, ahead = {};
        double heading = 0.0, turn = 0.0, distance = 0.0, speed = 0.0, speed_before = 0.0;
        double pressed = -1.0;          // the speed at which it presses against somebody
        int32_t wedge = -1;             // who refused the straight step
        bool arriving = false, pivoting = false, blocked = false;
    };
    bool chase(World &w, int32_t slot, Stride &s);
    bool follow_order(World &w, int32_t slot, Stride &s);
    void plan(World &w, int32_t slot, Stride &s);
    void find_room(World &w, int32_t slot, Stride &s);
    void notice_holder(World &w, int32_t slot, const Stride &s);
    void settle_for_less(World &w, int32_t slot, Stride &s);
    void go(World &w, int32_t slot, const Stride &s);
    void leave_behind(World &w, int32_t slot, const Stride &s);
    struct Slip {  // a refused step, and what to make of it
        Vec2 old, direction, separation, ahead;
        Vec2 axis;          // the tries are turned from here
        double distance;    // of the step
        double room;        // that the body can still turn in this step
        int32_t wedge;      // who refused the straight step, -1 the ground
        bool terrain, arcs, combat;
    };
    Vec2 separate(World &w, int32_t slot, Vec2 old, Vec2 desired, bool combat, Vec2 &direction);
    Vec2 slide(World &w, int32_t slot, const Slip &slip);
    bool safe(World &w, int32_t slot, Vec2 from, Vec2 to, bool easing = false);
    bool queues(const World &w, int32_t slot, Vec2 course) const;
    bool overtakes(const World &w, int32_t slot, int32_t other, Vec2 course) const;  // who walks the same way, but more slowly
    Vec2 dodge(World &w, int32_t slot, Vec2 old, Vec2 course, Vec2 goal_point);
    std::pair<Vec2, double> overlap(const World &w, int32_t slot, Vec2 at) const;
    int32_t inside_friend(const World &w, int32_t slot, Vec2 at, bool everyone = false) const;
    bool ease_out(World &w, int32_t slot);
    void part(World &w, int32_t slot);
    bool idle_friend(const World &w, int32_t slot, int32_t other) const;
    bool nudge(World &w, int32_t slot, int32_t other, Vec2 candidate, int32_t depth = 0);
    bool nudge_to(World &w, int32_t slot, int32_t other, Vec2 at, Vec2 to, int32_t depth);
    void step_aside(World &w, int32_t slot);
    bool wedged_arrival(World &w, int32_t slot, Vec2 old, Vec2 desired, int32_t wedge);
    bool pivot(World &w, int32_t slot, Vec2 course);
    void fly(World &w, int32_t slot, Vec2 pursuit, bool combat);
    bool glide(World &w, int32_t slot, Vec2 aim, bool passes);
    Vec2 as_far_as(const World &w, int32_t slot, Vec2 to) const;
};
