#pragma once
#include <algorithm>
#include <iterator>
#include <string_view>

// The row of a table that has this id; null for none.
template <class Table> constexpr auto row_of(const Table &table, std::string_view id) -> decltype(&*std::begin(table)) {
    const auto found = std::find_if(std::begin(table), std::end(table), [&](const auto &row) { return row.id == id; });
    return found == std::end(table) ? nullptr : &*found;
}
