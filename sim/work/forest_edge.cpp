#include "sim/work/forest_edge.h"

#include "sim/ways/cells_near.h"
#include "sim/world.h"

int32_t ForestEdge::label(const World &w, int32_t cell) const {
    if (!labels->empty()) return (*labels)[cell];
    const int32_t cells = w.cell_count(), width = w.width;
    const bool from_map = !w.original_terrain.empty();
    const auto forest = [&](int32_t at) {
        return from_map ? w.original_terrain[at] == MapData::FOREST : w.terrain[at] == FOREST_GROUND;
    };
    labels->assign(size_t(cells), -1);
    std::vector<int32_t> open;
    for (int32_t first = 0; first < cells; ++first) {
        if (!forest(first) || (*labels)[first] >= 0) continue;
        (*labels)[first] = first;
        open.assign(1, first);
        while (!open.empty()) {
            const int32_t at = open.back();
            open.pop_back();
            const auto reach = [&](int32_t next) {
                if (!forest(next) || (*labels)[next] >= 0) return;
                (*labels)[next] = first;
                open.push_back(next);
            };
            if (at % width > 0) reach(at - 1);
            if (at % width + 1 < width) reach(at + 1);
            if (at >= width) reach(at - width);
            if (at + width < cells) reach(at + width);
        }
    }
    return (*labels)[cell];
}

bool ForestEdge::open_neighbour(const World &w, int32_t player, int32_t cell) {
    const int32_t column = cell % w.width;
    const auto open = [&](int32_t neighbour) { return w.topology.is_open(w, neighbour, player); };
    return (column > 0 && open(cell - 1)) || (column + 1 < w.width && open(cell + 1)) || open(cell - w.width) ||
           open(cell + w.width);
}

int32_t ForestEdge::source(const World &w, int32_t player, int32_t clicked) const {
    if (!w.economy.available(w, SourceKind::FOREST, clicked)) return -1;
    if (open_neighbour(w, player, clicked)) return clicked;
    const int32_t wood = label(w, clicked);
    return nearest_near(w.width, clicked, SEARCH_METRES, [&](int32_t cell) {
        return label(w, cell) == wood && w.economy.available(w, SourceKind::FOREST, cell) && open_neighbour(w, player, cell);
    });
}
