#pragma once
#include <string_view>

// From how high up a building shoots, when the match doesn't say: a share of the height of its model.
namespace ShotArt {
inline constexpr double FALLBACK_HEIGHT = 3.0, MIN_HEIGHT = 0.0, MAX_HEIGHT = 24.0;  // metres above the ground

double model_top(std::string_view id, int look);  // below 0 for a building that isn't known here
struct Muzzle {
    double height = FALLBACK_HEIGHT;
    bool known = false;
};
Muzzle muzzle(std::string_view id, int look);
}  // namespace ShotArt
