/*
 * Generates whole maps from fixed seeds and checks them from outside: random draws, the accepted
 * kinds and sizes, a fair start for every side, and what is special to islands, arenas, gold
 * rushes and rivers. Many checks flood the map on foot from a start or a ford and look at what was
 * reached. The generator's own checks are tested the other way round, by spoiling a good map and
 * comparing the problems they name. Draws, further seeds and map digests are pinned to exact
 * values, since a seed has to give the same map again.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/core/det_math.h"
#include "mapgen/generator.h"
#include "mapgen/random_stream.h"
#include "mapgen/v2/steps.h"
#include "mapgen/walking.h"

namespace {

struct Shape {
    int32_t size, sides;
};

// A failed generation is noted and an empty map handed back, so the caller must not index into it
// before checking its size.
MapData made(const char *kind, int32_t size, int32_t sides, int64_t seed, std::vector<int32_t> team_sizes = {}) {
    std::optional<MapData> map = Generator::generate(
        {.seed = seed, .map = kind, .size = size, .sides = sides, .team_sizes = std::move(team_sizes)});
    EXPECT_TRUE(map) << kind;
    return map ? *map : MapData();
}

std::string name_of(const MapData &map) {
    return map.map_type + " " + std::to_string(map.size_m) + " m, " + std::to_string(map.players) + " sides, seed " +
           std::to_string(map.seed_value);
}

// The result has one entry for each cell, not zero where somebody on foot can get to from the
// given point.
std::vector<uint8_t> walk_from(const MapData &map, Vec2 from) {
    return reached_from(passable_mask(map), map.width, {map.cell_at(from)});
}

}  // namespace

// Every draw decides what comes after it: one too many, and all old seeds give other maps.
TEST(RandomStream, rolls_apart_for_each_owner) {
    struct Case { const char *name; RandomStream::Owner owner; int64_t first, second, third; };
    // All six start from seed 600; the owner alone must set them apart. Each draw moves the stream
    // on, so the three are asked for in order.
    for (const Case &c : {Case{"today's maps", RandomStream::V2_MAPS, 14185065, 1827472869, 1757091680},
                          Case{"continental", RandomStream::CONTINENTAL, 174260872, 53107013, 1580633652},
                          Case{"highlands", RandomStream::HIGHLANDS, 1385612899, 1542061814, 787651280},
                          Case{"forests", RandomStream::FORESTS, 91215405, 717338405, 615823527},
                          Case{"resources", RandomStream::RESOURCES, 1734311788, 1609307547, 1958638306},
                          Case{"islands", RandomStream::ISLANDS, 1939537596, 1722221904, 2134068967}}) {
        RandomStream random(c.owner, 600);
        EXPECT_EQ(random.next(), c.first) << c.name;
        EXPECT_EQ(random.next(), c.second) << c.name;
        EXPECT_EQ(random.next(), c.third) << c.name;
    }
}

TEST(RandomStream, derives_the_seeds_of_further_attempts) {
    // Attempt 0 is the seed itself. From attempt 1 on, each seed is 97877489 more than the one
    // before, wrapped at 2147483646: 2110496713 + 97877489 comes out as 60890556.
    const int64_t expected[] = {600, 2110496713, 60890556, 158768045, 256645534, 354523023, 452400512, 550278001};
    for (int32_t attempt = 0; attempt < 8; ++attempt) EXPECT_EQ(attempt_seed(600, attempt), expected[attempt]);
    // These two seeds differ by exactly 2147483646, so they fall together once a further attempt
    // is derived.
    EXPECT_EQ(attempt_seed(2147483647, 1), attempt_seed(1, 1));
}

TEST(V2Maps, knows_its_kinds_and_sizes) {
    // The seed decides what "random" becomes, so a map asked for that way can be made again. A
    // kind asked for by name stays as it is.
    EXPECT_EQ(V2Maps::resolve_type("random", 600), "black_forest");
    EXPECT_EQ(V2Maps::resolve_type("random", 0), "islands");
    EXPECT_EQ(V2Maps::resolve_type("random", 1), "plains");
    EXPECT_EQ(V2Maps::resolve_type("random", 2147483647), "islands");
    EXPECT_EQ(V2Maps::resolve_type("coast", 600), "coast");
    EXPECT_TRUE(V2Maps::knows("random") && V2Maps::knows("nomad"));
    EXPECT_FALSE(V2Maps::knows("Random") || V2Maps::knows(""));
    EXPECT_TRUE(V2Maps::supports(256, 2) && V2Maps::supports(384, 4) && V2Maps::supports(768, 8));
    EXPECT_FALSE(V2Maps::supports(256, 3) || V2Maps::supports(512, 1) || V2Maps::supports(640, 9) || V2Maps::supports(700, 2));
    EXPECT_FALSE(Generator::generate({.map = "random", .size = 256, .sides = 4}));
    EXPECT_FALSE(Generator::generate({.map = "moon"}));
    // Two sides in team 2 and one each in teams 1 and 0 make groups of two, one and one.
    EXPECT_EQ(Generator::team_sizes({2, 1, 2, 0}), (std::vector<int32_t>{2, 1, 1}));
    // None of these divides five sides into teams: nothing given, everybody in one team, a sum of
    // four, and two with a team of nobody or less. In each case the sides are split 3 and 2
    // instead.
    for (const std::vector<int32_t> &useless : {std::vector<int32_t>{}, {5}, {2, 2}, {0, 5}, {-1, 6}})
        EXPECT_EQ(V2Maps::island_groups("team_islands", 5, useless), (std::vector<int32_t>{3, 2}));
}

class EveryKind : public testing::TestWithParam<const char *> {};

// What a side needs before anything else, asked of the finished map and not of the generator's own checks.
TEST_P(EveryKind, gives_every_side_a_fair_start) {
    // Two shapes and two seeds make four maps for each kind.
    for (const Shape shape : {Shape{256, 2}, Shape{384, 4}}) {
        for (const int64_t seed : {600, 2026}) {
            const MapData map = made(GetParam(), shape.size, shape.sides, seed);
            SCOPED_TRACE(name_of(map));
            EXPECT_TRUE(map.validated);
            EXPECT_EQ(map.fault(), "");
            ASSERT_EQ(int32_t(map.starts.size()), shape.sides);
            for (const Vec2 start : map.starts) {
                // Five by five cells round the start, 10 m square. The index is reckoned without
                // regard to the border, so a start within two cells of the edge would run over
                // into the next row.
                const int32_t middle = map.cell_at(start);
                for (int32_t dz = -2; dz <= 2; ++dz)
                    for (int32_t dx = -2; dx <= 2; ++dx) EXPECT_TRUE(map.buildable(middle + dz * map.width + dx));
                int32_t mines = 0, food = 0;
                for (size_t i = 0; i < map.resource_position.size(); ++i) {
                    if (map.resource_position[i].distance_to(start) > 52.0f) continue;
                    // Both sums lean on the order of the kinds: food runs up to HERD and mines
                    // begin at STONE. A new kind put in between or a change of order would shift
                    // what is counted.
                    mines += map.resource_kind[i] >= MapData::STONE;
                    food += map.resource_kind[i] <= MapData::HERD;
                }
                EXPECT_GE(mines, 5);
                EXPECT_GE(food, 4);
            }
            for (size_t a = 0; a < map.resource_position.size(); ++a) {
                // Each pair is looked at once, and no site is compared with itself.
                for (size_t b = 0; b < a; ++b)
                    EXPECT_GE(map.resource_position[a].distance_to(map.resource_position[b]), 5.0f);
                // It holds both ways: fish only in deep water, and nothing but fish there.
                EXPECT_EQ(map.resource_kind[a] == MapData::FISH, map.terrain[map.cell_at(map.resource_position[a])] == MapData::DEEP);
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Maps, EveryKind,
                         testing::Values("continental", "plains", "highlands", "forest", "great_rivers", "coast",
                                         "mediterranean", "islands", "team_islands", "arena", "black_forest", "gold_rush",
                                         "nomad"),
                         [](const auto &info) { return std::string(info.param); });

// A check that finds nothing any more looks just like a good generator.
TEST(MapChecks, find_what_is_wrong) {
    // The helpers are static so that the lambdas in the table can use them without capturing; a
    // lambda with captures would not turn into the plain function pointer that Case holds.
    static const auto repaint = [](MapData &map, std::initializer_list<uint8_t> from, uint8_t to, auto &&where) {
        for (int32_t c = 0; c < map.cell_count(); ++c)
            if (std::count(from.begin(), from.end(), map.terrain[c]) && where(map.position(c))) map.terrain[c] = to;
    };
    static const auto everywhere = [](Vec2) { return true; };
    static const auto remove_sites = [](MapData &map, auto &&which) {
        // From the back, so that an erased site does not shift those still to be asked about. The
        // three lists belong together by index and must lose the same entry.
        for (size_t i = map.resource_kind.size(); i-- > 0;) {
            if (!which(i)) continue;
            map.resource_position.erase(map.resource_position.begin() + int64_t(i));
            map.resource_kind.erase(map.resource_kind.begin() + int64_t(i));
            map.resource_amount.erase(map.resource_amount.begin() + int64_t(i));
        }
    };
    using enum MapData::Terrain;
    struct Case {
        const char *name, *kind;
        void (*harm)(MapData &);
        std::vector<std::string> problems;
    };
    // A side's own sites come first: three bushes, a herd, five mines; 18 for two.
    const Case cases[] = {
        {"a step in the town", "plains", [](MapData &map) { map.height[map.cell_at(map.starts[1])] += 1.0f; },
         {"town-centre pad buildable"}},
        {"a wall between the towns", "plains", [](MapData &map) {
             // Only the two sides' own sites stay. Neutral ones might be cut off by the wall as
             // well and add lines of their own to the expected list.
             remove_sites(map, [](size_t i) { return i >= 18; });
             // The band where the distances to both towns differ by less than 6 m: about 6 m wide
             // midway between them and wider further out.
             repaint(map, {GRASS, DIRT, SAND, SHALLOW}, ROCK, [&](Vec2 p) {
                 return std::fabs(p.distance_to(map.starts[0]) - p.distance_to(map.starts[1])) < 6.0f;
             });
         }, {"seat 1 reaches seat 0 on foot"}},
        {"a mine too few", "plains", [](MapData &map) { remove_sites(map, [](size_t i) { return i == 4 || i >= 18; }); },
         {"seat 0 kit whole (mines 4, food 4)"}},
        {"a bush in the wood", "plains", [](MapData &map) {
             remove_sites(map, [](size_t i) { return i >= 18; });
             // One harm, two problems: site 0 is a bush of seat 0, so it cannot be reached, and
             // the side's food falls from 4 to 3.
             map.terrain[map.cell_at(map.resource_position[0])] = FOREST;
         }, {"site 0 (kind 0) reachable", "seat 0 kit whole (mines 5, food 3)"}},
        {"an empty sea", "coast", [](MapData &map) { remove_sites(map, [&](size_t i) { return map.resource_kind[i] == MapData::FISH; }); },
         {"seat 0 has a dock spot with fish within 120 m", "seat 1 has a dock spot with fish within 120 m"}},
        {"steep shores", "islands", [](MapData &map) {
             remove_sites(map, [](size_t i) { return i >= 18; });
             // Without sand both the landings and the dock spots are lost, for each of the two
             // sides.
             repaint(map, {SAND}, ROCK, everywhere);
         }, {"seat 0 island has its landings", "seat 1 island has its landings",
             "seat 0 has a dock spot with fish within 120 m", "seat 1 has a dock spot with fish within 120 m"}},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.name);
        MapData map = made(c.kind, 256, 2, 600);
        // The untouched map must have no problem at all; then whatever is found afterwards comes
        // from the harm. The second list is compared whole, wording and order included.
        EXPECT_EQ(v2::problems_of(map, {1, 1}), std::vector<std::string>());
        c.harm(map);
        EXPECT_EQ(v2::problems_of(map, {1, 1}), c.problems);
    }
    const MapData islands = made("islands", 256, 2, 600);
    // The map was made for two rivals. Asked about as one team of two, the same sea between them
    // is a fault.
    EXPECT_EQ(v2::problems_of(islands, {2}), std::vector<std::string>{"allies 0 and 1 walk to each other"});
    MapData drained = islands;
    // All water further than 8 m from the border becomes grass, so the islands grow together.
    repaint(drained, {SHALLOW, DEEP}, GRASS, [](Vec2 p) { return p.x > 8.0f && p.z > 8.0f && p.x < 248.0f && p.z < 248.0f; });
    const std::vector<std::string> problems = v2::problems_of(drained, {1, 1});
    // Draining the sea may well upset other checks too, so this one message is counted and the
    // rest left alone.
    EXPECT_EQ(std::count(problems.begin(), problems.end(), "rivals 0 and 1 lie apart by sea"), 1);
}

TEST(Maps, islands_part_rivals_and_join_allies) {
    for (const bool teams : {false, true}) {
        const MapData map = made(teams ? "team_islands" : "islands", 512, 5, 9, {2, 3});
        SCOPED_TRACE(name_of(map));
        // On plain islands every side is on its own, although the same team sizes were asked for.
        const std::vector<int32_t> team = teams ? std::vector<int32_t>{0, 0, 1, 1, 1} : std::vector<int32_t>{0, 1, 2, 3, 4};
        for (size_t a = 0; a < 5; ++a) {
            const std::vector<uint8_t> land = walk_from(map, map.starts[a]);
            // Each start is flooded in turn, so both directions between two sides are tried; a
            // side always reaches itself.
            for (size_t b = 0; b < 5; ++b) EXPECT_EQ(land[map.cell_at(map.starts[b])] != 0, team[a] == team[b]) << a << ", " << b;
        }
    }
}

TEST(Maps, arenas_open_only_at_their_passes) {
    const MapData map = made("arena", 512, 3, 4);
    const Vec2 middle{256, 256};
    for (const Vec2 start : map.starts) {
        std::vector<uint8_t> open = passable_mask(map);
        int32_t closed = 0;
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            const Vec2 out = map.position(c) - start;
            // The angle between the way to the middle and the way to the cell, with left and right
            // folded together. At 90 m out, bearings of 25 and -35 degrees are both shut, as they
            // lie within 8 of 30, while 45 stays open.
            const double bearing = std::fabs(DetMath::angle_to(middle - start, out)) * 180.0 / DetMath::PI;
            if (out.length() > 80.0f && std::fabs(bearing - 30.0) < 8.0) closed += open[c], open[c] = 0;
        }
        // With the passes shut by hand nobody may get to the middle, which shows that the wall has
        // no other gap. The untouched map must then let them through.
        const std::vector<uint8_t> inside = reached_from(open, map.width, {map.cell_at(start)});
        EXPECT_FALSE(inside[map.cell_at(middle)]) << "a hole in the wall";
        EXPECT_TRUE(walk_from(map, start)[map.cell_at(middle)]) << "no way out";
    }
}

TEST(Maps, a_gold_rush_has_its_field_in_the_middle) {
    const MapData map = made("gold_rush", 384, 4, 8);
    int32_t field = 0, elsewhere = 0;
    // Ten mines within 45 m of the middle of the 384 m map are the field; all other gold is
    // counted apart.
    for (size_t i = 0; i < map.resource_kind.size(); ++i)
        if (map.resource_kind[i] == MapData::GOLD) ++(map.resource_position[i].distance_to({192, 192}) < 45.0f ? field : elsewhere);
    EXPECT_EQ(field, 10);
    EXPECT_EQ(elsewhere, 4) << "one mine a side";
}

TEST(Maps, fords_can_be_walked_from_bank_to_bank) {
    struct Case { const char *kind; Shape shape; int64_t seed; };
    for (const Case &c : {Case{"continental", {512, 4}, 21}, Case{"great_rivers", {512, 4}, 21},
                          Case{"great_rivers", {256, 2}, 4885}}) {  // here two rivers run into one another
        const MapData map = made(c.kind, c.shape.size, c.shape.sides, c.seed);
        SCOPED_TRACE(name_of(map));
        ASSERT_GE(map.crossings.size(), 2u);
        for (const Vec2 ford : map.crossings) {
            // Only the ground around it: the banks may be joined by another way.
            std::vector<uint8_t> open = passable_mask(map);
            for (int32_t i = 0; i < map.cell_count(); ++i) open[i] = open[i] && map.position(i).distance_to(ford) < 22.0f;
            // This flood may wade, so it finds all ground that hangs together with the ford within
            // 22 m of it.
            const std::vector<uint8_t> reached = reached_from(open, map.width, {map.cell_at(ford)});
            std::vector<uint8_t> dry = open;
            // Dry ground is what can be walked on and comes no later than SAND in the order of
            // terrains. Taking the water away breaks the ground into separate banks.
            for (int32_t i = 0; i < map.cell_count(); ++i) dry[i] = dry[i] && map.terrain[i] <= MapData::SAND;
            int32_t banks = 0;
            for (int32_t i = 0; i < map.cell_count(); ++i) {
                if (!dry[i] || !reached[i]) continue;
                const std::vector<uint8_t> bank = reached_from(dry, map.width, {i});
                // Specks of five cells or fewer are not counted as a bank.
                banks += std::count(bank.begin(), bank.end(), 1) > 5;
                // The whole bank is struck out, so it counts once and the next dry cell begins
                // another. Starting at i is enough: had the bank a cell before i, it would have
                // been flooded from there already.
                for (int32_t k = i; k < map.cell_count(); ++k) dry[k] = dry[k] && !bank[k];
            }
            EXPECT_GE(banks, 2) << ford.x << ", " << ford.z;
        }
    }
}

// With an odd number of sides a town stands near every line that parts them evenly.
TEST(Maps, great_rivers_flow_past_any_number_of_sides) {
    // Five shapes with three seeds each, with even and odd numbers of sides; a map whose river
    // found no way has an empty course.
    for (const Shape shape : {Shape{256, 2}, Shape{384, 3}, Shape{384, 4}, Shape{512, 5}, Shape{640, 7}})
        for (const int64_t seed : {1, 2, 3})
            EXPECT_FALSE(made("great_rivers", shape.size, shape.sides, seed).river_course.empty()) << shape.sides;
}

TEST(Maps, a_nomad_map_is_a_continental_one) {
    const MapData nomad = made("nomad", 256, 2, 5);
    MapData continental = made("continental", 256, 2, 5);
    EXPECT_EQ(nomad.recipe_name, "Nomad");
    // The kind's name goes into the digest and the recipe's name does not, so after this change
    // any difference left would lie in the ground itself.
    continental.map_type = "nomad";
    EXPECT_EQ(nomad.state_hash(), continental.state_hash());
}

// A saved game keeps the seed and not the map. Whoever changes these maps takes the ground from under old saves: do it
// on purpose, and then write down the new digests (mapdump --digests).
TEST(Maps, stay_as_saved_games_know_them) {
    struct Case { const char *kind, *digest; };
    for (const Case &c : {
             Case{"continental", "04f70a55870efb6a"},
             Case{"plains", "75927469a32e3d4e"},
             Case{"highlands", "5d3091cbe6f70b02"},
             Case{"forest", "9e825ab3ebb28a18"},
             Case{"great_rivers", "2fad949c596de5e0"},
             Case{"coast", "89f49915771b7a5c"},
             Case{"mediterranean", "97d02577ce2fc488"},
             Case{"islands", "03c67bdf814640c1"},
             Case{"team_islands", "417c660f9e1685df"},
             Case{"arena", "9217727a5b4ba404"},
             Case{"black_forest", "9ce46a18abe18ac5"},
             Case{"gold_rush", "8f9a87d6ab77f200"},
             Case{"nomad", "43896f337391aa38"}}) {
        // The first 16 of the 64 hex digits are enough to tell that a map has changed.
        EXPECT_EQ(made(c.kind, 256, 2, 600).state_hash().substr(0, 16), c.digest) << c.kind;
    }
}
