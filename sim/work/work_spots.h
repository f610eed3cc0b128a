#pragma once
#include <cmath>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/types.h"

struct CellRect {
    Vec2 low, high;  // metres

    Vec2 nearest(Vec2 p) const {
        return {p.x < low.x ? low.x : p.x > high.x ? high.x : p.x, p.z < low.z ? low.z : p.z > high.z ? high.z : p.z};
    }
    MEMBERS(low, high)
};

// The ground where citizens work, in spots of one metre. A citizen claims the one he works on and the one where he hands
// in his load, so no two stand on the same.
//
// A claim holds while its holder lives and still names the spot; what a dead or departed holder left behind counts as
// free and is never cleaned up.
class WorkSpots {
public:
    enum Claim : uint8_t { WORK, DROP };
    static constexpr int32_t SPAN = 1 << 15;    // a spot's key is row * SPAN + column
    static constexpr double ON_SPOT_M = 0.6;    // who stands this near is on his spot
    static constexpr double STOP_M = 0.15;      // who still walks must come this near

    OrderedMap<int32_t, int32_t> holder;  // the last unit that claimed a spot
    std::vector<int32_t> work, drop;      // per unit: its claims, -1 none
    std::vector<int32_t> avoid;           // per unit: a spot that its next choice passes over, -1 none
    std::vector<uint8_t> turning;         // per unit: still turns to what it works on

    static int32_t key_at(Vec2 p) { return int32_t(std::floor(p.z)) * SPAN + int32_t(std::floor(p.x)); }
    // Centres lie on half metres and so never on the centre of a map cell.
    static Vec2 point(int32_t key) { return {float(key % SPAN) + 0.5f, float(key / SPAN) + 0.5f}; }
    static bool is_centre(Vec2 p) { return point(key_at(p)) == p; }

    void unit(int32_t slot);      // a unit is born
    void fit(int32_t count);
    int32_t of(int32_t slot, Claim which) const;
    bool is_free(const World &w, int32_t key, int32_t slot) const;
    void claim(int32_t slot, int32_t key, Claim which);
    // The place that a citizen has chosen, while nobody else is there. Doors and beaches are for everybody.
    void claim_chosen(const World &w, int32_t slot, Claim which);
    void release(int32_t slot, Claim which);
    void release_all(int32_t slot);

    // Whether a spot lies in a passage one cell wide, where whoever stops is in everybody's way.
    static bool in_lane(const World &w, int32_t key, int32_t player);
    // The spots just outside a rectangle, corners included, row by row.
    static void ring(const CellRect &box, std::vector<int32_t> &out);
    // The nearest open spots around a point, at least so many as wanted: all that are equally far as the last one too.
    static constexpr int32_t ALL = 1 << 20;
    void around(const World &w, Vec2 p, double nearest, double farthest, int32_t wanted, int32_t player,
                std::vector<int32_t> &out) const;
    std::string fault(const World &w) const;

    MEMBERS(holder, work, drop, avoid, turning, found)

private:
    struct Found {
        float distance_squared = 0;
        int32_t key = 0;
    };
    mutable Memo<std::vector<Found>> found;
};
