#include "mapgen/v2/steps.h"

namespace v2 {
namespace {

constexpr double FORD_REACH = 10.0;

Vec2 across(double angle) { return DetMath::from_angle(angle).perpendicular(); }

// From a straight line through the map to the nearest start.
double room_beside(const Draft &d, double angle, double offset) {
    double room = ENDLESS;
    for (const Vec2 start : d.map.starts)
        room = std::min(room, std::fabs(double((start - d.middle).dot(across(angle))) - offset));
    return room;
}

// The line that parts the sides most evenly, and among those the one that leaves them most room.
double best_angle(const Draft &d) {
    double best = 0.0, most = -ENDLESS;
    for (int32_t k = 0; k < 36; ++k) {
        const double angle = k * DetMath::PI / 36.0;
        int32_t left = 0;
        for (const Vec2 start : d.map.starts) left += (start - d.middle).dot(across(angle)) > 0.0f;
        const double score = room_beside(d, angle, 0.0) - 1000.0 * std::abs(2 * left - d.players);
        if (score > most) most = score, best = angle;
    }
    return best;
}

bool has_room(const Draft &d, double angle, double offset, double half) {
    return room_beside(d, angle, offset) >= KIT_RADIUS + half + 10.0;
}

// Halfway between the towns to either side of the middle; none when all stand on one side.
double offset_between_towns(const Draft &d, double angle) {
    double left = -ENDLESS, right = ENDLESS;
    for (const Vec2 start : d.map.starts) {
        const double off = (start - d.middle).dot(across(angle));
        if (off > 0.0) right = std::min(right, off);
        else left = std::max(left, off);
    }
    return left == -ENDLESS || right == ENDLESS ? 0.0 : (left + right) / 2.0;
}

void stamp(Draft &d, Vec2 p, double radius, uint8_t kind) {
    d.within_disc(p, radius, [&](int32_t c, Vec2) {
        if (!d.wet(c)) d.water[c] = kind;
    });
}

void mark_ford(Draft &d, Vec2 p, double radius) {
    d.within_disc(p, radius, [&](int32_t c, Vec2) {
        if (d.water[c] == RIVER) d.ford[c] = 1;
    });
}

void lay_ford(Draft &d, Vec2 p) {
    mark_ford(d, p, FORD_REACH);
    d.map.crossings.push_back(p);
    d.map.crossing_width.push_back(float(2.0 * FORD_HALF));
}

void lay_river(Draft &d, double angle, double offset, double half) {
    if (!has_room(d, angle, offset, half)) return;
    const double amplitude = clamped(room_beside(d, angle, offset) - KIT_RADIUS - half - 16.0, 0.0, 0.09 * d.size);
    const Noise bend = d.noise(1.0 / 150.0, 2);
    const Noise swell = d.noise(1.0 / 60.0, 1);

    const Vec2 along = DetMath::from_angle(angle), normal = across(angle);
    std::vector<Vec2> course, inside;
    for (double t = -d.size; t <= d.size; t += 2.0) {
        const Vec2 p = d.middle + normal * offset + along * t + normal * (bend.at(t) * amplitude * 1.6);
        if (d.edge_distance(p) < -8.0) continue;
        course.push_back(p);
        if (d.edge_distance(p) > 24.0) inside.push_back(p);
    }
    if (course.size() < 8) return;
    for (const Vec2 p : course) stamp(d, p, half * (0.85 + 0.3 * swell.at(double(p.x) + p.z)), RIVER);
    d.map.river_course.insert(d.map.river_course.end(), course.begin(), course.end());
    if (inside.empty()) return;

    const double metres = 2.0 * double(inside.size());
    const int64_t fords = d.recipe.rivers > 1 ? trunc_clamped(std::round(metres / 170.0), 1, 4)
                                              : trunc_clamped(std::round(metres / 110.0), 2, 6);
    for (int64_t k = 0; k < fords; ++k) {
        const double at = (double(k) + 0.5 + d.random.between(-0.15, 0.15)) / double(fords) * double(inside.size());
        lay_ford(d, inside[size_t(trunc_clamped(at, 0, int64_t(inside.size()) - 1))]);
    }
}

// Two rivers side by side may run into one another. Their water is then wider than a ford, which would end in the deep.
void lead_fords_to_the_banks(Draft &d, Vec2 across) {
    for (const Vec2 ford : d.map.crossings)
        for (const Vec2 step : {across * 2.0, across * -2.0})
            for (Vec2 p = ford; d.edge_distance(p) > 0.0 && d.wet(d.map.cell_at(p)); p += step) mark_ford(d, p, FORD_HALF);
}

bool lake_fits(const Draft &d, Vec2 centre, double radius) {
    for (const Vec2 start : d.map.starts)
        if (start.distance_to(centre) < KIT_RADIUS + radius + 16.0) return false;
    bool dry = true;
    d.near(centre, radius + 14.0, [&](int32_t c, Vec2) { dry = dry && !d.wet(c); });
    return dry;
}

}  // namespace

void lay_rivers(Draft &d) {
    if (d.recipe.rivers == 0) return;
    const double angle = best_angle(d);
    if (d.recipe.rivers == 1) {
        lay_river(d, angle, 0.0, 5.0);
    } else if (d.players == 2) {  // two side by side, with a land between them
        const double offset = clamped(room_beside(d, angle, 0.0) - KIT_RADIUS - 37.0, 0.0, 0.12 * d.size);
        lay_river(d, angle, offset, 6.0);
        lay_river(d, angle, -offset, 6.0);
        lead_fords_to_the_banks(d, across(angle));
    } else {
        // A cross through the middle, or the one arm of it that has room. With an odd number of sides a town can stand
        // in the way of both; a land of great rivers must not be left without any, so they then pass beside the middle.
        const double second = angle + DetMath::PI / 2.0;
        const bool through_middle = has_room(d, angle, 0.0, 6.0) || has_room(d, second, 0.0, 6.0);
        for (const double a : {angle, second}) lay_river(d, a, through_middle ? 0.0 : offset_between_towns(d, a), 6.0);
    }
}

void lay_lakes(Draft &d) {
    const int32_t count = int32_t(std::round(d.recipe.lakes * d.size / 384.0));
    const Noise shape = d.noise(1.0 / 18.0, 2);
    for (int32_t lake = 0; lake < count; ++lake) {
        for (int32_t tries = 0; tries < 40; ++tries) {
            const double radius = d.random.between(9.0, 17.0) * std::sqrt(d.size / 384.0);
            const double x = d.random.between(radius + 16.0, d.size - radius - 16.0);
            const double z = d.random.between(radius + 16.0, d.size - radius - 16.0);
            const Vec2 centre{float(x), float(z)};
            if (!lake_fits(d, centre, radius)) continue;
            d.near(centre, 1.4 * radius, [&](int32_t c, Vec2 p) {
                if (!d.wet(c) && p.distance_to(centre) < radius * (1.0 + 0.35 * shape.at(p))) d.water[c] = LAKE;
            });
            d.map.lake_centres.push_back(centre);
            break;
        }
    }
}

}  // namespace v2
