#include "view/units/hull_spread.h"

#include <algorithm>
#include <cmath>

#include "view/draw_scale.h"

static Vec2 limited(Vec2 v, double length) { return double(v.length()) > length ? v.normalised() * length : v; }

Vec2 HullSpread::overlap(const Footprint &a, const Footprint &b) {
    const Vec2 way = b.middle - a.middle;
    const double reach_of_both = a.half_length + b.half_length + MARGIN_M;
    if (way.length_squared() >= reach_of_both * reach_of_both) return {};
    const Vec2 a_beside = a.along.perpendicular(), b_beside = b.along.perpendicular();
    const double alike = std::abs(a.along.dot(b.along)), across = std::abs(a_beside.dot(b.along));
    const std::pair<Vec2, double> sides[] = {{a.along, a.half_length + b.half_length * alike + b.half_width * across},
                                             {a_beside, a.half_width + b.half_length * across + b.half_width * alike},
                                             {b.along, b.half_length + a.half_length * alike + a.half_width * across},
                                             {b_beside, b.half_width + a.half_length * across + a.half_width * alike}};
    double least = 1e300;
    Vec2 push;
    for (const auto &[axis, reach] : sides) {
        const double apart = way.dot(axis), depth = reach + MARGIN_M - std::abs(apart);
        if (depth <= 0.0) return {};
        if (depth < least) least = depth, push = apart >= 0.0 ? axis : -axis;
    }
    if (way.length_squared() < 0.0001f) push = a.along.perpendicular();  // on one spot: side by side
    return push * least;
}

void HullSpread::consume(const Snapshot &latest, const std::vector<DrawEntry> &table) {
    if (offsets.size() < size_t(latest.unit_count())) offsets.resize(size_t(latest.unit_count()));
    hulls.clear();
    for (int32_t slot = 0; slot < latest.unit_count(); ++slot) {
        const size_t i = size_t(slot);
        const DrawEntry &entry = table[size_t(latest.type[i])];
        if (entry.kind != DrawEntry::HULL || entry.lift == Hulls::IN_AIR || !latest.alive[i] || !latest.position(slot).is_finite()) continue;
        Offset &offset = offsets[i];
        const bool is_new = offset.generation != latest.generation[i];
        if (is_new) offset = {latest.generation[i], {}, {}};  // whatever hull had the slot before
        const Hulls::Item &item = *Hulls::item(entry.hull);
        const double yaw = Hulls::instance_yaw(entry.hull, latest.facing[i]), size = DrawScale::DRAW_SCALE * Hulls::hull_scale(entry.hull) / 2;
        const Vec2 ahead{float(std::cos(yaw)), float(-std::sin(yaw))}, beside{float(std::sin(yaw)), float(std::cos(yaw))};
        hulls.push_back({slot, latest.position(slot), offset.now,
                         {{}, item.dims.x >= item.dims.z ? ahead : beside, item.long_side() * size, item.short_side() * size}, is_new});
    }
    find_neighbours();
    for (int round = 0; round < ROUNDS && !neighbours.empty(); ++round)
        if (!push_apart()) break;
    for (const Hull &hull : hulls) {
        Offset &offset = offsets[size_t(hull.slot)];
        offset.before = offset.now;
        offset.now = offset.now + limited(hull.offset - offset.now, STEP_M);
        if (hull.is_new) offset.before = offset.now;  // it appears in its place
    }
}

// Each two that touch or may soon, once: a hull meets those that come after it in its own square and the four beyond it.
void HullSpread::find_neighbours() {
    double reach = 0.0;
    for (const Hull &hull : hulls) reach = std::max(reach, hull.print.half_length);
    const double side = 2 * reach + MARGIN_M + STEP_M;
    constexpr int64_t ROW = 1000000;
    for (Hull &hull : hulls) {
        hull.print.middle = hull.base + hull.offset;
        hull.square = int64_t(std::floor(hull.print.middle.z / side)) * ROW + int64_t(std::floor(hull.print.middle.x / side));
    }
    std::sort(hulls.begin(), hulls.end(), [](const Hull &a, const Hull &b) { return a.square < b.square; });
    neighbours.clear();
    size_t below = 0;  // the first in the next row
    for (size_t i = 0; i < hulls.size(); ++i) {
        const Hull &a = hulls[i];
        const auto meet = [&](size_t from, int64_t last_square) {
            for (size_t k = from; k < hulls.size() && hulls[k].square <= last_square; ++k) {
                const double near = a.print.half_length + hulls[k].print.half_length + MARGIN_M + STEP_M;
                if ((hulls[k].print.middle - a.print.middle).length_squared() < near * near) neighbours.push_back({int32_t(i), int32_t(k)});
            }
        };
        while (below < hulls.size() && hulls[below].square < a.square + ROW - 1) ++below;
        meet(i + 1, a.square + 1);
        meet(below, a.square + ROW + 1);
    }
}

bool HullSpread::push_apart() {
    bool moved = false;
    for (const auto &[first, second] : neighbours) {
        Hull &a = hulls[size_t(first)], &b = hulls[size_t(second)];
        const Vec2 push = overlap(a.print, b.print) * 0.5;
        if (push == Vec2()) continue;
        a.print.middle = a.print.middle - push, b.print.middle = b.print.middle + push;
        moved = true;
    }
    for (Hull &hull : hulls) {
        hull.offset = limited(hull.print.middle - hull.base, hull.print.half_length);
        hull.print.middle = hull.base + hull.offset;
    }
    return moved;
}
