#include "play/trials/first_run.h"

#include "play/trials/tour_transport.h"
#include "play/trials/ui_fixture.h"
#include "play_test.h"
#include "sim/setup/match_factory.h"

using Rules = OpeningRules::Counts;

TEST(OpeningRules, SendsWorkersWhereMostAreMissing) {
    using List = std::vector<int32_t>;
    EXPECT_EQ(OpeningRules::deficit_order(Rules{7, 3}, 1), (List{FOOD, WOOD}));
    EXPECT_EQ(OpeningRules::furthest_deficit(Rules{5, 5, 9}, 1), FOOD);  // stone doesn't count yet
    EXPECT_EQ(OpeningRules::deficit_order(Rules{4, 3, 0, 1, 0}, 2), (List{IRON, STONE, GOLD, FOOD, WOOD}));
}

TEST(OpeningRules, Granaries) {
    EXPECT_TRUE(OpeningRules::granary_has_free_place(false, 8, 7));
    EXPECT_FALSE(OpeningRules::granary_has_free_place(true, 8, 8));
    EXPECT_TRUE(OpeningRules::granary_has_free_place(false, 5, 5, 8, 1));
    EXPECT_FALSE(OpeningRules::granary_has_free_place(false, 5, 5));
    const std::vector<OpeningRules::Spot> spots{{3, 50, 6}, {9, 90, 8}, {10, 90, 8}, {2, 10, 0}};
    EXPECT_EQ(OpeningRules::choose_granary_spot(spots).cell, 9);
    EXPECT_EQ(OpeningRules::choose_granary_spot({}).cell, -1);
}

struct TourTest : PlayTest {
    TourTransport tour{*match};
    RivalChannel channel{match->world.get(), [this](int32_t player, const Command &command) { return match->world->order(player, command); }};
};

TEST_F(TourTest, LedgerSendsALabelOnceAStep) {
    OpeningOrders orders;
    Command move = OpeningPolicy::about(Action::MOVE, OpeningOrders::unit(*match->current, citizen));
    move.position = Vec2{60, 60};
    EXPECT_TRUE(orders.dispatch(channel, *match->current, move, "job").ok());
    EXPECT_EQ(orders.dispatch(channel, *match->current, move, "job").reason, "policy_duplicate");
    EXPECT_EQ(orders.ledger.size(), 1u);
    EXPECT_EQ(orders.intents.size(), 1);
    move.units = std::vector<Ref>{OpeningOrders::unit(*match->current, enemy)};
    EXPECT_FALSE(orders.dispatch(channel, *match->current, move, "other").ok());
    EXPECT_EQ(orders.refused, 1);
    EXPECT_EQ(orders.intents.size(), 1);
    EXPECT_EQ(orders.choice(channel, OpeningPolicy::at_building(Action::TRAIN, {town, 1}), Action::TRAIN, "dragon").reason, "command_not_offered");
}

TEST_F(TourTest, AnswersEveryRequest) {
    const auto reason = [this](const Value &message) { return tour.handle(message)["reason"].text(); };
    using Dict = Value::Dict;
    using List = Value::List;
    EXPECT_EQ(reason("observe"), "invalid_command");
    EXPECT_EQ(reason(Dict{{"action", "observe"}, {"payload", 7}}), "invalid_command");
    EXPECT_EQ(reason(Dict{{"action", "observe"}, {"payload", Dict{{"position", List{1, 2, 3}}}}}), "invalid_command");
    EXPECT_EQ(reason(Dict{{"action", "dance"}}), "tour_question_not_allowed");
    EXPECT_EQ(reason(Dict{{"action", "first_run_report"}}), "tour_not_started");
    EXPECT_EQ(reason(Dict{{"action", "drawing_control"}}), "tour_requires_url_flag");

    EXPECT_EQ(tour.handle(Dict{{"action", "pick"}, {"payload", Dict{{"position", List{0, 0}}, {"radius", 0.1}}}})["kind"].text(), "none");
    const Dict centre{{"building", Dict{{"slot", town}, {"generation", 1}}}};
    const Value offered = tour.handle(Dict{{"action", "commands_for"}, {"payload", centre}});
    const auto advance = std::find_if(offered["entries"].list().begin(), offered["entries"].list().end(),
                                      [](const Value &entry) { return entry["type"].text() == "advance"; });
    ASSERT_NE(advance, offered["entries"].list().end());
    EXPECT_TRUE((*advance)["needs"]["kinds"].is<List>());

    const Dict unit{{"slot", axeman}, {"generation", match->world->generation[size_t(axeman)]}};
    const Dict order{{"type", "move"}, {"units", List{unit}}, {"position", List{70, 70}}};
    const Value sent = tour.handle(Dict{{"action", "order"}, {"payload", order}});
    EXPECT_TRUE(sent["reply"]["ok"].boolean()) << sent["reply"]["reason"].text();
    const Value seen = tour.handle(Dict{});
    EXPECT_EQ(seen["receipts"].list().size(), 1u);
    EXPECT_EQ(seen["view"].text(), "flat");
    EXPECT_EQ(seen["units"].list().size(), 3u);

    EXPECT_TRUE(tour.handle(Dict{{"action", "first_run_start"}})["ok"].boolean());
    EXPECT_EQ(reason(Dict{{"action", "first_run_start"}}), "tour_already_started");
    EXPECT_EQ(tour.handle(Dict{{"action", "first_run_report"}})["status"].text(), "diagnostic_incomplete");
    EXPECT_TRUE(tour.handle(Dict{{"action", "first_run_stop"}})["ok"].boolean());
    EXPECT_EQ(reason(Dict{{"action", "first_run_report"}}), "tour_not_started");
}

// Two idle soldiers in one place for three seconds are one fault, however long they stay.
TEST_F(TourTest, ObserverFindsWhoStandsInAnother) {
    OpeningPolicy policy(match->content);
    OpeningObserver observer(match->content);
    observer.width = policy.width = match->map.width;
    observer.terrain = match->map.terrain;
    Snapshot s = *match->current;
    s.x[size_t(spearman)] = s.x[size_t(axeman)] + 0.2f;
    s.z[size_t(spearman)] = s.z[size_t(axeman)];
    for (s.step = 1; s.step <= 60; ++s.step) {
        observer.observe(s, policy);
        EXPECT_EQ(observer.spacing_violation_count, s.step > 30) << s.step;
    }
    EXPECT_NEAR(observer.minimum_spacing, 0.2, 1e-5);
    EXPECT_EQ(observer.conservation.find("verdict")->text(), "PASS");
    EXPECT_TRUE(observer.stalls.empty());
}

// A match with nobody in it but the script.
struct FirstRunTest : testing::Test {
    MatchSettings settings;
    NewMatch made;
    std::optional<FirstRun> player;

    void begin() {
        settings.levels = {"none", "none"};
        made = create_match(settings, Content::shipped());
        ASSERT_TRUE(made.ok());
        player.emplace(made.world->shared_content());
        player->talks = false;
        player->configure(made.map);
    }
    void step() {
        World &world = *made.world;
        player->completed(*world.snapshot(), {&world, [&](int32_t side, const Command &command) { return world.order(side, command); }});
        world.step();
    }
};

// One minute: everybody has work and the town grows.
TEST_F(FirstRunTest, begins_an_opening) {
    ASSERT_NO_FATAL_FAILURE(begin());
    const size_t citizens = player->policy.citizens(*made.world->snapshot()).size();
    for (int i = 0; i < 600; ++i) step();
    const SnapshotPtr now = made.world->snapshot();
    EXPECT_GT(player->policy.citizens(*now).size(), citizens);
    EXPECT_LE(now->match.idle_citizens[0], 1);  // one may just have been born
    EXPECT_GT(player->policy.orders.accepted, 5);
}

// Twenty minutes, in which a town needs nearly every order and every way that its people walk.
TEST_F(FirstRunTest, reaches_all_goals_and_nobody_is_stuck) {
    settings.size = 384;
    settings.seed = 600;
    settings.reveal = "explored";
    ASSERT_NO_FATAL_FAILURE(begin());
    OpeningObserver observer(made.world->shared_content());
    observer.talks = false;
    observer.width = made.map.width;
    observer.terrain = made.map.terrain;
    while (made.world->snapshot()->step < 12000) {
        step();
        observer.observe(*made.world->snapshot(), player->policy);
    }
    const SnapshotPtr end = made.world->snapshot();
    EXPECT_EQ(player->report(*end)["unreached"], Value(Value::List()));
    EXPECT_TRUE(observer.report(*end, player->policy)["no_stuck"]["pass"].boolean());
}

TEST(UiFixture, PutsSomethingOfEverythingBesideTheStart) {
    NewMatch made = create_match(MatchSettings::normalised({}), Content::shipped());
    ASSERT_TRUE(made.ok());
    World &world = *made.world;
    const UiFixture::Subjects subjects = UiFixture::setup(world, made.map, 0);
    EXPECT_EQ(subjects.buildings.size(), 3u);
    const SnapshotPtr now = world.snapshot();
    EXPECT_EQ(UiFixture::selection(subjects, *now, "mixed").units.size(), 4u);
    EXPECT_EQ(UiFixture::selection(subjects, *now, "granary").building.slot, subjects.buildings.at("granary"));
    EXPECT_TRUE(UiFixture::selection(subjects, *now, "palace").is_empty());
    for (const int32_t a : subjects.mixed)
        for (const int32_t b : subjects.citizens) EXPECT_GE(now->position(a).distance_to(now->position(b)), 3);
}
