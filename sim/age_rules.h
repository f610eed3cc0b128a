#pragma once
#include <string_view>

// What a side may research, and when it may go on to the next age.
namespace AgeRules {
// Research menus and the effects of technologies follow this order: of two effects on one number, a multiplication after
// an addition scales what was added.
inline constexpr std::string_view IDS[] = {
    "foraging",     "woodcutting",  "stonecutting",     "gold_mining",      "logistics",       "agriculture",
    "masonry",      "watchtowers",  "stone_walls",      "iron_mining",      "pack_frames",     "crop_rotation",
    "fertiliser",   "architecture", "concrete",         "fortified_towers", "gun_towers",      "fortified_walls",
    "reinforced_walls", "irrigation", "steel_frames",   "blast_walls",      "guided_defences", "power_tools",
    "hydroponics",  "nanomaterials", "energy_walls",    "laser_turrets",    "automated_mining",
};
}
