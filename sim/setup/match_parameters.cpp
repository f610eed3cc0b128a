#include "sim/setup/match_parameters.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "engine/core/letters.h"

namespace {

constexpr const char *MATCH_KEYS[] = {
    "seed",      "size",        "sides",          "human",          "player",    "map",       "map_type",   "map_version",
    "rival",     "rival_level", "levels",         "bonus",          "start_age", "end_age",   "colour",     "colours",
    "teams",     "team_preset", "population_cap", "resource_level", "landscape", "wildlife",  "reveal",     "victory",
    "team_places", "personalities", "humans",     "online",         "map_data",  "map_data_size"};

Value::List levels_of(const MatchSettings &s) { return Value::List(s.levels.begin(), s.levels.end()); }

}  // namespace

const Value::Dict MatchParameters::BENCHMARK{{"benchmark", "1"}, {"seed", 600},          {"size", 384},         {"sides", 4},
                                             {"rival", "hard"},  {"map", "continental"}, {"reveal", "visible"}, {"start_age", BENCHMARK_AGE}};

Value::Dict MatchParameters::with_saved_choices(Value::Dict asked, const Value::Dict &choices, int64_t random_seed, int32_t ages) {
    const Value *menu = asked.find("menu");
    if (!menu || menu->text() != "start") return asked;
    if (!choices.empty() && MatchSettings::normalised(choices).validate(ages).ok()) {
        for (const Value::Entry &choice : choices) {
            const bool named = choice.key == "human"    ? asked.contains("player")
                               : choice.key == "levels" ? asked.contains("rival") || asked.contains("rival_level")
                                                        : false;
            if (!named && !asked.contains(choice.key)) asked[choice.key] = choice.value;
        }
    }
    if (!asked.contains("seed")) asked["seed"] = random_seed;
    return asked;
}

MatchSettings MatchParameters::settings(const Value::Dict &asked, int32_t ages, bool lobby) {
    Value::Dict clean = asked;
    const auto whole = [&](const char *name, int64_t fallback) {
        const Value *value = asked.find(name);
        return value ? whole_number(*value).value_or(fallback) : fallback;
    };
    const auto text = [&](const char *name) { return asked.contains(name) ? asked.find(name)->text() : std::string(); };

    for (const char *name : {"map_type", "bonus", "personalities"}) clean.erase(name);  // not for launch parameters
    if (!lobby)
        for (const char *name : {"humans", "map_data", "map_data_size"}) clean.erase(name);
    for (const char *name : {"levels", "colours", "teams"})  // "1,2,1" on a command line
        if (Value *value = clean.find(name); value && value->is<std::string>()) {
            const std::vector<std::string> each = parts(value->text(), ',');
            *value = Value::List(each.begin(), each.end());
        }
    const int64_t sides = std::clamp<int64_t>(whole("sides", 2), MatchSettings::MIN_SIDES, MatchSettings::MAX_SIDES);
    clean["sides"] = sides;
    clean["human"] = std::clamp<int64_t>(whole("player", whole("human", 0)), 0, MatchSettings::MAX_SIDES - 1);
    std::string rival = asked.contains("rival") ? text("rival") : text("rival_level");
    const auto &known = MatchSettings::STRENGTHS;
    if (!contains(known, rival)) rival = "standard";
    clean["rival_level"] = rival;

    const int64_t ceiling = std::min<int64_t>(std::max(ages - 1, 0), MatchSettings::DRAWABLE_AGE_CEILING);
    const int64_t first = std::clamp<int64_t>(whole("start_age", text("benchmark") == "1" ? BENCHMARK_AGE : 0), 0, ceiling);
    clean["start_age"] = first;
    clean["end_age"] = std::clamp<int64_t>(whole("end_age", ceiling), first, ceiling);

    MatchSettings s = MatchSettings::normalised(clean);
    if (!MatchSettings::legal_size(s.sides, s.size, s.map_version)) s.size = MatchSettings::size_for(s.sides, s.map_version);
    return s;
}

Value::Dict MatchParameters::effective(const Value::Dict &asked, const MatchSettings &s) {
    Value::Dict result = asked;
    for (const char *name : {"menu", "load_from"}) result.erase(name);  // who plays it again begins at the beginning
    result["seed"] = s.seed;
    result["size"] = int64_t(s.size);
    // The last rival's: what a card without a level for each seat shows.
    std::string rival = "standard";
    for (int32_t seat = 0; seat < int32_t(s.levels.size()); ++seat)
        if (seat != s.human) rival = s.levels[size_t(seat)];
    result["rival"] = rival;
    result["player"] = int64_t(s.human);
    result["human"] = int64_t(s.human);
    result["sides"] = int64_t(s.sides);
    result["map"] = s.map;
    result["map_version"] = int64_t(s.map_version);
    result["levels"] = levels_of(s);
    result["start_age"] = int64_t(s.start_age);
    result["end_age"] = int64_t(s.end_age);
    return result;
}

Value::Dict MatchParameters::next(const Value::Dict &effective, const Value::Dict &options) {
    Value::Dict result = effective;
    for (const char *name : {"ui_fixture", "placement_fixture", "tour", "turbo", "start_age", "player", "load_from"}) result.erase(name);
    for (const Value::Entry &option : options) result[option.key] = option.value;
    return result;
}

Value::Dict MatchParameters::next_of_guest(const Value::Dict &effective, const Value::Dict &from_host) {
    Value::Dict own = effective, shared;
    for (const char *name : MATCH_KEYS) {
        own.erase(name);
        if (const Value *value = from_host.find(name)) shared[name] = *value;
    }
    return next(own, shared);
}

Value::Dict MatchParameters::of_save(Value::Dict asked, const Value::Dict &saved) {
    for (const char *name : MATCH_KEYS) asked.erase(name);
    for (const Value::Entry &entry : saved)
        if (!asked.contains(entry.key)) asked[entry.key] = entry.value;
    return asked;
}

Value::Dict MatchParameters::saved(const Value::Dict &effective) {
    Value::Dict result = effective;
    for (const char *name : {"load_from", "online", "humans", "net_bot", "map_data", "map_data_size"}) result.erase(name);
    return result;
}
