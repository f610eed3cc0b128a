#include "view/battle/weapon_words.h"

#include "engine/core/contains.h"
#include "engine/core/row_of.h"
#include "sim/combat/combat_tables.h"

using W = WeaponWords;

static constexpr W WEAPONS[] = {
    {.id = "sling", .shape = W::STONE},
    {.id = "stone_shot", .shape = W::STONE, .machine = "catapult", .clods = 6},
    {.id = "catapult", .shape = W::STONE, .machine = "catapult"},
    {.id = "mangonel", .shape = W::STONE, .machine = "catapult"},
    {.id = "trebuchet", .shape = W::STONE, .machine = "trebuchet", .clods = 8},
    {.id = "javelin", .shape = W::JAVELIN},
    {.id = "ram", .machine = "ram"},

    {.id = "musket", .shape = W::BALL, .family = W::FIREARM, .flash = 1.15, .smoke = {2.2, 1.3, 0.8, 2, true}},
    {.id = "rifle", .shape = W::BALL, .family = W::FIREARM, .flash = 0.85, .smoke = {0.6, 0.4, 0.45, 1}},
    {.id = "mounted_rifle", .shape = W::BALL, .family = W::FIREARM, .smoke = {0.6, 0.4, 0.45, 1}},
    {.id = "machine_gun", .shape = W::BALL, .family = W::FIREARM, .flash = 0.8, .smoke = {0.7, 0.5, 0.4, 1}},

    {.id = "cannon", .shape = W::SHELL, .family = W::CANNON, .machine = "culverin", .flash = 1.3, .clods = 6,
        .smoke = {3.0, 2.4, 0.85, 3, true}},
    {.id = "bombard", .shape = W::SHELL, .family = W::CANNON, .machine = "bombard", .flash = 1.45, .clods = 7,
        .smoke = {3.2, 2.8, 0.85, 3, true}},
    {.id = "field_shell", .shape = W::SHELL, .family = W::CANNON, .machine = "field_gun", .blast_size = 1.6, .flash = 1.2,
        .smoke = {2.2, 1.8, 0.7, 2}},
    {.id = "howitzer", .shape = W::SHELL, .family = W::CANNON, .machine = "howitzer", .lift = 1.6, .blast_size = 2.2, .flash = 1.35,
        .smoke = {2.4, 2.0, 0.7, 2}},
    {.id = "tank_gun", .shape = W::SHELL, .lift = 0.06, .blast_size = 2.2, .smoke = {1.6, 1.7, 0.6, 2}},
    {.id = "heavy_tank_gun", .shape = W::SHELL, .lift = 0.06, .blast_size = 2.6, .flash = 1.3, .smoke = {1.8, 2.0, 0.6, 2}},
    {.id = "artillery", .shape = W::SHELL, .lift = 2.2, .blast_size = 3.2, .flash = 1.7, .smoke = {2.6, 2.6, 0.7, 3}},
    {.id = "naval_cannon", .shape = W::SHELL, .lift = 0.5, .flash = 1.0, .clods = 5, .guns = 4, .smoke = {3.2, 1.9, 0.85, 2, true}},
    {.id = "heavy_naval", .shape = W::SHELL, .lift = 0.5, .blast_size = 3.2, .flash = 1.5, .guns = 3, .smoke = {2.8, 2.2, 0.7, 2}},
    // What the match calls artillery and heavy naval guns, on the units that are named after it.
    {.id = "railgun", .shape = W::RAIL, .blast_size = 3.2},

    {.id = "autocannon", .shape = W::TRACER},
    {.id = "flak", .shape = W::TRACER, .blast_size = 1.7, .blast = W::FLAK},
    {.id = "air_cannon", .shape = W::TRACER, .flash = 0.8},

    {.id = "grenade", .shape = W::GRENADE, .blast_size = 1.3},
    {.id = "bomb", .shape = W::BOMB, .blast_size = 4.2},
    {.id = "torpedo", .shape = W::TORPEDO, .blast_size = 2.6, .blast = W::WATER},
    {.id = "boat_torpedo", .shape = W::TORPEDO, .blast_size = 2.6, .blast = W::WATER},
    {.id = "depth_charge", .shape = W::CHARGE, .blast_size = 2.6, .blast = W::WATER},
    {.id = "rocket", .shape = W::ROCKET, .blast_size = 2.0},
    {.id = "missile", .shape = W::ROCKET, .lift = 1.6, .blast_size = 3.0},

    {.id = "laser", .shape = W::BOLT, .blast_size = 0.7, .blast = W::ENERGY},
    {.id = "pulse", .shape = W::PULSE, .blast_size = 0.9, .blast = W::ENERGY},
    {.id = "plasma", .shape = W::PLASMA, .blast_size = 2.0},
};

const WeaponWords &WeaponWords::of(std::string_view weapon) {
    static constexpr WeaponWords UNKNOWN{};
    const WeaponWords *found = row_of(WEAPONS, weapon);
    return found ? *found : UNKNOWN;
}

bool WeaponWords::is_sim_flight(std::string_view weapon) {
    return contains(CombatTables::FLIGHT_WEAPONS, weapon);
}
