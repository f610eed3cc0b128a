#include "drawn_units.h"

#include "engine/core/files.h"
#include "engine/core/portions.h"
#include "sim/setup/wildlife.h"
#include "view/units/mount_gait.h"
#include "view/units/unit_standin.h"
#include "view/units/units_layer.h"

struct MountGaitTest : DrawnUnits {
    MountGait gaits;
    MountGait::Rig rig;
    int32_t slot = add("knight", {40, 20});

    MountGaitTest() {
        rig.seconds.fill(1.0f);
        rig.strides = {0, 1.5f, 2.4f, 5.1f, 0, 0, 5.4f, 0};
    }
    int gait(double metres) {
        const SnapshotPtr now = step();
        gaits.observe(*now);
        return gaits.word(*now, slot, rig, 0.0, metres).code & 15;
    }
};

TEST_F(MountGaitTest, horses_change_their_gait_reluctantly) {
    EXPECT_EQ(gait(0.28), MountGait::WALK);
    EXPECT_EQ(gait(0.40), MountGait::TROT);
    EXPECT_EQ(gait(0.27), MountGait::TROT);
    EXPECT_EQ(gait(0.26), MountGait::WALK);
    EXPECT_EQ(gait(0.50), MountGait::GALLOP);
    EXPECT_EQ(gait(0.43), MountGait::GALLOP);
    EXPECT_EQ(gait(0.42), MountGait::TROT);
    EXPECT_EQ(gait(0.0), MountGait::TROT);     // one step of standing isn't a halt
    EXPECT_EQ(gait(0.0), MountGait::IDLE);
    does(slot, Anim::ATTACK);
    EXPECT_EQ(gait(0.174), MountGait::WALK);   // still on its way
    EXPECT_EQ(gait(0.05), MountGait::ATTACK);
}

TEST_F(MountGaitTest, a_charge_lasts_two_steps_beyond_its_mark) {
    gait(0.6);
    next.charging[0] = 1;
    EXPECT_EQ(gait(0.6), MountGait::CHARGE);
    next.charging[0] = 0;
    EXPECT_EQ(gait(0.6), MountGait::CHARGE);
    EXPECT_EQ(gait(0.6), MountGait::GALLOP);
}

TEST_F(MountGaitTest, nothing_is_cut_short) {
    const auto told = [&](double metres, double start) { return gaits.word(*step(), slot, rig, start, metres); };
    gaits.observe(*step());
    does(slot, Anim::ATTACK);
    told(0.0, -1.0);
    for (int i = 0; i < 9; ++i) told(0.0, -1.1 - 0.1 * i);
    const MountGait::Word again = told(0.0, -1.0);  // the next blow begins where the last one ended
    EXPECT_EQ(again.code, MountGait::ATTACK | 1 << 4 | MountGait::ATTACK << 6);
    EXPECT_NEAR(again.previous, -2.0, 0.01);

    does(slot, Anim::WALK);
    for (int i = 0; i < 5; ++i) told(0.4, 0.0);
    told(0.6, 0.0);
    const MountGait::Word back = told(0.2, 0.0);  // he has hardly begun to gallop
    EXPECT_EQ(back.code, MountGait::WALK | 1 << 4 | MountGait::TROT << 6);
}

// As the match itself leads him.
TEST(Cavalry, sets_off_at_a_walk_trots_and_gallops) {
    const MapData map = flat_map(Value::Dict{{"flat", 64}});
    WorldSettings settings;
    settings.players.resize(2);
    settings.bare = true;
    World world = World::create(map, settings);
    world.progression.conquest_enabled = false;
    const int32_t slot = world.spawn(0, "hobelar", {40, 64});
    world.fog.refresh(world);
    JoinedUnits layer;
    layer.set_up(map, world.shared_content());
    world.order(0, Command::parse(Value::Dict{{"type", "move"},
                                              {"units", Value::List{Value::Dict{{"slot", slot}, {"generation", world.generation[size_t(slot)]}}}},
                                              {"position", Vec2{80, 70}}}));
    SnapshotPtr before = world.snapshot();
    std::vector<int> gaits;
    for (int i = 0; i < 120; ++i) {
        world.step();
        const SnapshotPtr now = world.snapshot();
        layer.consume_snapshot(now);
        layer.set_interpolation(std::exchange(before, now), 1.0);
        layer.render(0, nullptr);
        const int gait = int(layer.find<Batch>("mounted_real_hobelar")->stream->floats()[UnitRecord::CLIP]) & 15;
        if (gaits.empty() || gaits.back() != gait) gaits.push_back(gait);
    }
    using enum MountGait::Gait;
    EXPECT_EQ(gaits, (std::vector<int>{WALK, TROT, GALLOP, TROT, WALK, IDLE}));
}

TEST(Standin, machines_are_as_long_as_they_say) {
    EXPECT_NEAR(Standin::machine_size("ram"), 6.2 / (1.7 * 1.98), 1e-9);
    EXPECT_EQ(Standin::machine_size("chariot"), 1.0);
    EXPECT_EQ(Standin::machine_size("hoplite"), 1.0);
    for (const char *id : {"catapult", "mangonel", "trebuchet"}) EXPECT_TRUE(has_resource(Standin::machine_arm_path(id))) << id;
    EXPECT_EQ(Standin::machine_arm("ram").reason, "machine 'ram' has no articulated arm (moves as one body)");
    for (const char *shape : {"ram_beam", "siege_arm", "cannon", "mortar"}) EXPECT_GT(Standin::standin_mesh(shape)->triangles(), 50u);
}

struct BeastsTest : DrawnUnits {
    JoinedUnits layer;
};
// Riders stand side-on to whom they strike; a wolf that did would bite with its flank.
TEST_F(BeastsTest, a_wolf_faces_what_it_bites_and_a_rider_does_not) {
    WorldSettings settings;
    Wildlife::join(settings);
    content = settings.content;
    layer.set_up(map, content);
    add("wolf", {40, 20}), add("knight", {50, 20}), add("hoplite", {40, 22}), add("hoplite", {50, 22});
    for (int i = 0; i < 8; ++i) {
        for (const int32_t slot : {0, 1}) does(slot, Anim::ATTACK), happens(EventKind::ATTACKED, slot, slot + 2);
        const SnapshotPtr now = step();
        layer.consume_snapshot(now);
        layer.set_interpolation(now, 1.0);
        layer.render(0, nullptr);
    }
    const auto heading = [&](const char *name) {  // of a model that looks along +x
        const std::vector<float> &r = layer.find<Batch>(name)->stream->floats();
        return std::atan2(r[UnitRecord::X_X], r[UnitRecord::Z_X]);
    };
    EXPECT_NEAR(heading("mounted_real_wolf"), 0.0, 0.01);
    EXPECT_NEAR(heading("mounted_real_knight"), 1.22, 0.01);
}

TEST_F(BeastsTest, a_rider_without_his_clips_is_a_stiff_one) {
    layer.set_up(map, content);
    const int32_t slot = add("uhlan", {50, 20});
    const auto show = [&] {
        const SnapshotPtr now = step();
        layer.consume_snapshot(now);
        layer.set_interpolation(now, 1.0);
        layer.render(0, nullptr);
        const Batch *rider = layer.find<Batch>("mounted_real_uhlan");
        return rider ? rider->mesh->surfaces().front().material->shader->path() : "";
    };
    Portions::hold_back([](std::string_view path) { return path.find("uhlan_rider_skin") != path.npos; });
    does(slot, Anim::ATTACK);
    EXPECT_EQ(show(), "shaders/tolvar/unit_art_machine");
    EXPECT_EQ(layer.find<Batch>("mounted_real_uhlan")->stream->floats()[UnitRecord::CLIP], 2.0f);
    Portions::hold_back();
    EXPECT_EQ(show(), "shaders/tolvar/unit_mount_skin");
}
