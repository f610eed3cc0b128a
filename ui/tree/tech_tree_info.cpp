/*
 * Builds what the tree tells of one key. of() cuts the key at its colon and hands ages and
 * buildings to a function of their own; for a unit or a technology it fills the heading itself and
 * lets add_unit() or add_technology() append the rest. The model says what is shown and what leads
 * to what, while the content supplies figures, prices and texts. Nothing is kept between calls,
 * and a key that leads nowhere gives back an info without a title, which is_empty() reports.
 */
#include "ui/tree/tech_tree_info.h"

#include <algorithm>
#include <cmath>

#include "data/resource_names.h"
#include "sim/buildings/building_population.h"
#include "sim/realm/rearm_fee.h"
#include "ui/art/art_bindings.h"
#include "ui/texts/strings.h"

using Strings::format_text;

// The bounds are tested because an age may be -1 when its name was not found in the table; such an
// age reads as an empty text.
static std::string age_name(const TechTreeModel &tree, int32_t age, const Content &content) {
    return age >= 0 && age < int32_t(tree.ages.size()) ? Strings::resolve(tree.ages[size_t(age)].id, &content) : "";
}

std::string TechTreeInfo::cost_text(const Price &cost) {
    std::string text;
    // Runs in the order of RESOURCE_NAMES, so the index into the price must mean the same resource
    // there. Amounts are rounded to whole numbers: 62.5 is told as 63.
    for (size_t r = 0; r < cost.size(); ++r)
        if (cost[r] > 0.0f)
            text += (text.empty() ? "" : ", ") +
                    format_text("cost_item", std::lround(cost[r]), Strings::lowered(Strings::text(RESOURCE_NAMES[r])));
    // A price with no amount above zero leaves the text empty and is told as free.
    return text.empty() ? Strings::text("free") : text;
}

static TechTreeInfo of_age(int32_t row, const TechTreeModel &tree, const Content &content) {
    TechTreeInfo info;
    if (row < 0 || row >= int32_t(tree.ages.size())) return info;
    const TechTreeModel::Age &age = tree.ages[size_t(row)];
    std::string kinds;
    for (const std::string &kind : age.kinds) kinds += (kinds.empty() ? "" : ", ") + Strings::resolve(kind, &content);
    // Three wordings: no buildings needed, a number of whichever buildings, or a number out of the
    // kinds named. With a need of 2 and no kinds the second is taken.
    if (age.need <= 0) info.lines.push_back(Strings::text("tree_age_first"));
    else if (kinds.empty()) info.lines.push_back(format_text("tree_age_needs_any", age.need));
    else info.lines.push_back(format_text("tree_age_needs", age.need, kinds));
    // Counts the boxes in this row, of whatever kind. A building that trains or researches has a
    // column instead of a box, so it is not in this number.
    info.lines.push_back(format_text(
        "tree_age_new", std::count_if(tree.items.begin(), tree.items.end(), [&](const auto &item) { return item.age == row; })));
    info.title = age.name;
    info.subtitle = Strings::text("tree_age_kind");
    info.icon = ArtBindings::age_emblem_for_id(age.id);
    info.cost = BuildingPopulation::price_of(age.cost);
    info.seconds = age.seconds;
    return info;
}

// Whether no upgrade follows the last of a line by the rules' own word.
static bool line_ends_with(const std::string &unit, const Content &content) {
    // The first line that has the unit at its end decides, by whether it has a retirement entry. A
    // unit in the middle of a line, or in none, gives false.
    for (const Value &line : content.source["upgrades"]["lines"].list())
        if (!line["units"].list().empty() && line["units"].list().back().text() == unit) return !line["retirement"].is_null();
    return false;
}

static void add_unit(TechTreeInfo &info, const TechTreeModel::Item &item, const TechTreeModel &tree, const Content &content) {
    const Content::Table &units = content.units();
    const int32_t unit = units.index_of(item.id);
    const Value &row = units.row(unit);
    // Whole numbers for hit points, attack and armour; range and speed go to the text unrounded,
    // since their fractions matter.
    const auto whole = [&](const char *column) { return std::lround(units.number(column, unit)); };
    info.facts = format_text("tree_unit_facts", whole("hit_points"), whole("attack"), whole("armour"), units.number("range", unit),
                             units.number("speed", unit));
    if (const std::string &special = row["special"].text(); !special.empty()) info.lines.push_back(special + ".");
    // Looks backwards first: a link into this unit carries the id of its rearming row, and that
    // row gives the price and the building. Where the row names no building, the unit's own one is
    // told.
    for (const TechTreeModel::Link &link : tree.links) {
        if (link.to != item.key) continue;
        for (const Value &upgrade : content.source["upgrades"]["rearming"].list())
            if (upgrade["id"].text() == link.rearming)
                info.lines.push_back(format_text("tree_upgrade_from", Strings::resolve(tree.item(link.from)->id, &content),
                                                 Strings::resolve(upgrade["building"].text(item.building), &content),
                                                 TechTreeInfo::cost_text(rearm_fee(content, upgrade))));
    }
    bool goes_on = false;
    // Then forwards. The target is dereferenced without a test because add_links() keeps a link
    // only if both of its ends are items.
    for (const TechTreeModel::Link &link : tree.links) {
        if (link.from != item.key) continue;
        const TechTreeModel::Item &next = *tree.item(link.to);
        info.lines.push_back(format_text("tree_upgrade_to", Strings::resolve(next.id, &content), age_name(tree, next.age, content)));
        goes_on = true;
    }
    // Said only if no link leads on and the rules themselves close the line; a missing link alone
    // could also mean that the next unit is not shown.
    if (!goes_on && line_ends_with(item.id, content)) info.lines.push_back(Strings::text("tree_line_ends"));
    info.cost = BuildingPopulation::price_of(row["cost"]);
    info.seconds = units.number("train_time", unit);
}

static void add_technology(TechTreeInfo &info, const TechTreeModel::Item &item, const TechTreeModel &tree, const Content &content) {
    const Value &row = content.technologies().row(item.id);
    info.lines.push_back(row["description"].text());
    // Two passes over the same links, so that everything needed is listed before everything
    // opened, however the links are mixed.
    for (const TechTreeModel::Link &link : tree.links)
        if (link.to == item.key) info.lines.push_back(format_text("tree_after", Strings::resolve(tree.item(link.from)->id, &content)));
    for (const TechTreeModel::Link &link : tree.links)
        if (link.from == item.key) info.lines.push_back(format_text("tree_opens", Strings::resolve(tree.item(link.to)->id, &content)));
    info.cost = BuildingPopulation::price_of(row["cost"]);
    info.seconds = row["time"].number();
}

TechTreeInfo TechTreeInfo::of(const std::string &key, const TechTreeModel &tree, const Content &content) {
    // Only the first colon counts: "unit:archer" becomes "unit" and "archer". A key without one,
    // such as "" for nothing chosen, ends here.
    const size_t colon = key.find(':');
    if (colon == std::string::npos) return {};
    const std::string kind = key.substr(0, colon), id = key.substr(colon + 1);
    // Ages and groups are numbered by their place in the model and are not among its items, so
    // they must be answered before the lookup below.
    if (kind == "age") return of_age(std::atoi(id.c_str()), tree, content);
    if (kind == "group") {
        // A negative number turns into a huge one by the cast, so the single comparison below
        // turns it away as well.
        const size_t group = size_t(std::atoi(id.c_str()));
        return group < tree.groups.size() ? of_building(tree.groups[group].building, tree, content) : TechTreeInfo();
    }
    // The whole key is looked up, kind included, so a unit and a technology with the same id stay
    // apart.
    const TechTreeModel::Item *item = tree.item(key);
    if (!item) return {};
    if (item->kind == TechTreeModel::Kind::BUILDING) return of_building(item->id, tree, content);
    const bool unit = item->kind == TechTreeModel::Kind::UNIT;
    TechTreeInfo info;
    info.title = Strings::resolve(item->id, &content);
    info.subtitle = format_text("tree_where", Strings::text(unit ? "tree_unit" : "tree_research"), age_name(tree, item->age, content),
                                Strings::resolve(item->building, &content));
    // An age of -1 would index before the table, so the picture of the first age is taken for it.
    info.icon = ArtBindings::command_icon_path(unit ? "train" : "research", item->id, content.ages().ids[size_t(std::max(0, item->age))]);
    if (unit) add_unit(info, *item, tree, content);
    else add_technology(info, *item, tree, content);
    return info;
}

// Serves both a column's head and a box among the standing buildings. An unknown id returns before
// the title is set, and so stays empty.
TechTreeInfo TechTreeInfo::of_building(const std::string &id, const TechTreeModel &tree, const Content &content) {
    TechTreeInfo info;
    const int32_t building = content.buildings().index_of(id);
    if (building < 0) return info;
    const Value &row = content.buildings().row(building);
    // An unknown first age counts as the first of all. The last one stays -1 if there is no end or
    // its name is unknown, and then the wording without an end is used.
    const int32_t first = std::max(0, content.ages().index_of(row["age"].text()));
    const int32_t last = row["until_age"].is_null() ? -1 : content.ages().index_of(row["until_age"].text());
    const std::string kind = Strings::text("tree_building"), from = age_name(tree, first, content);
    info.subtitle = last >= 0 ? format_text("tree_built_window", kind, from, age_name(tree, last, content))
                              : format_text("tree_built_from", kind, from);

    // Counts items of the model rather than rows of the content, so the number agrees with the
    // boxes on the sheet: hidden and disabled units are left out.
    const auto count = [&](TechTreeModel::Kind of) {
        return std::count_if(tree.items.begin(), tree.items.end(), [&](const auto &item) { return item.kind == of && item.building == id; });
    };
    // A count of zero adds no line.
    if (const auto units = count(TechTreeModel::Kind::UNIT)) info.lines.push_back(format_text("tree_trains", units));
    if (const auto technologies = count(TechTreeModel::Kind::TECHNOLOGY)) info.lines.push_back(format_text("tree_researches", technologies));
    if (const Value &promotion = row["promotion"]; !promotion.dict().empty())
        info.lines.push_back(format_text("tree_grows", Strings::resolve(promotion["to"].text("town_centre"), &content),
                                         int64_t(promotion["citizens"].number())));
    if (id == "town_centre") info.lines.push_back(Strings::text("tree_town_centre"));
    if (const double room = row["population"].number(); room > 0.0) info.lines.push_back(format_text("tree_room", int64_t(room)));
    info.title = Strings::resolve(id, &content);
    info.icon = ArtBindings::command_icon_path("build", id, content.ages().ids[size_t(first)]);
    info.cost = BuildingPopulation::price_of(row["cost"]);
    info.seconds = row["build_time"].number();
    info.facts = format_text("tree_hp", std::lround(row["hit_points"].number()));
    return info;
}
