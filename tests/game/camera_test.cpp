/*
 * Drives the camera and the key bindings as a player does, by events and frames, and measures what
 * comes out. CameraTest puts an RtsCamera into a Tree: events set the wish, such as a held key,
 * the pointer's place or a wanted distance, and tree.frame() carries it out. One test checks the
 * height of the ground against a tiny map worked out by hand. KeysTest works on the bindings kept
 * in Prefs, which are shared by the whole program and therefore emptied before each test.
 */
#include <gtest/gtest.h>

#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "player/keys.h"
#include "player/prefs.h"
#include "view/height_field.h"
#include "view/rts_camera.h"

// The tree owns the camera, so the reference is good as long as the fixture. The map is a square
// of 384 m and the view starts above its middle.
struct CameraTest : testing::Test {
    Window window{{"", 1280, 720, true}};
    Tree tree{window};
    RtsCamera &camera = tree.root().make<RtsCamera>();

    CameraTest() {
        camera.set_map_bounds({{}, {384, 384}});
        camera.focus_position({192, 3, 192});
    }
    void key(int32_t code, bool pressed, bool ctrl = false) {
        tree.handle({.kind = InputEvent::Kind::KEY, .pressed = pressed, .ctrl = ctrl, .key = code});
    }
    void point(Point at, Point motion = {}) {
        tree.handle({.kind = InputEvent::Kind::MOTION, .position = at, .motion = motion});
    }
    void button(InputEvent::Button which, bool pressed = true) {
        tree.handle({.kind = InputEvent::Kind::BUTTON, .button = which, .pressed = pressed, .position = {640, 360}});
    }
    // Runs a single frame of that length and returns how far the view's target moved, whatever the
    // direction.
    double pan_of(double seconds) {
        const Vec3 before = camera.target;
        tree.frame(seconds);
        return camera.target.distance_to(before);
    }
};

TEST_F(CameraTest, looks_more_down_from_afar) {
    // Between the corner points 27.52 m at 30 degrees, 76 m at 35 and 337.25 m at 55, the pitch
    // follows the logarithm of the distance. For 50 m that is ln(50 / 27.52) / ln(76 / 27.52) =
    // 0.588 of the way from 30 to 35, so 32.94. Further out it stays at 55.
    for (const auto &[distance, pitch] : {std::pair{27.52, 30.0}, {50.0, 32.94}, {76.0, 35.0}, {126.13, 41.8}, {337.25, 55.0}, {431.0, 55.0}})
        EXPECT_NEAR(RtsCamera::pitch_at(distance), pitch, 0.01) << distance;
    EXPECT_NEAR(camera.max_distance, 431.68, 0.01);
    camera.set_map_bounds({{}, {300, 300}});
    // The limit grows with the map's side: 431.68 / 384 and 337.25 / 300 are the same ratio.
    EXPECT_NEAR(camera.max_distance, 337.25, 0.01);
}

TEST_F(CameraTest, zooms_by_notches_and_eases) {
    button(InputEvent::WHEEL_DOWN);
    // One notch out divides the distance by 0.88, and one notch in multiplies by it: 76 / 0.88 =
    // 86.36, then back to 76 and on to 66.88. The distance in use waits for the next frame and
    // eases towards the wish.
    EXPECT_NEAR(camera.wanted_distance, 86.3636, 1e-3);
    button(InputEvent::WHEEL_UP), button(InputEvent::WHEEL_UP);
    EXPECT_NEAR(camera.wanted_distance, 66.88, 1e-2);
    EXPECT_EQ(camera.distance, 76.0);
    tree.frame(1.0 / 60);
    EXPECT_LT(camera.distance, 76.0);
    // Both zoom keys held together cancel out, so the wish stays where it was.
    key(Key::EQUAL, true), key(Key::MINUS, true);
    tree.frame(1.0);
    EXPECT_NEAR(camera.wanted_distance, 66.88, 1e-2);
}

TEST_F(CameraTest, a_turned_phone_shows_the_same_land_in_the_same_size) {
    const auto turn = [&](Point size) {
        // The window needs its new size before the event goes out, as the event itself carries
        // none.
        window.set_size(size);
        tree.handle({.kind = InputEvent::Kind::RESIZED});
    };
    const auto metres_of_100_pixels = [&] {
        const Point middle = window.size() * 0.5f;
        return camera.ground_point(middle)->distance_to(*camera.ground_point(middle + Point{100, 0}));
    };
    for (const double distance : {RtsCamera::MIN_DISTANCE, 76.0, 150.0, camera.max_distance}) {
        SCOPED_TRACE(distance);
        turn({844, 390});
        camera.set_zoom(distance);
        // Ten seconds are enough for the easing to come to rest before anything is measured.
        tree.frame(10);
        const double before = metres_of_100_pixels();
        turn({390, 844});
        if (distance <= 150) {
            EXPECT_NEAR(metres_of_100_pixels(), before, 0.01 * before);
        }
        EXPECT_LE(camera.distance, camera.max_distance);
        turn({844, 390});
        // The limit that applies while the phone is upright must not overwrite the distance the
        // player chose.
        EXPECT_NEAR(camera.distance, distance, 1e-6) << "turned back";
    }
}

TEST_F(CameraTest, pans_as_fast_whatever_pushes) {
    key('A', true, true);
    EXPECT_EQ(pan_of(0.1), 0.0);  // Ctrl+A finds a building
    key(Key::LEFT, true);
    const double speed = pan_of(0.1);
    // Speed grows with the distance of the camera, so the land passes at a like pace on the
    // screen: 0.33695 * 76 m in a second, a tenth of it in this frame.
    EXPECT_NEAR(speed, 0.33695 * 76 * 0.1, 1e-3);
    key(Key::UP, true);
    // Two arrows and the pointer at the left edge push at once. Neither the diagonal nor the
    // second source may add speed.
    point({0, 300});
    EXPECT_NEAR(pan_of(0.1), speed, 1e-6);
    key(Key::LEFT, false), key(Key::UP, false);
    // The band is 12 pixels wide: 1280 - 12 = 1268.
    point({1268, 300});  // the band's first pixel
    EXPECT_NEAR(pan_of(0.1), speed, 1e-6);
    point({1280, 300});  // outside
    EXPECT_EQ(pan_of(0.1), 0.0);
    point({1279, 300});
    InputEvent lost;
    lost.kind = InputEvent::Kind::MOUSE_LEFT;  // on its way to another window
    tree.handle(lost);
    EXPECT_EQ(pan_of(0.1), 0.0);
    // The release of a held key goes to the window that has the focus by then, so the loss of
    // focus has to let go of D here.
    key('D', true);
    lost.kind = InputEvent::Kind::FOCUS_LOST;
    tree.handle(lost);
    EXPECT_EQ(pan_of(0.1), 0.0);
}

TEST_F(CameraTest, each_edge_and_arrow_leads_to_its_own_side) {
    struct Case { const char *side; Point edge; int32_t arrow; double x, z; };
    for (const Case &c : {Case{"left", {0, 300}, Key::LEFT, -1, 0}, Case{"right", {1279, 300}, Key::RIGHT, 1, 0},
                          Case{"up", {640, 0}, Key::UP, 0, -1}, Case{"down", {640, 719}, Key::DOWN, 0, 1}}) {
        SCOPED_TRACE(c.side);
        const auto moved = [&] {
            const Vec3 before = camera.target;
            const double way = pan_of(0.1);
            EXPECT_GT(way, 0.0);
            // Dividing by the way leaves the bare direction, so edge and arrow can be compared
            // with the same unit vector. Up on the screen is -z on the map.
            return (camera.target - before) / way;
        };
        point(c.edge);
        EXPECT_LT(moved().distance_to({c.x, 0, c.z}), 1e-6);
        // Away from the edge first, or the pointer would go on pushing along with the arrow.
        point({640, 300});
        key(c.arrow, true);
        EXPECT_LT(moved().distance_to({c.x, 0, c.z}), 1e-6);
        key(c.arrow, false);
    }
}

TEST_F(CameraTest, a_box_dragged_to_the_edge_keeps_the_view) {
    const auto left = [&](bool pressed) {
        // x = 1275 lies inside the band, so the pressed button alone is what holds the view still.
        tree.handle({.kind = InputEvent::Kind::BUTTON, .button = InputEvent::LEFT, .pressed = pressed, .position = {1275, 300}});
    };
    left(true);
    EXPECT_EQ(pan_of(0.1), 0.0);
    left(false);
    EXPECT_GT(pan_of(0.1), 0.0);
}

TEST_F(CameraTest, dragging_keeps_the_ground_under_the_pointer) {
    const Vec3 held = *camera.ground_point({700, 400});
    button(InputEvent::MIDDLE);
    // The pointer comes from (700, 400) by its motion of (-100, -100). The button event above
    // stands at (640, 360), so the drag has to go by the motion and not by where the button went
    // down.
    point({600, 300}, {-100, -100});
    const Vec3 now = *camera.ground_point({600, 300});
    EXPECT_NEAR(now.x, held.x, 1e-6);
    EXPECT_NEAR(now.z, held.z, 1e-6);
    EXPECT_NEAR(camera.screen_of(now).x, 600, 1e-3);
    EXPECT_NEAR(camera.screen_of(now).y, 300, 1e-3);
}

TEST_F(CameraTest, goes_back_through_alerts) {
    camera.set_last_alert({10, 0, 10});
    camera.set_last_alert({25, 0, 10});  // the same place
    EXPECT_EQ(camera.alerts().size(), 1u);
    // Alerts 15 m apart were one place; at 17 m each is a new one: 42, 59, 76, 93 and 110. With
    // the first that makes six, and the list keeps the five latest.
    for (int i = 1; i <= 5; ++i) camera.set_last_alert({25.0 + 17 * i, 0, 10});
    EXPECT_EQ(camera.alerts().size(), 5u);
    camera.focus_alert();
    EXPECT_EQ(camera.target.x, 110.0);
    camera.focus_alert();
    EXPECT_EQ(camera.target.x, 93.0);
}

TEST_F(CameraTest, the_latest_alert_comes_first_even_in_an_old_place) {
    const auto asked = [&] { return camera.focus_alert(), camera.target.x; };
    const auto wait = [&](int seconds) { while (seconds-- > 0) tree.frame(1.0); };
    camera.set_last_alert({20, 0, 10});
    wait(60);
    camera.set_last_alert({90, 0, 10});
    wait(60);
    camera.set_last_alert({21, 0, 10});  // they are back
    // The new alert 1 m beside the oldest one brings that place to the front again, at its new
    // position.
    EXPECT_EQ(asked(), 21);
    wait(1);
    camera.set_last_alert({22, 0, 10});
    EXPECT_EQ(asked(), 90);  // the fight goes on, and the player looks further back
    // One second after the last alert the place counted as the same fight and didn't interrupt the
    // player's walk back. After a minute of quiet it is news again and the walk starts afresh.
    wait(60);
    camera.set_last_alert({23, 0, 10});
    EXPECT_EQ(asked(), 23);
}

TEST(Height, follows_the_triangles_of_the_drawn_ground) {
    MapData map;
    map.width = 2, map.size_m = 4;
    // Two by two cells of 2 m, with centres at 1 and 3. Each square between centres is cut from
    // north-west to south-east, so its middle is (0 + 5) / 2 = 2.5. At (2.5, 1.5) the
    // north-eastern triangle gives 0.75 * 1 + 0.25 * (5 - 1) = 1.75. Points beyond the outer
    // centres take the height of the nearest one.
    map.height = {0, 1, 2, 5};
    map.terrain.resize(4);
    struct Case { const char *name; Vec2 at; double height; };
    for (const Case &c : {Case{"a cell's centre", {3, 1}, 1}, Case{"between two", {2, 1}, 0.5}, Case{"middle of the square", {2, 2}, 2.5},
                          Case{"north-eastern triangle", {2.5, 1.5}, 1.75}, Case{"south-western triangle", {1.5, 2.5}, 2.25},
                          Case{"level edge", {0, 1}, 0}, Case{"outside", {-9, 99}, 2}, Case{"last corner", {4, 4}, 5}})
        EXPECT_DOUBLE_EQ(Height::height_at(map, c.at), c.height) << c.name;
    EXPECT_EQ(Height::texture(map), Height::texture(map));
}

struct KeysTest : testing::Test {
    KeysTest() { Prefs::use_document(""); }
};

TEST_F(KeysTest, actions_swap_share_or_refuse) {
    EXPECT_TRUE(Keys::valid(Keys::defaults()));
    EXPECT_TRUE(Keys::assign("stop", 'Q').moved.empty());  // orders and the grid may share
    EXPECT_EQ(Keys::code("grid_0"), 'Q');
    EXPECT_EQ(Keys::assign("stop", 'W').reason, "keys_taken");  // pan_up can't take the shared key
    // The key belonged to guard, and guard takes over the old key of home in exchange. The moved
    // list names whoever got another key this way.
    EXPECT_EQ(Keys::assign("home", 'J').moved, std::vector<std::string>{"guard"});
    EXPECT_EQ(Keys::code("guard"), Key::HOME);
    for (const int32_t key : {int32_t(Key::ESCAPE), int32_t(Key::TAB), int32_t('1'), int32_t(Key::LEFT), '1' | Key::CTRL_FLAG})
        EXPECT_EQ(Keys::assign("pan_left", key).reason, "keys_fixed");
    // Stop, home and guard: the document holds just what differs from the defaults.
    EXPECT_EQ(Prefs::keys().dict().size(), 3u);
    Keys::reset();
    EXPECT_TRUE(Keys::is_default());
    EXPECT_TRUE(Prefs::keys().dict().empty());
}

TEST_F(KeysTest, stored_keys_that_do_not_fit_are_undone) {
    // 81.0 is Q and is taken although it is written as a fraction. 88 is X and is refused. An
    // unknown action and a key given as text are passed over, without harm to the entry that fits.
    Prefs::use_document(R"({"keys": {"stop": 81.0, "home": 88, "nonsense": 5, "guard": "Q"}})");
    EXPECT_EQ(Keys::code("stop"), 'Q');
    EXPECT_EQ(Keys::code("home"), Key::HOME);  // X belongs to the grid
    EXPECT_EQ(Keys::code("guard"), 'J');
    // Two actions on the same key spoil the set as a whole: stop goes back too, although 81 was
    // accepted above.
    Prefs::use_document(R"({"keys": {"home": 299, "alert": 299, "stop": 81}})");
    EXPECT_TRUE(Keys::is_default());
}

TEST_F(KeysTest, labels) {
    EXPECT_EQ(Keys::label('B' | Key::CTRL_FLAG), "Ctrl+B");
    EXPECT_EQ(Keys::help_labels().back(), "Ctrl+B A S K D");
    InputEvent e;
    e.key = 'D';
    EXPECT_EQ(Keys::find_action(e), "");
    // The meta key counts like Ctrl, while plain D finds no action.
    e.meta = true;
    EXPECT_EQ(Keys::found_building(Keys::find_action(e)), "dock");
}
