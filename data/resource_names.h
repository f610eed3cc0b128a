#pragma once
#include <cstdint>
#include <iterator>
#include <string_view>

// As the documents name them, and the words and symbols of the interface.
inline constexpr const char *RESOURCE_NAMES[] = {"food", "wood", "stone", "gold", "iron"};

// -1 for any other word.
constexpr int32_t resource_named(std::string_view name) {
    for (int32_t i = 0; i < int32_t(std::size(RESOURCE_NAMES)); ++i)
        if (name == RESOURCE_NAMES[i]) return i;
    return -1;
}
