#include "ai/rival_tables.h"
#include "test_rival.h"

namespace {

RivalSeat plain_seat() {
    RivalSeat seat;
    seat.personality = "none";
    return seat;
}

// A rival at war: a town of its own, as many soldiers as a test wants, and a decision every two seconds.
class WarRival : public TestRival {
public:
    explicit WarRival(const Value::Dict &map = {{"flat", 128}}) : TestRival(map, explored_settings(), plain_seat()) {
        set_stock(0, 0);
        set("battle_sense", false);
        set("turtle_towers", 0);
        set("raid_every_seconds", 0);
    }
    int32_t town() { return building(0, "town_centre", 20, 20); }
    void set(const char *key, Value value) { (*rival.level_row.as<Value::Dict>())[key] = std::move(value); }
    std::vector<int32_t> army(int32_t player, int count, Vec2 at, std::string_view id = "axeman") {
        std::vector<int32_t> units;
        for (int i = 0; i < count; ++i) units.push_back(unit(player, id, at + Vec2{float(i % 5) * 2, float(i / 5) * 2}));
        return units;
    }
    void dismiss(int32_t player, const std::vector<int32_t> &units, size_t count) {
        Value::List list;
        for (size_t i = 0; i < count; ++i) list.push_back(ref(units[i]));
        EXPECT_EQ(order(player, {{"type", "delete"}, {"units", list}}), "");
    }
    template <class Done> bool play_until(int64_t steps, Done &&done) {
        for (int64_t i = 0; i < steps; ++i) {
            if (i % 20 == 0) decide();
            else w.step();
            if (done()) return true;
        }
        return false;
    }
    void play(int64_t steps) {
        play_until(steps, [] { return false; });
    }
};

}  // namespace

TEST(RivalWar, tables_let_every_age_fight_and_recover) {
    for (int32_t age = 0; age < PlanTables::ages(); ++age) {
        const Value row = PlanTables::age_row(age);
        EXPECT_GE(row["recovery_seconds"].number(), 15) << PlanTables::age_id(age);
        EXPECT_GE(row["wave_thresholds"].list().size(), 4u) << PlanTables::age_id(age);
    }
}

TEST(RivalWar, a_wave_gathers_leaves_together_and_turns_home_when_half_are_lost) {
    WarRival match;
    match.town();
    match.set("first_wave", 10);
    match.set("earliest_attack_seconds", 30);
    const std::vector<int32_t> soldiers = match.army(0, 10, {30, 80});
    const Waves &waves = match.rival.controller.waves;
    match.play(280);
    EXPECT_TRUE(waves.departures.empty());
    ASSERT_TRUE(match.play_until(400, [&] { return !waves.departures.empty(); }));
    EXPECT_GE(waves.departures[0].step, 300);
    EXPECT_EQ(waves.departures[0].size, 10);
    EXPECT_GE(waves.departures[0].arrived, 9);

    match.play(100);
    match.dismiss(0, soldiers, 5);
    ASSERT_TRUE(match.play_until(60, [&] { return waves.phase == Waves::Phase::RETREAT; }));
    EXPECT_EQ(waves.retreats[0].size, 5);
    EXPECT_TRUE(match.play_until(1500, [&] { return waves.phase == Waves::Phase::GATHER; }));
}

TEST(RivalWar, the_last_of_a_wave_raze_a_town_that_nobody_defends) {
    WarRival match;
    match.town();
    const int32_t barracks = match.building(1, "barracks", 60, 60);
    match.unit(0, "runner", {126, 134});  // sees it
    match.set("first_wave", 10);
    match.set("earliest_attack_seconds", 30);
    const std::vector<int32_t> soldiers = match.army(0, 10, {60, 60});
    const Waves &waves = match.rival.controller.waves;
    ASSERT_TRUE(match.play_until(3000, [&] { return match.w.position(soldiers[9]).distance_to({122, 122}) < 55; }));
    match.dismiss(0, soldiers, 7);
    match.play(100);
    EXPECT_TRUE(waves.retreats.empty());
    EXPECT_TRUE(match.play_until(6000, [&] { return !match.w.building_state.alive[barracks]; }));
}

// Else the last of them raze it alone for a quarter of an hour, while an army waits at home.
TEST(RivalWar, who_holds_a_town_is_joined_by_those_at_home) {
    WarRival match;
    match.town();
    match.rival.endgame_enabled = false;  // it has reinforcements of its own
    match.building(1, "barracks", 60, 60);
    match.unit(0, "runner", {126, 134});  // sees it
    match.set("first_wave", 10);
    match.set("earliest_attack_seconds", 30);
    const std::vector<int32_t> soldiers = match.army(0, 10, {60, 60});
    const int32_t guard = match.unit(1, "clubman", {116, 122});
    const auto close = [&](int32_t unit) {
        match.w.health[guard] = 50;  // he never falls
        return match.w.position(unit).distance_to({122, 122}) < 25;
    };
    ASSERT_TRUE(match.play_until(3000, [&] { return close(soldiers[0]); }));
    const std::vector<int32_t> fresh = match.army(0, 10, {60, 60});
    EXPECT_TRUE(match.play_until(1500, [&] { return close(fresh[0]); }));
}

TEST(RivalWar, a_wave_razes_what_keeps_its_enemy_in_the_match_and_passes_the_houses_by) {
    WarRival match;
    match.town();
    const int32_t house = match.building(1, "house", 70, 70), barracks = match.building(1, "barracks", 84, 84);
    match.unit(0, "runner", {156, 160});  // sees them
    match.set("first_wave", 10);
    match.set("earliest_attack_seconds", 30);
    match.army(0, 10, {60, 60});
    EXPECT_TRUE(match.play_until(9000, [&] { return !match.w.building_state.alive[barracks]; }));
    EXPECT_TRUE(match.w.building_state.alive[house]);
}

TEST(RivalWar, a_wave_that_finds_no_way_home_gathers_anew) {
    const int64_t forest = 3;
    WarRival match({{"flat", 128}, {"cells", Value::List{Value::List{forest, 60, 0, 61, 60}, Value::List{forest, 60, 60, 127, 61}}}});
    match.town();
    match.set("first_wave", 6);
    match.set("earliest_attack_seconds", 30);
    match.rival.resignation_enabled = false;
    const std::vector<int32_t> soldiers = match.army(0, 12, {180, 60});  // shut in
    const Waves &waves = match.rival.controller.waves;
    ASSERT_TRUE(match.play_until(9000, [&] { return waves.phase == Waves::Phase::ATTACK; }));
    match.dismiss(0, soldiers, 9);
    ASSERT_TRUE(match.play_until(200, [&] { return waves.phase == Waves::Phase::RETREAT; }));
    EXPECT_TRUE(match.play_until(2500, [&] { return waves.phase == Waves::Phase::GATHER; }));
}

TEST(RivalWar, soldiers_leave_with_their_wave_and_not_each_for_a_building_of_his_own) {
    WarRival match;
    match.town();
    match.building(1, "barracks", 84, 84);
    match.unit(0, "runner", {156, 160});  // sees it
    match.set("battle_sense", true);
    match.set("first_wave", 10);
    match.set("earliest_attack_seconds", 30);
    match.army(0, 10, {60, 60});
    const Waves &waves = match.rival.controller.waves;
    ASSERT_TRUE(match.play_until(1000, [&] { return waves.phase == Waves::Phase::ATTACK; }));
    EXPECT_EQ(match.ordered(Action::ATTACK_MOVE), 1) << match.log();
    EXPECT_EQ(match.ordered(Action::ATTACK), 0) << match.log();
}

TEST(RivalWar, who_gathers_with_a_wave_is_not_sent_out_alone) {
    WarRival match;
    match.town();
    match.building(1, "barracks", 84, 84);
    match.unit(0, "runner", {156, 160});  // sees it
    match.set("first_wave", 20);
    match.army(0, 8, {60, 60});
    EXPECT_FALSE(match.play_until(200, [&] { return match.ordered(Action::ATTACK_MOVE) > 0; })) << match.log();
}

TEST(RivalWar, a_wave_attacks_no_building_beyond_the_water) {
    WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 45, 0, 53, 95}}}});
    match.building(0, "town_centre", 30, 20);
    match.building(1, "barracks", 58, 20);  // near, but over there
    match.building(1, "barracks", 20, 80);
    match.unit(0, "runner", {116, 60});
    match.unit(0, "runner", {42, 150});  // they see them
    match.set("battle_sense", true);
    match.set("first_wave", 10);
    match.set("earliest_attack_seconds", 30);
    match.army(0, 10, {70, 50});
    ASSERT_TRUE(match.play_until(1000, [&] { return match.rival.controller.waves.phase == Waves::Phase::ATTACK; }));
    EXPECT_EQ(match.ordered(Action::ATTACK), 0) << match.log();
}

TEST(RivalWar, who_was_called_away_from_his_engine_goes_on_with_the_wave) {
    WarRival match;
    match.town();
    match.building(1, "barracks", 100, 100);
    match.unit(0, "runner", {190, 190});  // sees it
    match.rival.endgame_enabled = false;
    match.set("battle_sense", true);
    match.set("first_wave", 7);
    match.set("earliest_attack_seconds", 30);
    const std::vector<int32_t> soldiers = match.army(0, 6, {60, 60});
    match.unit(0, "battering_ram", {62, 66});
    ASSERT_TRUE(match.play_until(1000, [&] { return match.rival.controller.waves.phase == Waves::Phase::ATTACK; }));
    EXPECT_EQ(match.ordered(Action::GUARD), 1) << match.log();
    const Vec2 away{30, 90};
    for (const int32_t soldier : soldiers)
        EXPECT_EQ(match.order(0, {{"type", "move"}, {"units", match.refs({soldier})}, {"position", away}}), "");
    match.play(900);
    for (const int32_t soldier : soldiers) EXPECT_GT(match.w.position(soldier).distance_to(away), 20);
}

TEST(RivalWar, the_battle_sense_holds_a_wave_back_from_an_army_that_would_beat_it) {
    WarRival match;
    match.town();
    match.army(0, 10, {30, 80});
    match.set("battle_sense", true);
    match.decide();
    const RivalView &view = match.rival.view();
    Soldiers all, some;
    for (const RivalView::Unit &unit : view.soldiers) all.push_back(&unit);
    some.assign(all.begin(), all.begin() + 4);
    Battle battle;
    OrderedMap<int32_t, double> &seen = match.rival.controller.sightings.seen;
    const int32_t axeman = match.w.content().units().index_of("axeman");

    const Vec2 aim{200, 200};
    Soldiers group = some;
    EXPECT_TRUE(battle.departure(match.rival, view, group, all, aim));  // nobody is known
    seen[axeman] = 5;
    EXPECT_TRUE(battle.departure(match.rival, view, group, all, aim));
    EXPECT_EQ(group.size(), 10u);  // four would lose, so everybody goes
    seen[axeman] = 30;
    EXPECT_FALSE(battle.departure(match.rival, view, group, all, aim));
    match.steps(2400);
    match.decide();
    all.clear();
    for (const RivalView::Unit &unit : match.rival.view().soldiers) all.push_back(&unit);
    group = all;
    seen[axeman] = 30;
    EXPECT_TRUE(battle.departure(match.rival, match.rival.view(), group, all, aim));  // it has waited long enough
}

TEST(RivalWar, the_town_rings_its_bell_and_gives_the_all_clear) {
    for (const bool disciplined : {false, true}) {
        WarRival match;
        match.town();
        match.set_stock(0, 500);
        match.army(0, 4, {60, 30}, "gatherer");
        match.set("guard_town", disciplined);
        match.play(40);
        const std::vector<int32_t> raiders = match.army(1, 6, {58, 36});
        const TownDefence &defence = match.rival.controller.defence;
        ASSERT_TRUE(match.play_until(60, [&] { return defence.bells == 1; })) << disciplined;
        match.dismiss(1, raiders, 6);
        match.play(200);
        EXPECT_EQ(defence.all_clears, 0) << disciplined;
        ASSERT_TRUE(match.play_until(200, [&] { return defence.all_clears == 1; })) << disciplined;
        match.play(400);
        EXPECT_EQ(defence.bells, 1) << disciplined;
    }
}

TEST(RivalWar, the_all_clear_reaches_the_town_whose_bell_has_rung) {
    WarRival match;
    match.town();
    match.set_stock(0, 500);
    const int32_t second = match.building(0, "town_centre", 90, 90);
    match.army(0, 4, {190, 176}, "gatherer");
    match.play(40);
    const std::vector<int32_t> raiders = match.army(1, 6, {190, 190});
    match.order(1, {{"type", "attack"}, {"units", match.refs({raiders[0], raiders[1]})}, {"target", match.target("building", match.building_ref(second))}});
    const int32_t &sheltering = match.w.building_state.sheltering[size_t(second)];
    ASSERT_TRUE(match.play_until(200, [&] { return sheltering > 0; }));
    match.dismiss(1, raiders, 6);
    EXPECT_TRUE(match.play_until(600, [&] { return sheltering == 0; }));
}

// Else the last few of a beaten army lock a whole town up.
TEST(RivalWar, a_town_goes_back_to_work_beside_raiders_who_only_stand_there) {
    WarRival match;
    match.town();
    match.set_stock(0, 500);
    match.building(0, "house", 24, 36);  // from there they are seen
    match.set("guard_town", true);
    match.army(0, 4, {42, 76}, "gatherer");
    match.play(40);
    Value::List raiders;
    for (const int32_t raider : match.army(1, 6, {42, 79})) raiders.push_back(match.ref(raider));
    const TownDefence &defence = match.rival.controller.defence;
    ASSERT_TRUE(match.play_until(60, [&] { return defence.bells == 1; }));
    EXPECT_EQ(match.order(1, {{"type", "stance"}, {"units", raiders}, {"stance", "no_attack"}}), "");
    EXPECT_EQ(match.order(1, {{"type", "move"}, {"units", raiders}, {"position", Vec2{42, 78}}}), "");
    EXPECT_TRUE(match.play_until(700, [&] { return defence.all_clears == 1; }));
    EXPECT_FALSE(match.rival.view().enemies.empty());
}

// A fight at a fortress or a wall keeps nobody from his work, nor does a siege a town that would starve.
TEST(RivalWar, citizens_hide_from_who_strikes_near_them_while_there_is_something_left) {
    struct Case {
        const char *name;
        int64_t house;  // its row of cells
        double wood;
        bool hide;
    };
    for (const Case &c : {Case{"beside their work", 36, 500, true}, Case{"on the far side of the town", 6, 500, false},
                          Case{"beside their work, with an empty store", 36, 0, false}}) {
        SCOPED_TRACE(c.name);
        WarRival match;
        match.town();
        match.set("guard_town", true);
        const int32_t house = match.building(0, "house", 20, c.house);
        match.army(0, 4, {42, 66}, "gatherer");
        match.set_stock(0, WOOD, c.wood);
        const std::vector<int32_t> raiders = match.army(1, 4, {46, float(c.house * 2 + 2)});
        ASSERT_EQ(match.order(1, {{"type", "attack"}, {"units", match.refs({raiders[0], raiders[1], raiders[2], raiders[3]})}, {"target", match.target("building", match.building_ref(house))}}), "");
        EXPECT_EQ(match.play_until(100, [&] { return match.rival.controller.defence.bells > 0; }), c.hide);
        EXPECT_LT(match.rival.view().step - match.rival.controller.defence.calm_from(), 40);
    }
}

// Somebody else may have rung: a friend who led this side, or the rival itself before its match was saved.
TEST(RivalWar, whoever_hides_without_need_is_called_out) {
    WarRival match;
    const int32_t town = match.town();
    match.set_stock(0, 500);
    match.army(0, 4, {42, 66}, "gatherer");
    ASSERT_EQ(match.order(0, {{"type", "bell"}, {"building", match.building_ref(town)}, {"id", "bell"}, {"clear", false}}), "");
    EXPECT_TRUE(match.play_until(100, [&] { return match.rival.controller.defence.all_clears > 0; }));
}

// They stay there for a whole match, and the town would never come out of its shelter again.
TEST(RivalWar, wolves_threaten_a_town_not_the_house_beside_their_den) {
    for (const bool in_town : {false, true}) {
        WarRival match;
        match.town();
        match.building(0, "house", 50, 20);
        match.set("guard_town", false);
        match.decide();
        RivalView view = match.rival.view();
        for (int32_t i = 0; i < 4; ++i) view.enemies.push_back({{900 + i, 1}, 0, "wild", in_town ? Vec2{60, 42} : Vec2{106, 42}, 1.0, 2});
        view.events.push_back({EventKind::ATTACKED, view.step, {60, 42}, {900, 1}, {}});
        TownDefence defence;
        defence.decide(match.rival, view, PlanTables::age_row(0));
        EXPECT_EQ(defence.calm_from() == view.step, in_town);
    }
}

// Or four clubmen beside a town stop its work for the rest of the match.
TEST(RivalWar, only_who_strikes_is_a_danger_and_then_all_goes_into_arms) {
    for (const bool strikes : {false, true}) {
        WarRival match;
        match.town();
        match.set("guard_town", false);
        match.decide();
        RivalView view = match.rival.view();
        for (int32_t i = 0; i < 4; ++i) view.enemies.push_back({{900 + i, 1}, 0, "melee", {60, 42}, 1.0, 2});
        if (strikes) view.events.push_back({EventKind::ATTACKED, view.step, {60, 42}, {900, 1}, {}});
        TownDefence &defence = match.rival.controller.defence;
        defence.decide(match.rival, view, PlanTables::age_row(0));
        EXPECT_EQ(defence.calm_from() == view.step, strikes);
        const Value row = match.rival.controller.age_row(match.rival);
        EXPECT_EQ(row["production_reserve"]["wood"].number() == 0, strikes);
    }
}

TEST(RivalWar, every_level_hears_of_blows_between_its_decisions) {
    for (const char *level : {"easy", "standard", "hard"}) {
        RivalSeat seat;
        seat.level = level;
        TestRival match({{"flat", 64}}, explored_settings(), seat);
        match.building(0, "town_centre", 20, 20);
        match.unit(0, "gatherer", {60, 60});
        match.unit(1, "clubman", {61, 60});
        bool heard = false;
        for (int i = 0; i < 100 && !heard; ++i) {
            match.live();
            for (const Heard &event : match.rival.view().events) heard = heard || event.step < match.rival.view().step;
        }
        EXPECT_TRUE(heard) << level;
    }
}

TEST(RivalWar, a_town_without_guards_gathers_for_more_soldiers) {
    double wood[2];
    for (const bool guards_town : {false, true}) {
        WarRival match;
        match.town();
        match.set("guard_town", guards_town);
        match.w.step_index = 4200;
        match.decide();
        wood[guards_town] = Needs::wants(match.rival, match.rival.view(), match.rival.controller.age_row(match.rival))[WOOD];
    }
    EXPECT_GT(wood[true], wood[false]);
}

TEST(RivalWar, wolves_that_were_driven_off_are_no_beaten_raid) {
    for (const std::string_view role : {"wild", "melee"}) {
        WarRival match;
        match.town();
        match.army(0, 4, {50, 60});
        match.set("guard_town", true);
        match.decide();
        RivalView view = match.rival.view();
        for (int32_t i = 0; i < 3; ++i) view.enemies.push_back({{900 + i, 1}, 0, role, {60, 42}, 1.0, 2});
        TownDefence defence;
        defence.decide(match.rival, view, PlanTables::age_row(0));
        view.enemies.clear();
        defence.decide(match.rival, view, PlanTables::age_row(0));
        EXPECT_EQ(defence.repelled_size, role == "wild" ? 0 : 3);
    }
}

TEST(RivalWar, nobody_is_sent_where_a_citizen_died_far_from_town) {
    for (const float at : {60.0f, 180.0f}) {
        WarRival match({{"flat", 128}, {"sites", Value::List{Value::List{"forage", double(at), double(at), 2000.0}}}});
        match.town();
        const std::vector<int32_t> citizens = match.army(0, 3, {at + 3, at}, "gatherer");
        match.play(61);
        match.dismiss(0, citizens, 1);
        match.play(21);
        EXPECT_EQ(match.rival.nearest_site(FORAGE, {40, 40}, true) == nullptr, at > 100);
    }
}

// Half a first wave stays in arms, a whole one where the level guards its town; and that level saves for nothing before.
TEST(RivalWar, a_town_gets_its_guards_before_it_saves) {
    struct Case {
        const char *name;
        bool guards_town;
        int soldiers;
        bool guarded;
    };
    for (const Case &c : {Case{"too few", false, 5, false}, Case{"half a wave", false, 6, true}, Case{"half a wave on guard", true, 6, false},
                          Case{"a wave on guard", true, 12, true}}) {
        SCOPED_TRACE(c.name);
        WarRival match;
        match.town();
        match.set("guard_town", c.guards_town);
        match.set("first_wave", 12.0);
        match.set("earliest_attack_seconds", 60.0);
        match.army(0, c.soldiers, {60, 60});
        match.w.step_index = 4200;
        match.decide();
        const Value row = match.rival.controller.age_row(match.rival);
        EXPECT_EQ(match.rival.guarded(row), c.guarded);
        EXPECT_EQ(row["production_reserve"]["wood"].number() == 0, c.guards_town && !c.guarded);
        EXPECT_FALSE(match.rival.guarded(PlanTables::age_row(PlanTables::ages() - 2))) << "armies are larger in a late age";
    }
}

TEST(RivalWar, a_scout_is_left_alone_until_he_strikes) {
    for (const char *stance : {"no_attack", "aggressive"}) {
        WarRival match;
        match.town();
        match.set("guard_town", true);
        match.rival.endgame_enabled = false;
        match.army(0, 3, {40, 64});
        match.army(0, 4, {84, 64}, "gatherer");
        const int32_t scout = match.unit(1, "runner", {88, 64});
        EXPECT_EQ(match.order(1, {{"type", "stance"}, {"units", match.refs({scout})}, {"stance", stance}}), "");
        int sent = 0;
        for (int i = 0; i < 100; ++i) {
            match.live();
            sent += match.ordered(Action::ATTACK_MOVE);
        }
        EXPECT_EQ(sent > 0, stance == std::string_view("aggressive"));
    }
}

TEST(RivalWar, guards_beside_an_outer_house_are_not_called_back_from_it) {
    for (const float at : {104.0f, 170.0f}) {
        SCOPED_TRACE(at);
        WarRival match;
        match.town();
        match.building(0, "house", 50, 20);
        match.rival.endgame_enabled = false;
        match.army(0, 4, {at, 50});
        const std::vector<int32_t> people = match.army(0, 4, {90, 50}, "gatherer");
        match.decide();
        match.dismiss(0, people, 3);
        match.decide();
        EXPECT_EQ(match.rival.controller.defence.recalled.keys().size(), 4u);
        EXPECT_EQ(match.ordered(Action::MOVE), at > 140) << match.log();
    }
}

TEST(RivalWar, guards_who_fight_get_no_new_orders) {
    WarRival match;
    match.town();
    match.set("guard_town", true);
    match.set("defence_cooldown_seconds", 10000);
    match.rival.endgame_enabled = false;
    match.army(0, 6, {40, 64});
    match.army(1, 4, {90, 64}, "battering_ram");  // they take a while
    match.unit(0, "runner", {80, 64});             // sees them
    ASSERT_TRUE(match.play_until(40, [&] { return match.ordered(Action::ATTACK_MOVE) == 1; }));
    match.steps(130);
    match.decide();
    EXPECT_EQ(match.ordered(Action::ATTACK_MOVE), 0);
}

TEST(RivalWar, guards_leave_alone_whom_they_cannot_walk_to) {
    for (const int32_t shore : {70, 95}) {
        WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 45, 0, 53, shore}}}});
        match.town();
        match.building(0, "house", 40, 20);
        match.set("guard_town", true);
        match.rival.endgame_enabled = false;
        match.army(0, 6, {60, 60});
        match.army(1, 2, {116, 42});
        match.unit(0, "runner", {116, 60});  // sees them
        EXPECT_EQ(match.play_until(60, [&] { return match.ordered(Action::ATTACK_MOVE) > 0; }), shore == 70);
    }
}

// A level that keeps no guard hears of it only when they strike.
TEST(RivalWar, soldiers_at_home_save_whatever_building_is_attacked) {
    for (const char *id : {"town_centre", "barracks"}) {
        SCOPED_TRACE(id);
        WarRival match;
        match.town();
        match.set("guard_town", false);
        match.rival.endgame_enabled = false;
        const int32_t outpost = match.building(0, id, 70, 20);
        match.army(0, 8, {54, 40});
        const std::vector<int32_t> raiders = match.army(1, 4, {150, 60});
        match.play(40);
        Value::List list;
        for (const int32_t raider : raiders) list.push_back(match.ref(raider));
        ASSERT_EQ(match.order(1, {{"type", "attack"}, {"units", list}, {"target", match.target("building", match.building_ref(outpost))}}), "");
        const auto beaten = [&] { return std::none_of(raiders.begin(), raiders.end(), [&](int32_t raider) { return match.w.alive[raider]; }); };
        for (int i = 0; i < 900 && !beaten(); ++i) match.live();
        EXPECT_TRUE(beaten());
        EXPECT_EQ(match.rival.controller.defence.bells > 0, std::string_view(id) == "town_centre");
        EXPECT_TRUE(match.w.building_state.alive[outpost]);
    }
}

TEST(RivalWar, who_razes_a_building_turns_on_those_who_come_for_him) {
    WarRival match;
    match.town();
    match.set("battle_sense", true);
    match.set("guard_town", false);
    match.rival.endgame_enabled = false;
    match.building(1, "house", 95, 95);
    match.army(0, 4, {170, 170});
    match.unit(0, "runner", {190, 182});  // sees it
    match.rival.waves_enabled = false;
    match.play(21);
    match.rival.waves_enabled = true;
    Waves &waves = match.rival.controller.waves;
    waves.phase = Waves::Phase::ATTACK;
    for (const RivalView::Unit &unit : match.rival.view().soldiers) waves.departed.push_back(unit.ref);
    match.decide();
    EXPECT_EQ(match.ordered(Action::ATTACK), 4) << match.log();
    match.army(1, 3, {170, 180});
    match.decide();
    EXPECT_EQ(match.ordered(Action::ATTACK_MOVE), 4) << match.log();
}

TEST(RivalWar, a_wave_turns_home_from_a_fight_that_it_would_lose) {
    for (const int foes : {4, 20}) {
        SCOPED_TRACE(foes);
        WarRival match;
        match.town();
        match.set("battle_sense", true);
        match.army(0, 8, {170, 170});
        match.decide();
        Waves &waves = match.rival.controller.waves;
        waves.phase = Waves::Phase::ATTACK;
        for (const RivalView::Unit &unit : match.rival.view().soldiers) waves.departed.push_back(unit.ref);
        match.army(1, foes, {170, 182});
        match.decide();
        EXPECT_EQ(waves.phase == Waves::Phase::RETREAT, foes == 20) << match.log();
    }
}

TEST(RivalWar, a_scout_goes_on_from_where_it_has_arrived) {
    WarRival match;
    match.town();
    match.unit(0, "runner", {60, 60});
    int goals = 0;
    match.play_until(1500, [&] {
        goals += match.rival.view().step == match.w.step_index && match.ordered(Action::MOVE) > 0;
        return false;
    });
    EXPECT_GE(goals, 3);
}

TEST(RivalWar, an_army_waits_for_ships_only_where_it_cannot_walk) {
    for (const int32_t shore : {70, 95}) {
        WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 45, 0, 53, shore}}}});
        match.town();
        match.building(0, "dock", 42, 22);
        match.building(1, "town_centre", 58, 20);
        match.unit(0, "reed_boat", {98, 50});
        match.unit(1, "reed_boat", {98, 60});
        match.play(40);
        EXPECT_EQ(match.rival.sea_invasion, shore == 95);
    }
}

TEST(RivalWar, who_has_landed_fights_on_though_no_dock_is_left) {
    WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 45, 0, 53, 95}}}});
    match.town();
    match.building(1, "town_centre", 70, 20);
    match.unit(0, "runner", {142, 70});  // sees it
    match.unit(0, "reed_boat", {98, 50});
    match.unit(1, "reed_boat", {98, 60});
    const std::vector<int32_t> soldiers = match.army(0, 6, {130, 150});
    EXPECT_TRUE(match.play_until(2500, [&] { return match.w.position(soldiers[0]).distance_to({142, 42}) < 20; }));
}

TEST(RivalWar, a_beaten_army_turtles_until_it_has_grown_back) {
    WarRival match;
    match.town();
    match.set("turtle_towers", 1);
    match.set("defence_cooldown_seconds", 10000);
    const std::vector<int32_t> own = match.army(0, 15, {20, 20}), foes = match.army(1, 8, {56, 56});
    match.decide();
    const bool &turtles = match.rival.controller.turtle.active;
    EXPECT_FALSE(turtles);
    match.dismiss(0, own, 12);
    match.decide();
    match.decide();
    EXPECT_TRUE(turtles);
    match.dismiss(1, foes, 8);
    match.army(0, 10, {20, 30});
    match.decide();
    match.decide();
    EXPECT_FALSE(turtles);
}

TEST(RivalWar, a_wall_shuts_nobody_in) {
    constexpr int32_t OLD = 36;  // a wall's column
    const Value::List wood{3, 31, 0, 40, 95}, clearing{0, 31, 26, 40, 27}, another{0, 31, 17, 40, 18};
    for (const bool in_wood : {false, true}) {
        WarRival match({{"flat", 96}, {"cells", in_wood ? Value::List{wood, clearing, another} : Value::List{}}});
        match.town();
        match.set("turtle_towers", 1);
        match.set("turtle_wall", true);
        match.set("defence_cooldown_seconds", 10000);
        match.set_stock(0, 3000);
        match.w.match_state.age[0] = 2;
        match.army(0, 6, {40, 60}, "gatherer");
        for (int32_t z = 12; z < 34 && !in_wood; ++z) match.building(0, "wall", OLD, z);
        const std::vector<int32_t> own = match.army(0, 15, {20, 20});
        match.play(900);
        match.army(1, 8, in_wood ? Vec2{52, 50} : Vec2{74, 44});
        match.decide();
        match.dismiss(0, own, 13);
        match.play(60);
        EXPECT_TRUE(match.rival.controller.turtle.active);
        int32_t built = 0;
        for (const RivalView::Building &building : match.rival.view().buildings) {
            const int32_t apart = std::abs(building.cell % match.rival.view().width - OLD);
            if (building.id != "wall" || (apart == 0 && !in_wood)) continue;
            ++built;
            EXPECT_GE(apart, 4);  // else its builders are caught between the two
        }
        EXPECT_EQ(built > 0, !in_wood) << match.log();  // nor does it fill clearings
    }
}

TEST(RivalWar, nobody_hides_from_fishing_boats) {
    for (const std::string_view foe : {"axeman", "fishing_boat"}) {
        const int64_t ground = foe == "axeman" ? 0 : 5;  // a pond for the boats
        WarRival match({{"flat", 128}, {"cells", Value::List{Value::List{ground, 26, 26, 34, 32}}}});
        match.town();
        match.set("turtle_towers", 1);
        match.set("defence_cooldown_seconds", 10000);
        const std::vector<int32_t> own = match.army(0, 15, {20, 20});
        match.army(1, 8, {56, 56}, foe);
        match.decide();
        match.dismiss(0, own, 12);
        match.decide();
        match.decide();
        EXPECT_EQ(match.rival.controller.turtle.active, foe == "axeman") << foe;
    }
}

TEST(RivalWar, a_third_of_those_at_home_raid_an_open_granary) {
    for (const bool guarded : {false, true}) {
        WarRival match;
        match.town();
        match.set("raid_every_seconds", 100);
        match.set("raid_from_seconds", 0);
        match.building(1, "granary", 80, 80);
        if (guarded) match.building(1, "tower", 86, 80);
        match.unit(0, "runner", {150, 160});  // sees it
        match.army(0, 10, {50, 60});
        match.play(21);
        EXPECT_EQ(match.rival.controller.raids.sent, guarded ? 0 : 1);
        int32_t out = 0;
        for (const RivalView::Unit &unit : match.rival.view().soldiers) out += match.rival.controller.raids.owns(key_of(unit.ref));
        EXPECT_EQ(out, guarded ? 0 : 3);
    }
}

TEST(RivalWar, a_rival_resigns_when_nothing_is_left_to_go_on_with) {
    WarRival match;
    const std::vector<int32_t> citizen = match.army(0, 1, {50, 60}, "gatherer");
    match.unit(0, "runner", {60, 60});
    match.play(600);
    EXPECT_FALSE(match.w.match_state.out[0]);
    match.dismiss(0, citizen, 1);
    match.play(200);
    EXPECT_FALSE(match.w.match_state.out[0]);  // it waits for its recovery time
    match.play(100);
    EXPECT_TRUE(match.w.match_state.out[0]);
}

// Wood can be brought to a town or a settlement only. Without either, it is bought.
TEST(RivalWar, who_has_lost_his_last_town_founds_another_one) {
    for (const std::string_view left : {"settlement", "market"}) {
        WarRival match;
        match.w.match_state.age[0] = 3;
        const int32_t town = match.town();
        match.building(0, "granary", 30, 40);
        match.building(0, left, 40, 20);
        match.army(0, 20, {50, 60}, "gatherer");
        match.set_stock(0, 90);
        match.set_stock(0, FOOD, 600);
        match.play(100);
        match.w.structures.retire(match.w, town, false);
        EXPECT_TRUE(match.play_until(1500, [&] { return match.rival.first("town_centre", true) != nullptr; })) << left;
    }
}

TEST(RivalWar, a_handful_of_people_who_cannot_get_back_on_their_feet_resign) {
    WarRival match;
    match.town();
    const std::vector<int32_t> people = match.army(0, 12, {50, 60}, "gatherer");
    match.play(100);
    match.dismiss(0, people, 10);
    match.play(1700);
    EXPECT_FALSE(match.w.match_state.out[0]);
    match.play(500);
    EXPECT_TRUE(match.w.match_state.out[0]);
}

// Else the last islander of a burnt city is hunted for an hour.
TEST(RivalWar, what_is_left_of_a_city_resigns_where_a_village_plays_on) {
    for (const bool city : {false, true}) {
        WarRival match;
        match.town();
        std::vector<int32_t> houses;
        for (int32_t i = 0; i < 16 && city; ++i) houses.push_back(match.building(0, "house", 40 + 5 * (i % 8), 90 + 6 * (i / 8)));
        const std::vector<int32_t> people = match.army(0, 30, {50, 60}, "gatherer");
        match.play(100);
        for (const int32_t house : houses) match.w.structures.retire(match.w, house, false);
        match.dismiss(0, people, 17);
        match.play(2600);
        EXPECT_EQ(match.w.match_state.out[0], city);
    }
}

TEST(RivalWar, a_transport_that_looks_round_goes_on_at_the_second_point_of_the_first_ring) {
    struct { int32_t leg; double extent; int32_t next; } const cases[] = {{0, 256, 1}, {2, 256, 3}, {3, 256, 4}, {50, 256, 51}, {51, 256, 4}, {51, 512, 52}};
    for (const auto &each : cases) EXPECT_EQ(Ferry::leg_after(each.leg, each.extent), each.next) << each.leg;
}

TEST(RivalWar, a_dock_on_the_shore_and_boats_that_fish) {
    WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 50, 0, 95, 95}}}, {"sites", Value::List{Value::List{"fish", 130, 50, 900}}}});
    match.town();
    match.army(0, 8, {50, 60}, "forager");
    match.set_stock(0, 3000);
    match.w.match_state.age[0] = 1;
    const auto fishes = [&] {
        for (const RivalView::Unit &unit : match.rival.view().soldiers)
            if (unit.role == "fishing_boat" && unit.task != Task::IDLE) return true;
        return false;
    };
    EXPECT_TRUE(match.play_until(4000, fishes)) << match.log();

    // What it knows of the shore is saved: it goes on alike.
    const std::string saved = match.rival.save();
    EXPECT_EQ(match.rival.restore(saved), "");
    EXPECT_EQ(match.rival.save(), saved);
}

TEST(RivalWar, who_builds_far_away_has_time_to_get_there) {
    WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 50, 0, 95, 95}}}});
    match.town();
    const int32_t house = match.building(0, "house", 20, 80), dock = match.building(0, "dock", 47, 80), left = match.building(0, "house", 40, 10);
    Buildings &buildings = match.w.building_state;
    for (const int32_t foundation : {house, dock, left}) buildings.progress[foundation] = 0;
    const int32_t builder = match.unit(0, "forager", {60, 60});
    const auto walks = [&] {
        match.w.match_state.task[builder] = Task::BUILD;
        match.w.match_state.task_target[builder] = house;
        return false;
    };
    match.play_until(1100, walks);
    EXPECT_TRUE(buildings.alive[house]);
    EXPECT_TRUE(buildings.alive[dock]);
    EXPECT_FALSE(buildings.alive[left]);
    match.play_until(2400, walks);
    EXPECT_FALSE(buildings.alive[house]);  // he never gets there
}

TEST(RivalWar, boats_give_up_their_places_when_the_last_fish_of_their_lake_is_caught) {
    const Value::List lake{5, 50, 0, 95, 40}, other_lake{5, 50, 50, 95, 95};
    WarRival match({{"flat", 96}, {"cells", Value::List{lake, other_lake}},
                    {"sites", Value::List{Value::List{"fish", 130, 50, 300}, Value::List{"fish", 130, 120, 900}}}});
    match.town();
    match.building(0, "dock", 47, 22);
    match.army(0, 8, {50, 60}, "forager");
    match.army(0, 5, {110, 50}, "reed_boat");
    const auto boats = [&] {
        return std::count_if(match.rival.view().soldiers.begin(), match.rival.view().soldiers.end(),
                             [](const RivalView::Unit &unit) { return unit.role == "fishing_boat"; });
    };
    for (const int left : {3, 1})  // a shoal feeds three
        EXPECT_TRUE(match.play_until(3000, [&] { return boats() == left; })) << match.log();
    EXPECT_TRUE(match.play_until(6000, [&] { return boats() == 0; })) << match.log();  // it has looked everywhere
}

TEST(RivalWar, ponds_are_for_fishing) {
    struct Case { const char *name; Value::List water; bool fish; int docks; bool ships; };
    const Value::List pond{5, 40, 16, 56, 32}, sea{5, 40, 0, 95, 95};
    for (const Case &c : {Case{"a pond without fish", pond, false, 0, false}, Case{"a pond", pond, true, 1, false},
                          Case{"a sea", sea, false, 1, true}}) {
        SCOPED_TRACE(c.name);
        Value::List sites;
        if (c.fish) sites.push_back(Value::List{"fish", 90, 50, 900});
        WarRival match({{"flat", 96}, {"cells", Value::List{c.water}}, {"sites", sites}});
        match.town();
        match.army(0, 8, {50, 60}, "forager");
        match.set_stock(0, 3000);
        match.w.match_state.age[0] = 4;
        match.play(3000);
        int docks = 0, ships = 0;
        for (const RivalView::Building &building : match.rival.view().buildings) docks += building.id == "dock";
        for (const RivalView::Unit &unit : match.rival.view().soldiers) ships += unit.role == "transport" || unit.role == "warship";
        EXPECT_EQ(docks, c.docks);
        EXPECT_EQ(ships > 0, c.ships);
    }
}

TEST(RivalWar, empty_transports_leave_the_enemys_shore) {
    WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 45, 0, 53, 95}}}});
    match.town();
    match.building(0, "dock", 42, 22);
    match.building(1, "town_centre", 58, 80);
    match.unit(1, "reed_boat", {98, 140});
    const int32_t transport = match.unit(0, "transport_raft", {103, 160});
    EXPECT_TRUE(match.play_until(1200, [&] { return match.w.z[transport] < 100; })) << match.log();
}

TEST(RivalWar, an_army_looks_on_the_next_island_for_enemies_that_no_ship_has_seen) {
    WarRival match({{"flat", 96}, {"cells", Value::List{Value::List{5, 45, 0, 53, 95}}}});
    match.town();
    match.building(0, "dock", 42, 22);
    const int32_t barracks = match.building(1, "barracks", 84, 60);
    match.army(0, 12, {60, 50});
    match.unit(0, "transport_raft", {98, 50});
    EXPECT_TRUE(match.play_until(14000, [&] { return !match.w.building_state.alive[barracks]; })) << match.log();
}

TEST(RivalWar, an_army_crosses_the_water_and_attacks_where_it_lands) {
    const Value::List strait{5, 45, 0, 53, 95}, islet{0, 48, 60, 49, 62};
    WarRival match({{"flat", 96}, {"cells", Value::List{strait, islet}}});
    match.town();
    match.building(0, "dock", 42, 22);
    match.building(1, "town_centre", 58, 20);
    match.army(0, 10, {60, 150});  // a long way from home, but on the same island
    match.unit(0, "transport_raft", {98, 50});
    match.unit(1, "reed_boat", {98, 60});  // two ships have met: there is somebody over there
    match.set("earliest_attack_seconds", 200);
    const auto across = [&] {
        int count = 0;
        for (const RivalView::Unit &unit : match.rival.view().soldiers) count += unit.role == "melee" && unit.position.x > 107;
        return count;
    };
    match.play(1990);
    EXPECT_EQ(across(), 0) << "too early";
    ASSERT_TRUE(match.play_until(4000, [&] { return across() >= 6; })) << match.log();
    const auto attacks = [&] {
        int count = 0;
        for (const RivalView::Unit &unit : match.rival.view().soldiers) count += unit.position.x > 107 && unit.order != NO_ORDER;
        return count;
    };
    EXPECT_TRUE(match.play_until(60, [&] { return attacks() >= 6; }));
}

// A rival whose enemy lives beyond a strait: two ships have met there, and a runner sees the town.
class StraitRival : public WarRival {
public:
    StraitRival() : WarRival({{"flat", 96}, {"cells", Value::List{Value::List{5, 45, 0, 53, 95}}}}) {
        town();
        building(0, "dock", 42, 22);
        building(1, "town_centre", 70, 60);
        unit(0, "runner", {142, 110});
        unit(1, "reed_boat", {98, 60});
        ship = unit(0, "transport_raft", {98, 50});
        set("earliest_attack_seconds", 0);
    }
    int32_t ship = -1;
    const int32_t &landings = rival.controller.naval.invasion.landings;
};

// Else the few who are left over there raze it alone, while an army waits at home for its last soldiers.
TEST(RivalWar, who_holds_a_town_beyond_the_water_is_joined_at_once) {
    for (const bool holds : {false, true}) {
        StraitRival match;
        match.unit(0, "transport_raft", {98, 58});
        if (holds) match.army(0, 8, {136, 130});
        match.army(0, 7, {76, 50});
        EXPECT_EQ(match.play_until(1000, [&] { return match.landings > 0; }), holds) << match.log();
    }
}

TEST(RivalWar, a_handful_left_aboard_sails_with_the_next_army) {
    StraitRival match;
    const std::vector<int32_t> handful = match.army(0, 2, {86, 50});
    ASSERT_EQ(match.order(0, {{"type", "load"}, {"units", match.refs({handful[0], handful[1]})}, {"ship", match.ref(match.ship)}}), "");
    match.steps(200);
    ASSERT_EQ(match.w.sea.carried(match.ship), 2);
    match.army(0, 3, {60, 50});
    match.play(1000);
    EXPECT_EQ(match.w.sea.carried(match.ship), 2);
    match.army(0, 5, {60, 60});
    EXPECT_TRUE(match.play_until(2500, [&] { return match.landings > 0; })) << match.log();
}

// The crew that a rival has shipped to the gold beyond a strait.
class ColonyRival : public WarRival {
public:
    ColonyRival() : WarRival({{"flat", 96}, {"cells", Value::List{Value::List{5, 60, 0, 68, 95}}}, {"sites", Value::List{Value::List{"gold", 161, 61, 5000}}}}) {
        town();
        dock = building(0, "dock", 57, 22);
        for (int i = 0; i < 2; ++i) unit(0, "transport_raft", {128, 50 + 8.0f * float(i)});  // one looks round
        army(0, 40, {60, 50}, "gatherer");
    }
    int across(bool digging = false) const {
        int count = 0;
        for (const RivalView::Unit &citizen : rival.view().units) count += citizen.position.x > 137 && (!digging || citizen.task == Task::GATHER);
        return count;
    }
    int32_t dock = -1;
};

TEST(RivalWar, colonists_work_on_though_no_dock_is_left_and_others_dig_there_too) {
    ColonyRival match;
    ASSERT_TRUE(match.play_until(6000, [&] { return match.across() >= 6; })) << match.log();
    match.w.structures.retire(match.w, match.dock, false);
    match.building(1, "settlement", 84, 28);
    for (const int32_t stranger : match.army(1, 5, {161, 70}, "gatherer"))
        ASSERT_EQ(match.order(1, {{"type", "gather"}, {"units", match.refs({stranger})}, {"site", int64_t(0)}}), "");
    EXPECT_TRUE(match.play_until(600, [&] { return match.across(true) >= 2; })) << match.log();
}

TEST(RivalWar, nobody_is_sent_on_foot_to_work_beyond_the_water) {
    const Value::List strait{5, 60, 0, 68, 95}, wood{3, 75, 20, 78, 40};
    WarRival match({{"flat", 96}, {"cells", Value::List{strait, wood}}, {"sites", Value::List{Value::List{"gold", 161, 61, 5000}, Value::List{"forage", 161, 41, 500}}}});
    match.town();
    match.army(0, 8, {60, 50}, "gatherer");
    match.set_stock(0, 1000);
    const int32_t lost = match.unit(0, "gatherer", {170, 150});  // leaves a foundation behind
    ASSERT_EQ(match.order(0, {{"type", "build"}, {"units", match.refs({lost})}, {"id", "house"}, {"cell", int64_t(76 * 96 + 86)}}), "");
    match.steps(1);
    match.dismiss(0, {lost}, 1);
    EXPECT_FALSE(match.play_until(2500, [&] {
        return std::any_of(match.w.events.begin(), match.w.events.end(), [](const Event &event) { return event.reason == "unreachable"; });
    })) << match.log();
}

TEST(RivalWar, colonists_who_find_the_place_taken_are_let_go) {
    ColonyRival match;
    ASSERT_TRUE(match.play_until(6000, [&] { return match.rival.controller.naval.colonies.ship().slot >= 0; })) << match.log();
    for (int32_t row = 18; row < 48; row += 5)
        for (int32_t column = 69; column < 94; column += 5) match.building(1, "settlement", column, row);
    ASSERT_TRUE(match.play_until(3000, [&] { return match.across() >= 6; })) << match.log();
    EXPECT_TRUE(match.play_until(2000, [&] { return match.across() == 0; })) << match.log();
}
