#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "engine/ui/stage.h"

// Real pictures, drawn without a display.
struct RendererTest : testing::Test {
    static Window &window() {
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
        camera.transform = Transform::at({0, 10, 0}) * Transform::turned_x(radians(-90));  // straight down, north up
    }
    static std::shared_ptr<Material> flat(Colour colour) {
        auto made = std::make_shared<Material>("shaders/engine/plain");
        made->set("albedo", colour);
        made->set("unshaded", true);
        return made;
    }
    Colour at(const Image &image, Vec3 place) {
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
    EXPECT_LT(at(image, {0, 0, -2}).g, at(image, {3, 0, -2}).g * 0.7f);
}

TEST_F(RendererTest, blended_things_follow_their_priority) {
    for (const int order : {2, 1}) {
        const auto material = flat(Colour::hex(order == 2 ? "ff0000" : "0000ff"));
        material->blend = Material::Blend::MIX;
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
    EXPECT_NEAR(at(image, {1.5, 0, -1.5}).r, 0.5f, 0.02f);
}
