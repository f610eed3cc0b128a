#include <gtest/gtest.h>

#include "sim/setup/scenario.h"
#include "view/sites/sites_layer.h"

TEST(SitesLayer, an_animal_turns_with_its_way_and_falls_over) {
    struct Case {
        const char *name;
        int64_t steps;
        Vec2 to;
        bool is_down;
        float back;
        double turn, fall;
    };
    for (const Case &c : {Case{"a step east", 1, {11, 10}, false, -1, 0.35, 0}, Case{"three steps in one", 3, {11, 10}, false, 0, 1.05, 0},
                          Case{"it stands", 1, {10, 10}, false, 0, 0, 0}, Case{"hunted down", 1, {10, 10}, true, 0, 0, 0.01},
                          Case{"long out of sight", 20, {11, 10}, false, 0, 0, 0}}) {
        SCOPED_TRACE(c.name);
        SitesLayer::Animal animal;
        animal.go(5, 4, {10, 10}, false, 0);
        const SitesLayer::Animal::Move move = animal.go(5 + c.steps, 5, c.to, c.is_down, 0);
        EXPECT_EQ(move.back, (Vec2{c.back, 0}));
        EXPECT_NEAR(move.turn, c.turn, 1e-9);
        EXPECT_NEAR(animal.heading, c.turn, 1e-9);
        EXPECT_DOUBLE_EQ(animal.fall, c.fall);
    }
    SitesLayer::Animal carcass;
    carcass.go(5, 4, {10, 10}, true, 0);
    EXPECT_EQ(carcass.fall, 1.0);  // it fell before anybody looked
}

TEST(SitesLayer, what_is_left_of_a_site_shows) {
    const MapData map = flat_map(Value::Dict{{"flat", 64}, {"sites", Value::List{Value::List{"forage", 20, 20, 100}, Value::List{"gold", 40, 20, 800},
                                                                                   Value::List{"herd", 60, 60, 150}}}});
    WorldSettings settings;
    settings.players.resize(2);
    for (SeatEntry &seat : settings.players) seat.kind = "computer";
    settings.bare = true;
    settings.reveal = "visible";
    World world = World::create(map, settings);
    SitesLayer layer;
    layer.setup(map, Content::shipped(), 0);
    const auto drawn = [&](const char *what) {
        layer.consume_snapshot(world.snapshot());
        return layer.metrics().find(what)->integer(-1);
    };
    EXPECT_EQ(drawn("instances"), 5 + 1 + 1);
    world.step();
    EXPECT_EQ(drawn("rebuilt_batches"), 0);
    world.match_state.site_amount[0] = 50;  // two bushes and a half
    world.match_state.site_amount[1] = 0;
    world.step();
    EXPECT_EQ(drawn("instances"), 3 + 1);
}

TEST(SitesLayer, animals_walk_out_of_a_tanks_way) {
    const MapData map = flat_map(Value::Dict{{"flat", 64}, {"sites", Value::List{Value::List{"herd", 60, 60, 100}}}});
    WorldSettings settings;
    settings.players.resize(2);
    settings.bare = true;
    settings.reveal = "visible";
    World world = World::create(map, settings);
    SitesLayer layer;
    layer.setup(map, Content::shipped(), 0);
    layer.way_out = [](Vec2 at, Vec2) { return at.x < 62 ? Vec2{62 - at.x, 0} : Vec2(); };
    float last = 60;
    for (int i = 0; i < 8; ++i) {
        layer.consume_snapshot(world.snapshot());
        const Batch *deer = layer.find<Batch>();
        ASSERT_TRUE(deer && deer->stream->count() == 1);
        const float x = deer->stream->floats()[3];
        EXPECT_LE(x - last, 0.41f);
        last = x;
        world.step();
    }
    EXPECT_NEAR(last, 62, 0.01);
}
