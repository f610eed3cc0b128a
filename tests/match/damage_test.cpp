/*
 * Checks three calculations that build on one another's ideas: the hurt of a single blow, the
 * factor by which an age scales values, and the comparison of two unit types bought for the same
 * money. The rules are small JSON texts, so that the expected numbers can be worked out by hand.
 * At the end the shipped content is used, and there just the sign of the score counts.
 */
#include "data/damage.h"

#include <gtest/gtest.h>

#include "data/age_curve.h"
#include "data/counter_pick.h"
#include "engine/core/json.h"

namespace {

Value json(const char *text) { return parse_json(text).value(); }

}  // namespace

TEST(Damage, one_blow) {
    // The bow has an entry at each level, so the cases can show which one wins: the unit's own
    // factor, then that of its line, then that of its armour class.
    const Value counters = json(R"({
        "blow_class": {"bow": "missile", "axe": "melee"},
        "multipliers": {"bow": {"infantry": 1.5, "mounted": 1, "wall": 1}, "axe": {"infantry": 1.5}},
        "target_line_overrides": {"bow": {"scout": 2}},
        "target_unit_overrides": {"bow": {"ghost": 0, "hussar": 3}},
        "wall_damage_factors": {"bow": 0.5}
    })");
    struct Case {
        const char *name, *attacker, *victim;
        double hurt;
    };
    // Hurt is attack times factor, less the armour that piercing leaves. For the first case that
    // is 10 * 1.5 - 2 * 0.75 = 13.5, for the axe 15 - 5 * 0.75 = 11.25. At least 0.1 remains, and
    // half of that at a wall, where 20 - 10 / 2 gives 15. A factor of 0, a victim outside the
    // targets or a weapon without factors gives a true 0, below that least hurt.
    for (const Case &c : {
             Case{"missiles meet their own armour", R"({"attack_type": "bow", "attack": 10, "armour_piercing": 0.25})",
                  R"({"armour_class": "infantry", "armour": 5, "armour_missile": 2})", 13.5},
             Case{"blows meet the plain one", R"({"attack_type": "axe", "attack": 10, "armour_piercing": 0.25})",
                  R"({"armour_class": "infantry", "armour": 5, "armour_missile": 2})", 11.25},
             Case{"armour never stops everything", R"({"attack_type": "bow", "attack": 10})",
                  R"({"armour_class": "infantry", "armour": 50})", 0.1},
             Case{"walls count half their armour", R"({"attack_type": "bow", "attack": 20})",
                  R"({"armour_class": "wall", "armour": 10})", 15.0},
             Case{"and half the least hurt", R"({"attack_type": "bow", "attack": 20})",
                  R"({"armour_class": "wall", "armour": 60})", 0.05},
             Case{"others than the targets are safe",
                  R"({"attack_type": "bow", "attack": 10, "targets": ["infantry"]})", R"({"armour_class": "mounted"})",
                  0.0},
             Case{"no targets, no harm", R"({"attack_type": "bow", "attack": 10, "targets": []})",
                  R"({"armour_class": "infantry"})", 0.0},
             Case{"a unit may be spared", R"({"attack_type": "bow", "attack": 10})",
                  R"({"armour_class": "infantry", "id": "ghost", "line": "scout"})", 0.0},
             Case{"the unit counts before its line", R"({"attack_type": "bow", "attack": 10})",
                  R"({"armour_class": "mounted", "id": "hussar", "line": "scout"})", 30.0},
             Case{"the line before its class", R"({"attack_type": "bow", "attack": 10})",
                  R"({"armour_class": "mounted", "line": "scout"})", 20.0},
             Case{"an unknown weapon", R"({"attack_type": "spoon", "attack": 10})", R"({"armour_class": "infantry"})",
                  0.0},
         })
        EXPECT_DOUBLE_EQ(Damage::hit(json(c.attacker), json(c.victim), counters), c.hurt) << c.name;
}

TEST(AgeCurve, the_base_age_is_one) {
    // Steps are multiplied up from the base age, which is 1: age 2 has 3, age 3 has 3 * 5 = 15,
    // and age 0 goes down by 1 / 2. Age 4 finds no further step and stays at 15, an age below 0
    // counts as 0, and without a curve the factor is 1.
    const Value economy = json(R"({"balance_curve": {"base_age_index": 1, "hp_attack_steps": [2, 3, 5]}})");
    const double expected[] = {0.5, 1.0, 3.0, 15.0, 15.0};
    for (int32_t age = 0; age < 5; ++age) EXPECT_DOUBLE_EQ(AgeCurve::scale(economy, age), expected[age]) << age;
    EXPECT_DOUBLE_EQ(AgeCurve::scale(economy, -1), 0.5);
    EXPECT_DOUBLE_EQ(AgeCurve::scale(Value(), 4), 1.0);
}

TEST(CounterPick, armies_of_equal_price) {
    const Value rules =
        json(R"({"blow_class": {"bow": "missile"}, "multipliers": {"bow": {"a": 1, "b": 1}, "axe": {"a": 1}}})");
    // All units strike for 10 once a second and walk 2 m a second, so the results depend on the
    // arguments alone.
    const auto unit = [](const char *armour_class, const char *weapon, double hit_points, double range, double price) {
        return Value(Value::Dict{{"armour_class", armour_class},
                                 {"attack_type", weapon},
                                 {"attack", 10},
                                 {"cooldown", 1},
                                 {"speed", 2},
                                 {"hit_points", hit_points},
                                 {"range", range},
                                 {"cost", Value::Dict{{"food", price}}}});
    };
    const Value archer = unit("a", "bow", 100, 5, 50);
    EXPECT_DOUBLE_EQ(CounterPick::match_score(archer, archer, rules), 0.0);
    // The score is (ratio - 1) / (ratio + 1): double hit points give a ratio of 2 and so 1/3. Half
    // the price below buys twice as many, and numbers count squared, hence 4.
    EXPECT_DOUBLE_EQ(CounterPick::match_score(unit("a", "bow", 200, 5, 50), archer, rules), 1.0 / 3.0);
    EXPECT_DOUBLE_EQ(CounterPick::ratio(unit("a", "bow", 100, 5, 25), archer, rules), 4.0);
    // Two metres more are one second under fire: a tenth of the hit points, and strength goes with the square.
    EXPECT_DOUBLE_EQ(CounterPick::ratio(unit("a", "bow", 100, 7, 50), archer, rules), 1.0 / 0.81);
    EXPECT_DOUBLE_EQ(CounterPick::ratio(archer, unit("a", "bow", 100, 7, 50), rules), 0.81);
    // An axe cannot reach class b, the bow reaches everybody.
    EXPECT_DOUBLE_EQ(CounterPick::match_score(unit("a", "axe", 100, 1, 50), unit("b", "bow", 100, 5, 50), rules),
                     -7.0 / 9.0);
    EXPECT_DOUBLE_EQ(CounterPick::match_score(unit("b", "bow", 100, 5, 50), unit("a", "axe", 100, 1, 50), rules),
                     7.0 / 9.0);
    EXPECT_DOUBLE_EQ(CounterPick::match_score(unit("b", "axe", 100, 1, 50), unit("b", "axe", 100, 1, 50), rules), 0.0);

    const Content &content = *Content::shipped();
    const Value &hoplite = content.peek("units", content.index_of("units", "hoplite"));
    const int32_t chariot = content.index_of("units", "chariot");
    const int32_t axeman = content.index_of("units", "axeman");
    // Each pair is a unit kind and its weight among the enemies. A weight of 0 drops out, and with
    // nobody left the score is 0.
    EXPECT_GT(CounterPick::score(hoplite, {{chariot, 3.0}, {axeman, 0.0}}, content), 0.0);
    EXPECT_LT(CounterPick::score(hoplite, {{chariot, 0.0}, {axeman, 3.0}}, content), 0.0);
    EXPECT_EQ(CounterPick::score(hoplite, {{chariot, 0.0}}, content), 0.0);
}
