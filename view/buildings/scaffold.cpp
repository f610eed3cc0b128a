/*
 * Walks round the four sides of a slightly widened box and joins cylinders into one mesh. Stage 0
 * stops after stakes and cord; later stages add the same timber, whose height follows top.
 */
#include "view/buildings/scaffold.h"

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"

static constexpr Colour WOOD = Colour::hex("6b5238"), CORD = Colour::hex("cdbb8f");

static void beam(MeshBuilder &to, Vec3 from, Vec3 end, double radius, Colour colour) {
    // The hint must not be parallel to the beam, or the cross product would vanish, so a beam
    // close to the z axis takes x instead. The two ends must differ.
    const Vec3 up = (end - from).normalised(), hint = std::abs(up.z) < 0.9 ? Vec3{0, 0, -1} : Vec3{1, 0, 0};
    const Vec3 across = up.cross(hint).normalised();
    to.colour = colour;
    to.add(*Shapes::cylinder(radius, radius, from.distance_to(end), 6), {across, up, across.cross(up), (from + end) * 0.5});
}

BuildingModel::Part Scaffold::around(const Box &bounds, double top, int stage) {
    const Vec3 low = bounds.low - Vec3{0.25, 0, 0.25}, high = bounds.high + Vec3{0.25, 0, 0.25};
    const Vec3 corners[] = {{low.x, 0, low.z}, {high.x, 0, low.z}, {high.x, 0, high.z}, {low.x, 0, high.z}};
    const auto at = [](Vec3 p, double y) { return Vec3{p.x, y, p.z}; };
    MeshBuilder to;
    to.has_colours = true;
    top += 0.5;
    for (int side = 0; side < 4; ++side) {
        const Vec3 from = corners[side], end = corners[(side + 1) % 4];
        const double length = from.distance_to(end);
        const int stakes = std::max(1, int(std::ceil(length / 2.4))), poles = std::max(1, int(std::ceil(length / 3.2)));
        for (int i = 0; i < stakes; ++i) {
            // The far corner is left to the next side: 6 m get 3 stakes, at 0, 2 and 4 m.
            const Vec3 foot = from + (end - from) * (double(i) / stakes);
            beam(to, foot, foot + Vec3{std::sin((7 * side + i) * 1.7) * 0.05, 0.5, std::cos((5 * side + i) * 2.3) * 0.05}, 0.035, WOOD);
        }
        beam(to, at(from, 0.38), at(end, 0.38), 0.03, CORD);  // a thinner one flickers between the pixels
        if (stage == 0) continue;
        for (int i = 0; i < poles; ++i) {
            const Vec3 foot = from + (end - from) * (double(i) / poles);
            beam(to, foot, at(foot, top), 0.08, WOOD);
        }
        for (const double rail : {0.4, 0.78}) beam(to, at(from, rail * top), at(end, rail * top), 0.05, WOOD);
        // The brace rises to the lower rail, 3.2 m along, or at the corner where the side is
        // shorter.
        beam(to, at(from, 0.15), at(from + (end - from) * std::min(1.0, 3.2 / length), 0.4 * top), 0.045, WOOD);
    }
    return {to.mesh(), std::make_shared<Material>("shaders/engine/plain")};
}
