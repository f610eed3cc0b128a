#include "drawn_units.h"

#include <cmath>

#include "view/battle/battle_layer.h"
#include "view/battle/shot_art_offsets.h"

using Origin = Timeline::Origin;
using W = WeaponWords;

// Two sides on a level map; the player sees everything east of 32 m.
struct Battle : DrawnUnits {
    Timeline timeline;

    Battle() { timeline.setup(0, content); }
    StepEvent &tell(EventKind kind, int32_t slot, Vec2 position) {
        StepEvent event;
        event.kind = event.raw.kind = kind;
        event.subject = {slot, slot < 0 ? 0 : next.generation[size_t(slot)]};
        event.position = event.raw.position = position;
        next.events.push_back(event);
        return next.events.back();
    }
    void attack(int32_t slot, int32_t victim) { tell(EventKind::ATTACKED, slot, next.position(victim)).raw.target = victim; }
    void hurt(int32_t slot) { next.health_fraction[size_t(slot)] -= 0.1f; }
    void consume() { timeline.consume(step()); }
};

TEST_F(Battle, guns_are_seen_to_shoot_although_they_strike_at_once) {
    const int32_t musketeer = add("musketeer", {35, 20}), victim = add("hoplite", {60, 20}, 1);
    next.step = 98;
    consume();
    attack(musketeer, victim);
    hurt(victim);
    consume();
    ASSERT_EQ(timeline.shots.size(), 1u);
    const Timeline::Shot &shot = timeline.shots[0];
    EXPECT_EQ(shot.birth, 100);
    EXPECT_EQ(shot.due, 102);  // 25 m at 140 m/s
    EXPECT_EQ(shot.source_origin, Origin::MUZZLE);
    EXPECT_GT(shot.launch.x, 35.5f);
    EXPECT_EQ(timeline.hits.size(), 1u);
    EXPECT_TRUE(timeline.blows.empty());

    attack(musketeer, victim);
    tell(EventKind::MISS, musketeer, {62, 24});
    consume();
    EXPECT_EQ(timeline.shots.at(1).to, (Vec2{62, 24}));
}

TEST_F(Battle, who_wades_shoots_and_is_hit_that_much_lower) {
    const int32_t musketeer = add("musketeer", {35, 20}), victim = add("hoplite", {60, 20}, 1);
    for (const double depth : {0.0, 1.0}) {
        timeline.wading_depth = [&](int32_t slot) { return slot == musketeer ? depth : depth / 2; };
        attack(musketeer, victim);
        consume();
    }
    ASSERT_EQ(timeline.shots.size(), 2u);
    EXPECT_NEAR(timeline.shots[0].source_height - timeline.shots[1].source_height, 1.0, 1e-9);
    EXPECT_NEAR(timeline.shots[0].target_height - timeline.shots[1].target_height, 0.5, 1e-9);
}

TEST_F(Battle, what_the_match_flies_is_told_by_it_alone) {
    const int32_t archer = add("archer", {40, 20}), victim = add("hoplite", {48, 20}, 1);
    attack(archer, victim);
    for (const int32_t due : {1, 2}) {
        StepEvent &shot = tell(EventKind::SHOT, archer, {40, 20});
        shot.raw.to = {48, 20}, shot.raw.due_step = due;
    }
    StepEvent &unseen = tell(EventKind::SHOT, archer, {40, 20});
    unseen.raw.to = {20, 20}, unseen.raw.due_step = 9;
    consume();
    ASSERT_EQ(timeline.shots.size(), 1u);  // the first lands in its own step, the last in the dark
    EXPECT_EQ(timeline.shots[0].due, 2);
    EXPECT_EQ(timeline.observed.malformed, 1);
    EXPECT_TRUE(timeline.blows.empty());
    consume();
    consume();
    while (next.step < 6) consume();
    EXPECT_EQ(timeline.shots.size(), 1u);
    consume();  // the fifth step after it has landed
    EXPECT_TRUE(timeline.shots.empty());
}

TEST_F(Battle, ships_fire_over_the_rail_with_all_their_guns) {
    const int32_t galleon = add("galleon", {40, 20}), trireme = add("trireme", {40, 40});
    timeline.ahead.assign(2, Vec2{0, 1});  // both show their sides
    for (const int32_t ship : {galleon, trireme}) {
        StepEvent &shot = tell(EventKind::SHOT, ship, next.position(ship));
        shot.raw.to = next.position(ship) + Vec2{16, 0}, shot.raw.due_step = 9, shot.raw.id = ship == galleon ? "naval_cannon" : "naval_bow";
    }
    consume();
    ASSERT_EQ(timeline.shots.size(), 2u);
    for (const Timeline::Shot &shot : timeline.shots) {
        const Timeline::Kind &kind = *timeline.kind_of(shot.shooter);
        EXPECT_GT(shot.launch.x, 40 + 0.8 * kind.half_width);
        EXPECT_LT(shot.launch.x, 40 + kind.half_width);
    }
    EXPECT_GT(timeline.shots[0].guns(), 1);
    EXPECT_EQ(timeline.shots[0].next_gun.x, 0.0f);  // along its side
    EXPECT_EQ(timeline.shots[1].guns(), 1);
}

TEST_F(Battle, fire_at_planes_goes_up_to_them) {
    const int32_t gun = add("flak_halftrack", {40, 20}), plane = add("bomber", {48, 20}, 1);
    attack(gun, plane);
    consume();
    attack(gun, plane);
    tell(EventKind::MISS, gun, {50, 20});
    consume();
    ASSERT_EQ(timeline.shots.size(), 2u);
    EXPECT_EQ(timeline.shots[0].target_height, Timeline::FLIGHT_HEIGHT);
    EXPECT_EQ(timeline.shots[1].target_height, Timeline::UNIT_BODY_CENTRE);
    ASSERT_EQ(timeline.blasts.size(), 2u);
    EXPECT_EQ(timeline.blasts[0].height, Timeline::FLIGHT_HEIGHT);
    EXPECT_NEAR(timeline.blasts[1].height, 7.2, 1e-9);
    EXPECT_EQ(timeline.blasts[0].step, timeline.shots[0].due);
}

TEST_F(Battle, blows_show_on_the_near_side_and_only_once) {
    const int32_t striker = add("axeman", {40, 20}), knight = add("man_at_arms", {42, 20}, 1), far_archer = add("archer", {50, 20}, 1);
    attack(striker, knight);
    hurt(knight);
    hurt(far_archer);
    StepEvent &at_house = tell(EventKind::ATTACKED, striker, {50, 20});
    at_house.raw.target = building_target(0);
    consume();  // health can't have dropped before the first step
    attack(striker, knight);
    hurt(knight);
    hurt(far_archer);
    consume();
    ASSERT_EQ(timeline.blows.size(), 3u);
    EXPECT_NEAR(timeline.blows[0].at.x, 42 - 0.32, 1e-4);
    EXPECT_TRUE(timeline.blows[0].is_spark);
    EXPECT_NEAR(timeline.blows[1].at.x, 40 + 1.4, 1e-4);
    EXPECT_FALSE(timeline.blows[1].is_spark);
    ASSERT_EQ(timeline.hits.size(), 1u);
    EXPECT_EQ(timeline.hits[0].position, (Vec2{50, 20}));
}

TEST_F(Battle, machines_leave_wrecks_even_when_somebody_takes_their_place) {
    const int32_t tank = add("heavy_tank", {40, 20}, 1), plane = add("fighter", {44, 20}, 1);
    add("archer", {46, 20});
    consume();
    tell(EventKind::UNIT_DIED, tank, {40, 20});
    tell(EventKind::UNIT_DIED, plane, {44, 20});
    tell(EventKind::UNIT_DIED, 2, {46, 20});
    ++next.generation[size_t(tank)];
    next.type[size_t(tank)] = content->units().index_of("axeman");
    consume();
    ASSERT_EQ(timeline.blasts.size(), 2u);
    EXPECT_TRUE(timeline.blasts[0].lies);
    EXPECT_EQ(timeline.blasts[0].step, 2);
    EXPECT_EQ(timeline.blasts[1].step, 2 + 15);
    next.step = 2 + 15 + 90 - 1;
    consume();
    EXPECT_EQ(timeline.blasts.size(), 2u);
    consume();
    EXPECT_EQ(timeline.blasts.size(), 1u);
    next.step = 2 + 280;
    consume();
    EXPECT_TRUE(timeline.blasts.empty());
}

TEST_F(Battle, a_full_list_refuses_and_counts) {
    const int32_t archer = add("archer", {40, 20});
    for (size_t i = 0; i <= Timeline::LIMIT; ++i) {
        StepEvent &shot = tell(EventKind::SHOT, archer, {40, 20});
        shot.raw.to = {48, 20}, shot.raw.due_step = 9;
    }
    consume();
    EXPECT_EQ(timeline.shots.size(), Timeline::LIMIT);
    EXPECT_EQ(timeline.observed.overflow, 1);
}

TEST(BattleTimeline, missiles_fly_in_arcs_of_their_own) {
    struct Case {
        const char *weapon;
        float metres;
        double middle;  // above the straight line from 0 to 2 m, half way
    };
    for (const Case &c : {Case{"bow", 20, 3.2 * 1.7}, Case{"bow", 2, 0.6 * 1.7}, Case{"artillery", 100, 4 * 2.2}, Case{"laser", 20, 0},
                          Case{"torpedo", 20, 0}, Case{"bomb", 20, 0.5 - 1}}) {
        SCOPED_TRACE(c.weapon);
        Timeline::Shot shot;
        shot.to = {c.metres, 0}, shot.birth = 10, shot.due = 20, shot.weapon = &W::of(c.weapon);
        EXPECT_EQ(Timeline::arc(shot, 0.5, 0, 2), (Vec3{0, 0, 0}));
        EXPECT_NEAR(Timeline::arc(shot, 1.5, 0, 2).y, 1 + c.middle, 1e-6);
        EXPECT_EQ(Timeline::arc(shot, 9, 0, 2), (Vec3{c.metres, 2, 0}));
    }
}

TEST(ShotArt, towers_shoot_from_below_their_top) {
    EXPECT_NEAR(ShotArt::muzzle("tower", 2).height, 7.512, 1e-9);
    EXPECT_NEAR(ShotArt::muzzle("tower", 7).height, 8.208, 1e-9);  // as in its first look
    EXPECT_EQ(ShotArt::muzzle("fortress", 2).height, ShotArt::FALLBACK_HEIGHT);
}

TEST(SiegeMachines, swing_to_their_release_and_back) {
    EXPECT_FALSE(SiegeMachines::pose("catapult", -0.91));
    EXPECT_NEAR(SiegeMachines::pose("catapult", -0.1)->angle, -1.15 + 1.7 * 8 / 9, 1e-9);
    EXPECT_NEAR(SiegeMachines::pose("catapult", 0.7)->angle, -1.15, 1e-9);
    EXPECT_NEAR(SiegeMachines::pose("ram", -0.1)->thrust, 0.9 * std::sin(0.25 * 3.14159265 / 0.95), 1e-6);
}

struct BattleDrawn : Battle {
    BattleLayer layer;

    BattleDrawn() { layer.setup(map, content, 0); }
    void show(double fraction = 1.0) {
        layer.consume_snapshot(step());
        draw(fraction);
    }
    void draw(double fraction) {
        layer.set_interpolation(nullptr, fraction);
        layer.render(double(next.step) * DT, nullptr);
    }
    int64_t drawn(const char *batch) const { return layer.metrics().find("instances")->dict().find(batch)->integer(-1); }
    int64_t marks(const char *kind) const { return layer.metrics().find("ground_marks")->dict().find(kind)->integer(-1); }
    StepEvent &miss(int32_t slot, Vec2 at, const char *weapon, const char *ground = "") {
        StepEvent &event = tell(EventKind::MISS, slot, at);
        event.raw.id = weapon, event.raw.reason = ground;
        return event;
    }
};

TEST_F(BattleDrawn, a_shot_appears_with_its_step) {
    const int32_t archer = add("archer", {40, 20});
    StepEvent &shot = tell(EventKind::SHOT, archer, {40, 20});
    shot.raw.to = {48, 20}, shot.raw.due_step = 4;
    show(0.5);
    EXPECT_EQ(drawn("arrow"), 0);
    draw(NAN);  // as 1
    EXPECT_EQ(drawn("arrow"), 1);
    std::fill(next.match.sight[0].edit().begin(), next.match.sight[0].edit().end(), uint8_t(1));
    show();
    EXPECT_EQ(drawn("arrow"), 0);  // the fog has closed over it
    EXPECT_EQ(layer.metrics().find("draw_calls")->integer(), 0);

    layer.setup(map, content, 0);
    EXPECT_EQ(layer.metrics().find("batch_nodes")->integer(), 30);
}

TEST_F(BattleDrawn, a_blow_glints_when_its_step_ends) {
    const int32_t a = add("swordsman", {40, 20}), b = add("knight", {41, 20}, 1);
    tell(EventKind::ATTACKED, a, {41, 20}).raw.target = b;
    show(0.9);
    EXPECT_EQ(drawn("flash"), 0);
    draw(1.0);
    EXPECT_EQ(drawn("flash"), 1);
}

TEST_F(BattleDrawn, dust_rises_from_the_ground_alone) {
    const int32_t plane = add("fighter", {40, 20}), soldier = add("hoplite", {50, 20});
    show();
    hurt(plane);
    show();
    EXPECT_EQ(drawn("dust"), 0);
    EXPECT_GT(drawn("smoke"), 0);
    hurt(soldier);
    show();
    EXPECT_EQ(drawn("dust"), 1);
}

TEST_F(BattleDrawn, an_arrow_points_ahead_until_it_strikes) {
    StepEvent &shot = tell(EventKind::SHOT, add("archer", {40, 20}), {40, 20});
    shot.raw.to = {48, 20}, shot.raw.due_step = 3;
    for (int64_t now = 1; now <= 3; ++now) {
        show();
        const EffectBatch *arrows = layer.find<EffectBatch>("Battlearrow");
        ASSERT_EQ(arrows->count(), 1u) << now;
        EXPECT_LT(arrows->stream->floats()[2], -1.5f) << now;  // its back end lies west of it
    }
}

TEST_F(BattleDrawn, fleets_fight_above_the_water) {
    map.water_surface = map.height;
    for (float &bottom : map.height) bottom -= 6;
    const int32_t ship = add("galleon", {40, 20});
    StepEvent &shot = tell(EventKind::SHOT, ship, {40, 20});
    shot.raw.to = {58, 20}, shot.raw.due_step = 5;
    show();
    const EffectBatch *balls = layer.find<EffectBatch>("Battleball");
    ASSERT_EQ(balls->count(), 1u);
    EXPECT_GT(balls->stream->floats()[7], map.water_surface_metres(0));
}

TEST_F(BattleDrawn, torpedoes_run_and_burst_as_such_in_water_alone) {
    const int32_t submarine = add("submarine", {36, 20}), ship = add("galleon", {58, 20}, 1);
    for (const bool is_land : {false, true}) {
        for (int32_t c = 0; c < map.cell_count(); ++c) map.terrain[size_t(c)] = is_land && map.position(c).x > 40 ? MapData::GRASS : MapData::DEEP;
        attack(submarine, ship);
        show();
        const int64_t due = layer.timeline.shots.back().due;
        while (next.step < due - 2) show();
        EXPECT_EQ(drawn("torpedo"), !is_land);
        EXPECT_EQ(drawn("blast") > 0, !is_land);  // its wake
        while (next.step < due + 1) show();
        EXPECT_EQ(drawn("flash") > 0, is_land);   // fire, or a column of water
        while (!layer.timeline.blasts.empty()) show();
    }
}

TEST_F(BattleDrawn, misses_stay_on_the_ground_for_a_while) {
    const int32_t archer = add("archer", {40, 20});
    miss(archer, {50, 20}, "bow");
    miss(archer, {40, 20}, "bow");    // at his feet
    miss(archer, {52, 20}, "musket");
    miss(archer, {54, 20}, "bow", "water");
    miss(archer, {20, 20}, "bow");    // unseen
    tell(EventKind::SPLASH, archer, {56, 20}).amount = 3;
    tell(EventKind::SPLASH, archer, {58, 20}).amount = 0.5;
    show();
    EXPECT_EQ(marks("stuck_arrow"), 2);
    EXPECT_EQ(marks("splash"), 1);
    EXPECT_EQ(marks("crater"), 2);
    const GroundMarks &ground = *layer.marks;
    EXPECT_EQ(ground.stuck[0].way, (Vec2{1, 0}));
    EXPECT_NEAR(ground.stuck[1].way.length(), 1.0, 1e-5);
    EXPECT_EQ(ground.craters[0].size, 3.0);
    EXPECT_EQ(ground.craters[1].size, 1.2);
    next.step = 1 + 151 - 1;
    show();
    EXPECT_EQ(ground.stuck.size(), 2u);
    show();
    EXPECT_TRUE(ground.stuck.empty());
    EXPECT_EQ(ground.craters.size(), 2u);

    for (size_t i = 0; i <= GroundMarks::STUCK_LIMIT; ++i) miss(archer, {float(40 + double(i) / 100), 20}, "bow");
    show();
    EXPECT_EQ(ground.stuck.size(), GroundMarks::STUCK_LIMIT);
    EXPECT_GT(ground.stuck.front().at.x, 40.0f);
}

TEST_F(BattleDrawn, moving_units_leave_traces) {
    const int32_t tank = add("heavy_tank", {40, 20}), rider = add("horseman", {40, 30}), parked = add("fighter", {50, 40});
    add("archer", {40, 50});
    show();
    EXPECT_TRUE(layer.traces.marks.empty());
    EXPECT_EQ(drawn("blast"), 0);
    for (int i = 0; i < 2; ++i) {
        for (float &x : next.x) x += 0.5f;
        next.x[size_t(parked)] -= 0.5f;
        show();
    }
    const auto count = [&](MoveTraces::Kind kind) {
        return std::count_if(layer.traces.marks.begin(), layer.traces.marks.end(), [&](const MoveTraces::Mark &mark) { return mark.kind == kind; });
    };
    EXPECT_EQ(count(MoveTraces::Kind::DUST), 4);
    EXPECT_EQ(count(MoveTraces::Kind::RUT), 1);  // on even steps
    EXPECT_EQ(drawn("scorch"), 2);
    EXPECT_EQ(drawn("blast"), 4 + 1);            // and the propeller of the parked plane
    ++next.generation[size_t(tank)], ++next.generation[size_t(rider)];
    for (float &x : next.x) x += 0.5f;
    show();
    EXPECT_EQ(count(MoveTraces::Kind::DUST), 4);
}
