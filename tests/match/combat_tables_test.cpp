#include "sim/combat/combat_tables.h"

#include <gtest/gtest.h>

#include "data/damage.h"
#include "engine/core/json.h"

namespace {

CombatTables compiled(const char *units, double unit_damage_scale = 1.0) {
    Value::Dict documents = Content::shipped()->source.dict();
    documents["units"] = parse_json(units).value();
    Value::Dict &counters = *documents["counters"].as<Value::Dict>();
    (*counters["attack_timing"].as<Value::Dict>())["unit_damage_scale"] = unit_damage_scale;
    CombatTables tables;
    tables.compile(Content(documents), true);
    return tables;
}

}  // namespace

TEST(CombatTables, kinds_of_weapon) {
    const CombatTables tables = compiled(R"([
        {"id": "bowman", "armour_class": "ranged", "attack_type": "bow", "attack": 5, "range": 12, "cooldown": 1.1, "hit_points": 40},
        {"id": "thrower", "armour_class": "ranged", "attack_type": "knife", "attack": 5, "range": 6, "cooldown": 0, "hit_points": 40, "projectile_speed": 9},
        {"id": "gunner", "armour_class": "infantry", "attack_type": "musket", "attack": 5, "range": 14, "cooldown": 2, "hit_points": 40},
        {"id": "knight", "armour_class": "mounted", "attack_type": "charge", "attack": 5, "range": 1, "cooldown": 1.5, "hit_points": 90},
        {"id": "pikeman", "armour_class": "infantry", "attack_type": "pike", "attack": 5, "range": 2, "cooldown": 1, "hit_points": 50},
        {"id": "walking_charger", "armour_class": "infantry", "attack_type": "charge", "attack": 0, "range": 1, "cooldown": 1, "hit_points": 50}
    ])");
    struct Case {
        const char *name;
        int32_t period, wind_up;
        float shot;
        int touches, charger, knockable, gun;
    };
    const Case cases[] = {
        {"a bow flies, and 1.1 s are twelve steps", 12, 5, 32.0f, 0, 0, 1, 0},
        {"a told speed holds for any weapon, and a swing is no longer than its period", 1, 1, 9.0f, 1, 0, 1, 0},
        {"a musket hits at once", 20, 2, 0.0f, 0, 0, 1, 1},
        {"a knight knocks down", 15, 4, 0.0f, 1, 2, 0, 0},
        {"a pike braces", 10, 5, 0.0f, 1, 0, 0, 0},
        {"only riders charge", 10, 4, 0.0f, 1, 0, 1, 0},
    };
    for (size_t kind = 0; kind < std::size(cases); ++kind) {
        const Case &c = cases[kind];
        SCOPED_TRACE(c.name);
        EXPECT_EQ(tables.period[kind], c.period);
        EXPECT_EQ(tables.wind_up[kind], c.wind_up);
        EXPECT_EQ(tables.shot_speed[kind], c.shot);
        EXPECT_EQ(tables.touches[kind], c.touches);
        EXPECT_EQ(tables.charger[kind], c.charger);
        EXPECT_EQ(tables.knockable[kind], c.knockable);
        EXPECT_EQ(tables.instant_gun[kind], c.gun);
    }
    EXPECT_EQ(tables.unit_search_mode[5], 0) << "without an attack it looks for nobody";
    EXPECT_FLOAT_EQ(tables.span[3], 0.7f * 1.4f) << "a horse is longer than wide";
    EXPECT_FLOAT_EQ(tables.turn_keep[3], 0.4f);
    EXPECT_FLOAT_EQ(tables.turn_rate[0], float(2.5 * 3.141592653589793));
}

TEST(CombatTables, amounts_are_the_blows_of_the_rows) {
    const Content &content = *Content::shipped();
    CombatTables tables;
    tables.compile(content, true);
    const Value &counters = content.source["counters"];
    const int32_t archer = content.units().index_of("archer"), axeman = content.units().index_of("axeman");
    const int32_t house = content.buildings().index_of("house");
    const Value &row = content.units().row(archer);
    EXPECT_EQ(tables.amount(archer, axeman), double(float(Damage::hit(row, content.units().row(axeman), counters))));
    const double plain = double(float(Damage::hit(row, content.buildings().row(house), counters)));
    EXPECT_EQ(tables.amount(archer, house, true), plain);
    EXPECT_EQ(tables.amount(archer, house, true, 99), plain) << "an age that isn't there";
    EXPECT_GT(tables.amount(archer, -1, true), 0.0);
    EXPECT_LE(tables.amount(axeman, house, true, 9), tables.amount(axeman, house, true, 0)) << "walls harden with the ages";

    const char *archers = R"([{"id": "a", "armour_class": "infantry", "attack_type": "bow", "attack": 9, "hit_points": 40}])";
    const CombatTables same = compiled(archers), doubled = compiled(archers, 2.0);
    EXPECT_FLOAT_EQ(float(doubled.amount(0, 0)), 2.0f * float(same.amount(0, 0)));
    EXPECT_EQ(doubled.amount(0, house, true), same.amount(0, house, true));
}
