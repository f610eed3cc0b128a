/*
 * Builds a mesh of flat strips and one of upright cards, and sends row, ridge and clump values
 * along in the custom channel for the shaders. Both number the rows alike, from 0.0625 for the
 * first to 0.9375 for the last, so a furrow and its wheat can be matched. A vertex takes the
 * channel values that are set at that moment, so they have to be set before vertex is called.
 */
#include "view/buildings/field_shape.h"

#include <numbers>

#include "engine/gfx/mesh_builder.h"
#include "view/shape_random.h"

static constexpr double PI = std::numbers::pi, PITCH = 2 * FieldShape::HALF / FieldShape::ROWS;
static constexpr double CROP_HEIGHT = 0.95;

static BuildingModel::Part furrows() {
    constexpr int SEGMENTS = 6;
    MeshBuilder to;
    to.has_custom = true;  // on a ridge, which row, which half of it
    for (int row = 0; row < FieldShape::ROWS; ++row)
        for (int half = 0; half < 2; ++half) {
            // A row is about 0.74 m wide and made of two strips that meet at its ridge.
            const double za = -FieldShape::HALF + PITCH * (row + half * 0.5), zb = za + PITCH / 2;
            const uint32_t first = uint32_t(to.surface.vertices());
            to.custom[1] = float((row + 0.5) / FieldShape::ROWS), to.custom[2] = float(half);
            for (int i = 0; i <= SEGMENTS; ++i) {
                const double x = -FieldShape::HALF + 2 * FieldShape::HALF * i / SEGMENTS;
                // The ridge value climbs from 0 to 1 across the first half and falls back across
                // the second; the height itself stays 0 here.
                to.custom[0] = float(half), to.vertex({x, 0, za});
                to.custom[0] = float(1 - half), to.vertex({x, 0, zb});
            }
            for (uint32_t i = first; i < first + 2 * SEGMENTS; i += 2) to.triangle(i, i + 2, i + 3), to.triangle(i, i + 3, i + 1);
        }
    auto material = std::make_shared<Material>("shaders/tolvar/match/field");
    material->blend = Material::Blend::MIX;  // its edges run out into the grass
    material->priority = Material::GROUND_MARKS;
    return {to.mesh(), material, BuildingModel::Paint::FIELD};
}

// Clumps of three crossed cards along the rows, the same on every field.
static BuildingModel::Part wheat() {
    // The fixed seed makes the chain of draws repeat, so one draw more or less changes the clumps
    // after it.
    ShapeRandom random(20261111);
    const auto draw = [&](double low, double high) { return random.between(low, high); };
    MeshBuilder to;
    to.has_uvs = to.has_uvs2 = to.has_custom = true;  // custom: top or foot, the clump's own number, its row
    for (int row = 0; row < FieldShape::ROWS; ++row)
        for (double x = -FieldShape::HALF + 0.14 + draw(0, 0.105); x < FieldShape::HALF - 0.14; x += 0.21 * draw(0.85, 1.2)) {
            // The middle of the row is the ridge of its furrow, and the foot strays at most 7 cm
            // from it.
            const Vec3 foot{x + draw(-0.05, 0.05), 0, -FieldShape::HALF + (row + 0.5) * PITCH + draw(-0.07, 0.07)};
            const double height = CROP_HEIGHT * draw(0.84, 1.08), width = height * 0.5 * draw(0.92, 1.15);
            // One of four pictures side by side in the texture; the mask turns a 4, should the
            // draw reach its end, into 0.
            const int cell = int(draw(0, 4)) & 3;
            const double start = draw(0, PI);
            to.custom[1] = float(draw(0, 1)), to.custom[2] = float((row + 0.5) / FieldShape::ROWS);
            to.uv2 = {float(foot.x), float(foot.z)};
            for (int card = 0; card < 3; ++card) {
                const double angle = start + card * PI / 3;
                const Vec3 along{std::cos(angle), 0, std::sin(angle)}, facing{-std::sin(angle), 0, std::cos(angle)};
                const Vec3 lean = facing * (height * (card % 2 ? -0.12 : 0.16));
                const uint32_t first = uint32_t(to.surface.vertices());
                for (int corner = 0; corner < 4; ++corner) {
                    const bool right = corner & 1, top = corner & 2;
                    // Picture 2 spans u from 0.504 to 0.746; the small inset keeps filtering from
                    // picking up its neighbours.
                    to.uv = {float(right ? (cell + 1) * 0.25 - 0.004 : cell * 0.25 + 0.004), top ? 0.002f : 0.498f};
                    to.custom[0] = top;
                    to.vertex(foot + along * (width * (right ? 0.5 : -0.5) * (top ? 1.12 : 0.8)) + (top ? lean + Vec3{0, height, 0} : Vec3{}));
                    // Normals are added by hand, one for each vertex, and ignore the lean.
                    to.surface.normals.insert(to.surface.normals.end(), {float(facing.x), 0.0f, float(facing.z)});
                }
                to.triangle(first, first + 2, first + 3), to.triangle(first, first + 3, first + 1);
            }
        }
    auto material = std::make_shared<Material>("shaders/tolvar/match/field_crop");
    Texture::Options options;
    options.colour = options.mipmaps = true;
    material->set("cards", Texture::load("assets/tolvar/world/fields/wheat-cards.webp", options));
    material->two_sided = material->soft_edges = true;
    return {to.mesh(), material, BuildingModel::Paint::FIELD};
}

BuildingModel FieldShape::model() {
    BuildingModel model;
    model.parts = {furrows(), wheat()};
    model.bounds = Box::sized({-HALF, 0, -HALF}, {2 * HALF, CROP_HEIGHT, 2 * HALF});
    return model;
}
