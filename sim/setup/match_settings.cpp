/*
 * Turns loosely typed, named values into a MatchSettings and says whether a match can be made from
 * them. normalised() doesn't refuse anything: what it can't read gets a default. validate() then
 * answers with the first reason against the result and, where one seat is at fault, that seat. It
 * has to come second, because it indexes levels by seat and is_human() searches humans by halves,
 * and normalised() is what gives both their shape.
 */
#include "sim/setup/match_settings.h"

#include <algorithm>
#include <cstdlib>

#include "data/lists.h"
#include "engine/core/contains.h"
#include "engine/core/distinct.h"
#include "engine/core/numbers.h"
#include "mapgen/v1_maps.h"
#include "mapgen/v2_maps.h"
#include "sim/setup/match_setup.h"

std::optional<int64_t> whole_number(const Value &value) {
    if (const bool *truth = value.as<bool>()) return *truth ? 1 : 0;
    if (const int64_t *whole = value.as<int64_t>()) return *whole;
    if (const double *real = value.as<double>())
        return *real == *real ? std::optional(trunc_clamped(*real, -(int64_t(1) << 62), int64_t(1) << 62)) : std::nullopt;
    const std::string &text = value.text();
    // One sign may lead: for "-5" the search returns 1 and the digits are checked from there. For
    // "--5" it returns 2, so the check starts at 0, meets a sign and gives nothing, as it does for
    // "-" and "3.5".
    const size_t digits = text.find_first_not_of("+-") == 1 ? 1 : 0;
    if (digits == text.size() || text.find_first_not_of("0123456789", digits) != std::string::npos) return std::nullopt;
    return std::strtoll(text.c_str(), nullptr, 10);  // one that doesn't fit becomes the nearest that does
}

// Stops at the limits where a plain cast would wrap: 4294967298 sides would otherwise arrive as 2
// and pass validate().
static int32_t narrow(int64_t value) { return int32_t(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }

// One number a seat, or nothing.
static std::vector<int32_t> numbers(const Value &value, int32_t sides) {
    std::vector<int32_t> result;
    // An entry that is no number holds its place as -1, so the entries behind it still belong to
    // their own seats.
    for (const Value &entry : value.list()) result.push_back(narrow(whole_number(entry).value_or(-1)));
    if (const Value::Ints *column = value.as<Value::Ints>()) result = *column;
    if (int64_t(result.size()) != sides) result.clear();
    return result;
}

MatchSettings MatchSettings::normalised(const Value::Dict &given) {
    const auto value = [&](const char *name, const char *older = "") -> const Value & {
        static const Value NOTHING;
        const Value *found = given.find(name);
        if (!found && *older) found = given.find(older);
        return found ? *found : NOTHING;
    };
    const auto whole = [&](const Value &asked, int32_t fallback) { return narrow(whole_number(asked).value_or(fallback)); };
    const auto text = [&](const Value &asked, const std::string &fallback) { return asked.text(fallback); };

    MatchSettings s;
    // The number of sides comes first: the levels, the default size, the colours and the teams are
    // all measured against it.
    s.sides = whole(value("sides"), s.sides);
    s.human = whole(value("human", "player"), s.human);
    s.map = text(value("map", "map_type"), s.map);
    const std::string &rival_level = value("rival_level").text();
    s.levels = texts(value("levels"));
    // A list that doesn't fit the seats is replaced whole. With 3 sides, human 1 and rival_level
    // "hard" the result is hard, standard, hard. The clamp keeps an absurd number of sides from
    // asking for that much memory; validate() refuses the number later.
    if (int64_t(s.levels.size()) != s.sides) {
        s.levels.assign(size_t(std::clamp(s.sides, 0, MAX_SIDES)), rival_level.empty() ? "standard" : rival_level);
        if (s.human >= 0 && s.human < int32_t(s.levels.size())) s.levels[size_t(s.human)] = "standard";
    }
    s.map_version = whole(value("map_version"), s.map_version);
    s.size = whole(value("size"), size_for(s.sides, s.map_version));
    // The seed keeps its 64 bits, so that validate() can refuse one that is too large; narrowing
    // here would quietly change it into another.
    s.seed = whole_number(value("seed")).value_or(s.seed);
    s.bonus = text(value("bonus"), s.bonus);
    s.start_age = whole(value("start_age"), s.start_age);
    s.end_age = whole(value("end_age"), s.end_age);

    for (const Value &entry : value("humans").list())
        if (const int32_t seat = whole(entry, -1); seat >= 0) s.humans.push_back(seat);
    // The local player belongs to the humans even if the list left him out, and is often in it
    // already, hence the pass against duplicates.
    if (s.human >= 0) s.humans.push_back(s.human);
    make_distinct(s.humans);

    s.colour = whole(value("colour"), s.colour);
    s.colours = numbers(value("colours"), s.sides);
    std::vector<int32_t> sorted = s.colours;
    std::sort(sorted.begin(), sorted.end());
    const bool twice = std::adjacent_find(sorted.begin(), sorted.end()) != sorted.end();
    // One bad colour drops the list for every seat: {0, 3, 3} has a pair, and an unreadable entry
    // is -1 and sorts to the front.
    if (twice || (!sorted.empty() && (sorted.front() < 0 || sorted.back() >= COLOURS))) s.colours.clear();
    s.teams = numbers(value("teams"), s.sides);
    if (value("team_places").text() == "random" && s.map != "team_islands") s.team_places = "random";

    s.population_cap = whole(value("population_cap"), s.population_cap);
    s.resource_level = text(value("resource_level"), s.resource_level);
    if (const std::string &asked = value("landscape").text(); asked == "steppe" || asked == "winter") s.landscape = asked;
    s.reveal = text(value("reveal"), s.reveal);
    s.victory = text(value("victory"), s.victory);
    s.wildlife = value("wildlife").text() == "on";
    s.personalities = texts(value("personalities"));
    if (const Value::Bytes *packed = value("map_data").as<Value::Bytes>()) s.map_data.assign(packed->begin(), packed->end());
    s.map_data_size = whole_number(value("map_data_size")).value_or(0);
    return s;
}

int64_t MatchSettings::score_minutes(std::string_view victory) {
    if (!victory.starts_with("score_")) return 0;
    // "score_30" gives 30, "score_x" and "score_-5" give 0, which validate() refuses.
    // Setup::configure() multiplies by 600, so the upper limit keeps the product at 600 million,
    // within 32 bits.
    return std::clamp<int64_t>(whole_number(victory.substr(6)).value_or(0), 0, 1000000);
}

int32_t MatchSettings::size_for(int32_t sides, int32_t version) {
    if (version < MAP_VERSION) return sides == 2 ? 256 : 384;
    // In the present version 3 and 4 sides get 384, 5 and 6 get 640, 7 and 8 get 768. The last 384
    // only answers for a number of sides that validate() refuses anyway.
    return sides == 2 ? 256 : sides <= 4 ? 384 : sides <= 6 ? 640 : sides <= MAX_SIDES ? 768 : 384;
}

bool MatchSettings::legal_size(int32_t sides, int32_t size, int32_t version) {
    if (version >= MAP_VERSION) return V2Maps::supports(size, sides);
    return sides == 2 ? size == 256 || size == 384 : size == 384 && sides >= 2 && sides <= 4;
}

bool MatchSettings::is_human(int32_t seat) const { return std::binary_search(humans.begin(), humans.end(), seat); }

MatchSettings::Refusal MatchSettings::validate(int32_t ages) const {
    // This check must stay first: the loop over levels below is only in range for a legal number
    // of sides.
    if (sides < MIN_SIDES || sides > MAX_SIDES) return {"seat_count"};
    if (human < 0 || human >= sides) return {"human_seat", human};
    for (const int32_t seat : humans)
        if (seat >= sides) return {"human_seat", seat};
    const bool known = map_version >= MAP_VERSION ? V2Maps::knows(map) || map == V2Maps::RANDOM : V1Maps::knows(map);
    if (!known) return {"map_choice"};
    if (!legal_size(sides, size, map_version)) return {"size"};
    if (seed < 0 || seed > INT32_MAX) return {"seed"};
    if (!contains(REVEALS, reveal)) return {"reveal"};
    if (victory != "conquest" && score_minutes(victory) <= 0) return {"victory"};
    if (bonus != BONUS) return {"bonus"};
    for (int32_t seat = 0; seat < sides; ++seat) {
        std::string_view level = levels[size_t(seat)];
        // "hard:base" is compared as "hard". A person's seat is skipped, so its level may be
        // anything.
        if (level.ends_with(":base")) level.remove_suffix(5);
        if (!is_human(seat) && !contains(STRENGTHS, level)) return {"rival_level", seat};
    }
    if (const std::string_view reason = Setup::validate_age_range(start_age, end_age, ages); !reason.empty()) return {reason};
    // With a ladder of ten ages the range check has already ended at 9; this one matters for a
    // longer ladder.
    if (end_age > DRAWABLE_AGE_CEILING) return {"age_not_drawable"};
    if (!teams.empty() && std::count(teams.begin(), teams.end(), teams[0]) == sides) return {"one_team"};  // would have won at once
    return {};
}
