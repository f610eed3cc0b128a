#include "sim/ways/route_search.h"

#include <algorithm>
#include <cstdlib>

#include "sim/ways/topology.h"

void Regions::label(const int32_t *mask, int32_t map_width, int32_t player) {
    width = map_width;
    gates = 0;
    roots.clear();
    labels.resize(size_t(width) * size_t(width));
    const auto root = [&](int32_t label) {
        while (roots[size_t(label)] != label) label = roots[size_t(label)] = roots[size_t(roots[size_t(label)])];
        return label;
    };
    const int32_t own = player < 0 ? Topology::OPEN : player;
    for (int32_t z = 0, cell = 0; z < width; ++z) {
        int32_t west = -1;
        for (int32_t x = 0; x < width; ++x, ++cell) {
            const int32_t code = mask[cell];
            if (code != Topology::OPEN && code != own) {
                if (code >= 0) gates |= 1u << (code & 31);
                labels[size_t(cell)] = west = -1;
                continue;
            }
            const int32_t north = z > 0 ? labels[size_t(cell - width)] : -1;
            if (west < 0) {
                west = north;
                if (west < 0) {
                    west = int32_t(roots.size());
                    roots.push_back(west);
                }
            } else if (north >= 0 && north != west) {
                const int32_t a = root(west), b = root(north);
                roots[size_t(std::max(a, b))] = std::min(a, b);
            }
            labels[size_t(cell)] = west;
        }
    }
    // A label's root is never higher than itself, so one pass upwards settles them all.
    for (int32_t &label : roots) label = roots[size_t(label)];
}

bool Regions::joined(int32_t start, int32_t goal) const {
    const int32_t there = region(goal);
    if (there < 0) return false;
    if (labels[size_t(start)] >= 0) return region(start) == there;
    const int32_t x = start % width, count = int32_t(labels.size());
    return (x > 0 && region(start - 1) == there) || (x + 1 < width && region(start + 1) == there) ||
           (start >= width && region(start - width) == there) ||
           (start + width < count && region(start + width) == there);
}

void RouteSearch::reserve(size_t cells) {
    moves.assign(cells, INT32_MAX);
    base = INT32_MAX - 1;
}

// `moves` isn't cleared between searches. Each counts in a range of numbers below all earlier ones, so what these left
// looks like a longer way and is written over.
void RouteSearch::begin(int32_t width, int32_t start) {
    const int32_t count = width * width;
    if (moves.size() != size_t(count) || base < count + 1) reserve(size_t(count));
    base -= count + 1;
    moves[size_t(start)] = base;
    now.clear();
    next.clear();
    now.push_back({start, int16_t(start % width), int16_t(start / width)});
}

// A move toward the goal keeps the shortest length that is still possible, a move away from it adds two. So two stacks
// do the work of a heap, and as the last cell found is the first to go on from, open ground is crossed straight.
const std::vector<int32_t> &RouteSearch::find(const int32_t *mask, int32_t width, int32_t player, int32_t start,
                                              int32_t goal) {
    path.clear();
    const int32_t count = width * width, own = player < 0 ? Topology::OPEN : player;
    if (mask[goal] != Topology::OPEN && mask[goal] != own) return path;
    begin(width, start);
    const int32_t goal_x = goal % width, goal_z = goal / width;
    int32_t length = base + std::abs(goal_x - start % width) + std::abs(goal_z - start / width);
    while (moves[size_t(goal)] > base + count) {
        if (now.empty()) {
            if (next.empty()) return path;
            std::swap(now, next);
            length += 2;
        }
        const Place at = now.back();
        now.pop_back();
        const int32_t dx = goal_x - at.x, dz = goal_z - at.z, here = moves[size_t(at.cell)];
        if (here + std::abs(dx) + std::abs(dz) != length) continue;  // reached sooner another way since
        ++looked_at;
        const auto reach = [&](std::vector<Place> &list, int32_t x_step, int32_t z_step) {
            const int32_t cell = at.cell + z_step * width + x_step;
            if (moves[size_t(cell)] <= here + 1 || (mask[cell] != Topology::OPEN && mask[cell] != own)) return;
            moves[size_t(cell)] = here + 1;
            list.push_back({cell, int16_t(at.x + x_step), int16_t(at.z + z_step)});
        };
        if (dx >= 0 && at.x > 0) reach(next, -1, 0);
        if (dx <= 0 && at.x + 1 < width) reach(next, 1, 0);
        if (dz >= 0 && at.z > 0) reach(next, 0, -1);
        if (dz <= 0 && at.z + 1 < width) reach(next, 0, 1);
        // The longer side is tried first: the way then runs near the straight line.
        const bool x_longer = std::abs(dx) > std::abs(dz);
        if (!x_longer && dx != 0) reach(now, dx > 0 ? 1 : -1, 0);
        if (dz != 0) reach(now, 0, dz > 0 ? 1 : -1);
        if (x_longer) reach(now, dx > 0 ? 1 : -1, 0);
    }
    trace(width, start, goal);
    return path;
}

void RouteSearch::trace(int32_t width, int32_t start, int32_t goal) {
    const int32_t start_x = start % width, start_z = start / width, count = width * width;
    for (int32_t cell = goal, x = goal % width, z = goal / width;; ) {
        path.push_back(cell);
        if (cell == start) break;
        const int32_t before = moves[size_t(cell)] - 1;
        const int32_t dx = start_x - x, dz = start_z - z;
        const int32_t toward_x = dx > 0 ? 1 : -1, toward_z = dz > 0 ? 1 : -1;
        const int32_t steps[4][2] = {{toward_x, 0}, {0, toward_z}, {-toward_x, 0}, {0, -toward_z}};
        const int32_t first = std::abs(dx) >= std::abs(dz) ? 0 : 1;
        for (int32_t k = 0; k < 4; ++k) {
            const int32_t *step = steps[k ^ first];
            const int32_t there = cell + step[1] * width + step[0];
            if (x + step[0] < 0 || x + step[0] >= width || there < 0 || there >= count) continue;
            if (moves[size_t(there)] != before) continue;
            cell = there;
            x += step[0];
            z += step[1];
            break;
        }
    }
    std::reverse(path.begin(), path.end());
}
