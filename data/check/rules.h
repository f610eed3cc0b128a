#pragma once
#include <string>
#include <vector>

#include "data/content.h"
#include "data/lists.h"
#include "engine/core/value.h"

// What the rules of data/content_check.h share.

struct DocumentPath {
    const char *name;
    const char *path;
};
inline constexpr DocumentPath DOCUMENT_PATHS[] = {
    {"ages", "data/source/ages.json"},
    {"units", "data/source/units.json"},
    {"buildings", "data/source/buildings.json"},
    {"technologies", "data/source/technologies.json"},
    {"counters", "data/source/counters.json"},
    {"economy", "data/source/economy.json"},
    {"upgrades", "data/source/upgrades.json"},
    {"wildlife", "data/source/wildlife.json"},
    {"bodies", "data/source/bodies.json"},
    {"motion", "data/source/motion.json"},
    {"terrain_rules", "data/source/terrain_rules.json"},
    {"levels", "ai/levels.json"},
    {"plans", "ai/plans.json"},
    {"personalities", "ai/personalities.json"},
    {"openings", "ai/openings.json"},
};

class Rules {
public:
    Rules(const Value &documents, std::vector<std::string> &faults) : documents(documents), faults(faults) {}

    // Keys, kinds of value, known ids. The others need documents that pass it.
    void check_forms();
    void check_units();    // what they are, their weapons, lines and training
    void check_towns();    // buildings, technologies, the economy, the way through the ages
    void check_rivals();
    void check_fights(std::vector<std::string> &warnings);  // who can hurt whom

private:
    // "units.json: axeman: speed 40: is too fast"
    void refuse(const std::string &place, const Value &value, const std::string &why);
    void refuse(const char *document, const Value &row, const char *key, const std::string &why);

    const Value::List &rows(const char *document) const { return documents[document].list(); }
    const Value &row(const char *document, const std::string &id) const;  // null when there is none
    int32_t age_of(const Value &row) const { return age_index(row["age"].text()); }
    int32_t age_index(const std::string &id) const;                       // -1 when unknown
    // Whether a building may be raised in an age.
    bool open(const std::string &building, int32_t age) const;
    bool only_food_and_wood(const Value &cost) const;
    bool free_of_charge(const Value &cost) const;
    bool blow_weapon(const std::string &weapon) const {
        return documents["counters"]["blow_class"][weapon].text() == "melee";
    }

    void check_ages();
    void check_weapons();
    void check_lines();
    void check_training();
    void check_bodies();
    void check_wildlife();
    void check_buildings();
    void check_shooters();
    void check_technologies();
    void check_economy();
    void check_advances();
    void check_plan(const std::string &id, int32_t age, const Value &plan);  // of the rivals for an age
    void check_split(const std::string &place, const Value &split, int32_t age);
    void check_openings();
    using Ages = std::vector<std::vector<const Value *>>;  // the units of each
    void check_blows(const Ages &by_age);
    void check_razing(const Ages &by_age);

    const Value &documents;
    std::vector<std::string> &faults;
};

// The words of a text: "food wood stone".
std::vector<std::string> words_of(std::string_view text);
bool has_word(std::string_view text, std::string_view word);
