#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/shared.h"
#include "sim/types.h"

// The way to one goal from everywhere, for one seat: moves over side neighbours counted from the goal cell outwards, a
// portion at a time. It keeps the blocking of the moment it was made; when that changes, a new field takes its place.
class PathField {
public:
    Shared<int32_t> distance;  // moves to the goal, -1 where the flood hasn't come
    std::vector<int32_t> queue;
    int32_t cursor = 0;        // the next of the queue to go on from
    bool complete = false;
    Shared<uint8_t> blocked;
    Shared<int32_t> gates;
    Shared<uint8_t> terrain_blocked;
    int32_t width = 0, goal = -1, player = -1;
    // Per cell the way already asked for, 0 while nobody did. A reached cell's nearer neighbours all have their
    // distance, so its way never changes.
    mutable Memo<std::vector<uint8_t>> ways;

    PathField() = default;
    PathField(const World &w, int32_t goal, int32_t player);

    // A new field reads the map's one column of unreached cells. Starting gives it its own, in the memory of `column`.
    bool started() const { return queue.empty() || distance[size_t(goal)] == 0; }
    void start(Shared<int32_t> column);

    bool advance(int32_t work);  // goes on from so many cells; answers `complete`
    // Toward the neighbour, diagonals included, that lies nearest to the goal without cutting a corner; nothing in the
    // goal cell and where the flood hasn't come.
    Vec2 direction(const World &w, int32_t cell) const;
    bool reached(int32_t cell) const {
        return complete || (cell >= 0 && size_t(cell) < distance.size() && distance[size_t(cell)] >= 0);
    }
    bool open(int32_t cell) const {
        const size_t c = size_t(cell);
        return !blocked[c] || (player >= 0 && gates[c] == player && !terrain_blocked[c]);
    }
    std::string fault(const World &w) const;

    MEMBERS(distance, queue, cursor, complete, blocked, gates, terrain_blocked, width, goal, player, ways)
};
