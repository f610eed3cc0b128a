/*
 * Follows buildings from the state of the match to what is drawn and clicked. The first tests take
 * the parts alone: DisplayMemory, which delays new looks and keeps ruins, BuildingChoice, which
 * picks a shape, BuildingModels, which stores the models, and BuildingTurns, which turns docks to
 * the water. The DrawnBuildings fixture then changes a small world, hands its snapshots to a
 * BuildingsLayer and reads the layer's metrics and click boxes. A change in the world shows up
 * only after a new snapshot has been consumed.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "engine/core/portions.h"
#include "sim/setup/scenario.h"
#include "view/buildings/building_choice.h"
#include "view/buildings/building_turn.h"
#include "view/buildings/buildings_layer.h"
#include "view/buildings/display_memory.h"
#include "view/buildings/wall_table.h"

// What is seen of one barracks at a fixed place. Stage 3 stands for a finished building here; the
// ruin test passes 0 for a bare foundation and 1 for a half-built one.
static DisplayMemory::Seen barracks(int32_t look, int32_t stage = 3) {
    return {BuildingTable::kind_of("barracks"), 0, look, stage, {20, 20}, {8, 8}};
}

TEST(DisplayMemory, a_new_age_goes_through_a_town_as_a_wave) {
    DisplayMemory memory;
    memory.begin(1);
    for (int32_t slot = 0; slot < 20; ++slot) EXPECT_EQ(memory.observe(slot, 1, barracks(2)), 2);  // seen first: as it is
    std::vector<int64_t> changed(20, -1);
    for (int64_t step = 2; step < 60; ++step) {
        memory.begin(step);
        for (int32_t slot = 0; slot < 20; ++slot) {
            // The third thinks better of it.
            const int32_t look = slot == 2 && step > 3 ? 2 : 3;
            // observe() gives back the look to draw, which lags behind the look passed in while
            // the wave is on its way.
            const int shown = memory.observe(slot, 1, barracks(look));
            if (shown == 3 && changed[size_t(slot)] < 0) changed[size_t(slot)] = step;
            // A rebuild takes three stages of six steps, counted from the step in which the new
            // look is first drawn: 0 to 5 steps give stage 0, 6 to 11 stage 1, 12 to 17 stage 2,
            // and from 18 on it is -1 again.
            const int64_t since = step - changed[size_t(slot)];
            EXPECT_EQ(memory.rebuild_stage(slot), shown == 3 && since < 18 ? since / 6 : -1);
        }
    }
    // The new look is first asked for in step 2, and the change moves on by two steps a slot: 4,
    // 6, then 10 for slot 3. Slot 2 would have been due in step 8, and its place in the wave stays
    // empty rather than being filled by the next.
    EXPECT_EQ(changed[0], 4);
    EXPECT_EQ(changed[1], 6);
    EXPECT_EQ(changed[2], -1);
    EXPECT_EQ(changed[3], 10);
    // Two steps a slot would make this 42, so the delay doesn't go on growing with the size of the
    // town.
    EXPECT_EQ(changed[19], 34);
}

TEST(DisplayMemory, only_what_fell_before_our_eyes_leaves_a_ruin) {
    struct Case {
        const char *name;
        int stage;
        int64_t last_seen;
        size_t ruins;
    };
    for (const Case &c : {Case{"destroyed", 3, 4, 1}, Case{"half built", 1, 4, 1}, Case{"a foundation given up", 0, 4, 0},
                          Case{"out of sight for a while", 3, 2, 0}}) {
        SCOPED_TRACE(c.name);
        DisplayMemory memory;
        for (int64_t step = 1; step <= 4; ++step) {
            memory.begin(step);
            // The building that goes out of sight is last observed in step 2, the others in step
            // 4, right before they die in step 5.
            if (step <= c.last_seen) memory.observe(7, 1, barracks(2, c.stage));
        }
        memory.begin(5);
        memory.death(7, 1);
        EXPECT_EQ(memory.ruins().size(), c.ruins);
        memory.death(7, 1);  // it stays dead
        EXPECT_EQ(memory.ruins().size(), c.ruins);
        // A ruin made in step 5 lasts 200 steps: it is still there in 204 and gone in 205.
        memory.begin(204);
        EXPECT_EQ(memory.ruins().size(), c.ruins);
        memory.clear_ruins({26.2f, 20}, {6, 6});  // beside it
        EXPECT_EQ(memory.ruins().size(), c.ruins);
        // The half-built one shows the other way for a ruin to go: something new takes its ground
        // before its time is up.
        if (c.stage == 1) memory.clear_ruins({23, 20}, {2, 6});
        else memory.begin(205);
        EXPECT_TRUE(memory.ruins().empty());
    }
}

TEST(BuildingChoice, shape_and_state_of_a_building) {
    using Form = BuildingModels::Form;
    BuildingModels models;
    struct Case {
        const char *name, *id;
        double progress, health;
        int rebuild_stage;
        Form form;
        int stage;
        float state;
    };
    // While a building rises, its state runs from 0.06 to 1, so half the progress gives 0.06 +
    // 0.94 * 0.5 = 0.53. Later the state is its health. A rebuild goes before damage: at half
    // health with rebuild stage 1 the form is CUT, not BROKEN. Walls keep their WHOLE form when
    // hurt. A field at half progress gives 0.5 and a finished one at half health 1.5, so one
    // number tells growing from trodden.
    for (const Case &c :
         {Case{"just begun", "barracks", 0, 1, -1, Form::RISING, 0, 0.06f}, Case{"half built", "barracks", 0.5, 1, -1, Form::RISING, 1, 0.53f},
          Case{"whole", "barracks", 1, 1, -1, Form::WHOLE, 0, 1}, Case{"hurt", "barracks", 1, 0.5, -1, Form::BROKEN, 1, 0.5f},
          Case{"badly hurt", "barracks", 1, 0.2, -1, Form::BROKEN, 2, 0.2f}, Case{"rebuilt while hurt", "barracks", 1, 0.5, 1, Form::CUT, 1, 0.5f},
          Case{"a wall's foundation", "wall", 0.5, 1, -1, Form::FOUNDATION, 0, 1}, Case{"a hurt wall", "wall", 1, 0.5, -1, Form::WHOLE, 0, 0.5f},
          Case{"a sown field", "farm_plot", 0.5, 1, -1, Form::WHOLE, 0, 0.5f},
          Case{"a trodden field", "farm_plot", 1, 0.5, -1, Form::WHOLE, 0, 1.5f}}) {
        SCOPED_TRACE(c.name);
        const BuildingChoice choice = BuildingChoice::of(models, {BuildingTable::kind_of(c.id), 2, 0, c.progress, c.health, 1, c.rebuild_stage});
        EXPECT_EQ(choice.shape.form, c.form);
        EXPECT_EQ(choice.shape.stage, c.stage);
        EXPECT_FLOAT_EQ(choice.state, c.state);
        EXPECT_FALSE(models.at(choice.shape).is_marker);
        EXPECT_GE(models.at(choice.shape).fire_spots.size(), 2u);  // whatever is damaged burns
        // A key packed into its number and unpacked again must give the same number, with form and
        // stage included, or two shapes would be mistaken for each other.
        EXPECT_EQ(BuildingModels::Key::numbered(choice.shape.number()).number(), choice.shape.number());
    }
}

TEST(BuildingModels, those_of_past_ages_are_forgotten) {
    BuildingModels models;
    const BuildingModels::Key stays{BuildingTable::kind_of("tower"), 2}, goes{BuildingTable::kind_of("wall"), 2};
    const BuildingModel *tower = &models.at(stays);
    models.at(goes);
    models.forget_unused();
    // Between the two calls of forget_unused() the tower is asked for and the wall isn't, which
    // decides who stays. The same address shows that the tower was kept and not built anew.
    EXPECT_EQ(&models.at(stays), tower);
    models.forget_unused();
    EXPECT_TRUE(models.has(stays));
    EXPECT_FALSE(models.has(goes));
}

// In a page, a rival may reach an age before its files are there.
TEST(BuildingModels, look_like_their_neighbours_until_their_files_come) {
    BuildingModels models;
    const int barracks = BuildingTable::kind_of("barracks");
    const size_t iron = models.find("barracks", 3)->triangles(), middle = models.find("barracks", 4)->triangles();
    // The triangle count is what tells the two ages apart below, so the test means nothing if both
    // have the same.
    ASSERT_NE(iron, middle);

    BuildingModels late;
    // With the files of both later ages held back, a barracks of look 4 has to borrow the model of
    // look 3.
    Portions::hold_back([](std::string_view path) { return path.find("-middle") != path.npos || path.find("-gunpowder") != path.npos; });
    EXPECT_EQ(late.find("barracks", 4)->triangles(), iron);
    EXPECT_FALSE(late.at({barracks, 4, 0, BuildingModels::Form::RISING, 1}).is_marker);
    EXPECT_FALSE(late.renew());
    Portions::hold_back();
    // Two borrowed models are waiting, the whole one and the rising one. Each of two calls reports
    // a renewal, and the third finds nothing left to do.
    EXPECT_TRUE(late.renew());
    EXPECT_TRUE(late.renew());
    EXPECT_FALSE(late.renew());
    EXPECT_EQ(late.find("barracks", 4)->triangles(), middle);
}

TEST(BuildingTurns, docks_face_their_water) {
    // A dock of 8 x 6 m whose ground begins at cell (10, 10), with water on one side of it.
    struct Case {
        const char *name;
        Value::List water;
        Vec3 front;
        Vec2 offset;
    };
    const auto sea = [](int x0, int z0, int x1, int z1) { return Value::List{int64_t(MapData::DEEP), x0, z0, x1, z1}; };
    // The ground reaches from 20 to 28 m in x and from 20 to 26 m in z. Facing east or west, the 8
    // m wide dock has to fit into 6 m and shrinks to 6 / 8 = 0.75. Its depth is then 6 * 0.75 =
    // 4.5 m, and half of the 8 - 4.5 m left over, 1.75 m, moves it up to the water.
    for (const Case &c : {Case{"south", sea(0, 13, 31, 31), {0, 0, 1}, {}}, Case{"east", sea(14, 0, 31, 31), {0.75, 0, 0}, {1.75f, 0}},
                          Case{"north", sea(0, 0, 31, 9), {0, 0, -1}, {}}, Case{"west", sea(0, 0, 9, 31), {-0.75, 0, 0}, {-1.75f, 0}}}) {
        SCOPED_TRACE(c.name);
        const MapData map = flat_map(Value::Dict{{"flat", 32}, {"cells", Value::List{c.water}}});
        const BuildingTurn turn = BuildingTurns::dock(map, {24, 23}, {8, 6});
        EXPECT_LT(turn.basis.z.distance_to(c.front), 1e-6);
        EXPECT_EQ(turn.offset, c.offset);
    }
}

// A bare, fully visible world of two computer seats with the layer that draws it for seat 0. The
// map is declared before the world because members are built in that order and the world is made
// from the map.
class DrawnBuildings : public testing::Test {
protected:
    DrawnBuildings() : map(flat_map(Value::Dict{{"flat", 64}})), world(World::create(map, settings())) {
        // A side may own no building at all in these tests, and that must not end the match.
        world.progression.conquest_enabled = false;
        layer.setup(map, Content::shipped(), 0);
    }
    static WorldSettings settings() {
        WorldSettings settings;
        settings.players.resize(2);
        for (SeatEntry &seat : settings.players) seat.kind = "computer";
        settings.bare = true;
        settings.reveal = "visible";
        return settings;
    }
    // The name has to be one that the metrics hold, as the result of find() is used unchecked.
    int64_t drawn(const char *what) { return layer.metrics().find(what)->integer(-1); }
    void show() { layer.consume_snapshot(world.snapshot()); }
    void step() { world.step(), show(); }

    MapData map;
    World world;
    BuildingsLayer layer;
};

TEST_F(DrawnBuildings, a_town_at_rest_rebuilds_nothing) {
    // Fifteen rows of twenty houses, three cells apart in a row and four between rows. A cell's
    // number is z * 64 + x: house 45 stands at z = 2 + 2 * 4 = 10 and x = 2 + 5 * 3 = 17, which is
    // cell 657.
    for (int32_t i = 0; i < 300; ++i) world.add_content_building(i % 2, "house", (2 + i / 20 * 4) * 64 + 2 + i % 20 * 3);
    show();
    EXPECT_EQ(drawn("buildings"), 300);
    EXPECT_GT(drawn("rebuilt_batches"), 0);
    const int64_t boxes = layer.building_boxes()->revision;
    step();
    EXPECT_EQ(drawn("rebuilt_batches"), 0);
    world.building_state.health[3] *= 0.9f;  // only its soot changes
    step();
    EXPECT_EQ(drawn("rebuilt_batches"), 0);
    // The revision tells whoever keeps the click boxes that they have changed. It must stand still
    // while nobody is built or lost.
    EXPECT_EQ(layer.building_boxes()->revision, boxes);
    world.hurt(building_target(3), 1e6, -1);
    step();
    EXPECT_GT(drawn("rebuilt_batches"), 0);
    EXPECT_EQ(drawn("rubble_records"), 1);
    EXPECT_GT(layer.building_boxes()->revision, boxes);
    EXPECT_EQ(layer.building_boxes()->entries.size(), 299u);

    Camera looks_away;
    // The map is 64 cells of 2 m, so this point lies halfway along its width and 100 m beyond its
    // northern edge. The batches stay stored and are merely left out of the picture.
    looks_away.transform.origin = {64, 10, -100};
    layer.render(0.0, &looks_away);
    EXPECT_EQ(drawn("batches"), 0);
    EXPECT_EQ(drawn("culled_batches"), drawn("stored_batches"));
}

TEST_F(DrawnBuildings, from_the_foundation_to_the_ruin) {
    for (const char *id : {"barracks", "wall", "gate", "farm_plot", "dock"}) {
        SCOPED_TRACE(id);
        const size_t slot = size_t(world.add_content_building(0, id, 20 * 64 + 20));
        // Progress and health are written straight into the world, so that one building passes
        // through its states without workers or fights. The two health shares are those for which
        // BuildingChoice picks its first and second broken stage.
        for (const float progress : {0.0f, 0.4f, 0.7f, 1.0f}) {
            world.building_state.progress[slot] = progress;
            step();
            EXPECT_EQ(drawn("buildings"), 1);
        }
        for (const double share : {0.5, 0.2}) {
            world.building_state.health[slot] = float(world.building_state.max_health[slot] * share);
            step();
            EXPECT_EQ(drawn("buildings"), 1);
        }
        // The ground has to be free again before the next kind is put on the same cell, and the
        // count of buildings has to start from 0.
        world.hurt(building_target(int32_t(slot)), 1e6, -1);
        step();
        EXPECT_EQ(drawn("buildings"), 0);
    }
    for (const ShaderWarmup::Entry &entry : layer.warmup_entries()) EXPECT_TRUE(entry.material && entry.mesh);
}

TEST_F(DrawnBuildings, a_pier_is_clicked_like_its_dock) {
    const int32_t slot = world.add_content_building(0, "dock", 20 * 64 + 20);
    world.building_state.look[size_t(slot)] = 3;
    show();
    const std::vector<BuildingBoxes::Entry> &boxes = layer.building_boxes()->entries;
    // One building gives two boxes, its own and the pier's. Both carry the dock's slot, so a click
    // on either finds the dock.
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_EQ(boxes[1].slot, slot);
    EXPECT_EQ(boxes[1].box.size().y, 1.0);  // the water behind it stays free
}

// The corners of a box above a pointed roof are air.
TEST_F(DrawnBuildings, a_building_is_met_itself_not_only_its_box) {
    world.add_content_building(0, "town_centre", 20 * 64 + 20);
    world.building_state.look[0] = 1;
    show();
    const BuildingBoxes &boxes = *layer.building_boxes();
    ASSERT_EQ(boxes.entries.size(), 1u);
    const Box &box = boxes.entries[0].box;
    const Vec3 middle = (box.low + box.high) * 0.5, down{0, -1, 0};
    EXPECT_TRUE(boxes.hit(0, {{middle.x, box.high.y + 5, middle.z}, down}));
    // The ray starts 5 m above the box, so a hit at the box's top would be at distance 5. Near the
    // corner it has to fall through more than half the height, or miss altogether, which counts as
    // 1e9.
    const std::optional<double> corner = boxes.hit(0, {{box.high.x - 0.3, box.high.y + 5, box.high.z - 0.3}, down});
    EXPECT_GT(corner.value_or(1e9), 5 + box.size().y / 2);
}

TEST_F(DrawnBuildings, a_scouted_town_stays_as_it_was_seen) {
    const int32_t slot = world.add_content_building(1, "barracks", 20 * 64 + 20);
    const Vec2 at = world.building_state.position[size_t(slot)];
    world.building_state.health[size_t(slot)] *= 0.5f;
    show();
    EXPECT_EQ(layer.building_boxes()->entries.size(), 1u);

    // Out of sight it is repaired, then torn down; the player knows nothing of that.
    Snapshot later = *world.snapshot();
    // Tile value 1 is land that was explored but isn't in sight now, so the layer has to take the
    // building from the memory below.
    for (uint8_t &tile : later.match.sight[0].edit()) tile = 1;
    RememberedBuilding seen;
    seen.known = true, seen.player = 0, seen.slot = slot, seen.generation = 1, seen.owner = 1, seen.position = at;
    // Remembered at health 1 of 2, while the real one has 1000 and then 0. The expected damage
    // counts stay those of half health both times.
    seen.type = later.buildings.type[size_t(slot)], seen.health = 1, seen.max_health = 2, seen.progress = 1;
    auto memory = std::make_shared<FogState::Memory>();
    memory->buildings.push_back(seen);
    later.fog_memory = memory;
    for (const bool is_gone : {false, true}) {
        // Both rounds send a later step, as a running match would.
        ++later.step;
        later.buildings.health[size_t(slot)] = is_gone ? 0 : 1000;
        later.buildings.alive[size_t(slot)] = !is_gone;
        layer.consume_snapshot(std::make_shared<const Snapshot>(later));
        EXPECT_EQ(drawn("buildings"), 1);
        EXPECT_EQ(write_json(*layer.metrics().find("damage_counts")), "[0, 1, 0]");
        EXPECT_EQ(drawn("rubble_records"), 0);
        EXPECT_TRUE(layer.building_boxes()->entries.empty());  // nobody can click it
    }
}

TEST_F(DrawnBuildings, a_gate_stands_at_once_where_walls_were) {
    for (int32_t i = 0; i < 5; ++i) world.add_content_building(0, "wall", 20 * 64 + 20 + i);
    show();
    for (int32_t i = 1; i < 4; ++i) world.hurt(building_target(i), 1e6, -1);
    const int32_t gate = world.add_content_building(0, "gate", 20 * 64 + 21);
    // Walls 1 to 3 fall in the same step in which the gate appears, and the gate is centred on
    // wall 2, the middle of the gap. What remains is two walls and the gate; the ruins would stand
    // inside it and must not show.
    world.building_state.position[size_t(gate)] = world.building_state.position[2];
    step();
    EXPECT_EQ(drawn("buildings"), 3);
    EXPECT_EQ(drawn("rubble_records"), 0);
}
