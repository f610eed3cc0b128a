#include "sim/realm/age_rules.h"
#include "sim/realm/match_stats.h"
#include "sim/realm/outcome.h"
#include "small_match.h"

namespace {

class Realm : public SmallMatch {
public:
    explicit Realm(int32_t sides = 2) : SmallMatch({{"flat", 96}}, explored_settings(sides)), town(building(0, "town_centre", 20, 20)) {
        for (int32_t side = 0; side < sides; ++side) set_stock(side, 100000);
    }
    const int32_t town;

    std::string at(int32_t building, Value::Dict command, int32_t player = 0) {
        command["building"] = building_ref(building);
        return order(player, command);
    }
    std::string advance() { return at(town, {{"type", "advance"}}); }
    int32_t kind(const char *unit) const { return w.content().units().index_of(unit); }
    void finish(int32_t building) {  // what it works on, in the next step
        w.building_state.queue_elapsed[building * QUEUE_LENGTH] = w.building_state.queue_duration[building * QUEUE_LENGTH];
        steps(1);
    }
    float health(int32_t building) const { return w.building_state.health[building]; }
};

}  // namespace

TEST(Progression, a_side_goes_through_all_ages_and_its_buildings_follow) {
    Realm match;
    const int32_t near = match.building(0, "house", 27, 20);
    match.w.match_state.age.assign(2, 0);
    for (SeatEntry &seat : match.w.match_state.players) seat.start_age = 0;
    match.steps(1);
    EXPECT_EQ(match.advance(), "need_buildings") << "the first town centre doesn't count";
    int32_t column = 4;
    for (const char *id : {"barracks", "barracks", "archery_range", "siege_workshop", "stable", "market", "fortress",
                           "tank_factory", "airfield"})
        match.building(0, id, std::exchange(column, column + 7), 60);
    for (int i = 0; i < 10; ++i) match.building(0, "settlement", 4 + 6 * i, 70);

    match.w.building_state.look.assign(match.w.building_state.alive.size(), 0);

    for (int32_t age = 1; age < 10; ++age) {
        SCOPED_TRACE(age);
        ASSERT_EQ(match.advance(), "");
        match.steps(1);
        EXPECT_EQ(match.advance(), "invalid_command") << "once at a time";
        EXPECT_GT(match.w.match_state.advance_progress[0], 0.0f);
        const float before = match.health(match.town);
        match.finish(match.town);
        EXPECT_EQ(match.count(EventKind::AGE_REACHED), 1);
        EXPECT_EQ(match.w.match_state.age[0], age);
        EXPECT_EQ(match.w.match_state.advance_progress[0], -1.0f);
        EXPECT_NEAR(match.health(match.town), before * 1.18f, 0.1f);

        // From the town centre outwards, within six seconds.
        match.steps(30);
        const std::vector<int32_t> &look = match.w.building_state.look;
        EXPECT_EQ(look[match.town], age);
        EXPECT_EQ(look[near], age);
        EXPECT_EQ(look.back(), age - 1);
        match.steps(30);
        for (int32_t i = 0; i < match.w.building_state.count(); ++i) EXPECT_EQ(look[i], age) << i;
    }
    EXPECT_EQ(match.advance(), "age_beyond_end");
}

TEST(Progression, research_takes_hold_once) {
    Realm match;
    const Value::Dict masonry{{"type", "research"}, {"id", "woodcutting"}};
    const double before = match.w.progression.effects.gather[Economy::WOOD_CELL];
    const double stock = match.w.match_state.resources[WOOD];
    EXPECT_EQ(match.at(match.town, {{"type", "research"}, {"id", "stonecutting"}}), "need_age");
    EXPECT_EQ(match.at(match.town, {{"type", "research"}, {"id", "alchemy"}}), "unknown_data_id");
    EXPECT_EQ(match.at(match.town, masonry), "");
    match.steps(1);
    EXPECT_EQ(match.at(match.town, masonry), "invalid_command") << "it is queued";
    EXPECT_EQ(match.at(match.town, {{"type", "cancel"}, {"queue_index", 0}}), "");
    match.steps(1);
    EXPECT_EQ(match.w.match_state.resources[WOOD], stock);
    EXPECT_EQ(match.at(match.town, masonry), "");
    match.steps(1);
    match.finish(match.town);
    EXPECT_EQ(match.count(EventKind::RESEARCH_DONE), 1);
    EXPECT_DOUBLE_EQ(match.w.progression.effects.gather[Economy::WOOD_CELL], before * 1.2);
    EXPECT_EQ(match.at(match.town, masonry), "invalid_command") << "it is known";
}

TEST(Progression, a_rearmed_line_turns_everywhere_at_once) {
    Realm match;
    match.w.match_state.age.assign(2, 2);  // from the age of stone to that of bronze
    match.building(0, "house", 60, 60);
    const int32_t barracks = match.building(0, "barracks", 40, 40), other = match.building(0, "barracks", 50, 40);
    const int32_t hurt = match.unit(0, "clubman", {20, 20}), foreign = match.unit(1, "clubman", {24, 20});
    const int32_t ahead = match.unit(0, "axeman", {28, 20});
    match.w.health[hurt] *= 0.5f;
    match.steps(1);
    const auto improve = [&](const char *unit, const char *attribute) {
        return match.at(barracks, {{"type", "improve"}, {"id", unit}, {"attribute", attribute}});
    };
    const auto train = [&](int32_t at, const char *unit) { return match.at(at, {{"type", "train"}, {"id", unit}}); };
    EXPECT_EQ(improve("clubman", "hit_points"), "");
    match.steps(1);
    match.finish(barracks);
    const double whole = match.w.combat_tables.hp[match.kind("clubman")];
    EXPECT_NEAR(match.w.health[hurt], whole * 1.05 * 0.5, 0.01) << "he keeps his share";

    EXPECT_EQ(train(barracks, "axeman"), "need_upgrade");
    EXPECT_EQ(train(other, "clubman"), "");
    EXPECT_EQ(match.at(barracks, {{"type", "rearm"}, {"id", "melee"}}), "");
    match.steps(1);
    EXPECT_EQ(match.at(other, {{"type", "rearm"}, {"id", "melee"}}), "upgrade_queued");
    const double gold = match.w.match_state.resources[GOLD];
    EXPECT_EQ(improve("clubman", "attack"), "");
    match.steps(1);
    EXPECT_LT(match.w.match_state.resources[GOLD], gold);
    match.finish(barracks);

    const int32_t axeman = match.kind("axeman");
    EXPECT_EQ(match.count(EventKind::REARMED), 1);
    EXPECT_EQ(match.w.type[hurt], axeman);
    EXPECT_EQ(match.w.type[foreign], match.kind("clubman"));
    EXPECT_NEAR(match.w.health[hurt], match.w.combat_tables.hp[axeman] * 1.05 * 0.5, 0.01) << "the points went with him";
    EXPECT_NEAR(match.w.health[ahead], match.w.combat_tables.hp[axeman] * 1.05, 0.01) << "who was one already gains as much";
    EXPECT_EQ(match.w.building_state.queue_type[other * QUEUE_LENGTH], axeman);
    EXPECT_EQ(match.w.match_state.resources[GOLD], gold) << "the point for a kind that is gone is paid back";
    EXPECT_EQ(match.w.structures.queues.count(match.w, barracks), 0);
    EXPECT_EQ(train(barracks, "clubman"), "upgraded");
    EXPECT_EQ(train(barracks, "axeman"), "");
    EXPECT_EQ(match.at(barracks, {{"type", "rearm"}, {"id", "melee"}}), "line_exhausted");
}

TEST(Progression, points_are_limited_and_priced_one_after_another) {
    Realm match;
    const int32_t barracks = match.building(0, "barracks", 40, 40);
    const auto improve = [&](const char *attribute) {
        return match.at(barracks, {{"type", "improve"}, {"id", "clubman"}, {"attribute", attribute}});
    };
    match.steps(1);
    EXPECT_EQ(improve("range"), "improvement_unknown") << "a club doesn't shoot";
    EXPECT_EQ(improve("luck"), "improvement_unknown");
    EXPECT_EQ(match.at(barracks, {{"type", "improve"}, {"id", "trade_cart"}, {"attribute", "attack"}}), "improvement_unknown") << "it has none";
    EXPECT_EQ(match.at(match.town, {{"type", "improve"}, {"id", "clubman"}, {"attribute", "speed"}}), "improvement_needs_building");
    const float first = match.w.unit_improvements.plan(match.w, 0, "clubman").cost[FOOD];
    for (int i = 0; i < 10; ++i) {
        EXPECT_EQ(improve("armour"), "");
        match.steps(1);
        EXPECT_EQ(improve("armour"), i < 9 ? "improvement_already_queued" : "improvement_max_points");
        EXPECT_NE(match.w.unit_improvements.plan(match.w, 0, "clubman").cost[FOOD], first) << "the next one has another price";
        match.finish(barracks);
    }
    EXPECT_EQ(improve("armour"), "improvement_max_points");
}

TEST(Progression, who_loses_his_last_keep_is_out) {
    Realm match;
    match.w.progression.conquest_enabled = true;
    const int32_t barracks = match.building(0, "barracks", 40, 40);
    const int32_t enemy = match.building(1, "town_centre", 60, 60);
    for (int i = 0; i < 45; ++i) match.unit(0, "clubman", {10.0f + 2.0f * float(i), 150});
    for (int i = 0; i < 4; ++i) match.building(0, "house", 4 + 3 * i, 4);
    match.building(0, "dock", 4, 10);  // it trains, too, but nobody lives on through it
    match.steps(1);
    match.w.hurt(building_target(match.town), 1e9);
    match.steps(1);
    EXPECT_FALSE(match.w.match_state.out[0]) << "a barracks is left";
    match.w.hurt(building_target(barracks), 1e9);
    match.steps(1);
    EXPECT_TRUE(match.w.match_state.out[0]);
    EXPECT_EQ(match.w.match_state.winner, 1);
    EXPECT_EQ(match.count(EventKind::MATCH_OVER), 1);
    EXPECT_EQ(match.order(0, {{"type", "resign"}}), "already_out");
    const auto houses = [&] {
        const Buildings &b = match.w.building_state;
        int left = 0;
        for (int32_t i = 0; i < b.count(); ++i) left += b.alive[i] && b.owner[i] == 0;
        return left;
    };
    for (const std::pair<int, int> &left : {std::pair(25, 3), std::pair(5, 1), std::pair(0, 0)}) {
        match.steps(1);
        EXPECT_EQ(match.w.alive_count(), left.first);
        EXPECT_EQ(houses(), left.second);
    }
    EXPECT_TRUE(match.w.building_state.alive[enemy]);
}

TEST(Progression, when_the_last_two_towns_fall_together_one_side_has_won) {
    Realm match;
    match.w.progression.conquest_enabled = true;
    const int32_t enemy = match.building(1, "town_centre", 60, 60);
    match.steps(1);
    for (const int32_t town : {match.town, enemy}) match.w.hurt(building_target(town), 1e9);
    match.steps(1);
    std::string told;
    for (const Outcome &row : outcomes(match.w, *match.w.snapshot(), 1, {})) told += row.name + " " + row.reason + (row.winner ? "! " : " ");
    EXPECT_EQ(told, "Rival 1 conquest You winner! ");
}

TEST(Progression, who_gives_up_has_lost_only_who_fell_before) {
    Realm match;
    MatchStats stats;
    stats.reset(match.w.player_count, match.w.content());
    const auto steps = [&](int count) {
        for (int i = 0; i < count; ++i) match.steps(1), stats.consume(*match.w.snapshot());
    };
    for (int i = 0; i < 30; ++i) match.unit(0, "clubman", {20.0f + 2.0f * float(i), 150});
    const int32_t weak = match.unit(0, "gatherer", {100, 100});
    match.unit(1, "clubman", {101, 100});
    match.w.health[weak] = 1;
    steps(30);
    EXPECT_FALSE(match.w.alive[weak]);
    EXPECT_EQ(match.order(0, {{"type", "resign"}}), "");
    steps(3);
    EXPECT_EQ(match.w.alive_count(), 1);
    EXPECT_EQ(stats.seats[0].lost, 1);
    EXPECT_EQ(stats.seats[0].razed, 0) << "his town went with him";
}

TEST(Progression, without_a_town_a_side_lives_as_long_as_anything_of_it) {
    Realm match(3);
    match.w.progression.conquest_enabled = true;
    const int32_t nomad = match.unit(1, "gatherer", {100, 100}), other = match.unit(2, "gatherer", {110, 100});
    match.steps(5);
    EXPECT_FALSE(match.w.match_state.out[1]);
    match.w.hurt(nomad, 1e9);
    match.steps(1);
    EXPECT_TRUE(match.w.match_state.out[1]);
    EXPECT_EQ(match.w.match_state.winner, -1);
    match.w.hurt(other, 1e9);
    match.steps(1);
    EXPECT_EQ(match.w.match_state.winner, 0);
}

TEST(Progression, the_score_decides_when_time_is_up) {
    EXPECT_EQ(AgeState::score_of(1, 20, 3, 390), 173);
    Realm match(3);
    AgeState &progression = match.w.progression;
    progression.conquest_enabled = true;
    progression.score_limit_steps = 18000;
    match.w.ally_bits = {0b101, 0b010, 0b101};  // first and third against the second
    match.building(1, "town_centre", 60, 60);
    match.building(2, "town_centre", 70, 60);
    match.set_stock(0, 100);
    match.set_stock(1, 1500);
    match.set_stock(2, 2000);
    match.w.step_index = 17998;
    match.steps(1);
    EXPECT_EQ(match.w.match_state.winner, -1);
    match.steps(1);
    EXPECT_EQ(match.w.step_index, 18000);
    EXPECT_TRUE(match.w.match_state.out[1]);
    EXPECT_EQ(match.w.match_state.winner, 2) << "the last seat of the winning team";
}

// What was paid for a kind's blows, armour and legs tells where two of them meet.
TEST(Progression, points_count_in_the_field) {
    struct Meeting {
        float walked, mine, theirs;  // metres of the first seconds, and the health after the first blows
    };
    const auto meet = [](int32_t attribute) {
        SmallMatch match;
        World &w = match.w;
        const int32_t mine = match.unit(0, "clubman", {40, 40}), foe = match.unit(1, "clubman", {60, 40});
        const size_t first = size_t(w.type[mine] * UnitImprovements::ATTRIBUTES);
        if (attribute >= 0) w.unit_improvements.points[first + size_t(attribute)] = 10;
        w.unit_improvements.setup(w);
        match.order(0, {{"type", "move"}, {"units", match.refs({mine})}, {"position", Vec2{58, 40}}});
        match.steps(20);
        Meeting met{w.x[mine] - 40.0f, 0, 0};
        match.order(0, {{"type", "attack"}, {"units", match.refs({mine})}, {"target", SmallMatch::target("unit", match.ref(foe))}});
        match.steps(60);
        met.mine = w.health[mine];
        met.theirs = w.health[foe];
        return met;
    };
    const Meeting plain = meet(-1);
    EXPECT_GT(meet(UnitImprovements::SPEED).walked, plain.walked);
    EXPECT_LT(meet(UnitImprovements::ATTACK).theirs, plain.theirs);
    EXPECT_GT(meet(UnitImprovements::ARMOUR).mine, plain.mine);
}
