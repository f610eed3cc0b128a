/*
 * Feeds check_content the shipped documents, first untouched and then with single values broken,
 * and compares the lines it gives back. The documents come from one cached Value: a test that
 * breaks something copies it, alters the copy through a dotted path with put() and searches the
 * errors for the expected words. One test goes another way and asks a SmallMatch what can be
 * trained for each pair of starting and current age, so that the simulation itself is the judge.
 */
#include "data/content_check.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/contains.h"
#include "engine/core/json.h"
#include "small_match.h"

namespace {

// Loaded at the first call and kept until the program ends. The tests share this one Value, so
// whoever wants to break something has to take a copy first.
const Value &documents() {
    static const Value SHIPPED = shipped_documents();
    return SHIPPED;
}

// "units.axeman.cost.food": rows go by id or by number, "+" stands for a new one.
void put(Value &root, std::string_view path, const Value &value) {
    // One key comes off the front per call: "units.axeman.cost.food" gives "units" and leaves
    // "axeman.cost.food" for the next call.
    const size_t dot = path.find('.');
    const std::string key(path.substr(0, dot));
    // Has to be asked before dot + 1 is used: npos + 1 wraps round to 0, so the last key would be
    // handed on unshortened and the recursion would not end.
    const bool last = dot == std::string_view::npos;
    if (Value::List *rows = root.as<Value::List>()) {
        // Stops at the first row with this id or this number, or at rows->size() if there is none.
        // Numbers are needed for lists of plain texts, as in
        // "plans.ages.stone.production_order.0".
        size_t at = 0;
        while (at < rows->size() && (*rows)[at]["id"].text() != key && std::to_string(at) != key) ++at;
        // No row matches "+", so the search has run to the old size, and that is the number of the
        // row added here.
        if (key == "+") rows->emplace_back();
        // A misspelt id fails here instead of reaching behind the last row. ASSERT leaves just
        // this call of put(); the test itself runs on with the value unchanged.
        ASSERT_LT(at, rows->size()) << path;
        // Null stands for removal, so put() cannot write a null into a document. Removing a row
        // moves those behind it up by one: once "hp_attack_steps.0" is gone, the former step 1
        // answers to 0.
        if (!last) put((*rows)[at], path.substr(dot + 1), value);
        else if (value.is_null()) rows->erase(rows->begin() + long(at));
        else (*rows)[at] = value;
        return;
    }
    Value::Dict *dict = root.as<Value::Dict>();
    ASSERT_TRUE(dict) << path;
    // The last key need not exist yet. That is how unread keys get in: "units.axeman.hitpoints"
    // adds an entry beside the real hit_points.
    if (!last) put((*dict)[key], path.substr(dot + 1), value);
    else if (value.is_null()) dict->erase(key);
    else (*dict)[key] = value;
}

// The last line gets its line break too, so no lines give "" and one line gives that line plus
// "\n". Comparing with such a text checks the number of lines as well.
std::string all(const std::vector<std::string> &lines) {
    std::string text;
    for (const std::string &line : lines) text += line + "\n";
    return text;
}

}  // namespace

TEST(ContentCheck, the_shipped_documents_are_whole) {
    const ContentFaults found = check_content(documents());
    // Compared as text and not with empty(), so that a failure shows the faults. Warnings are
    // printed but don't fail the test.
    EXPECT_EQ(all(found.errors), "");
    if (!found.warnings.empty()) std::printf("%s", all(found.warnings).c_str());
}

TEST(ContentCheck, a_refusal_names_document_row_and_value) {
    Value broken = documents();
    put(broken, "units.axeman.cooldown", 1.1);
    EXPECT_TRUE(contains(check_content(broken).errors, "units.json: axeman: cooldown 1.1: lasts a step longer than written"));
    // Overwrites the 1.1 in the same copy, so its refusal must be gone. JSON has no way to write
    // NaN, hence it is put in directly, and the message shows it as null. The whole text is
    // compared: this value must give one line and set off no further rule.
    put(broken, "units.axeman.cooldown", std::nan(""));
    EXPECT_EQ(all(check_content(broken).errors), "units.json: axeman: cooldown null: is no finite number\n");
}

// The check has the rules of training by heart; the match has the last word.
TEST(ContentCheck, every_age_trains_what_a_side_cannot_do_without) {
    // roles holds one or more role names with blanks between them, and one trainable unit is
    // enough: "melee ranged" is met by either. from_age counts from 0, so a trader is asked for
    // from the third age on.
    struct Need {
        const char *roles;
        int32_t from_age;
    };
    constexpr Need NEEDS[] = {{"citizen", 0}, {"melee ranged", 0}, {"scout", 0}, {"fishing_boat", 1}, {"trader", 2}, {"transport", 2}};
    WorldSettings settings = bare_settings();
    // Each starting age needs a match of its own. Ages before the start are left out, which makes
    // 10 + 9 + ... + 1 = 55 pairs.
    for (settings.start_age = 0; settings.start_age < 10; ++settings.start_age) {
        SmallMatch match({{"flat", 32}}, settings);
        const Content::Table &units = match.w.content().units();
        for (int32_t age = settings.start_age; age < 10; ++age) {
            match.w.match_state.age[0] = age;  // nothing rearmed since the start
            for (const Need &need : NEEDS) {
                // Before from_age the need counts as met and the search doesn't run: at age 1 a
                // fishing boat is looked for, a trader is not.
                bool found = age < need.from_age;
                // An empty answer from unit_trainable means that side 0 may train the unit. The
                // role is compared first, so the match is asked only about units that could meet
                // the need, and the first hit ends the search.
                for (int32_t kind = 0; kind < units.count() && !found; ++kind)
                    found = std::string(need.roles).find(units.text(kind, "role")) != std::string::npos &&
                            match.w.api.unit_trainable(match.w, 0, units.ids[kind]).empty();
                EXPECT_TRUE(found) << need.roles << " in age " << age << ", started in " << settings.start_age;
            }
        }
    }
}

TEST(ContentCheck, broken_values_are_refused) {
    struct Case {
        const char *place;
        // JSON text, so a word carries its own quotes. "{}" puts in an empty dictionary, which is
        // not the same as taking the entry away.
        const char *value;  // "" takes it away
        // A piece of the expected line, not the whole; where it names a row, as in "stable can't
        // be built before", the row is checked too.
        const char *refusal;
    };
    // Each row breaks one thing, and some must get past a neighbouring rule to do so. In the iron
    // plan a food share of 1 adds up to 101, so the other shares make 100 already. The stone split
    // of 90 food and 10 stone does make 100, so its refusal is about stone and not about the sum.
    // Without hp_attack_steps.0 there is one step too few for ten ages, which have nine steps
    // between them.
    constexpr Case CASES[] = {
        // the form of the documents
        {"levels", "", "levels.json: cannot be read"},
        {"ages", "{}", "is no list"},
        {"units.axeman.hitpoints", "5", "hitpoints 5: stands under a key that nobody reads"},
        {"units.axeman.sight", "", "axeman: sight: is missing"},
        {"units.axeman.id", "\"hoplite\"", "stands there twice"},
        {"units.axeman.building", "\"barrack\"", "is no known building"},
        {"units.axeman.projectile_speed", "40", "nobody reads"},
        {"units.axeman.cost.food", "2.5", "is no price"},
        {"units.axeman.cost.silver", "5", "is no price"},
        {"units.axeman.cost.food", "-5", "is no price"},
        {"units.axeman.hit_points", "0", "above 0"},
        {"units.axeman.population", "0.5", "is not a whole number"},
        {"economy.site_capacity.clay", "3", "nobody reads"},
        {"levels.hard.decision_seconds", "0.25", "whole steps of 0.1 s"},
        {"levels.hard.scout_seconds", "0", "above 0"},
        {"plans.ages.iron.recovery_seconds", "", "is missing"},
        {"personalities.raider.level_scale.first_waves", "2", "nobody reads"},
        {"openings.openings.land.none.0.prehistoric.navy", "{}", "nobody reads"},
        {"motion.class_by_armour.siege", "\"wheel\"", "is no known motion"},
        // ages and units
        {"ages.stone.name", "\"Stone Age\"", "its name is Stone"},
        {"ages.stone.building_look", "\"bronze\"", "its look is dawn"},
        {"units.axeman.looks_like", "\"knight\"", "is of another rig_kind"},
        {"units.axeman.building", "\"stable\"", "doesn't train it"},
        {"buildings.stable.trains.+", "\"axeman\"", "axeman is trained somewhere else"},
        {"buildings.stable.age", "\"middle\"", "can't be built in its age"},
        {"units.axeman.cost", "{}", "costs nothing"},
        {"units.fighter.speed", "31", "is too fast"},
        {"units.brute.cost.iron", "5", "nobody can gather yet"},
        {"units.forager.role", "\"melee\"", "needs exactly one kind of citizen"},
        {"units.axeman.transport_capacity", "2", "belongs to transports"},
        {"units.reed_boat.gather_rate", "", "belongs to fishing boats"},
        {"units.axeman.role", "\"warship\"", "is a ship's"},
        {"units.trade_cart.attack", "2", "this role is unarmed"},
        {"units.axeman.attack", "0", "this role is armed"},
        {"units.skyguard.targets", "[]", "may hurt nobody"},
        {"units.axeman.special", "\"Strong.\"", "full stop"},
        // weapons
        {"units.axeman.weapon", "\"club\"", "is not what it fights with: axe"},
        {"units.axeman.range", "5", "blows reach"},
        {"units.archer.range", "4", "blows reach"},
        {"counters.multipliers.axe", "", "has no multipliers"},
        {"counters.attack_timing.family.axe", "", "has no family"},
        {"counters.attack_timing.wind_up_seconds.hand", "1.6", "is shorter than its wind-up"},
        {"units.axeman.weapon", "\"charge\"", "only riders charge"},
        {"units.field_gun.weapon", "\"cannon\"", "nobody carries this weapon"},
        // lines
        {"units.axeman.upgrades_to", "\"hoplite\"", "leaves the line"},
        {"units.farmer.upgrades_to", "\"gatherer\"", "is of no later age"},
        {"units.main_battle_tank.rig_kind", "\"ship\"", "changes between land, water and air"},
        {"upgrades.rearming.rearming_brute.to", "\"axeman\"", "is not what brute upgrades to"},
        {"upgrades.rearming.rearming_brute", "", "has 0 rearming rows"},
        {"upgrades.rearming.rearming_brute.age", "\"bronze\"", "is of another age"},
        {"upgrades.rearming.rearming_longbowman.building", "\"barracks\"", "at another building"},
        {"upgrades.lines.melee.retirement", "", "the line ends early"},
        {"upgrades.lines.melee.units.+", "\"hoplite\"", "stands in 2 upgrade lines"},
        {"upgrades.lines.melee.units.0", "\"rodelero\"", "behind a unit of a later age"},
        {"upgrades.improvements.attributes.0", "\"armour\"", "are other than the five"},
        {"upgrades.improvements.max_points_per_unit_type", "11", "some points have no price"},
        // training
        {"units.trade_truck.line_lasts", "", "no trader can be trained"},
        {"economy.starting_units.pikeman", "1", "can't be trained by a side that starts with it"},
        {"buildings.town_centre.population", "11", "no room for five more"},
        {"economy.starting_population_capacity", "20", "starting_population_capacity"},
        // buildings
        {"buildings.house.cells", "[2, 3]", "its art covers 2 x 2"},
        {"buildings.fortress.age", "\"iron\"", "is invisible so early"},
        {"buildings.house.cost.stone", "5", "nobody can gather yet"},
        {"buildings.house.cost", "{}", "costs nothing"},
        {"buildings.house.direct_build", "false", "only town centres and farm plots"},
        {"buildings.house.placement", "\"shore\"", "stand at the shore"},
        {"buildings.town_centre.trains", "[]", "must train something"},
        {"buildings.dock.dropoff", "[\"food\", \"wood\"]", "takes food and nothing else"},
        {"buildings.settlement.promotion.citizens", "4", "five citizens"},
        {"buildings.settlement.promotion.to", "\"house\"", "grows into a town centre"},
        {"buildings.settlement.dropoff", "[\"food\"]", "must take stone"},
        {"buildings.granary.max_plots", "9", "eight plots"},
        {"buildings.tower.sight", "15", "less than 4 m above its range"},
        {"buildings.tower.attack.by_age.stone", "[]", "has 0 arms"},
        {"buildings.tower.attack.by_age.stone", "[{\"attack_type\": \"bow\", \"attack\": 3}]",
         "before it can be built"},
        {"buildings.tower.muzzle_height", "25", "above 24 m"},
        {"buildings.anti_air_gun.attack.targets", "[]", "may hurt nobody"},
        {"buildings.tower.attack.targets", "[\"infantry\"]", "has other targets"},
        {"buildings.house.armour_class", "\"wall\"", "walls and gates are walls"},
        {"buildings.house.population", "4", "a house has room for five"},
        // technologies
        {"technologies.masonry.id", "\"brickwork\"", "is no known technology"},
        {"technologies.watchtowers.age", "\"stone\"", "its building can't stand yet"},
        {"technologies.masonry.requires", "[\"concrete\"]", "stands later in the table"},
        {"technologies.foraging.cost.gold", "5", "nobody can gather yet"},
        {"technologies.foraging.cost", "{}", "costs nothing"},
        {"technologies.masonry.effects.0.attribute", "\"sight\"", "changes nothing"},
        {"technologies.watchtowers.effects.0.target", "\"house\"", "attack of house changes nothing"},
        // the economy and the way through the ages
        {"economy.resources", "[\"wood\", \"food\", \"stone\", \"gold\", \"iron\"]", "the five stand in the order"},
        {"economy.forest_cell_wood", "200", "maps count with 250"},
        {"economy.starting_building", "\"settlement\"", "sides start with a town centre"},
        {"economy.shore_fishing_reach", "5.5", "up to 6 m from the bank"},
        {"economy.match_population_limit", "200", "is 150 unless"},
        {"economy.food_sources.hunt", "", "is missing"},
        {"economy.site_capacity.forest_cell", "1", "at least two"},
        {"economy.populating.settlement", "4", "differs from the promotion"},
        {"economy.populating.capitol_citizens", "16", "less than a capitol needs"},
        {"economy.populating.granary", "7", "eight live in a granary"},
        {"economy.market.fee", "1.5", "from 0 to 1"},
        {"economy.market.maximum", "90", "outside its bounds"},
        {"economy.trade.role", "\"merchant\"", "is no known role"},
        {"economy.site_capacity.wheat", "2", "one farmer works a plot"},
        {"economy.populating.mine_bonus.1", "[4, 0.2]", "doesn't rise"},
        {"economy.market.start", "150", "rivals only trade"},
        {"economy.balance_curve.hp_attack_steps.0", "", "nine steps"},
        {"economy.age_up.1.age", "\"bronze\"", "here stands stone"},
        {"economy.age_up.1.time", "0", "takes no time"},
        {"economy.age_up.1.cost", "{}", "costs nothing"},
        {"economy.age_up.1.requires_current_age_buildings", "0", "asks for no building"},
        {"economy.age_up.1.required_building_ids", "[]", "names no building"},
        {"economy.age_up.2.cost.gold", "5", "nobody can gather yet"},
        {"economy.age_up.3.required_building_ids.0", "\"stable\"", "stable can't be built before"},
        {"economy.age_up.9.required_building_ids", "[\"stable\", \"market\", \"tower\", \"fortress\"]",
         "can still be built"},
        {"economy.age_up.4.requires_current_age_buildings", "7", "rivals plan only"},
        {"economy.age_up.1.required_building_ids", "[\"barracks\", \"settlement\"]", "no longer counts"},
        {"economy.age_up.2.requires_current_age_buildings", "3", "must be enough"},
        // bodies and animals
        {"bodies.radius_by_class.vehicle", "1.5", "too wide"},
        {"bodies.radius_by_class.ship", "2.3", "nobody can board"},
        {"bodies.contact_families", "[\"hand\", \"pole\", \"rider\"]", "ram is ram"},
        {"terrain_rules.sight_from_height.cap_metres", "8", "is above 6"},
        {"wildlife.dens.pack", "5", "four places"},
        {"wildlife.dens.neutral_by_size.384", "", "is missing"},
        {"wildlife.units.wolf.id", "\"bear\"", "the wolf is the only animal"},
        {"counters.multipliers.bite", "", "has no multipliers"},
        // fights
        {"units.fighter.hit_points", "9000", "nobody of its age can hurt it"},
        {"units.destroyer.attack", "1", "hurts nobody of its age"},
        {"units.archer.attack", "1.5", "can't hurt"},
        {"units.brute.attack", "1.5", "two ages later"},
        {"buildings.town_centre.hit_points", "9000", "within 600 s"},
        // rivals
        {"plans.ages.iron.gather_split.food", "1", "adds up to 101"},
        {"plans.ages.stone.gather_split", "{\"food\": 90, \"wood\": 0, \"stone\": 10, \"gold\": 0, \"iron\": 0}",
         "not open yet"},
        {"plans.ages.stone.build_priorities.0", "\"tower\"", "tower can't be built in this age"},
        {"plans.ages.stone.production_order.0", "\"farmer\"", "farmer is of another age"},
        {"plans.ages.stone.production_order", "[\"forager\"]", "has no soldier"},
        {"plans.ages.stone.production_order", "[\"clubman\"]", "starts without a citizen"},
        {"plans.ages.stone.wave_thresholds", "[5, 10, 15, 20]", "starts below 6"},
        {"plans.ages.stone.recovery_seconds", "10", "is below 15"},
        {"plans.ages.stone.citizen_target", "80", "half of the population"},
        {"plans.ages.stone.age_reserve.food", "601", "nothing is ever trained"},
        {"plans.ages.stone.purchases", "[]", "never rearm"},
        {"plans.ages.stone.purchases.0.action", "\"steal\"", "is not rearm|improve"},
        {"plans.ages.stone", "", "ages: stone: is missing"},
        {"plans.ages.future.army_weights.melee", "1", "no melee unit"},
        {"personalities.order.+", "\"dreamer\"", "has no entry"},
        {"openings.groups.land.0", "\"nomad\"", "in no group or in several"},
        {"openings.openings.nomad.none", "", "has no openings"},
        {"openings.openings.land.none.0.prehistoric.gather_split.food", "1", "adds up to"},
    };
    for (const Case &c : CASES) {
        // Names the case in whatever fails below, the assertions inside put() included.
        SCOPED_TRACE(std::string(c.place) + " = " + c.value);
        // A fresh copy per case: the first one takes away "levels", and its error would otherwise
        // stay in the lists of those that follow.
        Value broken = documents();
        // The first character decides: "" starts with the closing zero and becomes a null Value,
        // which put() takes as removal. It must not reach parse_json, as an empty text is no JSON.
        put(broken, c.place, *c.value ? parse_json(c.value).value() : Value());
        const std::string errors = all(check_content(broken).errors);
        // One broken value can set off several rules, so other errors may stand beside the
        // expected one.
        EXPECT_NE(errors.find(c.refusal), std::string::npos) << errors;
    }
}
