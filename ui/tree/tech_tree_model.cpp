/*
 * Lays out the tree once, when it is constructed: first the ages as rows, then the groups with
 * their items in lanes, then the links. The order matters, as a link is kept only if both of its
 * ends are already items. Items are gathered by building, tied into chains, and place() gives each
 * chain the leftmost lanes with room for it. The member `lanes` runs along as the total so far, so
 * every group begins where the one before it ended.
 */
#include "ui/tree/tech_tree_model.h"

#include <algorithm>
#include <map>
#include <set>

#include "data/lists.h"
#include "engine/core/contains.h"
#include "sim/orders/match_api.h"
#include "sim/realm/age_rules.h"

TechTreeModel::TechTreeModel(const Content &content) {
    const Content::Table &table = content.ages();
    for (int32_t row = 0; row < table.count(); ++row) {
        Age age;
        age.id = table.ids[size_t(row)];
        // An age without a name shows its id.
        age.name = table.text(row, "name").empty() ? age.id : table.text(row, "name");
        // An age without a step keeps a need of 0 and no cost. If two steps name the same age, the
        // later one overwrites the earlier.
        for (const Value &step : content.source["economy"]["age_up"].list()) {
            if (step["age"].text() != age.id) continue;
            age.cost = step["cost"];
            age.seconds = step["time"].number();
            age.need = int32_t(step["requires_current_age_buildings"].number());
            age.kinds = texts(step["required_building_ids"]);
        }
        ages.push_back(std::move(age));
    }
    add_groups(content);
    add_links(content);
}

// Finds the first item with this key, or null. The pointer goes into `items` and is void once that
// vector grows.
const TechTreeModel::Item *TechTreeModel::item(const std::string &key) const {
    const auto found = std::find_if(items.begin(), items.end(), [&](const Item &i) { return i.key == key; });
    return found == items.end() ? nullptr : &*found;
}

// Each technology stands behind the last of those that it needs, as far as they are researched at the same place.
template <class Chain> static std::vector<Chain> research_chains(const Chain &all, const Content &content) {
    std::vector<Chain> chains;
    std::map<std::string, size_t> chain_of;
    for (const auto &item : all) {
        size_t chain = chains.size();
        const Content::Table &table = content.technologies();
        // Only technologies already seen can be found, so one that stands before its requirement
        // in the table starts a chain of its own. With several known, the last decides: needing
        // one in chain 0 and then one in chain 1 puts it into chain 1.
        for (const Value &needed : table.row(item.id)["requires"].list())
            if (const auto known = chain_of.find(needed.text()); known != chain_of.end()) chain = known->second;
        if (chain == chains.size()) chains.emplace_back();
        chains[chain].push_back(item);
        chain_of[item.id] = chain;
    }
    // Stable, so technologies of the same age keep the order of the table, which becomes their
    // order from left to right.
    for (Chain &chain : chains)
        std::stable_sort(chain.begin(), chain.end(), [](const auto &a, const auto &b) { return a.age < b.age; });
    return chains;
}

void TechTreeModel::add_groups(const Content &content) {
    // The order of the columns from left to right. Other producers follow in the order of the
    // buildings table, and those with nothing to show are passed over.
    constexpr const char *ORDER[] = {"barracks", "archery_range", "stable", "tank_factory", "siege_workshop", "airfield",
                                     "dock",     "naval_yard",    "tower",  "town_centre",  "granary"};
    const Content::Table &buildings = content.buildings();
    const auto age_of = [&](const Value &row) { return content.ages().index_of(row["age"].text()); };

    std::map<std::string, Chain> trained, researched;
    for (int32_t i = 0; i < content.units().count(); ++i) {
        const Value &row = content.units().row(i);
        const std::string &id = content.units().ids[size_t(i)], &at = row["building"].text();
        const int32_t producer = buildings.index_of(at);
        // A unit whose row says nothing of being enabled counts as enabled.
        if (producer < 0 || contains(MatchApi::HIDDEN_UNIT_IDS, id) || !row["availability"]["enabled"].boolean(true)) continue;
        // Both sides must agree: the unit names the building and the building lists the unit.
        if (lists(buildings.row(producer)["trains"], id))
            trained[at].push_back({"unit:" + id, Kind::UNIT, id, age_of(row), 0, 0, at});
    }
    for (int32_t i = 0; i < content.technologies().count(); ++i) {
        const Value &row = content.technologies().row(i);
        const std::string &id = content.technologies().ids[size_t(i)], &at = row["building"].text();
        if (contains(AgeRules::IDS, id) && buildings.index_of(at) >= 0)
            researched[at].push_back({"technology:" + id, Kind::TECHNOLOGY, id, age_of(row), 0, 0, at});
    }

    std::vector<std::string> producers(std::begin(ORDER), std::end(ORDER));
    for (const std::string &id : buildings.ids)
        if (!contains(producers, id)) producers.push_back(id);
    std::vector<Chain> standing;
    for (const std::string &id : producers) {
        const int32_t row = buildings.index_of(id);
        const Chain units = trained[id], technologies = researched[id];
        if (row < 0 || (units.empty() && technologies.empty())) continue;
        std::vector<Chain> chains;
        std::set<std::string> lined;
        // A chain follows the order of its line but takes only the units trained here, so a line
        // spread over two buildings becomes a chain in each group.
        for (const Value &line : content.source["upgrades"]["lines"].list()) {
            Chain chain;
            for (const Value &member : line["units"].list())
                for (const Item &unit : units)
                    if (unit.id == member.text()) chain.push_back(unit), lined.insert(unit.id);
            if (!chain.empty()) chains.push_back(std::move(chain));
        }
        // Units outside every line stand alone, after the lines and before the research.
        for (const Item &unit : units)
            if (!lined.count(unit.id)) chains.push_back({unit});
        for (Chain &chain : research_chains(technologies, content)) chains.push_back(std::move(chain));
        const Value &until = buildings.row(row)["until_age"];
        // `lanes` is read here as the group's first lane, before place() raises it; the 0 after it
        // is filled in there.
        place({id, id, lanes, 0, age_of(buildings.row(row)), until.is_null() ? -1 : content.ages().index_of(until.text())}, chains, 1);
    }
    for (int32_t i = 0; i < buildings.count(); ++i) {
        const std::string &id = buildings.ids[size_t(i)];
        // Judged by what was gathered above, so a building whose units are all hidden or disabled
        // gets a box here, too.
        if (trained[id].empty() && researched[id].empty() && !contains(MatchApi::DIRECT_ONLY_BUILDINGS, id))
            standing.push_back({{"building:" + id, Kind::BUILDING, id, age_of(buildings.row(i)), 0, 0, id}});
    }
    if (!standing.empty()) place({STANDING, "", lanes, 0, 0, -1}, standing, 0);
}

// Two chains share a lane when at least `gap` rows between them stay free.
void TechTreeModel::place(Group group, const std::vector<Chain> &chains, int32_t gap) {
    std::vector<std::vector<std::pair<int32_t, int32_t>>> taken;  // by lane: rows from and to
    for (const Chain &chain : chains) {
        // Counts items by age to find the width: ages 1, 2, 2, 3 need two lanes and cover rows 1
        // to 3. A chain must not be empty, or there would be no first row to read.
        std::map<int32_t, int32_t> in_row;
        int32_t width = 1;
        for (const Item &item : chain) width = std::max(width, ++in_row[item.age]);
        const int32_t low = in_row.begin()->first, high = in_row.rbegin()->first;
        // With a gap of 1, a lane taken in rows 0 to 2 is closed to a chain from row 3 and open
        // from row 4; with a gap of 0, row 3 will do. Lanes not yet begun are free, which also
        // ends the search below.
        const auto is_free = [&](size_t lane) {
            return lane >= taken.size() || std::none_of(taken[lane].begin(), taken[lane].end(), [&](const auto &span) {
                       return low <= span.second + gap && high >= span.first - gap;
                   });
        };
        size_t at = 0;
        // Seeks neighbouring free lanes. A blocked one moves the start beyond it: from lane 0 with
        // lane 1 blocked, the search goes on at lane 2.
        for (size_t free = 0; free < size_t(width);) {
            if (is_free(at + free)) ++free;
            else at += free + 1, free = 0;
        }
        taken.resize(std::max(taken.size(), at + size_t(width)));
        // The full span is reserved in every lane of the chain, even where a row fills only the
        // first, so that no other chain slips in between.
        for (size_t lane = at; lane < at + size_t(width); ++lane) taken[lane].push_back({low, high});
        // Now counts the places used in each row. The chain above, placed at lane 2 of a group
        // that starts at 5, gets lanes 7, 7, 8 and 7.
        in_row.clear();
        for (Item item : chain) {
            item.lane = group.first + int32_t(at) + in_row[item.age]++;
            // The index that the group will have once it is pushed below, so it must not be added
            // before its items.
            item.group = int32_t(groups.size());
            items.push_back(std::move(item));
        }
    }
    group.lanes = int32_t(taken.size());
    lanes += group.lanes;
    groups.push_back(std::move(group));
}

void TechTreeModel::add_links(const Content &content) {
    const auto link = [&](std::string from, std::string to, std::string rearming) {
        // Drops links to things that are not shown; others rely on this and dereference both ends
        // untested.
        if (item(from) && item(to)) links.push_back({std::move(from), std::move(to), std::move(rearming)});
    };
    for (const Value &row : content.source["upgrades"]["rearming"].list())
        link("unit:" + row["from"].text(), "unit:" + row["to"].text(), row["id"].text());
    // Runs from the needed technology to the one that needs it, also between different buildings,
    // which the chains leave apart.
    for (int32_t i = 0; i < content.technologies().count(); ++i)
        for (const Value &needed : content.technologies().row(i)["requires"].list())
            link("technology:" + needed.text(), "technology:" + content.technologies().ids[size_t(i)], "");
}
