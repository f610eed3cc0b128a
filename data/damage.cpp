/*
 * Works out one blow by leaving early with 0 for pairs that cannot hurt, then choosing a
 * multiplier and taking off the armour.
 */
#include "data/damage.h"

#include <algorithm>

#include "data/lists.h"

double Damage::hit(const Value &attacker, const Value &victim, const Value &counters) {
    const std::string &weapon = attacker["attack_type"].text();
    const std::string &armour_class = victim["armour_class"].text();
    if (const Value &targets = attacker["targets"]; !targets.is_null() && !lists(targets, armour_class)) return 0.0;
    const double attack = attacker["attack"].number();
    if (attack == 0.0) return 0.0;

    // The narrowest entry wins: unit, then line, then armour class. Only null moves on to the
    // next, so a written 0 ends the search and means no damage.
    const Value *factor = &counters["target_unit_overrides"][weapon][victim["id"].text()];
    if (factor->is_null()) factor = &counters["target_line_overrides"][weapon][victim["line"].text()];
    if (factor->is_null()) factor = &counters["multipliers"][weapon][armour_class];
    const double multiplier = factor->number();
    if (multiplier == 0.0) return 0.0;

    const bool missile = counters["blow_class"][weapon].text() == "missile";
    const double armour = victim[missile ? "armour_missile" : "armour_melee"].number(victim["armour"].number());
    // Against walls only the armour counts less, not the blow.
    const double wall = armour_class == "wall" ? counters["wall_damage_factors"][weapon].number(1.0) : 1.0;
    const double piercing = attacker["armour_piercing"].number();
    // Attack 10 times 1.5 against armour 4, half of it pierced, gives 15 - 2 = 13.
    return std::max(0.1 * wall, attack * multiplier - armour * (1.0 - piercing) * wall);
}
