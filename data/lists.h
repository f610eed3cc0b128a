/*
 * Searches a document's list for a text, or copies its texts out.
 */
#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"

// Whether this text stands in a document's list.
inline bool lists(const Value &list, std::string_view text) {
    return std::any_of(list.list().begin(), list.list().end(), [&](const Value &item) { return item.text() == text; });
}

// Order and duplicates are kept, and the strings are copies independent of the list.
inline std::vector<std::string> texts(const Value &list) {
    std::vector<std::string> found;
    for (const Value &item : list.list()) found.push_back(item.text());
    return found;
}
