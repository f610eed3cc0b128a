/*
 * Floods outwards from a goal cell and turns the counted moves into directions. The constructor
 * queues the goal, `start` gives the field its own column, and `advance` works through the queue,
 * where each cell's open neighbours get one move more. `direction` reads these numbers and
 * remembers its answer for the cell.
 */
#include "sim/ways/path_field.h"

#include <algorithm>
#include <array>

#include "sim/world.h"

PathField::PathField(const World &w, int32_t goal, int32_t player)
    : distance(w.group_fields.unreached_cells(w)), blocked(w.blocked), gates(w.topology.gate_owner),
      terrain_blocked(w.topology.terrain_blocked), width(w.width), goal(goal), player(player) {
    // A closed goal leaves the queue empty. Such a field counts as started, and its first
    // `advance` completes it with every cell unreached.
    if (!open(goal)) return;
    queue.reserve(distance.size());  // growing it on the way would copy hundreds of kilobytes at once
    queue.push_back(goal);
}

void PathField::start(Shared<int32_t> column) {
    std::vector<int32_t> &cells = column.edit();
    // Wipes whatever a reused column held. The 0 in the goal cell is what `started` looks for.
    cells.assign(distance.size(), -1);
    cells[size_t(goal)] = 0;
    distance = std::move(column);
}

// The first call takes only the goal cell, however large `work` is: with 4096, `end` is min(4096,
// 1) = 1. The second has at most its four neighbours.
bool PathField::advance(int32_t work) {
    if (!started()) start({});
    // Cells that this call reaches wait for the next one.
    const int32_t end = int32_t(std::min<int64_t>(int64_t(cursor) + work, int64_t(queue.size())));
    if (cursor < end) {
        std::vector<int32_t> &cells = distance.edit();
        const int32_t count = int32_t(cells.size());
        const auto reach = [&](int32_t cell, int32_t moves) {
            // A cell is numbered and queued only once. As the queue runs in order of moves, its
            // first number is the smallest.
            if (cells[size_t(cell)] >= 0 || !open(cell)) return;
            cells[size_t(cell)] = moves;
            queue.push_back(cell);
        };
        while (cursor < end) {
            const int32_t cell = queue[size_t(cursor++)], x = cell % width;
            const int32_t moves = cells[size_t(cell)] + 1;
            if (cell >= width) reach(cell - width, moves);
            if (cell + width < count) reach(cell + width, moves);
            // Sideways the column is checked, not the cell number: at width 10, cell 19 is in
            // column 9 and mustn't spread to 20 in the next row.
            if (x > 0) reach(cell - 1, moves);
            if (x + 1 < width) reach(cell + 1, moves);
        }
    }
    return complete = cursor == int32_t(queue.size());
}

Vec2 PathField::direction(const World &w, int32_t cell) const {
    const int32_t own = distance[size_t(cell)];
    if (own <= 0) return {};
    if (ways->empty()) ways->resize(distance.size());
    uint8_t &way = (*ways)[size_t(cell)];
    if (way == 0) {
        w.count(Work::FIELD_DIRECTIONS);
        const int32_t x = cell % width, z = cell / width;
        int32_t best = own;
        // 5 means no step, and stays if no neighbour qualifies. It also differs from 0, so the
        // search isn't repeated.
        way = 5;
        for (int32_t dz = -1; dz <= 1; ++dz)
            for (int32_t dx = -1; dx <= 1; ++dx) {
                if (x + dx < 0 || x + dx >= width || z + dz < 0 || z + dz >= width) continue;
                const int32_t there = cell + dz * width + dx, moves = distance[size_t(there)];
                if (moves < 0 || moves >= best || !open(there)) continue;
                // A diagonal needs both cells beside it open, or the unit would cut a corner.
                if (dx != 0 && dz != 0 && (!open(cell + dx) || !open(cell + dz * width))) continue;
                best = moves;
                // One step right and one row up, dx 1 and dz -1, give 0 * 3 + 1 + 2 = 3. Entry 2
                // of `WAYS` turns that back into x 1, z -1.
                way = uint8_t((dz + 1) * 3 + dx + 2);
            }
    }
    static const std::array<Vec2, 9> WAYS = [] {
        std::array<Vec2, 9> ways;
        for (int32_t k = 0; k < 9; ++k) ways[size_t(k)] = Vec2{float(k % 3 - 1), float(k / 3 - 1)}.normalised();
        return ways;
    }();
    return WAYS[size_t(way - 1)];
}

std::string PathField::fault(const World &w) const {
    const size_t count = size_t(w.cell_count());
    if (width != w.width || distance.size() != count || blocked.size() != count || gates.size() != count ||
        terrain_blocked.size() != count)
        return "a flow field doesn't fit the map";
    if (goal < 0 || size_t(goal) >= count || player < -1 || player >= w.player_count)
        return "a flow field leads nowhere";
    // A cursor equal to the queue's size is allowed, as that is how a complete field ends.
    if (cursor < 0 || size_t(cursor) > queue.size()) return "a flow field's cursor lies beyond its queue";
    for (const int32_t cell : queue)
        if (cell < 0 || size_t(cell) >= count) return "a flow field's queue leaves the map";
    return "";
}
