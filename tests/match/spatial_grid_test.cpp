/*
 * Checks the grid that answers who is near a point. `Field` keeps the unit arrays outside the grid
 * and hands them over at a rebuild. A radius query then works from what was taken in at that time,
 * while the search for the nearest enemy is also given the present arrays of life, owner and type.
 * The tests change those arrays between calls to show which of the two an answer follows.
 */
#include "sim/ways/spatial_grid.h"

#include <gtest/gtest.h>

namespace {

struct Field {
    std::vector<uint8_t> alive;
    std::vector<float> x, z;
    std::vector<int32_t> owner, type;
    std::vector<float> hits;
    SpatialGrid grid;

    explicit Field(std::initializer_list<Vec2> places) {
        grid.setup(384.0);
        for (const Vec2 place : places) {
            alive.push_back(1);
            x.push_back(place.x);
            z.push_back(place.z);
            owner.push_back(1);
            type.push_back(0);
        }
    }
    std::vector<int32_t> near(Vec2 at, double radius) const {
        std::vector<int32_t> found;
        return grid.query(at.x, at.z, radius, found);
    }
    int32_t enemy(Vec2 at, double radius, int32_t offset = -1) const {
        return grid.nearest_enemy(at.x, at.z, radius, 0, alive, owner, type, hits, offset);
    }
};

}  // namespace

TEST(SpatialGrid, FindsWhoIsWithinTheRadius) {
    Field field{{10, 10}, {13, 10}, {13.001f, 10}, {-5, -5}, {390, 390}, {10, 11}};
    EXPECT_TRUE(field.near({10, 10}, 3).empty()) << "before the first rebuild";
    field.grid.rebuild(field.alive, field.x, field.z);
    // Slot 1 is exactly 3 away and counts, slot 2 at 3.001 does not. The order is compared as
    // well.
    EXPECT_EQ(field.near({10, 10}, 3), (std::vector<int32_t>{0, 5, 1}));
    EXPECT_EQ(field.near({-4, -4}, 3), std::vector<int32_t>{3}) << "off the map";
    EXPECT_EQ(field.near({391, 391}, 3), std::vector<int32_t>{4}) << "off the map";
    field.x[0] = 100;
    field.alive[5] = 0;
    EXPECT_EQ(field.near({10, 10}, 3), (std::vector<int32_t>{0, 5, 1})) << "as they stood at the rebuild";
}

TEST(SpatialGrid, RebuildsInSlices) {
    Field field{};
    for (int i = 0; i < 200; ++i) {
        field.alive.push_back(i % 3 != 0);
        field.x.push_back(float(i % 7));
        field.z.push_back(float(i % 5));
    }
    field.grid.begin_rebuild(field.alive, field.x, field.z);
    int calls = 1;
    while (!field.grid.advance_rebuild(64)) ++calls;
    // 200 slots in slices of 64 take three full calls and a fourth for the last 8.
    EXPECT_EQ(calls, 4);
    const std::vector<int32_t> sliced = field.near({3, 3}, 2);
    field.grid.rebuild(field.alive, field.x, field.z);
    EXPECT_EQ(field.near({3, 3}, 2), sliced);
}

TEST(SpatialGrid, NearestEnemyIsTheLowerSlotOfTwo) {
    // The higher slot lies in the bucket that is searched first.
    Field field{{20, 26}, {20, 14}, {20, 35}};
    field.grid.rebuild(field.alive, field.x, field.z);
    EXPECT_EQ(field.enemy({20, 20}, 6), 0);
    EXPECT_EQ(field.enemy({20, 20}, 5.99), -1);
    // No rebuild follows, yet the dead slot is passed over at once.
    field.alive[0] = 0;
    EXPECT_EQ(field.enemy({20, 20}, 20), 1);
    field.owner[1] = 0;
    EXPECT_EQ(field.enemy({20, 20}, 20), 2);
    // One mask for each side, with a bit for each side it is allied to: 0b11 at side 0 includes
    // side 1.
    field.grid.allies = {0b11, 0b11};
    EXPECT_EQ(field.enemy({20, 20}, 20), -1) << "an ally";
    field.grid.allies.clear();
    field.hits = {0, 0, 1};
    field.type[2] = 1;
    // The two answers fit a lookup at offset plus type: type 1 meets hits[1], a zero, with offset
    // 0 and hits[2], a one, with offset 1.
    EXPECT_EQ(field.enemy({20, 20}, 20, 0), -1) << "a kind that can't be hit";
    EXPECT_EQ(field.enemy({20, 20}, 20, 1), 2);
}
