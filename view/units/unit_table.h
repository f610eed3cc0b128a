#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "view/units/mechanical_table.h"

// How one row of the units table is drawn.
struct DrawEntry {
    enum Kind : uint8_t { NOTHING, FOOT, MOUNTED, MACHINE, HULL };
    Kind kind = NOTHING;
    bool real = false;              // machines: the model that was made for it, not a makeshift
    bool beast = false;
    bool citizen = false;           // works, so what it holds depends on its task
    bool broadside = false;         // a ship whose guns stand along its sides
    Hulls::Lift lift = Hulls::ON_WATER;
    int32_t body = -1;              // people: place in the list of roles
    float tint_code = 1.0f;         // tells the shaders the age
    std::string id, prop, machine_id, silhouette, hull;

    bool is_foot() const { return kind == FOOT; }
    bool walks() const { return kind != HULL || lift == Hulls::ON_GROUND; }  // or rolls
    bool aims_whole() const { return kind == MACHINE || (kind == HULL && Hulls::aims_whole(lift, hull)); }
};

// Decides for every kind of unit how it is drawn.
namespace UnitTable {
inline constexpr double FLIGHT_M = 9.0;  // how high planes fly

using Roles = std::span<const std::string_view>;  // the bodies that there are, in their order

// Whose art a kind of unit shows: that of the unit which its row names under "looks_like", else its own, else that of the
// nearest of its kind. Who draws, pictures or sounds a unit by its id asks here first.
std::string_view art_of(const Content &content, std::string_view id);

// One entry a row of the content: the first ages' people and what rolls on wheels. Then, for rows that have none yet, all
// other land units, and ships, vehicles and planes. `beasts` are the wild animals' own, which always win.
std::vector<DrawEntry> early_entries(const Content &content, Roles bodies);
void add_land_roster(std::vector<DrawEntry> &table, const Content &content, Roles bodies, std::span<const DrawEntry> beasts);
void add_sea_roster(std::vector<DrawEntry> &table, const Content &content);
std::vector<DrawEntry> entries(const Content &content, Roles bodies, std::span<const DrawEntry> beasts = {});  // all at once

DrawEntry early_entry(std::string_view id, Roles bodies);
DrawEntry wheeled_entry(std::string_view id);
DrawEntry roster_entry(const Content &content, std::string_view id, Roles bodies);
DrawEntry sea_entry(const Content &content, std::string_view id);
DrawEntry rigid_entry(const Content &content, std::string_view id);
// A later land unit, and what is drawn of it until its own art is there: another body, or the outline of a machine.
struct Roster {
    std::string_view id;
    DrawEntry::Kind kind;
    std::string_view stand_in;
    std::string_view machine = "";
};
const Roster *roster_row(std::string_view id);  // null for other units
std::span<const Roster> old_roster(), powder_roster();
std::string_view stand_in(std::string_view id);  // of that row, "" when there is none
std::string sea_hull_for(const Content &content, std::string_view id);
float tint_code(const Content &content, std::string_view age);

// For those who watch the game from outside and those who make its art.
Value::Dict described(const Content &content, const DrawEntry &entry);  // how it is drawn, and in whose art
Value::List sea_manifest(const Content &content);                       // the hull of each ship
Value::List stand_in_manifest(const Content &content, bool include_powder = false);  // what is drawn until a unit's own art is there
// Tells of a unit that nobody would see. True when it is one.
bool accepted_asset(std::string_view id, bool present);
}  // namespace UnitTable
