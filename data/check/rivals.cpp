/*
 * Checks what the rivals play by: a plan for each age, the personalities and the openings.
 * check_rivals holds the plans against ages.json and walks the ages by index, handing each plan to
 * check_plan, which compares it with the units, buildings and prices of the game. check_openings
 * then looks at the gather splits that openings bring along. Both reach check_split, so a split in
 * an opening obeys the same rules as one in a plan.
 */
#include <algorithm>

#include "data/check/rules.h"

void Rules::check_rivals() {
    const Value &plans = documents["plans"];
    const Value::List &ages = rows("ages");
    Value::List age_ids;
    for (const Value &age : ages) age_ids.push_back(age["id"]);
    // Compares whole lists, so a missing age is refused as much as a changed order.
    if (plans["age_order"] != Value(age_ids)) refuse("plans.json: age_order", plans["age_order"], "differs from ages.json");
    if (plans["level_order"] != Value(Value::List{"easy", "standard", "hard"}))
        refuse("plans.json: level_order", plans["level_order"], "goes from easy to hard");

    for (int32_t age = 0; age < int32_t(ages.size()); ++age) {
        const std::string &id = ages[size_t(age)]["id"].text();
        const Value &plan = plans["ages"][id];
        if (plan.is_null()) refuse("plans.json: ages: " + id, Value(), "is missing");
        else check_plan(id, age, plan);
    }

    const Value &personalities = documents["personalities"];
    for (const Value &name : personalities["order"].list())
        if (!personalities[name.text()].is<Value::Dict>()) refuse("personalities.json: order", name, "has no entry");

    check_openings();
}

void Rules::check_plan(const std::string &id, int32_t age, const Value &plan) {
    const auto fault = [&](const char *key, const std::string &why) { refuse("plans.json: " + id + ": " + key, plan[key], why); };
    check_split("plans.json: " + id + ": gather_split", plan["gather_split"], age);
    for (const Value &building : plan["build_priorities"].list())
        if (!open(building.text(), age)) fault("build_priorities", building.text() + " can't be built in this age");

    const Value::List &production = plan["production_order"].list();
    bool soldier = false;
    // Only units of the plan's own age may stand here, not older ones. Whatever isn't a citizen
    // counts as a soldier, even a trader or a fishing boat.
    for (const Value &unit : production) {
        const Value &found = row("units", unit.text());
        if (age_of(found) != age) fault("production_order", unit.text() + " is of another age");
        soldier |= found["role"].text() != "citizen";
    }
    if (production.empty() || row("units", production[0].text())["role"].text() != "citizen")
        fault("production_order", "starts without a citizen");
    if (!soldier) fault("production_order", "has no soldier");

    const Value::List &waves = plan["wave_thresholds"].list();
    if (waves.size() < 4) fault("wave_thresholds", "has fewer than four waves");
    else if (waves[0].number() < 6.0) fault("wave_thresholds", "starts below 6");
    if (plan["recovery_seconds"].number() < 15.0) fault("recovery_seconds", "is below 15");
    // With a limit of 150 the bound is 75: a target of 75 passes, 76 doesn't.
    if (plan["citizen_target"].number() > documents["economy"]["match_population_limit"].number() / 2.0)
        fault("citizen_target", "leaves less than half of the population for soldiers");

    // age_up has an entry for the first age too, so entry age + 1 holds the price of leaving this
    // age. The plan for age 0 is measured against entry 1.
    const Value &advance = documents["economy"]["age_up"].at(size_t(age) + 1);
    for (const Value::Entry &amount : plan["age_reserve"].dict())
        if (amount.value.number() > advance["cost"][amount.key].number())
            fault("age_reserve", "keeps back more " + amount.key + " than the next age costs, so nothing is ever trained");

    bool rearms_soldiers = false;
    for (const Value &purchase : plan["purchases"].list())
        rearms_soldiers |= purchase["action"].text() == "rearm" && purchase["line"].text() != "citizen";
    if (!rearms_soldiers) fault("purchases", "never rearm: old soldiers for the whole match");

    // A weight of 0 asks for nothing. Above 0 there must be a unit with exactly that role and of
    // exactly this age; one from an earlier age doesn't count.
    for (const Value::Entry &weight : plan["army_weights"].dict()) {
        const auto fits = [&](const Value &unit) { return unit["role"].text() == weight.key && age_of(unit) == age; };
        if (weight.value.number() > 0.0 && std::none_of(rows("units").begin(), rows("units").end(), fits))
            fault("army_weights", "no " + weight.key + " unit is of this age");
    }
}

// How the citizens are spread over what there is to gather.
void Rules::check_split(const std::string &place, const Value &split, int32_t age) {
    double total = 0.0;
    for (const Value::Entry &share : split.dict()) total += share.value.number();
    // Compared exactly, which suits whole shares, as they add up without rounding. The report cuts
    // off the fraction: a total of 99.5 reads as 99.
    if (total != 100.0) refuse(place, split, "adds up to " + std::to_string(int(total)) + ", not 100");
    if (age <= 1 && !only_food_and_wood(split)) refuse(place, split, "sends citizens to mines that are not open yet");
}

void Rules::check_openings() {
    const Value &openings = documents["openings"];
    // The same maps stand in WORDS in forms.cpp, and a map added to one list needs adding to the
    // other. The count must be 1: at 0 a map belongs to no group, at 2 it would have two sets of
    // openings.
    for (const std::string &map : words_of("continental highlands plains forest great_rivers coast mediterranean arena "
                                           "black_forest gold_rush islands team_islands nomad")) {
        int groups = 0;
        for (const Value::Entry &group : openings["groups"].dict()) groups += lists(group.value, map);
        if (groups != 1) refuse("openings.json: groups: " + map, groups, "is in no group or in several");
    }
    for (const Value::Entry &group : openings["groups"].dict()) {
        const Value &openers = openings["openings"][group.key];
        Value::List names = documents["personalities"]["order"].list();
        names.push_back("none");
        for (const Value &name : names)
            if (openers[name.text()].is_null()) refuse("openings.json: " + group.key, name, "has no openings");
        // Below the opener and the start age lies a part of a plan for each age named there. It
        // may lack the split, and then there is nothing to check. The age for check_split comes
        // from the innermost key, not from the start age.
        for (const Value::Entry &opener : openers.dict())
            for (const Value::Entry &start : opener.value.dict())
                for (const Value::Entry &age : start.value.dict())
                    if (const Value &split = age.value["gather_split"]; !split.is_null())
                        check_split("openings.json: " + group.key + ": " + opener.key + ": " + start.key + ": " + age.key + ": gather_split", split,
                                    age_index(age.key));
    }
}
