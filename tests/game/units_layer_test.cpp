#include "drawn_units.h"

#include "engine/core/portions.h"
#include "engine/gfx/model_file.h"
#include "view/units/hint_models.h"
#include "view/units/unit_bounds.h"
#include "view/units/unit_props.h"
#include "view/units/units_layer.h"

struct UnitsLayerTest : DrawnUnits {
    JoinedUnits layer;
    SnapshotPtr shown;

    UnitsLayerTest() { layer.set_up(map, content); }
    void show(double alpha = 1.0) {
        const SnapshotPtr before = shown;
        shown = step();
        layer.consume_snapshot(shown);
        draw(before ? before : shown, alpha);
    }
    void draw(const SnapshotPtr &before, double alpha, Camera *camera = nullptr) {
        layer.set_interpolation(before, alpha);
        layer.render(double(shown->step) * DT, camera);
    }
    int64_t number(const char *key) { return layer.metrics().find(key)->integer(); }
    int64_t count(const char *key) { return (*layer.metrics().find("counts"))[key].integer(); }
    // The records of the batch with this name.
    std::vector<float> records(const std::string &name) {
        const Batch *batch = layer.find<Batch>(name);
        return batch ? batch->stream->floats() : std::vector<float>();
    }
    size_t drawn(const std::string &name) { return records(name).size() / InstanceStream::FLOATS; }
};

TEST_F(UnitsLayerTest, a_record_carries_the_last_steps_way_in_its_free_cells) {
    const int32_t slot = add("hoplite", {40, 20});
    show();
    std::vector<float> r = records("body_hoplite");
    ASSERT_EQ(r.size(), 20u);
    for (const UnitRecord::Cell cell : {UnitRecord::MOVED_X, UnitRecord::MOVED_Y, UnitRecord::MOVED_Z, UnitRecord::TURNED, UnitRecord::X_Z})
        EXPECT_EQ(r[cell], 0.0f);
    for (const UnitRecord::Cell cell : {UnitRecord::X_X, UnitRecord::SIZE, UnitRecord::Z_Z}) EXPECT_FLOAT_EQ(r[cell], 1.45f);
    next.x[size_t(slot)] += 1;
    show(0.25);
    r = records("body_hoplite");
    EXPECT_EQ(r[UnitRecord::MOVED_X], 1.0f);
    EXPECT_EQ(r[UnitRecord::PLACE_X], 41.0f);
    EXPECT_NEAR(layer.drawn_position(slot)->x, 40.25, 1e-6);
    next.generation[size_t(slot)] = 2, next.x[size_t(slot)] = 60;  // another one in his slot doesn't slide there
    show();
    EXPECT_EQ(records("body_hoplite")[UnitRecord::MOVED_X], 0.0f);
}

TEST_F(UnitsLayerTest, only_what_the_player_sees_is_drawn) {
    add("axeman", {10, 20}, 0), add("axeman", {10, 20}, 1), add("axeman", {40, 20}, 1);
    next.health_fraction[size_t(add("axeman", {40, 20}))] = 0;
    show();
    EXPECT_EQ(drawn("body_axeman"), 2u);
    EXPECT_EQ(layer.own_body_instances_in_view(), 1);
}

TEST_F(UnitsLayerTest, who_wades_is_hidden_to_the_hips_and_his_marks_lie_on_the_water) {
    for (const auto &[depth, hidden] : {std::pair{0.0f, 0.0f}, {0.8f, 0.8f}, {3.0f, 1.0f}}) {
        map.water_surface.clear();
        for (const float bed : map.height) map.water_surface.push_back(bed + depth);
        const int32_t slot = add("hoplite", {40, 20});
        show();
        EXPECT_NEAR(layer.wading_depth(slot), hidden, 1e-5) << depth;
        EXPECT_NEAR(layer.drawn_position(slot)->y, map.water_surface[0] - hidden, 1e-5) << depth;
        EXPECT_NEAR(records("UnitContacts")[7], map.water_surface[0], 0.05) << depth;
        next.alive[size_t(slot)] = 0;
    }
}

TEST_F(UnitsLayerTest, it_writes_again_only_when_something_has_changed) {
    add("axeman", {40, 20});
    show();
    Camera camera;
    camera.transform.origin = {40, 30, 50};
    const auto builds = [&](Camera *through) {
        const int64_t before = number("builds");
        draw(shown, 0.5, through);
        return number("builds") - before;
    };
    EXPECT_EQ(builds(&camera), 1);
    EXPECT_EQ(builds(&camera), 0);
    camera.transform.origin.x += 2.9;
    EXPECT_EQ(builds(&camera), 0);
    camera.transform.origin.x += 0.2;
    EXPECT_EQ(builds(&camera), 1);
    camera.transform = Transform::at(camera.transform.origin) * Transform::turned_y(radians(1));
    EXPECT_EQ(builds(&camera), 0);
    camera.picture.x += 1;
    EXPECT_EQ(builds(&camera), 1);
    layer.set_selection({});  // as it was
    EXPECT_EQ(builds(&camera), 0);
    Selection chosen;
    chosen.units = {{0, shown->generation[0]}};
    layer.set_selection(chosen);
    EXPECT_EQ(builds(&camera), 1);
    EXPECT_EQ(builds(nullptr), 1);
    EXPECT_EQ(builds(nullptr), 0);
    layer.consume_snapshot(shown);  // a step that it knows
    EXPECT_EQ(number("consumed_steps"), 1);
}

// In a page, a rival may reach an age before its files are there.
TEST_F(UnitsLayerTest, units_look_like_others_until_their_own_models_come) {
    constexpr const char *OWN[] = {"hull_medium_tank", "machine_body_catapult", "mounted_real_knight"};
    Portions::hold_back([](std::string_view path) {
        return path.find("medium-tank") != path.npos || path.find("catapult.glb") != path.npos || path.find("knight") != path.npos;
    });
    for (const char *id : {"medium_tank", "catapult", "knight"}) add(id, {40, 20});
    show();
    EXPECT_EQ(number("uploaded_live"), 3);
    for (const char *name : OWN) EXPECT_EQ(drawn(name), 0u) << name;
    Portions::hold_back();
    for (size_t come = 1; come <= 3; ++come) {
        show();
        EXPECT_EQ(drawn(OWN[0]) + drawn(OWN[1]) + drawn(OWN[2]), come);  // one a step: the picture goes on
    }
    EXPECT_EQ(number("uploaded_live"), 3);
}

TEST_F(UnitsLayerTest, two_bodies_can_stand_in_for_everybody) {
    JoinedUnits pilots({.force_pilots_diagnostic = true});
    pilots.set_up(map, content);
    for (const char *id : {"archer", "axeman", "swordsman", "farmer"}) add(id, {40, 20});
    const SnapshotPtr now = step();
    pilots.consume_snapshot(now);
    pilots.render(0.1, nullptr);
    EXPECT_EQ(pilots.find<Batch>("body_citizen")->stream->count(), 3u);
    EXPECT_EQ(pilots.find<Batch>("body_clubman")->stream->count(), 1u);
    EXPECT_EQ(pilots.metrics().find("body_roles")->list().size(), 2u);
}

TEST_F(UnitsLayerTest, the_dead_fall_lie_and_sink_whoever_takes_their_slot) {
    const int32_t slot = add("hoplite", {40, 20});
    show();
    kill(slot);
    show();
    const int64_t death = next.step;
    EXPECT_EQ(drawn("body_hoplite"), 1u);
    EXPECT_NEAR(records("body_hoplite")[UnitRecord::STAMP], 1.1, 1e-6);
    const float ground = records("body_hoplite")[UnitRecord::PLACE_Y];
    next.alive[0] = 1, next.generation[0] = 2, next.health_fraction[0] = 1, next.x[0] = 50;
    next.type[0] = content->units().index_of("axeman");
    does(slot, Anim::IDLE);
    while (next.step < death + 249) show();
    EXPECT_EQ(drawn("body_hoplite"), 1u);
    EXPECT_EQ(drawn("body_axeman"), 1u);
    EXPECT_TRUE(layer.drawn_position(-1001));
    EXPECT_EQ(records("body_hoplite")[UnitRecord::PLACE_Y], ground);
    while (next.step < death + 279) show();
    EXPECT_NEAR(records("body_hoplite")[UnitRecord::PLACE_Y], ground - 1.1f, 1e-4);
    show();
    EXPECT_EQ(drawn("body_hoplite"), 0u);
    EXPECT_EQ(number("retained_deaths"), 0);
}

// What he did goes over into his fall: for three steps the clip's code tells both.
TEST_F(UnitsLayerTest, the_dead_go_down_out_of_what_they_did) {
    for (const char *id : {"hoplite", "knight"}) {
        SCOPED_TRACE(id);
        const std::string batch = id == std::string("knight") ? "mounted_real_knight" : "body_hoplite";
        const int32_t slot = add(id, {40, 20});
        does(slot, Anim::WALK);
        for (int i = 0; i < 5; ++i) next.x[size_t(slot)] += 0.3f, show();
        const auto code = [&] { return int(records(batch)[UnitRecord::CLIP]); };
        const int walks = code() & 15;
        kill(slot);
        for (const int blend : {1, 2, 3}) {
            show();
            EXPECT_EQ(code() >> 4, blend + 4 * walks);
            EXPECT_NE(code() & 15, walks);
        }
        show();
        EXPECT_EQ(code() >> 4, 0);
    }
}

TEST_F(UnitsLayerTest, who_moves_into_a_house_or_a_ship_leaves_no_body) {
    for (int i = 0; i < 3; ++i) add("forager", {40, 20});
    const int32_t unseen = add("forager", {10, 20}, 1);
    show();
    next.alive[0] = 0, next.health_fraction[0] = 0;  // into a house: he stands idle when he goes
    kill(1), happens(EventKind::BOARDED, 1);
    next.health_fraction[2] = 0;                     // killed in this very step
    kill(unseen);
    show();
    EXPECT_EQ(number("retained_deaths"), 1);
    EXPECT_TRUE(layer.drawn_position(2));
}

TEST_F(UnitsLayerTest, a_hurt_unit_flashes_and_shows_its_health) {
    const int32_t slot = add("hoplite", {40, 20});
    show();
    next.health_fraction[size_t(slot)] = 0.8f;
    for (const double stamp : {-0.001, -0.101, -0.201, 0.0}) {
        show();
        EXPECT_NEAR(records("body_hoplite")[UnitRecord::STAMP], stamp, 1e-6);
        EXPECT_EQ(records("prop_8:hoplite:spear")[UnitRecord::STAMP], 0.0f);
    }
    EXPECT_EQ(count("bars"), 1);
    for (int i = 0; i < 36; ++i) show();
    EXPECT_EQ(count("bars"), 1);
    show();
    EXPECT_EQ(count("bars"), 0);
    Selection chosen;
    chosen.units = {{slot, 1}};
    layer.set_selection(chosen);
    draw(shown, 1.0);
    EXPECT_EQ(count("rings"), 1);
    EXPECT_NEAR(records("UnitBars")[UnitRecord::PLACE_Y] - records("body_hoplite")[UnitRecord::PLACE_Y], 3.1175, 1e-4);
}

TEST_F(UnitsLayerTest, workers_hold_what_their_task_needs) {
    const int32_t worker = add("forager", {40, 20});
    next.match.site_kind = {MapData::STONE, MapData::HERD, MapData::FORAGE};
    next.match.site_position.resize(3);
    next.match.task = {Task::GATHER}, next.match.task_target_kind = {TargetKind::SITE}, next.match.task_target = {0};
    const auto holds = [&]() -> std::string {
        show();
        for (const auto &child : layer.children())
            if (const Batch *batch = dynamic_cast<Batch *>(child.get()); batch && batch->stream->count() && batch->name.starts_with("prop_"))
                return batch->name.substr(batch->name.rfind(':') + 1);
        return "";
    };
    does(worker, Anim::WALK);
    EXPECT_EQ(holds(), "");
    does(worker, Anim::GATHER);
    EXPECT_EQ(holds(), "pick");
    next.match.task_target = {1};
    EXPECT_EQ(holds(), "skinning-knife");
    next.match.task_target = {2};
    EXPECT_EQ(holds(), "");
    next.match.task_target_kind = {TargetKind::FOREST};
    EXPECT_EQ(holds(), "wood-axe");
    next.match.carried_amount = {5}, next.match.carried_kind = {WOOD};
    EXPECT_EQ(holds(), "wood-axe");
    does(worker, Anim::CARRY);
    EXPECT_EQ(holds(), "logs");
    next.match.task = {Task::BUILD}, next.match.carried_amount = {0};
    does(worker, Anim::GATHER);
    EXPECT_EQ(holds(), "hammer");
}

TEST_F(UnitsLayerTest, without_moves_of_their_own_workers_keep_their_tools_in_hand) {
    JoinedUnits stiff({.motion_enabled = false});
    stiff.set_up(map, content);
    const int32_t worker = add("forager", {40, 20}), late = add("labourer", {40, 20});
    next.match.task = {Task::GATHER, Task::GATHER}, next.match.task_target_kind = {TargetKind::FOREST, TargetKind::FOREST};
    does(worker, Anim::WALK), does(late, Anim::GATHER);
    stiff.consume_snapshot(step());
    EXPECT_EQ(stiff.prop_for(worker), "axe");
    EXPECT_NE(stiff.prop_for(late), "wood-axe");
    next.match.task = {Task::IDLE, Task::IDLE};
    stiff.consume_snapshot(step());
    EXPECT_EQ(stiff.prop_for(worker), "");
}

// One corner of the model is taken for its grip: it must lie in the hand, however the prop is scaled and turned.
TEST(Props, lie_in_the_hand_with_their_grip) {
    const auto axe = ModelFile::load("assets/tolvar/units/props/kit/kit-wood-axe.glb");
    const Surface &model = axe->parts.front().mesh->surfaces().front();
    const Vec3 grip = model.point(5), corner = model.point(0) - grip;
    struct Case { const char *bone; bool mounted; Vec3 corner; };  // a rider's props aren't turned by their entry
    for (const Case &c : {Case{"HandR", false, {corner.z, corner.y, -corner.x}}, Case{"HandL", false, {corner.z, corner.y, -corner.x}}, Case{"HandR", true, corner}}) {
        SCOPED_TRACE(c.bone);
        const PropEntry entry{"assets/tolvar/units/props/kit/kit-wood-axe.glb", c.bone, "kit-wood-axe", "axe", "citizen", true, grip, 2.0, Vec3{0, 90, 0}};
        const Vec3 hand = Props::grip_point(entry, "citizen", c.mounted);
        EXPECT_GT(hand.x * (c.bone[4] == 'R' ? -1 : 1), 0.1);
        const std::shared_ptr<Mesh> held = Props::make_entry(entry, "citizen", c.mounted);
        const Surface &made = held->surfaces().front();
        EXPECT_LT((made.point(5) - hand).length(), 1e-5);
        EXPECT_LT((made.point(0) - hand - c.corner * 2.0).length(), 1e-5);
        EXPECT_EQ(Hints::BONES[size_t(made.bones[0])].name, c.bone);
    }
}

TEST(UnitBounds, a_box_holds_the_shadow_too) {
    const Box box = UnitBounds::world_box(UnitBounds::PERSON, {0, 0, 0}, 0, 1.45);
    EXPECT_NEAR(box.high.y, 3.2625, 1e-9);
    const Box shaded = UnitBounds::with_shadow(box, 0);
    EXPECT_NEAR(shaded.high.x, box.high.x + 1.5702 + 0.75, 1e-3);
    EXPECT_NEAR(shaded.low.y, -3.2625 - 0.75, 1e-3);
    EXPECT_NEAR(shaded.high.z, box.high.z + 2.2425 + 0.75, 1e-3);
    const Plane left{{-1, 0, 0}, 6.0};  // 6 m farther out than the picture's edge
    EXPECT_TRUE(UnitBounds::intersects({{-8, 0, 0}, {-5.9, 1, 1}}, {&left, 1}));
    EXPECT_FALSE(UnitBounds::intersects({{-9, 0, 0}, {-6.5, 1, 1}}, {&left, 1}));
}
