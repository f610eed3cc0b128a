#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "sim/types.h"
#include "sim/ways/spatial_grid.h"

// Buildings that shoot: towers, fortresses, town centres. Each finished one fires at the nearest enemies that its side
// sees, with the arms of the side's age, and with more shots when people shelter inside.
class Defence {
public:
    std::vector<int32_t> cooldown;  // per building: steps until it may fire again

    void tick(World &w);  // once a step, at its end
    // The damage of one shot on a kind of unit, and the weapon that does most.
    struct Shot {
        double damage = 0.0;
        int32_t arm = -1;
    };
    Shot shot_damage(const World &w, int32_t kind, int32_t player, int32_t victim_type) const;
    const std::string &weapon(const Shot &shot) const { return arms->list[shot.arm].weapon; }

    MEMBERS(cooldown, arms, units, near, nearest)

private:
    static constexpr int32_t ARMS_PER_AGE = 2;
    struct Arm {
        std::string weapon;
        double attack = 0.0, pierce = 0.0;
        int32_t factors = -1;  // into `multipliers`; -1: no weapon
    };
    struct Factors {  // of one weapon, per kind of unit
        std::vector<float> on_unit;
        bool missile = false;
    };
    struct Tables {  // compiled from the content when first needed
        int32_t ages = 0;
        std::vector<uint8_t> has_attack;
        std::vector<float> range, muzzle_height, base_attack;
        std::vector<int32_t> period, citizens_per_shot, shots_per_sheltered;
        std::vector<Arm> list;  // (kind * ages + age) * 2 + arm
        std::vector<Factors> multipliers;
        std::vector<float> armour_melee, armour_missile, unit_height;
    };
    const Tables &tables(const World &w) const;
    void compile(const World &w) const;
    const std::vector<int32_t> &nearest_enemies(const World &w, int32_t building, int32_t count);

    mutable Memo<Tables> arms;
    Memo<SpatialGrid> units;  // where everybody stands at the end of the step
    Memo<std::vector<int32_t>> near, nearest;
};
