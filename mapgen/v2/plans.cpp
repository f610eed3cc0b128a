/*
 * Holds the steps particular to three kinds of map: rock walls round towns, a forest that covers
 * nearly everything, and a gold field ringed by wood. Each measures the spacing of the starts,
 * derives a radius that it stores in the draft, and then rewrites terrain cell by cell. Steps that
 * open ways or place gold read those radii and cut into what was planted, so they belong after the
 * step that sets them. Town ground and water are left out of walls and the wood ring.
 */
#include "mapgen/v2/steps.h"

namespace v2 {
namespace {

constexpr double ARENA_THICK = 12.0, ARENA_ROOM = 18.0, ARENA_CORRIDOR = 10.0, ARENA_MAX_R = 96.0;
constexpr double ARENA_PASS = 14.0, ARENA_WAY_OUT = 36.0;
constexpr double ARENA_PASSES[] = {30.0, -30.0};  // degrees in the side's frame

constexpr double WOODS_BELT = 44.0, WOODS_LANE = 6.0, WOODS_GLADE = 18.0;
constexpr double WOODS_MIN_CLEAR = 84.0, WOODS_MAX_CLEAR = 96.0;
constexpr double WOODS_MOST = 0.62;  // of the dry land

constexpr double GOLD_FIELD_MIN = 22.0, GOLD_FIELD_MAX = 40.0, GOLD_WOOD = 12.0, GOLD_GAP = 8.0;

// Touches just forest, so rock and water inside the disc stay. Cleared cells go back to their base
// height, which must exist by now.
void cut_glade(Draft &d, Vec2 at, double radius) {
    d.within_disc(at, radius, [&](int32_t c, Vec2) {
        if (d.map.terrain[c] == MapData::FOREST) d.clear_to_grass(c);
    });
}

}  // namespace

// A wall of rock round every town, with two passes toward the middle.
void wall_arenas(Draft &d) {
    // Starts 220 m apart give 110 - 12 - 10 = 88, which leaves a corridor of about 20 m between
    // neighbouring walls.
    d.arena_r = clamped(closest(d.map.starts) * 0.5 - ARENA_THICK - ARENA_CORRIDOR, KIT_RADIUS + ARENA_ROOM, ARENA_MAX_R);
    const Noise shape = d.noise(1.0 / 30.0, 2);
    for (int32_t seat = 0; seat < d.players; ++seat) {
        d.near(d.start(seat), d.arena_r + ARENA_THICK + 8.0, [&](int32_t c, Vec2 p) {
            if (d.wet(c) || d.kit_owner[c] >= 0) return;
            const Vec2 local = d.local(seat, p);
            // The noise is read in the side's own frame, so every town gets the same wall, turned
            // to face the middle.
            const double metres = local.length(), from = d.arena_r + 4.0 * shape.at(local);
            if (metres < from || metres > from + ARENA_THICK + 3.0 * shape.at(local * 1.7 + Vec2{50, 50})) return;
            // Where towns are close their rings may overlap; each cell is left to the wall of its
            // nearest start.
            if (d.nearest_start(p) != seat) return;
            for (const double pass : ARENA_PASSES)
                if (radians(std::fabs(wrapped(degrees_of(local) - pass, 180.0))) * metres < ARENA_PASS / 2.0) return;
            d.map.terrain[c] = MapData::ROCK;
        });
    }
}

// Runs overlapping discs along each pass, from just inside the wall to 36 m beyond it, so that
// woods can't plug it. Needs arena_r from the walls.
void clear_ways_out(Draft &d) {
    for (int32_t seat = 0; seat < d.players; ++seat)
        for (const double pass : ARENA_PASSES)
            for (double t = d.arena_r - 6.0; t <= d.arena_r + ARENA_THICK + ARENA_WAY_OUT; t += 2.0)
                d.within_disc(d.kit_point(seat, t, pass), ARENA_PASS / 2.0, [&](int32_t c, Vec2) {
                    if (d.map.terrain[c] == MapData::FOREST) d.map.terrain[c] = MapData::GRASS;
                });
}

// Wood everywhere but in the towns' clearings and in a few glades.
void plant_black_forest(Draft &d, const std::vector<double> &score) {
    d.woods_clear = clamped(closest(d.map.starts) * 0.5 - 4.0, WOODS_MIN_CLEAR, WOODS_MAX_CLEAR);
    const Noise edge = d.noise(1.0 / 26.0, 2);
    const Noise glades = d.noise(1.0 / 34.0, 2);
    const double land = double(std::count(d.water.begin(), d.water.end(), DRY));
    std::vector<int32_t> candidates;
    std::vector<double> values;
    for (int32_t c = 0; c < d.n; ++c) {
        // An endless negative score marks a cell that is not to be planted.
        if (score[c] == -ENDLESS) continue;
        const Vec2 p = d.centre(c);
        double first = ENDLESS, second = ENDLESS;
        for (const Vec2 start : d.map.starts) {
            const double metres = start.distance_to(p);
            if (metres < first) second = first, first = metres;
            else second = std::min(second, metres);
        }
        const double wobble = edge.at(p);
        // Clear ground must be near its own start and also much nearer to it than to the next one.
        // A lead of 44 m means 22 m from the halfway line, so a belt of wood about 44 m wide
        // remains between two towns however close they are.
        if (first <= d.woods_clear + 8.0 * wobble && second - first >= WOODS_BELT * (1.0 + 0.35 * wobble)) continue;
        candidates.push_back(c);
        values.push_back(glades.at(p));
    }
    double cut = 0.55;
    if (double(candidates.size()) > land * WOODS_MOST) {
        std::vector<double> sorted = values;
        // With 10000 dry cells and 8000 candidates, the quantile at 6200 / 8000 = 0.775 lowers the
        // cut until about 6200 are planted. It works on a copy because the values must stay
        // matched to the candidates.
        cut = std::min(cut, quantile(sorted, land * WOODS_MOST / double(candidates.size())));
    }
    for (size_t i = 0; i < candidates.size(); ++i)
        if (values[i] < cut) d.map.terrain[candidates[i]] = MapData::FOREST;
}

void cut_woods_lanes(Draft &d) {
    // Each spot gets a glade and a lane to both of its towns. With more than two sides the lanes
    // also meet in the middle.
    for (const ContestedSpot &spot : contested_spots(d)) {
        cut_glade(d, spot.point, WOODS_GLADE);
        cut_lane(d, d.start(spot.a), spot.point, WOODS_LANE);
        cut_lane(d, spot.point, d.start(spot.b), WOODS_LANE);
        if (d.players > 2) cut_lane(d, spot.point, d.middle, WOODS_LANE);
    }
    if (d.players > 2) cut_glade(d, d.middle, WOODS_GLADE + 4.0);
}

// A ring of wood round the gold in the middle, with a gap toward every town.
void plant_wood_round_gold(Draft &d) {
    double nearest = ENDLESS;
    for (const Vec2 start : d.map.starts) nearest = std::min(nearest, double(start.distance_to(d.middle)));
    // A nearest start at 110 m gives 110 - 52 - 24 = 34. The gold is later spaced by this radius.
    d.gold_r = clamped(nearest - KIT_RADIUS - 24.0, GOLD_FIELD_MIN, GOLD_FIELD_MAX);
    const double inner = d.gold_r + 4.0;
    cut_glade(d, d.middle, inner);
    const Noise ragged = d.noise(1.0 / 12.0, 1);
    d.near(d.middle, inner + GOLD_WOOD + 3.0, [&](int32_t c, Vec2 p) {
        if (d.wet(c) || d.kit_owner[c] >= 0 || !d.open_ground(c)) return;
        const double metres = p.distance_to(d.middle) - 2.5 * ragged.at(p);
        if (metres < inner || metres > inner + GOLD_WOOD) return;
        for (const Vec2 start : d.map.starts) {
            const Vec2 toward = (start - d.middle).normalised(), out = p - d.middle;
            // A straight strip 16 m wide on the town's side of the middle; the first test keeps it
            // from opening the far side too.
            if (out.dot(toward) > 0.0f && std::fabs(out.dot(toward.perpendicular())) < GOLD_GAP) return;
        }
        d.map.terrain[c] = MapData::FOREST;
    });
}

void place_gold_field(Draft &d, const std::vector<uint8_t> &open) {
    // Two players get 6 sites, 3 of them inside; four get 10, again with 3 inside.
    const int32_t count = 2 * d.players + 2, inner = std::max(3, count / 3);
    const double turn = d.random.between(0.0, DetMath::TAU);
    for (int32_t k = 0; k < count; ++k) {
        const bool inside = k < inner;
        // The half step turns the outer ring: with two players the inner sites stand at 0, 120 and
        // 240 degrees and the outer ones at 60, 180 and 300.
        const double angle = inside ? k * DetMath::TAU / inner : (k - inner + 0.5) * DetMath::TAU / (count - inner);
        const Vec2 at = d.middle + DetMath::from_angle(turn + angle) * ((inside ? 0.32 : 0.72) * d.gold_r);
        // A site that fails is tried once more with 8 in place of 4; if that fails too, the field
        // has one fewer.
        if (!place(d, at, MapData::GOLD, 2400, open, 4.0)) place(d, at, MapData::GOLD, 2400, open, 8.0);
    }
}

}  // namespace v2
