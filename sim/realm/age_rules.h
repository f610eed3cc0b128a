#pragma once
#include <cstdint>
#include <string_view>

#include "engine/core/value.h"
#include "sim/orders/command.h"
#include "sim/types.h"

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

// Row i of the ladder tells what it takes to reach age i. At the last age, the next row is that one itself.
const Value::List &ladder(const World &w);
const Value &advance_row_for(const World &w, int32_t player);
int32_t end_age(const World &w, int32_t player);
std::string_view can_advance(const World &w, int32_t player);
// Buildings that count towards the next age: never the side's first town centre. Stops counting at `limit`.
int32_t counted_buildings(const World &w, int32_t player, int32_t limit);
int32_t needed_buildings(const World &w, int32_t player);

bool offered(const World &w, int32_t player, int32_t technology);
// Of the orders "research" and "advance".
std::string_view reason(const World &w, int32_t player, const Command &command);
}
