/*
 * Checks where workers may stand and which site or wood an order sends them to. WorkSpots deals in
 * places 1 m wide with claims on them, WorkPoints in map cells of 2 m that a unit can walk to,
 * SiteAdmission spreads a group over sites, and ForestEdge turns a cell inside a wood into one at
 * its rim. Each test builds its own SmallMatch where it needs a world, and the helpers site and
 * around keep the set-up and the queries short.
 */
#include <algorithm>
#include <set>

#include "sim/work/site_admission.h"
#include "small_match.h"

namespace {

Value site(const char *kind, double x, double z, double amount = 500) { return Value::List{kind, x, z, amount}; }

std::vector<int32_t> around(const SmallMatch &match, Vec2 p, double nearest, double farthest, int32_t wanted) {
    std::vector<int32_t> keys;
    match.w.economy.spots.around(match.w, p, nearest, farthest, wanted, 0, keys);
    return keys;
}

}  // namespace

TEST(WorkSpots, the_ring_round_a_footprint) {
    std::vector<int32_t> ring;
    WorkSpots::ring({{8, 8}, {12, 12}}, ring);
    // Spots have their middles at half metres, so the footprint covers 4 by 4 of them and the ring
    // is 6 x 6 - 4 x 4 = 20, corners included.
    EXPECT_EQ(ring.size(), 20u);
    EXPECT_EQ(ring.front(), WorkSpots::key_at({7.5f, 7.5f}));
    EXPECT_EQ(ring.back(), WorkSpots::key_at({12.5f, 12.5f}));
    WorkSpots::ring({{0, 0}, {4, 4}}, ring);  // at the corner of the map
    // What lies off the map is left out: 5 spots remain on the far side in x and 4 more on the far
    // side in z. The vector is filled anew, or there would be 29.
    EXPECT_EQ(ring.size(), 9u);
    EXPECT_TRUE(std::all_of(ring.begin(), ring.end(), [](int32_t key) { return key >= 0; }));
}

TEST(WorkSpots, equally_near_spots_come_together) {
    SmallMatch match;
    // The corner where four spots meet.
    EXPECT_EQ(around(match, {40, 40}, 0, 3, 1).size(), 4u);
    // This is the middle of a spot, so one is nearest and there is no tie. At (40, 40) four lie
    // 0.71 m away, and one wanted still brings all four.
    EXPECT_EQ(around(match, {40.5f, 40.5f}, 0, 3, 1).size(), 1u);
    // Both limits count as inside. The four nearest spots at 0.71 m are too close, and one that is
    // off by 1.5 and 2.5 m is too far at 2.92 m.
    for (const int32_t key : around(match, {40, 40}, 1.2, 2.9, WorkSpots::ALL)) {
        const double distance = WorkSpots::point(key).distance_to({40, 40});
        EXPECT_TRUE(distance >= 1.2 && distance <= 2.9) << distance;
    }
}

TEST(WorkSpots, a_spot_is_held_by_a_living_claim_only) {
    SmallMatch match;
    const int32_t a = match.unit(0, "gatherer", {40, 40}), b = match.unit(0, "gatherer", {44, 40});
    WorkSpots &spots = match.w.economy.spots;
    const int32_t here = WorkSpots::key_at({50, 50}), there = WorkSpots::key_at({60, 50});
    // A unit has one claim for each purpose, and both may lie on the same spot. A spot is free
    // again for others once neither claim is left on it.
    spots.claim(a, here, WorkSpots::WORK);
    spots.claim(a, here, WorkSpots::DROP);
    EXPECT_TRUE(spots.is_free(match.w, here, a));
    EXPECT_FALSE(spots.is_free(match.w, here, b));
    spots.release(a, WorkSpots::DROP);
    EXPECT_FALSE(spots.is_free(match.w, here, b)) << "he still works there";
    // A new claim for the same purpose takes the place of the old one, so no release is needed.
    spots.claim(a, there, WorkSpots::WORK);
    EXPECT_TRUE(spots.is_free(match.w, here, b)) << "he has moved on";
    match.w.hurt(a, 10000);
    EXPECT_TRUE(spots.is_free(match.w, there, b)) << "he is dead";
}

TEST(WorkPoints, only_places_that_can_be_reached) {
    SmallMatch match;
    const int32_t house = match.building(0, "house", 0, 10);  // 2 by 2 cells at the edge of the map
    const int32_t unit = match.unit(0, "gatherer", {20, 23});
    const std::span<const int32_t> sides = match.w.economy.points.perimeter(match.w, unit, house);
    const std::set<int32_t> cells(sides.begin(), sides.end());
    // The house covers columns 0 and 1 in rows 10 and 11. Cells count if they share a side with
    // it, so (2, 9) and (2, 12) are missing, and to the west the map ends.
    EXPECT_EQ(cells, (std::set<int32_t>{9 * 64, 9 * 64 + 1, 10 * 64 + 2, 11 * 64 + 2, 12 * 64, 12 * 64 + 1}));
    EXPECT_EQ(sides[0], 11 * 64 + 2) << "the nearest first";

    WorkPoints &points = match.w.economy.points;
    EXPECT_EQ(points.choose(match.w, unit, {}), WorkPoints::NONE_LEFT);
    WorkPointChoice choice;
    choice.add({10 * 64, {1, 21}, -1});                    // under the house
    // The order of adding decides here, not the distance: the unit at x = 20 is nearer to the next
    // cell, and yet this one is chosen.
    choice.add({10 * 64 + 5, {11, 21}, house});            // a drop-off that falls
    choice.add({10 * 64 + 6, {13, 21}, -1});
    EXPECT_EQ(points.choose(match.w, unit, choice), 10 * 64 + 5);
    match.w.hurt(building_target(house), 10000);
    // The search goes on behind the place that was lost and doesn't return to the first one, which
    // was turned down before.
    EXPECT_EQ(points.poll(match.w, unit), 10 * 64 + 6);
    EXPECT_EQ(match.w.goal[unit], 10 * 64 + 6);
    points.cancel(unit);
    EXPECT_EQ(points.poll(match.w, unit), WorkPoints::NOT_PROBING);
}

// Six fit round a bush, eight at a mine.
TEST(SiteAdmission, all_of_them_or_nobody) {
    // The second bush is 8 m from the first and takes the overflow. The third is about 85 m away,
    // too far to help when it is the only other one.
    const Value near = Value::List{site("forage", 40, 40), site("forage", 48, 40), site("forage", 100, 100)};
    const Value far = Value::List{site("forage", 40, 40), site("forage", 100, 100)};
    const Value mixed = Value::List{site("forage", 40, 40), site("gold", 48, 40)};
    const Value empty = Value::List{site("forage", 40, 40, 0), site("forage", 48, 40)};
    struct Case {
        const char *name;
        // Refers to the lists above, which outlive the loop, so nothing is copied.
        const Value &sites;
        int citizens, soldiers;
        const char *reason;
        int first, second;  // how many go to which site
    };
    for (const Case &c : {Case{"room for all", near, 6, 0, "", 6, 0}, Case{"the rest goes next door", near, 8, 0, "", 6, 2},
                          Case{"too far", far, 7, 0, "no_space", 0, 0}, Case{"no other of its kind", mixed, 7, 0, "no_space", 0, 0},
                          Case{"an empty bush", empty, 3, 0, "", 0, 3}, Case{"soldiers don't pick berries", near, 2, 3, "", 2, 0},
                          Case{"only soldiers", near, 0, 3, "invalid_command", 0, 0}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match({{"flat", 64}, {"sites", c.sites}});
        std::vector<int32_t> units;
        for (int i = 0; i < c.citizens; ++i) units.push_back(match.unit(0, "gatherer", {30, float(30 + 2 * i)}));
        for (int i = 0; i < c.soldiers; ++i) units.push_back(match.unit(0, "axeman", {20, float(30 + 2 * i)}));
        // A unit named twice must count once. In the first case the bush is full with six, and a
        // seventh would be sent next door.
        if (!units.empty()) units.push_back(units.front());  // named twice
        const SiteAdmission::Plan plan = SiteAdmission::plan(match.w, units, 0);
        EXPECT_EQ(plan.reason, c.reason);
        // With a refusal both counts are 0: nobody is sent, not even the six who would have
        // fitted.
        EXPECT_EQ(std::count(plan.sites.begin(), plan.sites.end(), 0), c.first);
        EXPECT_EQ(std::count(plan.sites.begin(), plan.sites.end(), 1), c.second);
        EXPECT_TRUE(std::is_sorted(plan.ids.begin(), plan.ids.end()));
    }
}

TEST(ForestEdge, a_click_into_a_wood_means_its_edge) {
    // A wood of 9 by 9 cells, another beside it behind a path, and a large one.
    const Value woods = Value::List{Value::List{3, 10, 10, 18, 18}, Value::List{3, 20, 10, 22, 18}, Value::List{3, 30, 30, 63, 63}};
    // The wood reaches from 10 to 18 both ways, so (14, 14) is 4 cells from each side. Cells are
    // numbered row by row, which makes (14, 10) the lowest of the four.
    SmallMatch match({{"flat", 64}, {"cells", woods}});
    const ForestEdge &edge = match.w.api.forest_edge;
    const auto at = [](int x, int z) { return z * 64 + x; };
    EXPECT_EQ(edge.source(match.w, 0, at(10, 12)), at(10, 12)) << "it is the edge";
    EXPECT_EQ(edge.source(match.w, 0, at(14, 14)), at(14, 10)) << "four ways are equally far: the lowest cell";
    EXPECT_EQ(edge.source(match.w, 0, at(17, 14)), at(18, 14)) << "not the wood behind the path";
    EXPECT_EQ(edge.source(match.w, 0, at(50, 50)), -1) << "too deep inside";
    EXPECT_EQ(edge.source(match.w, 0, at(5, 5)), -1) << "no wood";
}
