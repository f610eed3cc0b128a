/*
 * Follows loose settings, as a player or a command line gives them, to a match that can be played.
 * Normalising fills what is missing and ignores lists of the wrong length, and validating names
 * the first fault or gives an empty reason. The normalised settings then lead to seats with
 * colours, start places, rivals and the world itself. Levels, teams, colours and personalities are
 * lists by seat, so the number of seats decides whether they count. A map that is sent along must
 * lead to the same world as one made from the seed, or be refused.
 */
#include "sim/setup/match_settings.h"

#include <gtest/gtest.h>

#include "ai/rival.h"
#include "mapgen/generator.h"
#include "mapgen/map_pack.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/scenario.h"
#include "sim/setup/seat_setup.h"

using List = Value::List;

TEST(MatchSettings, fill_what_is_left_open) {
    const MatchSettings plain = MatchSettings::normalised({});
    EXPECT_EQ(plain.size, 256);
    EXPECT_EQ(plain.levels, (std::vector<std::string>{"standard", "standard"}));
    EXPECT_EQ(plain.start_age, 1);
    EXPECT_EQ(plain.end_age, 2);

    // Texts from a command line count like numbers, older names like today's, and lists of the wrong length not at all.
    const MatchSettings s = MatchSettings::normalised({{"sides", "3"}, {"player", "1"}, {"map_type", "plains"}, {"rival_level", "hard"},
                                                       {"levels", List{"easy", "easy"}}, {"teams", List{1, 2}}, {"seed", 7.9}});
    // Two entries don't fit three seats, so the list is dropped. The rival level then goes to each
    // seat but the human's, seat 1, which keeps "standard".
    EXPECT_EQ(s.levels, (std::vector<std::string>{"hard", "standard", "hard"}));
    // Left open, the size grows with the seats: 256 for two, 384 for three.
    EXPECT_EQ(s.size, 384);
    EXPECT_EQ(s.map, "plains");
    EXPECT_EQ(s.seed, 7);
    EXPECT_TRUE(s.teams.empty());
    EXPECT_EQ(s.humans, std::vector<int32_t>{1});
}

TEST(MatchSettings, refuse_what_makes_no_match) {
    struct Case {
        const char *name;
        Value::Dict given;
        const char *reason;
        // Handed to validate() as the number of ages, and an age has to lie below it. With 10
        // ages, end_age 10 is outside; with 12 it is inside and fails for another reason.
        int32_t ages = 10;
    };
    // Two seats are the default, 0 and 1, so human 2 sits nowhere. The size is judged by seats and
    // map version: 512 m is refused for seven, and 256 m for three on version 1. A seed in a text
    // too long for an integer must be refused, not wrapped round or cut to one that fits.
    for (const Case &c : {Case{"the first fault decides", {{"sides", 9}, {"map", "moon"}, {"size", 1}}, "seat_count"},
                          Case{"nobody's seat", {{"human", 2}}, "human_seat"},
                          Case{"a guest's seat outside", {{"humans", List{0, 5}}}, "human_seat"},
                          Case{"unknown map", {{"map", "moon"}}, "map_choice"},
                          Case{"seven on 512 m", {{"sides", 7}, {"size", 512}}, "size"},
                          Case{"two may play on the largest", {{"size", 768}}, ""},
                          Case{"an old map for three on 256 m", {{"map_version", 1}, {"sides", 3}, {"size", 256}}, "size"},
                          Case{"an old version has no plains", {{"map_version", 1}, {"map", "plains"}}, "map_choice"},
                          Case{"largest seed", {{"seed", int64_t(2147483647)}}, ""},
                          Case{"one more", {{"seed", int64_t(2147483648)}}, "seed"},
                          Case{"a number that fits nowhere", {{"seed", "99999999999999999999999"}}, "seed"},
                          Case{"below all", {{"seed", -1}}, "seed"},
                          Case{"unknown reveal", {{"reveal", "all"}}, "reveal"},
                          Case{"any minutes", {{"victory", "score_45"}}, ""},
                          Case{"no minutes", {{"victory", "score_0"}}, "victory"},
                          Case{"no number", {{"victory", "score_x"}}, "victory"},
                          Case{"a bonus", {{"bonus", "x2"}}, "bonus"},
                          Case{"a plainer rival", {{"levels", List{"whatever", "hard:base"}}}, ""},
                          Case{"an unknown rival", {{"levels", List{"standard", "godlike"}}}, "rival_level"},
                          Case{"beyond the ladder", {{"end_age", 10}}, "age_range_outside"},
                          Case{"not drawn yet", {{"end_age", 10}}, "age_not_drawable", 12},
                          Case{"backwards", {{"start_age", 4}, {"end_age", 3}}, "age_range_reversed"},
                          Case{"allies without an enemy", {{"sides", 3}, {"teams", List{2, 2, 2}}}, "one_team"},
                          Case{"two allies against one", {{"sides", 3}, {"teams", List{2, 2, 1}}}, ""}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(MatchSettings::normalised(c.given).validate(c.ages).reason, c.reason);
    }
}

TEST(SeatSetup, colours_swap_or_follow_the_list) {
    const auto colours = [](const Value::Dict &given) {
        std::vector<int32_t> result;
        for (const SeatEntry &seat : SeatSetup::build_players(MatchSettings::normalised(given))) result.push_back(seat.colour);
        return result;
    };
    using Colours = std::vector<int32_t>;
    // Seat 0 gets the 3 it wished for, and seat 3, whose default that was, takes 0 in return, so
    // no colour appears twice.
    EXPECT_EQ(colours({{"sides", 4}, {"colour", 3}}), (Colours{3, 1, 2, 0}));
    // None of the three holds 6, so there is nobody to swap with.
    EXPECT_EQ(colours({{"sides", 3}, {"colour", 6}}), (Colours{6, 1, 2}));
    EXPECT_EQ(colours({{"sides", 3}, {"colours", List{5, 0, 2}}, {"colour", 1}}), (Colours{5, 0, 2}));
    // A colour given twice spoils the whole list, and the seats fall back to their own numbers.
    EXPECT_EQ(colours({{"sides", 3}, {"colours", List{5, 5, 2}}}), (Colours{0, 1, 2}));
    // Two people see the same colours, whoever wished for what.
    EXPECT_EQ(colours({{"sides", 3}, {"humans", List{0, 1}}, {"human", 0}, {"colour", 4}}),
              colours({{"sides", 3}, {"humans", List{0, 1}}, {"human", 1}, {"colour", 7}}));
}

TEST(SeatSetup, allies_are_neighbours_unless_they_are_shuffled) {
    const auto players = SeatSetup::build_players(MatchSettings::normalised({{"sides", 4}, {"teams", List{2, 1, 2, 1}}}));
    // Team 2 sits on seats 0 and 2 and gets places 0 and 1; seats 1 and 3 get places 2 and 3. This
    // order is its own inverse, so it doesn't show whether the vector runs by seat or by place.
    EXPECT_EQ(SeatSetup::start_places(players, "together", 1), (std::vector<int32_t>{0, 2, 1, 3}));
    EXPECT_EQ(MatchSettings::normalised({{"map", "team_islands"}, {"team_places", "random"}}).team_places, "together");

    // Every order comes up about equally often, and one seed always gives the same.
    std::map<std::vector<int32_t>, int> orders;
    // Four seats have 4! = 24 orders, so each should come up about 100 times in 2400 seeds. The
    // lower bound of 50 leaves wide room for chance.
    for (int64_t seed = 0; seed < 2400; ++seed) ++orders[SeatSetup::start_places(players, "random", seed)];
    EXPECT_EQ(orders.size(), 24u);
    for (const auto &order : orders) EXPECT_GT(order.second, 50);
    EXPECT_EQ(SeatSetup::start_places(players, "random", 600), SeatSetup::start_places(players, "random", 600));

    MapData map = flat_map(Value::Dict{{"flat", 64}, {"starts", List{List{10, 10}, List{20, 20}, List{30, 30}}}});
    // A copy, because seat_starts() works on the map itself.
    const std::vector<Vec2> made = map.starts;
    SeatSetup::seat_starts(map, players, "random", 1);
    EXPECT_EQ(map.starts, made);  // too few for four
}

TEST(MatchFactory, makes_the_same_match_from_a_packed_map_and_no_other) {
    MatchSettings s = MatchSettings::normalised({{"seed", 5}, {"map", "plains"}, {"sides", 3}, {"teams", List{1, 1, 2}}, {"population_cap", 200}});
    const NewMatch own = create_match(s, Content::shipped());
    ASSERT_EQ(own.reason, "");
    EXPECT_EQ(own.world->match_state.population_hardcap[1], 200);
    EXPECT_FALSE(own.world->hostile(0, 1));

    MapSettings same;
    // These must equal what the factory derives from s: 384 m for three seats, and teams {1, 1, 2}
    // counted as sizes 2 and 1. Otherwise the two hashes have no reason to agree.
    same.seed = 5, same.map = "plains", same.size = 384, same.sides = 3, same.team_sizes = {2, 1};
    MapData map = *Generator::generate(same);
    // Holds s by reference, so data and size of the map sent last stay in s after the call.
    const auto from_host = [&](const MapData &sent) {
        const MapPack pack = pack_map(sent);
        s.map_data = pack.data;
        s.map_data_size = pack.size;
        return create_match(s, Content::shipped());
    };
    EXPECT_EQ(from_host(map).world->state_hash(), own.world->state_hash());
    // The pack in s is still the good one, only its stated size is now one too large.
    s.map_data_size += 1;
    EXPECT_EQ(create_match(s, Content::shipped()).reason, "map_unavailable");
    // Each bad map starts from a fresh copy of the good one, so a refusal can only come from its
    // single fault.
    MapData bad = map;
    bad.terrain[100] = 77;
    EXPECT_EQ(from_host(bad).reason, "map_unavailable");
    bad = map;
    bad.starts.pop_back();
    EXPECT_EQ(from_host(bad).reason, "map_unavailable");
    bad = map;
    // NaN answers false to every "less" and "greater", so a check for too low or too high alone
    // would let it pass.
    bad.height[7] = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(from_host(bad).reason, "map_unavailable");
}

TEST(Rivals, sit_where_nobody_else_does) {
    // Seat 0 is the human's by default and seat 1 is "none", which leaves seats 2 and 3. The
    // result counts rivals, not seats.
    const auto seats =
        rival_seats(MatchSettings::normalised({{"sides", 4}, {"levels", List{"standard", "none", "hard", "easy"}}, {"map", "random"}}));
    ASSERT_EQ(seats.size(), 2u);
    EXPECT_EQ(seats[0].player, 2);
    EXPECT_EQ(seats[1].first_step, 2);
    EXPECT_EQ(seats[1].level, "easy");
    EXPECT_NE(seats[0].map, "random");
    EXPECT_EQ(seats[0].personality, "");  // the seed's choice

    const auto asked = rival_seats(MatchSettings::normalised({{"sides", 3}, {"personalities", List{"", "", "raider"}}}));
    // No list at all leaves a personality empty, as above, but an empty entry in a given list
    // becomes "none".
    EXPECT_EQ(asked[0].personality + " " + asked[1].personality, "none raider");
}
