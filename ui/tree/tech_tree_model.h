#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "data/content.h"

// The technology tree as numbers: a row for every age, a group of lanes for every building that trains or researches, a
// box for everything that a player can get, and what leads to what. It knows no pixels.
struct TechTreeModel {
    struct Age {
        std::string id, name;
        Value cost;                        // of the advance to it: resource to amount
        double seconds = 0.0;
        int32_t need = 0;                  // finished buildings
        std::vector<std::string> kinds;    // of these only; empty: of the age before
    };
    struct Group {
        std::string id, building;          // the last one, for buildings that do neither, has no building
        int32_t first = 0, lanes = 0;
        int32_t age = 0, until = -1;       // between which its building can be built; -1: to the end
    };
    enum class Kind : uint8_t { UNIT, TECHNOLOGY, BUILDING };
    struct Item {
        std::string key;                   // "unit:archer"
        Kind kind = Kind::UNIT;
        std::string id;
        int32_t age = 0, lane = 0, group = 0;
        std::string building;              // where it comes from
    };
    struct Link {
        std::string from, to;              // keys of items
        std::string rearming;              // the row of the upgrade that makes one unit the next; "" between technologies
    };

    static constexpr const char *STANDING = "buildings";  // the last group's id

    explicit TechTreeModel(const Content &content);
    const Item *item(const std::string &key) const;

    std::vector<Age> ages;
    std::vector<Group> groups;
    std::vector<Item> items;
    std::vector<Link> links;
    int32_t lanes = 0;

private:
    using Chain = std::vector<Item>;       // placed in neighbouring lanes
    void place(Group group, const std::vector<Chain> &chains, int32_t gap);
    void add_groups(const Content &content);
    void add_links(const Content &content);
};
