/*
 * Checks the geometry that shapes and builders hand to the card, along with noise images and ray
 * hits. Which way a triangle faces follows from the order of its corners, so expect_outward()
 * takes the cross product of two edges and compares it with the direction from the origin and with
 * the stored normal. It holds only for closed bodies around the origin; the flat ground is checked
 * by hand.
 */
#include <gtest/gtest.h>

#include "engine/gfx/image.h"
#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"

// Every triangle of a closed body around the origin has to look away from it, and so have its normals.
static void expect_outward(const Mesh &mesh) {
    const Surface &s = mesh.surfaces()[0];
    // Without this an empty mesh would pass, as the loop would have nothing to refuse.
    ASSERT_GT(s.triangles(), 0u);
    for (size_t i = 0; i < s.triangles(); ++i) {
        const auto [a, b, c] = s.triangle(i);
        const Vec3 from = s.point(a), normal = (s.point(b) - from).cross(s.point(c) - from);
        // The sum of the corners is three times the triangle's centre; only the sign matters, so
        // it is not divided. A triangle collapsed at the tip of a cone has a zero normal and fails
        // here.
        EXPECT_GT(normal.dot(from + s.point(b) + s.point(c)), 0.0) << "triangle " << i;
        EXPECT_GT(normal.dot({s.normals[a * 3], s.normals[a * 3 + 1], s.normals[a * 3 + 2]}), 0.0) << "triangle " << i;
    }
}

TEST(Shapes, look_outward) {
    expect_outward(*Shapes::box({1, 2, 3}));
    expect_outward(*Shapes::sphere(0.8, 1.6, 8, 4));
    expect_outward(*Shapes::cylinder(0.5, 0.5, 2.61, 8));
    expect_outward(*Shapes::cylinder(0.0, 0.5, 1.0, 6));
}

TEST(MeshBuilder, takes_triangles_clockwise_and_lights_their_front) {
    MeshBuilder ground;
    ground.quad({0, 0, 0}, {2, 0, 0}, {2, 0, 2}, {0, 0, 2});  // as seen from above
    const auto mesh = ground.mesh();
    const Surface &s = mesh->surfaces()[0];
    EXPECT_EQ(s.normals[1], 1.0f);
    const auto [a, b, c] = s.triangle(0);
    // In the order given, the first three corners have a cross product of y = -4. A positive one
    // shows that the builder has turned the triangle round.
    EXPECT_GT((s.point(b) - s.point(a)).cross(s.point(c) - s.point(a)).y, 0.0);  // counter-clockwise for the card
}

TEST(MeshBuilder, copies_keep_their_front_when_mirrored) {
    MeshBuilder to;
    // A negative scale on one axis mirrors the box and would leave its triangles facing inward
    // unless add() turns them back.
    to.add(*Shapes::box({1, 1, 1}), Transform::scaled({-1, 2, 1}));
    to.set_normals();
    expect_outward(*to.mesh());
}

TEST(Surface, repeats_its_triangles_with_or_without_indices) {
    const Surface indexed = Shapes::box({1, 2, 3})->surfaces()[0];
    Surface plain;
    plain.points = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    plain.uvs = {0, 0, 1, 0, 0, 1};
    for (const Surface &one : {indexed, plain}) {
        const Surface all = one.repeated(3);
        ASSERT_EQ(all.triangles(), one.triangles() * 3);
        EXPECT_EQ(all.uvs.size(), one.uvs.size() * 3);
        for (size_t i = 0; i < all.triangles(); ++i) {
            const auto made = all.triangle(i), from = one.triangle(i % one.triangles());
            // Indices move on by one set of vertices per copy: triangle 2 of the plain surface is
            // 0, 1, 2 plus 2 * 3, which is 6, 7, 8.
            for (int corner = 0; corner < 3; ++corner) EXPECT_EQ(made[corner], from[corner] + i / one.triangles() * one.vertices());
        }
    }
}

TEST(Image, noise_has_no_seam) {
    NoiseField waves;
    waves.frequency = 0.022;
    const Image image = Image::of_noise(waves, 64);
    int worst = 0, inside = 0;
    for (int i = 0; i < 64; ++i) {
        // In a tiled image column 63 meets column 0, and row 63 row 0. That step is measured
        // against the one between two neighbours in the middle.
        worst = std::max({worst, std::abs(*image.pixel(63, i) - *image.pixel(0, i)), std::abs(*image.pixel(i, 63) - *image.pixel(i, 0))});
        inside = std::max(inside, std::abs(*image.pixel(31, i) - *image.pixel(32, i)));
    }
    EXPECT_LE(worst, 2 * inside + 4);
    EXPECT_EQ(*std::max_element(image.bytes.begin(), image.bytes.end()), 255);
    EXPECT_EQ(*std::min_element(image.bytes.begin(), image.bytes.end()), 0);
}

TEST(Mesh, tells_where_a_ray_meets_it) {
    const auto box = Shapes::box({2, 2, 2});
    // The box reaches up to y = 1, so a ray going down from 5 meets it after 4. The next one
    // passes at x = 3, and the last looks away: what lies behind its start does not count.
    EXPECT_NEAR(*box->hit({{0, 5, 0}, {0, -1, 0}}), 4.0, 1e-9);
    EXPECT_FALSE(box->hit({{3, 5, 0}, {0, -1, 0}}));
    EXPECT_FALSE(box->hit({{0, 5, 0}, {0, 1, 0}}));
}
