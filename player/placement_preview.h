#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "sim/types.h"

// What the building or wall that is being placed would cover, and why it may not stand there. For the marks on the
// ground, for the ghost, and for the interface.
struct PlacementPreview {
    std::string id;                   // a building or "wall"; empty while nothing is being placed
    int32_t cell = -1;                // its lowest corner, or the wall's end
    int32_t from = -1;                // where a wall begins while it is drawn
    std::vector<int32_t> cells;
    std::vector<Verdict> verdicts;    // one a cell
    bool ok = false;
    std::string_view reason;
    int32_t valid_count = 0;          // of the cells
    Price cost{};                     // of a wall
    // The fields round a granary, by their anchor.
    std::vector<int32_t> plot_cells;
    std::vector<Verdict> plot_verdicts;
    struct PlotCell {
        int32_t cell = 0;
        bool ok = false, plot_ok = false;  // this cell, and the whole field
        bool operator==(const PlotCell &) const = default;
    };
    std::vector<PlotCell> plot_ground;
    int32_t plot_valid_count = 0;
    std::string_view plot_reason;

    bool is_idle() const { return id.empty(); }
    bool operator==(const PlacementPreview &) const = default;
};
