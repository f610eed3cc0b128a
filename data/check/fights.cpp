#include <algorithm>

#include "data/age_curve.h"
#include "data/check/rules.h"
#include "data/counter_pick.h"
#include "data/damage.h"

namespace {

bool has_role(const Value &unit, std::string_view roles) { return has_word(roles, unit["role"].text()); }

// Below this a blow isn't worth choosing the victim for.
double worth(const Value &victim) { return std::max(0.5, victim["hit_points"].number() / 40.0); }

}  // namespace

void Rules::check_fights(std::vector<std::string> &warnings) {
    Ages by_age(rows("ages").size());
    for (const Value &unit : rows("units")) by_age[size_t(age_of(unit))].push_back(&unit);
    check_blows(by_age);
    check_razing(by_age);

    struct Pair {
        const char *winner, *loser;
        size_t last_age;
    };
    constexpr Pair PAIRS[] = {
        {"ranged", "melee", 5},   {"ranged", "anti_mounted", 5},  {"melee", "anti_mounted", 5},
        {"melee", "scout", 5},    {"scout", "ranged", 5},         {"anti_mounted", "mounted", 5},
        {"mounted", "ranged", 5}, {"anti_tank", "heavy_tank", 9},
    };
    for (const Pair &pair : PAIRS)
        for (size_t age = 0; age <= pair.last_age && age < by_age.size(); ++age)
            for (const Value *winner : by_age[age])
                for (const Value *loser : by_age[age]) {
                    if (!has_role(*winner, pair.winner) || !has_role(*loser, pair.loser)) continue;
                    const double ratio = CounterPick::ratio(*winner, *loser, documents["counters"]);
                    if (ratio < 1.1)
                        warnings.push_back("units.json: " + (*winner)["id"].text() + ": should beat " +
                                           (*loser)["id"].text() + " at equal price, but is " + std::to_string(ratio) +
                                           " times as strong");
                }
}

// Everybody can hurt somebody of his age, and be hurt.
void Rules::check_blows(const Ages &by_age) {
    const Value &counters = documents["counters"];
    const auto hurts = [&](const Value &attacker, const Value &victim) { return Damage::hit(attacker, victim, counters) >= worth(victim); };
    for (const Value &unit : rows("units")) {
        const size_t age = size_t(age_of(unit));
        const std::vector<const Value *> &peers = by_age[age];
        const auto fault = [&](const char *key, const std::string &why) { refuse("units", unit, key, why); };

        if (std::none_of(peers.begin(), peers.end(), [&](const Value *peer) { return hurts(*peer, unit); }))
            fault("hit_points", "nobody of its age can hurt it");
        if (unit["attack"].number() == 0.0 || unit["weapon"].text() == "ram") continue;
        if (std::none_of(peers.begin(), peers.end(),
                         [&](const Value *peer) { return peer != &unit && hurts(unit, *peer); }))
            fault("attack", "hurts nobody of its age");
        if (has_role(unit, "melee ranged anti_mounted scout mounted area_infantry"))
            for (const Value *peer : peers) {
                const bool on_foot = (*peer)["rig_kind"].text() == "human";
                const bool rider_scout = (*peer)["rig_kind"].text() == "mounted" && has_role(*peer, "scout");
                if ((on_foot || rider_scout) && !hurts(unit, *peer))
                    fault("attack", "can't hurt " + (*peer)["id"].text());
            }
        if (has_role(unit, "melee ranged") && age + 2 < by_age.size())
            for (const Value *later : by_age[age + 2])
                if (has_role(*later, "melee ranged citizen") && Damage::hit(unit, *later, counters) <= 0.5)
                    fault("attack", "is helpless against " + (*later)["id"].text() + ", two ages later");
    }
}

// A rival leaves a building alone that one soldier would need longer for.
void Rules::check_razing(const Ages &by_age) {
    constexpr double RAZE_SECONDS = 600.0;
    for (size_t age = 0; age < by_age.size(); ++age) {
        const Value &id = rows("ages")[age]["id"];
        const Value &weights = documents["plans"]["ages"][id.text()]["army_weights"];
        const double scale = AgeCurve::scale(documents["economy"], int32_t(age));
        const auto razes = [&](const Value *unit) {
            if (!(weights[(*unit)["role"].text()].number() > 0.0)) return false;
            for (const char *name : {"house", "barracks", "town_centre"}) {
                Value building = row("buildings", name);
                for (const char *armour : {"armour", "armour_melee", "armour_missile"})
                    if (Value *found = building.as<Value::Dict>()->find(armour)) *found = found->number() * scale;
                const double blow = Damage::hit(*unit, building, documents["counters"]);
                if (!(building["hit_points"].number() <= RAZE_SECONDS * blow / (*unit)["cooldown"].number()))
                    return false;
            }
            return true;
        };
        if (std::none_of(by_age[age].begin(), by_age[age].end(), razes))
            refuse("units.json: " + id.text(), Value(),
                   "no soldier that rivals train razes a house, a barracks and a town centre within 600 s each");
    }
}
