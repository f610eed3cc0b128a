#pragma once
#include <string>
#include <vector>

#include "sim/types.h"
#include "ui/tree/tech_tree_model.h"

// What the technology tree tells of an age, a building, a unit or a technology. Empty for a key that names nothing.
struct TechTreeInfo {
    std::string title, subtitle;
    std::string icon;                // path of its picture, or ""
    Price cost{};
    double seconds = 0.0;            // to train, research, build or advance
    std::string facts;               // figures in one line
    std::vector<std::string> lines;

    // "unit:archer", "technology:masonry", "building:house"; "group:2" for a column's own building, "age:3" for a row.
    static TechTreeInfo of(const std::string &key, const TechTreeModel &tree, const Content &content);
    static TechTreeInfo of_building(const std::string &id, const TechTreeModel &tree, const Content &content);
    static std::string cost_text(const Price &cost);   // "120 food, 80 wood"
    bool is_empty() const { return title.empty(); }
};
