/*
 * Pins down the rules of the map itself on tiny flat maps made by hand: which cell a point belongs
 * to, how steep ground may be, where ships and docks go, what the digest covers and which saved
 * maps are refused. The tests change single cells and ask the map again, so the expected numbers
 * can be worked out on paper. Cells are numbered row by row and are 2 m wide.
 */
#include "mapgen/map_data.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/core/state.h"

static MapData flat(int32_t width) {
    MapData map;
    map.size_m = 2 * width, map.width = width;
    map.height.assign(size_t(width) * width, 0.0f);
    map.terrain.assign(size_t(width) * width, MapData::GRASS);
    return map;
}

TEST(MapData, finds_a_cell_for_every_point) {
    const MapData map = flat(128);
    constexpr float FAR = std::numeric_limits<float>::infinity(), NONE = std::numeric_limits<float>::quiet_NaN();
    struct Case { Vec2 point; int32_t cell; };
    // The map is 256 m wide. Points outside are drawn to the nearest edge, so (-5, 1000) is column
    // 0 of row 127. What is not a number counts as 0: with z at 4 that is row 2, cell 256.
    for (const Case &c : {Case{{3.9f, 0}, 1}, Case{{-5, 1000}, 127 * 128}, Case{{FAR, -FAR}, 127}, Case{{NONE, 4}, 256},
                          Case{{3e38f, NONE}, 127}})
        EXPECT_EQ(map.cell_at(c.point), c.cell) << c.point.x << ", " << c.point.z;
}

TEST(MapData, compares_slopes_in_whole_quanta) {
    EXPECT_EQ(MapData::quantised(0.015624), 0);
    EXPECT_EQ(MapData::quantised(0.015625), 1);
    // Quanta are rounded down, not towards zero; otherwise a slight fall would count as level.
    EXPECT_EQ(MapData::quantised(-0.001), -1);
    struct Case { const char *name; float rise; bool builds, walks; };
    // A quantum is 1/64 m, so a rise of 0.6875 is 44 quanta. Building ends after 44 and walking
    // after 96, and each limit is tried on both sides.
    for (const Case &c : {Case{"44 quanta", 0.6875f, true, true}, Case{"45 quanta", 0.703125f, false, true},
                          Case{"96 quanta", 1.5f, false, true}, Case{"97 quanta", 1.515625f, false, false}}) {
        MapData map = flat(4);
        map.height[0] = c.rise;  // a corner: only two neighbours feel it
        EXPECT_EQ(map.buildable(1), c.builds) << c.name;
        EXPECT_EQ(map.passable(1), c.walks) << c.name;
        EXPECT_TRUE(map.buildable(3)) << c.name;
        // With water in the corner, the rise towards it no longer counts against a building on the
        // shore, not even at 97 quanta.
        map.terrain[0] = MapData::SHALLOW;
        EXPECT_TRUE(map.shore_buildable(1)) << c.name;
    }
}

TEST(MapData, ships_keep_off_the_fords) {
    MapData map = flat(16);
    map.terrain.assign(256, MapData::SHALLOW);
    map.crossings = {map.position(0)};
    map.crossing_width = {6.0f};
    // Cell 4 lies 8 m from the ford in cell 0 and cell 5 lies 10 m from it. Without a width, even
    // cell 7 at 14 m is shut.
    EXPECT_FALSE(map.sails(4)) << "8 m away: exactly within reach";
    EXPECT_TRUE(map.sails(5));
    map.crossing_width.clear();
    EXPECT_FALSE(map.sails(7)) << "12 m are taken for a ford without a width";
    // The ban holds for shallows only: the same cell is open once it is deep.
    map.terrain[7] = MapData::DEEP;
    EXPECT_TRUE(map.sails(7));
    EXPECT_FALSE(map.sails(-1) || map.sails(256));
}

TEST(MapData, a_dock_turns_to_the_water) {
    // The footprint covers columns 4 to 6 and rows 4 to 5, so water at {7, 4} touches its +x side
    // and {4, 3} its -z side.
    const GridPoint origin{4, 4}, cells{3, 2};
    struct Case { const char *name; std::vector<GridPoint> water; int32_t side; };
    for (const Case &c : {Case{"dry", {}, -1}, Case{"+x", {{7, 4}}, 1}, Case{"a tie of +x and -z", {{7, 4}, {4, 3}}, 2},
                          Case{"the corner of +x and -z", {{7, 3}}, 2}, Case{"inside counts nothing", {{5, 5}}, -1}}) {
        MapData map = flat(12);
        for (const GridPoint at : c.water) map.terrain[map.cell(at)] = MapData::DEEP;
        EXPECT_EQ(map.shore_side(origin, cells), c.side) << c.name;
    }
    const MapData map = flat(12);
    // Side 0 is +z: row 6 starts at 72, so the three cells along the edge come first and the two
    // corners, 75 and 79, last.
    EXPECT_EQ(map.shore_side_cells(origin, cells, 0), (std::vector<int32_t>{76, 77, 78, 75, 79}));
    // In the map's corner, cells beyond the border drop out: column 3 keeps rows 0 and 1 and the
    // one corner in row 2.
    EXPECT_EQ(map.shore_side_cells({0, 0}, cells, 1), (std::vector<int32_t>{3, 15, 27}));
    EXPECT_TRUE(map.shore_side_cells({0, 0}, cells, 3).empty());
}

// Replays, fixtures and peers name maps by this digest, so its bytes must never change.
TEST(MapData, digests_what_the_map_looks_like) {
    MapData map = flat(2);
    map.seed_value = 600, map.map_type = "plains";
    const std::string dry = map.state_hash();
    EXPECT_EQ(dry, "dec49605958b2b5677bdcbddbbeacfcfbea61e33d48f46c456b23688c5e475d4");
    map.starts = {{1, 3}};
    EXPECT_NE(map.state_hash(), dry);
    map.starts.clear();
    // None of these four fields goes into the digest, so they may differ between maps that count
    // as the same.
    map.validated = true, map.recipe_name = "Plains", map.landscape = "winter", map.attempt = 3;
    EXPECT_EQ(map.state_hash(), dry);
    // The surface equals the ground here, all zeros; having one at all is what changes the digest.
    map.water_surface = map.height;
    EXPECT_NE(map.state_hash(), dry);
}

TEST(MapData, refuses_a_broken_map_from_outside) {
    MapData map = flat(8);
    map.resource_position = {{3, 3}};
    map.resource_kind = {MapData::GOLD};
    map.resource_amount = {800};
    const std::string saved = save_state(map);
    MapData copy;
    EXPECT_EQ(load_state(copy, saved, 1 << 20), "");
    EXPECT_EQ(copy.state_hash(), map.state_hash());
    struct Case { const char *name; void (*spoil)(MapData &); };
    for (const Case &c : {Case{"narrower", [](MapData &m) { m.width = 7; }},
                          Case{"no terrain", [](MapData &m) { m.terrain.clear(); }},
                          Case{"endless height", [](MapData &m) { m.height[5] = std::numeric_limits<float>::infinity(); }},
                          Case{"unknown terrain", [](MapData &m) { m.terrain[5] = 7; }},
                          Case{"a site without an amount", [](MapData &m) { m.resource_amount.clear(); }},
                          Case{"a herd without end", [](MapData &m) { m.resource_amount = {2000000000}; }},
                          Case{"less than nothing", [](MapData &m) { m.resource_amount = {-1}; }},
                          Case{"a start nowhere", [](MapData &m) { m.starts = {{0, std::nanf("")}}; }}}) {
        MapData broken = map;
        c.spoil(broken);
        EXPECT_NE(load_state(copy, save_state(broken), 1 << 20), "") << c.name;
    }
    // Eight refused loads later the copy still has the digest of the good map loaded first, so a
    // refusal must not leave half a map behind.
    EXPECT_EQ(copy.state_hash(), map.state_hash());
}
