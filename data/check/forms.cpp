/*
 * Checks each source document against a drawn form: which keys may and must stand there, and what
 * kind of value stands under each. check_forms builds one FormCheck, whose constructor does all
 * the work. It parses FORMS, then collects into known the words and ids that a value may name, and
 * only then walks the documents of DOCUMENT_PATHS beside their forms. The walk is recursive: check
 * picks check_kind, check_list or check_dict by the type of the form, and these call check again
 * for what they hold. Faults go out through the refuse callback and the walk goes on, so one run
 * can report many.
 */
#include "data/check/rules.h"

#include <cmath>
#include <functional>
#include <map>
#include <set>

#include "engine/core/check.h"
#include "engine/core/json.h"

namespace {

// Each document's form, drawn like the document itself. In place of a value stands its kind: one of those in KINDS
// below, a known id ("unit", "age"), the words that may stand there ("melee|missile"), or a form shared by several
// ("@level"). A key with a question mark may be absent; a key in angle brackets stands for any key of that kind. A list
// of one form has any length, a longer one just these items.
constexpr const char *FORMS = R"({
"ages": [{"id": "words", "name": "words", "building_look": "words"}],
"units": [{
    "id": "words", "name": "words", "description": "words", "special?": "text", "availability?": {"enabled": "truth"},
    "age": "age", "line": "line", "upgrades_to?": "unit", "line_lasts?": "truth",
    "role": "role", "roles": ["rank"], "building": "building", "looks_like?": "unit",
    "rig_kind": "human|mounted|vehicle|plane|ship|beast", "armour_class": "class", "armour_kind?": "heavy",
    "hit_points": "above 0", "height?": "at least 0", "sight": "above 0", "speed": "above 0",
    "armour": "at least 0", "armour_melee?": "at least 0", "armour_missile?": "at least 0",
    "weapon?": "weapon", "attack_type?": "weapon", "attack": "at least 0", "armour_piercing?": "share",
    "targets?": ["class"], "range": "at least 0", "minimum_range?": "at least 0", "cooldown": "above 0",
    "splash_radius?": "at least 0",
    "train_time": "above 0", "population": "count", "cost": "price",
    "transport_capacity?": "count", "gather_rate?": "above 0", "fuel_seconds?": "above 0", "refuel_seconds?": "above 0"
}],
"buildings": [{
    "id": "words", "name": "words", "description": "words", "age": "age", "until_age?": "age",
    "cells": ["count", "count"], "direct_build?": "truth", "placement?": "shore",
    "hit_points": "above 0", "armour?": "at least 0", "armour_melee?": "at least 0", "armour_missile?": "at least 0",
    "armour_class": "building|wall", "height?": "at least 0", "sight": "above 0",
    "build_time": "above 0", "cost": "price", "population?": "count", "trains?": ["unit"], "dropoff?": ["resource"],
    "promotion?": {"citizens": "count", "time": "above 0", "to": "building"}, "max_plots?": "count",
    "bell_radius?": "above 0", "shelter_capacity?": "count", "muzzle_height?": "at least 0",
    "attack?": {
        "attack": "above 0", "range": "above 0", "cooldown?": "above 0", "attack_type": "weapon",
        "armour_piercing?": "share", "targets?": ["class"], "citizens_per_shot?": "count", "shots_per_sheltered?": "count",
        "by_age?": {"<age>": [{"attack_type": "weapon", "attack": "above 0", "armour_piercing?": "share"}]}
    }
}],
"technologies": [{
    "id": "words", "name": "words", "description": "words", "age": "age", "building": "building",
    "requires": ["technology"], "cost": "price", "time": "above 0",
    "effects": [{"target": "words", "attribute": "words", "operation": "multiply|add", "value": "above 0"}]
}],
"counters": {
    "blow_class": {"<words>": "melee|missile"},
    "multipliers": {"<weapon>": {"<class>": "at least 0"}},
    "target_line_overrides": {"<weapon>": {"<line>": "at least 0"}},
    "target_unit_overrides": {"<weapon>": {"<unit>": "at least 0"}},
    "wall_damage_factors": {"<weapon>": "above 0"},
    "attack_timing": {
        "wind_up_seconds": {"<family>": "at least 0"}, "family": {"<weapon>": "family"},
        "unit_damage_scale": "above 0", "landing_tolerance_m": "at least 0"
    },
    "blow_weight": {
        "lead": "share", "hit_slack_m": "at least 0", "gun_miss_moving": "share", "splash_full_share": "share",
        "splash_edge": "share", "charge_run_m": "at least 0", "charge_bonus": "at least 0", "knock_seconds": "at least 0",
        "charge_weapons": {"<weapon>": "bonus|knock"}, "braced_weapons": ["weapon"]
    },
    "cost_weights": {"<resource>": "above 0"},
    "required_counters": [{"winner": "rank", "loser": "rank"}]
},
"economy": {
    "resources": ["resource"], "pace": {"movement": "above 0", "soldier_train_time": "above 0"},
    "match_population_limit": "count", "starting_population_capacity": "count", "starting_building": "building",
    "starting_resources": "price", "starting_units": {"<unit>": "count"}, "starting_explored_radius": "above 0",
    "forest_cell_wood": "above 0", "mine_amount": "above 0", "carry_capacity": "above 0",
    "retarget_radius": "above 0", "shore_fishing_reach": "above 0",
    "food_sources": {"forage": "above 0", "hunt": "above 0", "fish": "above 0", "wheat": "above 0"},
    "gather_rates": {"wood": "above 0", "stone": "above 0", "gold": "above 0", "iron": "above 0"},
    "site_capacity": {
        "forage": "count", "hunt": "count", "fish": "count", "stone": "count", "gold": "count", "iron": "count",
        "forest_cell": "count", "wheat": "count"
    },
    "populating": {
        "settlement": "count", "town_centre": "count", "granary": "count", "granary_bonus": "at least 0",
        "mine_bonus_reach": "above 0", "mine_bonus": [["count", "above 0"]], "capitol_citizens": "count"
    },
    "balance_curve": {"base_age_index": "whole", "hp_attack_steps": ["above 0"]},
    "age_up": [{
        "age": "age", "cost": "price", "time": "at least 0", "requires_current_age_buildings": "whole",
        "required_building_ids": ["building"]
    }],
    "tribute_fee": "share",
    "market": {
        "lot": "above 0", "start": "above 0", "step": "above 0", "minimum": "above 0", "maximum": "above 0",
        "fee": "share", "drift_per_minute": "at least 0", "building": "building"
    },
    "trade": {"role": "role", "gold_per_m2": "above 0", "cap_m": "above 0", "minimum_m": "above 0"}
},
"upgrades": {
    "lines": [{"id": "words", "units": ["unit"], "retirement?": "words"}],
    "rearming": [{
        "id": "words", "line": "line", "from": "unit", "to": "unit", "age": "age", "building": "building",
        "preserve_health_fraction": "truth", "cost?": "price", "time?": "above 0"
    }],
    "rearm_policy": {"cost_multiplier_by_age": {"<age>": "above 0"}, "time_by_age": {"<age>": "above 0"}},
    "improvements": {
        "enabled": "truth", "attributes": ["attribute"], "max_points_per_unit_type": "count", "point_costs": ["price"],
        "effects_per_point": {"<attribute>": {"operation": "base_fraction_add|add", "value": "above 0"}},
        "scope": "unit_type", "building": "producer", "allocation": {}
    }
},
"wildlife": {
    "units": [{
        "id": "words", "name": "words", "description?": "words", "role": "wild", "roles": ["rank"], "line": "words",
        "age": "age", "rig_kind": "beast", "armour_class": "class", "building": "text", "hit_points": "above 0",
        "attack": "above 0", "attack_type": "weapon", "weapon": "weapon", "armour": "at least 0", "range": "above 0",
        "cooldown": "above 0", "speed": "above 0", "sight": "above 0", "train_time": "above 0", "population": "whole",
        "cost": "price"
    }],
    "dens": {
        "pack": "count", "town_distance_m": ["above 0"],
        "neutral_by_size": {"256": "whole", "384": "whole", "512": "whole", "640": "whole", "768": "whole"},
        "edge_m": "at least 0", "other_town_min_m": "at least 0", "den_gap_m": "at least 0",
        "site_clear_m": "at least 0", "crossing_clear_m": "at least 0"
    }
},
"bodies": {
    "default_radius_m": "above 0", "soft_margin_m": "at least 0", "march": {"radius_m": "above 0", "ahead_pace": "share"},
    "contact_families": ["family"], "radius_by_class": {"<class>": "above 0"}, "radius_by_unit": {"<unit>": "above 0"},
    "long": {
        "share_by_class": {"<class>": {"side": "above 0", "half": "at least 0"}},
        "metres_by_unit": {"<unit>": {"side": "above 0", "half": "at least 0"}}
    }
},
"motion": {
    "default_class": "motion",
    "classes": {"<words>": {
        "start_s": "above 0", "stop_s": "above 0", "turn_deg_s": "above 0", "stop_turn_deg": "above 0", "turn_keep": "share"
    }},
    "class_by_armour": {"<class>": "motion"}, "class_by_unit": {"<unit>": "motion"}
},
"terrain_rules": {
    "missile_range_from_height": {"per_metre": "at least 0", "cap_metres": "at least 0"},
    "sight_from_height": {"per_metre": "at least 0", "cap_metres": "at least 0", "datum_metres": "at least 0"}
},
"levels": {"easy": "@level", "standard": "@level", "hard": "@level"},
"plans": {
    "age_order": ["age"], "level_order": ["easy|standard|hard"], "levels": {"easy": {}, "standard": {}, "hard": {}},
    "ages": {"<age>": "@plan"}
},
"personalities": {"order": ["words"], "<personality>": {
    "level_scale?": {"<level key>": "above 0"}, "level_add?": {"<level key>": "number"}, "level_set?": {"<level key>": "any"},
    "age_scale?": {"<plan key>": "above 0"}, "age_build_first?": ["building"]
}},
"openings": {
    "groups": {"<words>": ["map"]},
    "openings": {"<group>": {"<opener>": {"<start age>": {"<age>": "part of @plan"}}}}
},

"@level": {
    "decision_seconds": "seconds above 0", "scout_seconds": "seconds above 0", "defence_cooldown_seconds": "seconds above 0",
    "character_share": "share", "age_min_seconds": "seconds", "age_max_seconds": "seconds", "alert_events": "truth",
    "army_fallback": "truth", "citizens_first": "truth", "buildings_of_a_kind": "count", "keep_buildings_busy": "truth",
    "attack_first": "count", "attack_second": "count", "attack_third": "count", "ram_from_attack": "count", "battle_sense": "truth",
    "counter_attack": "truth", "press_needs_won_field": "truth", "counter_memory": "truth", "counter_skill": "at least 0",
    "earliest_attack_seconds": "seconds", "first_wave": "count", "later_wave_sizes": ["count"],
    "raid_from_seconds": "seconds", "raid_every_seconds": "seconds", "farm_planner": "truth", "gold_quota_stone": "whole",
    "guard_town": "truth", "iron_settlement": "truth", "learn_refused_sources": "truth", "populating": "truth",
    "re_attack_seconds": "seconds", "soldier_target": "count", "towers": "whole", "turtle_towers": "whole",
    "turtle_wall": "truth"
},
"@plan": {
    "citizen_target": "count",
    "gather_split": {"food": "at least 0", "wood": "at least 0", "stone": "at least 0", "gold": "at least 0", "iron": "at least 0"},
    "house_margin": "whole", "build_priorities": ["building"], "production_order": ["unit"],
    "production_reserve": "price", "age_reserve": "price",
    "army_weights": {"melee": "at least 0", "ranged": "at least 0", "anti_mounted": "at least 0"},
    "counters": {"<role>": "role"}, "rally_radius": "above 0", "wave_thresholds": ["count"],
    "earliest_attack_seconds": "seconds", "recovery_seconds": "seconds", "expansion_citizens": "whole",
    "age_min_scale?": "above 0", "gather_patience_seconds?": "seconds",
    "purchases?": [{"action": "rearm|improve", "line?": "line", "unit?": "unit", "attribute?": "attribute", "before_age?": "truth"}],
    "navy?": {"warships": "whole", "most": "whole"}
}
})";

// Finiteness is asked as well because trunc leaves infinity as it is, so infinity would pass as
// whole. The sign isn't looked at: -3 is whole, 2.5 is not, since trunc makes it 2. Kinds that
// need a bound add it themselves.
bool whole(const Value &value) {
    return value.is_number() && std::isfinite(value.number()) && value.number() == std::trunc(value.number());
}
// A time fits when ten times it lies within a millionth of a whole number: 0.7 gives about 7 and
// fits, 0.25 gives 2.5 and doesn't. The tolerance is there because a tenth such as 0.1 has no
// exact binary form.
bool tenths(const Value &value) {
    // -1.0 is the fallback, so what is no number ends at -10 steps and fails the test for at least
    // 0, as a negative time does.
    const double steps = value.number(-1.0) * 10.0;
    return steps >= 0.0 && std::fabs(steps - std::round(steps)) < 1e-6;
}

struct Kind {
    const char *name;
    const char *meaning;
    bool (*fits)(const Value &);
};
// check_kind compares the whole name, so the order of the rows doesn't matter and "above 0" can't
// be taken for "seconds above 0". "whole" and "count" differ at 0, which is whole but no count.
constexpr Kind KINDS[] = {
    {"any", "", [](const Value &) { return true; }},
    {"text", "a text", [](const Value &v) { return v.is<std::string>(); }},
    {"words", "a text that isn't empty", [](const Value &v) { return !v.text().empty(); }},
    {"truth", "true or false", [](const Value &v) { return v.is<bool>(); }},
    {"number", "a number", [](const Value &v) { return v.is_number(); }},
    {"at least 0", "a number of at least 0", [](const Value &v) { return v.number(-1.0) >= 0.0; }},
    {"above 0", "a number above 0", [](const Value &v) { return v.number() > 0.0; }},
    {"share", "a number from 0 to 1", [](const Value &v) { return v.number(-1.0) >= 0.0 && v.number() <= 1.0; }},
    {"whole", "a whole number of at least 0", [](const Value &v) { return whole(v) && v.number() >= 0.0; }},
    {"count", "a whole number above 0", [](const Value &v) { return whole(v) && v.number() > 0.0; }},
    {"seconds", "a time in whole steps of 0.1 s", tenths},
    {"seconds above 0", "a time in whole steps of 0.1 s, above 0",
     [](const Value &v) { return tenths(v) && v.number() > 0.0; }},
};

// Words that no document lists: code and art know them.
struct Words {
    const char *kind;
    const char *all;
};
// A new role, class or map must be added here before a document may use it; until then it is
// refused as unknown, or as a key that nobody reads. Words are divided by spaces, so a single one
// can't hold a space, though the name of a kind can.
constexpr Words WORDS[] = {
    {"resource", "food wood stone gold iron"},
    {"class", "infantry ranged mounted siege vehicle air ship submarine building wall"},
    {"role",
     "citizen melee anti_mounted ranged scout mounted area_infantry anti_tank heavy_tank siege wall_breaker "
     "area_siege trader fighter bomber fishing_boat transport warship"},
    {"rank",
     "melee anti_mounted spear ordinary_ranged ranged scout mounted area_infantry anti_tank heavy_tank anti_air siege "
     "fighter bomber battleship destroyer submarine"},
    {"family", "hand pole rider ram bow gun engine shell"},
    {"attribute", "attack hit_points armour speed range"},
    {"map",
     "continental highlands plains forest great_rivers coast mediterranean arena black_forest gold_rush islands "
     "team_islands nomad"},
    {"start age", "0 1 2 3 4 5 6 7 8 9"},
};

using Names = std::set<std::string>;
using Refuse = std::function<void(const std::string &place, const Value &value, const std::string &why)>;

class FormCheck {
public:
    FormCheck(const Value &documents, const Refuse &refuse) : refuse(refuse) {
        const std::optional<Value> parsed = parse_json(FORMS);
        // The forms belong to the program, so a slip in their JSON is asserted here instead of
        // being reported as a fault in a document.
        ASSERT(parsed, "the forms don't parse");
        forms = *parsed;

        for (const Words &words : WORDS)
            for (const std::string &word : words_of(words.all)) known[words.kind].insert(word);
        // Reads the ids straight from the rows, before a form has been held against them. The
        // forms need the ids first, because documents point at each other: units name buildings,
        // and buildings name the units they train.
        const auto ids = [](const Value &rows) {
            Names names;
            for (const Value &row : rows.list()) names.insert(row["id"].text());
            return names;
        };
        // For tables whose keys are the names themselves. bare matters for the two shared forms,
        // whose optional keys carry a question mark: "navy?" in @plan becomes "navy", the way a
        // document writes it.
        const auto keys = [](const Value &dict) {
            Names names;
            for (const Value::Entry &entry : dict.dict()) names.insert(bare(entry.key));
            return names;
        };
        known["age"] = ids(documents["ages"]);
        known["unit"] = ids(documents["units"]);
        known["building"] = ids(documents["buildings"]);
        known["technology"] = ids(documents["technologies"]);
        known["line"] = ids(documents["upgrades"]["lines"]);
        known["weapon"] = keys(documents["counters"]["blow_class"]);
        known["motion"] = keys(documents["motion"]["classes"]);
        known["group"] = keys(documents["openings"]["groups"]);
        // These two come from the forms and not from a document: a personality may scale or set
        // just the keys that a level or a plan can have.
        known["level key"] = keys(forms["@level"]);
        known["plan key"] = keys(forms["@plan"]);
        // The order list decides who is a personality. An entry in personalities.json that isn't
        // in it is refused as a key that nobody reads; the opposite case, a name without an entry,
        // is left to check_rivals.
        for (const Value &name : documents["personalities"]["order"].list()) known["personality"].insert(name.text());
        known["opener"] = known["personality"];
        // Openings may also stand under "none", which is no personality. Inserting it into the
        // copy keeps "none" from passing as a key in personalities.json.
        known["opener"].insert("none");

        // One name finds both the document and its form, so a document added to DOCUMENT_PATHS
        // needs a form of the same name in FORMS.
        for (const DocumentPath &document : DOCUMENT_PATHS) {
            const Value *found = documents.dict().find(document.name);
            if (found) check(forms[document.name], *found, std::string(document.name) + ".json");
            else refuse(std::string(document.name) + ".json", Value(), "cannot be read");
        }
    }

private:
    static std::string bare(const std::string &key) { return key.ends_with('?') ? key.substr(0, key.size() - 1) : key; }
    bool knows(const std::string &kind, const std::string &name) const {
        const auto names = known.find(kind);
        // No row and no document fills a set called "words", so that kind ends here and accepts
        // each key. Another kind without a set accepts none, so a misspelt kind in angle brackets
        // would have the keys beneath it refused.
        if (names == known.end()) return kind == "words";  // any key at all
        return names->second.contains(name);
    }

    void check(const Value &form, const Value &value, const std::string &place) {
        if (form.is<std::string>()) check_kind(form.text(), value, place);
        else if (form.is<Value::List>()) check_list(form.list(), value, place);
        else check_dict(form.dict(), value, place, false);
    }

    // Tries the meanings of a kind in turn: shared form, part of a form, price, row of KINDS,
    // known name, and last a choice of literal words. The first that matches decides, so a new
    // kind must not share its name with an earlier one.
    void check_kind(const std::string &kind, const Value &value, const std::string &place) {
        if (kind.starts_with('@')) return check(forms[kind], value, place);
        // 8 is the length of "part of ", so "part of @plan" leaves "@plan". Just the outermost
        // keys may be absent: an opening can leave out gather_split, but one that has it must give
        // all five amounts, because check_dict goes on with whole forms below.
        if (kind.starts_with("part of ")) return check_dict(forms[kind.substr(8)].dict(), value, place, true);
        // Stands before the tests of KINDS, some of which infinity would pass, such as "above 0".
        if (value.is_number() && !std::isfinite(value.number())) return refuse(place, value, "is no finite number");
        if (kind == "price") {
            // A price may leave resources out and may even be empty: 50 food alone passes, while
            // 50 food with 2.5 wood is refused for its wood. Whether a thing may cost nothing is
            // asked elsewhere, with free_of_charge.
            for (const Value::Entry &entry : value.dict())
                if (!knows("resource", entry.key) || !whole(entry.value) || entry.value.number() < 0.0)
                    refuse(place + ": " + entry.key, entry.value, "is no price: whole amounts of the five resources");
            if (!value.is<Value::Dict>()) refuse(place, value, "is no price");
            return;
        }
        for (const Kind &known_kind : KINDS) {
            if (kind != known_kind.name) continue;
            if (!known_kind.fits(value)) refuse(place, value, std::string("is not ") + known_kind.meaning);
            return;
        }
        if (known.contains(kind)) {
            if (!knows(kind, value.text())) refuse(place, value, "is no known " + kind);
            return;
        }
        // The bars on both sides make whole words match: "missile" is found in "|melee|missile|"
        // as "|missile|", but "miss" is not. A kind without a bar, such as "shore", is a choice of
        // one. A kind misspelt in FORMS also ends here, and is then taken for the literal word
        // that must stand in the document.
        if (value.text().empty() || ("|" + kind + "|").find("|" + value.text() + "|") == std::string::npos)
            refuse(place, value, "is not " + kind);
    }

    // The two sorts of list can nest: mine_bonus is a list of any length whose items are pairs of
    // a count and a number above 0. An empty list passes wherever the form has one item; where
    // that is too little a later check must say so, as check_shooters does for the targets of an
    // attack.
    void check_list(const Value::List &form, const Value &value, const std::string &place) {
        if (!value.is<Value::List>()) return refuse(place, value, "is no list");
        const Value::List &items = value.list();
        // Returns before the loop, which would read past the end of the form if the list were
        // longer.
        if (form.size() > 1 && items.size() != form.size())
            return refuse(place, value, "doesn't have " + std::to_string(form.size()) + " entries");
        Names ids;
        for (size_t i = 0; i < items.size(); ++i) {
            std::string name = std::to_string(i);
            // An item with an id is named by it in the reports, one without by its index, as in
            // "buildings.json: house: cells: 0". Ids must differ within one list only, so the same
            // id in units.json and wildlife.json is no fault here.
            if (const std::string &id = items[i]["id"].text(); !id.empty()) {
                if (!ids.insert(id).second) refuse(place, items[i]["id"], "stands there twice");
                name = id;
            }
            check(form[form.size() > 1 ? i : 0], items[i], place + ": " + name);
        }
    }

    // A part may lack any key, but holds none that could be absent from the whole.
    void check_dict(const Value::Dict &form, const Value &value, const std::string &place, bool part) {
        if (!value.is<Value::Dict>()) return refuse(place, value, "is no dictionary");
        for (const Value::Entry &entry : value.dict()) {
            // An exact key comes first, then the same key marked as optional, then one in angle
            // brackets. So "order" in personalities.json is read as the list of names and isn't
            // tried as a personality.
            const Value *found = form.find(entry.key);
            if (!found && !part) found = form.find(entry.key + "?");
            // Testing found in each round protects an exact match and lets the first fitting
            // bracketed key win. substr cuts the brackets off: a bracketed "age" has 5 characters,
            // and the 3 from index 1 on are the kind.
            for (const Value::Entry &any : form)
                if (!found && any.key.starts_with('<') && knows(any.key.substr(1, any.key.size() - 2), entry.key))
                    found = &any.value;
            // An unknown key has to be a fault of its own. A typing error in an optional key would
            // otherwise go unnoticed, as the right key may be absent and the wrong one is simply
            // not read.
            if (found) check(*found, entry.value, place + ": " + entry.key);
            else refuse(place + ": " + entry.key, entry.value, "stands under a key that nobody reads");
        }
        // Keys in angle brackets are never demanded, so a table by age may lack an age. Where that
        // matters another check must ask, as check_rivals does for the plans.
        for (const Value::Entry &entry : form)
            if (!part && !entry.key.ends_with('?') && !entry.key.starts_with('<') && !value.dict().contains(entry.key))
                refuse(place + ": " + entry.key, Value(), "is missing");
    }

    Refuse refuse;
    Value forms;
    // From a kind to the names it accepts. It must be full before the first check, as check_kind
    // takes a kind that isn't in it for a choice of literal words.
    std::map<std::string, Names> known;
};

}  // namespace

// The callback is a lambda because Rules::refuse is private and overloaded, so FormCheck can't
// simply be given its name. The FormCheck is a temporary: when the statement ends, the check is
// done.
void Rules::check_forms() {
    FormCheck(documents, [this](const std::string &place, const Value &value, const std::string &why) {
        refuse(place, value, why);
    });
}
