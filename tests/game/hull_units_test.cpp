#include "drawn_units.h"

#include "engine/core/portions.h"
#include "engine/ui/stage.h"
#include "play/hand/screen_picking.h"
#include "play/match.h"
#include "view/landscape/tree_assets.h"
#include "view/units/hull_lean.h"
#include "view/units/units_layer.h"

TEST(HullLean, angles_come_through_one_number) {
    EXPECT_EQ(HullLean::pack(0, 0), 8390656.0f);
    EXPECT_EQ(HullLean::pack(-1, 1), 4095.0f);
    const HullLean::Angles angles = HullLean::unpack(HullLean::pack(0.3, -0.2));
    EXPECT_NEAR(angles.before, 0.3, 0.0002);
    EXPECT_NEAR(angles.now, -0.2, 0.0002);
    EXPECT_NEAR(HullLean::target(Hulls::ON_GROUND, 5, 0, 0).pitch, radians(5), 1e-9);
    EXPECT_NEAR(HullLean::target(Hulls::ON_WATER, 0, 3, 0.5).roll, radians(6), 1e-9);
    EXPECT_NEAR(HullLean::target(Hulls::IN_AIR, 5, 3, 0.5).roll, radians(-35), 1e-9);
}

struct HullUnitsTest : DrawnUnits {
    JoinedUnits layer;
    SnapshotPtr shown;

    HullUnitsTest() {
        map.water_surface = map.height;
        for (float &height : map.height) height -= 4;
        layer.set_up(map, content);
    }
    void show() {
        const SnapshotPtr before = shown;
        shown = step();
        layer.consume_snapshot(shown);
        layer.set_interpolation(before ? before : shown, 1.0);
        layer.render(double(shown->step) * DT, nullptr);
    }
    std::vector<float> records(const std::string &name) { return layer.find<Batch>(name)->stream->floats(); }
};

TEST_F(HullUnitsTest, ships_on_one_spot_lie_side_by_side) {
    add("battleship", {50, 30}), add("battleship", {50, 30}), add("destroyer", {50, 50});
    show();
    for (int i = 0; i < 20; ++i) {
        const Vec2 before = layer.drawn_spread(0);
        show();
        EXPECT_LE(layer.drawn_spread(0).distance_to(before), 0.8001f);
    }
    const float apart = (layer.drawn_spread(1) - layer.drawn_spread(0)).length();
    EXPECT_GT(apart, 1.5f);              // a battleship's width
    EXPECT_LT(apart, 4.0f);
    EXPECT_EQ(layer.drawn_spread(2), Vec2());
    next.generation[0] = 2;              // a new ship stands where it is
    next.x[0] = 20;
    show();
    EXPECT_EQ(layer.drawn_spread(0), Vec2());
    EXPECT_NEAR(records("hull_destroyer")[UnitRecord::PLACE_Y], map.water_surface[0] - 0.059 * Hulls::hull_scale("destroyer"), 1e-4);
}

TEST_F(HullUnitsTest, an_unfound_submarine_isnt_drawn) {
    const int32_t submarine = add("submarine", {50, 30}, 1);
    show();
    EXPECT_FALSE(records("hull_submarine").empty());
    next.match.visible_to[size_t(submarine)] = 2;
    show();
    EXPECT_TRUE(records("hull_submarine").empty());
}

TEST_F(HullUnitsTest, a_soft_mark_lies_under_a_plane_and_none_under_a_ship) {
    add("fighter", {40, 30}), add("trireme", {50, 30});
    show();
    std::vector<float> dark = records("UnitContacts");
    ASSERT_EQ(dark.size(), 20u);
    EXPECT_FLOAT_EQ(dark[UnitRecord::PLACE_X], 40 + layer.drawn_spread(0).x);
    EXPECT_NEAR(dark[UnitRecord::PLACE_Y], map.water_surface[0], 0.05);
    EXPECT_FLOAT_EQ(dark[UnitRecord::PLACE_Z], 30 + layer.drawn_spread(0).z);
    const float size = dark[UnitRecord::X_X];
    EXPECT_LT(size, 1.0f);
    kill(0);
    for (int i = 0; i < 5; ++i) show();
    dark = records("UnitContacts");
    EXPECT_NEAR(dark[UnitRecord::PLACE_Y], map.water_surface[0], 0.05);
    EXPECT_GT(dark[UnitRecord::X_X], size);  // it comes down
}

TEST_F(HullUnitsTest, each_roster_adds_its_units) {
    add("hoplite", {40, 20}), add("catapult", {40, 20}), add("trireme", {40, 20});
    JoinedUnits young;
    const auto drawn = [&] {
        const SnapshotPtr now = step();
        young.consume_snapshot(now);
        young.set_interpolation(now, 1.0);
        young.render(0, nullptr);
        return young.metrics()["uploaded_live"].integer();
    };
    young.setup(map, content, 0);
    EXPECT_EQ(drawn(), 1);
    young.enable_step2_roster(content);
    EXPECT_EQ(drawn(), 2);
    young.enable_step3_sea_roster(content);
    EXPECT_EQ(drawn(), 3);
    young.setup(map, content, 0);  // it still knows ships, and waits for the land's roster
    EXPECT_EQ(drawn(), 2);
}

TEST_F(HullUnitsTest, ships_lie_off_the_beach_and_off_quays) {
    for (size_t i = 0; i < map.height.size(); ++i)
        if (i % 32 >= 28) map.height[i] += 5;  // land from 56 m on
    Buildings &b = next.buildings;
    b.alive = {1}, b.type = {content->buildings().index_of("dock")}, b.position = {{40, 20}}, b.look = {3};
    add("trireme", {55, 50}), add("trireme", {41, 24});
    next.facing[0] = 1.57f;  // its bow is on land
    for (int i = 0; i < 80; ++i) show();
    const auto drawn = [&](int32_t slot) { return next.position(slot) + layer.drawn_spread(slot); };
    const double half = Hulls::drawn_length("trireme") / 2;
    EXPECT_LT(drawn(0).x + half, 57.3);  // else 58.4
    EXPECT_TRUE(drawn(1).z - half > 26.9 || std::abs(drawn(1).x - 40) > 4.5);  // beyond its pier, or beside it
    next.x[0] = 20, next.motion_speed[0] = 1;
    for (int i = 0; i < 20; ++i) show();
    EXPECT_LT(layer.drawn_spread(0).length(), 0.01f);  // and at sea in their place
}

TEST_F(HullUnitsTest, a_ship_across_a_bay_comes_out_of_it) {
    for (size_t i = 0; i < map.height.size(); ++i) {
        const size_t x = i % 32, z = i / 32;
        if (z < 13 || (z < 16 && (x < 11 || x > 13))) map.height[i] += 5;  // open towards 32 m and beyond
    }
    add("trireme", {25, 29});
    next.facing[0] = 1.57f;  // its bow and its stern are on land
    for (int i = 0; i < 40; ++i) show();
    EXPECT_GT(29 + layer.drawn_spread(0).z, 31);
}

TEST_F(HullUnitsTest, tanks_that_wait_on_the_beach_stay_ashore) {
    for (size_t i = 0; i < map.height.size(); ++i)
        if (i % 32 >= 28) map.height[i] += 5;  // land from 56 m on
    for (int i = 0; i < 4; ++i) add("medium_tank", {57.5f, 50});
    add("medium_tank", {57.5f, 20}), add("battleship", {55, 20}), add("battleship", {55, 20});
    next.facing[5] = next.facing[6] = 1.57f;
    for (int i = 0; i < 80; ++i) show();
    for (const int32_t slot : {0, 1, 2, 3, 4}) EXPECT_GT(57.5f + layer.drawn_spread(slot).x, 56.4f) << slot;
    add("medium_tank", {54, 35});  // in the surf
    for (int i = 0; i < 80; ++i) show();
    EXPECT_GT(54 + layer.drawn_spread(7).x, 56.0f);
}

TEST_F(HullUnitsTest, people_stand_beside_a_tank_until_they_walk_on) {
    add("medium_tank", {50, 30}), add("infantryman", {50.3f, 32}), add("hoplite", {50, 50});
    for (int i = 0; i < 10; ++i) {
        const Vec2 before = layer.drawn_spread(1);
        show();
        EXPECT_LE(layer.drawn_spread(1).distance_to(before), 0.2001f);  // he slides there
    }
    const double half = Hulls::drawn_length("medium_tank") / 2;
    EXPECT_GT(32 + layer.drawn_spread(1).z, 30 + half);  // it looks south: its bow is nearer than its side
    EXPECT_LT(32 + layer.drawn_spread(1).z, 30 + half + 0.5);
    for (const int32_t slot : {0, 2}) EXPECT_EQ(layer.drawn_spread(slot), Vec2()) << slot;
    next.x[0] = 20;
    const Vec2 beside = layer.drawn_spread(1);
    show();
    EXPECT_EQ(layer.drawn_spread(1), beside);
    next.motion_speed[1] = 4;
    for (int i = 0; i < 40; ++i) show();
    EXPECT_LT(layer.drawn_spread(1).length(), 0.01f);
}

TEST_F(HullUnitsTest, fighters_keep_their_weapons_length_apart_and_a_heap_comes_to_rest) {
    add("swordsman", {50, 50}), add("pikeman", {50, 50.9f}, 1);
    next.target[0] = 1, next.target[1] = 0;
    does(0, Anim::ATTACK), does(1, Anim::ATTACK);
    for (int i = 0; i < 18; ++i) add("infantryman", {50 + 0.1f * float(i % 5), 20 + 0.1f * float(i / 5)});
    for (int i = 0; i < 120; ++i) show();
    const auto drawn = [&](int32_t slot) { return next.position(slot) + layer.drawn_spread(slot); };
    EXPECT_GT(drawn(0).distance_to(drawn(1)), 1.9f);
    EXPECT_LT(drawn(0).distance_to(drawn(1)), 2.6f);
    std::vector<Vec2> before;
    for (int32_t slot = 0; slot < next.unit_count(); ++slot) before.push_back(drawn(slot));
    for (int32_t slot = 3; slot < next.unit_count(); ++slot) EXPECT_GT(drawn(slot).distance_to(drawn(2)), 0.4f) << slot;
    show();
    for (int32_t slot = 0; slot < next.unit_count(); ++slot) EXPECT_EQ(drawn(slot), before[size_t(slot)]) << slot;
}

TEST_F(HullUnitsTest, horses_in_a_thick_fight_dont_stand_in_each_other) {
    constexpr float TOUCHING_M = 0.6f;  // half of how wide they are: they jostle
    for (int i = 0; i < 30; ++i) add("hussar", {50 + 1.1f * float(i % 6), 30 + 1.1f * float(i / 6)});  // heads to the south
    for (int i = 0; i < 120; ++i) show();
    const auto drawn = [&](int32_t slot) { return next.position(slot) + layer.drawn_spread(slot); };
    for (int32_t a = 0; a < 30; ++a)
        for (int32_t b = 0; b < a; ++b) {
            const Vec2 way = drawn(a) - drawn(b);
            const float behind = std::max(0.0f, std::abs(way.z) - 1.8f);  // from the croup of one to the head of the other
            EXPECT_GT(std::hypot(way.x, behind), TOUCHING_M) << a << " and " << b;
        }
}

TEST_F(HullUnitsTest, a_horse_hides_nobody_close_behind_it) {
    add("hussar", {50, 30}), add("pikeman", {50, 28.5f});  // its head is to the south, where the eye is
    add("hussar", {50, 60}), add("pikeman", {50.5f, 60});
    for (int i = 0; i < 120; ++i) show();
    const auto way = [&](int32_t a, int32_t b) { return next.position(b) + layer.drawn_spread(b) - next.position(a) - layer.drawn_spread(a); };
    const float beside = way(2, 3).x, behind = -way(0, 1).z - 0.9f;  // from its croup
    EXPECT_GT(beside, 0.7f);
    EXPECT_GT(behind, beside + 0.2f);
}

TEST_F(HullUnitsTest, catapults_that_crowd_in_a_fight_are_drawn_beside_each_other) {
    constexpr float WIDE_M = 1.9f, TOUCHING_M = 0.4f;
    for (int i = 0; i < 6; ++i) add("catapult", {50 + 0.6f * float(i), 30});
    for (int i = 0; i < 120; ++i) show();
    for (int32_t slot = 1; slot < 6; ++slot)
        EXPECT_GT(0.6f + layer.drawn_spread(slot).x - layer.drawn_spread(slot - 1).x, WIDE_M - TOUCHING_M) << slot;
}

TEST_F(HullUnitsTest, machines_come_to_rest_and_planes_fly_on_apart) {
    Buildings &b = next.buildings;
    b.alive = {1}, b.type = {content->buildings().index_of("wall")}, b.position = {{53, 20}}, b.look = {4};
    for (const float z : {19.0f, 20.5f, 22.0f}) {
        const int32_t ram = add("siege_ram", {49.2f, z});
        next.facing[size_t(ram)] = 1.57f, next.target[size_t(ram)] = building_target(0);
        does(ram, Anim::ATTACK);
    }
    add("bomber", {50, 50}), add("bomber", {50, 50.5f}), add("heavy_tank", {50, 50});
    for (int i = 0; i < 120; ++i) show();
    const auto drawn = [&](int32_t slot) { return next.position(slot) + layer.drawn_spread(slot); };
    EXPECT_GT(drawn(1).z - drawn(0).z, 2.0);
    EXPECT_GT(drawn(2).z - drawn(1).z, 2.0);
    for (const int32_t ram : {0, 1, 2}) EXPECT_LT(drawn(ram).x, 49.5f);  // none goes through the wall
    EXPECT_GT(drawn(3).distance_to(drawn(4)), 4.0f);
    EXPECT_EQ(layer.drawn_spread(5), Vec2());  // a tank below them has the ground to itself
    std::vector<Vec2> before;
    for (int32_t slot = 0; slot < 6; ++slot) before.push_back(drawn(slot));
    show();
    for (const int32_t slot : {0, 1, 2, 5}) EXPECT_EQ(drawn(slot), before[size_t(slot)]) << slot;
    for (const int32_t plane : {3, 4}) EXPECT_NEAR(drawn(plane).distance_to(before[size_t(plane)]), 1.2, 0.5);
}

TEST_F(HullUnitsTest, a_ship_takes_its_time_to_sink) {
    const int32_t ship = add("galleon", {50, 30});
    show();
    kill(ship);
    float last = records("hull_galleon")[UnitRecord::PLACE_Y];
    for (int i = 0; i < 50; ++i) {
        show();
        ASSERT_EQ(records("hull_galleon").size(), 20u) << i;
        const float now = records("hull_galleon")[UnitRecord::PLACE_Y];
        EXPECT_LE(now, last);
        EXPECT_GT(now, last - 0.25f);  // nothing drops out of sight
        last = now;
    }
    for (int i = 0; i < 30; ++i) show();
    EXPECT_TRUE(records("hull_galleon").empty());
}

TEST_F(HullUnitsTest, wrecks_stay_as_they_were_whoever_takes_their_slot) {
    const int32_t tank = add("medium_tank", {50, 30}), enemy = add("medium_tank", {60, 30}, 1);
    add("medium_tank", {50, 30.5f});
    next.unit_order[0] = ATTACK, next.target[0] = enemy;
    for (int i = 0; i < 12; ++i) show();
    const float turret = records("hull_medium_tank")[UnitRecord::THIRD];
    EXPECT_NEAR(turret, 1.5708, 0.1);    // it looks south and shoots to the east, on its left
    const float place = records("hull_medium_tank")[UnitRecord::PLACE_Z];
    kill(tank);
    show();
    next.alive[0] = 1, next.generation[0] = 2, next.health_fraction[0] = 1, next.x[0] = 40;
    does(tank, Anim::IDLE);
    for (int i = 0; i < 5; ++i) show();
    const std::vector<float> all = records("hull_medium_tank");
    ASSERT_EQ(all.size(), 80u);
    EXPECT_EQ(all[60 + UnitRecord::THIRD], turret);
    EXPECT_NEAR(all[60 + UnitRecord::PLACE_Z], place, 1e-3);
    EXPECT_GT(all[60 + UnitRecord::STAMP], 1.0f);
}

TEST_F(HullUnitsTest, a_turret_swings_step_by_step_and_a_walker_turns_whole) {
    add("medium_tank", {50, 30}), add("walker", {50, 10});
    add("hoplite", {60, 30}, 1);
    show();
    next.unit_order[0] = ATTACK, next.target[0] = 2;
    next.facing[1] = 1.0f, next.animation[1] = Anim::WALK;
    show();
    EXPECT_NEAR(records("hull_medium_tank")[UnitRecord::THIRD], 0.16, 1e-5);
    EXPECT_NEAR(std::fmod(records("hull_medium_tank")[UnitRecord::CLIP], 1.0f), 0.5 + 0.45 * 0.16 / M_PI, 1e-5);
    EXPECT_NEAR(records("hull_walker")[UnitRecord::TURNED], 0.12, 1e-5);
    happens(EventKind::ATTACKED, 0, 2);
    show();
    EXPECT_NEAR(records("hull_medium_tank")[UnitRecord::THIRD], 1.5708, 1e-3);  // it never shoots sideways
}

TEST_F(HullUnitsTest, a_turret_rests_while_its_enemy_is_straight_ahead) {
    for (const char *id : {"medium_tank", "missile_launcher"}) {  // one model looks the other way
        const int32_t slot = add(id, {50, 20}), enemy = add("hoplite", {50, 30}, 1);
        next.unit_order[size_t(slot)] = ATTACK, next.target[size_t(slot)] = enemy;
        for (int i = 0; i < 3; ++i) show();
        EXPECT_NEAR(records(std::string("hull_") + id)[UnitRecord::THIRD], 0, 0.05) << id;
    }
}

TEST_F(HullUnitsTest, an_engine_has_come_round_when_it_shoots) {
    const int32_t catapult = add("catapult", {50, 30}), enemy = add("hoplite", {50, 10}, 1);  // behind it
    show();
    does(catapult, Anim::ATTACK);
    next.unit_order[size_t(catapult)] = ATTACK, next.target[size_t(catapult)] = enemy;
    happens(EventKind::SWING, catapult, enemy, next.step + 5);
    for (int i = 0; i < 5; ++i) show();
    const std::vector<float> all = records("machine_body_catapult");
    EXPECT_NEAR(std::abs(std::atan2(all[UnitRecord::X_X], all[UnitRecord::Z_X])), M_PI, 0.01);
}

TEST_F(HullUnitsTest, a_chariot_looks_where_it_goes) {
    add("chariot", {50, 30});
    show();
    for (int i = 1; i <= 7; ++i) {  // round, as fast as the match turns it
        next.facing[0] = 0.45f * float(i);
        next.x[0] += 0.7f * std::sin(next.facing[0]), next.z[0] += 0.7f * std::cos(next.facing[0]);
        does(0, Anim::WALK);
        show();
        const std::vector<float> all = records("machine_body_chariot");
        const double drawn = std::atan2(all[UnitRecord::X_X], all[UnitRecord::Z_X]);
        EXPECT_GT(std::cos(drawn - next.facing[0]), std::cos(0.35)) << i;
    }
}

TEST_F(HullUnitsTest, an_engine_turns_to_whom_it_will_hit_next) {
    const int32_t catapult = add("catapult", {50, 30}), fallen = add("hoplite", {50, 10}, 1), next_one = add("hoplite", {50, 50}, 1);
    does(catapult, Anim::ATTACK);
    happens(EventKind::ATTACKED, catapult, fallen);
    for (int i = 0; i < 20; ++i) show();
    happens(EventKind::SWING, catapult, next_one, next.step + 5);
    for (int i = 0; i < 5; ++i) show();
    const std::vector<float> all = records("machine_body_catapult");
    EXPECT_NEAR(std::atan2(all[UnitRecord::X_X], all[UnitRecord::Z_X]), 0.0, 0.01);
}

TEST_F(HullUnitsTest, a_throwing_arm_comes_down_though_the_fight_is_over) {
    const int32_t catapult = add("catapult", {50, 20});
    does(catapult, Anim::ATTACK);
    happens(EventKind::SWING, catapult, -1, 3);
    for (int i = 0; i < 2; ++i) show();
    happens(EventKind::ATTACKED, catapult);
    show();
    does(catapult, Anim::WALK);
    for (const Anim shown : {Anim::ATTACK, Anim::ATTACK, Anim::WALK}) {
        for (int i = 0; i < 10; ++i) show();
        EXPECT_EQ(records("machine_arm_catapult")[UnitRecord::CLIP], float(shown));
    }
    // Called away before it lets go, it throws nothing.
    does(catapult, Anim::ATTACK);
    happens(EventKind::SWING, catapult, -1, next.step + 4);
    show();
    does(catapult, Anim::WALK);
    for (int i = 0; i < 8; ++i) {
        show();
        EXPECT_EQ(records("machine_arm_catapult")[UnitRecord::CLIP], float(Anim::WALK)) << i;
    }
}

TEST_F(HullUnitsTest, who_has_killed_somebody_does_not_turn_to_the_next_one_in_his_slot) {
    const int32_t walker = add("walker", {50, 10}), enemy = add("hoplite", {60, 10}, 1);
    does(walker, Anim::ATTACK);
    show();
    const float facing = records("hull_walker")[UnitRecord::X_X];
    happens(EventKind::ATTACKED, walker, enemy);
    next.generation[size_t(enemy)] = 2, next.x[size_t(enemy)] = 40;  // he dies of it, and another is born in the same step
    show();
    EXPECT_EQ(records("hull_walker")[UnitRecord::X_X], facing);
}

// Else they jump whenever it turns, the farther from the map's corner the more.
TEST_F(HullUnitsTest, wheels_and_legs_go_by_the_way_not_by_the_place) {
    add("medium_tank", {40, 30}), add("catapult", {50, 30}), add("trade_cart", {60, 30});
    show();
    const auto gone = [&](const char *name) { return records(name)[UnitRecord::TINT]; };
    for (int i = 1; i <= 10; ++i) {
        for (size_t unit = 0; unit < 3; ++unit) next.facing[unit] = 0.1f * float(i), next.z[unit] += 0.25f;
        show();
        for (const char *name : {"hull_medium_tank", "machine_body_catapult", "machine_body_trade_cart"}) EXPECT_NEAR(gone(name), 0.25 * i, 1e-4) << name;
    }
}

TEST_F(HullUnitsTest, a_ram_is_drawn_in_its_eight_parts_until_its_later_model_comes) {
    Portions::hold_back([](std::string_view path) { return path.find("machines/battering_ram") != path.npos; });
    const int32_t ram = add("battering_ram", {50, 20});
    next.facing[size_t(ram)] = 1.0f;
    does(ram, Anim::ATTACK);
    show();
    const std::vector<float> fixed = records("machine_static_cover_frame_rope");
    ASSERT_EQ(fixed.size(), 20u);
    for (const char *part : {"log", "wheel_front_left", "wheel_front_right", "wheel_rear_left", "wheel_rear_right"})
        EXPECT_EQ(records(part), fixed) << part;
    EXPECT_EQ(layer.metrics()["machine_binding"]["source_parts"].integer(), 8);
    Portions::hold_back();
    show();
    show();
    EXPECT_EQ(layer.find<Batch>("log"), nullptr);
    EXPECT_EQ(records("machine_body_battering_ram").size(), 20u);
}

TEST_F(HullUnitsTest, far_ships_are_drawn_in_their_lighter_form) {
    add("battleship", {50, 30});
    show();
    Camera camera;
    for (const double away : {45.0, 51.0}) {
        camera.transform.origin = Vec3{50, map.water_surface[0], 30 + away};
        layer.render(0.1, &camera);
        EXPECT_EQ(records("hull_battleship").empty(), away > 48);
        EXPECT_EQ(records("hull_battleship_far").empty(), away < 48);
    }
}

// A match on a map of its own, seen and clicked through a window.
struct PickingTest : testing::Test {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    WorldSettings settings;
    Match *match = nullptr;
    ScreenPicking picking;

    PickingTest() {
        settings.players.resize(2);
        for (SeatEntry &seat : settings.players) seat.kind = "human";
        settings.bare = true;
    }
    void show(const MapData &map, World world) {
        world.fog.refresh(world);
        auto made = std::make_unique<Match>();
        made->parameters["view"] = "full";
        made->start(map, std::move(world));
        match = &stage.root().add(std::move(made));
        match->paused = true;
        match->camera->focus_position({64, 0, 64});
        stage.frame(0.0);
        picking.configure(0, match->presentation.projection(), match->map, Content::shipped());
        picking.set_snapshot(match->current);
    }
    PickResult click(Vec3 place) { return match->orders->pick(match->camera->screen_of(place)); }
};

TEST_F(PickingTest, a_click_on_any_part_of_a_hull_finds_it) {
    MapData map = flat_map(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{int(MapData::DEEP), 0, 0, 31, 63}}}});
    map.water_surface = map.height;
    for (size_t i = 0; i < map.height.size(); ++i)
        if (map.terrain[i] == MapData::DEEP) map.height[i] -= 4;
    World world = World::create(map, settings);
    const struct {
        const char *id;
        Vec2 at;
        float facing;
    } HULLS[] = {{"battleship", {50, 64}, 0.0f}, {"battleship", {52, 64}, 0.0f}, {"war_galley", {44, 56}, 1.0f}, {"reed_boat", {40, 68}, 2.2f},
                 {"heavy_tank", {74, 64}, 0.4f}, {"missile_launcher", {84, 58}, 1.57f}, {"bomber", {66, 70}, 0.0f}};
    for (const auto &hull : HULLS) world.facing[size_t(world.spawn(0, hull.id, hull.at))] = hull.facing;
    show(map, std::move(world));
    for (int32_t slot = 0; slot < int32_t(std::size(HULLS)); ++slot) {
        const auto &hull = HULLS[slot];
        SCOPED_TRACE(hull.id);
        const Vec3 size = Hulls::item(hull.id)->dims * (DrawScale::DRAW_SCALE * Hulls::hull_scale(hull.id));
        const Vec3 feet = *match->presentation.projection().unit_position(slot);
        EXPECT_EQ(feet.y > 8, hull.id == std::string("bomber"));  // it flies
        const auto part = [&](double ahead, double left, double up) {
            return feet + Transform::turned_y(hull.facing).point({left * size.z, up * size.y, ahead * size.x});
        };
        for (const Vec3 place :
             {part(0, 0, 0.5), part(0.45, 0, 0.5), part(-0.45, 0, 0.5), part(0, 0.45, 0.5), part(0, -0.45, 0.5), part(0, 0, 0.95)}) {
            const PickResult found = click(place);
            EXPECT_EQ(found.kind, PickResult::Kind::UNIT);
            EXPECT_EQ(found.slot, slot);
        }
        EXPECT_NE(click(part(0.7, 0, 0.0)).kind, PickResult::Kind::UNIT);  // the water before its bow
    }
}

TEST_F(PickingTest, horses_and_machines_are_clicked_from_end_to_end) {
    World world = World::create(flat_map(Value::Dict{{"flat", 64}}), settings);
    const char *const IDS[] = {"knight", "catapult"};
    for (const char *id : IDS) world.facing[size_t(world.spawn(0, id, {id[0] == 'k' ? 60.0f : 70.0f, 64}))] = 1.2f;
    show(flat_map(Value::Dict{{"flat", 64}}), std::move(world));
    for (int32_t slot = 0; slot < 2; ++slot)
        for (const double ahead : {-1.3, 0.0, 1.3}) {
            const PickResult found = click(*match->presentation.projection().unit_position(slot) + Transform::turned_y(1.2).point({0, 1, ahead}));
            EXPECT_EQ(found.kind, PickResult::Kind::UNIT);
            EXPECT_EQ(found.slot, slot) << ahead;
        }
}

TEST_F(PickingTest, who_is_drawn_beside_his_place_is_clicked_where_he_is_seen) {
    MapData map = flat_map(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{int(MapData::DEEP), 40, 0, 63, 63}}}});
    map.water_surface = map.height;
    for (size_t i = 0; i < map.height.size(); ++i)
        if (map.terrain[i] == MapData::DEEP) map.height[i] -= 4;
    World world = World::create(map, settings);
    for (const char *id : {"axeman", "axeman", "axeman", "knight", "knight", "bomber", "bomber"}) world.spawn(0, id, {60, 64});
    for (const int32_t owner : {0, 1}) world.spawn(owner, "battleship", {100, 56.0f + float(owner) * 20});  // broadside against each other
    show(map, std::move(world));
    match->paused = false;
    match->turbo = 1;
    for (int i = 0; i < 80; ++i) stage.frame(0.0);
    match->paused = true;
    picking.set_snapshot(match->current);
    CameraProjection &eye = match->presentation.projection();
    double farthest = 0.0;
    for (int32_t slot = 0; slot < 8; ++slot) {
        const Vec3 feet = *eye.unit_position(slot);
        farthest = std::max(farthest, double(feet.ground().distance_to(match->current->position(slot))));
        const double length = slot < 7 ? 0.0 : 0.4 * Hulls::drawn_length("battleship");
        for (const double ahead : {-length, length}) {
            const Vec3 place = feet + Transform::turned_y(eye.unit_facing(slot).value_or(match->current->facing[size_t(slot)])).point({0, 1, ahead});
            const PickResult found = click(place);
            ASSERT_EQ(found.kind, PickResult::Kind::UNIT) << slot;
            EXPECT_TRUE(found.slot == slot || picking.body(slot)->contains(eye.screen_of(place))) << slot;  // another may stand before him
        }
    }
    EXPECT_GT(farthest, 5.0);  // a plane
}

// A bush is clicked on its berries and a tree on its crown: the ground behind them lies farther away than they reach.
TEST_F(PickingTest, a_click_on_the_top_of_a_bush_or_a_tree_finds_it) {
    const MapData map = flat_map(Value::Dict{
        {"flat", 64}, {"cells", Value::List{Value::List{3, 38, 32, 40, 34}}}, {"sites", Value::List{Value::List{"forage", 64, 64, 900}}}});
    World world = World::create(map, settings);
    world.spawn(0, "gatherer", {60, 70});
    show(map, std::move(world));
    for (const auto &[part, kind] : {std::pair{Vec3{0, 1, -2}, PickResult::Kind::SITE}, {Vec3{0, 0, 2.4f}, PickResult::Kind::SITE}, {Vec3{0, 0, -7}, PickResult::Kind::NONE}, {Vec3{14, 5, 2}, PickResult::Kind::FOREST}})
        EXPECT_EQ(click(Vec3{64, map.height[0], 64} + part).kind, kind) << part.z;
}

// People begin at the side of the wood that was clicked.
TEST_F(PickingTest, a_crown_means_its_own_tree) {
    const MapData map = flat_map(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{3, 28, 30, 28, 30}, Value::List{3, 28, 33, 28, 33}}}});
    World world = World::create(map, settings);
    world.spawn(0, "gatherer", {60, 70});
    show(map, std::move(world));
    const int32_t first = 33 * 64 + 28;  // the ground behind its crown belongs to the other one
    EXPECT_EQ(click(TreeAssets::place(map, first).origin + Vec3{0, 5, 0}).cell, first);
}

TEST_F(PickingTest, a_bush_behind_trees_is_clicked_only_where_it_is_seen) {
    const MapData map = flat_map(Value::Dict{
        {"flat", 64}, {"cells", Value::List{Value::List{3, 30, 33, 33, 35}}}, {"sites", Value::List{Value::List{"forage", 64, 60, 900}}}});
    World world = World::create(map, settings);
    world.spawn(0, "gatherer", {60, 56});
    show(map, std::move(world));
    for (const auto &[place, kind] : {std::pair{Vec3{63, 4, 67}, PickResult::Kind::FOREST}, {Vec3{64, 1, 59}, PickResult::Kind::SITE}})
        EXPECT_EQ(click(place + Vec3{0, map.height[0], 0}).kind, kind) << place.z;
}

TEST_F(PickingTest, a_bush_is_seen_over_a_young_tree) {
    for (const auto &[column, kind] : {std::pair{30, PickResult::Kind::SITE}, {31, PickResult::Kind::FOREST}}) {  // a young birch, a spruce
        Value::Dict land{{"flat", 64}, {"cells", Value::List{Value::List{3, column, 33, column, 33}}}};
        const double x = TreeAssets::place(flat_map(land), 33 * 64 + column).origin.x;
        land["sites"] = Value::List{Value::List{"forage", x, 61, 900}};
        const MapData map = flat_map(land);
        World world = World::create(map, settings);
        world.spawn(0, "gatherer", {54, 60});
        show(map, std::move(world));
        EXPECT_EQ(click({x, map.height[0] + 1.0, 61}).kind, kind) << column;
    }
}

TEST_F(PickingTest, a_mine_before_a_wall_hides_its_foot) {
    const MapData map = flat_map(Value::Dict{{"flat", 64}, {"sites", Value::List{Value::List{"gold", 57, 55.3, 900}}}});
    World world = World::create(map, settings);
    world.add_content_building(0, "settlement", 24 * 64 + 28);
    show(map, std::move(world));
    const double wall = match->presentation.projection().building_boxes()->entries.at(0).box.high.z;
    for (const auto &[place, kind] : {std::pair{Vec3{57, 1.6f, 54.6f}, PickResult::Kind::SITE},
                                      {Vec3{57, 2.9f, wall}, PickResult::Kind::BUILDING},
                                      {Vec3{53, 0.5f, wall}, PickResult::Kind::BUILDING}})
        EXPECT_EQ(click(place + Vec3{0, map.height[0], 0}).kind, kind) << place.x << " " << place.y;
}

TEST_F(PickingTest, people_are_sent_to_the_tree_that_hides_a_wall) {
    const int32_t pine = 28 * 64 + 28;
    const MapData map = flat_map(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{3, 28, 28, 28, 28}}}});
    World world = World::create(map, settings);
    world.add_content_building(0, "settlement", 24 * 64 + 28);
    Selection citizen;
    citizen.units = {world.ref(world.spawn(0, "gatherer", {70, 60}))};
    show(map, std::move(world));
    match->orders->select(citizen);
    const Vec3 crown = TreeAssets::place(map, pine).origin + Vec3{0, 5, 0};
    for (const auto &[place, action] : {std::pair{crown, Action::GATHER},
                                        {crown + Vec3{4, 0, 0}, Action::MOVE},
                                        {crown + Vec3{0, 6, 0}, Action::MOVE}}) {
        const Point at = match->camera->screen_of(place);
        EXPECT_EQ(match->orders->pick(at).kind, PickResult::Kind::BUILDING) << "the town can't be chosen there";
        EXPECT_EQ(match->orders->intent(at)->type, action) << place.x << " " << place.y;
    }
}

// One scene in which things stand before and behind each other: what a left click chooses there, and what a right click
// tells each of three people to do.
TEST_F(PickingTest, each_finds_what_he_asks_for_before_and_behind_the_rest) {
    using enum PickResult::Kind;
    const auto cell = [](double x, double z) { return int(z / 2) * 64 + int(x / 2); };
    Value::List wood, sites;
    for (const auto &[x, z] : {std::pair{13, 31}, {15, 61}, {33, 57}, {37, 57}, {35, 55}}) wood.push_back(Value::List{3, x / 2, z / 2, x / 2, z / 2});
    for (const auto &[x, z] : {std::pair{18, 32}, {34, 19}, {54, 21}}) sites.push_back(Value::List{"gold", x, z, 900});
    sites.push_back(Value::List{"forage", 77, 57, 900});
    const MapData map = flat_map(Value::Dict{{"flat", 64}, {"cells", wood}, {"sites", sites}});
    World world = World::create(map, settings);
    const auto build = [&](int32_t owner, const char *id, double x, double z) { return world.add_content_building(owner, id, cell(x, z)); };
    build(1, "barracks", 14, 26);
    for (const double x : {34, 94}) build(0, "granary", x, 26);
    for (const double x : {54, 74}) build(0, "house", x, 26);
    for (const double x : {74, 94}) world.building_state.progress[size_t(build(0, "house", x, 21))] = 0.0f;
    build(0, "market", 14, 56);
    build(0, "house", 74, 56);
    std::vector<Selection> people(3);
    const char *const KINDS[] = {"gatherer", "axeman", "trade_cart"};
    for (size_t i = 0; i < 3; ++i) people[i].units = {world.ref(world.spawn(0, KINDS[i], {float(100 + 4 * i), 110}))};
    for (const Vec2 at : {Vec2{14, 34.1f}, Vec2{40, 64}, Vec2{54, 60}}) world.spawn(0, "swordsman", at);
    world.spawn(1, "swordsman", {54, 58.8f});
    show(map, std::move(world));

    struct Case {
        const char *name;
        Vec2 ground;  // that the pointer would meet if nothing stood on it
        PickResult::Kind chosen;
        Action citizen, soldier, trader;
    };
    using enum Action;
    for (const Case &c : {Case{"an enemy's wall", {12, 24}, BUILDING, ATTACK, ATTACK, ATTACK},
                          {"an enemy's wall behind one's own people", {14, 30.5f}, UNIT, ATTACK, ATTACK, ATTACK},
                          {"an enemy's wall behind a tree", {13, 28}, BUILDING, ATTACK, ATTACK, ATTACK},
                          {"an enemy's wall behind a mine", {17, 29}, SITE, GATHER, MOVE, MOVE},
                          {"an enemy behind one's own people", {54, 57}, UNIT, ATTACK, ATTACK, ATTACK},
                          {"an enemy over the heads of one's own people", {54, 55}, UNIT, ATTACK, ATTACK, ATTACK},
                          {"a house", {54, 26}, BUILDING, MOVE, MOVE, MOVE},
                          {"a mine behind a house", {54, 23}, BUILDING, GATHER, MOVE, MOVE},
                          {"a mine behind a granary", {33, 20}, BUILDING, FARM, MOVE, MOVE},
                          {"a foundation behind a house", {74, 21}, BUILDING, HELP, MOVE, MOVE},
                          {"a foundation behind a granary", {94, 21}, BUILDING, HELP, MOVE, MOVE},
                          {"a granary", {94, 26}, BUILDING, FARM, MOVE, MOVE},
                          {"a market", {17, 56}, BUILDING, MOVE, MOVE, TRADE_ROUTE},
                          {"a market behind a tree", {14, 56}, BUILDING, GATHER, MOVE, TRADE_ROUTE},
                          {"a gap with trees on three sides", {35, 57}, FOREST, GATHER, MOVE, MOVE},
                          {"the meadow beside it", {35, 61}, NONE, MOVE, MOVE, MOVE},
                          {"a bush beside a house", {77, 54}, SITE, GATHER, MOVE, MOVE}}) {
        SCOPED_TRACE(c.name);
        match->camera->focus_position(on_ground(c.ground));
        stage.frame(0.0);
        const Point at = match->camera->screen_of(on_ground(c.ground, map.height[0]));
        EXPECT_EQ(match->orders->pick(at).kind, c.chosen);
        const Action told[] = {c.citizen, c.soldier, c.trader};
        for (size_t i = 0; i < 3; ++i) {
            match->orders->select(people[i]);
            EXPECT_EQ(match->orders->intent(at)->type, told[i]) << KINDS[i];
        }
    }
}
