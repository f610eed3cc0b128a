#include "ui/data/grid_layout.h"

#include <algorithm>

#include "engine/core/contains.h"
#include "sim/realm/age_rules.h"

constexpr size_t COLUMNS = 5, PAGE = 2 * COLUMNS;
constexpr int32_t LONGEST_CHAIN = 16;  // of research; more would be a circle

int32_t GridLayout::count(const Records &records) {
    return int32_t(std::count_if(records.begin(), records.end(), [](const HudCommand &record) { return !record.blank; }));
}

GridLayout::Records GridLayout::train_columns(Records offered, const Content &content) {
    const Value::List &lines = content.source["upgrades"]["lines"].list();
    const auto rank = [&](const std::string &line) {
        return std::find_if(lines.begin(), lines.end(), [&](const Value &row) { return row["id"].text() == line; }) - lines.begin();
    };
    struct Column {
        std::string line;
        HudCommand top, bottom;
    };
    std::vector<Column> columns;
    for (HudCommand &record : offered) {
        if (record.request.entry.type != Action::TRAIN) continue;
        const std::string line = content.units().row(record.id)["line"].text(record.id);
        columns.push_back({line, std::move(record), {}});
        record = {};
    }
    std::stable_sort(columns.begin(), columns.end(), [&](const Column &a, const Column &b) { return rank(a.line) < rank(b.line); });
    for (HudCommand &record : offered) {
        if (record.blank) continue;
        const std::string line = record.id;
        auto place = std::find_if(columns.begin(), columns.end(), [&](const Column &column) { return column.line == line && column.bottom.blank; });
        if (place == columns.end()) {
            place = std::find_if(columns.begin(), columns.end(), [&](const Column &column) { return rank(column.line) > rank(line); });
            place = columns.insert(place, {line, {}, {}});
        }
        place->bottom = std::move(record);
    }
    Records cells((columns.size() + COLUMNS - 1) / COLUMNS * PAGE);
    for (size_t i = 0; i < columns.size(); ++i) {
        const size_t top = i / COLUMNS * PAGE + i % COLUMNS;
        cells[top] = std::move(columns[i].top);
        cells[top + COLUMNS] = std::move(columns[i].bottom);
    }
    return cells;
}

GridLayout::Records GridLayout::research_slots(Records offered, std::string_view building, const Content &content) {
    const Content::Table &table = content.technologies();
    std::vector<std::string_view> roots;
    for (int32_t i = 0; i < table.count(); ++i) {
        const std::string &id = table.ids[size_t(i)];
        const bool built_in = contains(AgeRules::IDS, id);
        if (built_in && table.text(i, "building") == building && table.row(i)["requires"].list().empty()) roots.push_back(id);
    }
    Records cells(roots.size());
    for (HudCommand &record : offered) {
        std::string_view root = record.id;
        for (int32_t i = 0; i < LONGEST_CHAIN; ++i) {
            const Value::List &before = table.row(root)["requires"].list();
            if (before.empty()) break;
            root = before.front().text();
        }
        const size_t cell = size_t(std::find(roots.begin(), roots.end(), root) - roots.begin());
        if (cell < roots.size() && cells[cell].blank) cells[cell] = std::move(record);
        else cells.push_back(std::move(record));
    }
    while (!cells.empty() && cells.back().blank) cells.pop_back();
    return cells;
}
