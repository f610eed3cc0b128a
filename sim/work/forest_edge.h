#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/members.h"
#include "sim/types.h"

// From the forest cell that was clicked to one that can be felled: the nearest at the edge of the same wood.
//
// A wood keeps its label while it is cut down, also when that cuts it in two.
class ForestEdge {
public:
    static constexpr double SEARCH_METRES = 16.0;

    int32_t source(const World &w, int32_t player, int32_t clicked) const;  // -1: none can be reached
    int32_t label(const World &w, int32_t cell) const;                      // the lowest cell of its wood, -1 no forest
    static bool open_neighbour(const World &w, int32_t player, int32_t cell);

    MEMBERS(labels)

private:
    mutable Memo<std::vector<int32_t>> labels;
};
