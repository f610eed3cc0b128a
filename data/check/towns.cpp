/*
 * Checks buildings, technologies, the economy and the steps from age to age against each other and
 * against tables fixed in the code. check_towns runs five checks that pass nothing between them;
 * they read the same documents and report through refuse, mostly by way of a local fault or expect
 * that adds the place. PLOTS and TECHNOLOGIES repeat names that the documents hold too, so data
 * and tables must change together. Ages are compared by index, 0 for the first.
 */
#include <algorithm>
#include <set>

#include "data/check/rules.h"

namespace {

// Index of an age. Up to and including it, technologies and buildings may cost food and wood
// alone; the town centre is the one building exempt from that.
constexpr int32_t STONE = 1;

// Footprints stand in the art and in the maps as well; so does the first age that a building has walls for.
struct Plot {
    const char *id;
    // In the order of the building's cells entry, so a dock is 4 by 3 and one of 3 by 4 is
    // refused.
    int32_t x, z;
    // The lowest index allowed: a granary with 2 may come in the third age or later, not before.
    int32_t first_age;
};
// Must list the same buildings as buildings.json. check_buildings tests both directions: a row
// without a building is reported as missing, a building without a row as having no art.
constexpr Plot PLOTS[] = {
    {"town_centre", 5, 5, 0},    {"settlement", 5, 5, 0}, {"house", 2, 2, 0},         {"granary", 3, 3, 2},
    {"farm_plot", 3, 3, 0},      {"barracks", 4, 4, 0},   {"archery_range", 4, 4, 1}, {"stable", 4, 4, 2},
    {"siege_workshop", 4, 4, 2}, {"market", 3, 3, 2},     {"dock", 4, 3, 1},          {"tower", 2, 2, 2},
    {"wall", 1, 1, 2},           {"gate", 3, 1, 2},       {"fortress", 6, 6, 4},      {"tank_factory", 4, 4, 7},
    {"airfield", 5, 4, 7},       {"naval_yard", 4, 5, 7}, {"anti_air_gun", 2, 2, 7},
};

// Research menus and effects follow this order.
constexpr const char *TECHNOLOGIES =
    "foraging woodcutting stonecutting gold_mining logistics agriculture masonry watchtowers stone_walls "
    "iron_mining pack_frames crop_rotation fertiliser architecture concrete fortified_towers gun_towers "
    "fortified_walls reinforced_walls irrigation steel_frames blast_walls guided_defences power_tools hydroponics "
    "nanomaterials energy_walls laser_turrets automated_mining";

}  // namespace

void Rules::check_towns() {
    check_buildings();
    check_shooters();
    check_technologies();
    check_economy();
    check_advances();
}

void Rules::check_buildings() {
    for (const Plot &plot : PLOTS) {
        const Value &building = row("buildings", plot.id);
        if (building.is_null()) {
            refuse("buildings.json", plot.id, "is missing");
            continue;
        }
        if (building["cells"].at(0).number() != plot.x || building["cells"].at(1).number() != plot.z)
            refuse("buildings", building, "cells",
                   "its art covers " + std::to_string(plot.x) + " x " + std::to_string(plot.z));
        if (age_of(building) < plot.first_age) refuse("buildings", building, "age", "is invisible so early");
    }
    for (const Value &building : rows("buildings")) {
        const std::string &id = building["id"].text();
        const auto fault = [&](const char *key, const std::string &why) { refuse("buildings", building, key, why); };
        if (std::none_of(std::begin(PLOTS), std::end(PLOTS), [&](const Plot &plot) { return id == plot.id; }))
            fault("id", "has no art");
        if (free_of_charge(building["cost"])) fault("cost", "costs nothing");
        if (id != "town_centre" && age_of(building) <= STONE && !only_food_and_wood(building["cost"]))
            fault("cost", "needs what nobody can gather yet");
        if (building["description"].text().size() > 85) fault("description", "is cut after 85 letters");
        // Words are measured singly, so a name may be longer than 13 letters as long as each of
        // its words fits.
        for (const std::string &word : words_of(building["name"].text()))
            if (word.size() > 13) fault("name", "has a word too long for its button");

        const bool grows = id == "town_centre" || id == "farm_plot";
        // A missing direct_build counts as true, so a house needs no entry while a town centre
        // must say false. Equality is the fault here: true for a building that grows out of
        // another, or false for one that doesn't.
        if (building["direct_build"].boolean(true) == grows)
            fault("direct_build", "only town centres and farm plots come from other buildings");
        const bool shore = id == "dock" || id == "naval_yard";
        // The ! belongs to is_null alone, so this compares having a placement with belonging at
        // the shore, and refuses both a dock without one and a house with one. The promotion test
        // below is built the same way.
        if (!building["placement"].is_null() != shore)
            fault("placement", "docks and naval yards stand at the shore, nothing else does");
        if ((shore || id == "town_centre") && building["trains"].list().empty())
            fault("trains", "must train something");
        if ((building["armour_class"].text() == "wall") != (id == "wall" || id == "gate"))
            fault("armour_class", "walls and gates are walls");

        // The whole list is compared, so food with anything beside it is refused for docks and
        // granaries. Town centres and settlements are held to a minimum of four resources instead;
        // wood isn't asked for there.
        const Value only_food = Value::List{"food"};
        const Value &dropoff = building["dropoff"];
        if ((id == "dock" || id == "granary") && dropoff != only_food) fault("dropoff", "takes food and nothing else");
        if (id == "farm_plot" && !dropoff.is_null()) fault("dropoff", "is no store");
        if (id == "town_centre" || id == "settlement")
            for (const char *resource : {"food", "stone", "gold", "iron"})
                if (!lists(dropoff, resource)) fault("dropoff", std::string("must take ") + resource);
        if (id == "granary" && building["max_plots"].number() != 8.0)
            fault("max_plots", "eight plots fit around a granary");
        if (!building["promotion"].is_null() != (id == "settlement"))
            fault("promotion", "settlements grow, nothing else does");
    }
    const Value &settlement = row("buildings", "settlement");
    // check_economy compares populating.settlement with this number, so the two documents must
    // move together.
    if (settlement["promotion"]["citizens"].number() != 5.0)
        refuse("buildings", settlement, "promotion.citizens", "five citizens make a town centre");
    if (settlement["promotion"]["to"].text() != "town_centre")
        refuse("buildings", settlement, "promotion.to", "grows into a town centre");

    const double house = row("buildings", "house")["population"].number();
    if (house != 5.0) refuse("buildings", row("buildings", "house"), "population", "a house has room for five");
    // 30 houses of 5 give 150, which already reaches the limit of 150 that check_economy demands,
    // whatever the town centres add. A limit of 200 would need 17 from each of the three: 150 + 51
    // = 201.
    const double room = 30.0 * house + 3.0 * row("buildings", "town_centre")["population"].number();
    if (room < documents["economy"]["match_population_limit"].number())
        refuse("economy.json: match_population_limit", documents["economy"]["match_population_limit"],
               "30 houses and 3 town centres have room for " + std::to_string(int(room)));
}

void Rules::check_shooters() {
    const Value &counters = documents["counters"];
    // Remembers who carries a weapon and what it may hurt there, to compare with the carriers that
    // follow. The list lives outside the loop because the comparison spans buildings.
    struct Carrier {
        std::string weapon, building;
        Value targets;
    };
    std::vector<Carrier> carriers;
    for (const Value &building : rows("buildings")) {
        const Value &attack = building["attack"];
        if (attack.is_null()) continue;
        const auto fault = [&](const char *key, const std::string &why) { refuse("buildings", building, key, why); };
        if (building["sight"].number() < attack["range"].number() + 4.0)
            fault("sight", "is less than 4 m above its range");
        // Leaving targets out is allowed and isn't the same as an empty list, hence the test for
        // the type first.
        if (attack["targets"].is<Value::List>() && attack["targets"].list().empty())
            fault("attack.targets", "may hurt nobody");
        if (building["muzzle_height"].number() > 24.0) fault("muzzle_height", "is above 24 m");

        // The basic weapon and those of by_age go into one list, so the checks below cover the
        // arms of later ages as well.
        std::vector<std::string> weapons = {attack["attack_type"].text()};
        for (const Value::Entry &entry : attack["by_age"].dict()) {
            const Value::List &arms = entry.value.list();
            if (arms.empty() || arms.size() > 2)
                fault("attack.by_age",
                      "has " + std::to_string(arms.size()) + " arms in " + entry.key + ", not one or two");
            if (age_index(entry.key) < age_of(building))
                fault("attack.by_age", "has arms before it can be built: " + entry.key);
            for (const Value &arm : arms) weapons.push_back(arm["attack_type"].text());
        }
        for (const std::string &weapon : weapons) {
            if (counters["multipliers"][weapon].is_null()) fault("attack", weapon + " has no multipliers");
            // A weapon must have the same targets at each building. The entries are compared as
            // they stand, so a building that leaves targets out differs from one that writes them
            // down. A weapon that comes twice in one building meets its own targets and passes.
            for (const Carrier &other : carriers)
                if (other.weapon == weapon && other.targets != attack["targets"])
                    fault("attack.targets", weapon + " has other targets at the " + other.building);
            carriers.push_back({weapon, building["id"].text(), attack["targets"]});
        }
    }
}

void Rules::check_technologies() {
    const std::vector<std::string> expected = words_of(TECHNOLOGIES);
    const Value::List &technologies = rows("technologies");
    if (technologies.size() != expected.size())
        refuse("technologies.json", int64_t(technologies.size()), "there are 29 technologies");
    // Ids of the rows already passed. A technology may require nothing but these and enters the
    // set after its own requirements are read, so it can't require itself and no circle can arise.
    std::set<std::string> before;
    for (size_t i = 0; i < technologies.size(); ++i) {
        const Value &technology = technologies[i];
        const auto fault = [&](const char *key, const std::string &why) {
            refuse("technologies", technology, key, why);
        };
        // The bound keeps a table that is too long from reading past the expected names. A row put
        // in at the wrong spot shifts those after it, so one slip can bring many reports.
        if (i < expected.size() && technology["id"].text() != expected[i]) fault("id", "here stands " + expected[i]);
        if (age_of(technology) < age_of(row("buildings", technology["building"].text())))
            fault("age", "its building can't stand yet");
        for (const Value &needed : technology["requires"].list()) {
            if (!before.contains(needed.text())) fault("requires", needed.text() + " stands later in the table");
            if (age_of(row("technologies", needed.text())) > age_of(technology))
                fault("requires", needed.text() + " is of a later age");
        }
        before.insert(technology["id"].text());
        if (free_of_charge(technology["cost"])) fault("cost", "costs nothing");
        if (age_of(technology) <= STONE && !only_food_and_wood(technology["cost"]))
            fault("cost", "needs what nobody can gather yet");
        if (technology["description"].text().size() > 85) fault("description", "is cut after 85 letters");

        for (const Value &effect : technology["effects"].list()) {
            const std::string &target = effect["target"].text();
            const std::string &attribute = effect["attribute"].text();
            const Value &building = row("buildings", target);
            // Spells out which pairs of attribute and target have an effect, so a new pair needs a
            // place here. hit_points and build_time take a single building or one of two group
            // names, while attack needs a building that has one: attack on a house without weapons
            // is refused. An attribute not named here, such as speed, falls through to false.
            const bool read = attribute == "gather_rate"      ? has_word("food wood stone gold iron wheat", target)
                              : attribute == "carry_capacity" ? target == "citizen"
                              : attribute == "attack"         ? !building["attack"].is_null()
                              : attribute == "hit_points" || attribute == "build_time"
                                  ? target == "buildings" || target == "wall_gate" || !building.is_null()
                                  : false;
            if (!read) fault("effects", attribute + " of " + target + " changes nothing");
        }
    }
}

void Rules::check_economy() {
    const Value &economy = documents["economy"];
    // The path may go several levels down, with dots between the keys. It fetches the value for
    // the report but takes no part in the test, so it must name the same entry that the condition
    // looked at.
    const auto expect = [&](const char *path, bool right, const std::string &why) {
        if (!right) refuse("economy.json: " + std::string(path), economy.path(path), why);
    };
    const auto number = [&](const char *path) { return economy.path(path).number(); };

    const Value order = Value::List{"food", "wood", "stone", "gold", "iron"};
    expect("resources", economy["resources"] == order, "the five stand in the order food, wood, stone, gold, iron");
    expect("starting_building", economy["starting_building"].text() == "town_centre", "sides start with a town centre");
    expect("forest_cell_wood", number("forest_cell_wood") == 250.0, "maps count with 250");
    expect("shore_fishing_reach", number("shore_fishing_reach") >= 6.0, "maps put fish up to 6 m from the bank");
    expect("match_population_limit", number("match_population_limit") == 150.0,
           "is 150 unless the match says otherwise");
    expect("site_capacity.forest_cell", number("site_capacity.forest_cell") >= 2.0,
           "at least two work at a forest cell");
    expect("site_capacity.wheat", number("site_capacity.wheat") == 1.0, "one farmer works a plot");

    const Value &settlement = row("buildings", "settlement");
    expect("populating.settlement", number("populating.settlement") == settlement["promotion"]["citizens"].number(),
           "differs from the promotion of the settlement");
    expect("populating.town_centre", number("populating.town_centre") >= number("populating.capitol_citizens"),
           "is less than a capitol needs");
    expect("populating.granary", number("populating.granary") == 8.0, "eight live in a granary");
    const Value::List &bonus = economy["populating"]["mine_bonus"].list();
    // Starts at the second entry, so a list of none or one passes. Both numbers of a pair must
    // rise strictly: after 2 and 0.1, the pair 4 and 0.2 passes, but 4 and 0.1 doesn't.
    for (size_t i = 1; i < bonus.size(); ++i)
        expect("populating.mine_bonus",
               bonus[i].at(0).number() > bonus[i - 1].at(0).number() &&
                   bonus[i].at(1).number() > bonus[i - 1].at(1).number(),
               "doesn't rise");

    expect("market.start", number("market.start") >= 65.0 && number("market.start") <= 145.0,
           "rivals only trade between 65 and 145");
    expect("market.minimum",
           number("market.minimum") <= number("market.start") && number("market.start") <= number("market.maximum"),
           "the price starts outside its bounds");
    expect("balance_curve.hp_attack_steps",
           economy["balance_curve"]["hp_attack_steps"].list().size() + 1 == rows("ages").size(),
           "there are nine steps from age to age");
}

void Rules::check_advances() {
    const Value::List &advances = documents["economy"]["age_up"].list();
    // Returns at once because the loop uses one index for both lists and would run past the ages
    // if there were more advances.
    if (advances.size() != rows("ages").size())
        return refuse("economy.json: age_up", int64_t(advances.size()), "there are ten ages");
    for (int32_t age = 0; age < int32_t(advances.size()); ++age) {
        const Value &advance = advances[size_t(age)];
        const auto fault = [&](const char *key, const std::string &why) {
            refuse("economy.json: age_up: " + advance["age"].text() + ": " + key, advance[key], why);
        };
        if (age_of(advance) != age) fault("age", "here stands " + rows("ages")[size_t(age)]["id"].text());
        // The first age is not advanced into, so its entry may be free and take no time. Going on
        // would also look up the age before it, at index -1.
        if (age == 0) continue;

        const double needed = advance["requires_current_age_buildings"].number();
        const Value &named = advance["required_building_ids"];
        if (advance["time"].number() <= 0.0) fault("time", "takes no time");
        if (free_of_charge(advance["cost"])) fault("cost", "costs nothing");
        if (needed <= 0.0) fault("requires_current_age_buildings", "asks for no building");
        if (named.list().empty()) fault("required_building_ids", "names no building");
        // The bound is 2 and not STONE because an age is paid for in the one before: the price of
        // age 2 is gathered in age 1, when food and wood are all that is open.
        if (age <= 2 && !only_food_and_wood(advance["cost"])) fault("cost", "needs what nobody can gather yet");

        const Value &plan = documents["plans"]["ages"][rows("ages")[size_t(age - 1)]["id"].text()];
        double open_kinds = 0.0;
        double planned = 0.0;
        for (const Value &id : named.list()) {
            if (age_of(row("buildings", id.text())) >= age)
                fault("required_building_ids", id.text() + " can't be built before");
            // A building can be old enough and yet no longer open, so this is counted apart from
            // its own age. Both sums count names: with 2 needed, three named and one of them in
            // the plan of the age before, planned is 1 and is refused.
            open_kinds += open(id.text(), age - 1);
            planned += lists(plan["build_priorities"], id.text());
        }
        if (open_kinds < needed) fault("required_building_ids", "too few of them can still be built in the age before");
        if (planned < needed)
            fault("requires_current_age_buildings",
                  "rivals plan only " + std::to_string(int(planned)) + " of these buildings");
        if (lists(named, "settlement") && !lists(named, "town_centre"))
            fault("required_building_ids", "a settlement that has grown into a town centre no longer counts");
        // Each of the two adds 1 if it is named, so with both of them the age may ask for 2
        // buildings at most, and with one of them for 1.
        if (age == 2 && needed > double(lists(named, "barracks") + lists(named, "settlement")))
            fault("requires_current_age_buildings", "one barracks and one settlement must be enough");
    }
}
