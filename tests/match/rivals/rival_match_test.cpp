#include "ai/match_rivals.h"
#include "sim/setup/match_factory.h"
#include "test_rival.h"

namespace {

// Seat 0 is a person who does nothing.
struct PlayedMatch {
    std::unique_ptr<World> world;
    MatchRivals rivals;
    OrderedMap<int32_t, std::vector<int64_t>> decisions;

    explicit PlayedMatch(const Value::Dict &settings) {
        const MatchSettings asked = MatchSettings::normalised(settings);
        NewMatch made = create_match(asked, Content::shipped());
        EXPECT_TRUE(made.ok()) << made.reason;
        world = std::move(made.world);
        rivals.join(*world, asked);
    }
    void play(int64_t until, bool at_once = true) {
        const RivalChannel channel{
            world.get(), [this](int32_t player, const Command &command) { return world->order(player, command); }};
        while (world->step_index < until) {
            world->step();
            const SnapshotPtr snapshot = world->snapshot();
            for (MatchRivals::Seat &seat : rivals.seats) {
                const int64_t due = seat.rival->next_step;
                bool done = seat.rival->completed(snapshot, channel, [&] { return !at_once; });
                int pauses = 0;
                for (; !done; ++pauses) done = seat.rival->resume([] { return true; });
                if (seat.rival->next_step == due) continue;
                decisions[seat.rival->player].push_back(world->step_index);
                EXPECT_EQ(pauses == 0, at_once);
            }
        }
    }
    std::string digest() const {
        std::string all = world->state_hash();
        for (const MatchRivals::Seat &seat : rivals.seats) all += ' ' + sha256_hex(seat.rival->save());
        return all;
    }
    int32_t standing(int32_t player, std::string_view id) const {
        int32_t count = 0;
        const Buildings &b = world->building_state;
        for (int32_t slot = 0; slot < b.count(); ++slot)
            count +=
                b.working(slot) && b.owner[slot] == player && b.type[slot] == world->content().buildings().index_of(id);
        return count;
    }
};

const Value::Dict FOUR_RIVALS = {{"sides", 5}, {"seed", 5}, {"end_age", 9},
                                 {"levels", Value::List{"none", "standard", "standard", "standard:base", "standard"}}};

}  // namespace

TEST(RivalMatch, thinks_in_turns_and_decides_alike_in_any_portions) {
    PlayedMatch whole(FOUR_RIVALS), cut(FOUR_RIVALS);
    whole.play(1300);
    cut.play(1300, false);
    EXPECT_EQ(whole.digest(), cut.digest());
    for (int32_t player = 1; player <= 4; ++player) {
        const std::vector<int64_t> &steps = *whole.decisions.find(player);
        EXPECT_EQ((std::vector<int64_t>{steps.begin(), steps.begin() + 3}),
                  (std::vector<int64_t>{player, player + 20, player + 40}));
    }
}

TEST(RivalMatch, goes_on_alike_from_a_save) {
    PlayedMatch straight(FOUR_RIVALS), loaded(FOUR_RIVALS);
    straight.play(1111);
    ASSERT_EQ(loaded.rivals.restore(*loaded.world, straight.rivals.save(*straight.world)), "");
    EXPECT_EQ(loaded.digest(), straight.digest());
    straight.play(1700);
    loaded.play(1700);
    EXPECT_EQ(loaded.digest(), straight.digest());
    EXPECT_NE(loaded.rivals.seats[0].rival->restore("nothing"), "");
    EXPECT_NE(loaded.rivals.seats[0].rival->restore(straight.rivals.seats[1].rival->save()), "");
    EXPECT_EQ(loaded.digest(), straight.digest());
}

TEST(RivalMatch, grows_a_town_and_reaches_the_next_age) {
    PlayedMatch match({{"sides", 2}, {"size", 256}, {"seed", 11}, {"start_age", 1}, {"end_age", 9}});
    match.play(7200);
    EXPECT_GE(match.world->match_state.age[1], 2);
    EXPECT_GE(match.standing(1, "house"), 4);
    EXPECT_GE(match.standing(1, "barracks"), 1);
    EXPECT_GE(match.standing(1, "granary"), 1);
}

TEST(RivalMatch, founds_its_town_on_a_nomad_start) {
    PlayedMatch match({{"sides", 2}, {"size", 256}, {"seed", 11}, {"start_age", 1}, {"end_age", 9}, {"map", "nomad"}});
    ASSERT_EQ(match.standing(1, "town_centre"), 0);
    match.play(2400);
    EXPECT_EQ(match.standing(1, "town_centre"), 1);
}
