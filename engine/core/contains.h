#pragma once
#include <algorithm>
#include <iterator>

// Whether the item is in the list: an array, a vector, a braced list.
template <class List, class Item> constexpr bool contains(const List &list, const Item &item) {
    return std::find(std::begin(list), std::end(list), item) != std::end(list);
}
