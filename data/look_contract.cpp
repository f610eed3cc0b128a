/*
 * Reports as plain values which model a building has in an age, and the reason when there is none.
 * resolve settles one pair of building and age; building_table repeats it for all buildings,
 * age_table gathers stems and shared look words by age, and table joins the two. Each call builds
 * its answer anew from the content and BuildingLooks, and no state is kept here.
 */
#include "data/look_contract.h"

#include <algorithm>
#include <string>
#include <vector>

#include "data/building_looks.h"
#include "data/content.h"
#include "engine/core/distinct.h"

namespace LookContract {
namespace {

// Models that go by a name of their own in later ages.
constexpr std::pair<std::string_view, std::string_view> ALIASES[] = {
    {"gun-foundry", "siege_workshop"}, {"star-fort", "fortress"},  {"arsenal", "siege_workshop"},
    {"gun-tower", "tower"},            {"artillery-tower", "tower"}, {"wall-and-gate", "gate"}};

// A remark on one model, found by its exact stem. A delivered model without an entry is reported
// with a general state and note instead, so the list need not be complete.
struct Review {
    std::string_view stem, state, note;
};
constexpr Review REVIEWS[] = {
    {"airfield-worldwar", "reviewed", "Runway, tower and hangar read from the farthest view."},
    {"naval-yard-worldwar", "reviewed", "The slipway faces the water."},
    {"anti-air-gun-worldwar", "reviewed", "The barrels stand clear of the sandbags."},
    {"wall-and-gate-industrial", "reviewed", "Fits between two wall posts."},
    {"wall-and-gate-gunpowder", "reviewed", "Fits between two wall posts."}};

std::string look_word(const Content &content, int32_t age) { return content.ages().text(age, "building_look"); }

// The other ages with the same look word, sorted by id. With words A, B, A the first age gets the
// third and the second gets nobody. An unknown age, -1, gives an empty list because the loop never
// starts.
Value::List sharing(const Content &content, int32_t age) {
    std::vector<std::string> others;
    for (int32_t i = 0; age >= 0 && i < content.ages().count(); ++i)
        if (i != age && look_word(content, i) == look_word(content, age)) others.push_back(content.ages().ids[i]);
    std::sort(others.begin(), others.end());
    return {others.begin(), others.end()};
}

}  // namespace

Value resolve(const Content &content, std::string_view id, std::string_view age) {
    // An alias is replaced before the lookups, so "star-fort" is judged as "fortress" and answers
    // with that id. An id that is no alias passes unchanged.
    std::string_view building = id;
    for (const auto &alias : ALIASES)
        if (alias.first == id) building = alias.second;
    const int32_t age_row = content.ages().index_of(age);
    const bool known_building = content.buildings().index_of(building) >= 0;
    const std::string_view stem = BuildingLooks::stem(building, age);
    // A stem alone is not enough: the building and the age must also stand in the content.
    const bool delivered = !stem.empty() && known_building && age_row >= 0;
    const auto review = std::find_if(std::begin(REVIEWS), std::end(REVIEWS), [&](const Review &r) { return r.stem == stem; });
    // Guards the uses of review below, which points past the end when nothing was found.
    const bool reviewed = review != std::end(REVIEWS);
    // The reasons are tried in order, so an unknown age hides an unknown building, and a missing
    // look is named only when both are known. Without a model the stem is put together from
    // building and age, such as "tower-" and the age, to show which one was looked for;
    // "delivered" tells the two cases apart.
    Value::Dict look{
        {"id", building},
        {"age", age},
        {"look_word", age_row < 0 ? "" : look_word(content, age_row)},
        {"stem", stem.empty() ? std::string(building) + "-" + std::string(age) : std::string(stem)},
        {"delivered", delivered},
        {"reason", age_row < 0 ? "unknown_age" : !known_building ? "not_an_authored_building" : !delivered ? "missing_look" : ""},
        {"accepted", delivered},
        {"acceptance", !delivered ? "" : reviewed ? review->state : "delivered"},
        {"acceptance_note", !delivered ? "" : reviewed ? review->note : "Part of the delivered set."},
        {"fallback", delivered ? "" : "labelled_stand_in"},
        {"age_is_authored", age_row >= 0},
        {"id_is_authored", known_building},
        {"look_word_shared_with", sharing(content, age_row)}};
    // Present only when an alias was used; it keeps the name that was asked for.
    if (building != id) look["alias_of"] = id;
    return look;
}

Value building_table(const Content &content, std::string_view age) {
    // A copy, since the content is shared and its row order must not change.
    std::vector<std::string> ids = content.buildings().ids;
    std::sort(ids.begin(), ids.end());
    Value::Dict table;
    for (const std::string &id : ids) table[id] = resolve(content, id, age);
    return table;
}

Value age_table(const Content &content) {
    Value::List table;
    for (int32_t age = 0; age < content.ages().count(); ++age) {
        std::vector<std::string> stems;
        for (const std::string &id : content.buildings().ids)
            if (const std::string_view stem = BuildingLooks::stem(id, content.ages().ids[age]); !stem.empty())
                stems.emplace_back(stem);
        // Several buildings can answer with the same stem, and each should be listed once.
        make_distinct(stems);
        table.push_back(Value::Dict{{"age", content.ages().ids[age]},
                                    {"look_word", look_word(content, age)},
                                    {"delivered_stems", Value::List(stems.begin(), stems.end())},
                                    {"shares_look_word_with", sharing(content, age)}});
    }
    return table;
}

// An empty age takes all of them; an unknown one leaves "ages" empty and is not reported as an
// error. The stems and aliases at the end are complete whichever age was asked for.
Value table(const Content &content, std::string_view age) {
    // Held in a local because the loop below takes references into it.
    const Value rows = age_table(content);
    Value::Dict ages;
    for (const Value &row : rows.list()) {
        const std::string &word = row["age"].text();
        if (!age.empty() && word != age) continue;
        ages[word] = Value::Dict{{"look_word", row["look_word"]},
                                 {"delivered_stems", row["delivered_stems"]},
                                 {"shares_look_word_with", row["shares_look_word_with"]},
                                 {"buildings", building_table(content, word)}};
    }
    Value::List stems;
    for (const BuildingLooks::Delivered &model : BuildingLooks::delivered()) stems.push_back(model.stem);
    Value::Dict aliases;
    for (const auto &alias : ALIASES) aliases[alias.first] = alias.second;
    return Value::Dict{{"ages", std::move(ages)}, {"delivered_stems", std::move(stems)}, {"name_aliases", std::move(aliases)},
                       {"key", "age_word"}, {"reason", ""}};
}

}  // namespace LookContract
