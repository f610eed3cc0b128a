#include "sim/combat/combat_tables.h"

#include <algorithm>
#include <cmath>

#include "data/age_curve.h"
#include "data/damage.h"
#include "data/documents.h"
#include "data/lists.h"
#include "engine/core/check.h"
#include "engine/core/contains.h"
#include "engine/core/det_math.h"
#include "engine/core/numbers.h"

namespace {

const Value &bodies() { return document("data/source/bodies.json"); }
const Value &motion() { return document("data/source/motion.json"); }

double radians(double degrees) { return degrees * (DetMath::PI / 180.0); }

// A hair less than the next whole step still counts as this one.
int32_t steps(double seconds) { return int32_t(std::ceil(seconds * 10.0 - 0.001)); }

// The buildings as a side of that age has them.
Value::List aged(const Value::List &buildings, double scale) {
    Value::List result = buildings;
    for (Value &row : result)
        for (const char *key : {"armour", "armour_melee", "armour_missile"})
            if (Value *found = row.as<Value::Dict>()->find(key)) *found = found->number() * scale;
    return result;
}

}  // namespace

void CombatTables::compile(const Content &content, bool canonical) {
    ASSERT(hp.empty(), "compile into a fresh object");
    const Content::Table &units = content.units();
    std::vector<const Value *> rows;
    if (canonical) {
        for (const Value &row : units.rows) rows.push_back(&row);
    } else {
        for (const char *id : PALETTE) {
            if (units.index_of(id) < 0) stop("Invalid content: units.json lacks \"" + std::string(id) + "\"");
            rows.push_back(&units.row(id));
        }
    }

    const Value &counters = content.source["counters"];
    const Value &timing = counters["attack_timing"], &weight = counters["blow_weight"];
    unit_damage_scale = timing["unit_damage_scale"].number(1.0);
    landing_tolerance = timing["landing_tolerance_m"].number();
    blow_lead = weight["lead"].number();
    hit_slack = weight["hit_slack_m"].number();
    gun_miss = weight["gun_miss_moving"].number();
    splash_full = weight["splash_full_share"].number(1.0);
    splash_edge = weight["splash_edge"].number(1.0);
    charge_run = weight["charge_run_m"].number();
    charge_bonus = weight["charge_bonus"].number();
    knock_steps = steps(weight["knock_seconds"].number());
    soft_margin = bodies()["soft_margin_m"].number(0.4);
    march_radius = bodies()["march"]["radius_m"].number(15.0);
    march_ahead_pace = bodies()["march"]["ahead_pace"].number(0.85);

    const Value::List &buildings = content.buildings().rows;
    building_count = int32_t(buildings.size());
    std::vector<Value::List> buildings_of_age;
    for (int32_t age = 0; age < std::max(1, content.ages().count()); ++age)
        buildings_of_age.push_back(aged(buildings, AgeCurve::scale(content.source["economy"], age)));
    const Value unarmoured = Value::Dict{{"armour_class", "building"}};

    std::vector<float> unit_hits, worth, unaged;
    std::vector<std::vector<float>> by_age(buildings_of_age.size());
    for (const Value *row : rows) {
        const int32_t index = units.index_of((*row)["id"].text());
        const auto number = [&](const char *column) { return float(units.number(column, index)); };
        hp.push_back(number("hit_points"));
        armour.push_back(number("armour"));
        speed.push_back(number("speed"));
        damage.push_back(number("attack"));
        reach.push_back(number("range"));
        minimum_range.push_back(number("minimum_range"));
        splash.push_back(number("splash_radius"));
        // In double from the rounded seconds: 1.1 s makes 12 steps, as it always has.
        period.push_back(std::max(1, int32_t(std::ceil(double(number("cooldown")) / 0.1))));
        add_body(*row);
        add_weapon(*row, counters);
        add_motion(*row);

        size_t hurt = 0;
        for (const Value *victim : rows) {
            const double hit = Damage::hit(*row, *victim, counters);
            unit_hits.push_back(float(hit * unit_damage_scale));
            worth.push_back(hit >= std::max(0.5, (*victim)["hit_points"].number() / TARGET_HITS) ? 1.0f : 0.0f);
            hurt += hit > 0.0;
        }
        unit_search_mode.push_back(hurt == 0 ? 0 : hurt == rows.size() ? 1 : 2);
        for (const Value &building : buildings) unaged.push_back(float(Damage::hit(*row, building, counters)));
        for (size_t age = 0; age < by_age.size(); ++age)
            for (const Value &building : buildings_of_age[age])
                by_age[age].push_back(float(Damage::hit(*row, building, counters)));
        fixture_building_hits.push_back(float(Damage::hit(*row, unarmoured, counters)));
    }
    hits = Shared<float>(std::move(unit_hits));
    selectable = Shared<float>(std::move(worth));
    building_hits = Shared<float>(std::move(unaged));
    for (std::vector<float> &matrix : by_age) building_hits_by_age.push_back(Shared<float>(std::move(matrix)));
}

void CombatTables::add_body(const Value &row) {
    const std::string &id = row["id"].text(), &armour_class = row["armour_class"].text();
    const double general = bodies()["radius_by_class"][armour_class].number(bodies()["default_radius_m"].number(0.4));
    const double radius = bodies()["radius_by_unit"][id].number(general);
    double round = radius, apart = 0.0;
    const Value &metres = bodies()["long"]["metres_by_unit"][id];
    const Value &share = bodies()["long"]["share_by_class"][armour_class];
    if (!metres.dict().empty()) {
        round = metres["side"].number(radius);
        apart = metres["half"].number();
    } else if (!share.dict().empty()) {
        round = radius * share["side"].number(1.0);
        apart = radius * share["half"].number();
    }
    apart = clamped(apart, 0.0, round);
    body.push_back(float(radius));
    side.push_back(float(round));
    half.push_back(float(apart));
    span.push_back(float(round + apart));
}

void CombatTables::add_weapon(const Value &row, const Value &counters) {
    const Value &timing = counters["attack_timing"], &weight = counters["blow_weight"];
    const std::string &weapon = row["attack_type"].text(), &armour_class = row["armour_class"].text();
    const std::string &family = timing["family"][weapon].text();
    weapon_id.push_back(weapon);
    wind_up.push_back(std::clamp(steps(timing["wind_up_seconds"][family].number()), 0, period.back()));
    touches.push_back(lists(bodies()["contact_families"], family));

    shot_speed.push_back(float(row["projectile_speed"].number(contains(FLIGHT_WEAPONS, weapon) ? FLIGHT_SPEED : 0.0)));

    const std::string &charge = weight["charge_weapons"][weapon].text();
    charger.push_back(armour_class != "mounted" ? 0 : charge == "knock" ? 2 : charge == "bonus" ? 1 : 0);
    const bool on_foot = armour_class == "infantry" || armour_class == "ranged";
    knockable.push_back(on_foot && !lists(weight["braced_weapons"], weapon));
    instant_gun.push_back(shot_speed.back() <= 0.0f && !touches.back() && splash.back() <= 0.0f && reach.back() > 0.0f);
}

void CombatTables::add_motion(const Value &row) {
    const Value &rules = motion_of(row);
    start_seconds.push_back(float(std::max(0.05, rules["start_s"].number(0.4))));
    stop_seconds.push_back(float(std::max(0.05, rules["stop_s"].number(0.25))));
    turn_rate.push_back(float(radians(std::max(1.0, rules["turn_deg_s"].number(450.0)))));
    turn_stop.push_back(float(radians(rules["stop_turn_deg"].number(360.0))));
    turn_keep.push_back(float(clamped(rules["turn_keep"].number(), 0.0, 1.0)));
}

const Value &CombatTables::motion_of(const Value &row) {
    const Value *name = &motion()["class_by_unit"][row["id"].text()];
    if (name->is_null()) name = &motion()["class_by_armour"][row["armour_class"].text()];
    const std::string fallback = motion()["default_class"].text("foot");
    const Value &found = motion()["classes"][name->text(fallback)];
    return found.is_null() ? motion()["classes"][fallback] : found;
}

double CombatTables::amount(int32_t attacker, int32_t victim, bool building, int32_t age) const {
    if (!building) return double(hits[size_t(attacker * kinds() + victim)]);
    if (victim < 0) return double(fixture_building_hits[size_t(attacker)]);
    const bool known = age >= 0 && size_t(age) < building_hits_by_age.size() && !building_hits_by_age[age].empty();
    const Shared<float> &matrix = known ? building_hits_by_age[size_t(age)] : building_hits;
    return double(matrix[size_t(attacker * building_count + victim)]);
}
