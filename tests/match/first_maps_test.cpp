#include <gtest/gtest.h>

#include <algorithm>

#include "mapgen/generator.h"
#include "mapgen/v1/steps.h"
#include "mapgen/validate_sea.h"
#include "mapgen/walking.h"
#include "sim/setup/match_factory.h"

namespace {

struct Shape {
    int32_t size, sides;
};

std::optional<MapData> make(const char *kind, Shape shape, int64_t seed) {
    return Generator::generate({.seed = seed, .map = kind, .size = shape.size, .sides = shape.sides, .map_version = 1});
}

bool wet(const MapData &map, int32_t c) { return map.terrain[c] == MapData::SHALLOW || map.terrain[c] == MapData::DEEP; }

void remove_sites(MapData &map, uint8_t kind) {
    for (size_t i = map.resource_kind.size(); i-- > 0;) {
        if (map.resource_kind[i] != kind) continue;
        map.resource_position.erase(map.resource_position.begin() + int64_t(i));
        map.resource_kind.erase(map.resource_kind.begin() + int64_t(i));
        map.resource_amount.erase(map.resource_amount.begin() + int64_t(i));
    }
}

}  // namespace

TEST(FirstMaps, come_in_four_kinds_and_three_sizes) {
    struct Case { const char *kind; Shape shape; bool made; };
    for (const Case &c : {Case{"continental", {512, 4}, true}, Case{"continental", {512, 3}, false}, Case{"coast", {256, 3}, false},
                          Case{"islands", {768, 4}, false}, Case{"plains", {256, 2}, false}, Case{"random", {256, 2}, false}})
        EXPECT_EQ(make(c.kind, c.shape, 600).has_value(), c.made) << c.kind << " " << c.shape.size;
}

// A match can't be played when its sides are worse off than the checks believe, so this asks the finished map itself.
TEST(FirstMaps, give_every_side_a_town_and_its_sites) {
    for (const char *kind : {"continental", "highlands", "coast", "islands"}) {
        for (const Shape shape : {Shape{256, 2}, Shape{384, 3}, Shape{512, 4}}) {
            for (const int64_t seed : {7, 2026}) {
                SCOPED_TRACE(std::string(kind) + " " + std::to_string(shape.size) + " m, seed " + std::to_string(seed));
                const MapData map = *make(kind, shape, seed);
                EXPECT_TRUE(map.validated);
                EXPECT_EQ(map.fault(), "");
                ASSERT_EQ(int32_t(map.starts.size()), shape.sides);
                const std::vector<uint8_t> walk = reached_from(passable_mask(map), map.width, {map.cell_at(map.starts[0])});
                for (const Vec2 start : map.starts) {
                    EXPECT_TRUE(pad_ok(map, start));
                    EXPECT_EQ(walk[map.cell_at(start)] != 0, kind != std::string("islands") || start == map.starts[0]);
                    int32_t kinds = 0;
                    for (size_t i = 0; i < map.resource_kind.size(); ++i)
                        if (map.resource_position[i].distance_to(start) <= 80.0f) kinds |= 1 << map.resource_kind[i];
                    EXPECT_EQ(kinds | 1 << MapData::FISH, 0b111111) << "something is missing";
                }
            }
        }
    }
}

TEST(FirstMaps, keep_their_rivers_between_their_banks) {
    for (const int64_t seed : {1, 2, 3}) {
        const MapData map = *make("continental", {384, 4}, seed);
        EXPECT_EQ(map.crossings.size(), 3u);
        int32_t drowned = 0;
        for (int32_t c = 0; c < map.cell_count(); ++c)
            map.all_neighbours(c, [&](int32_t n) {
                drowned += !wet(map, c) && wet(map, n) && map.height[c] < map.water_surface[n] + 0.099f;
                return true;
            });
        EXPECT_EQ(drowned, 0) << "seed " << seed;
    }
}

// Nobody walks round the end of a river: each parts four sides into two and two.
TEST(FirstMaps, have_rivers_that_only_fords_cross) {
    for (const int64_t seed : {1, 2, 3, 4}) {
        const MapData map = *make("continental", {384, 4}, seed);
        std::vector<uint8_t> dry(map.terrain.size());
        for (int32_t c = 0; c < map.cell_count(); ++c) dry[c] = !wet(map, c);
        const std::vector<uint8_t> bank = reached_from(dry, map.width, {map.cell_at(map.starts[0])});
        EXPECT_EQ(std::count_if(map.starts.begin(), map.starts.end(), [&](Vec2 start) { return bank[map.cell_at(start)]; }), 2) << "seed " << seed;
    }
}

TEST(FirstMaps, put_no_site_on_top_of_another) {
    for (const auto &[shape, seed] : {std::pair<Shape, int64_t>{{256, 2}, 12}, {{384, 2}, 6}, {{384, 4}, 2}}) {
        std::vector<Vec2> sites = make("coast", shape, seed)->resource_position;
        std::sort(sites.begin(), sites.end(), [](Vec2 a, Vec2 b) { return a.x != b.x ? a.x < b.x : a.z < b.z; });
        EXPECT_EQ(std::adjacent_find(sites.begin(), sites.end()), sites.end()) << "seed " << seed;
    }
}

TEST(FirstMaps, have_highlands_that_open_at_their_passes) {
    for (const int64_t seed : {1, 2, 3}) {
        const MapData map = *make("highlands", {384, 2}, seed);
        ASSERT_EQ(map.crossings.size(), 3u);
        for (const Vec2 pass : map.crossings) EXPECT_TRUE(map.passable(map.cell_at(pass))) << pass.x << ", " << pass.z;
        EXPECT_GT(std::count(map.terrain.begin(), map.terrain.end(), MapData::ROCK), 500);
    }
}

// The islands of all sides are one island drawn several times.
TEST(FirstMaps, share_out_islands_fairly) {
    const MapData map = *make("islands", {384, 4}, 600);
    std::vector<std::vector<int32_t>> sites(map.starts.size());
    const std::vector<uint8_t> ground = ValidateSea::land(map);
    for (size_t side = 0; side < sites.size(); ++side) {
        const std::vector<uint8_t> island = reached_from(ground, map.width, {map.cell_at(map.starts[side])});
        for (size_t i = 0; i < map.resource_kind.size(); ++i)
            if (island[map.cell_at(map.resource_position[i])]) sites[side].push_back(map.resource_kind[i] * 10000 + map.resource_amount[i]);
        EXPECT_EQ(sites[side], sites[0]) << "side " << side;
    }
    EXPECT_GE(sites[0].size(), 7u);
}

TEST(FirstMaps, can_be_played) {
    for (const char *kind : {"continental", "highlands", "coast", "islands"}) {
        NewMatch match = create_match(MatchSettings::normalised({{"map_version", 1}, {"map", kind}, {"sides", 3}}), Content::shipped());
        ASSERT_EQ(match.reason, "") << kind;
        const int32_t people = match.world->alive_count();
        for (int32_t step = 0; step < 20; ++step) match.world->step();
        EXPECT_GE(people, 9);
        EXPECT_EQ(match.world->alive_count(), people);
    }
}

// A check that finds nothing any more looks just like a good generator.
TEST(FirstMaps, are_checked_by_sea) {
    using enum MapData::Terrain;
    struct Case {
        const char *name, *kind;
        void (*harm)(MapData &);
        std::vector<std::string> problems;
    };
    for (const Case &c :
         {Case{"islands as they are", "islands", [](MapData &) {}, {}},
          Case{
              "no iron", "islands", [](MapData &m) { remove_sites(m, MapData::IRON); }, {"start 0: no site of kind 5", "start 1: no site of kind 5"}},
          Case{"no fish",
               "islands",
               [](MapData &m) { remove_sites(m, MapData::FISH); },
               {"start 0: 0 fish sites in reach", "start 1: 0 fish sites in reach"}},
          Case{"a tree in the town",
               "islands",
               [](MapData &m) { m.terrain[m.cell_at(m.starts[1]) + 2] = FOREST; },
               {"start 1: ground not clear at cell "}},
          Case{"a fish on land",
               "islands",
               [](MapData &m) {
                   m.resource_position.push_back(m.starts[0]), m.resource_kind.push_back(MapData::FISH), m.resource_amount.push_back(900);
               },
               {"fish site "}},
          Case{"a coast as it is", "coast", [](MapData &) {}, {}},
          Case{"a dry coast",
               "coast",
               [](MapData &m) {
                   for (uint8_t &t : m.terrain)
                       if (t == SHALLOW || t == DEEP) t = SAND;
               },
               {"no sea at all"}},
          Case{"a pond",
               "coast",
               [](MapData &m) {
                   m.terrain[m.cell_at({128, 128})] = DEEP;
               },
               {"the sea is cut into more than one body at cell "}},
          Case{"a coast without fish", "coast", [](MapData &m) { remove_sites(m, MapData::FISH); }, {"0 fish sites in the sea, 4 wanted"}}}) {
        SCOPED_TRACE(c.name);
        MapData map = *make(c.kind, {256, 2}, 600);
        c.harm(map);
        const std::vector<std::string> found = (map.map_type == "coast" ? v1::check_coast(map) : ValidateSea::validate(map)).failures;
        ASSERT_EQ(found.size(), c.problems.size()) << (found.empty() ? "nothing" : found[0]);
        for (size_t i = 0; i < found.size(); ++i) EXPECT_EQ(found[i].substr(0, c.problems[i].size()), c.problems[i]);
    }
}

TEST(FirstMaps, are_counted_by_their_checks) {
    MapData islands = *make("islands", {256, 2}, 600);
    const Value::Dict whole = ValidateSea::validate(islands).report;
    islands.terrain[islands.cell_at(islands.starts[1])] = MapData::DEEP;  // its home drowns, and no walk begins there
    Value::Dict drowned = ValidateSea::validate(islands).report;
    for (const char *count : {"land_cells", "forest_cells", "dock_sites"}) {
        const Value::Ints before = *whole.find(count)->as<Value::Ints>(), after = *drowned.find(count)->as<Value::Ints>();
        EXPECT_GT(before[1], 0) << count;
        EXPECT_EQ(after, (Value::Ints{before[0], 0})) << count;
    }
    EXPECT_EQ(*drowned.find("fish_in_reach"), *whole.find("fish_in_reach"));
    EXPECT_GE(whole.find("neutral_minerals")->integer(), 2);

    MapData coast = *make("coast", {256, 2}, 600);
    const int64_t sea =
        std::count_if(coast.terrain.begin(), coast.terrain.end(), [](uint8_t t) { return t == MapData::SHALLOW || t == MapData::DEEP; });
    Value::Dict report = v1::check_coast(coast).report;
    EXPECT_EQ(report["dock_sites"].as<Value::Ints>()->size(), 2u);
    report.erase("dock_sites");
    EXPECT_EQ(report, (Value::Dict{{"players", 2}, {"sea_cells", sea}, {"sea_bodies", 1}, {"sea_touches_edge", true},
                                   {"starts_connected_by_land", true}, {"fish_in_sea", 4}, {"fish_required", 4}}));
    coast.terrain[coast.cell_at({128, 128})] = MapData::DEEP;
    EXPECT_EQ(v1::check_coast(coast).report["sea_bodies"], Value(2));
}

// A dock takes 4 x 3 cells and at least 4 of water round them.
TEST(FirstMaps, tell_where_a_dock_can_stand) {
    MapData map;
    map.size_m = 20, map.width = 10;
    map.height.assign(100, 1.0f);
    map.terrain.assign(100, MapData::GRASS);
    for (int32_t x = 2; x < 5; ++x) map.terrain[map.cell({x, 5})] = MapData::SHALLOW;
    const int32_t at = map.cell({2, 2});
    EXPECT_TRUE(ValidateSea::dock_water(map, at).empty()) << "three cells are too few";
    map.terrain[map.cell({6, 5})] = MapData::DEEP;
    EXPECT_EQ(ValidateSea::dock_water(map, at), (std::vector<int32_t>{52, 53, 54, 56})) << "a corner counts";
    map.terrain[map.cell({5, 4})] = MapData::FOREST;
    EXPECT_TRUE(ValidateSea::dock_water(map, at).empty());
    EXPECT_TRUE(ValidateSea::dock_water(map, map.cell({7, 2})).empty()) << "over the edge";
}

// A saved game keeps the seed and not the map: new digests (mapdump --map_version=1 --digests) are for a change on purpose.
TEST(FirstMaps, stay_as_saved_games_know_them) {
    struct Case { const char *kind, *digest; };
    for (const Case &c : {Case{"continental", "ce4448448d4ed76a"}, Case{"highlands", "8757da4ebbbea23c"}, Case{"coast", "8280c2d01d629d3c"},
                          Case{"islands", "24539997c019ebf1"}})
        EXPECT_EQ(make(c.kind, {256, 2}, 600)->state_hash().substr(0, 16), c.digest) << c.kind;
}
