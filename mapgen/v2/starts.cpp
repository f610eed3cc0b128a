/*
 * Chooses where the sides start, which way each one faces, and which cells belong to its kit.
 * place_starts draws the points on a ring, along a shore or on islands, then takes the frames from
 * d.middle, which the shore layout moves. The shore layout also fills in d.shore, and its coast
 * side is what coast_world and coast_frame turn by. measure_starts needs the finished starts and
 * leaves the distances that later steps read.
 */
#include "mapgen/v2/steps.h"

namespace v2 {
namespace {

constexpr double EDGE_ROOM = 6.0;  // between the ground of a town and the edge of the map
constexpr double SHORE_ROW = 0.25;

// Spreads points evenly along an ellipse or a piece of it.
std::vector<Vec2> ellipse_points(Vec2 centre, double a, double b, double from, double span, int32_t count, bool closed) {
    constexpr int32_t STEPS = 256;
    const auto at = [&](double t) { return centre + Vec2{float(a * DetMath::cosine(t)), float(b * DetMath::sine(t))}; };
    // The length walked so far at each step. Equal angles would crowd points at the narrow ends of
    // an ellipse, so the points are spaced by this instead.
    std::vector<float> length{0.0f};
    Vec2 last = at(from);
    for (int32_t k = 1; k <= STEPS; ++k) {
        const Vec2 next = at(from + span * k / STEPS);
        length.push_back(length.back() + last.distance_to(next));
        last = next;
    }
    // On a closed curve the end is the beginning, so four points stand a quarter apart; on an open
    // one they stand a third apart and take both ends.
    const double step = double(length.back()) / (closed ? count : std::max(1, count - 1));
    std::vector<Vec2> points;
    // Carried over between points, as the wanted length only grows.
    int32_t k = 0;
    for (int32_t m = 0; m < count; ++m) {
        const double want = m * step;
        while (k < STEPS && length[k + 1] < want) ++k;
        const double part = k == STEPS ? 0.0 : (want - length[k]) / std::max(0.0001, double(length[k + 1]) - length[k]);
        points.push_back(at(from + span * (k + part) / STEPS));
    }
    return points;
}

// Round the middle, on a common circle that keeps every town inside the map.
void place_ring(Draft &d, double rotation) {
    std::vector<double> angles;
    for (int32_t p = 0; p < d.players; ++p) {
        const double jitter = d.random.between(-0.04, 0.04);
        angles.push_back(rotation + p * DetMath::TAU / d.players + jitter);
    }
    // The room from the middle to a side. Divided by the larger of cosine and sine it is the reach
    // in that direction; that divisor is at least 0.7, so never zero. The tightest direction sets
    // the ring for all.
    const double room = d.size / 2.0 - KIT_RADIUS - EDGE_ROOM;
    double ring = 0.4 * d.size;
    for (const double a : angles)
        ring = std::min(ring, room / std::max(std::fabs(DetMath::cosine(a)), std::fabs(DetMath::sine(a))));
    for (const double a : angles) {
        const double inward = d.random.between(0.97, 1.0);
        d.map.starts.push_back(d.middle + DetMath::from_angle(a) * (ring * inward));
    }
}

// Along the sea: a U whose ends stand on the shore, or a ring when that leaves the towns more room. Points are first
// (along the edge from its middle, away from it).
void place_along_shore(Draft &d) {
    // Has to be drawn before the first coast_world, which reads it.
    d.map.coast_side = int32_t(d.random.choice(4));
    const double margin = KIT_RADIUS + EDGE_ROOM, row = SHORE_ROW * d.size + 36.0, far_row = d.size - margin;
    const double half = d.size / 2.0 - margin, ring_depth = (row + far_row) / 2.0;
    std::vector<Vec2> points =
        ellipse_points({0.0f, float(row)}, half, far_row - row, 0.0, DetMath::PI, d.players, false);
    std::vector<Vec2> ring;
    for (int32_t k = 0; k < 12; ++k) {
        std::vector<Vec2> turned = ellipse_points({0.0f, float(ring_depth)}, half, (far_row - row) / 2.0,
                                                  k * DetMath::TAU / d.players / 12.0, DetMath::TAU, d.players, true);
        // Half a metre of gain is needed to replace an earlier turn, so rounding noise does not
        // decide.
        if (ring.empty() || closest(turned) > closest(ring) + 0.5) ring = std::move(turned);
    }
    // The U is kept while its closest pair has at least 90 percent of the ring's: 90 m against 100
    // still counts.
    const bool u_shape = closest(points) >= 0.9 * closest(ring);
    if (!u_shape) points = ring;

    const double mirror = d.random.choice(2) == 0 ? 1.0 : -1.0;
    for (const Vec2 p : points) {
        const double jitter = d.random.between(-4.0, 4.0);
        d.map.starts.push_back(coast_world(d, clamped(p.x * mirror + jitter, -half, half), p.z));
    }
    // Set before the frames are taken, so the towns face the middle of their own layout and not of
    // the map.
    d.middle = coast_world(d, 0.0, ring_depth);

    const double inset = KIT_RADIUS + 12.0;
    d.shore = {.row = row, .has_bay = d.players > 2, .bay_depth = u_shape ? row : ring_depth, .bay_half = half - inset,
               .bay_inner = (u_shape ? far_row - row : (far_row - row) / 2.0) - inset};
    if (!d.shore.has_bay || u_shape) return;
    // The channel opens between the two neighbours that stand nearest the sea.
    double least = ENDLESS;
    // Runs over neighbouring pairs, the last with the first. The channel is stored from the middle
    // of the edge, the measure in_bay compares it with.
    for (int32_t s = 0; s < d.players; ++s) {
        const Vec2 between = coast_frame(d, (d.start(s) + d.start((s + 1) % d.players)) / 2.0);
        if (between.z < least) least = between.z, d.shore.channel = between.x - d.size / 2.0;
    }
}

}  // namespace

Vec2 coast_world(const Draft &d, double along, double depth) {
    const double u = d.size / 2.0 + along;
    switch (d.map.coast_side) {
        case 0: return {float(u), float(depth)};
        case 1: return {float(d.size - depth), float(u)};
        case 2: return {float(u), float(d.size - depth)};
        default: return {float(depth), float(u)};
    }
}

// Undoes coast_world, except that x counts from the corner and not from the middle of the edge.
// With size 400 and side 1, along 10 and depth 30 give (370, 210), which comes back as (210, 30).
Vec2 coast_frame(const Draft &d, Vec2 p) {
    const float size = float(d.size);
    switch (d.map.coast_side) {
        case 0: return {p.x, p.z};
        case 1: return {p.z, size - p.x};
        case 2: return {p.x, size - p.z};
        default: return {p.z, p.x};
    }
}

void place_starts(Draft &d) {
    d.middle = {float(d.size / 2.0), float(d.size / 2.0)};
    double rotation = d.random.between(0.0, DetMath::TAU);
    if (d.players == 2) {  // two sides face each other across a diagonal; the first turn is drawn all the same
        const int64_t corner = d.random.choice(4);
        const double jitter = d.random.between(-0.12, 0.12);
        rotation = DetMath::PI / 4.0 + double(corner) * DetMath::PI / 2.0 + jitter;
    }
    if (d.recipe.sea == V2Maps::Sea::SIDE) place_along_shore(d);
    else if (d.recipe.sea == V2Maps::Sea::ISLANDS) place_island_starts(d, rotation);
    else place_ring(d, rotation);
    for (const Vec2 start : d.map.starts) d.frames.push_back(float(DetMath::angle(d.middle - start)));
}

void measure_starts(Draft &d) {
    d.kit_owner.assign(d.n, -1);
    // Cells beyond the reach below keep this value. The extra 40 m cover the frayed shore of the
    // side sea, which looks up to KIT_RADIUS + 30.
    d.near_start.assign(d.n, 9999.0f);
    for (int32_t s = 0; s < d.players; ++s) {
        d.near(d.start(s), KIT_RADIUS + 40.0, [&](int32_t c, Vec2 p) {
            const float metres = p.distance_to(d.start(s));
            // The nearest start wins and a tie stays with the lower seat. A later, nearer start
            // also takes over the kit cell, as its distance is smaller still.
            if (metres >= d.near_start[c]) return;
            d.near_start[c] = metres;
            if (metres <= KIT_RADIUS) d.kit_owner[c] = s;
        });
    }
}

}  // namespace v2
