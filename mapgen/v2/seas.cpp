/*
 * Floods cells with sea, either from one side of the map or round its middle, by writing SEA into
 * d.water. Both ways shape a limit from noise and the starts, test each cell against it, then
 * sample that limit into d.map.coastline. They read d.near_start to keep towns dry, so the
 * distances to the starts have to be measured first. The side sea also needs d.shore and the coast
 * side that coast_frame turns by.
 */
#include "mapgen/v2/steps.h"

namespace v2 {
namespace {

constexpr double DRY_REACH = KIT_RADIUS + 14.0;  // no sea closer to a start
constexpr double BAY_CHANNEL = 13.0;             // half its width
constexpr double SEA_REACH = 88.0;               // an arm of the inland sea ends this far from a start
constexpr double SEA_FADE = 90.0;

// How far the open sea comes in. Towns on the shore always have it before them.
double coast_reach(const Draft &d, double u, const Noise &shore, const Noise &ripple) {
    // With both noises at zero the sea takes a quarter of the map's depth.
    double reach = 0.25 * d.size + shore.at(u) * 0.26 * d.size + ripple.at(u) * 4.0;
    for (const Vec2 start : d.map.starts) {
        const Vec2 at = coast_frame(d, start);
        if (at.z > d.shore.row + 6.0) continue;
        // A town's pull is full within 40 m along the shore and gone at 110 m. It ends KIT_RADIUS
        // + 20 m short of the town, and the max lets it only widen the sea.
        const double fade = 1.0 - smoothstep(40.0, 110.0, std::fabs(u - at.x));
        reach = std::max(reach, (at.z - KIT_RADIUS - 20.0) * fade);
    }
    return reach;
}

bool in_bay(const Shore &shore, double along, double depth, double wobble) {
    if (!(shore.bay_half > 0.0) || !(shore.bay_inner > 0.0)) return false;
    const double a = along / shore.bay_half;
    if (depth <= shore.bay_depth) {
        // Without a channel the bay is open to the sea over its whole width. With one, cells
        // beside the channel fall through to the ellipse below, where b is negative and its square
        // closes the basin toward the sea.
        if (shore.channel == ENDLESS) return std::fabs(a) < 1.0 + 0.15 * wobble;
        if (std::fabs(along - shore.channel) < BAY_CHANNEL * (1.0 + 0.3 * wobble)) return true;
    }
    const double b = (depth - shore.bay_depth) / shore.bay_inner;
    return a * a + b * b < 1.0 + 0.3 * wobble;
}

struct Arm {
    double bearing, out;
};

// The inland sea sends an arm toward every side.
double sea_floor(double angle, const std::vector<Arm> &arms) {
    double reach = 0.0;
    for (const Arm &arm : arms) {
        // The angle off the arm as metres along a circle through the start: 0.5 radians at 120 m
        // gives 60 m.
        const double arc = std::fabs(wrapped(angle - arm.bearing, DetMath::PI)) * arm.out;
        if (arc < SEA_FADE)
            reach = std::max(reach, (arm.out - SEA_REACH) * (1.0 - smoothstep(0.35 * SEA_FADE, SEA_FADE, arc)));
    }
    return reach;
}

}  // namespace

void lay_side_sea(Draft &d) {
    const Noise shore = d.noise(1.0 / 150.0, 3);
    const Noise ripple = d.noise(1.0 / 28.0, 2);
    const Noise bite = d.noise(1.0 / 24.0, 2);
    std::vector<double> reach;
    for (int32_t t = 0; t < d.w; ++t) reach.push_back(coast_reach(d, 2 * t + 1, shore, ripple));
    const Noise bay = d.shore.has_bay ? d.noise(1.0 / 60.0, 2) : Noise();

    for (int32_t c = 0; c < d.n; ++c) {
        const Vec2 p = d.centre(c), at = coast_frame(d, p);
        const bool sea = at.z < reach[size_t(trunc_clamped(at.x / 2.0, 0, d.w - 1))] ||
                         (d.shore.has_bay && in_bay(d.shore, at.x - d.size / 2.0, at.z, bay.at(p)));
        const double near = d.near_start[c];
        if (!sea || near <= DRY_REACH) continue;
        // Frays the shore round a town: with the noise at zero, land holds for 8 m beyond
        // DRY_REACH.
        if (near < DRY_REACH + 16.0 && near <= DRY_REACH + 8.0 + 12.8 * bite.at(p)) continue;
        d.water[c] = SEA;
    }
    for (double u = 0.0; u < d.size; u += 8.0)
        d.map.coastline.push_back(coast_world(d, u - d.size / 2.0, coast_reach(d, u, shore, ripple)));
}

void lay_inland_sea(Draft &d) {
    const Noise shore = d.noise(1.0 / 40.0, 3);
    std::vector<Arm> arms;
    double nearest = ENDLESS, floor = 0.0;
    for (const Vec2 start : d.map.starts) {
        const Vec2 out = start - d.middle;
        arms.push_back({DetMath::angle(out), out.length()});
        nearest = std::min(nearest, arms.back().out);
        floor = std::max(floor, arms.back().out - SEA_REACH);
    }
    // Stays 70 m short of the nearest start, or 58 m when that leaves too little: a start 90 m out
    // gives 20, hence 32.
    double radius = std::min(0.27 * d.size, nearest - 70.0);
    if (radius < 24.0) radius = nearest - 58.0;
    if (radius < 12.0) return;

    const auto edge = [&](double angle) {
        // Sampling the noise on a circle makes the edge meet itself where the angle wraps round.
        return radius * (1.0 + 0.32 * shore.at(40.0 * DetMath::cosine(angle), 40.0 * DetMath::sine(angle)));
    };
    for (int32_t c = 0; c < d.n; ++c) {
        const Vec2 p = d.centre(c) - d.middle;
        const double metres = p.length();
        if (d.near_start[c] <= DRY_REACH || metres >= std::max(1.4 * radius, floor)) continue;
        const double angle = DetMath::angle(p);
        if (metres < edge(angle) || (metres < floor && metres < sea_floor(angle, arms))) d.water[c] = SEA;
    }
    for (int32_t k = 0; k < 48; ++k) {
        const double angle = k * DetMath::TAU / 48.0;
        d.map.coastline.push_back(d.middle + DetMath::from_angle(angle) * std::max(edge(angle), sea_floor(angle, arms)));
    }
}

}  // namespace v2
