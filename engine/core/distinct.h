#pragma once
#include <algorithm>
#include <vector>

// Sorts the list and keeps each item once.
template <class Item> void make_distinct(std::vector<Item> &list) {
    std::sort(list.begin(), list.end());
    list.erase(std::unique(list.begin(), list.end()), list.end());
}
