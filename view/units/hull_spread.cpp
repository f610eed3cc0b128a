#include "view/units/hull_spread.h"

#include <algorithm>
#include <cmath>

#include "view/draw_scale.h"

static Vec2 limited(Vec2 v, double length) { return double(v.length()) > length ? v.normalised() * length : v; }

Vec2 HullSpread::overlap(const Footprint &a, const Footprint &b) {
    const Vec2 way = b.middle - a.middle;
    const double reach_of_both = a.half_length + b.half_length + MARGIN_M;
    if (way.length_squared() >= reach_of_both * reach_of_both) return {};
    double least = 1e300;
    Vec2 push;
    for (const Vec2 axis : {a.along, a.along.perpendicular(), b.along, b.along.perpendicular()}) {
        const auto reach = [&](const Footprint &f) { return f.half_length * std::abs(f.along.dot(axis)) + f.half_width * std::abs(f.along.perpendicular().dot(axis)); };
        const double depth = reach(a) + reach(b) + MARGIN_M - std::abs(way.dot(axis));
        if (depth <= 0.0) return {};
        if (depth < least) least = depth, push = way.dot(axis) >= 0.0f ? axis : -axis;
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
    for (int round = 0; round < ROUNDS && hulls.size() > 1; ++round)
        if (!push_apart()) break;
    for (const Hull &hull : hulls) {
        Offset &offset = offsets[size_t(hull.slot)];
        offset.before = offset.now;
        offset.now = offset.now + limited(hull.offset - offset.now, STEP_M);
        if (hull.is_new) offset.before = offset.now;  // it appears in its place
    }
}

bool HullSpread::push_apart() {
    double reach = 0.0;
    for (const Hull &hull : hulls) reach = std::max(reach, hull.print.half_length);
    const auto column = [&](float metres) { return int64_t(std::floor(double(metres) / (2 * reach))); };
    const auto cell = [](int64_t x, int64_t z) { return z * 1000000 + x; };
    cells.clear();
    for (size_t i = 0; i < hulls.size(); ++i) {
        const Vec2 at = hulls[i].base + hulls[i].offset;
        cells.push_back({cell(column(at.x), column(at.z)), int32_t(i)});
    }
    std::sort(cells.begin(), cells.end());

    bool moved = false;
    for (size_t i = 0; i < hulls.size(); ++i) {
        Hull &a = hulls[i];
        a.print.middle = a.base + a.offset;
        const int64_t x = column(a.print.middle.x), z = column(a.print.middle.z);
        for (int64_t row = z - 1; row <= z + 1; ++row) {
            auto at = std::lower_bound(cells.begin(), cells.end(), std::pair<int64_t, int32_t>(cell(x - 1, row), 0));
            for (; at != cells.end() && at->first <= cell(x + 1, row); ++at) {
                if (size_t(at->second) <= i) continue;  // each pair once
                Hull &b = hulls[size_t(at->second)];
                b.print.middle = b.base + b.offset;
                const Vec2 push = overlap(a.print, b.print);
                if (push == Vec2()) continue;
                a.offset = a.offset - push * 0.5, b.offset = b.offset + push * 0.5;
                moved = true;
            }
        }
    }
    for (Hull &hull : hulls) hull.offset = limited(hull.offset, hull.print.half_length);
    return moved;
}
