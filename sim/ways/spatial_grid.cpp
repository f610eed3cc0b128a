#include "sim/ways/spatial_grid.h"

#include <algorithm>
#include <cmath>

#include "engine/core/check.h"
#include "sim/world.h"

void SpatialGrid::setup(double map_size, double bucket_metres) {
    *bucket = bucket_metres;
    *size = int32_t(std::ceil(map_size / bucket_metres));
    starts->assign(size_t(*size) * size_t(*size) + 1, 0);
    places->clear();
    slots->clear();
    *rebuilding = false;
}

void SpatialGrid::begin_rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x,
                                const std::vector<float> &z, const std::vector<int32_t> *owners) {
    ASSERT(!*rebuilding, "the grid is already being rebuilt");
    const size_t count = alive.size();
    copied->resize(count);
    bucket_of->resize(count);
    std::vector<int32_t> &ends = *starts;
    std::fill(ends.begin(), ends.end(), 0);
    sides->resize(owners ? ends.size() : 0);
    std::fill(sides->begin(), sides->end(), 0);
    int32_t live = 0;
    for (size_t i = 0; i < count; ++i) {
        (*bucket_of)[i] = -1;
        if (!alive[i]) continue;
        const int32_t at = row_at(z[i]) * *size + row_at(x[i]);
        (*copied)[i] = {x[i], z[i]};
        (*bucket_of)[i] = at;
        ++ends[size_t(at)];
        if (owners) (*sides)[size_t(at)] |= 1 << (*owners)[i];
        ++live;
    }
    // Each bucket's end for now: filing the slots from the last one down moves it back to the bucket's start.
    int32_t end = 0;
    for (int32_t &bucket_end : ends) bucket_end = end += bucket_end;
    places->resize(size_t(live));
    slots->resize(size_t(live));
    *left = int32_t(count);
    *rebuilding = true;
}

bool SpatialGrid::advance_rebuild(int32_t count) {
    ASSERT(*rebuilding, "no rebuild of the grid has begun");
    const int32_t until = std::max(0, *left - std::max(1, count));
    for (int32_t i = *left - 1; i >= until; --i) {
        const int32_t at = (*bucket_of)[size_t(i)];
        if (at < 0) continue;
        const size_t entry = size_t(--(*starts)[size_t(at)]);
        (*places)[entry] = (*copied)[size_t(i)];
        (*slots)[entry] = i;
    }
    *left = until;
    *rebuilding = until > 0;
    return !*rebuilding;
}

void SpatialGrid::rebuild(const std::vector<uint8_t> &alive, const std::vector<float> &x, const std::vector<float> &z) {
    begin_rebuild(alive, x, z);
    advance_rebuild(int32_t(alive.size()));
}

const std::vector<int32_t> &SpatialGrid::query(double x, double z, double radius, std::vector<int32_t> &out) const {
    ASSERT(!*rebuilding, "the grid is being rebuilt");
    size_t pairs = 0, found = 0;
    if (!empty()) {
        const int32_t first = row_at(x - radius), last = row_at(x + radius), bottom = row_at(z + radius);
        const Vec2 *const at = places->data();
        for (int32_t row = row_at(z - radius); row <= bottom; ++row) {
            const int32_t *const begin = starts->data() + row * *size;
            const int32_t end = begin[last + 1];
            int32_t i = begin[first];
            pairs += size_t(end - i);
            if (out.size() < pairs) out.resize(pairs);
            // Without a branch: every slot is written, and the next one overwrites it unless it was near. About half of them
            // are, so the processor would guess wrong all the time.
            int32_t *const into = out.data();
            for (; i < end; ++i) {
                const double dx = at[i].x - x, dz = at[i].z - z;
                into[found] = (*slots)[size_t(i)];
                found += dx * dx + dz * dz <= radius * radius;
            }
        }
    }
    out.resize(found);
    if (*profile) {
        (*profile)->add_work(Work::NEIGHBOUR_QUERIES);
        (*profile)->add_work(Work::NEIGHBOUR_PAIRS, int64_t(pairs));
    }
    return out;
}

int32_t SpatialGrid::nearest_enemy(double x, double z, double radius, int32_t player, const std::vector<uint8_t> &alive,
                                   const std::vector<int32_t> &owners, const std::vector<int32_t> &types,
                                   const std::vector<float> &column, int32_t offset) const {
    ASSERT(!*rebuilding, "the grid is being rebuilt");
    if (empty()) return -1;
    const int32_t friends = (allies.empty() ? 0 : allies[size_t(player)]) | 1 << player;
    double best = radius * radius;
    int32_t chosen = -1;
    int64_t pairs = 0;
    // How far the point lies from a row or column of buckets. Those at the border also hold who stands beyond it.
    const auto gap = [&](double point, int32_t row) {
        if (row > 0 && point < row * *bucket) return row * *bucket - point;
        if (row < *size - 1 && point > (row + 1) * *bucket) return point - (row + 1) * *bucket;
        return 0.0;
    };
    const int32_t first = row_at(x - radius), last = row_at(x + radius), bottom = row_at(z + radius);
    for (int32_t row = row_at(z - radius); row <= bottom; ++row) {
        const double row_gap = gap(z, row);
        for (int32_t at = first; at <= last; ++at) {
            const int32_t bucket_index = row * *size + at;
            int32_t i = (*starts)[size_t(bucket_index)];
            const int32_t end = (*starts)[size_t(bucket_index + 1)];
            if (i == end || (!sides->empty() && ((*sides)[size_t(bucket_index)] & ~friends) == 0)) continue;
            // A little more than the best: a bucket exactly as far may hold a lower slot.
            const double column_gap = gap(x, at);
            if (column_gap * column_gap + row_gap * row_gap > best + std::max(0.000001, best * 0.000001)) continue;
            pairs += end - i;
            for (; i < end; ++i) {
                const double dx = (*places)[size_t(i)].x - x, dz = (*places)[size_t(i)].z - z;
                const double distance = dx * dx + dz * dz;
                if (distance > best) continue;
                const int32_t slot = (*slots)[size_t(i)];
                if (distance == best && chosen >= 0 && slot > chosen) continue;
                const int32_t owner = owners[size_t(slot)];
                if (!alive[size_t(slot)] || (friends >> owner & 1) != 0) continue;
                if (offset >= 0 && !(column[size_t(offset + types[size_t(slot)])] > 0.0f)) continue;
                best = distance;
                chosen = slot;
            }
        }
    }
    if (*profile) (*profile)->add_work(Work::NEIGHBOUR_PAIRS, pairs);
    return chosen;
}

std::string SpatialGrid::fault(const World &w) const {
    if (!(*bucket >= 1.0) || *size != int32_t(std::ceil(w.map_size / *bucket)) ||
        starts->size() != size_t(*size) * size_t(*size) + 1)
        return "its buckets don't fit the map";
    if (!std::is_sorted(starts->begin(), starts->end()) || starts->front() != 0 ||
        size_t(starts->back()) != slots->size() || places->size() != slots->size())
        return "its buckets don't fit the units";
    for (const int32_t slot : *slots)
        if (slot < 0 || slot >= w.slot_count()) return "it names a unit that isn't there";
    if (!allies.empty() && allies.size() != size_t(w.player_count)) return "its alliances don't fit the seats";
    return "";
}
