#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "sim/combat/projectile.h"
#include "sim/types.h"
#include "sim/ways/route_search.h"
#include "sim/ways/spatial_grid.h"

// Blows, shots and what they do where they land.
class Combat {
public:
    static constexpr double DEFENDER_RADIUS = 25.0;  // metres from a keep of one's own
    static constexpr double DEFENDER_SHARE = 0.75;   // of the damage that is left there

    // The nearest enemy: one that a unit can kill, else one that it can scratch, else a building. -1 none.
    TargetCode nearest(const World &w, int32_t slot, double radius, bool killable_only = false) const;
    int32_t nearest_building(const World &w, int32_t slot, double radius) const;
    bool goes_past(const World &w, int32_t slot, int32_t building) const;  // on a march, or as a guard
    bool valid(const World &w, int32_t slot) const;  // is its target still one?
    // A citizen in shelter, or a submarine that its side doesn't see.
    bool hidden(const World &w, int32_t slot, int32_t unit) const;
    // Whether there is a place from which it reaches the target: over a river, or a wall, there may be none.
    bool gets_at(const World &w, int32_t slot, TargetCode target) const;
    int32_t striking_cell(const World &w, int32_t slot, TargetCode target) const;  // the nearest such place, -1 none
    // Where a unit on land heads for a target that it doesn't see: the place from which it strikes after the shortest walk.
    int32_t nearest_by_way(World &w, int32_t slot, TargetCode target) const;
    bool too_near(const World &w, int32_t slot, TargetCode target) const;  // for an engine
    bool worth_a_look(const World &w, int32_t slot, TargetCode target) const;  // none of these keeps it from fighting him

    // A unit reaches its target when their centres are no farther apart than the sum of these two.
    double attack_reach(const World &w, int32_t slot, TargetCode target) const;
    double contact(const World &w, int32_t slot, TargetCode target) const;
    double contact(const World &w, int32_t slot, TargetCode target, Vec2 from) const;
    double building_gap(const World &w, int32_t building, Vec2 from) const;  // metres to its walls

    void strike(World &w, int32_t slot, TargetCode target, Vec2 aim);
    void impact(World &w, const Projectile &shot);
    // The damage of a fight. Others than fighters (age, deletion, the sea) take health through the world itself: a town
    // shields nobody from those.
    void wound(World &w, TargetCode victim, double amount, TargetCode attacker = -1);

    MEMBERS(buildings, filed_buildings, keeps, keeps_step, near, walks, walks_from, struck)

private:
    // Near, but only by such a way round that it would give him up before it came there, go back, and set out again.
    bool far_round(const World &w, int32_t slot, TargetCode target) const;
    double range_bonus(const World &w, int32_t slot, TargetCode target) const;
    // One blow, with the points that both sides have bought; for a building at its owner's age.
    double damage_to(const World &w, int32_t side, int32_t kind, TargetCode target) const;
    double softened(const World &w, int32_t victim, double amount) const;  // by the points for its armour
    void splash(World &w, const Projectile &shot);
    void building_impact(World &w, const Projectile &shot);
    void shoot_gun(World &w, int32_t slot, int32_t target, double amount);
    void charge(World &w, int32_t slot, int32_t target, double amount);
    bool defended(const World &w, int32_t slot) const;
    int32_t nearest_open(const World &w, int32_t slot, double radius, const std::vector<float> &column) const;

    // Centres of buildings, filed anew whenever one is added. The fallen stay in it and are passed over.
    mutable Memo<SpatialGrid> buildings;
    mutable Memo<int32_t> filed_buildings;
    // Each side's town centres in this step.
    mutable Memo<std::vector<std::vector<Vec2>>> keeps;
    mutable Memo<std::optional<int64_t>> keeps_step;
    mutable Memo<std::vector<int32_t>> near;
    // Where a unit comes by a short walk, and for which cell, domain, seat, number of moves and state of the ground.
    mutable Memo<RouteSearch> walks;
    mutable Memo<std::array<int32_t, 5>> walks_from;
    Memo<std::vector<int32_t>> struck;  // by a splash: their deaths may ask for neighbours
};
