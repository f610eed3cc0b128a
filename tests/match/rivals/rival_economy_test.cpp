#include "ai/rival_orders.h"
#include "ai/rival_tables.h"
#include "test_rival.h"

namespace {

const Value::Dict MEADOW = {
    {"flat", 96},
    {"sites", Value::List{Value::List{"forage", 60.0, 40.0, 2000.0}, Value::List{"forage", 64.0, 44.0, 2000.0},
                          Value::List{"gold", 30.0, 66.0, 900.0}}},
    {"cells", Value::List{Value::List{3, 30, 34, 36, 40}}}};

struct Town : TestRival {
    int32_t centre;
    explicit Town(int citizens, const Value::Dict &map = MEADOW, const char *citizen = "forager") : TestRival(map) {
        centre = building(0, "town_centre", 18, 18);
        for (int i = 0; i < citizens; ++i) unit(0, citizen, {float(32 + 2 * (i % 8)), float(50 + 2 * (i / 8))});
        set_stock(0, 0);
    }
    void set_age(const char *id) { w.match_state.age[0] = w.content().ages().index_of(id); }
};

}  // namespace

TEST(RivalEconomy, spends_each_coin_once_and_leaves_receipts) {
    Town town(1);
    town.set_stock(0, FOOD, 160);
    town.decide();
    const double left = town.rival.budget[FOOD];
    EXPECT_EQ(town.ordered(Action::TRAIN), 2) << town.log();
    EXPECT_EQ(left, 60) << town.log();
    EXPECT_EQ(town.rival.next_step, town.w.step_index + 20);

    Command train = building_order(Action::TRAIN, {town.centre, 1});
    train.id = town.rival.receipts.back().command.id;
    Command stranger = train;
    stranger.id = std::string("dragon");
    EXPECT_FALSE(town.rival.send(stranger));  // outside a decision nothing can be asked
}

TEST(RivalEconomy, sends_five_for_food_and_four_for_wood) {
    Town town(9);
    for (int i = 0; i < 10; ++i) {
        town.decide();
        town.steps(19);
    }
    const Jobs::Counts workers = Jobs::work_counts(town.rival.view());
    EXPECT_EQ(workers[FOOD], 5) << town.log();
    EXPECT_EQ(workers[WOOD], 4);
}

TEST(RivalEconomy, builds_its_lost_houses_again) {
    Value::Dict map = MEADOW;
    map["cells"] = Value::List{Value::List{3, 30, 34, 36, 40}, Value::List{5, 60, 0, 70, 95}};
    Town town(0, map);
    for (int i = 0; i < 12; ++i) town.unit(0, "forager", i == 0 ? Vec2{160, 50} : Vec2{float(32 + 2 * i), 50});  // the first lives overseas
    for (int32_t x = 44; x < 56; x += 4) town.building(0, "house", x, 18);  // there is room enough without the lost one
    const int32_t house = town.building(0, "house", 40, 18);
    town.steps(1000);
    town.set_stock(0, 2000);
    town.decide();
    town.w.structures.retire(town.w, house, false);
    town.decide();
    EXPECT_EQ(town.ordered(Action::BUILD, "house"), 1) << town.log();
}

TEST(RivalEconomy, builds_a_market_and_trades_for_gold_when_it_has_no_mine) {
    Value::Dict map = MEADOW;
    map["sites"] = Value::List{Value::List{"forage", 60.0, 40.0, 2000.0}};
    Town town(12, map);
    town.set_age("bronze");
    town.set_stock(0, 5000);
    town.set_stock(0, GOLD, 0);
    for (int i = 0; i < 150 && town.w.match_state.resources[GOLD] == 0; ++i) {
        town.decide();
        town.steps(19);
    }
    EXPECT_TRUE(town.rival.first("market", true)) << town.log();
    EXPECT_GT(town.w.match_state.resources[GOLD], 0);
}

// What a decision reckons with must be what the match leaves it.
TEST(RivalEconomy, books_what_it_trades_as_the_market_does) {
    for (const int32_t scarce : {WOOD, GOLD}) {  // it buys the one, and sells for the other
        Town town(0);
        town.set_age("bronze");
        town.building(0, "market", 40, 40);
        town.set_stock(0, 1000);
        for (int i = 0; i < 5; ++i) town.rival.receipts.push_back({0, {}, std::string(not_enough(scarce)), false});
        town.decide();
        const auto reckoned = town.rival.budget;
        town.steps(1);
        EXPECT_EQ(town.count(EventKind::TRADE), 1) << town.log();
        for (int32_t r = 0; r < RESOURCES; ++r) EXPECT_EQ(town.w.match_state.resources[r], reckoned[size_t(r)]) << RESOURCE_NAMES[r];
    }
}

TEST(RivalEconomy, builds_houses_until_the_match_allows_no_more_people) {
    for (const int32_t most : {20, 25}) {
        Town town(19);                      // with room for 15
        town.building(0, "house", 40, 18);  // and for 5
        town.w.match_state.population_hardcap[0] = most;
        int houses = 0;
        for (int i = 0; i < 5; ++i) {
            town.set_stock(0, 1000);
            town.decide();
            houses += town.ordered(Action::BUILD, "house");
        }
        EXPECT_EQ(houses, most > 20) << town.log();
    }
}

// It would buy it back a moment later, for twice as much. What is left over pays for what is still missing.
TEST(RivalEconomy, sells_nothing_that_the_next_age_costs) {
    Value::Dict map = MEADOW;
    map["sites"] = Value::List{};
    struct Case { const char *age; double food, gold; bool sells; };
    for (const Case &c : {Case{"gunpowder", 2000, 0, false},  // the next age asks for 2,000
                          Case{"gunpowder", 2400, 0, true},
                          Case{"worldwar", 4000, 1700, true}}) {  // it asks for 1,600 of gold, too, which mustn't buy the iron
        Town town(12, map);
        town.set_age(c.age);
        int32_t column = 40;
        for (const char *id : {"market", "stable", "siege_workshop", "fortress", "tower"}) town.building(0, id, column += 6, 40);
        double most = 0;
        for (int i = 0; i < 4; ++i) {
            town.set_stock(0, 0);
            town.set_stock(0, FOOD, float(c.food));
            town.set_stock(0, GOLD, float(c.gold));
            town.steps(59);
            town.decide();
            most = std::max(most, double(town.w.match_state.resources[GOLD]));
        }
        EXPECT_TRUE(town.rival.advance_open);
        EXPECT_EQ(most > c.gold, c.sells) << c.age << ' ' << c.food << '\n' << town.log();
    }
}

TEST(RivalEconomy, plans_no_more_buildings_than_its_people_can_pay) {
    RivalView village, town;
    village.units.resize(6);
    town.units.resize(60);
    const Value row = PlanTables::age_row(7);
    EXPECT_LT(BuildingPlan::due(village, row).size(), 4u);
    EXPECT_EQ(BuildingPlan::due(town, row), row["build_priorities"].list());
}

TEST(RivalEconomy, leaves_the_miners_of_a_full_mine_at_work) {
    Town town(9);
    town.decide();
    RivalEconomy &rival = town.rival;
    const RivalChannel channel{
        &town.w, [&](int32_t player, const Command &command) { return town.w.order(player, command); }};
    rival.transport.value = &channel;
    rival.asked.value = Asked(town.w, 0);
    const RivalEconomy::Job mine = rival.target(GOLD, {});
    const auto sends = [&](int i) {
        return rival.send(RivalEconomy::gather_order(rival.view().units[size_t(i)], mine));
    };
    for (int i = 0; i < 8; ++i) EXPECT_TRUE(sends(i)) << town.log();
    town.steps(1);
    EXPECT_FALSE(sends(8));
    EXPECT_FALSE(rival.target(GOLD, {}));   // nobody else is sent there for a while,
    EXPECT_TRUE(rival.has_source(GOLD));    // but it is a source as before
}

TEST(RivalEconomy, closes_no_pass_with_a_building) {
    Value::Dict map = MEADOW;
    map["cells"] = Value::List{Value::List{3, 40, 0, 41, 20}, Value::List{3, 40, 25, 41, 95}};  // a hedge with a gap of four cells
    Town town(3, map);
    town.set_stock(0, 1000);
    Asked asked(town.w, 0);
    const auto barracks_at = [&](int32_t x, int32_t z) { return asked.refusal_at("barracks", z * town.w.width + x); };
    EXPECT_EQ(barracks_at(39, 21), "no_space");
    EXPECT_EQ(barracks_at(35, 21), "");  // there is a way between it and the hedge
}

TEST(RivalEconomy, walls_nobody_in_with_a_building) {
    for (const bool clearing : {false, true}) {
        Value::Dict map = MEADOW;
        map["cells"] = Value::List{Value::List{3, 38, 30, 47, 36}, Value::List{clearing ? 0 : 3, 41, 30, 42, 31}};  // in a wood
        Town town(3, map);
        town.set_stock(0, 1000);
        Asked asked(town.w, 0);
        EXPECT_EQ(asked.refusal_at("barracks", 26 * town.w.width + 41), clearing ? "no_space" : "");
    }
}

TEST(RivalEconomy, blames_one_source_at_most_for_a_citizen_who_is_cut_off) {
    Value::Dict map = MEADOW;
    map["cells"] = Value::List{Value::List{3, 30, 34, 36, 40}, Value::List{5, 6, 0, 9, 9}, Value::List{5, 0, 6, 5, 9}};
    Town town(4, map);
    town.unit(0, "forager", {6, 6});  // on an islet in the corner
    town.steps(1000);
    size_t blamed = 0;
    for (int i = 0; i < 60; ++i) {
        town.decide();
        size_t now = 0;
        for (const RivalView::Site &site : town.rival.view().sites)
            now += town.rival.source_failed({-1, RivalEconomy::Job::Field::SITE, site.slot});
        blamed = std::max(blamed, now);
        town.steps(19);
    }
    EXPECT_LE(blamed, 1u);
}

// Its time in an age goes on, though the save called the age by another number.
TEST(RivalEconomy, stays_in_its_age_when_the_ages_are_counted_anew) {
    for (const bool moved : {false, true}) {
        Town town(3);
        (*town.rival.level_row.as<Value::Dict>())["age_min_seconds"] = 220.0;
        town.w.match_state.age[0] = 1;
        town.decide();
        town.steps(1000);
        town.w.match_state.age[0] = 2;
        if (moved) town.rival.move_ages();
        town.decide();
        EXPECT_EQ(town.rival.age_reserve_due({}), moved);  // 120 seconds before the 220 are over
    }
}

TEST(RivalEconomy, looks_around_anew_when_it_is_restored) {
    Town town(3);
    const int32_t house = town.building(0, "house", 40, 18);
    const std::string match = town.w.save(), thoughts = town.rival.save();
    town.decide();
    EXPECT_TRUE(town.rival.building_at(house));
    ASSERT_EQ(town.w.restore(match) + town.rival.restore(thoughts), "");
    town.w.structures.retire(town.w, house, false);
    town.decide();  // about the same step
    EXPECT_FALSE(town.rival.building_at(house));
}

TEST(RivalEconomy, attacks_with_everybody_when_no_plan_does) {
    Town town(3);
    town.rival.waves_enabled = town.rival.endgame_enabled = town.rival.army_plan_enabled = false;
    town.building(0, "barracks", 40, 18);
    town.building(0, "house", 46, 18);
    town.set_stock(0, 3000);
    for (int i = 0; i < 11; ++i) town.unit(0, "clubman", {float(70 + 2 * i), 90});
    town.decide();
    EXPECT_EQ(town.ordered(Action::ATTACK_MOVE), 0);
    EXPECT_GT(town.ordered(Action::TRAIN, "clubman") + town.ordered(Action::TRAIN, "spearman"), 0) << town.log();
    town.unit(0, "clubman", {70, 94});
    town.decide();
    ASSERT_EQ(town.ordered(Action::ATTACK_MOVE), 1) << town.log();
    EXPECT_EQ(town.rival.receipts.back().command.units->size(), 12u);
}

TEST(RivalEconomy, arms_its_soldiers_anew_before_it_saves_for_the_next_age) {
    for (const bool wood : {false, true}) {  // new bows cost wood, new axes don't
        TestRival match;
        match.building(0, "town_centre", 20, 20);
        match.building(0, "archery_range", 32, 20);
        match.building(0, "barracks", 40, 20);
        match.w.match_state.age[0] = 2;
        match.set_stock(0, 800);  // the next age asks for 900 food
        if (!wood) match.set_stock(0, WOOD, 0);
        OrderedMap<std::string, int> rearmed;
        for (int i = 0; i < 3; ++i) {
            match.decide();
            for (const char *line : {"firearm", "melee", "citizen"}) rearmed[line] += match.ordered(Action::REARM, line);
        }
        EXPECT_EQ(rearmed["firearm"] > 0, wood) << match.log();
        EXPECT_GE(rearmed["melee"], 1) << match.log();
        EXPECT_EQ(rearmed["citizen"], 0) << match.log();
    }
}

// Else a rival that has grown up fights with rams and bombards in the last ages.
TEST(RivalEconomy, renews_the_arms_of_all_whom_it_has) {
    for (const char *age : {"industrial", "worldwar", "modern", "future"})
        for (const bool has_ram : {false, true}) {
            TestRival match;
            match.building(0, "town_centre", 20, 20);
            match.building(0, "siege_workshop", 32, 20);
            if (has_ram) match.unit(0, "battering_ram", {60, 60});
            match.w.match_state.age[0] = match.w.content().ages().index_of(age);
            match.set_stock(0, 800);
            match.w.step_index = RivalEconomy::OPENING_STEPS;
            int renewed = 0;
            for (int i = 0; i < 3; ++i) {
                match.decide();
                renewed += match.ordered(Action::REARM, "wall_breaker");
            }
            EXPECT_EQ(renewed > 0, has_ram) << age << '\n' << match.log();
        }
}

TEST(RivalEconomy, keeps_four_floors_apart) {
    const Value held = Value::Dict{{"production_reserve", Value::Dict{{"food", 50.0}}},
                                   {"age_reserve", Value::Dict{{"food", 300.0}}},
                                   {"holds_age_reserve", true}};
    EXPECT_EQ(ArmyPlan::reserve_floor(held)[FOOD], 350);
    EXPECT_EQ(ArmyPlan::reserve_floor(ArmyPlan::citizen_row(held))[FOOD], 50);
    EXPECT_EQ(ArmyPlan::purchase_floor(held, FOOD), 300);
    EXPECT_EQ(ArmyPlan::purchase_floor(ArmyPlan::citizen_row(held), FOOD), 300);  // whether it is held or not
}

TEST(RivalArmy, grows_with_the_match) {
    struct Case {
        const char *name;
        int32_t hardcap, population;
        double scale;
        int32_t sixty;
    };
    for (const Case &c :
         {Case{"no cap", 0, 500, 1, 60}, Case{"a small cap", 100, 90, 1, 60},
          Case{"a large cap, still small", 300, 139, 2, 60}, Case{"a large cap, grown", 300, 140, 2, 120}}) {
        SCOPED_TRACE(c.name);
        RivalView view;
        view.hardcap = c.hardcap;
        view.population = c.population;
        EXPECT_EQ(ArmyPlan::cap_scale(view), c.scale);
        EXPECT_EQ(ArmyPlan::grown_to(60, view), c.sixty);
    }
    RivalView full;
    full.hardcap = 300;
    full.population = 297;
    full.resources[WOOD] = 1500;
    EXPECT_FALSE(ArmyPlan::cap_mode_now(false, full));
    full.population = 298;
    EXPECT_TRUE(ArmyPlan::cap_mode_now(false, full));
    full.population = 260;
    full.resources[WOOD] = 500;
    EXPECT_TRUE(ArmyPlan::cap_mode_now(true, full));
    full.population = 259;
    EXPECT_FALSE(ArmyPlan::cap_mode_now(true, full));
}

TEST(RivalArmy, answers_what_it_sees) {
    const Value row = Value::Dict{{"army_weights", Value::Dict{{"melee", 1.0}, {"ranged", 1.0}}},
                                  {"counters", Value::Dict{{"mounted", "anti_mounted"}}}};
    RivalView view;
    for (int i = 0; i < 10; ++i) view.enemies.push_back({{i, 1}, 0, "mounted", {}, 1.0, 1});
    ArmyPlan::Weights weights = ArmyPlan::mix_weights(view, row, {});
    EXPECT_EQ(weights[ArmyPlan::ANTI_MOUNTED], 20);
    EXPECT_EQ(ArmyPlan::choose_role(weights, {}), ArmyPlan::ANTI_MOUNTED);

    view.enemy_buildings.resize(1);
    for (const std::string_view kind : {"house", "town_centre"}) {
        view.enemy_buildings[0].kind = kind;
        EXPECT_EQ(ArmyPlan::mix_weights(view, row, {})[ArmyPlan::WALL_BREAKER], kind == "house" ? 0 : 2);
    }

    ArmyPlan::Scores scores;
    scores.skill = 2;
    scores.roles[ArmyPlan::RANGED] = 0.5;
    weights = ArmyPlan::mix_weights(view, row, scores);
    EXPECT_EQ(weights[ArmyPlan::ANTI_MOUNTED], 0);  // with scores the plain answers don't count
    EXPECT_NEAR(weights[ArmyPlan::RANGED], 9, 1e-9);
    EXPECT_EQ(ArmyPlan::choose_role({0, 1, 1}, {}), ArmyPlan::MELEE);
}
