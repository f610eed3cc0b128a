#pragma once
#include <optional>

#include "ai/war/at_sea.h"

// The transports: how many, and the spare one that sails round the map to find out who lives where.
class Ferry {
public:
    // A full army that can't cross the water wins nothing: a place for the missing ship is kept free, and in war its price.
    void reserve(RivalEconomy &host);
    void train(const AtSea &sea, bool colonising);
    bool has_looked() const { return leg >= FAR_LEGS; }  // in all far corners
    void look_round(const AtSea &sea, const Soldiers &free);
    // Who lies empty before a foreign shore waits at home for the next army, where nobody shoots at him.
    static void call_home(const AtSea &sea, const Soldiers &ships);

    std::string fault() const { return leg < 0 ? "its transports look round nowhere" : ""; }
    // The legs after the far corners: how far from home, and which comes next once the rings have outgrown the map.
    static double ring_radius(int32_t leg) { return 50 + 35.0 * ((leg - FAR_LEGS) / 8); }
    static int32_t leg_after(int32_t leg, double extent) { return (leg >= FAR_LEGS && ring_radius(leg) > extent ? FAR_LEGS : leg) + 1; }

    MEMBERS(lacks_ship, savings, leg, point, step, circle_centre, circle_radius, circle_from, circle_leg, seen, dismissed_step)

private:
    static constexpr int32_t FAR_LEGS = 3;
    static bool sail(const AtSea &sea, Ref ship, Vec2 to);
    bool send(const AtSea &sea, Ref ship, Vec2 to);  // the same, and remembers it
    bool circle(const AtSea &sea, Ref ship);
    std::optional<Vec2> sweep(const AtSea &sea, const RivalView::Unit &ship);

    bool lacks_ship = false;
    PutAside savings;
    int32_t leg = 0;                // 0 to 2: to the far corners; then on growing rings round home
    std::optional<Vec2> point;      // where it sails
    int64_t step = -100000;         // since when
    // Round a far goal that no ship gets to.
    Vec2 circle_centre;
    double circle_radius = 0.0, circle_from = 0.0;
    int32_t circle_leg = -1;        // 1 to 8
    OrderedMap<int32_t, int64_t> seen; // by square of the sea, when a ship was there
    int64_t dismissed_step = -100000;  // when a soldier last made room for a ship
};
