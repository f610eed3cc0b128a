/*
 * Draws small scenes into an offscreen window and compares single pixels of the result. The camera
 * looks straight down from a height of 10, and at() finds the pixel under a place in the world
 * through that same camera. Mostly unlit colours on black let a test tell exactly which thing was
 * seen. Other tests read the Card counters, which tell what the last picture cost, or move the
 * texture clock by hand. The last one sends SDL events through the shared window.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "engine/platform/clock.h"
#include "engine/ui/stage.h"

// Real pictures, drawn without a display.
struct RendererTest : testing::Test {
    static Window &window() {
        // The driver has to be chosen before the first window is made. The static one is made on
        // the first call and then serves each test of the fixture, while the stage is new every
        // time.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        static Window made({"", 320, 200, false});
        return made;
    }
    Stage stage{window()};
    Camera &camera = stage.root().make<Camera>();
    Environment &air = stage.root().make<Environment>();

    RendererTest() {
        air.background = Colour::hex("000000");
        air.ambient_energy = 1.0;
        stage.camera = Weak<Camera>(&camera);
        // Up in the picture is towards negative z, right is towards positive x.
        camera.transform = Transform::at({0, 10, 0}) * Transform::turned_x(radians(-90));  // straight down, north up
    }
    static std::shared_ptr<Material> flat(Colour colour) {
        auto made = std::make_shared<Material>("shaders/engine/plain");
        made->set("albedo", colour);
        // Without shading the colour arrives as it was set, whatever the light, so it can be
        // compared exactly.
        made->set("unshaded", true);
        return made;
    }
    Colour at(const Image &image, Vec3 place) {
        // Uses the camera as it stands now, so it must not move between taking the picture and
        // reading it. The place has to be in view, as the pixel is fetched without a check here.
        const Point p = camera.screen_of(place);
        const uint8_t *pixel = image.pixel(int(p.x), int(p.y));
        return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255};
    }
};

TEST_F(RendererTest, ground_is_seen_from_above_and_not_from_below) {
    MeshBuilder ground;
    ground.quad({-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1});
    const Colour green = Colour::hex("40a060");
    stage.root().make<Model>(ground.mesh(), flat(green));
    EXPECT_NEAR(at(stage.picture(), {0.5, 0, 0.5}).g, green.g, 0.01);
    // The same ground from below: its back is not drawn, and the black background remains.
    camera.transform = Transform::at({0, -10, 0}) * Transform::turned_x(radians(90));
    EXPECT_EQ(at(stage.picture(), {0.5, 0, 0.5}).g, 0.0f);
}

TEST_F(RendererTest, instances_stand_where_their_stream_says) {
    Batch &batch = stage.root().make<Batch>(Shapes::box({1, 1, 1}), flat({}));
    batch.stream->add(Transform::at({-2, 0, 0}), Colour::hex("ff0000"));
    batch.stream->add(Transform::at({2, 0, 1}), Colour::hex("0000ff"));
    Image image = stage.picture();
    EXPECT_EQ(at(image, {-2, 0, 0}), Colour::hex("ff0000"));
    EXPECT_EQ(at(image, {2, 0, 1}), Colour::hex("0000ff"));
    const float moved[] = {1, 0, 0, 0};
    // An instance takes FLOATS numbers, so this offset is where the second one starts. The first
    // three values keep its x axis, and the fourth replaces its x of 2 by 0.
    batch.stream->patch(InstanceStream::FLOATS, moved);  // the second one's x
    image = stage.picture();
    EXPECT_EQ(at(image, {0, 0, 1}), Colour::hex("0000ff"));
    EXPECT_EQ(at(image, {2, 0, 1}), Colour::hex("000000"));
}

TEST_F(RendererTest, the_sun_throws_shadows) {
    Sun &sun = stage.root().make<Sun>();
    sun.transform = Transform::turned_x(radians(-45));  // from the south
    air.ambient_energy = 0.1;
    stage.root().make<Model>(Shapes::plane(20, 20));
    stage.root().make<Model>(Shapes::box({1, 1, 1})).transform = Transform::at({0, 2, 0});
    const Image image = stage.picture();
    // Light falling at 45 degrees moves the shadow north by the box's height, from z = 0 to -2,
    // where the box itself does not cover it. The other place lies equally far north but beside
    // the shadow. Little ambient light keeps the shadow dark.
    EXPECT_LT(at(image, {0, 0, -2}).g, at(image, {3, 0, -2}).g * 0.7f);
}

TEST_F(RendererTest, what_stands_outside_the_picture_throws_its_shadow_into_it) {
    stage.root().make<Sun>().transform = Transform::turned_x(radians(-45));
    air.ambient_energy = 0.1;
    stage.root().make<Model>(Shapes::plane(20, 20));
    Model &high = stage.root().make<Model>(Shapes::box({1, 1, 1}));
    for (const double away : {12.0, 30.0}) {
        // As high as it is far south, so at 45 degrees its shadow falls on the origin both times.
        // At 12 the box is already higher than the camera.
        high.transform = Transform::at({0, away, away});
        const Image image = stage.picture();
        EXPECT_LT(at(image, {0, 0, 0}).g, at(image, {3, 0, 0}).g * 0.7f) << away;
    }
}

TEST_F(RendererTest, blended_things_follow_their_priority) {
    for (const int order : {2, 1}) {
        const auto material = flat(Colour::hex(order == 2 ? "ff0000" : "0000ff"));
        material->blend = Material::Blend::MIX;
        // The higher number is drawn later. Red is also added first, so neither the order of
        // adding nor the height can explain a red result.
        material->priority = order;
        stage.root().make<Model>(Shapes::plane(4, 4), material).transform = Transform::at({0, order == 2 ? 0.0 : 1.0, 0});
    }
    // The red one lies lower and comes last. It is hidden only by what writes depth.
    EXPECT_EQ(at(stage.picture(), {0, 0, 0}), Colour::hex("ff0000"));
}

TEST_F(RendererTest, a_smaller_picture_fills_the_window) {
    stage.root().make<Model>(Shapes::plane(4, 4), flat(Colour::hex("808080")));
    stage.renderer.quality.scale = 0.5;
    const Image image = stage.picture();
    // Near a corner of the plane, away from the middle: a half-size picture that was not stretched
    // would miss this place.
    EXPECT_NEAR(at(image, {1.5, 0, -1.5}).r, 0.5f, 0.02f);
}

TEST_F(RendererTest, a_picture_may_be_a_single_pixel) {
    // 320 * 0.001 is less than one pixel, so the size has to be kept from falling to zero.
    // Occlusion and the sun are on so that their passes meet the tiny size too.
    stage.renderer.quality.scale = 0.001;
    stage.renderer.quality.occlusion = true;
    stage.root().make<Sun>();
    air.background = Colour::hex("40a060");
    EXPECT_EQ(at(stage.picture(), {}), air.background);
}

TEST_F(RendererTest, batches_share_a_stream_and_take_a_new_one) {
    Batch &low = stage.root().make<Batch>(Shapes::plane(1, 1), flat({}));
    Batch &high = stage.root().make<Batch>(Shapes::box({0.5, 0.5, 0.5}), flat(Colour::hex("808080")));
    high.stream = low.stream;
    low.stream->add(Transform::at({1, 0, 0}), Colour::hex("00ff00"));
    EXPECT_EQ(at(stage.picture(), {1.4, 0, 0.4}), Colour::hex("00ff00"));
    // The box's own grey is multiplied by the green of the shared instance, which leaves half of
    // it.
    EXPECT_NEAR(at(stage.picture(), {1, 0.25, 0}).g, 0.5f, 0.01f);
    // The card gives the number of the old buffer to the new one.
    low.stream = high.stream = nullptr;
    low.stream = high.stream = std::make_shared<InstanceStream>();
    low.stream->add(Transform::at({-1, 0, 0}), Colour::hex("00ff00"));
    // The new instance has to be seen and the old one gone; a batch still tied to the old stream
    // would fail one or the other.
    EXPECT_EQ(at(stage.picture(), {-1.4, 0, 0.4}), Colour::hex("00ff00"));
    EXPECT_EQ(at(stage.picture(), {1.4, 0, 0.4}), Colour::hex("000000"));
}

TEST_F(RendererTest, a_second_pass_lies_on_the_first) {
    const auto first = flat(Colour::hex("ff0000"));
    first->next = flat(Colour::hex("0000ff"));
    // The second pass has the same depth as the first and must not be rejected for it. Red plus
    // blue gives ff00ff.
    first->next->blend = Material::Blend::ADD;
    stage.root().make<Model>(Shapes::sphere(1, 2, 12, 6), first);
    EXPECT_EQ(at(stage.picture(), {0.3, 0.8, 0.3}), Colour::hex("ff00ff"));
}

TEST_F(RendererTest, what_is_hidden_can_shine_through) {
    const auto seen = flat(Colour::hex("ff0000"));
    seen->next = flat(Colour::hex("0000ff"));
    seen->next->blend = Material::Blend::MIX;
    seen->next->behind = true;
    seen->next->priority = Material::SHINES_THROUGH;
    seen->priority = Material::UNITS;
    const auto comrade = flat(Colour::hex("ffffff"));
    comrade->priority = Material::UNITS;
    stage.root().make<Model>(Shapes::plane(4, 1), seen);
    stage.root().make<Model>(Shapes::plane(1, 1), comrade).transform = Transform::at({-1.4, 1, 0});
    // The wall covers the middle of the red strip, where blue has to show. The white comrade
    // covers its left end, and there blue must not show. So the blue pass has to come after the
    // wall and before the units: by then the wall can hide the strip, but the comrade is not yet
    // there.
    stage.root().make<Model>(Shapes::plane(1, 4), flat(Colour::hex("00ff00"))).transform = Transform::at({0, 1, 0});
    const Image image = stage.picture();
    EXPECT_EQ(at(image, {1.5, 0, 0}), Colour::hex("ff0000"));
    EXPECT_EQ(at(image, {0, 0, 0}), Colour::hex("0000ff"));
    EXPECT_EQ(at(image, {0, 1, 1.5}), Colour::hex("00ff00"));
    EXPECT_EQ(at(image, {-1.4, 1, 0}), Colour::hex("ffffff"));  // he hides as one does
}

TEST_F(RendererTest, what_shines_through_in_layers_is_one_and_uncovers_nothing) {
    const auto seen = flat(Colour::hex("ff0000"));
    seen->next = flat(Colour::hex("0000ff80"));
    seen->next->blend = Material::Blend::MIX;
    seen->next->behind = seen->next->once = true;
    seen->next->priority = Material::SHINES_THROUGH;
    const auto comrade = flat(Colour::hex("ffffff"));
    seen->priority = comrade->priority = Material::UNITS;
    for (const double height : {0.0, 0.5}) stage.root().make<Model>(Shapes::plane(2, 2), seen).transform = Transform::at({0, height, 0});
    stage.root().make<Model>(Shapes::plane(2, 2), comrade).transform = Transform::at({0, 1, 0});
    stage.root().make<Model>(Shapes::plane(3, 3), flat(Colour::hex("00ff00"))).transform = Transform::at({0, 1.5, 0});
    // Half of the wall's green and half blue, as alpha 80 is about 0.5. Without once, both layers
    // would blend and leave 0.25 of green and 0.75 of blue. Any red or more light would mean that
    // a covered unit had come through.
    const Colour middle = at(stage.picture(), {0, 1.5, 0});
    EXPECT_NEAR(middle.r, 0.0f, 0.01f);
    EXPECT_NEAR(middle.g, 0.5f, 0.01f);
    EXPECT_NEAR(middle.b, 0.5f, 0.01f);
}

TEST_F(RendererTest, corners_read_heights_from_a_picture) {
    const float heights[] = {0, 0, 0, 5};  // the last corner rises halfway to the eye
    auto material = std::make_shared<Material>("tests/engine/shaders/lifted");
    material->set("heights", std::make_shared<Texture>(Image::of_floats(2, 2, Image::Format::R32F, heights)));
    std::vector<float> paints(64);
    paints[60] = 1.0f;
    material->set("paints", paints);
    stage.root().make<Model>(Shapes::plane(2, 2), material);
    const Image image = stage.picture();
    EXPECT_NEAR(at(image, {0.9, 0, -0.9}).r, 0.5f, 0.01f);
    // From 10 high, a place 5 up appears twice as far from the middle as on the ground: 0.9 looks
    // like 1.8, outside a flat plane that ends at 1. Colour there proves that the corner was
    // lifted. The corner opposite in x stays down, so the same height shows nothing.
    EXPECT_NEAR(at(image, {0.9, 5, 0.9}).r, 0.5f, 0.01f);
    EXPECT_EQ(at(image, {-0.9, 5, 0.9}).r, 0.0f);
}

TEST_F(RendererTest, a_picture_that_rests_is_drawn_and_comes_back) {
    Image halves(256, 256, Image::Format::RGBA8, std::vector<uint8_t>(256 * 256 * 4, 255));
    // The left half loses its red and becomes cyan, the right half loses its blue and becomes
    // yellow.
    for (int y = 0; y < 256; ++y)
        for (int x = 0; x < 256; ++x) halves.pixel(x, y)[x < 128 ? 0 : 2] = 0;
    Texture::Options options;
    options.colour = options.mipmaps = options.rests = true;
    const std::shared_ptr<Texture> texture = Texture::decoded(halves.png(), options);
    ASSERT_TRUE(texture);
    const std::shared_ptr<Material> material = flat({});
    material->set("albedo_map", texture);
    MeshBuilder ground;
    ground.quad({-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1});
    const std::shared_ptr<Mesh> mesh = ground.mesh();
    // One pair per corner, in the order of the quad, so that the image's left edge lies at x = -1.
    mesh->edit(0).uvs = {0, 0, 1, 0, 1, 1, 0, 1};
    Model &model = stage.root().make<Model>(mesh, material);
    const auto is_right = [&] {
        const Image picture = stage.picture();
        return at(picture, {-0.5, 0, 0}) == Colour::hex("00ffff") && at(picture, {0.5, 0, 0}) == Colour::hex("ffff00");
    };
    EXPECT_TRUE(is_right());
    model.visible = false;
    double seconds = seconds_now();
    // Time is played forward in steps of 0.1 past the resting limit, without waiting. The model is
    // hidden, so nothing uses the texture meanwhile.
    for (double end = seconds + Texture::REST_SECONDS + 1; seconds < end; seconds += 0.1) Texture::begin_frame(seconds);
    EXPECT_TRUE(texture->is_resting());
    model.visible = true;
    // The first picture after the rest has to be right already, though the texture is back only
    // after the next begin_frame().
    EXPECT_TRUE(is_right());
    Texture::begin_frame(seconds_now());
    EXPECT_FALSE(texture->is_resting());
    EXPECT_TRUE(is_right());
}

TEST_F(RendererTest, no_frame_waits_for_the_pictures_of_what_comes_into_view) {
    Image noise(1024, 1024, Image::Format::RGBA8);  // each takes longer than a frame has time for
    uint32_t seed = 1;
    // Noise hardly compresses, which keeps decoding slow, and the fixed seed makes the same bytes
    // on every run. The multiplication wraps at 32 bits.
    for (uint8_t &byte : noise.bytes) byte = uint8_t((seed = seed * 1664525u + 1013904223u) >> 24);
    const std::string file = noise.png();
    stage.draw();
    constexpr int64_t THINGS = 3;
    for (int64_t i = 0; i < THINGS; ++i) {
        const std::shared_ptr<Material> material = flat({});
        material->set("albedo_map", Texture::decoded(file, {}));
        stage.root().make<Model>(Shapes::plane(1, 1), material);
    }
    stage.draw();
    // Things whose pictures are not ready are left out of the frame instead of holding it up.
    // Three more frames have to be enough, so on average at least one becomes ready in each.
    EXPECT_LT(Card::objects, THINGS);
    for (int64_t i = 0; i < THINGS; ++i) stage.draw();
    EXPECT_EQ(Card::objects, THINGS);
}

TEST_F(RendererTest, a_pass_over_the_screen_reads_how_far_things_are) {
    stage.root().make<Model>(Shapes::box({2, 2, 2}));  // its top is 9 m from the eye
    auto material = std::make_shared<Material>("tests/engine/shaders/distances");
    material->blend = Material::Blend::MIX;
    // The pass covers the whole screen, and the box must not hide it.
    material->depth_test = false;
    stage.root().make<Batch>(Shapes::screen(), material).stream->add({});
    EXPECT_NEAR(at(stage.picture(), {0, 1, 0}).r, 9.0f / 20, 0.01f);
}

TEST_F(RendererTest, near_things_give_way_to_their_likes_from_afar) {
    Batch &far = stage.root().make<Batch>(Shapes::plane(1, 1), flat(Colour::hex("0000ff")));
    Batch &near = stage.root().make<Batch>(Shapes::plane(1, 1), flat(Colour::hex("ff0000")));
    far.stream->add({}), near.stream->add({});
    near.farthest = far.nearest = 20;
    const Colour red = Colour::hex("ff0000"), blue = Colour::hex("0000ff");
    struct Case { double height; Colour seen; };
    // Both squares lie at the same place and change over at 20. Going back to 19 checks that red
    // returns after blue has been shown.
    for (const Case &c : {Case{10, red}, Case{19, red}, Case{21, blue}, Case{19, red}}) {
        camera.transform.origin.y = c.height;
        EXPECT_EQ(at(stage.picture(), {0, 0, 0}), c.seen) << c.height;
    }
}

// Five squares in a mesh: the three in the picture are neighbours, the outer ones lie far beside it.
TEST_F(RendererTest, parts_out_of_the_picture_are_left_out) {
    MeshBuilder ground;
    std::vector<Batch::Part> parts;
    for (const double x : {-40, -2, 0, 2, 40}) {
        ground.quad({x - 1, 0, -1}, {x + 1, 0, -1}, {x + 1, 0, 1}, {x - 1, 0, 1});
        // First index and number of indices: a square has two triangles, so 6. The size is read
        // before the new part goes in, which gives 0, 6, 12, 18 and 24.
        parts.push_back({Box{{x - 1, 0, -1}, {x + 1, 0, 1}}, parts.size() * 6, 6});
    }
    const std::shared_ptr<Mesh> mesh = ground.mesh();
    const Colour red = Colour::hex("ff0000");
    Batch &whole = stage.root().make<Batch>(mesh, flat(red)), &one = stage.root().make<Batch>(mesh, flat(red));
    whole.stream->add({}), one.stream->add({});
    whole.parts = parts, one.parts = {parts[3]};
    one.visible = false;
    EXPECT_EQ(at(stage.picture(), {-2, 0, 0}), red);
    // The squares at -2, 0 and 2 follow one another in the mesh, so one call can draw them: 3 * 2
    // = 6 triangles out of 10.
    EXPECT_EQ(Card::calls, 1);
    EXPECT_EQ(Card::triangles, 6);
    std::swap(whole.visible, one.visible);
    const Image image = stage.picture();
    EXPECT_EQ(at(image, {2, 0, 0}), red);
    EXPECT_EQ(at(image, {-2, 0, 0}).r, 0.0f);
    // This square lies at x = -40, so no part is left in view and not even an empty call may be
    // made.
    one.parts = {parts[0]};
    stage.picture();
    EXPECT_EQ(Card::calls, 0);
}

TEST_F(RendererTest, a_picture_can_be_timed_and_counted) {
    Batch &batch = stage.root().make<Batch>(Shapes::box({1, 1, 1}), flat({}));
    for (int i = 0; i < 3; ++i) batch.stream->add(Transform::at({double(i), 0, 0}), {});
    stage.picture();
    // Objects count instances, not batches: one batch of 3 boxes, with 12 triangles to a box,
    // makes 36.
    EXPECT_EQ(Card::objects, 3);
    EXPECT_EQ(Card::triangles, 36);
    // Nothing is timed until measures is set. Several pictures follow then, so that the test does
    // not depend on the first one giving a time.
    EXPECT_EQ(stage.card_timer.milliseconds(), 0.0);
    stage.measures = true;
    for (int i = 0; i < 9; ++i) stage.picture();
    EXPECT_GT(stage.card_timer.milliseconds(), 0.0);

    stage.renderer.enabled = false;
    stage.picture();
    // The counters have to start afresh even when nothing is drawn, or the calls of the picture
    // before would still stand here.
    EXPECT_EQ(Card::calls, 0);
}

// Here because a test program can open only one window. A quick Ctrl and 4 is over before the frame that hears of it.
TEST_F(RendererTest, keys_tell_what_was_held_with_them) {
    // Empties the queue, as events left from opening the window would add letters to the result.
    window().poll();
    const auto key = [](uint32_t type, SDL_Scancode place, uint16_t held) {
        SDL_Event e{};
        e.type = type;
        e.key.keysym.scancode = place;
        e.key.keysym.mod = held;
        SDL_PushEvent(&e);
    };
    key(SDL_KEYDOWN, SDL_SCANCODE_LCTRL, KMOD_LCTRL);
    key(SDL_KEYDOWN, SDL_SCANCODE_4, KMOD_LCTRL);
    SDL_Event click{};
    click.type = SDL_MOUSEBUTTONDOWN;
    SDL_PushEvent(&click);
    key(SDL_KEYUP, SDL_SCANCODE_LCTRL, KMOD_NONE);
    SDL_PushEvent(&click);
    std::string held;
    for (const InputEvent &event : window().poll()) held += event.ctrl ? 'c' : '-';
    // Ctrl down, 4 and the first click are held; Ctrl up and the second click are not. A mouse
    // event carries no modifiers in SDL, so the state has to be followed from event to event.
    // Asking once for the whole poll would give both clicks the same answer.
    EXPECT_EQ(held, "ccc--");
}
