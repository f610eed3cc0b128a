/*
 * Cross-checks the unit table against ages, buildings, counters, upgrades, bodies, economy and
 * wildlife, and hands a broken rule to refuse() with the row, the key and a reason. check_units()
 * leads into the rest: ages first, then the rules about single units, then weapons, lines,
 * training, bodies and wildlife. Links are compared from both ends, as between units and buildings
 * or between upgrades_to and the rearming rows. The training check goes beyond single rows: it
 * plays through starting ages, later ages and rearmings with a small model of what a side may
 * train.
 */
#include <algorithm>
#include <cmath>
#include <set>

#include "data/check/rules.h"

namespace {

constexpr int32_t STONE = 1, BRONZE = 2;

// The rules make exceptions for it: its building needn't be open in its age, Training::allowed()
// turns it down in any age, and a unit that follows it doesn't wait for a rearming.
constexpr const char *HIDDEN_UNIT = "chariot";  // a link between two lines that no building offers

bool unarmed(const Value &unit) { return has_word("trader fishing_boat transport", unit["role"].text()); }
bool ship_role(const Value &unit) { return has_word("fishing_boat transport warship", unit["role"].text()); }

// Land, water or air.
int domain_of(const Value &unit) {
    const std::string &rig = unit["rig_kind"].text();
    return rig == "ship" ? 1 : rig == "plane" ? 2 : 0;
}

// Blows come in steps of 0.1 s. Some tenths are a little more as a 32-bit number, and the blow waits one step longer.
bool lengthened(double cooldown) {
    // 0.8 becomes 0.80000001 as a float, so the left side rounds up to 9 steps while the right
    // side gives 8, and the value is refused. 1.5 is exact in both forms and gives 15 on both
    // sides. The 1e-6 keeps tiny errors of the double product from adding a step on the right,
    // which would hide a lengthened blow.
    return std::ceil(double(float(cooldown)) / 0.1) > std::ceil(cooldown * 10.0 - 1e-6);
}

}  // namespace

void Rules::check_units() {
    check_ages();
    for (const Value &unit : rows("units")) {
        const std::string &id = unit["id"].text();
        const std::string &role = unit["role"].text();
        const int32_t age = age_of(unit);
        const auto fault = [&](const char *key, const std::string &why) { refuse("units", unit, key, why); };

        if (free_of_charge(unit["cost"])) fault("cost", "costs nothing");
        // Covers the first two ages, 0 and 1.
        if (age <= STONE && !only_food_and_wood(unit["cost"])) fault("cost", "needs what nobody can gather yet");
        // The written speed is multiplied by the movement pace, as Content does for its speed
        // column. With a pace of 0.65 a written 30 gives 19.5 and passes, while 31 gives 20.15 and
        // is refused.
        if (unit["speed"].number() * documents["economy"]["pace"]["movement"].number() >= 20.0)
            fault("speed", "is too fast: 20 m/s or more on the ground");
        if (lengthened(unit["cooldown"].number())) fault("cooldown", "lasts a step longer than written");
        // Comparing two truths with != catches both mistakes at once: a transport without
        // capacity, and capacity on any other role. The gather_rate and ship rules below work the
        // same way.
        if ((role == "transport") != (unit["transport_capacity"].number() > 0.0))
            fault("transport_capacity", "belongs to transports, to all of them and to nobody else");
        if ((role == "fishing_boat") != (unit["gather_rate"].number() > 0.0))
            fault("gather_rate", "belongs to fishing boats, to all of them and to nobody else");
        if (ship_role(unit) != (domain_of(unit) == 1))
            fault("role", "is a ship's, or lacks one: rig_kind " + unit["rig_kind"].text());
        // Only a list that is written out and empty is refused. A unit whose targets aren't a list
        // passes here.
        if (unit["targets"].is<Value::List>() && unit["targets"].list().empty()) fault("targets", "may hurt nobody");
        // A borrowed look may go one step and no further: the model must have the same rig_kind
        // and no looks_like of its own. If no unit row is found for the name, there is nothing to
        // compare.
        if (const Value &model = row("units", unit["looks_like"].text()); !model.is_null())
            if (model["rig_kind"] != unit["rig_kind"] || !model["looks_like"].is_null())
                fault("looks_like", "is of another rig_kind, or looks like somebody else again");
        if (unit["special"].text().ends_with('.')) fault("special", "gets its full stop when it is shown");
        if (unit["description"].text().size() > 85) fault("description", "is cut after 85 letters");

        // First half of a two-way check: the building that the unit names must list it under
        // trains. The loop over the buildings below is the other half, and finds a building that
        // lists a unit which names a different one.
        if (!lists(row("buildings", unit["building"].text())["trains"], id))
            fault("building", "doesn't train it: see \"trains\" in buildings.json");
        if (id != HIDDEN_UNIT && !open(unit["building"].text(), age)) fault("building", "can't be built in its age");
    }
    for (const Value &building : rows("buildings"))
        for (const Value &unit : building["trains"].list())
            if (row("units", unit.text())["building"] != building["id"])
                refuse("buildings", building, "trains", unit.text() + " is trained somewhere else");

    check_weapons();
    check_lines();
    check_training();
    check_bodies();
    check_wildlife();
}

// The order of this table is the numbering of the ages that the other checks count with, so STONE
// = 1 and BRONZE = 2 rely on it. A new age has to be entered here as well as in the document.
void Rules::check_ages() {
    struct Age {
        const char *id, *name, *look;
    };
    constexpr Age AGES[] = {
        {"prehistoric", "Prehistoric", "dawn"},
        {"stone", "Stone", "dawn"},
        {"bronze", "Bronze", "bronze"},
        {"iron", "Iron", "iron"},
        {"middle", "Middle Ages", "imperial"},
        {"gunpowder", "Gunpowder", "imperial"},
        {"industrial", "Industrial", "industrial"},
        {"worldwar", "World War", "industrial"},
        {"modern", "Modern", "industrial"},
        {"future", "Future", "future"},
    };
    const Value::List &ages = rows("ages");
    // Leaves at once on a wrong count, because the loop below uses one index for both the rows and
    // AGES and would run past the shorter one.
    if (ages.size() != std::size(AGES)) return refuse("ages.json", int64_t(ages.size()), "there are ten ages");
    for (size_t i = 0; i < ages.size(); ++i) {
        if (ages[i]["id"].text() != AGES[i].id) refuse("ages", ages[i], "id", std::string("here stands ") + AGES[i].id);
        if (ages[i]["name"].text() != AGES[i].name)
            refuse("ages", ages[i], "name", std::string("its name is ") + AGES[i].name);
        if (ages[i]["building_look"].text() != AGES[i].look)
            refuse("ages", ages[i], "building_look", std::string("its look is ") + AGES[i].look);
    }
    for (int32_t age = 0; age < int32_t(ages.size()); ++age) {
        // A citizen counts only for the age it belongs to, so both an age without one and an age
        // with two are refused.
        const auto citizen = [&](const Value &unit) { return unit["role"].text() == "citizen" && age_of(unit) == age; };
        if (std::count_if(rows("units").begin(), rows("units").end(), citizen) != 1)
            refuse("ages", ages[size_t(age)], "id", "needs exactly one kind of citizen");
    }
}

void Rules::check_weapons() {
    const Value &counters = documents["counters"];
    const Value &timing = counters["attack_timing"];
    // Gathers the weapons of the armed units during the loop, so that the last loop can find
    // entries of blow_class that no unit uses.
    std::set<std::string> carried;
    for (const Value &unit : rows("units")) {
        const std::string &weapon = unit["weapon"].text();
        const auto fault = [&](const char *key, const std::string &why) { refuse("units", unit, key, why); };
        if (weapon != unit["attack_type"].text())
            fault("weapon", "is not what it fights with: " + unit["attack_type"].text());
        // Unarmed units must have neither a weapon nor an attack above zero, and then skip the
        // rest, since range, family and wind-up mean nothing without a weapon. An armed role that
        // lacks either one is refused and skipped for the same reason.
        if (unarmed(unit)) {
            if (!weapon.empty() || unit["attack"].number() > 0.0) fault("attack", "this role is unarmed");
            continue;
        }
        if (weapon.empty() || unit["attack"].number() == 0.0) {
            fault("attack", "this role is armed");
            continue;
        }
        carried.insert(weapon);
        if (weapon == "bite") fault("weapon", "belongs to animals");
        const double range = unit["range"].number();
        // The condition picks one of two ranges: a blow needs 0.9 to 4.0 with both ends allowed,
        // anything else needs more than 4.0. A range of exactly 4.0 is therefore right for a blow
        // and wrong for a shot.
        if (blow_weapon(weapon) ? range < 0.9 || range > 4.0 : range <= 4.0)
            fault("range", "blows reach 0.9 to 4 m, everything else farther");
        if (counters["multipliers"][weapon].is_null()) fault("weapon", "has no multipliers");
        const std::string &family = timing["family"][weapon].text();
        if (family.empty()) fault("weapon", "has no family");
        // The wind-up is looked up through the weapon's family, not the weapon itself. A wind-up
        // as long as the cooldown still passes.
        if (timing["wind_up_seconds"][family].number() > unit["cooldown"].number())
            fault("cooldown", "is shorter than its wind-up");
        // Works in one direction only: a charge weapon needs a mounted unit, but a mounted unit
        // may carry something else.
        if (!counters["blow_weight"]["charge_weapons"][weapon].is_null() && unit["armour_class"].text() != "mounted")
            fault("weapon", "only riders charge");
    }
    // Bite is left out because it belongs to animals, which stand in the wildlife document and not
    // among the units walked above.
    for (const Value::Entry &weapon : counters["blow_class"].dict())
        if (weapon.key != "bite" && !carried.contains(weapon.key)) refuse("units.json", weapon.key, "nobody carries this weapon");
}

void Rules::check_lines() {
    const Value &upgrades = documents["upgrades"];
    const int32_t last_age = int32_t(rows("ages").size()) - 1;
    const auto line_of = [&](const Value &unit) -> const Value & {
        const Value::List &lines = upgrades["lines"].list();
        return *std::find_if(lines.begin(), lines.end(), [&](const Value &line) { return line["id"] == unit["line"]; });
    };

    for (const Value &unit : rows("units")) {
        const std::string &id = unit["id"].text();
        int lines = 0;
        for (const Value &line : upgrades["lines"].list()) lines += lists(line["units"], id);
        // Two steps tie a unit to its line: exactly one line may list it, and that line must be
        // the one in its own "line" key. The second step is tried only when the count is right.
        if (lines != 1) refuse("units", unit, "line", "stands in " + std::to_string(lines) + " upgrade lines, not in one: see upgrades.json");
        else if (!lists(line_of(unit)["units"], id)) refuse("units", unit, "line", "doesn't list it: see upgrades.json");

        const std::string &next = unit["upgrades_to"].text();
        int rearmings = 0;
        // Counts the rows that lead from this unit to its successor. Exactly one is demanded
        // further down: with none the upgrade could not be bought, and with two it would be there
        // twice.
        for (const Value &rearming : upgrades["rearming"].list())
            rearmings += rearming["from"].text() == id && rearming["to"].text() == next;
        if (next.empty()) {
            // A unit without a successor needs a reason to end before the last age: either
            // line_lasts on the unit or a retirement on its line. In the last age no reason is
            // needed.
            const bool ends = !line_of(unit)["retirement"].is_null();
            if (age_of(unit) < last_age && !unit["line_lasts"].boolean() && !ends)
                refuse("units", unit, "upgrades_to", "the line ends early without line_lasts or a retirement");
            continue;
        }
        const Value &to = row("units", next);
        if (to["line"] != unit["line"]) refuse("units", unit, "upgrades_to", "leaves the line " + unit["line"].text());
        // Ages must rise strictly along upgrades_to, which also rules out circles: a chain that
        // came back to its start would need an age later than itself.
        if (age_of(to) <= age_of(unit)) refuse("units", unit, "upgrades_to", "is of no later age");
        if (domain_of(to) != domain_of(unit))
            refuse("units", unit, "upgrades_to", "changes between land, water and air");
        if (rearmings != 1)
            refuse("units", unit, "upgrades_to", "has " + std::to_string(rearmings) + " rearming rows in upgrades.json, not one");
    }

    // Members of a line must be listed by age, but neighbours may share one: ages 1, 3, 3, 5 pass,
    // while 1, 3, 2 is refused at the third unit.
    for (const Value &line : upgrades["lines"].list()) {
        const Value::List &units = line["units"].list();
        for (size_t i = 1; i < units.size(); ++i)
            if (age_of(row("units", units[i].text())) < age_of(row("units", units[i - 1].text())))
                refuse("upgrades.json: " + line["id"].text() + ": units", units[i],
                       "stands behind a unit of a later age");
    }

    const Value::List &rearmings = upgrades["rearming"].list();
    // The way back from the rearming rows to the units. The loop above made sure that an upgrade
    // has its one row; this one makes sure that a row stands for a real upgrade and repeats the
    // line, age and building of the unit it leads to.
    for (const Value &rearming : rearmings) {
        const Value &from = row("units", rearming["from"].text());
        const Value &to = row("units", rearming["to"].text());
        const auto fault = [&](const char *key, const std::string &why) { refuse("upgrades", rearming, key, why); };
        if (from["upgrades_to"] != to["id"]) fault("to", "is not what " + from["id"].text() + " upgrades to");
        if (rearming["line"] != to["line"]) fault("line", to["id"].text() + " is of another line");
        if (rearming["age"] != to["age"]) fault("age", to["id"].text() + " is of another age");
        if (rearming["building"] != to["building"]) fault("building", to["id"].text() + " is trained somewhere else");
        // Rows with the same line and age are bought together, so they must share a building. A
        // row also meets itself here, which does no harm, as its building equals itself.
        for (const Value &other : rearmings)
            if (other["line"] == rearming["line"] && other["age"] == rearming["age"] &&
                other["building"] != rearming["building"])
                fault("building", "is bought together with " + other["id"].text() + ", at another building");
    }

    const Value &improvements = upgrades["improvements"];
    const Value five = Value::List{"attack", "hit_points", "armour", "speed", "range"};
    if (improvements["attributes"] != five)
        refuse("upgrades.json: improvements: attributes", improvements["attributes"], "are other than the five");
    // There must be at least as many prices as points: a maximum of 10 needs 10 entries. Spare
    // prices are accepted.
    if (improvements["point_costs"].list().size() < size_t(improvements["max_points_per_unit_type"].number()))
        refuse("upgrades.json: improvements: point_costs", int64_t(improvements["point_costs"].list().size()),
               "some points have no price");
}

namespace {

// What a side may train: the rules that orders are checked with, for a side that owns every rearming up to an age.
class Training {
public:
    Training(const Value::List &units, const Value &rearmings, const std::vector<int32_t> &ages)
        : units(units), ages(ages) {
        for (const Value &rearming : rearmings.list())
            links.push_back({place(rearming["from"].text()), place(rearming["to"].text())});
        hidden = place(HIDDEN_UNIT);
    }

    // `age` is the age the side is in, `rearmed` the age up to which it has bought. Take A of age
    // 1 that upgrades to B of age 3, and a side in age 3: with rearmed 1 it trains A while B
    // waits, and with rearmed 3 it trains B and A is gone.
    bool allowed(size_t unit, int32_t age, int32_t rearmed) const {
        if (unit == hidden || ages[unit] > age) return false;
        // A unit at the end of its line can be trained in its own age only, unless line_lasts is
        // set.
        if (ages[unit] < age && units[unit]["upgrades_to"].text().empty() && !units[unit]["line_lasts"].boolean())
            return false;
        bool waits = false;
        bool reached = false;
        for (const Link &link : links) {
            const bool bought = ages[link.to] <= rearmed;
            if (link.from == unit && bought) return false;
            // A link from the hidden unit is passed over, because nobody can own that unit to
            // rearm it. A successor with no other link into it is free as soon as its age comes.
            if (link.to == unit && link.from != hidden) (bought ? reached : waits) = true;
        }
        return reached || !waits;
    }
    // The member of a unit's line that the side has come to.
    size_t current(size_t unit, int32_t rearmed) const {
        // One pass follows at most one link, and a chain can't be longer than the number of links.
        // The bound therefore reaches the end of any chain and still stops if the links form a
        // circle.
        for (size_t steps = 0; steps < links.size(); ++steps)
            for (const Link &link : links)
                if (link.from == unit && ages[link.to] <= rearmed) {
                    unit = link.to;
                    break;
                }
        return unit;
    }
    // The member that a side gets when it starts in an age.
    size_t member(size_t unit, int32_t age) const {
        // The walk goes through the hidden unit but doesn't return it as a successor. If X of age
        // 1 leads to the hidden unit of age 2 and that to Y of age 3, age 2 still gives X and age
        // 3 gives Y.
        size_t best = unit;
        while (!units[unit]["upgrades_to"].text().empty()) {
            const size_t next = place(units[unit]["upgrades_to"].text());
            if (ages[next] > age || ages[next] <= ages[unit]) break;  // a circle is refused elsewhere
            unit = next;
            if (unit != hidden) best = unit;
        }
        return best;
    }
    // An id that no unit has gives units.size(), one past the last index, so the result can be
    // used as an index only for a known id. As `hidden`, that value simply matches no unit.
    size_t place(const std::string &id) const {
        return size_t(
            std::find_if(units.begin(), units.end(), [&](const Value &unit) { return unit["id"].text() == id; }) -
            units.begin());
    }

private:
    struct Link {
        size_t from, to;
    };
    const Value::List &units;
    const std::vector<int32_t> &ages;
    std::vector<Link> links;
    size_t hidden;
};

}  // namespace

void Rules::check_training() {
    std::vector<int32_t> ages;
    for (const Value &unit : rows("units")) ages.push_back(age_of(unit));
    const Training training(rows("units"), documents["upgrades"]["rearming"], ages);
    const int32_t last_age = int32_t(rows("ages").size()) - 1;

    struct Need {
        const char *name;
        const char *roles;
        int32_t from_age;
    };
    constexpr Need NEEDS[] = {
        {"citizen", "citizen", 0},    {"soldier", "melee ranged", 0},
        {"scout", "scout", 0},        {"fishing boat", "fishing_boat", STONE},
        {"trader", "trader", BRONZE}, {"transport", "transport", BRONZE},
    };
    // Tries each starting age with each age from there on, and two extremes of rearming: nothing
    // since the start, or everything so far. With ten ages that makes 55 pairs, and 660 questions
    // for the six needs.
    for (int32_t start = 0; start <= last_age; ++start)
        for (int32_t age = start; age <= last_age; ++age)
            for (const Need &need : NEEDS)
                for (const int32_t rearmed : {start, age}) {
                    // Before from_age the need counts as met, so nothing is searched: a fishing
                    // boat isn't asked for in age 0, nor a trader in ages 0 and 1.
                    bool found = age < need.from_age;
                    for (size_t i = 0; i < ages.size() && !found; ++i)
                        found =
                            has_word(need.roles, rows("units")[i]["role"].text()) && training.allowed(i, age, rearmed);
                    if (!found)
                        refuse("units.json: " + rows("ages")[size_t(age)]["id"].text(), Value(),
                               std::string("no ") + need.name + " can be trained by a side that started in " +
                                   rows("ages")[size_t(start)]["id"].text() + " and rearmed " +
                                   (rearmed == age ? "everything" : "nothing"));
                }

    const Value &economy = documents["economy"];
    double starting = 0.0;
    for (const Value::Entry &entry : economy["starting_units"].dict()) {
        starting += entry.value.number();
        for (int32_t start = 0; start <= last_age; ++start) {
            // Two walks must agree: member() follows upgrades_to, while current() follows the
            // rearming links bought up to the starting age. The unit they meet at must also be
            // trainable at that moment, or the side couldn't replace what it started with.
            const size_t member = training.member(training.place(entry.key), start);
            if (!training.allowed(member, start, start) || training.current(training.place(entry.key), start) != member)
                refuse(
                    "economy.json: starting_units: " + entry.key, rows("units")[member]["id"],
                    "can't be trained by a side that starts with it, in " + rows("ages")[size_t(start)]["id"].text());
        }
    }
    const Value &town_centre = row("buildings", "town_centre");
    // With 4 starting units the town centre must hold at least 9.
    if (town_centre["population"].number() < starting + 5.0)
        refuse("buildings", town_centre, "population", "leaves no room for five more than the starting units");
    if (town_centre["population"].number() != economy["starting_population_capacity"].number())
        refuse("buildings", town_centre, "population", "differs from the economy's starting_population_capacity");
}

void Rules::check_bodies() {
    const Value &bodies = documents["bodies"];
    const Value &timing = documents["counters"]["attack_timing"];
    struct Body {
        double side, span;
    };
    // The radius is taken from the most exact source that has one: the unit, its class, the
    // default, and at last 0.4. A long body then replaces the side with metres of its own or with
    // shares of that radius; without either, half stays 0 and span equals side.
    const auto body_of = [&](const Value &unit) {
        const std::string &armour_class = unit["armour_class"].text();
        const double radius = bodies["radius_by_unit"][unit["id"].text()].number(
            bodies["radius_by_class"][armour_class].number(bodies["default_radius_m"].number(0.4)));
        double side = radius;
        double half = 0.0;
        if (const Value &metres = bodies["long"]["metres_by_unit"][unit["id"].text()]; !metres.is_null()) {
            side = metres["side"].number();
            half = metres["half"].number();
        } else if (const Value &share = bodies["long"]["share_by_class"][armour_class]; !share.is_null()) {
            side = radius * share["side"].number();
            half = radius * share["half"].number();
        }
        // The half length adds to the span only up to the side. A radius of 0.5 with shares of 0.8
        // and 1.6 gives side 0.4 and half 0.8, and so a span of 0.8, not 1.2.
        return Body{side, side + std::min(half, side)};
    };
    // Must be complete before the transports are checked, since the widest land unit decides how
    // long a transport may be. If it measures 0.9, the span has to stay below 2.6.
    double widest = 0.0;
    for (const Value &unit : rows("units")) {
        if (domain_of(unit) != 0) continue;
        widest = std::max(widest, body_of(unit).side);
        if (body_of(unit).side >= 1.0)
            refuse("units", unit, "armour_class", "is too wide in bodies.json for gates and gaps of one cell");
    }
    for (const Value &unit : rows("units"))
        if (unit["role"].text() == "transport" && body_of(unit).span + widest >= 3.5)
            refuse("units", unit, "armour_class", "is so long in bodies.json that nobody can board");

    // Contact is decided by family, so a family can't mix blows with other weapons: whichever way
    // it is listed, one of its weapons would be refused.
    for (const Value::Entry &weapon : timing["family"].dict())
        if (blow_weapon(weapon.key) != lists(bodies["contact_families"], weapon.value.text()))
            refuse("bodies.json: contact_families", bodies["contact_families"],
                   "holds the families of blows and no others: " + weapon.key + " is " + weapon.value.text());
    if (documents["terrain_rules"]["sight_from_height"]["cap_metres"].number() > 6.0)
        refuse("terrain_rules.json: sight_from_height: cap_metres",
               documents["terrain_rules"]["sight_from_height"]["cap_metres"], "is above 6");
}

void Rules::check_wildlife() {
    const Value &wildlife = documents["wildlife"];
    const Value::List &animals = wildlife["units"].list();
    // The count is tested first, so animals[0] is read only when there is exactly one.
    if (animals.size() != 1 || animals[0]["id"].text() != "wolf")
        refuse("wildlife.json: units", int64_t(animals.size()), "the wolf is the only animal");
    if (wildlife["dens"]["pack"].number() > 4.0)
        refuse("wildlife.json: dens: pack", wildlife["dens"]["pack"], "a den has four places");
    // check_weapons() walks only the units, so the animals' multipliers have to be checked here.
    for (const Value &animal : animals)
        if (documents["counters"]["multipliers"][animal["weapon"].text()].dict().empty())
            refuse("wildlife", animal, "weapon", "has no multipliers");
}
