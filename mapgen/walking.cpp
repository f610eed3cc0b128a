#include "mapgen/walking.h"

std::vector<uint8_t> passable_mask(const MapData &map) {
    const int32_t w = map.width;
    const int32_t limit = MapData::threshold_quanta(MapData::MAX_WALK_SLOPE);
    std::vector<int32_t> quanta(map.height.size());
    std::vector<uint8_t> open(quanta.size());
    for (size_t c = 0; c < quanta.size(); ++c) {
        quanta[c] = MapData::quantised(map.height[c]);
        open[c] = !map.terrain_blocks_walk(int32_t(c));
    }
    const auto compare = [&](size_t a, size_t b) {
        if (std::abs(quanta[a] - quanta[b]) > limit) open[a] = open[b] = 0;
    };
    for (int32_t z = 0; z < w; ++z) {
        for (int32_t x = 0; x < w; ++x) {
            const size_t c = size_t(z) * w + x;
            if (x + 1 < w) compare(c, c + 1);
            if (z + 1 < w) compare(c, c + w);
        }
    }
    return open;
}

std::vector<int32_t> steps_from(const std::vector<uint8_t> &open, int32_t width, const std::vector<int32_t> &sources,
                                int32_t limit) {
    std::vector<int32_t> steps(open.size(), -1), queue;
    queue.reserve(open.size());
    const auto reach = [&](int32_t c, int32_t distance) {
        if (!open[c] || steps[c] >= 0) return;
        steps[c] = distance;
        queue.push_back(c);
    };
    for (const int32_t source : sources) reach(source, 0);
    const int32_t cells = int32_t(open.size());
    for (size_t next = 0; next < queue.size(); ++next) {
        const int32_t c = queue[next], x = c % width, distance = steps[c] + 1;
        if (limit >= 0 && distance > limit) break;
        if (x > 0) reach(c - 1, distance);
        if (x + 1 < width) reach(c + 1, distance);
        if (c >= width) reach(c - width, distance);
        if (c + width < cells) reach(c + width, distance);
    }
    return steps;
}

std::vector<uint8_t> reached_from(const std::vector<uint8_t> &open, int32_t width, const std::vector<int32_t> &sources) {
    const std::vector<int32_t> steps = steps_from(open, width, sources);
    std::vector<uint8_t> reached(steps.size());
    for (size_t c = 0; c < steps.size(); ++c) reached[c] = steps[c] >= 0;
    return reached;
}

bool pad_ok(const MapData &map, Vec2 start) {
    const int32_t middle = map.cell_at(start);
    const GridPoint at{middle % map.width, middle / map.width};
    for (int32_t z = at.z - 2; z <= at.z + 2; ++z)
        for (int32_t x = at.x - 2; x <= at.x + 2; ++x)
            if (!map.inside({x, z}) || !map.buildable(map.cell({x, z}))) return false;
    return true;
}

std::vector<uint8_t> mask_without_pads(const MapData &map, std::vector<uint8_t> passable) {
    for (const Vec2 start : map.starts) {
        const int32_t middle = map.cell_at(start);
        const GridPoint at{middle % map.width, middle / map.width};
        for (int32_t z = at.z - 2; z <= at.z + 2; ++z)
            for (int32_t x = at.x - 2; x <= at.x + 2; ++x)
                if (map.inside({x, z})) passable[map.cell({x, z})] = 0;
    }
    return passable;
}

std::vector<int32_t> ring_cells(const MapData &map, const std::vector<uint8_t> &passable, Vec2 start) {
    const int32_t middle = map.cell_at(start);
    const GridPoint at{middle % map.width, middle / map.width};
    std::vector<int32_t> ring;
    for (int32_t z = at.z - 3; z <= at.z + 3; ++z)
        for (int32_t x = at.x - 3; x <= at.x + 3; ++x)
            if (std::max(std::abs(x - at.x), std::abs(z - at.z)) == 3 && map.inside({x, z}) && passable[map.cell({x, z})])
                ring.push_back(map.cell({x, z}));
    return ring;
}

static int32_t fish_shore_route(const MapData &map, const std::vector<uint8_t> &passable,
                                const std::vector<int32_t> &steps, int32_t wet_cell) {
    constexpr float REACH = 6.0f;
    const Vec2 fish = map.position(wet_cell);
    const int32_t x1 = std::min(map.width - 1, int32_t((fish.x + REACH) / 2)), x0 = std::max(0, int32_t((fish.x - REACH) / 2));
    const int32_t z1 = std::min(map.width - 1, int32_t((fish.z + REACH) / 2)), z0 = std::max(0, int32_t((fish.z - REACH) / 2));
    int32_t least = -1;
    for (int32_t z = z0; z <= z1; ++z) {
        for (int32_t x = x0; x <= x1; ++x) {
            const int32_t c = map.cell({x, z});
            if (map.terrain[c] > MapData::SAND || !passable[c] || steps[c] < 0) continue;
            if (map.position(c).distance_to(fish) > REACH) continue;
            if (least < 0 || steps[c] * 2 < least) least = steps[c] * 2;
        }
    }
    return least;
}

int32_t site_route(const MapData &map, const std::vector<uint8_t> &passable, const std::vector<int32_t> &steps,
                   Vec2 site, uint8_t kind) {
    const int32_t c = map.cell_at(site);
    if (kind == MapData::FISH) return fish_shore_route(map, passable, steps, c);
    return steps[c] < 0 ? -1 : steps[c] * 2;
}

Vec2 river_direction(const MapData &map, Vec2 ford) {
    const std::vector<Vec2> &course = map.river_course;
    if (course.size() < 5) return {1, 0};
    const auto nearest = std::min_element(course.begin(), course.end(), [&](Vec2 a, Vec2 b) {
        return a.distance_squared_to(ford) < b.distance_squared_to(ford);
    });
    const int64_t at = nearest - course.begin(), last = int64_t(course.size()) - 1;
    const Vec2 along = course[size_t(std::min(at + 3, last))] - course[size_t(std::max<int64_t>(at - 3, 0))];
    return along.length() < 0.001f ? Vec2{1, 0} : along.normalised();
}
