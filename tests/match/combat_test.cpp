#include <algorithm>
#include <array>
#include <set>

#include "engine/core/det_math.h"
#include "sim/combat/combat_blows.h"
#include "small_match.h"

namespace {

// On how many of its four sides somebody stands.
int sides_taken(const World &w, const std::vector<int32_t> &units, Vec2 centre) {
    std::set<int> taken;
    for (const int32_t unit : units)
        if (w.alive[unit])
            taken.insert(int(std::floor(DetMath::angle(w.position(unit) - centre) / DetMath::TAU * 4.0 + 2.5)) % 4);
    return int(taken.size());
}

}  // namespace

TEST(Combat, a_guard_follows_as_far_as_his_stance_says_and_walks_home) {
    struct Case { const char *stance; double least, most; };
    for (const Case &c : {Case{"aggressive", 18.0, 22.0}, Case{"defensive", 5.0, 7.5}, Case{"hold_ground", 0.0, 0.1},
                          Case{"no_attack", 0.0, 0.1}}) {
        SCOPED_TRACE(c.stance);
        SmallMatch match({{"flat", 96}});
        const Vec2 post{40, 97};
        const int32_t guard = match.unit(0, "swordsman", post), bait = match.unit(1, "runner", {45, 97});
        match.order(0, {{"type", "stance"}, {"units", match.refs({guard})}, {"stance", c.stance}});
        match.order(1, {{"type", "stance"}, {"units", match.refs({bait})}, {"stance", "no_attack"}});
        match.steps(6);
        match.order(1, {{"type", "move"}, {"units", match.refs({bait})}, {"position", Vec2{180, 97}}});
        double farthest = 0.0;
        for (int i = 0; i < 250; ++i) {
            match.w.step();
            farthest = std::max(farthest, double(match.w.position(guard).distance_to(post)));
        }
        EXPECT_GE(farthest, c.least);
        EXPECT_LE(farthest, c.most);
        EXPECT_LT(match.w.position(guard).distance_to(post), 1.0f);
        EXPECT_EQ(match.w.unit_order[guard], NO_ORDER);
    }
}

TEST(Combat, a_ring_stands_round_one_enemy_and_the_others_take_his_friends) {
    SmallMatch match;
    std::vector<int32_t> axemen, hoplites;
    for (int i = 0; i < 12; ++i)
        axemen.push_back(match.unit(0, "axeman", {float(44 + i % 4 * 2), float(60 + i / 4 * 2)}));
    for (const Vec2 at : {Vec2{60, 62}, Vec2{63, 59}, Vec2{63, 65}, Vec2{64, 62}})
        hoplites.push_back(match.unit(1, "hoplite", at));
    for (const int32_t hoplite : hoplites) {
        match.w.health[hoplite] = 5000;
        match.w.match_state.stance[hoplite] = Stance::NO_ATTACK;
    }
    match.w.command(0, axemen, Action::ATTACK_MOVE, {60, 62});
    match.steps(150);
    std::vector<int32_t> round_first;
    for (const int32_t axeman : axemen)
        if (match.w.target[axeman] == hoplites[0]) round_first.push_back(axeman);
    EXPECT_GE(round_first.size(), 3u);
    EXPECT_LE(round_first.size(), 8u);
    EXPECT_GE(sides_taken(match.w, round_first, match.w.position(hoplites[0])), 3);
    int striking = 0;
    for (const int32_t axeman : axemen) striking += match.w.combat_state.last_strike[axeman] > 120;
    EXPECT_GE(striking, 10);
}

// Some are struck while they look for the next enemy.
TEST(Combat, who_fights_on_his_way_goes_on_afterwards) {
    SmallMatch match({{"flat", 96}});
    std::vector<int32_t> sent;
    for (int i = 0; i < 32; ++i)
        sent.push_back(match.unit(0, i < 14 ? "archer" : i < 24 ? "axeman" : "hoplite", {float(14 + (i + 3) % 6 * 2), float(60 + i / 6 * 2)}));
    for (int i = 0; i < 18; ++i) match.unit(1, i % 3 ? "hoplite" : "archer", {float(73 + i % 3 * 2), 56 + float(i) * 1.5f});
    match.w.command(0, sent, Action::ATTACK_MOVE, {170, 62});
    match.steps(900);
    for (const int32_t unit : sent) EXPECT_TRUE(!match.w.alive[unit] || match.w.x[unit] > 150.0f) << unit;
}

// It stands still for seconds between two shots, but nobody is in its way.
TEST(Combat, an_engine_takes_a_new_target_while_it_reloads) {
    SmallMatch match({{"flat", 96}});
    const int32_t engine = match.unit(0, "catapult", {41, 41});
    const int32_t near = match.building(1, "town_centre", 25, 18), far = match.building(1, "town_centre", 80, 80);
    const auto attack = [&](int32_t building, int steps) {
        const Value target = match.target("building", match.building_ref(building));
        EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", match.refs({engine})}, {"target", target}}), "");
        match.steps(steps);
        EXPECT_EQ(match.w.target[engine], building_target(building));
    };
    for (int i = 0; i < 6; ++i) {
        attack(near, 100 + 8 * i);
        attack(far, 3);
    }
}

TEST(Combat, who_goes_round_his_comrades_comes_back_to_his_target) {
    SmallMatch match({{"flat", 96}});
    const int32_t town = match.building(1, "town_centre", 60, 43);
    std::vector<int32_t> tanks;
    Value::List group;
    for (int i = 0; i < 25; ++i) {
        tanks.push_back(match.unit(0, "medium_tank", {float(41 + i % 5 * 4), float(83 + i / 5 * 4)}));
        group.push_back(match.ref(tanks.back()));
    }
    EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", group}, {"target", match.target("building", match.building_ref(town))}}), "");
    match.steps(1);
    for (int step = 0; step < 400 && match.w.building_state.alive[town]; ++step, match.steps(1))
        for (const int32_t tank : tanks)
            ASSERT_EQ(match.w.target[tank], building_target(town)) << tank << " at " << step;
}

// Nobody whom he can't get at, or needn't fight, keeps a soldier from where he was sent.
TEST(Combat, orders_are_carried_out_past_the_enemy) {
    struct Case { const char *name, *order, *stance, *unit, *enemy; Vec2 at; Stance conduct; bool river; };
    for (const Case &c :
         {Case{"a retreat under fire", "move", "aggressive", "axeman", "archer", {60, 46}, Stance::AGGRESSIVE, false},
          Case{"an enemy beyond the river", "attack_move", "aggressive", "axeman", "archer", {70, 52}, Stance::HOLD_GROUND, true},
          Case{"who holds his ground, and one aside", "attack_move", "hold_ground", "axeman", "axeman", {70, 48}, Stance::NO_ATTACK, false},
          Case{"an engine, and one too near for it", "attack_move", "aggressive", "trebuchet", "wall", {70, 44}, Stance::NO_ATTACK, false},
          Case{"along a wall", "attack_move", "aggressive", "axeman", "wall", {70, 48}, Stance::NO_ATTACK, false},
          Case{"past a field of wheat", "attack_move", "aggressive", "axeman", "farm_plot", {70, 48}, Stance::NO_ATTACK, false}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match({{"flat", 64}, {"cells", c.river ? Value::List{Value::List{5, 0, 23, 63, 24}} : Value::List{}}});
        const int32_t unit = match.unit(0, c.unit, {40, 42});
        const bool stands = match.w.content().buildings().index_of(c.enemy) >= 0;
        if (stands) match.building(1, c.enemy, int32_t(c.at.x / 2), int32_t(c.at.z / 2));
        else match.w.match_state.stance[match.unit(1, c.enemy, c.at)] = c.conduct;
        match.order(0, {{"type", "stance"}, {"units", match.refs({unit})}, {"stance", c.stance}});
        EXPECT_EQ(match.order(0, {{"type", c.order}, {"units", match.refs({unit})}, {"position", Vec2{110, 42}}}), "");
        match.steps(400);
        EXPECT_TRUE(match.w.alive[unit]);
        EXPECT_NEAR(match.w.x[unit], 110.0, 1.0);
    }
}

// On a long way round he would give him up, go back, and set out again, for ever.
TEST(Combat, nobody_goes_a_long_way_round_to_an_enemy_whom_he_only_sees) {
    for (const char *order : {"stop", "attack_move", "guard"})
        for (const bool long_way : {true, false}) {
            SCOPED_TRACE(std::string(order) + (long_way ? " beyond a river" : " beyond a pond"));
            SmallMatch match({{"flat", 96}, {"cells", Value::List{long_way ? Value::List{5, 0, 50, 80, 51} : Value::List{5, 44, 50, 50, 51}}}});
            World &w = match.w;
            const int32_t soldier = match.unit(0, "swordsman", {95, 95}), ward = match.unit(0, "gatherer", {95, 98});
            const int32_t foe = match.unit(1, "axeman", {95, 106});
            w.match_state.stance[foe] = Stance::NO_ATTACK;
            const float whole = w.health[foe];
            const Value target = match.target("unit", match.ref(ward));
            EXPECT_EQ(match.order(0, {{"type", order}, {"units", match.refs({soldier})}, {"position", Vec2{150, 95}}, {"target", target}}), "");
            bool sets_out = false;
            for (int i = 0; i < 300; ++i) match.steps(1), sets_out = sets_out || w.target[soldier] == foe;
            EXPECT_EQ(sets_out, !long_way);
            EXPECT_EQ(w.health[foe] < whole, !long_way);
        }
}

// One who runs leads nobody away from his march, however fast he is.
TEST(Combat, who_shoots_at_a_transport_turns_to_those_who_strike) {
    SmallMatch match({{"flat", 96}});
    const int32_t archer = match.unit(0, "archer", {40, 97}), cart = match.unit(1, "trade_cart", {46, 97});
    match.steps(20);
    ASSERT_EQ(match.w.target[archer], cart);
    const int32_t enemy = match.unit(1, "archer", {52, 97});
    match.steps(40);
    EXPECT_EQ(match.w.target[archer], enemy);
}

TEST(Combat, a_runner_is_let_go) {
    for (const char *order : {"attack_move", "patrol"})
        for (const char *kind : {"runner", "gatherer"}) {
            SCOPED_TRACE(std::string(order) + " past a " + kind);
            SmallMatch match({{"flat", 192}});
            const int32_t soldier = match.unit(0, "brute", {40, 40}), passer = match.unit(1, kind, {50, 44});
            match.w.match_state.stance[passer] = Stance::NO_ATTACK;
            EXPECT_EQ(match.order(0, {{"type", order}, {"units", match.refs({soldier})}, {"position", Vec2{80, 40}}}), "");
            EXPECT_EQ(match.order(1, {{"type", "move"}, {"units", match.refs({passer})}, {"position", Vec2{50, 340}}}), "");
            int32_t chases = 0;
            Vec2 farthest;
            for (int i = 0; i < 700; ++i) {
                const bool chased = match.w.target[soldier] == passer;
                match.steps(1);
                chases += !chased && match.w.target[soldier] == passer;
                farthest = {std::max(farthest.x, match.w.x[soldier]), std::max(farthest.z, match.w.z[soldier])};
            }
            EXPECT_EQ(chases, 1);
            EXPECT_LT(farthest.z, 68.0f);
            EXPECT_NEAR(farthest.x, 80.0, 1.0);
        }
}

TEST(Combat, who_is_sent_against_somebody_gets_at_him) {
    struct Case { const char *name, *unit; Vec2 from; Stance stance; const char *victim; Vec2 at; bool river; };
    for (const Case &c : {Case{"from a stand", "axeman", {40, 40}, Stance::HOLD_GROUND, "archer", {50, 40}, false},
                          Case{"over a river", "archer", {40, 42}, Stance::AGGRESSIVE, "archer", {70, 52}, true},
                          Case{"an engine right beside him", "trebuchet", {66, 40}, Stance::AGGRESSIVE, "archer", {70, 40}, false}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match({{"flat", 64}, {"cells", c.river ? Value::List{Value::List{5, 0, 23, 63, 24}} : Value::List{}}});
        const int32_t unit = match.unit(0, c.unit, c.from), victim = match.unit(1, c.victim, c.at);
        match.w.match_state.stance[unit] = c.stance;
        match.w.match_state.stance[victim] = Stance::NO_ATTACK;
        const float whole = match.w.health[victim];
        EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", match.refs({unit})}, {"target", match.target("unit", match.ref(victim))}}), "");
        match.steps(200);
        EXPECT_LT(match.w.health[victim], whole);
    }
}

// A tree, a mine or a corner between two who stand close to each other.
TEST(Combat, who_stands_right_behind_a_rock_is_reached) {
    for (const float z : {39.2f, 41.0f}) {
        SCOPED_TRACE(z);
        SmallMatch match({{"flat", 40}, {"cells", Value::List{Value::List{6, 20, 19, 20, 21}}}});
        const int32_t soldier = match.unit(0, "swordsman", {42.2f, 41}), enemy = match.unit(1, "axeman", {39.8f, z});
        match.w.match_state.stance[enemy] = Stance::NO_ATTACK;
        const float whole = match.w.health[enemy];
        EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", match.refs({soldier})}, {"target", match.target("unit", match.ref(enemy))}}), "");
        match.steps(100);
        EXPECT_LT(match.w.health[enemy], whole);
    }
}

TEST(Combat, the_last_of_three_finds_his_place_before_an_enemy_in_a_corner) {
    for (const float x : {46.0f, 47.0f}) {
        SmallMatch match({{"flat", 40}, {"cells", Value::List{Value::List{6, 19, 20, 24, 20}, Value::List{6, 24, 14, 24, 19}}}});
        World &w = match.w;
        const int32_t enemy = match.unit(1, "swordsman", {x, 38});
        w.match_state.stance[enemy] = Stance::NO_ATTACK;
        w.health[enemy] = 1000000;
        std::vector<int32_t> three;
        for (const float z : {36.5f, 37.5f, 38.5f}) three.push_back(match.unit(0, "swordsman", {x - 16, z}));
        w.command(0, three, Action::ATTACK, {}, enemy);
        match.steps(250);
        for (const int32_t soldier : three) EXPECT_TRUE(w.combat_state.strikes(w, soldier)) << soldier;
    }
}

// Those who have squeezed into a comrade to come within reach neither leave it again nor sway to and fro.
TEST(Combat, a_crowd_of_tanks_or_ships_stands_still_and_shoots) {
    for (const char *kind : {"medium_tank", "howitzer", "galleon"}) {
        SCOPED_TRACE(kind);
        const bool at_sea = kind == std::string_view("galleon");
        SmallMatch match({{"flat", 96}, {"cells", at_sea ? Value::List{Value::List{5, 0, 0, 95, 95}} : Value::List{}}});
        World &w = match.w;
        const int32_t enemy = match.unit(1, at_sea ? kind : "swordsman", {90, 62});
        w.match_state.stance[enemy] = Stance::NO_ATTACK;
        w.health[enemy] = 1e7f;
        std::vector<int32_t> crowd;
        for (int i = 0; i < 20; ++i) crowd.push_back(match.unit(0, kind, {30.0f + 4.0f * float(i % 4), 54.0f + 4.0f * float(i / 4)}));
        w.command(0, crowd, Action::ATTACK, {}, enemy);
        match.steps(500);
        const std::vector<float> x = w.x, z = w.z;
        match.steps(100);
        for (const int32_t i : crowd) {
            EXPECT_GT(w.combat_state.last_strike[i], 500) << i;
            EXPECT_LT(w.position(i).distance_to({x[size_t(i)], z[size_t(i)]}), 0.1f) << i;
        }
    }
}

// He can't even hurt them.
TEST(Combat, a_ram_gets_past_people_who_stand_in_its_way) {
    for (const char *who : {"trebuchet", "trade_cart", "gatherer"}) {
        SCOPED_TRACE(who);
        SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{6, 0, 20, 29, 23}, Value::List{6, 31, 20, 63, 23}}}});
        World &w = match.w;
        const int32_t house = match.building(1, "house", 30, 30), ram = match.unit(0, "battering_ram", {61, 30});
        w.match_state.stance[match.unit(1, who, {61, 44})] = Stance::NO_ATTACK;
        w.command(0, std::span(&ram, 1), Action::ATTACK, {}, building_target(house));
        match.steps(300);
        EXPECT_LT(w.building_state.health[house], w.building_state.max_health[house]);
    }
}

// In the mouth of a pass stands one who shoots already.
TEST(Combat, every_tank_gets_out_of_a_pass_to_shoot) {
    struct Case { const char *kind; float x; };
    for (const Case &c : {Case{"medium_tank", 59.5f}, Case{"heavy_tank", 60.5f}}) {
        SCOPED_TRACE(c.kind);
        SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{6, 0, 20, 29, 23}, Value::List{6, 31, 20, 63, 23}}}});
        World &w = match.w;
        const int32_t enemy = match.unit(1, "swordsman", {61, 59.5f});
        w.match_state.stance[enemy] = Stance::NO_ATTACK;
        w.health[enemy] = 1000000;
        std::vector<int32_t> tanks;
        for (const float z : {34.0f, 30.0f, 26.0f}) tanks.push_back(match.unit(0, c.kind, {c.x, z}));
        w.command(0, tanks, Action::ATTACK, {}, enemy);
        match.steps(700);
        for (const int32_t tank : tanks) EXPECT_GT(w.combat_state.last_strike[tank], 500) << tank;
    }
}

// Out by the far gate he would have to go round the whole castle.
TEST(Combat, who_shoots_over_the_wall_stays_in_the_castle) {
    SmallMatch match({{"flat", 64}});
    World &w = match.w;
    for (int32_t x = 20; x <= 34; ++x)
        for (int32_t z = 20; z <= 34; ++z)
            if (x == 20 || x == 34 || z == 20 || z == 34) match.building(0, x == 20 && z == 27 ? "gate" : "wall", x, z);
    const int32_t trebuchet = match.unit(0, "trebuchet", {48, 55}), victim = match.unit(1, "archer", {82, 55});
    w.match_state.stance[victim] = Stance::NO_ATTACK;
    const float whole = w.health[victim];
    EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", match.refs({trebuchet})}, {"target", match.target("unit", match.ref(victim))}}), "");
    for (int i = 0; i < 300; ++i) {
        match.steps(1);
        ASSERT_GE(w.x[trebuchet], 47.0f);
    }
    EXPECT_LT(w.health[victim], whole);
}

// They would stand in its boats. Only where rocks close all other sides they come through the water.
TEST(Combat, who_storms_a_dock_stays_on_dry_land) {
    const Value sea = Value::List{5, 24, 0, 63, 63}, shallows = Value::List{4, 20, 0, 23, 63}, rocks = Value::List{6, 14, 26, 19, 32}, site = Value::List{0, 16, 28, 19, 30};
    for (const bool closed : {false, true}) {
        SCOPED_TRACE(closed);
        SmallMatch match({{"flat", 64}, {"cells", closed ? Value::List{sea, shallows, rocks, site} : Value::List{sea, shallows}}});
        World &w = match.w;
        const int32_t dock = match.building(1, "dock", 16, 28);
        Value::List army;
        for (int i = 0; i < 16; ++i) army.push_back(match.ref(match.unit(0, "axeman", {24.0f + 2.0f * float(i % 4), 36.0f + 2.0f * float(i / 4)})));
        EXPECT_EQ(match.order(0, {{"type", "attack"}, {"units", army}, {"target", match.target("building", match.building_ref(dock))}}), "");
        match.steps(150);
        EXPECT_LT(w.building_state.health[dock], w.building_state.max_health[dock]);
        int wade = 0;
        for (int32_t i = 0; i < 16; ++i) wade += w.topology.sails(w, w.cell_at(w.position(i)));
        if (closed) EXPECT_GT(wade, 0);
        else EXPECT_EQ(wade, 0);
    }
}

// Through the nearest piece of the wall, and then on to what they were sent against.
TEST(Combat, a_town_behind_its_wall_is_taken) {
    for (const bool sent_against_house : {true, false}) {
        SmallMatch match({{"flat", 64}});
        World &w = match.w;
        const int32_t house = match.building(1, "house", 41, 30), before_it = match.building(1, "house", 36, 30);
        std::vector<int32_t> walls;
        for (int32_t x = 34; x <= 46; ++x)
            for (int32_t z = 25; z <= 37; ++z)
                if (x == 34 || x == 46 || z == 25 || z == 37) walls.push_back(match.building(1, "wall", x, z));
        std::vector<int32_t> rams;
        for (int i = 0; i < 6; ++i) rams.push_back(match.unit(0, "battering_ram", {30.0f + 5.0f * float(i / 3), 56.0f + 5.0f * float(i % 3)}));
        for (const int32_t slot : walls) w.building_state.health[slot] = 150;
        w.command(0, rams, sent_against_house ? Action::ATTACK : Action::ATTACK_MOVE, w.building_state.position[house],
                  sent_against_house ? building_target(house) : -1);
        for (int i = 0; i < 1200 && w.building_state.alive[house]; ++i) w.step();
        EXPECT_FALSE(w.building_state.alive[house]);
        EXPECT_EQ(w.building_state.health[before_it] == w.building_state.max_health[before_it], sent_against_house);
        EXPECT_LE(std::count_if(walls.begin(), walls.end(), [&](int32_t slot) { return !w.building_state.alive[slot]; }), 3);
    }
}

// Not in a heap.
TEST(Combat, behind_a_broken_wall_an_army_stands_as_in_the_open) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{6, 34, 0, 34, 28}, Value::List{6, 34, 34, 34, 63}}}});
    World &w = match.w;
    for (int32_t z = 29; z <= 33; ++z) w.building_state.health[match.building(1, "wall", 34, z)] = 100;
    std::vector<int32_t> army;
    for (int i = 0; i < 20; ++i) army.push_back(match.unit(0, "swordsman", {float(40 + i % 4 * 2), float(58 + i / 4 * 2)}));
    w.command(0, army, Action::ATTACK_MOVE, {111, 62});
    match.steps(1200);
    for (const int32_t unit : army) {
        float nearest = 100.0f;
        for (const int32_t other : army)
            if (other != unit) nearest = std::min(nearest, w.position(other).distance_to(w.position(unit)));
        EXPECT_GT(w.x[unit], 100.0f) << unit;
        EXPECT_GT(nearest, 1.0f) << unit;
    }
}

TEST(Combat, twenty_stand_all_round_a_house) {
    SmallMatch match;
    const int32_t house = match.building(1, "house", 32, 32);
    match.w.building_state.health[house] = 100000;
    std::vector<int32_t> swordsmen;
    for (int i = 0; i < 20; ++i)
        swordsmen.push_back(match.unit(0, "swordsman", {float(36 + i % 4 * 2), float(56 + i / 4 * 2)}));
    match.w.command(0, swordsmen, Action::ATTACK, {}, building_target(house));
    match.steps(300);
    EXPECT_EQ(sides_taken(match.w, swordsmen, match.w.building_state.position[house]), 4);
    int striking = 0;
    for (const int32_t unit : swordsmen) {
        striking += match.w.combat_state.last_strike[unit] > 280;
        // Who finds no way through makes room for others, but comes back.
        EXPECT_LT(match.w.position(unit).distance_to(match.w.building_state.position[house]), 12.0f) << unit;
    }
    EXPECT_GE(striking, 12);
}

// Between the houses there is a single lane, and those who come first strike in its mouth.
TEST(Combat, who_storms_a_town_gets_past_those_who_strike_already) {
    SmallMatch match;
    const int32_t town = match.building(1, "town_centre", 30, 30);
    match.w.building_state.health[town] = 100000;
    match.building(1, "settlement", 24, 30);
    match.building(1, "barracks", 31, 26);
    match.building(1, "house", 28, 27);
    std::vector<int32_t> clubmen;
    for (int i = 0; i < 21; ++i) clubmen.push_back(match.unit(0, "clubman", {54 + float(i % 5) * 1.5f, 40 + float(i / 5) * 1.5f}));
    match.w.command(0, clubmen, Action::ATTACK, {}, building_target(town));
    match.steps(300);
    EXPECT_GE(std::count_if(clubmen.begin(), clubmen.end(), [&](int32_t unit) { return match.w.combat_state.strikes(match.w, unit); }), 19);
}

// Before a fortress nobody would see a second shot.
TEST(Combat, guns_shoot_at_walls_from_afar) {
    SmallMatch match;
    const int32_t house = match.building(1, "house", 32, 32);
    const int32_t gun = match.unit(0, "howitzer", {64, 80});
    match.w.command(0, std::array{gun}, Action::ATTACK, {}, building_target(house));
    match.steps(100);
    EXPECT_LT(match.w.position(gun).distance_to({64, 80}), 1.0f);
    EXPECT_LT(match.w.building_state.health[house], match.w.building_state.max_health[house]);
}

TEST(Combat, a_shell_hurts_all_but_its_own_side_and_turns_no_ally_round) {
    SmallMatch match(THREE_STARTS, two_against_one());
    World &w = match.w;
    const int32_t catapult = match.unit(0, "catapult", {40, 60});
    const int32_t own = match.unit(0, "swordsman", {55, 61.5f}), enemy = match.unit(1, "swordsman", {55, 60});
    const int32_t ally = match.unit(2, "swordsman", {55, 58.5f});
    for (const int32_t unit : {own, enemy, ally}) w.match_state.stance[unit] = Stance::NO_ATTACK;
    w.match_state.stance[ally] = Stance::AGGRESSIVE;
    match.order(2, {{"type", "move"}, {"units", match.refs({ally})}, {"position", Vec2{110, 110}}});
    match.steps(2);
    const float whole = w.health[own];
    w.begin_step();
    w.combat_runtime.impact(w, {.target = enemy, .generation = 1, .aim = w.position(enemy), .owner = 0,
                                .type = w.type[catapult], .splash = 2.5f, .slot = catapult});
    while (!w.run_slice(1000000)) {}
    EXPECT_EQ(w.health[own], whole);
    EXPECT_LT(w.health[enemy], whole);
    EXPECT_LT(w.health[ally], whole);
    EXPECT_EQ(w.unit_order[ally], MOVE);
    EXPECT_EQ(w.target[ally], -1);
    EXPECT_EQ(match.count(EventKind::SPLASH), 1);
}

TEST(Combat, who_fights_before_his_own_town_centre_takes_less) {
    struct Case { const char *name; int32_t owner; float progress; float lost; };
    for (const Case &c :
         {Case{"one's own", 0, 1.0f, 7.5f}, Case{"not finished", 0, 0.9f, 10.0f}, Case{"an ally's", 2, 1.0f, 10.0f}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match(THREE_STARTS, two_against_one());
        const int32_t town = match.building(c.owner, "town_centre", 30, 30);
        match.w.building_state.progress[town] = c.progress;
        const int32_t soldier = match.unit(0, "swordsman", {80, 64});
        const float before = match.w.health[soldier];
        match.w.combat_runtime.wound(match.w, soldier, 10.0);
        EXPECT_FLOAT_EQ(before - match.w.health[soldier], c.lost);
    }
}

TEST(Combat, a_wound_up_blow_needs_the_same_target_within_reach) {
    struct Case { const char *name; void (*change)(World &, int32_t, int32_t); bool lands; };
    for (const Case &c :
         {Case{"nothing changes", [](World &, int32_t, int32_t) {}, true},
          Case{"half a step back", [](World &w, int32_t, int32_t victim) { w.x[victim] += 0.5f; }, true},
          Case{"out of reach", [](World &w, int32_t, int32_t victim) { w.x[victim] += 3.0f; }, false},
          Case{"knocked down", [](World &w, int32_t i, int32_t victim) { w.combat_state.knock(w, i, victim); }, false},
          Case{"another lives there", [](World &w, int32_t, int32_t victim) { ++w.generation[victim]; }, false}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match;
        const int32_t i = match.unit(0, "swordsman", {40, 60}), victim = match.unit(1, "swordsman", {41, 60});
        match.w.match_state.stance[victim] = Stance::NO_ATTACK;
        match.w.command(0, std::span(&i, 1), Action::ATTACK, {}, victim);
        while (match.count(EventKind::SWING) == 0 && match.w.step_index < 50) match.w.step();
        const auto swing = std::find_if(match.w.events.begin(), match.w.events.end(),
                                        [](const Event &event) { return event.kind == EventKind::SWING; });
        ASSERT_NE(swing, match.w.events.end());
        const int32_t lands = swing->due_step;
        c.change(match.w, i, victim);
        const float before = match.w.health[victim];
        while (match.w.step_index < lands) {
            EXPECT_EQ(match.w.health[victim], before);
            match.w.step();
        }
        EXPECT_EQ(match.w.health[victim] < before, c.lands);
    }
}

TEST(Combat, riders_charge_after_a_run) {
    struct Case { const char *name, *victim; float run; bool charge, down; };
    for (const Case &c :
         {Case{"too short a run", "archer", 5.9f, false, false}, Case{"a foot soldier", "archer", 6.1f, true, true},
          Case{"a braced spear", "hoplite", 6.1f, true, false}, Case{"another rider", "horseman", 6.1f, true, false}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match;
        World &w = match.w;
        const int32_t rider = match.unit(0, "horseman", {40, 60}), victim = match.unit(1, c.victim, {41, 60});
        w.health[victim] = 1000;
        w.combat_state.run_m[rider] = c.run;
        w.begin_step();
        w.combat_runtime.strike(w, rider, victim, w.position(victim));
        const double blow = w.combat_tables.amount(w.type[rider], w.type[victim]);
        EXPECT_NEAR(1000.0 - w.health[victim], c.charge ? blow * 1.5 : blow, 0.001);
        EXPECT_EQ(match.count(EventKind::CHARGE), c.charge);
        EXPECT_EQ(match.count(EventKind::KNOCKED_DOWN), c.down);
        EXPECT_EQ(w.combat_state.run_m[rider], 0.0f);
    }
}

TEST(Combat, missiles_fall_on_whoever_stands_there) {
    SmallMatch match;
    World &w = match.w;
    const int32_t archer = match.unit(0, "archer", {40, 60}), victim = match.unit(1, "swordsman", {50, 60});
    const int32_t other = match.unit(1, "swordsman", {50.5f, 60});
    w.grid.rebuild(w.alive, w.x, w.z);
    const auto strikes = [&](Vec2 spot, int32_t generation) {
        return Blows::landing_victim(w, spot, victim, generation, 0, w.type[archer]);
    };
    EXPECT_EQ(strikes({50.6f, 60}, 1), victim);    // though the other stands nearer
    EXPECT_EQ(strikes({50.6f, 60}, 2), other);     // somebody else lives in the slot now
    EXPECT_EQ(strikes({49.5f, 60}, 2), -1);
    EXPECT_EQ(strikes({52, 60}, 1), -1);
}

TEST(Combat, rolls_are_a_hash_of_who_whom_and_when) {
    SmallMatch match;
    for (int i = 0; i < 8; ++i) match.unit(i % 2, "swordsman", {float(40 + i * 2), 60});
    match.w.step_index = 100;
    EXPECT_EQ(Blows::draw(match.w, 3, 7), 36325);
    match.w.step_index = 0;
    EXPECT_EQ(Blows::draw(match.w, 0, 1), 583);
}
