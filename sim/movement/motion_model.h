#pragma once
#include <cmath>
#include <limits>
#include <vector>

#include "engine/core/det_math.h"
#include "engine/core/members.h"
#include "engine/core/vec2.h"

class CombatTables;

// Where nobody stands: for points that a unit may lack.
inline constexpr Vec2 NOWHERE{std::numeric_limits<float>::infinity(), std::numeric_limits<float>::infinity()};

// How moving bodies speed up, brake and turn. Pure arithmetic: one unit's heading and speed and its wishes for a step
// go in, the step's heading and speed come out.
namespace Motion {

// Brought into [-pi, pi).
inline double wrap(double angle) {
    return angle - DetMath::TAU * std::floor((angle + DetMath::PI) / DetMath::TAU);
}
inline double heading_of(Vec2 direction) { return DetMath::arctan2(direction.x, direction.z); }

// What a kind's body can do.
struct Rates {
    double accel = 0.0, brake = 0.0;  // metres a second, a second
    double turn = 0.0;                // radians a second
    double stop = 0.0;                // a course farther off than this angle: it stands still and turns first
    double keep = 0.0;                // the share of its speed that it keeps in any turn; above 0 it never stands to turn
    MEMBERS(accel, brake, turn, stop, keep)
};
// One entry a kind.
std::vector<Rates> rates_of(const CombatTables &tables);

struct Wish {
    Vec2 steer;           // its length, 1 at most, is the share of the top speed
    double top = 0.0;     // metres a second
    Vec2 at;
    Vec2 spot = NOWHERE;  // a point not to be overrun
    Vec2 course;          // the way of the route or the chase, {} without one
};
struct Plan {
    float heading, speed, turn;
};
Plan plan(double heading, double speed_before, const Wish &wish, const Rates &rates);

}  // namespace Motion
