#pragma once
#include <algorithm>
#include <string_view>

#include "engine/core/value.h"

// Whether this text stands in a document's list.
inline bool lists(const Value &list, std::string_view text) {
    return std::any_of(list.list().begin(), list.list().end(), [&](const Value &item) { return item.text() == text; });
}
