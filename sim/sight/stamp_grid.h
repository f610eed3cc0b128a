#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"

// The tiles that one side sees, stamped disc by disc. Nothing is ever cleared: a tile counts when its stamp is the
// present epoch. A margin round the map lets discs be written without looking for the edge.
class StampGrid {
public:
    // Tiles in sight, as indices of the padded grid. Those in the margin are skipped with `tile`.
    std::vector<int32_t> touched;
    std::vector<int32_t> static_cells;  // the buildings' share, made anew only when the buildings change

    void setup(int32_t width, int32_t padding, const uint8_t *published);
    const std::vector<int32_t> &begin();  // a new epoch; gives back what was in sight before
    void circle(Vec2 position, double radius);
    void stamp(int32_t index) {
        if (stamps[index] == epoch) return;
        stamps[index] = epoch;
        touched.push_back(index);
    }
    void fill_all();
    bool stamped(int32_t index) const { return stamps[index] == epoch; }
    int32_t tile(int32_t index) const {  // -1 in the margin
        const int32_t x = index % stride - pad, z = index / stride - pad;
        return x < 0 || z < 0 || x >= width || z >= width ? -1 : z * width + x;
    }

private:
    // A disc holds the tiles whose centres lie within the radius: those with dx² + dz² up to this number.
    static int32_t reach_of(double radius) { return int32_t(radius * radius / 16.0); }
    const std::vector<int32_t> &disc(int32_t reach);

    int32_t width = 0, pad = 0, stride = 0;
    int32_t epoch = 1;
    std::vector<int32_t> stamps;
    std::vector<int32_t> before;
    std::vector<int32_t> source_epoch, source_reach;  // per tile: the widest look from it in this epoch
    std::vector<std::vector<int32_t>> discs;          // by reach
};
