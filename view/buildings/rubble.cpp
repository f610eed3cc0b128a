/*
 * Makes a single mesh of a lumpy mound with blocks and beams strewn over it, sized by the fallen
 * building's bounds. Its random draws come from one generator started from the seed. Blocks take
 * their colour from a random spot of the building's own textures where they can, and mound and
 * blocks get their height from the same function, so that the blocks follow the slope.
 */
#include "view/buildings/rubble.h"

#include <algorithm>
#include <cmath>

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "view/shape_random.h"

namespace {

// The paint of some triangle: walls and roofs are most of a building, and so of its rubble.
Colour paint_of(const BuildingModel &building, ShapeRandom &draw) {
    // Taking off 0.001 keeps the index below the count: with 3 parts the draw ends at 2.999 and
    // gives 0 to 2. There must be at least one part.
    const BuildingModel::Part &part = building.parts[size_t(draw.between(0, double(building.parts.size()) - 0.001))];
    const Surface &surface = part.mesh->surfaces()[0];
    const Inputs::Input *albedo = part.material->find("source_albedo");
    if (!albedo || !albedo->texture || surface.uvs.empty() || surface.triangles() == 0) return Colour::hex("8a7a66");
    const Image &image = albedo->texture->sketch();
    const size_t corner = surface.triangle(size_t(draw.between(0, double(surface.triangles()) - 0.001)))[0];
    // Coordinates outside 0 to 1 repeat the texture: 1.25 falls on texel 64 of 256. The clamp
    // catches a fraction that rounds up to 1.
    const auto texel = [](float at, int size) { return size_t(std::clamp(int((at - std::floor(at)) * float(size)), 0, size - 1)); };
    const uint8_t *c =
        &image.bytes[(texel(surface.uvs[corner * 2 + 1], image.height) * size_t(image.width) + texel(surface.uvs[corner * 2], image.width)) * 4];
    if (c[3] < 128) return Colour::hex("8a7a66");  // the owner's
    return Colour{float(c[0]) / 255, float(c[1]) / 255, float(c[2]) / 255}.mixed(Colour::hex("77695a"), 0.35f);
}

}  // namespace

BuildingModel::Part Rubble::of(const BuildingModel &building, uint32_t seed) {
    // The multiplication wraps round and drives neighbouring seeds far apart.
    ShapeRandom draw(seed * 2654435761u + 1);
    const Vec3 size = building.bounds.size(), middle = building.bounds.centre();
    // A building 5 m high gives 0.7 m; from about 7.2 m on it stays at 0.9 m.
    const double high = std::min(0.25 + 0.09 * size.y, 0.9);
    // In the middle of the ground, from -1 to 1 either way.
    const auto mound = [&](double x, double z) {
        const double away = std::max(std::abs(x), std::abs(z));
        // The height is 0 at the rim and three quarters half way out, before the waves take off up
        // to half. The max is needed because shaken grid points can lie beyond 1.
        return high * std::max(1 - away * away, 0.0) * (0.75 + 0.25 * std::sin(x * 7.1 + seed) * std::sin(z * 6.3 + seed * 2.0));
    };
    const auto at = [&](double x, double z, double above) {
        return Vec3{middle.x + x * size.x * 0.47, mound(x, z) + above, middle.z + z * size.z * 0.47};
    };
    MeshBuilder to;
    to.has_colours = true;
    constexpr int SQUARES = 10;
    uint32_t corners[SQUARES + 1][SQUARES + 1];
    for (int z = 0; z <= SQUARES; ++z)
        for (int x = 0; x <= SQUARES; ++x) {
            to.colour = Colour::hex("5f5142").mixed(Colour::hex("8b7a62"), float(draw.between(0, 1)));
            const double px = 2.0 * x / SQUARES - 1, pz = 2.0 * z / SQUARES - 1, loose = 0.35 / SQUARES;
            corners[z][x] = to.vertex(at(px + draw.between(-loose, loose), pz + draw.between(-loose, loose), draw.between(-0.05, 0.07)));
        }
    for (int z = 0; z < SQUARES; ++z)
        for (int x = 0; x < SQUARES; ++x) {
            to.triangle(corners[z][x], corners[z][x + 1], corners[z + 1][x + 1]);
            to.triangle(corners[z][x], corners[z + 1][x + 1], corners[z + 1][x]);
        }
    // Ground of 8 by 8 m gets 70 pieces, 10 by 10 m the most, 90.
    const int blocks = std::clamp(int(size.x * size.z * 1.1), 6, 90);
    for (int i = 0; i < blocks; ++i) {
        const bool beam = i % 6 == 0;
        const Vec3 block =
            beam ? Vec3{draw.between(0.9, 1.9), 0.14, 0.14} : Vec3{draw.between(0.22, 0.6), draw.between(0.14, 0.34), draw.between(0.2, 0.45)};
        to.colour = beam ? Colour::hex("4a3524") : paint_of(building, draw);
        Transform t = Transform::turned_y(draw.between(0, 6.28)) * Transform::turned_x(draw.between(-0.5, 0.5)) *
                      Transform::turned_z(draw.between(-0.35, 0.35));
        const double x = draw.between(-0.95, 0.95), z = draw.between(-0.95, 0.95);
        t.origin = at(x, z, block.y * 0.3);
        to.add(*Shapes::box(block), t);
    }
    return {to.mesh(), std::make_shared<Material>("shaders/tolvar/match/building_rubble")};
}
