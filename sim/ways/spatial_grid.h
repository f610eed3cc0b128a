#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/numbers.h"
#include "sim/types.h"

class StepProfile;

// Unit positions in buckets of 4 m, as they were when the step's projectiles began to land. The buckets lie row by row
// one behind the other, so that a query reads one straight run of memory a row.
class SpatialGrid {
public:
    std::vector<int32_t> allies;  // the world's ally bits
    Memo<StepProfile *> profile;  // the world's, handed over at every step

    void setup(double map_size, double bucket_metres = 4.0);
    void begin_rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x, const std::vector<float> &z,
                       const std::vector<int32_t> *owners = nullptr);  // without them every bucket is searched for enemies
    bool advance_rebuild(int32_t count);  // files so many slots more; true when it is complete
    void rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x, const std::vector<float> &z);
    bool empty() const { return slots->empty(); }
    // Where a living unit was when this step's rebuild began; before it, nobody is known.
    void begin_step() { copied->clear(); }
    bool knows(int32_t slot) const { return size_t(slot) < copied->size(); }
    Vec2 place_of(int32_t slot) const { return (*copied)[size_t(slot)]; }

    // Every filed slot within the radius: buckets by rising z, then x, slots rising within one. Distances are measured
    // in double. Who died since the rebuild is still among them.
    const std::vector<int32_t> &query(double x, double z, double radius, std::vector<int32_t> &out) const;
    // The nearest live unit that is no ally, the lower slot when two are equally near, or -1. With an `offset` of 0 or
    // more, its kind must have an entry above 0 in `column` from there on.
    int32_t nearest_enemy(double x, double z, double radius, int32_t player, const std::vector<uint8_t> &alive,
                          const std::vector<int32_t> &owners, const std::vector<int32_t> &types,
                          const std::vector<float> &column, int32_t offset) const;

    std::string fault(const World &w) const;

    Unhashed<int32_t> size;                 // buckets a side
    Unhashed<double> bucket;                // metres
    Unhashed<std::vector<int32_t>> starts;  // where each bucket begins in the next two; one more for the end
    Unhashed<std::vector<Vec2>> places;
    Unhashed<std::vector<int32_t>> slots;
    Memo<std::vector<int32_t>> sides;       // a bit for each seat that has somebody in the bucket
    // Every slot's position; while a rebuild runs, its bucket (-1 for a free one), and how many are still to be filed.
    Memo<std::vector<Vec2>> copied;
    Memo<std::vector<int32_t>> bucket_of;
    Memo<int32_t> left;
    Memo<bool> rebuilding;

    MEMBERS(allies, profile, size, bucket, starts, places, slots, sides, copied, bucket_of, left, rebuilding)

private:
    // Points off the map fall into the buckets at its border.
    int32_t row_at(double metres) const { return int32_t(trunc_clamped(metres / *bucket, 0, *size - 1)); }
};
