#include <gtest/gtest.h>

#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "play/flat_view.h"
#include "sim/setup/scenario.h"

// A match of two sides and the wolves, told by snapshots alone. Side 0 looks on and sees the eastern half of the map.
struct FlatViewTest : testing::Test {
    MapData map = flat_map(Value::Dict{{"flat", 8}});  // 16 m: 4 tiles of sight
    Snapshot next;
    SnapshotPtr before;
    FlatView view;

    FlatViewTest() {
        next.match.players.resize(3);
        for (int32_t seat = 0; seat < 3; ++seat) next.match.players[size_t(seat)].colour = seat < 2 ? seat : -1;
        next.match.sight_width = 4;
        std::vector<uint8_t> tiles(16);
        for (size_t i = 0; i < tiles.size(); ++i) tiles[i] = i % 4 < 2 ? 1 : 2;
        next.match.sight = {tiles, std::vector<uint8_t>(16), std::vector<uint8_t>(16)};
        next.match.sight_revision = {1, 1, 1};
        view.configure(map, {0, Content::shipped()});
    }
    void add_unit(int32_t owner, Vec2 at, bool seen) {
        next.alive.push_back(1), next.generation.push_back(1), next.owner.push_back(owner), next.type.push_back(0);
        next.x.push_back(at.x), next.z.push_back(at.z);
        next.match.visible_to.push_back(seen ? 1 : 0);
    }
    int32_t add_building(int32_t owner, Vec2 at, float progress) {
        const int32_t cells[] = {map.cell_at(at)};
        const int32_t slot = next.buildings.add(owner, Content::shipped()->buildings().index_of("barracks"), cells[0], at, 1.0, 100.0, cells);
        next.buildings.progress[size_t(slot)] = progress;
        return slot;
    }
    void show(double fraction) {
        ++next.step;
        const SnapshotPtr now = std::make_shared<Snapshot>(next);
        view.set_snapshots(before ? before : now, now);
        view.render(fraction, double(next.step) * DT);
        before = now;
    }
};

TEST_F(FlatViewTest, units_walk_between_two_steps_unless_they_are_new) {
    add_unit(0, {2, 2}, true), add_unit(1, {10, 2}, true), add_unit(1, {3, 2}, false), add_unit(2, {12, 2}, true);
    show(1.0);
    next.x[0] = 4, next.x[1] = 14;
    next.generation[1] = 2;  // another unit in the same slot
    show(0.25);
    EXPECT_EQ(view.unit_position(0), (Vec3{2.5, 0, 2}));
    EXPECT_EQ(view.unit_position(1), (Vec3{14, 0, 2}));
    EXPECT_FALSE(view.unit_position(9));
    ASSERT_EQ(view.unit_batches().size(), 3u);
    for (const Batch *batch : view.unit_batches()) EXPECT_EQ(batch->stream->count(), 1u);  // the hidden one is left out
    const std::vector<float> &wolf = view.unit_batches()[2]->stream->floats();
    EXPECT_NEAR(wolf[12], 0x8c / 255.0, 1e-6);
}

TEST_F(FlatViewTest, buildings_rise_and_are_gone_with_their_sight) {
    const int32_t own = add_building(0, {3, 3}, 0.0f), seen = add_building(1, {13, 3}, 1.0f), hidden = add_building(1, {3, 13}, 1.0f);
    show(1.0);
    const auto height = [&](int32_t slot) { return view.building_nodes().at(slot)->transform.y.y; };
    EXPECT_DOUBLE_EQ(height(own), 0.25);
    EXPECT_DOUBLE_EQ(height(seen), 3.5);
    EXPECT_FALSE(view.building_nodes().count(hidden));
    next.buildings.alive[size_t(seen)] = 0;
    show(1.0);
    EXPECT_EQ(view.building_nodes().size(), 1u);
    EXPECT_EQ(view.building_boxes()->entries.size(), 1u);
}

TEST_F(FlatViewTest, a_building_that_takes_the_place_of_another_has_its_own_colour) {
    const int32_t slot = add_building(0, {13, 3}, 1.0f);
    show(1.0);
    const Colour before = view.building_nodes().at(slot)->colour;
    next.buildings.owner[size_t(slot)] = 1;
    ++next.buildings.generation[size_t(slot)];
    show(1.0);
    EXPECT_NE(view.building_nodes().at(slot)->colour, before);
}
