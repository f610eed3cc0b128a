/*
 * Finds the separate pieces of a house mesh and colours the vertices of those that stand low and
 * small on the ground, leaving 0 on the rest.
 */
#include "view/buildings/small_things.h"

#include <cmath>
#include <map>
#include <numeric>

#include "engine/gfx/box.h"

void mark_small_things(Surface &house, double foot) {
    constexpr double LOWEST = 0.25, HIGHEST = 1.4, WIDEST = 1.6, ON_GROUND = 0.15;
    const size_t vertices = house.vertices();
    // What hangs together: by triangles, and where vertices touch, because seams double them.
    std::vector<size_t> part(vertices);
    std::iota(part.begin(), part.end(), size_t(0));
    const auto root = [&](size_t i) {
        while (part[i] != i) i = part[i] = part[part[i]];
        return i;
    };
    // Vertices that round to the same 2 mm cell are joined with the first one found there.
    std::map<std::array<int64_t, 3>, size_t> places;
    for (size_t i = 0; i < vertices; ++i) {
        const Vec3 p = house.point(i);
        const std::array<int64_t, 3> place{std::lround(p.x * 500), std::lround(p.y * 500), std::lround(p.z * 500)};
        part[root(i)] = root(places.try_emplace(place, i).first->second);
    }
    for (size_t i = 0; i < house.triangles(); ++i) {
        const auto corners = house.triangle(i);
        part[root(corners[1])] = root(corners[0]);
        part[root(corners[2])] = root(corners[0]);
    }
    std::vector<Box> sizes(vertices);
    // Only the box at a piece's root is filled.
    for (size_t i = 0; i < vertices; ++i) sizes[root(i)].add(house.point(i));
    // Colours that the mesh had before are lost.
    house.colours.assign(vertices * 4, 0.0f);
    for (size_t i = 0; i < vertices; ++i) {
        const Box &thing = sizes[root(i)];
        const Vec3 size = thing.size(), middle = thing.centre();
        const double high = thing.high.y - foot;
        if (thing.low.y - foot > ON_GROUND || high < LOWEST || high > HIGHEST || std::max(size.x, size.z) > WIDEST) continue;
        // The value tells the quarter in which the thing's middle lies: x = 2, z = -3 gives 0.5.
        // The lowest is 0.25, so 0 stays free for everything else.
        house.colours[i * 4] = float(1 + (middle.x > 0) + 2 * (middle.z > 0)) / 4;
    }
}
