#include "play/hand/touch_input.h"

#include "play/sim_adapter.h"
#include "play_test.h"

// Fingers on a window of 1280 x 720: one that moves less than 21.6 pixels still taps.
struct TouchTest : PlayTest {
    TouchInput &touch = stage.root().make<TouchInput>(stage.root());
    double milliseconds = 1e6;
    RtsCamera &camera = *match->camera;

    TouchTest() {
        match->parameters["mouse_probe"] = "1";
        touch.clock = [this] { return milliseconds; };
    }
    void finger(InputEvent::Kind kind, int32_t index, Point at, bool pressed) {
        stage.handle({.kind = kind, .pressed = pressed, .finger = index, .position = at});
    }
    void down(Point at, int32_t index = 0) { finger(InputEvent::Kind::TOUCH, index, at, true); }
    void draw(Point at, int32_t index = 0) { finger(InputEvent::Kind::TOUCH_MOTION, index, at, false); }
    void up(Point at, int32_t index = 0) { finger(InputEvent::Kind::TOUCH, index, at, false); }
    void tap(Point at) { milliseconds += 1000, quick_tap(at); }
    void quick_tap(Point at) { down(at), up(at); }
    void hold() { milliseconds += 420, stage.frame(0.0); }
};

TEST_F(TouchTest, a_tap_chooses_and_then_orders) {
    const Point meadow = on_screen({80, 0, 50});
    tap(meadow);
    EXPECT_TRUE(ordered().empty());
    tap(body(axeman));
    EXPECT_EQ(chosen(), Slots{axeman});
    tap(meadow);
    EXPECT_EQ(ordered(), Texts{"move"});
    tap(body(enemy));
    EXPECT_EQ(ordered(), Texts{"attack"});
    tap(body(spearman));  // own people are chosen, not walked to
    EXPECT_EQ(chosen(), Slots{spearman});
    EXPECT_TRUE(ordered().empty());

    match->world->building_state.progress[size_t(town)] = 0.5f;
    tap(body(citizen));
    match->took_network_state();
    tap(on_screen({84, 0, 72}));
    EXPECT_EQ(ordered(), Texts{"help"});  // but a foundation is worked on
}

TEST_F(TouchTest, beyond_the_edge_of_the_map_the_nearest_place_is_meant) {
    const int32_t own = match->world->spawn(0, "axeman", {60, 8}), other = match->world->spawn(1, "axeman", {66, 1});
    match->world->fog.refresh(*match->world);
    match->parameters["view"] = "full";
    match->took_network_state();
    match->install_view(match->preview_view());
    camera.focus_position({64, 4, 12});
    stage.frame(0.0);
    const auto head = [&](int32_t unit) { return on_screen(*match->presentation.projection().unit_position(unit) + Vec3{0, 2, 0}); };
    tap(head(own));
    tap(on_screen({70, 4, -20}));
    EXPECT_EQ(ordered(), Texts{"move"});
    tap(head(other));  // before the sea out there
    EXPECT_EQ(ordered(), Texts{"attack"});
    EXPECT_EQ(chosen(), Slots{own});

    Selection home;
    home.building = {town, match->current->buildings.generation[size_t(town)]};
    match->orders->select(home);
    tap(on_screen({70, 4, -20}));
    EXPECT_EQ(ordered(), Texts{"rally"});
}

TEST_F(TouchTest, a_finger_is_wider_than_a_person) {
    const auto edge = [&](int32_t unit) {  // of his body, on the right
        Point at = body(unit);
        while (match->orders->body(unit)->contains(at)) at.x += 1;
        return at;
    };
    tap(edge(axeman) + Point{16, 0});
    EXPECT_EQ(chosen(), Slots{});
    tap(edge(axeman) + Point{12, 0});
    EXPECT_EQ(chosen(), Slots{axeman});
    tap(edge(enemy) + Point{12, 0});
    EXPECT_EQ(ordered(), Texts{"attack"});
    tap(edge(enemy) + Point{16, 0});
    EXPECT_EQ(ordered(), Texts{"move"});
    tap(edge(spearman) + Point{12, 0});  // beside a comrade there is a place to stand
    EXPECT_EQ(ordered(), Texts{"move"});
    EXPECT_EQ(chosen(), Slots{axeman});
    tap(edge(spearman) - Point{2, 0});
    EXPECT_EQ(chosen(), Slots{spearman});
}

TEST_F(TouchTest, every_second_of_quick_taps_is_a_double_click) {
    const int32_t other = match->world->spawn(0, "axeman", {70, 66});
    match->took_network_state();
    tap(body(axeman));
    EXPECT_EQ(chosen(), Slots{axeman});
    milliseconds += 300;
    quick_tap(body(axeman));
    EXPECT_EQ(chosen(), (Slots{axeman, other}));
    milliseconds += 300;
    quick_tap(body(axeman));
    EXPECT_EQ(chosen(), Slots{axeman});
    for (const Point at : {body(enemy), on_screen({80, 0, 50})}) {
        ordered();
        tap(at), quick_tap(at);
        EXPECT_EQ(ordered().size(), 2u) << "an order that is given twice";
        EXPECT_EQ(chosen(), Slots{axeman});
    }
}

TEST_F(TouchTest, a_finger_moves_the_land_and_does_not_tap) {
    struct Case { float pixels; bool moves; };
    for (const Case &c : {Case{21, false}, Case{22, true}}) {
        SCOPED_TRACE(c.pixels);
        match->orders->select({});
        const Point from = body(axeman);
        const std::optional<Vec3> under = camera.ground_point(from);
        const Vec3 before = camera.target;
        down(from), draw(from + Point{c.pixels, 0});
        EXPECT_EQ(camera.target.distance_to(before) > 0.1, c.moves);
        if (c.moves) {
            EXPECT_LT(camera.ground_point(from + Point{c.pixels, 0})->distance_to(*under), 0.01);
        }
        up(from);
        EXPECT_EQ(chosen().empty(), c.moves);
        milliseconds += 1000;
    }
}

TEST_F(TouchTest, a_long_press_draws_a_box_or_ends_a_placement) {
    const Point from = on_screen({56, 0, 58}), to = on_screen({70, 0, 68});
    down(from), hold();
    EXPECT_EQ(touch.mode(), "box");
    draw(to);
    down({900, 500}, 1);  // starts no zoom
    EXPECT_EQ(touch.mode(), "box");
    up(to);
    EXPECT_EQ(chosen(), (Slots{axeman, spearman}));
    up({900, 500}, 1);
    EXPECT_EQ(touch.mode(), "idle");

    match->placement->choose("house");
    down(from), hold();
    EXPECT_FALSE(match->placement->active());
    draw(to), up(to);
    EXPECT_TRUE(ordered().empty());
    EXPECT_EQ(chosen(), (Slots{axeman, spearman}));
}

TEST_F(TouchTest, builders_finish_the_first_house_before_the_second) {
    tap(body(citizen));
    match->placement->choose("house");
    tap(on_screen({56, 0, 80}));
    match->world->step();
    match->took_network_state();
    match->placement->choose("house");
    tap(on_screen({66, 0, 80}));
    EXPECT_FALSE(match->placement->active());
    EXPECT_EQ(ordered(), (Texts{"build", "build queued"}));

    match->orders->finger_adds = true;  // Shift, for a finger
    tap(body(axeman));
    EXPECT_EQ(chosen(), (Slots{citizen, axeman}));
}

TEST_F(TouchTest, building_goes_on_in_sight_until_the_plus_is_off) {
    const auto plus = [&] { match->provider->dispatch({.action = HudIntent::HOLD_SHIFT}); };
    const auto lit = [&] {
        const HudSnapshotPtr now = match->provider->snapshot();
        std::string names = now->awaits;
        for (const HudCommand &cell : now->commands) names += cell.chosen ? " " + cell.id : "";
        return names;
    };
    const auto step = [&] {
        match->world->step();
        match->took_network_state();
    };
    tap(body(citizen));
    plus();
    match->placement->choose("house");
    for (const Point place : {on_screen({56, 0, 80}), on_screen({66, 0, 80})}) {
        tap(place);
        step();  // now the foundation stands
        EXPECT_EQ(ordered(), Texts{"build queued"});
        EXPECT_EQ(lit(), "await_build house");
        EXPECT_TRUE(match->placement->preview().ok) << "a green ghost where it was put";
    }
    plus();
    EXPECT_EQ(lit(), "");
    tap(on_screen({76, 0, 80}));
    EXPECT_EQ(ordered(), Texts{"move"});

    plus();
    match->placement->choose("house");
    plus();
    EXPECT_EQ(lit(), "await_build house") << "the first one was asked for by its button";
}

TEST_F(TouchTest, a_building_stands_where_a_finger_has_put_it) {
    tap(body(citizen));
    match->placement->choose("barracks");
    EXPECT_EQ(match->placement->preview().cell, -1) << "the last tap meant the citizen";
    tap(on_screen(on_ground(match->current->buildings.position[size_t(town)])));
    const int32_t refused = match->placement->preview().cell;
    EXPECT_GE(refused, 0);
    down({900, 300}), draw({700, 300}), up({700, 300});
    stage.frame(0.0);
    EXPECT_EQ(match->placement->preview().cell, refused) << "it moves with the land";
}

TEST_F(TouchTest, a_building_finds_its_place_beside_the_finger) {
    const Point on_barracks = on_screen(on_ground(match->current->buildings.position[size_t(barracks)]));
    click(body(citizen));
    match->placement->choose("house");
    click(on_barracks);
    EXPECT_EQ(ordered(), Texts{"build refused"}) << "a mouse means the very place";
    tap(on_barracks);
    EXPECT_EQ(ordered(), Texts{"build"});
}

TEST_F(TouchTest, a_finger_finds_one_idle_soldier_or_all_of_them) {
    match->provider->dispatch({.action = HudIntent::IDLE_SOLDIER});
    EXPECT_EQ(chosen(), Slots{axeman});
    match->orders->finger_adds = true;
    match->provider->dispatch({.action = HudIntent::IDLE_SOLDIER});
    EXPECT_EQ(chosen(), (Slots{axeman, spearman}));
}

TEST_F(TouchTest, a_finger_is_asked_before_it_deletes) {
    match->orders->clock = [this] { return milliseconds / 1000; };
    const auto skull = [&](double after) {
        milliseconds += after;
        WarInput::Request request = match->orders->request(Action::DELETE);
        request.by_finger = true;
        match->provider->dispatch({.action = HudIntent::COMMAND, .request = request});
        return match->provider->snapshot()->awaits;
    };
    tap(body(axeman));
    EXPECT_EQ(skull(1000), "await_delete");
    EXPECT_EQ(skull(200), "await_delete") << "an impatient finger";
    tap(on_screen({80, 0, 50}));
    EXPECT_EQ(ordered(), Texts{"move"});
    EXPECT_EQ(skull(1000), "await_delete") << "something else was done in between";
    EXPECT_TRUE(ordered().empty());
    EXPECT_EQ(skull(1000), "");
    EXPECT_EQ(ordered(), Texts{"delete"});
    tap(body(citizen));
    match->placement->choose("house");
    EXPECT_EQ(skull(1000), "await_delete") << "though a building waits for its place";
}

TEST_F(TouchTest, an_order_that_waits_for_its_place_stays_lit) {
    tap(body(axeman));
    const auto lit = [&] {
        const HudSnapshotPtr now = match->provider->snapshot();
        std::string names = now->awaits;
        for (const HudCommand &order : now->orders) names += order.chosen ? " " + order.name : "";
        return names;
    };
    EXPECT_EQ(lit(), "");
    match->provider->dispatch({.action = HudIntent::COMMAND, .request = match->orders->request(Action::ATTACK_MOVE)});
    EXPECT_EQ(lit(), "await_attack_move attack_move");
    tap(on_screen({80, 0, 50}));
    EXPECT_EQ(lit(), "");
}

TEST_F(TouchTest, each_end_of_a_wall_takes_a_tap) {
    match->world->match_state.age[0] = 3;  // walls came with bronze
    match->took_network_state();
    tap(body(citizen));
    match->placement->choose("wall");
    tap(on_screen({56, 0, 80}));
    EXPECT_TRUE(ordered().empty());
    down({900, 300}), draw({860, 300}), up({860, 300});  // the land may be moved in between
    EXPECT_TRUE(match->placement->active());
    tap(on_screen({64, 0, 80}));
    const Value wall = match->presentation.input_receipts.back()["command"];
    EXPECT_EQ(wall["to"].number() - wall["from"].number(), 4);  // cells of 2 m
    EXPECT_EQ(ordered(), Texts{"wall"});
    EXPECT_FALSE(match->placement->active());
}

TEST_F(TouchTest, two_fingers_zoom) {
    camera.set_zoom(100);
    const Vec3 before = camera.target;
    down({600, 300}), down({700, 300}, 1);
    draw({550, 300}), draw({750, 300}, 1);
    EXPECT_NEAR(camera.wanted_distance, 50, 0.01);
    EXPECT_LT(camera.target.distance_to(before), 0.01);
    up({750, 300}, 1);
    EXPECT_EQ(touch.mode(), "spent");
    draw({300, 600});  // the finger that is left moves nothing
    EXPECT_LT(camera.target.distance_to(before), 0.01);
    up({300, 600});
    EXPECT_EQ(touch.mode(), "idle");
}

TEST_F(TouchTest, without_a_match_fingers_do_nothing) {
    match->free();
    stage.frame(0.0);
    match = nullptr;
    down({600, 300}), hold();
    EXPECT_EQ(touch.mode(), "pending");
    up({600, 300});
    EXPECT_EQ(touch.mode(), "idle");
}
