/*
 * Plants a map's woods and then makes sure that no start stays shut in. A noise score is worked
 * out for the cells that may carry forest and turned into trees by a threshold, or handed to the
 * black forest plan; the woods of each town are laid on top. The second half floods the walkable
 * ground from one start of a group and cuts lanes until the others are reached. Both halves work
 * on the draft's terrain, and planting has to come first, since woods laid after the lanes could
 * close them again.
 */
#include "mapgen/v2/steps.h"
#include "mapgen/walking.h"

namespace v2 {
namespace {

// Metres round a crossing that scattered forest and the second woods leave free, so that trees
// don't block a ford.
constexpr double CROSSING_CLEAR = 22.0;

// The two woods inside every town's ground, in the side's own frame: degrees and metres from and to.
struct KitWood {
    double from, to, inner, outer;
};
// The first wood straddles the direction of 180 degrees, so its range runs on to 236 instead of
// jumping to -124.
constexpr KitWood KIT_WOOD[] = {{124, 236, 11, 34}, {-116, -78, 18, 36}};
constexpr double KIT_WOOD_CLEAR = 10.0;

// One more beyond it, on the first of these sides that has the room.
constexpr double SECOND_WOOD_NEAR = 58.0, SECOND_WOOD_FAR = 74.0, SECOND_WOOD_HALF = 28.0;
// Tried in this order, so an earlier side wins as soon as it has nearly all of its room.
constexpr double SECOND_WOOD_SIDES[] = {125, -125, 160, -160, 95, -95, 180};

bool crossing_near(const Draft &d, Vec2 p) {
    for (const Vec2 crossing : d.map.crossings)
        if (crossing.distance_to(p) < CROSSING_CLEAR) return true;
    return false;
}

// Goes over cells, not woods: a cell belongs to at most one seat through `kit_owner`, and its
// place in that seat's own frame decides whether it lies in one of the two arcs.
void plant_kit_woods(Draft &d, const Noise &shape, const Noise &line) {
    for (int32_t c = 0; c < d.n; ++c) {
        const int32_t seat = d.kit_owner[c];
        if (seat < 0 || !d.open_ground(c)) continue;
        const Vec2 local = d.local(seat, d.centre(c));
        const double metres = local.length(), degrees = degrees_of(local);
        for (const KitWood &wood : KIT_WOOD) {
            // Brings the direction into the range of the wood: for 124 to 236, a cell at -150
            // becomes 210 and lies inside, while for -116 to -78 it also becomes 210 and is passed
            // over. The sway below is read from this value, so it runs on smoothly across 180.
            const double a = degrees < wood.from ? degrees + 360.0 : degrees;
            if (a > wood.to) continue;
            const double edge = 4.0 * shape.at(local), sway = 7.0 * line.at(3.0 * a);
            // `edge` moves the two rims apart, `sway` moves both the same way. With noise of 1 and
            // -1 the first wood would begin at 11 - 2 - 2.45 = 6.55 m, and the lower bound holds
            // it at 10 m from the start.
            const double near = std::max(KIT_WOOD_CLEAR, wood.inner - 0.5 * edge + 0.35 * sway);
            if (metres >= near && metres <= wood.outer + edge + 0.5 * sway) d.map.terrain[c] = MapData::FOREST;
        }
    }
}

// Both counts are needed to tell a cramped side from a free one: `whole` is the size of the shape
// itself, `cells` is what the ground leaves of it.
struct SecondWood {
    std::vector<int32_t> cells;  // where it can grow
    int32_t whole = 0;           // how many it would have on free ground
};

// Scans a square round the middle of the wood and keeps the cells inside a ragged arc. Changes
// nothing in the draft, so several sides can be tried and compared.
SecondWood second_wood(const Draft &d, int32_t seat, double side, const Noise &shape) {
    const double halfway = (SECOND_WOOD_NEAR + SECOND_WOOD_FAR) / 2.0;
    const Vec2 centre = d.kit_point(seat, halfway, side);
    // Half the depth and half the width of the arc, each with a margin: 8 + 8 + 66 * sin(36
    // degrees) is about 55 m.
    const double reach =
        (SECOND_WOOD_FAR - SECOND_WOOD_NEAR) / 2.0 + 8.0 + halfway * DetMath::sine(radians(SECOND_WOOD_HALF + 8.0));
    // The cast rounds towards zero, so the extra cell is also what keeps the square wide enough at
    // negative coordinates.
    const int32_t x0 = int32_t((centre.x - reach) / 2.0) - 1, x1 = int32_t((centre.x + reach) / 2.0) + 1;
    const int32_t z0 = int32_t((centre.z - reach) / 2.0) - 1, z1 = int32_t((centre.z + reach) / 2.0) + 1;
    SecondWood wood;
    for (int32_t z = z0; z <= z1; ++z) {
        for (int32_t x = x0; x <= x1; ++x) {
            const Vec2 p{float(2 * x + 1), float(2 * z + 1)}, local = d.local(seat, p);
            const double metres = local.length();
            if (metres < SECOND_WOOD_NEAR - 4.0 || metres > SECOND_WOOD_FAR + 4.0) continue;
            const double off = std::fabs(wrapped(degrees_of(local) - side, 180.0));
            if (off > SECOND_WOOD_HALF + 6.0 * shape.at(local * 0.7 + Vec2{40, 40})) continue;
            const double edge = 4.0 * shape.at(local * 1.3);
            if (metres < SECOND_WOOD_NEAR - 0.5 * edge || metres > SECOND_WOOD_FAR + edge) continue;
            // Counted before the test for the map's edge, so a side that hangs over the edge shows
            // as short of room.
            ++wood.whole;
            if (!d.map.inside({x, z})) continue;
            const int32_t c = d.map.cell({x, z});
            // Forest that already stands there counts as room, as it ends up as part of the wood
            // anyway.
            if (!d.open_ground(c) && d.map.terrain[c] != MapData::FOREST) continue;
            if (d.to_water[c] < 4.0f || crossing_near(d, p)) continue;
            bool free = true;
            for (int32_t other = 0; other < d.players; ++other)
                free = free && (other == seat || d.start(other).distance_to(p) > KIT_RADIUS + 8.0);
            if (free) wood.cells.push_back(c);
        }
    }
    return wood;
}

// Takes the first side with at least 90% of its shape free, 225 cells of 250 for example. If none
// has that, the side with the most cells is used, and a seat without a single free cell gets no
// second wood.
void plant_second_woods(Draft &d, const Noise &shape) {
    for (int32_t seat = 0; seat < d.players; ++seat) {
        std::vector<int32_t> best;
        for (const double side : SECOND_WOOD_SIDES) {
            SecondWood wood = second_wood(d, seat, side, shape);
            // Has to be worked out before the move below empties `wood.cells`.
            const bool enough = double(wood.cells.size()) >= 0.9 * wood.whole;
            if (wood.cells.size() > best.size()) best = std::move(wood.cells);
            if (enough) break;
        }
        for (const int32_t c : best) d.map.terrain[c] = MapData::FOREST;
    }
}

// Joins the seats from `first` to `first + count - 1`. Each round floods afresh, because the last
// lane changed the ground, and cuts one lane from the lowest seat still shut out to the nearest
// reached one. The number of rounds is bounded, so a lane that fails to join its start can't keep
// the loop going.
void connect(Draft &d, int32_t first, int32_t count) {
    for (int32_t tries = 0; tries < count && count > 1; ++tries) {
        const std::vector<uint8_t> reached = reached_from(passable_mask(d.map), d.w, {d.map.cell_at(d.start(first))});
        const auto is_reached = [&](int32_t seat) { return reached[d.map.cell_at(d.start(seat))] != 0; };
        int32_t shut = first;
        while (shut < first + count && is_reached(shut)) ++shut;
        if (shut == first + count) return;
        int32_t target = -1;
        for (int32_t seat = first; seat < first + count; ++seat) {
            if (!is_reached(seat)) continue;
            if (target < 0 || d.start(seat).distance_to(d.start(shut)) < d.start(target).distance_to(d.start(shut)))
                target = seat;
        }
        if (target < 0) return;  // the first start itself can't be walked on: no lane would help
        cut_lane(d, d.start(shut), d.start(target));
    }
}

}  // namespace

void plant_forests(Draft &d) {
    const Noise patches = d.noise(1.0 / 46.0, 3, 22.0);
    const Noise country = d.noise(1.0 / 240.0, 2, 60.0);
    const Noise kit_shape = d.noise(1.0 / 14.0, 2);
    const Noise kit_line = d.noise(1.0 / 40.0, 1);
    // Cells that can't carry forest keep minus infinity, which is above no threshold, and stay out
    // of `eligible` so that they don't distort the share.
    std::vector<double> score(size_t(d.n), -ENDLESS), eligible;
    for (int32_t c = 0; c < d.n; ++c) {
        if (!d.open_ground(c) || d.near_start[c] <= KIT_RADIUS || d.to_water[c] < 4.0f || d.islet_cell[c]) continue;
        const Vec2 p = d.centre(c);
        if (d.near_start[c] < d.arena_r || crossing_near(d, p)) continue;
        score[c] = patches.at(p) + 0.9 * country.at(p);
        eligible.push_back(score[c]);
    }
    if (d.recipe.plan == V2Maps::Plan::BLACK_FOREST) {
        plant_black_forest(d, score);
    } else {
        // A share of 0.17 gives the 0.83 quantile, so about 17% of the eligible cells score above
        // it and become forest.
        const double cut = quantile(eligible, 1.0 - d.recipe.forest);
        for (int32_t c = 0; c < d.n; ++c)
            if (score[c] > cut) d.map.terrain[c] = MapData::FOREST;
    }
    // Comes after the threshold, so the woods of the towns are added to the recipe's share and not
    // taken from it.
    plant_kit_woods(d, kit_shape, kit_line);
    plant_second_woods(d, kit_shape);
}

void connect_starts(Draft &d) {
    if (d.recipe.sea != V2Maps::Sea::ISLANDS) return connect(d, 0, d.players);
    int32_t first = 0;
    // Seats of an island follow each other: groups of 3 and 2 are seats 0 to 2 and 3 to 4. They
    // are joined only among themselves, as a lane doesn't bridge the sea.
    for (const int32_t count : d.group_sizes) connect(d, first, count), first += count;
}

// Clears overlapping discs every 2 m along a wavy line. Forest and rock turn to grass and deep
// river cells become a ford; other deep water stays as it is.
void cut_lane(Draft &d, Vec2 from, Vec2 to, double half) {
    const Noise wiggle = d.noise(1.0 / 60.0, 1);
    // The lower bound keeps `t / length` defined when both ends are the same point.
    const double length = std::max(0.001, double(from.distance_to(to)));
    const Vec2 normal = (to - from).normalised().perpendicular();
    bool forded = false;
    for (double t = 0.0; t <= length; t += 2.0) {
        // The sideways swing grows with the lane, 16 m times the noise for 200 m, and stops
        // growing at 24 m.
        const Vec2 p = from + (to - from) * (t / length) + normal * (wiggle.at(t) * std::min(24.0, 0.08 * length));
        d.within_disc(p, half, [&](int32_t c, Vec2) {
            const uint8_t terrain = d.map.terrain[c];
            if (terrain == MapData::FOREST || terrain == MapData::ROCK) d.clear_to_grass(c);
            if (terrain != MapData::DEEP || d.water[c] != RIVER) return;
            d.map.terrain[c] = MapData::SHALLOW;
            d.map.height[c] = float(WATER_LEVEL - 0.3);
            d.ford[c] = 1;
            // One lane turns many cells into a ford but notes a single crossing, at the lane point
            // where the first of them was met.
            if (forded) return;
            forded = true;
            d.map.crossings.push_back(p);
            d.map.crossing_width.push_back(float(2.0 * FORD_HALF));
        });
    }
}

}  // namespace v2
