/*
 * Puts food, mines and fish on the map, from the sides' own ground outward to the wild. Most steps
 * look for a free cell with find or site_ok and record it with d.add_site, and sites already there
 * hold later ones off through d.site_within, so the order in place_sites decides who gets the
 * ground. One mask of usable ground, made at the start, serves all steps. d.ring_far has to be set
 * before the home ring, the deep fish and the wild sites, since they measure by it. A site that
 * finds no room is left out.
 */
#include "mapgen/v2/steps.h"
#include "mapgen/walking.h"

namespace v2 {
namespace {

using Open = std::vector<uint8_t>;
using Kinds = std::vector<uint8_t>;
constexpr uint8_t FORAGE = MapData::FORAGE, HERD = MapData::HERD, FISH = MapData::FISH;
constexpr uint8_t STONE = MapData::STONE, GOLD = MapData::GOLD, IRON = MapData::IRON;
// Not a kind of the map: try_ring_site turns it into single sites before anything is recorded.
constexpr uint8_t POCKET = 255;  // three mines and a berry bush

constexpr int32_t FORAGE_AMOUNT = 800, HERD_AMOUNT = 1000, FISH_AMOUNT = 900, MINE_AMOUNT = 1500, RICH_AMOUNT = 2400;
constexpr double SITE_SPACING = 5.0, WILD_SPACING = 14.0, START_CLEAR = 8.0, FISH_SHORE_M = 6.0;

// What every side finds round its start, by metres and degrees in its own frame.
struct KitSite {
    uint8_t kind;
    int32_t amount;
    double metres, degrees;
};
constexpr KitSite KIT[] = {{FORAGE, FORAGE_AMOUNT, 13, 70}, {FORAGE, FORAGE_AMOUNT, 14, 84},
                           {FORAGE, FORAGE_AMOUNT, 12.5, 98}, {HERD, HERD_AMOUNT, 24, -42}};

// And farther out, on a ring whose width follows the room between the sides: metres = lowest + share of that width.
struct RingSite {
    uint8_t kind;
    double lowest, share, degrees;
};
constexpr RingSite HOME_RING[] = {{HERD, 56, 0, 105},      {POCKET, 64, 0.5, 52},  {HERD, 64, 0.2, -100},
                                  {FORAGE, 64, 0.35, 140}, {HERD, 64, 0.75, -40}, {FORAGE, 64, 0.85, 95}};
constexpr int32_t WATER_FOOD = 4;  // fish near the shore; for each one that is missing, a place on land
constexpr RingSite WATER_FOOD_LAND[WATER_FOOD] = {
    {HERD, 64, 0.6, 175}, {FORAGE, 64, 0.3, -165}, {HERD, 64, 0.95, 20}, {FORAGE, 64, 0.7, -70}};
constexpr double RING_LOW = 64.0, RING_MIN_FAR = 84.0, RING_MAX_FAR = 125.0, RING_GAP_SHARE = 0.62;
constexpr double RING_STEP = 15.0, RING_SPACING = 16.0, OWN_SHARE = 0.8;

constexpr double HOME_REACH = 130.0, CONTESTED_SHARE = 1.08;
constexpr double SHORE_FISH_SPACING = 8.0, DEEP_FISH_BANK = 14.0, DEEP_FISH_REACH = 60.0, DEEP_FISH_SPACING = 22.0;
constexpr int32_t DEEP_FISH = 2;

bool gold_rush(const Draft &d) { return d.recipe.plan == V2Maps::Plan::GOLD_RUSH; }
bool islands(const Draft &d) { return d.recipe.sea == V2Maps::Sea::ISLANDS; }

bool inside(const Draft &d, Vec2 p, double margin) { return d.edge_distance(p) >= margin; }

bool site_ok(const Draft &d, int32_t c, const Open &open) {
    // Relies on the order of the terrain values: those up to SAND count as ground to build on.
    if (!open[c] || d.map.terrain[c] > MapData::SAND) return false;
    const Vec2 p = d.centre(c);
    for (const Vec2 start : d.map.starts)
        if (start.distance_to(p) < START_CLEAR) return false;
    return !d.site_within(p, SITE_SPACING);
}

// The free cell nearest to a point, -1 when there is none within the search.
int32_t find(const Draft &d, Vec2 at, double search, const Open &open) {
    int32_t best = -1;
    float least = 0.0f;
    d.within_disc(at, search, [&](int32_t c, Vec2 p) {
        const float metres = p.distance_to(at);
        // Distance is compared first, so the dearer site_ok runs only for cells that would win. Of
        // equally near cells the first one visited stays.
        if ((best < 0 || metres < least) && site_ok(d, c, open)) best = c, least = metres;
    });
    return best;
}

// Mines stand in a circle.
Vec2 mine_point(Vec2 at, double frame, size_t m, size_t count, double spread) {
    // Three mines stand at 90, 210 and 330 degrees from the frame, so the group turns with its
    // side.
    return at + DetMath::from_angle(frame + radians(90.0 + double(m) * 360.0 / double(count))) * spread;
}

void place_quarry(Draft &d, Vec2 at, double frame, const Kinds &kinds, double spread, int32_t amount, const Open &open) {
    for (size_t m = 0; m < kinds.size(); ++m) {
        const Vec2 mine = mine_point(at, frame, m, kinds.size(), spread);
        // The narrow search keeps the circle in shape; the wider one is for rough ground. A mine
        // that fails both is dropped and the others still stand.
        if (!place(d, mine, kinds[m], amount, open, 4.0)) place(d, mine, kinds[m], amount, open, 8.0);
    }
}

void place_kit(Draft &d, int32_t seat, const Open &open) {
    for (const KitSite &site : KIT) place(d, d.kit_point(seat, site.metres, site.degrees), site.kind, site.amount, open, 8.0);
    place_quarry(d, d.kit_point(seat, 31.0, 14.0), d.frames[seat], {GOLD, STONE, IRON}, 8.0, MINE_AMOUNT, open);
    // In a gold rush the second quarry has stone in place of gold; the first keeps its gold mine.
    place_quarry(d, d.kit_point(seat, 44.0, -56.0), d.frames[seat], gold_rush(d) ? Kinds{STONE, IRON} : Kinds{GOLD, IRON},
                 6.5, MINE_AMOUNT, open);
}

// Whether a home site may stand here: clearly this side's, and with room round it.
bool home_spot(const Draft &d, int32_t seat, Vec2 at, double metres, double spacing) {
    if (!inside(d, at, 12.0)) return false;
    for (int32_t other = 0; other < d.players; ++other) {
        if (other == seat) continue;
        const double theirs = d.start(other).distance_to(at);
        // A spot 80 m from its own start needs each other start to be at least 100 m away, since
        // 100 * 0.8 = 80.
        if (theirs < KIT_RADIUS + 10.0 || theirs * OWN_SHARE < metres) return false;
    }
    // A spacing of zero skips this test. The berries of a pocket use that, as the pocket's centre
    // has been tested already.
    return !(spacing > 0.0 && d.site_within(at, spacing));
}

bool try_pocket(Draft &d, int32_t seat, Vec2 at, double metres, double degrees, const Open &open) {
    // All four cells are found before any is recorded, so a failure leaves nothing behind. The
    // mine points lie about 13.9 m apart and each search goes 4 m, so the cells found keep more
    // than SITE_SPACING between them though none is recorded yet.
    int32_t mines[3];
    for (size_t m = 0; m < 3; ++m) {
        mines[m] = find(d, mine_point(at, d.frames[seat], m, 3, 8.0), 4.0, open);
        if (mines[m] < 0) return false;
    }
    // Moves 22 m along the arc, turned into degrees: at 88 m that is 0.25 radians, or about 14.3
    // degrees.
    const Vec2 berries = d.kit_point(seat, metres, degrees + 22.0 / metres * 180.0 / DetMath::PI);
    if (!home_spot(d, seat, berries, metres, 0.0)) return false;
    const int32_t bush = find(d, berries, 5.0, open);
    if (bush < 0) return false;
    const Kinds kinds = gold_rush(d) ? Kinds{STONE, IRON, STONE} : Kinds{GOLD, STONE, IRON};
    for (size_t m = 0; m < 3; ++m) d.add_site(d.centre(mines[m]), kinds[m], MINE_AMOUNT);
    d.add_site(d.centre(bush), FORAGE, FORAGE_AMOUNT);
    return true;
}

bool try_ring_site(Draft &d, int32_t seat, const RingSite &entry, double metres, double degrees, double spacing,
                   const Open &open) {
    const Vec2 at = d.kit_point(seat, metres, degrees);
    if (!home_spot(d, seat, at, metres, spacing)) return false;
    if (entry.kind == POCKET) return try_pocket(d, seat, at, metres, degrees, open);
    return place(d, at, entry.kind, entry.kind == HERD ? HERD_AMOUNT : FORAGE_AMOUNT, open, 5.0);
}

void place_ring_site(Draft &d, int32_t seat, const RingSite &entry, const Open &open) {
    // With ring_far at 125, the pocket with lowest 64 and share 0.5 aims at 64 + 0.5 * 61 = 94.5
    // m.
    const double nominal = entry.lowest + entry.share * (d.ring_far - RING_LOW), farthest = d.ring_far + 4.0;
    // The aimed distance gets a full round of turns before one up to 10 m farther and then one up
    // to 10 m nearer, both held within the ring.
    for (const double metres : {nominal, std::min(nominal + 10.0, farthest), std::max(nominal - 10.0, entry.lowest)}) {
        for (int32_t k = 0; k <= 24; ++k) {
            // The halving is in whole numbers, so the turns run 0, 15, -15, 30, -30 and on to -180
            // degrees: the site strays as little as it can from its place.
            const double turn = (k + 1) / 2 * RING_STEP * (k % 2 == 1 ? 1.0 : -1.0);
            if (try_ring_site(d, seat, entry, metres, entry.degrees + turn, RING_SPACING, open)) return;
        }
    }
    // No room on the ring itself: the free cells that come nearest to it.
    struct Scored {
        double score;
        int32_t cell;
        // Ties go to the lower cell number. The sort does not keep equal entries in order, so
        // without this the choice could differ between libraries.
        bool operator<(const Scored &b) const { return score < b.score || (score == b.score && cell < b.cell); }
    };
    std::vector<Scored> cells;
    d.within_disc(d.start(seat), farthest, [&](int32_t c, Vec2 p) {
        const double metres = p.distance_to(d.start(seat));
        if (metres < entry.lowest || !site_ok(d, c, open)) return;
        const double off = std::fabs(wrapped(degrees_of(d.local(seat, p)) - entry.degrees, 180.0));
        // Being 10 m off the aimed distance weighs as much as being 15 degrees off the aimed
        // direction.
        cells.push_back({std::fabs(metres - nominal) / 10.0 + off / RING_STEP, c});
    });
    // Caps the work: only the best 400 cells are sorted and tried.
    const size_t tries = std::min<size_t>(cells.size(), 400);
    std::partial_sort(cells.begin(), cells.begin() + int64_t(tries), cells.end());
    for (size_t i = 0; i < tries; ++i) {
        const Vec2 local = d.local(seat, d.centre(cells[i].cell));
        // The cell's own distance and direction go in, so the spot is tried without further turns,
        // and with half the usual spacing as a last resort.
        if (try_ring_site(d, seat, entry, local.length(), degrees_of(local), RING_SPACING / 2.0, open)) return;
    }
}

// Between the homes: far from everybody, or about as far from two sides.
bool wild_spot(const Draft &d, Vec2 p) {
    double first = ENDLESS, second = ENDLESS;
    for (const Vec2 start : d.map.starts) {
        const double metres = start.distance_to(p);
        if (metres < first) second = first, first = metres;
        else second = std::min(second, metres);
    }
    // Near enough to two sides means the second is at most 8 percent farther: with the first at
    // 100 m, the second may stand at 108. Either way the spot lies outside the home rings.
    return first >= d.ring_far + 8.0 && (first >= HOME_REACH || second <= first * CONTESTED_SHARE);
}

void scatter(Draft &d, uint8_t kind, double count, int32_t amount, const Open &open) {
    // A count of 0.8 rounds to one site. Each wanted site adds 60 tries to a shared budget, so a
    // crowded map ends with fewer sites and the loop still stops.
    int32_t left = int32_t(std::round(count));
    for (int32_t tries = left * 60; tries > 0 && left > 0; --tries) {
        const int32_t c = int32_t(d.random.choice(d.n));
        const Vec2 p = d.centre(c);
        if (!inside(d, p, 8.0) || d.islet_cell[c] || !wild_spot(d, p) || !site_ok(d, c, open)) continue;
        if (d.site_within(p, WILD_SPACING)) continue;
        d.add_site(p, kind, amount);
        --left;
    }
}

bool bank_ok(const Draft &d, Vec2 fish, const Open &open) {
    bool found = false;
    d.within_disc(fish, FISH_SHORE_M, [&](int32_t c, Vec2) {
        found = found || (open[c] && d.map.terrain[c] <= MapData::SAND);
    });
    return found;
}

bool deep_water(const Draft &d, int32_t c) { return d.map.terrain[c] == MapData::DEEP && !d.ford[c]; }
// Water between this reach and DEEP_FISH_BANK from land passes neither test, so fish stand close
// to the shore or well out.
bool near_land(const Draft &d, int32_t c) { return d.to_land[c] <= FISH_SHORE_M; }
bool open_sea(const Draft &d, int32_t c) { return d.water[c] == SEA && d.to_land[c] >= DEEP_FISH_BANK; }

// In the nearest waters that are no other side's; by the shore only where somebody can stand and fish.
int32_t place_seat_fish(Draft &d, int32_t seat, bool by_shore, int32_t count, double reach, double spacing, const Open &open) {
    struct Near {
        float metres;
        int32_t cell;
        bool operator<(const Near &b) const { return metres < b.metres || (metres == b.metres && cell < b.cell); }
    };
    std::vector<Near> cells;
    d.within_disc(d.start(seat), reach, [&](int32_t c, Vec2 p) {
        if (!deep_water(d, c) || !(by_shore ? near_land(d, c) : open_sea(d, c))) return;
        // A cell nearer to another start is dropped below. At equal distance it stays open to both
        // sides, and the first to place there takes it.
        const float metres = p.distance_to(d.start(seat));
        for (const Vec2 start : d.map.starts)
            if (start.distance_to(p) < metres) return;
        cells.push_back({metres, c});
    });
    std::sort(cells.begin(), cells.end());
    int32_t placed = 0;
    for (size_t i = 0; i < cells.size() && placed < count; ++i) {
        const Vec2 p = d.centre(cells[i].cell);
        // Fish keep the wider spacing among themselves and only SITE_SPACING from other sites.
        if (d.site_within(p, SITE_SPACING) || d.fish_within(p, spacing) || (by_shore && !bank_ok(d, p, open))) continue;
        d.add_site(p, FISH, FISH_AMOUNT);
        ++placed;
    }
    return placed;
}

void place_water_food(Draft &d, const Open &open) {
    // Shore fish for all sides come before any land site in their stead, so each side's shortfall
    // is known first.
    std::vector<int32_t> caught;
    for (int32_t seat = 0; seat < d.players; ++seat)
        caught.push_back(place_seat_fish(d, seat, true, WATER_FOOD, HOME_REACH, SHORE_FISH_SPACING, open));
    // A side with one fish out of four skips k = 0 and gets entries 0, 1 and 2 on land. Going by k
    // first lets the sides take turns, so none fills its whole list before the others.
    for (int32_t k = 0; k < WATER_FOOD; ++k)
        for (int32_t seat = 0; seat < d.players; ++seat)
            if (caught[seat] <= k) place_ring_site(d, seat, WATER_FOOD_LAND[k - caught[seat]], open);
    // Deep fish are an extra: a side that finds none gets nothing in return.
    for (int32_t seat = 0; seat < d.players; ++seat)
        place_seat_fish(d, seat, false, DEEP_FISH, d.ring_far + DEEP_FISH_REACH, DEEP_FISH_SPACING, open);
}

void place_wild_fish(Draft &d, const Open &open) {
    int32_t wet = 0;  // cells, by every ninth
    for (int32_t z = 1; z < d.w; z += 3)
        for (int32_t x = 1; x < d.w; x += 3) {
            // The middle of a block of three by three cells stands for all nine.
            const int32_t c = z * d.w + x;
            if (deep_water(d, c) && wild_spot(d, d.centre(c))) wet += 9;
        }
    // A cell is 4 square metres, so this is 1.2 fish per hectare: 20000 cells are 8 hectares,
    // which gives 10, but two sides cap it at 6.
    int32_t left = std::min(int32_t(std::round(wet * 4.0 / 10000.0 * 1.2)), 2 + 2 * d.players);
    for (int32_t tries = left * 80; tries > 0 && left > 0; --tries) {
        const int32_t c = int32_t(d.random.choice(d.n));
        const Vec2 p = d.centre(c);
        if (!deep_water(d, c) || !(near_land(d, c) ? bank_ok(d, p, open) : open_sea(d, c))) continue;
        if (!wild_spot(d, p) || d.site_within(p, WILD_SPACING)) continue;
        d.add_site(p, FISH, FISH_AMOUNT);
        --left;
    }
}

}  // namespace

// Takes the free cell nearest to the point and puts the site on its centre, not on the point
// itself. On false nothing was added, so a caller may try again with a wider search.
bool place(Draft &d, Vec2 at, uint8_t kind, int32_t amount, const Open &open, double search) {
    const int32_t c = find(d, at, search, open);
    if (c < 0) return false;
    d.add_site(d.centre(c), kind, amount);
    return true;
}

// One between each pair of neighbours; between two sides, one to either hand.
std::vector<ContestedSpot> contested_spots(const Draft &d) {
    std::vector<ContestedSpot> spots;
    if (islands(d)) return spots;
    for (int32_t k = 0; k < d.players; ++k) {
        // The last side pairs with the first. Two sides thus give the pairs 0, 1 and 1, 0, whose
        // across vectors are opposite, and so one spot to either hand.
        const int32_t a = k, b = (k + 1) % d.players;
        const Vec2 half = (d.start(a) + d.start(b)) / 2.0;
        const Vec2 across = (d.start(b) - d.start(a)).perpendicular().normalised();
        // The point nearest to the middle on the line that is equally far from both starts, so the
        // spot favours neither.
        const Vec2 hub = half + across * across.dot(d.middle - half);
        Vec2 direction = half - hub;
        // When the hub falls on the halfway point there is no direction from one to the other, and
        // normalising it would have nothing to work on.
        if (d.players == 2 || direction.length() < 1.0f) direction = across;
        direction = direction.normalised();
        // 55 percent of the mean distance from the two starts to the hub: with both 100 m away,
        // the spot lies 55 m out.
        const double out = 0.55 * (double(d.start(a).distance_to(hub)) + d.start(b).distance_to(hub)) / 2.0;
        spots.push_back({hub + direction * out, direction, a, b});
    }
    return spots;
}

void place_sites(Draft &d) {
    // On one land, only ground reached from the first start counts, which keeps sites off cut-off
    // patches. Islands need their own mask, as the others could not be walked to from there.
    const Open open = islands(d) ? island_ground(d) : reached_from(passable_mask(d.map), d.w, {d.map.cell_at(d.start(0))});
    // All kits come before anything else, so no outer site can take their ground.
    for (int32_t seat = 0; seat < d.players; ++seat) place_kit(d, seat, open);
    if (gold_rush(d)) place_gold_field(d, open);

    // Starts 160 m apart give a ring out to 99.2 m. Islands replace this by their own radius, and
    // a black forest may only shrink it.
    d.ring_far = clamped(closest(d.map.starts) * RING_GAP_SHARE, RING_MIN_FAR, RING_MAX_FAR);
    if (islands(d)) d.ring_far = clamped(d.island_r - 8.0, 66.0, RING_MAX_FAR);
    if (d.recipe.plan == V2Maps::Plan::BLACK_FOREST) d.ring_far = std::min(d.ring_far, std::max(76.0, d.woods_clear - 6.0));
    // Entry by entry rather than side by side, so each side has had its turn at one entry before
    // anybody gets the next.
    for (const RingSite &entry : HOME_RING)
        for (int32_t seat = 0; seat < d.players; ++seat) place_ring_site(d, seat, entry, open);
    place_water_food(d, open);

    for (const Islet &islet : d.islets) {
        // An islet right on the middle has no direction toward it, hence the fixed angle below.
        const Vec2 toward = d.middle - islet.centre;
        place_quarry(d, islet.centre, toward == Vec2{} ? 0.0 : DetMath::angle(toward),
                     Kinds(islet.mines, islet.mines + islet.mine_count), std::min(7.0, 0.45 * islet.radius), RICH_AMOUNT, open);
    }
    for (const ContestedSpot &spot : contested_spots(d)) {
        place_quarry(d, spot.point, DetMath::angle(spot.direction),
                     gold_rush(d) ? Kinds{IRON, STONE, STONE} : Kinds{GOLD, IRON, STONE}, 9.0, RICH_AMOUNT, open);
        // The herd stands 18 m back toward the hub, clear of the circle of mines, which is 9 m
        // wide from its centre.
        const Vec2 behind = spot.point - spot.direction * 18.0;
        if (!place(d, behind, HERD, HERD_AMOUNT, open, 8.0)) place(d, behind, HERD, HERD_AMOUNT, open, 18.0);
    }
    if (d.players > 2 && !islands(d) && !gold_rush(d) && !d.wet(d.map.cell_at(d.middle)))
        place_quarry(d, d.middle, 0.0, {GOLD, GOLD, IRON}, 9.0, RICH_AMOUNT, open);

    const double hectares = d.size * d.size / 10000.0;
    scatter(d, HERD, d.recipe.herds * hectares, HERD_AMOUNT, open);
    scatter(d, FORAGE, d.recipe.forage * hectares, FORAGE_AMOUNT, open);
    // One mine of each kind for every 20 hectares. A gold rush scatters no gold.
    for (const uint8_t mine : {GOLD, STONE, IRON})
        if (mine != GOLD || !gold_rush(d)) scatter(d, mine, 0.05 * hectares, MINE_AMOUNT, open);
    place_wild_fish(d, open);
}

}  // namespace v2
