#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"

// Unit positions in buckets of 4 m, as they were when the step's projectiles began to land.
class SpatialGrid {
public:
    std::vector<int32_t> allies;  // the world's ally bits

    void setup(double map_size);
    void begin_rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x, const std::vector<float> &z);
    bool advance_rebuild(int32_t slots);  // true when it is complete
    void rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x, const std::vector<float> &z);

    // Every filed slot within the radius: buckets by rising z, then x, slots rising within one.
    const std::vector<int32_t> &query(double x, double z, double radius, std::vector<int32_t> &out) const;
    // The nearest enemy whose kind has an entry above 0 in `column` from `offset` on (offset -1: any kind).
    int32_t nearest_enemy(double x, double z, double radius, int32_t player, const std::vector<uint8_t> &alive, const std::vector<int32_t> &owners, const std::vector<int32_t> &types, const std::vector<float> &column, int32_t offset) const;

    MEMBERS(allies)
};
