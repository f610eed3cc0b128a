#include "view/battle/weapon_words.h"
#include "view/units/unit_table.h"

#include <algorithm>
#include <tuple>

#include "engine/core/check.h"
#include "engine/core/contains.h"
#include "engine/core/row_of.h"
#include "view/units/unit_props.h"
#include "view/units/unit_standin.h"

namespace UnitTable {
namespace {
int32_t body_of(Roles bodies, std::string_view role) {
    const auto found = std::find(bodies.begin(), bodies.end(), role);
    return found == bodies.end() ? -1 : int32_t(found - bodies.begin());
}

// The first ages' people, who know what they hold. The fallback is for when only the first two bodies are there.
struct Early {
    std::string_view id, body;
    int32_t fallback;
    std::string_view prop;
};
constexpr Early EARLY[] = {
    {"forager", "citizen", 0, ""},       {"clubman", "clubman", 1, "club"},   {"spearman", "spearman", 1, "spear"},
    {"slinger", "slinger", 0, "sling"},  {"tracker", "tracker", 0, "knife"},  {"farmer", "farmer", 0, ""},
    {"axeman", "axeman", 1, "axe"},      {"hoplite", "hoplite", 1, "spear"},  {"archer", "archer", 0, "bow"},
    {"runner", "runner", 0, "knife"},    {"battering_ram", "battering_ram", 1, ""}};

constexpr std::string_view WHEELED[] = {"chariot", "trade_cart", "trade_truck"};

constexpr auto FOOT = DrawEntry::FOOT, MOUNTED = DrawEntry::MOUNTED, MACHINE = DrawEntry::MACHINE;
constexpr Roster ROSTER[] = {
    {"labourer", FOOT, "farmer"}, {"swordsman", FOOT, "axeman"}, {"phalangite", FOOT, "hoplite"}, {"composite_bowman", FOOT, "archer"},
    {"horse_scout", MOUNTED, "horse"}, {"horseman", MOUNTED, "horse"}, {"catapult", MACHINE, "siege_arm", "catapult"},
    {"siege_ram", MACHINE, "ram_beam", "ram"}, {"peasant", FOOT, "farmer"}, {"man_at_arms", FOOT, "axeman"},
    {"halberdier", FOOT, "hoplite"}, {"longbowman", FOOT, "archer"}, {"crossbowman", FOOT, "archer"}, {"hobelar", MOUNTED, "horse"},
    {"knight", MOUNTED, "horse"}, {"mangonel", MACHINE, "siege_arm", "mangonel"}, {"trebuchet", MACHINE, "ram_beam", "trebuchet"}};
constexpr Roster LATE_ROSTER[] = {
    {"mechanic", FOOT, "farmer"}, {"infantryman", FOOT, "archer"}, {"machine_gunner", FOOT, "machine_gunner"},
    {"bazooka_trooper", FOOT, "archer"}, {"technician", FOOT, "mechanic"}, {"laser_trooper", FOOT, "infantryman"},
    {"pulse_gunner", FOOT, "machine_gunner"}, {"plasma_trooper", FOOT, "bazooka_trooper"}, {"gatherer", FOOT, "citizen"},
    {"brute", FOOT, "clubman"}, {"rock_thrower", FOOT, "slinger"}, {"prehistoric_tracker", FOOT, "tracker"}, {"engineer", FOOT, "mechanic"},
    {"assault_rifleman", FOOT, "infantryman"}, {"squad_gunner", FOOT, "machine_gunner"}, {"missile_trooper", FOOT, "bazooka_trooper"}};
// Drawn only while their rows belong to the gunpowder or the industrial age.
constexpr Roster POWDER_ROSTER[] = {
    {"settler", FOOT, "farmer"}, {"rodelero", FOOT, "axeman"}, {"pikeman", FOOT, "hoplite"}, {"musketeer", FOOT, "archer"},
    {"grenadier", FOOT, "axeman"}, {"hussar", MOUNTED, ""}, {"cuirassier", MOUNTED, ""}, {"culverin", MACHINE, "cannon", "culverin"},
    {"bombard", MACHINE, "mortar", "bombard"}, {"worker", FOOT, "farmer"}, {"rifleman", FOOT, "archer"},
    {"machine_gun_crew", FOOT, "machine_gunner"}, {"uhlan", MOUNTED, ""}, {"dragoon", MOUNTED, ""},
    {"field_gun", MACHINE, "cannon", "field_gun"}, {"howitzer", MACHINE, "mortar", "howitzer"}};

struct AgeTint {
    std::string_view id;
    float code;
};
constexpr AgeTint AGE_CODE[] = {{"prehistoric", 0.05f}, {"stone", 0.05f},      {"bronze", 1.0f},   {"iron", 0.35f},   {"middle", 0.7f},
                                {"gunpowder", 0.88f},   {"industrial", 0.92f}, {"worldwar", 0.92f}, {"modern", 0.92f}, {"future", 1.0f}};
constexpr AgeTint LOOK_CODE[] = {{"iron", 0.35f}, {"imperial", 0.7f}, {"gunpowder", 0.88f}};

void read_row(const Content &content, DrawEntry &entry) {
    const Value &unit = content.units().row(entry.id);
    entry.tint_code = tint_code(content, unit["age"].text());
    entry.citizen = unit["role"].text() == "citizen";
}
}  // namespace

float tint_code(const Content &content, std::string_view age) {
    if (const AgeTint *found = row_of(AGE_CODE, age)) return found->code;
    const AgeTint *look = row_of(LOOK_CODE, content.ages().row(age)["building_look"].text());
    return look ? look->code : 1.0f;
}

DrawEntry early_entry(std::string_view id, Roles bodies) {
    DrawEntry entry;
    const Early *early = row_of(EARLY, id);
    if (!early) return entry;
    entry.id = id;
    entry.kind = FOOT;
    entry.citizen = id == "forager" || id == "farmer";
    entry.prop = early->prop;
    entry.body = body_of(bodies, early->body);
    if (entry.body < 0) entry.body = early->fallback;
    if (id == "battering_ram") {
        entry.kind = MACHINE;
        entry.machine_id = id;
        entry.silhouette = "ram_beam";
        entry.real = Standin::machine_body_available(id);
    }
    return entry;
}

DrawEntry wheeled_entry(std::string_view id) {
    DrawEntry entry;
    if (!contains(WHEELED, id) || !Standin::machine_body_available(id)) return entry;
    entry.id = entry.machine_id = id;
    entry.kind = MACHINE;
    entry.real = true;
    entry.body = 0;
    return entry;
}

std::span<const Roster> old_roster() { return ROSTER; }
std::span<const Roster> powder_roster() { return POWDER_ROSTER; }
const Roster *roster_row(std::string_view id) {
    const Roster *row = row_of(ROSTER, id);
    if (!row) row = row_of(LATE_ROSTER, id);
    return row ? row : row_of(POWDER_ROSTER, id);
}

std::string_view stand_in(std::string_view id) {
    const Roster *row = roster_row(id);
    return row && row->stand_in != id ? row->stand_in : "";
}

DrawEntry roster_entry(const Content &content, std::string_view id, Roles bodies) {
    DrawEntry entry;
    const int32_t index = content.units().index_of(id);
    const Roster *row = roster_row(id);
    if (index < 0 || !row) return entry;
    const std::string &age = content.units().text(index, "age");
    if (row_of(POWDER_ROSTER, id) && age != "gunpowder" && age != "industrial") return entry;
    entry.id = id;
    entry.kind = row->kind;
    if (row->kind == MACHINE) {
        entry.silhouette = row->stand_in;
        entry.machine_id = row->machine;
        entry.real = Standin::machine_body_available(row->machine);
    } else if (row->kind == MOUNTED) {
        entry.real = true;
    } else if (entry.body = body_of(bodies, id); entry.body < 0) {
        entry.body = body_of(bodies, row->stand_in);
        if (entry.body < 0) entry.body = std::max(0, body_of(bodies, "citizen"));
        if (const Early *early = row_of(EARLY, row->stand_in)) entry.prop = early->prop;
    }
    read_row(content, entry);
    if (const std::vector<PropEntry> &own = Props::entries_for(entry.id); row->kind == FOOT && !own.empty() && own.front().present)
        entry.prop = own.front().kind;
    return entry;
}

std::string sea_hull_for(const Content &content, std::string_view id) {
    const Hulls::Item *own = Hulls::item(id);
    if (own && own->rig_kind == Hulls::SHIP) return std::string(id);
    const Value &unit = content.units().row(id);
    if (unit["rig_kind"].text() != "ship") return "";
    const std::string &role = unit["role"].text();
    if (role == "fishing_boat") return "motor_trawler";
    if (role == "transport") return "landing_craft";
    if (role == "warship")
        for (const char *hull : {"submarine", "destroyer", "battleship"})
            for (const Value &word : unit["roles"].list())
                if (word.text() == hull) return hull;
    return "";
}

static DrawEntry hull_entry(const Content &content, std::string_view id, const std::string &hull, Hulls::Lift lift) {
    DrawEntry entry;
    if (content.units().index_of(id) < 0 || hull.empty()) return entry;
    entry.id = id;
    entry.kind = DrawEntry::HULL;
    entry.hull = hull;
    entry.lift = lift;
    entry.broadside = lift == Hulls::ON_WATER && WeaponWords::of(content.units().row(id)["weapon"].text()).guns > 1;
    read_row(content, entry);
    return entry;
}

DrawEntry sea_entry(const Content &content, std::string_view id) {
    if (content.units().row(id)["rig_kind"].text() != "ship") return {};
    return hull_entry(content, id, sea_hull_for(content, id), Hulls::ON_WATER);
}

DrawEntry rigid_entry(const Content &content, std::string_view id) {
    const Value &unit = content.units().row(id);
    const std::string &rig = unit["rig_kind"].text(), &age = unit["age"].text();
    if ((rig != "vehicle" && rig != "plane") || (age != "worldwar" && age != "modern" && age != "future") || !Hulls::has_art(id)) return {};
    return hull_entry(content, id, std::string(id), rig == "plane" ? Hulls::IN_AIR : Hulls::ON_GROUND);
}

static bool has_own_art(const Content &content, std::string_view id) {
    return early_entry(id, {}).kind || wheeled_entry(id).kind || roster_entry(content, id, {}).kind || sea_entry(content, id).kind ||
           rigid_entry(content, id).kind;
}

std::string_view art_of(const Content &content, std::string_view id) {
    const Value &unit = content.units().row(id);
    if (const std::string &other = unit["looks_like"].text(); !other.empty()) return other;
    if (unit.is_null() || unit["role"].text() == "wild" || has_own_art(content, id)) return id;
    // The same task counts most, then the same weapon, then the age.
    const auto distance = [&](const Value &other) {
        const int32_t ages = content.ages().index_of(other["age"].text()) - content.ages().index_of(unit["age"].text());
        return std::tuple(other["role"] != unit["role"], other["weapon"] != unit["weapon"], std::abs(ages));
    };
    const Value *nearest = nullptr;
    for (const Value &other : content.units().rows)
        if (other["rig_kind"] == unit["rig_kind"] && has_own_art(content, other["id"].text()) && (!nearest || distance(other) < distance(*nearest)))
            nearest = &other;
    return nearest ? (*nearest)["id"].text() : id;
}

std::vector<DrawEntry> early_entries(const Content &content, Roles bodies) {
    std::vector<DrawEntry> table;
    for (const std::string &unit : content.units().ids) {
        const std::string_view id = art_of(content, unit);
        table.push_back(early_entry(id, bodies));
        if (!table.back().kind) table.back() = wheeled_entry(id);
    }
    return table;
}

void add_land_roster(std::vector<DrawEntry> &table, const Content &content, Roles bodies, std::span<const DrawEntry> beasts) {
    for (size_t row = 0; row < table.size(); ++row) {
        const std::string_view id = art_of(content, content.units().ids[row]);
        if (const DrawEntry *beast = row_of(beasts, id)) table[row] = *beast;
        else if (!table[row].kind) table[row] = roster_entry(content, id, bodies);
    }
}

void add_sea_roster(std::vector<DrawEntry> &table, const Content &content) {
    for (size_t row = 0; row < table.size(); ++row) {
        const std::string_view id = art_of(content, content.units().ids[row]);
        if (!table[row].kind) table[row] = sea_entry(content, id);
        if (!table[row].kind) table[row] = rigid_entry(content, id);
    }
}

std::vector<DrawEntry> entries(const Content &content, Roles bodies, std::span<const DrawEntry> beasts) {
    std::vector<DrawEntry> table = early_entries(content, bodies);
    add_land_roster(table, content, bodies, beasts);
    add_sea_roster(table, content);
    for (size_t row = 0; row < table.size(); ++row) {
        const std::string &id = content.units().ids[row];
        accepted_asset(id, table[row].kind);
        if (table[row].kind && table[row].id != id && content.units().text(int32_t(row), "looks_like").empty())
            warn("data/source/units.json: " + id + ": doesn't say whom it \"looks_like\": drawn as " + table[row].id);
    }
    return table;
}
}  // namespace UnitTable
