/*
 * Parses the shipped documents and runs the rules over them, gathering faults as text instead of
 * stopping. Rules writes its errors into the list that check_content returns, so whether that list
 * is still empty after check_forms decides if the later checks run. The lookups further down
 * answer an unknown id with a null row or -1, so a rule can ask first and judge afterwards.
 */
#include "data/content_check.h"

#include <sstream>

#include "data/check/rules.h"
#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"

Value shipped_documents() {
    Value::Dict documents;
    for (const DocumentPath &document : DOCUMENT_PATHS) {
        // Stands only when there is no text to parse; a failed parse puts its own reason here.
        std::string fault = "is missing";
        const std::optional<std::string> text = read_resource(document.path);
        if (std::optional<Value> parsed = text ? parse_json(*text, &fault) : std::nullopt) documents[document.name] = std::move(*parsed);
        else warn(std::string(document.path) + ": " + fault);
    }
    return documents;
}

ContentFaults check_content(const Value &documents) {
    ContentFaults found;
    Rules rules(documents, found.errors);
    rules.check_forms();
    if (!found.errors.empty()) return found;
    rules.check_units();
    rules.check_towns();
    rules.check_rivals();
    rules.check_fights(found.warnings);
    return found;
}

void Rules::refuse(const std::string &place, const Value &value, const std::string &why) {
    std::string shown = value.is_null() ? "" : " " + write_json(value);
    // At most 80 characters are shown, the leading space included: 77 and three dots.
    if (shown.size() > 80) shown = shown.substr(0, 77) + "...";
    faults.push_back(place + shown + ": " + why);
}

void Rules::refuse(const char *document, const Value &row, const char *key, const std::string &why) {
    const std::string &id = row[row["id"].is_null() ? "age" : "id"].text();
    refuse(std::string(document) + ".json: " + id + ": " + key, row.path(key), why);
}

const Value &Rules::row(const char *document, const std::string &id) const {
    // Static, because callers get a reference that must outlive the call.
    static const Value NONE;
    for (const Value &row : rows(document))
        if (row["id"].text() == id) return row;
    return NONE;
}

int32_t Rules::age_index(const std::string &id) const {
    for (size_t i = 0; i < rows("ages").size(); ++i)
        if (rows("ages")[i]["id"].text() == id) return int32_t(i);
    return -1;
}

// Both ends count: from age 1 until age 3 means open in 1, 2 and 3. Without a known until_age the
// index is -1 and there is no upper end.
bool Rules::open(const std::string &building, int32_t age) const {
    const Value &found = row("buildings", building);
    const int32_t until = age_index(found["until_age"].text());
    return age_of(found) <= age && (until < 0 || age <= until);
}

bool Rules::only_food_and_wood(const Value &cost) const {
    return cost["stone"].number() == 0.0 && cost["gold"].number() == 0.0 && cost["iron"].number() == 0.0;
}

bool Rules::free_of_charge(const Value &cost) const {
    return only_food_and_wood(cost) && cost["food"].number() == 0.0 && cost["wood"].number() == 0.0;
}

std::vector<std::string> words_of(std::string_view text) {
    std::istringstream stream{std::string(text)};
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(word);
    return words;
}

bool has_word(std::string_view text, std::string_view word) {
    // A hit inside a longer word only moves the search on: for "car" in "scar car" the hit at 1
    // fails and the one at 5 counts. An empty word is never found.
    for (size_t at = text.find(word); !word.empty() && at != std::string_view::npos; at = text.find(word, at + 1)) {
        const size_t end = at + word.size();
        if ((at == 0 || text[at - 1] == ' ') && (end == text.size() || text[end] == ' ')) return true;
    }
    return false;
}
