#include "drawn_units.h"

#include "engine/ui/stage.h"
#include "play/match.h"
#include "play/screen_picking.h"
#include "view/units/hull_lean.h"
#include "view/units/hull_spread.h"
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
    struct Joined : UnitsLayer {
        Joined() { entered(); }
    } layer;
    SnapshotPtr shown;

    HullUnitsTest() {
        map.water_surface = map.height;
        for (float &height : map.height) height -= 4;
        layer.setup(map, content, 0);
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
    EXPECT_NEAR(std::fmod(records("hull_medium_tank")[UnitRecord::CLIP], 1.0f), 0.95, 1e-5);
    EXPECT_NEAR(records("hull_walker")[UnitRecord::TURNED], 0.12, 1e-5);
}

// The middle, the far end and the top of each, seen through the window.
TEST(HullPicking, a_click_on_any_part_of_a_hull_finds_it) {
    Window window({"", 1280, 720, true});
    Stage stage(window);
    const MapData map = flat_map(Value::Dict{{"flat", 64}});
    WorldSettings settings;
    settings.players.resize(2);
    for (SeatEntry &seat : settings.players) seat.kind = "human";
    settings.bare = true;
    World world = World::create(map, settings);
    for (const char *id : {"heavy_tank", "bomber"}) world.spawn(0, id, {float(id[0] == 'b' ? 50 : 70), 64});
    world.fog.refresh(world);
    auto made = std::make_unique<Match>();
    made->parameters["view"] = "full";
    made->start(map, std::move(world));
    Match &match = stage.root().add(std::move(made));
    match.paused = true;
    match.camera->focus_position({64, 0, 64});
    stage.frame(0.0);
    ScreenPicking picking;
    picking.configure(0, match.presentation.projection(), Content::shipped());
    picking.set_snapshot(match.current);
    for (int32_t slot = 0; slot < 2; ++slot) {
        const std::string id = slot ? "bomber" : "heavy_tank";
        const double height = Hulls::item(id)->dims.y * DrawScale::DRAW_SCALE * Hulls::hull_scale(id);
        const Vec3 feet = *match.presentation.projection().unit_position(slot);
        EXPECT_EQ(feet.y > 8, slot == 1);  // the bomber flies
        for (const Vec3 part : {Vec3{0, height / 2, 0}, Vec3{Hulls::drawn_length(id) * 0.35, height / 2, 0}, Vec3{0, height * 0.9, 0}}) {
            const Point at = match.camera->screen_of(feet + part);
            const std::vector<Ref> found = picking.units_in({at, {1, 1}});
            ASSERT_EQ(found.size(), 1u) << id;
            EXPECT_EQ(found[0].slot, slot);
        }
    }
}

// A bush is clicked on its berries and a tree on its crown: the ground behind them lies farther away than they reach.
TEST(SitePicking, a_click_on_the_top_of_a_bush_or_a_tree_finds_it) {
    Window window({"", 1280, 720, true});
    Stage stage(window);
    const MapData map = flat_map(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{3, 38, 32, 40, 34}}}, {"sites", Value::List{Value::List{"forage", 64, 64, 900}}}});
    WorldSettings settings;
    settings.players.resize(2);
    for (SeatEntry &seat : settings.players) seat.kind = "human";
    settings.bare = true;
    World world = World::create(map, settings);
    world.spawn(0, "gatherer", {60, 70});
    world.fog.refresh(world);
    auto made = std::make_unique<Match>();
    made->parameters["view"] = "full";
    made->start(map, std::move(world));
    Match &match = stage.root().add(std::move(made));
    match.paused = true;
    match.camera->focus_position({64, 0, 64});
    stage.frame(0.0);
    ScreenPicking picking;
    picking.configure(0, match.presentation.projection(), Content::shipped());
    picking.set_snapshot(match.current);
    for (const auto &[part, kind] : {std::pair{Vec3{0, 1, -2}, PickResult::Kind::SITE}, {Vec3{0, 0, 2.4f}, PickResult::Kind::SITE}, {Vec3{0, 0, -7}, PickResult::Kind::NONE}, {Vec3{14, 5, 2}, PickResult::Kind::FOREST}})
        EXPECT_EQ(picking.pick(match.presentation.input_world(), match.camera->screen_of(Vec3{64, map.height[0], 64} + part)).kind, kind) << part.z;
}
