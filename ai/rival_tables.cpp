#include "ai/rival_tables.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "data/documents.h"
#include "data/lists.h"
#include "engine/core/check.h"
#include "engine/core/contains.h"
#include "engine/core/numbers.h"

static Value with_reals(const Value &value) {
    if (value.is<int64_t>()) return value.number();
    if (const Value::List *list = value.as<Value::List>()) {
        Value::List result;
        for (const Value &item : *list) result.push_back(with_reals(item));
        return result;
    }
    if (const Value::Dict *dict = value.as<Value::Dict>()) {
        Value::Dict result;
        for (const Value::Entry &entry : *dict) result[entry.key] = with_reals(entry.value);
        return result;
    }
    return value;
}

static std::vector<std::string> sorted_keys(const Value &dict) {
    std::vector<std::string> keys;
    for (const Value::Entry &entry : dict.dict()) keys.push_back(entry.key);
    std::sort(keys.begin(), keys.end());
    return keys;
}

Value RivalTables::read(std::string_view name) {
    return with_reals(document("ai/" + std::string(name) + ".json"));
}
const Value &RivalTables::levels() {
    static const Value TABLE = [] {
        Value table = read("levels");
        if (!table["standard"].is<Value::Dict>()) stop("Invalid content: ai/levels.json: no level \"standard\"");
        return table;
    }();
    return TABLE;
}
const Value &RivalTables::plans() {
    static const Value TABLE = read("plans");
    return TABLE;
}
const Value &RivalTables::personalities() {
    static const Value TABLE = read("personalities");
    return TABLE;
}
const Value &RivalTables::openings() {
    static const Value TABLE = read("openings");
    return TABLE;
}

int32_t PlanTables::ages() { return int32_t(RivalTables::plans()["age_order"].list().size()); }
std::string PlanTables::age_id(int32_t age) {
    return age < 0 ? std::string() : RivalTables::plans()["age_order"].at(size_t(age)).text();
}
Value PlanTables::age_row(int32_t age) {
    const Value &row = RivalTables::plans()["ages"][age_id(age)];
    return row.is<Value::Dict>() ? row : Value(Value::Dict());
}

std::string Personality::choose(int64_t seed, int32_t seat, std::string_view asked) {
    const Value &order = RivalTables::personalities()["order"];
    if (asked == "none" || order.list().empty()) return "";
    if (lists(order, asked)) return std::string(asked);
    // The smallest seed has no positive twin.
    const uint64_t magnitude = seed < 0 ? 0 - uint64_t(seed) : uint64_t(seed);
    int64_t m = int64_t(magnitude % 1000003) * 7919 + seat * int64_t(104729) + 13;
    m = (m ^ m >> 7) % 1000003;
    return order.at(size_t(m) % order.list().size()).text();
}

Value Personality::scaled(const Value &value, double factor) {
    if (const Value::List *list = value.as<Value::List>()) {
        Value::List result;
        for (const Value &item : *list) result.push_back(scaled(item, factor));
        return result;
    }
    if (const int64_t *whole = value.as<int64_t>())
        return *whole <= 0 ? *whole : std::max(int64_t(1), int64_t(std::round(double(*whole) * factor)));
    if (const double *real = value.as<double>())
        return *real >= 1.0 && *real == std::floor(*real) ? std::max(1.0, std::round(*real * factor)) : *real * factor;
    return value;
}

void Personality::apply_level(Value &level_row, std::string_view name) {
    static constexpr std::string_view SHARED[] = {"earliest_attack_seconds", "first_wave", "later_wave_sizes",
                                                  "raid_from_seconds", "raid_every_seconds"};
    const Value &person = RivalTables::personalities()[name];
    Value::Dict *row = level_row.as<Value::Dict>();
    if (name.empty() || !row) return;
    const double share = level_row["character_share"].number(1.0);
    for (const std::string &key : sorted_keys(person["level_scale"])) {
        Value *value = row->find(key);
        if (!value) continue;
        double factor = person["level_scale"][key].number(1.0);
        if (contains(SHARED, key)) factor = 1.0 + (factor - 1.0) * share;
        *value = scaled(*value, factor);
    }
    const auto whole = [](const Value &value) { return trunc_clamped(value.number(), -1000000000, 1000000000); };
    for (const std::string &key : sorted_keys(person["level_add"]))
        (*row)[key] = std::max(int64_t(0), whole(level_row[key]) + whole(person["level_add"][key]));
    for (const std::string &key : sorted_keys(person["level_set"])) (*row)[key] = person["level_set"][key];
}

void Personality::apply_age(Value &age_row, std::string_view name) {
    const Value &person = RivalTables::personalities()[name];
    Value::Dict *row = age_row.as<Value::Dict>();
    if (name.empty() || !row) return;
    for (const std::string &key : sorted_keys(person["age_scale"]))
        if (Value *value = row->find(key)) *value = scaled(*value, person["age_scale"][key].number(1.0));
    const Value first = person["age_build_first"], before = age_row["build_priorities"];
    if (first.list().empty() || !before.is<Value::List>()) return;
    Value::List after;
    for (const Value &id : first.list())
        if (lists(before, id.text())) after.push_back(id);
    for (const Value &id : before.list())
        if (!lists(first, id.text())) after.push_back(id);
    (*row)["build_priorities"] = std::move(after);
}

std::string Openings::group_of(std::string_view map) {
    const Value &groups = RivalTables::openings()["groups"];
    for (const std::string &group : sorted_keys(groups))
        if (lists(groups[group], map)) return group;
    return "";
}
Value Openings::choose(std::string_view map, std::string_view personality, int32_t start_age) {
    return RivalTables::openings()["openings"][group_of(map)][personality.empty() ? "none" : personality]
                                  [std::to_string(start_age)];
}
void Openings::apply_age(Value &age_row, std::string_view age, const Value &opening) {
    Value::Dict *row = age_row.as<Value::Dict>();
    if (!row) return;
    for (const std::string &key : sorted_keys(opening[age]))
        if (contains(PlanTables::AGE_FIELDS, key)) (*row)[key] = opening[age][key];
}
