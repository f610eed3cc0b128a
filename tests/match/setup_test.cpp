/*
 * Checks what a fresh match holds, and which settings and maps are turned away before one starts.
 * The first tests build a world through `start`, which generates a map and turns `bare` off, and
 * read counts, stocks and fog from it without a single step. The others put questions to Setup
 * directly, or send a spoiled copy of a sound map through `pack_map` and `create_match`.
 */
#include "sim/setup/match_setup.h"

#include <map>

#include "mapgen/generator.h"
#include "mapgen/map_pack.h"
#include "sim/setup/match_factory.h"
#include "small_match.h"

namespace {

// The shared settings have `bare` on, which leaves the land empty. It has to be off here, or there
// would be nobody to count.
World start(const char *map, WorldSettings settings) {
    settings.bare = false;
    // The seed is fixed so that the counts are taken on the same land in each run. Two sides agree
    // with the two seats that `bare_settings` makes by default.
    return World::create(*Generator::generate({.seed = 600, .map = map, .size = 256, .sides = 2}), settings);
}

// Counts by content id. An id without units is missing rather than zero, so comparing with a whole
// map also shows that nothing else was placed.
std::map<std::string, int> people(const World &w, int32_t player) {
    std::map<std::string, int> found;
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.owner[i] == player) ++found[w.content().units().ids[w.type[i]]];
    return found;
}

}  // namespace

TEST(Setup, each_side_starts_with_a_town_citizens_and_a_scout) {
    WorldSettings settings = bare_settings();
    settings.resource_level = "high";
    settings.population_cap = 200;
    const World w = start("plains", settings);
    for (int32_t p = 0; p < 2; ++p) {
        // In the age of stone the lines have gone one step.
        EXPECT_EQ(people(w, p), (std::map<std::string, int>{{"forager", 6}, {"tracker", 1}}));
        EXPECT_EQ(w.match_state.population[p], 7);
        EXPECT_EQ(w.match_state.idle_citizens[p], 6);
        EXPECT_EQ(w.match_state.population_hardcap[p], 200);
        // The stocks of all sides lie in one array, RESOURCES entries to a side, so the wood of
        // side 1 is at RESOURCES + WOOD.
        EXPECT_EQ(w.match_state.resources[p * RESOURCES + WOOD], 500);
        // Counts on the towns being placed in the order of the sides, so that building slot p is
        // the town of side p.
        EXPECT_EQ(w.content().buildings().ids[w.building_state.type[p]], "town_centre");
        EXPECT_EQ(w.building_state.position[p], w.generated_map->starts[size_t(p)]);
        EXPECT_TRUE(w.fog.explored(p, w.generated_map->starts[size_t(p)]));
        EXPECT_FALSE(w.fog.explored(p, w.generated_map->starts[size_t(1 - p)]));
    }
    // Seven units for each of two sides make fourteen.
    EXPECT_EQ(w.pending_events.size(), 14u) << "the first step tells who is there";
}

TEST(Setup, nomads_have_no_town_but_the_means_for_one) {
    const World w = start("nomad", bare_settings());
    EXPECT_EQ(w.building_state.count(), 0);
    for (int32_t p = 0; p < 2; ++p) {
        EXPECT_EQ(w.match_state.resources[p * RESOURCES + WOOD], 250 + 150);
        // Indexing the returned map adds a zero for a missing id, so a side without foragers fails
        // here as 0 > 6.
        EXPECT_GT(people(w, p)["forager"], 6) << "the founders of the settlement";
    }
}

TEST(Setup, a_line_goes_on_as_far_as_the_age_allows) {
    const SmallMatch match;
    struct Case {
        const char *from;
        int32_t age;
        const char *to;
    };
    // Covers a line that has not moved on yet, lines that have, and ids that come back unchanged
    // even in age 9.
    for (const Case &c : {Case{"brute", 0, "brute"}, Case{"brute", 3, "swordsman"}, Case{"chariot", 2, "chariot"},
                          Case{"chariot", 4, "knight"}, Case{"technician", 9, "technician"}, Case{"nobody", 9, "nobody"}})
        EXPECT_EQ(Setup::line_member(match.w, c.from, c.age), c.to) << c.from << " in age " << c.age;
}

TEST(Setup, settings_are_refused_for_their_proper_reason) {
    MapData two_starts;
    two_starts.starts = {{1, 1}, {9, 9}};
    // `wild` counts as one more seat, and that last seat is then given to the animals. Two sides
    // with animals are thus three seats, which two starts must still be enough for.
    const auto reason = [&](int32_t sides, bool wild, int32_t first, int32_t last) {
        WorldSettings settings = bare_settings(sides + wild);
        if (wild) settings.players.back().kind = "wild";
        settings.start_age = first;
        settings.end_age = last;
        return Setup::validate_settings(settings, &two_starts).reason;
    };
    EXPECT_EQ(reason(2, true, 4, 4), "");
    EXPECT_EQ(reason(1, true, 0, 9), "seat_count") << "animals are no side";
    EXPECT_EQ(reason(3, false, 0, 9), "missing_starts");
    // Three sides on two starts would also lack a start. That the ages are named instead shows
    // that they are looked at first, and so does the next case.
    EXPECT_EQ(reason(3, false, 3, 2), "age_range_reversed");
    EXPECT_EQ(reason(3, false, 0, 10), "age_range_outside");
}

// Online the map comes from a stranger. It must never end somebody's game.
TEST(Setup, a_map_from_outside_is_refused_or_can_be_played) {
    struct Case {
        const char *name, *reason;
        void (*spoil)(MapData &map);
    };
    constexpr const char *REFUSED = "map_unavailable";
    MatchSettings settings = MatchSettings::normalised({{"map", "plains"}, {"sides", 2}, {"wildlife", "on"}});
    const MapData sound = *make_map(settings);
    // An empty reason means that the match has to start and be played. Sites and fords off the map
    // are put up with, while bad starts, ground without room and negative amounts are refused.
    for (const Case &c : {Case{"sound", "", [](MapData &) {}},
                          Case{"a start off the map", REFUSED, [](MapData &m) { m.starts[1] = {-90000, 90000}; }},
                          Case{"two starts on one place", REFUSED, [](MapData &m) { m.starts[1] = m.starts[0]; }},
                          Case{"a start on a mine", REFUSED, [](MapData &m) { m.resource_position.assign(m.resource_kind.size(), m.starts[0]); }},
                          Case{"nothing but sea", REFUSED, [](MapData &m) { m.terrain.assign(m.terrain.size(), MapData::DEEP); }},
                          Case{"nothing but cliffs", REFUSED, [](MapData &m) { for (size_t i = 0; i < m.height.size(); i += 2) m.height[i] = 9e4f; }},
                          Case{"sites off the map", "", [](MapData &m) { m.resource_position.assign(m.resource_kind.size(), {9e4f, -9e4f}); }},
                          Case{"sites that owe something", REFUSED, [](MapData &m) { m.resource_amount.assign(m.resource_kind.size(), INT32_MIN); }},
                          Case{"fords off the map", "", [](MapData &m) { m.crossings.assign(3, {-9e4f, 9e4f}); m.crossing_width.assign(3, -5.0f); }}}) {
        SCOPED_TRACE(c.name);
        // Each case spoils a copy of its own, so no damage is carried into the next one.
        MapData map = sound;
        c.spoil(map);
        const MapPack pack = pack_map(map);
        settings.map_data = pack.data;
        settings.map_data_size = pack.size;
        NewMatch match = create_match(settings, Content::shipped());
        EXPECT_EQ(match.reason, c.reason);
        // `ok` is asked before each step, so a refused match is not stepped at all, and an
        // accepted one has to get through ten steps.
        for (int i = 0; i < 10 && match.ok(); ++i) match.world->step();
    }
}
