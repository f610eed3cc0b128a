#include <algorithm>

#include "view/runtime_asset_errors.h"
#include "view/units/hint_models.h"
#include "view/units/mounted_art.h"
#include "view/units/unit_props.h"
#include "view/units/unit_table.h"

namespace UnitTable {
namespace {
std::string joined(const std::vector<std::string> &texts) {
    std::string all;
    for (const std::string &text : texts) all += (all.empty() ? "" : ", ") + text;
    return all;
}
std::string or_none(const std::string &kind) { return kind.empty() ? "none" : kind; }

void add_row(const Content &content, const DrawEntry &entry, Value::Dict &all) {
    const int32_t index = content.units().index_of(entry.id);
    const Value &unit = content.units().row(index);
    for (const char *key : {"age", "role", "rig_kind"}) all[key] = unit[key];
    all["index"] = index;
    all["look"] = content.ages().row(unit["age"].text())["building_look"].text();
    all["population"] = unit["population"].number(1.0);
}

void add_stand_in(Value::Dict &all, std::string_view drawn, std::string_view stand_in, bool is_own, std::string_view reason = "") {
    all["real_model"] = drawn;
    all["stand_in"] = stand_in;
    all["stand_in_declared"] = !is_own;
    all["model_state"] = is_own ? "real" : "stand-in";
    all["stand_in_reason"] = reason;
}

// What it holds, and whose that is. `plain`: what it would hold without props of its own.
void add_props(const DrawEntry &entry, const std::string &plain, Value::Dict &all) {
    const std::vector<PropEntry> &props = Props::entries_for(entry.id);
    std::vector<std::string> assets, extras;
    for (const PropEntry &prop : props) {
        assets.push_back(prop.asset);
        if (prop.stem != props.front().stem) extras.push_back(prop.stem + "@" + prop.bone);
    }
    const Props::Binding binding = entry.is_foot() && !props.empty() ? Props::binding(entry.id) : Props::Binding();
    const std::string anchor = entry.kind == DrawEntry::MOUNTED ? Mounted::mounted_prop_anchor_source(entry.id) : "";
    std::string state = entry.prop.empty() ? "none" : "stand_in", note;
    if (binding.real) {
        state = "real";
        note = "role-owned delivered prop bound on bone " + binding.bone + " (anchored to this role's own landmark); the roster kind '" +
               or_none(plain) + "' remains only the procedural fallback for tasks and carried resources";
    } else if (!props.empty() && (anchor.starts_with("accepted family template") || anchor.starts_with("rider's own"))) {
        state = "real_mounted";
        note = "drawn on the mounted mesh on bone HandR; anchor: " + anchor;
    } else if (!props.empty()) {
        note = "delivered " + joined(assets) + " is declared but its asset does not load (" + binding.reason + "); labelled stand-in prop='" +
               or_none(entry.prop) + "'";
    } else if (!entry.prop.empty()) note = "no role-owned delivery; procedural kind stand-in prop='" + entry.prop + "'";
    all["prop_state"] = state;
    all["prop_note"] = note;
    all["prop_real"] = joined(assets);
    all["prop_extra"] = joined(extras);
    all["prop_bone"] = binding.bone;
    all["prop_bound_kind"] = binding.kind;
}

void add_roster(const Roster &row, const DrawEntry &entry, Value::Dict &all) {
    const std::string_view body = entry.is_foot() ? Hints::ROLES[entry.body] : "";
    const bool is_own = entry.is_foot() ? body == entry.id : entry.real;
    const std::string_view stand_in = entry.kind == DrawEntry::MOUNTED ? entry.id : is_own ? "" : row.stand_in;
    add_stand_in(all, entry.id, stand_in, is_own);
    all["stand_in_of"] = stand_in;
    all["stand_in_role"] = entry.is_foot() ? row.stand_in : "";
    const std::string substitute(row.stand_in);
    all["binding_note"] = entry.is_foot() && !is_own ? "bundle does not carry " + entry.id + "; declared stand-in " + substitute : "";
    add_props(entry, is_own ? "" : early_entry(row.stand_in, Hints::ROLES).prop, all);
}

constexpr const char *NEAREST_HULL = "no step-3 hull delivery; the nearest delivered hull of the row's own class is drawn";

void add_hull(const Content &content, const DrawEntry &entry, Value::Dict &all) {
    static constexpr const char *LIFTS[] = {"water", "air", "ground"};
    const bool is_own = entry.hull == entry.id;
    add_stand_in(all, entry.hull, is_own ? "" : entry.hull, is_own, is_own ? "" : NEAREST_HULL);
    std::vector<std::string> roles;
    for (const Value &role : content.units().row(entry.id)["roles"].list()) roles.push_back(role.text());
    all["stand_in_role"] = joined(roles);
    all["hull"] = entry.hull;
    all["art"] = Hulls::resolution(entry.hull);
    all["lift"] = LIFTS[entry.lift];
}

// The first ages' people and what rolls on wheels stand in no roster, and are told of by other keys.
void add_accepted(const DrawEntry &entry, Value::Dict &all) {
    const std::string drawn(entry.is_foot() ? Hints::ROLES[entry.body] : entry.id);
    all["accepted_body"] = drawn;
    all["model_fallback"] = entry.is_foot() && entry.body != early_entry(entry.id, Hints::ROLES).body;
    all["ram_status"] = entry.id == "battering_ram" ? "bound_source" : "";
    all["requested_source_id"] = entry.id;
    all["source"] = entry.is_foot() ? "the baked body of " + drawn : "the model of " + drawn;
}
}  // namespace

Value::Dict described(const Content &content, const DrawEntry &entry) {
    static constexpr const char *KINDS[] = {"", "foot", "mounted", "machine", "ship"};
    Value::Dict all{{"id", entry.id}, {"kind", KINDS[entry.kind]}, {"machine", entry.kind == DrawEntry::MACHINE}, {"body", entry.body},
                    {"prop", entry.prop}, {"tint_code", double(entry.tint_code)}};
    if (entry.kind == DrawEntry::MACHINE)
        all["machine_real"] = entry.real, all["machine_real_id"] = entry.machine_id, all["silhouette"] = entry.silhouette;
    if (entry.kind == DrawEntry::MOUNTED) all["mounted_real"] = entry.real, all["mounted_stand_in_of"] = "", all["beast"] = entry.beast;
    if (entry.beast) return all;
    const Roster *row = roster_row(entry.id);
    if (!row && entry.kind != DrawEntry::HULL) return add_accepted(entry, all), all;
    add_row(content, entry, all);
    if (row) add_roster(*row, entry, all);
    else add_hull(content, entry, all);
    if (entry.kind == DrawEntry::MOUNTED) all["art"] = Mounted::binding(entry.id);
    return all;
}

Value::List sea_manifest(const Content &content) {
    Value::List ships;
    for (const std::string &id : content.units().ids) {
        const DrawEntry entry = sea_entry(content, id);
        if (!entry.kind) continue;
        const Value::Dict all = described(content, entry);
        Value::Dict ship{{"id", id}, {"age", *all.find("age")}, {"kind", "ship"}, {"real", entry.hull}, {"declared", true}};
        for (const char *key : {"stand_in", "model_state"}) ship[key] = *all.find(key);
        ship["reason"] = *all.find("stand_in_reason");
        ships.push_back(std::move(ship));
    }
    return ships;
}

Value::List stand_in_manifest(const Content &content, bool include_powder) {
    Value::List units;
    const auto add = [&](const Roster &row) {
        const std::string &age = content.units().row(row.id)["age"].text();
        const bool rides = row.kind == DrawEntry::MOUNTED;
        units.push_back(Value::Dict{{"id", row.id}, {"age", age}, {"look", content.ages().row(age)["building_look"].text()},
                                    {"real", row.id}, {"stand_in", rides ? row.id : row.stand_in},
                                    {"kind", rides ? "mounted" : row.kind == DrawEntry::FOOT ? "foot" : "machine"}, {"declared", true},
                                    {"model_state", rides ? "real" : "stand-in"}});
    };
    for (const Roster &row : old_roster()) add(row);
    if (include_powder)
        for (const Roster &row : powder_roster()) add(row);
    return units;
}

bool accepted_asset(std::string_view id, bool present) {
    if (present || roster_row(id)) return false;
    RuntimeAssetErrors::report("roster://accepted/" + std::string(id), "accepted asset missing and not a declared stand-in");
    return true;
}
}  // namespace UnitTable
