#include "view/battle/shot_art_offsets.h"

#include <algorithm>

#include "engine/core/row_of.h"

namespace {
struct Row {
    std::string_view id;
    double share;              // of the model's height
    int lowest, looks;         // the looks that it was measured for, the lowest first
    double tops[3];
};
constexpr Row ROWS[] = {{"tower", 0.8, 1, 2, {10.26, 9.39, 0}}, {"town_centre", 0.6, 0, 3, {3.79, 3.79, 3.4}}};
}  // namespace

double ShotArt::model_top(std::string_view id, int look) {
    const Row *row = row_of(ROWS, id);
    if (!row) return -1.0;
    const int measured = look - row->lowest;
    return row->tops[measured >= 0 && measured < row->looks ? measured : 0];
}

ShotArt::Muzzle ShotArt::muzzle(std::string_view id, int look) {
    const Row *row = row_of(ROWS, id);
    if (!row) return {};
    return {std::clamp(model_top(id, look) * row->share, MIN_HEIGHT, MAX_HEIGHT), true};
}
