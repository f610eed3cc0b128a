/*
 * Checks the bodies that units are drawn with: the shipped binding, one chosen while some files
 * are held back, and one whose bundle is absent. The BodyBinding that BodyRegistry hands out is
 * judged by its marker flag, its status text and its scale per role. Two more tests feed small
 * made-up inputs to the folding of pose images and to the audit of skinned surfaces.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/portions.h"
#include "view/units/body_registry.h"
#include "view/units/hint_models.h"
#include "view/units/unit_bundle_audit.h"
#include "view/units/unit_motion.h"

// One wrong number in it, and all armies are grey posts.
TEST(BodyBundle, what_ships_passes_every_check) {
    const BodyBinding &bodies = BodyRegistry::shipped();
    EXPECT_FALSE(bodies.marker) << bodies.status;
    for (const double scale : bodies.scales) EXPECT_NEAR(scale, 1.0, 0.1);
    for (const std::string_view role : Hints::ROLES) {
        EXPECT_TRUE(UnitMotion::shipped().of(Hints::role_index(role))) << role;
        EXPECT_TRUE(Hints::landmarks(role)) << role;
    }
}

TEST(BodyBundle, bodies_that_are_still_to_come_keep_nobody_waiting) {
    // The filter outlasts this test unless it is lifted, so the binding is chosen between the two
    // calls and examined after the second.
    Portions::hold_back([](std::string_view path) { return path.find("/musketeer") != path.npos; });
    const BodyBinding bodies = BodyRegistry::choose();
    Portions::hold_back();
    EXPECT_FALSE(bodies.marker) << bodies.status;
    // NaN stands for a scale that isn't known yet. It must not turn the whole binding into
    // markers.
    EXPECT_TRUE(std::isnan(bodies.scales[size_t(Hints::role_index("musketeer"))]));
    EXPECT_GT(bodies.scales[size_t(Hints::role_index("archer"))], 0.9);
}

TEST(BodyBundle, a_missing_one_gives_posts_and_says_so) {
    const BodyBinding bodies = BodyRegistry::choose(false, "tests/nowhere/");
    EXPECT_TRUE(bodies.marker);
    EXPECT_EQ(bodies.status, "MARKER bodies: approved bundle manifest absent (plain procedural box/capsule, no pilot fallback)");
}

TEST(BodyBundle, poses_stand_in_columns_that_never_cut_a_clip) {
    EXPECT_EQ(PoseFold::folded_size({26, 10176}), (PoseFold::Size{52, 5088}));
    EXPECT_EQ(PoseFold::folded_size({26, 8192}), (PoseFold::Size{26, 8192}));
    // Half of 8193 rows is 4097 rounded up, and the next multiple of 32 is 4128.
    EXPECT_EQ(PoseFold::folded_size({26, 8193}), (PoseFold::Size{52, 4128}));
    Image tall(1, 96, Image::Format::R8);
    for (int row = 0; row < 96; ++row) *tall.pixel(0, row) = uint8_t(row);
    const Image folded = PoseFold::fold(tall, 50);
    EXPECT_EQ(folded.height, 64);
    // The second column goes on with row 64, so 64 + 5 = 69. Row 64 + 40 = 104 lies past the 96
    // rows there are and reads 0.
    EXPECT_EQ(*folded.pixel(1, 5), 69);
    EXPECT_EQ(*folded.pixel(1, 40), 0);
}

TEST(BodyBundle, skins_are_checked_vertex_by_vertex) {
    Surface s;
    s.points = {0, 1, 0}, s.normals = {0, 1, 0}, s.uvs = {0, 0};
    s.weights = {0.5f, 0.5f, 0, 0};
    s.bones = {3, 17, 99, 99};  // bones without weight don't matter
    const UnitBundleAudit::SurfaceCheck good = UnitBundleAudit::check_skin_surface(s);
    EXPECT_TRUE(good.errors.empty());
    EXPECT_EQ(good.used_bones, (std::vector<int>{3, 8}));
    s.bones[1] = 19;
    EXPECT_EQ(UnitBundleAudit::check_skin_surface(s).errors, std::vector<std::string>{"used bone is not an integer in 0..18"});
    // Bone 4 is in range again, which leaves the sum 0.5 + 0.4 = 0.9 as the one error.
    s.bones[1] = 4, s.weights[1] = 0.4f;
    EXPECT_EQ(UnitBundleAudit::check_skin_surface(s).errors, std::vector<std::string>{"used weights do not sum to 1"});
}
