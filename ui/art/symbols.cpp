#include "ui/art/symbols.h"

#include <algorithm>
#include <iterator>

#include "engine/core/contains.h"

static constexpr const char *ALL[] = {
    // Resources and what units are for
    "food", "wood", "stone", "gold", "iron", "citizen", "melee", "spear", "ranged", "mounted",
    // Units
    "unit_forager", "unit_farmer", "unit_labour", "unit_club", "unit_axe", "unit_sword", "unit_spear", "unit_hoplite",
    "unit_sling", "unit_bow", "unit_track", "unit_runner", "unit_mounted", "unit_ram", "unit_catapult", "unit_fishboat",
    "unit_transport", "unit_warship", "unit_generic",
    // Buildings
    "town_centre", "settlement", "house", "granary", "farm_plot", "barracks", "archery_range", "stable", "siege_workshop",
    "dock", "tower", "wall", "gate", "fortress", "tank_factory", "airfield", "naval_yard", "anti_air_gun", "market", "range",
    "siege", "farm",
    // Technologies
    "tech_leaf", "tech_log", "tech_rock", "tech_coin", "tech_iron", "tech_pack", "tech_pack2", "tech_sprout", "tech_sprout2",
    "tech_sprout3", "tech_brick", "tech_brick2", "tech_brick3", "tech_brick4", "tech_brick5", "tech_brick6", "tech_tower",
    "tech_tower2", "tech_tower3", "tech_rearm", "tech_generic",
    // Orders and the interface
    "move", "attack", "aggressive", "rearm", "repair", "advance", "gather", "help", "move_in", "move_out", "patrol", "explore",
    "delete", "cancel", "bell", "bell_clear", "stop", "flag", "hold", "defensive", "resign", "formation", "heal", "unknown",
    "guard", "no_attack", "form_free", "form_column", "tribute", "menu", "techtree"};
static constexpr size_t FIRST_BUILDING = 29, BUILDINGS = 22;
static_assert(std::size(ALL) == 103);

struct Meaning {
    const char *symbol;
    std::initializer_list<std::string_view> ids;
};

static const Meaning TECHNOLOGIES[] = {
    {"tech_leaf", {"foraging"}},
    {"tech_log", {"woodcutting", "power_tools"}},
    {"tech_rock", {"stonecutting"}},
    {"tech_coin", {"gold_mining"}},
    {"tech_iron", {"iron_mining", "automated_mining"}},
    {"tech_pack", {"logistics"}},
    {"tech_pack2", {"pack_frames"}},
    {"tech_sprout", {"agriculture"}},
    {"tech_sprout2", {"crop_rotation"}},
    {"tech_sprout3", {"fertiliser", "irrigation", "hydroponics"}},
    {"tech_brick", {"masonry"}},
    {"tech_brick2", {"architecture"}},
    {"tech_brick3", {"concrete", "steel_frames", "nanomaterials"}},
    {"tech_brick4", {"stone_walls"}},
    {"tech_brick5", {"fortified_walls"}},
    {"tech_brick6", {"reinforced_walls", "blast_walls", "energy_walls"}},
    {"tech_tower", {"watchtowers"}},
    {"tech_tower2", {"fortified_towers"}},
    {"tech_tower3", {"gun_towers", "guided_defences", "laser_turrets"}},
};

// Orders that are no symbols themselves.
static const Meaning ORDERS[] = {
    {"attack", {"attack_move"}},       {"hold", {"stance"}},          {"unit_transport", {"load"}}, {"move_out", {"unload"}},
    {"unit_generic", {"train"}},       {"tech_generic", {"research"}}, {"flag", {"rally"}},          {"advance", {"upgrade"}},
    {"formation", {"form_line"}},
};

static const Meaning UNITS[] = {
    {"unit_forager", {"forager"}},
    {"unit_farmer", {"farmer"}},
    {"unit_labour", {"labourer", "citizen"}},
    {"unit_club", {"clubman", "melee"}},
    {"unit_axe", {"axeman"}},
    {"unit_sword", {"swordsman"}},
    {"unit_spear", {"spearman", "spear"}},
    {"unit_hoplite", {"hoplite"}},
    {"unit_sling", {"slinger"}},
    {"unit_bow", {"archer", "ranged"}},
    {"unit_track", {"tracker"}},
    {"unit_runner", {"runner"}},
    {"unit_mounted", {"chariot", "horseman", "mounted"}},
    {"unit_ram", {"battering_ram"}},
    {"unit_catapult", {"catapult"}},
    {"unit_fishboat", {"reed_boat", "fishing_canoe"}},
    {"unit_transport", {"transport_raft"}},
    {"unit_warship", {"war_galley"}},
    {"unit_generic", {"train"}},
};

// Units that have no symbol of their own, when they are trained. By itself such an id is unknown.
static const Meaning FAMILIES[] = {
    {"unit_labour", {"gatherer", "peasant", "settler", "worker", "mechanic", "engineer", "technician"}},
    {"unit_club", {"brute", "man_at_arms", "rodelero"}},
    {"unit_spear", {"phalangite", "halberdier", "pikeman"}},
    {"unit_bow",
     {"rock_thrower", "composite_bowman", "longbowman", "crossbowman", "musketeer", "rifleman", "infantryman",
      "assault_rifleman", "laser_trooper"}},
    {"unit_runner",
     {"prehistoric_tracker", "horse_scout", "hobelar", "hussar", "uhlan", "armoured_car", "recon_vehicle", "hover_scout"}},
    {"unit_mounted", {"knight", "cuirassier", "dragoon", "medium_tank", "main_battle_tank", "hover_tank"}},
    {"unit_ram",
     {"siege_ram", "trebuchet", "bombard", "howitzer", "heavy_artillery", "missile_launcher", "railgun_artillery",
      "trade_cart", "trade_truck"}},
    {"unit_fishboat",
     {"fishing_boat", "fishing_cog", "fishing_caravel", "steam_trawler", "motor_trawler", "factory_trawler", "harvester"}},
    {"unit_transport",
     {"transport_galley", "transport_cog", "transport_carrack", "steam_transport", "landing_craft", "landing_ship",
      "hover_transport"}},
    {"unit_warship", {"trireme", "war_cog", "galleon", "ironclad", "battleship", "missile_cruiser", "railgun_battleship"}},
    {"unit_catapult", {"mangonel", "culverin", "field_gun"}},
};

std::span<const char *const> Symbols::all() { return ALL; }
std::span<const char *const> Symbols::buildings() { return all().subspan(FIRST_BUILDING, BUILDINGS); }

static std::string_view meant(std::span<const Meaning> table, std::string_view id) {
    for (const Meaning &row : table)
        if (contains(row.ids, id)) return row.symbol;
    return "";
}

static std::string_view one_of(std::span<const char *const> symbols, std::string_view id) {
    for (const char *symbol : symbols)
        if (id == symbol) return symbol;
    return "";
}

std::string_view Symbols::of(std::string_view id) {
    if (id.empty()) return "";
    const auto first = [](std::initializer_list<std::string_view> found) {
        return *std::find_if(found.begin(), found.end(), [](std::string_view symbol) { return !symbol.empty(); });
    };
    if (id.starts_with("train_")) return first({meant(UNITS, id.substr(6)), meant(FAMILIES, id.substr(6)), "unit_generic"});
    if (id.starts_with("research_"))
        return first({meant(TECHNOLOGIES, id.substr(9)), id.substr(9, 9) == "rearming_" ? "tech_rearm" : "", "tech_generic"});
    // No symbol is an id of technologies or of orders: so they may be asked for at once, roles ahead of the units.
    return first({one_of(ALL, id), meant(TECHNOLOGIES, id), meant(ORDERS, id), meant(UNITS, id), "unknown"});
}
