#include "view/buildings/building_life.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "view/puffs.h"


// A pole, and cloth in strips that the shader waves.
static std::shared_ptr<Mesh> flag_mesh() {
    constexpr double POLE = 3.2, WIDE = 1.5, HIGH = 0.95;
    constexpr int STRIPS = 6;
    MeshBuilder to;
    to.has_colours = to.has_uvs = true;
    to.colour = Colour::hex("000000");
    to.add(*Shapes::box({0.085, POLE, 0.085}), Transform::at({0, POLE / 2, 0}));
    to.colour = Colour::hex("ffffff");
    for (int i = 0; i <= STRIPS; ++i)
        for (const double v : {0.0, 1.0}) {
            to.uv = {float(i) / STRIPS, float(v)};
            to.vertex({WIDE * i / STRIPS, POLE - HIGH * v, 0});
        }
    const uint32_t cloth = uint32_t(to.surface.vertices()) - 2 * (STRIPS + 1);
    for (uint32_t i = cloth; i < cloth + 2 * STRIPS; i += 2) to.triangle(i, i + 2, i + 3), to.triangle(i, i + 3, i + 1);
    return to.mesh();
}

// Five puffs in one place: the shader lets them rise one after the other.
static std::shared_ptr<Mesh> chimney_mesh() {
    MeshBuilder to;
    to.has_colours = to.has_uvs = true;
    constexpr Point CORNERS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    for (int puff = 0; puff < 5; ++puff) {
        to.colour = {float(puff) / 5, 0, 0};
        const uint32_t first = uint32_t(to.surface.vertices());
        for (const Point corner : CORNERS) to.uv = corner, to.vertex({});
        to.triangle(first, first + 1, first + 2), to.triangle(first, first + 2, first + 3);
    }
    return to.mesh();
}

BuildingLife::BuildingLife() : card(Shapes::quad(1, 1)), flag(flag_mesh()), chimney(chimney_mesh()) {
    materials[FLAG] = std::make_shared<Material>("shaders/tolvar/match/building_flag");
    materials[FLAG]->two_sided = true;
    materials[CHIMNEY] = Puffs::material("building_smoke");
    materials[FIRE] = Puffs::material("building_fire");
    materials[SMOKE] = Puffs::material("building_effect");
    materials[DUST] = Puffs::material("building_effect");
    materials[DUST]->set("effect", 2);
    materials[FALL] = Puffs::material("building_fall_dust");
    // Plumes lie behind flames, and the dust of a fall before both.
    for (int i = CHIMNEY; i < EFFECTS; ++i) materials[i]->priority = i == SMOKE ? 1 : i == FIRE ? 2 : i == FALL ? 3 : 0;
}

void BuildingLife::set_seconds(double seconds) {
    for (const auto &material : materials) material->set("seconds", seconds);
}

ChunkedBatches::Kind BuildingLife::kind(int effect) const {
    using Shadow = Batch::Shadow;
    if (effect == FLAG) return {{{flag, materials[FLAG], Shadow::THROWN}}, 1.0};
    if (effect == CHIMNEY) return {{{chimney, materials[CHIMNEY], Shadow::NONE}}, 6.0};
    return {{{card, materials[effect], Shadow::NONE}}, effect == SMOKE ? 12.0 : 5.0};
}

void BuildingLife::add_fire(ChunkedBatches &to, const BuildingModel &model, const Transform &place, int damage, Vec2 size) const {
    const size_t count = std::min(model.fire_spots.size(), size_t(damage == 1 ? 3 : 6));
    const double scale = std::clamp(std::max(size.x, size.z) / 8.0, 0.8, 1.4) * (damage == 1 ? 0.75 : 1.0);
    const auto add = [&](Effect effect, Vec3 at, Vec3 sized, double phase, bool ember = false) {
        const float custom[] = {0, float(frac(phase)), ember ? 1.0f : 0.0f, 1};
        Transform t = Transform::scaled(sized);
        t.origin = at;
        to.add(FIRST + effect, t, {}, custom);
    };
    for (size_t i = 0; i < count; ++i) {
        const Vec3 at = place.point(model.fire_spots[i]);
        const double phase = frac(at.x * 0.37 + at.z * 0.53 + double(i) * 0.29);
        const double wide = (0.5 + 0.7 * frac(phase * 7.31)) * scale;
        add(FIRE, at, {wide, 2.1 * wide, wide}, phase);
        if (damage == 2) {
            const double small = 0.7 * wide, angle = phase * 6.2831853;
            add(FIRE, at + Vec3{std::cos(angle), 0, std::sin(angle)} * (wide * 0.45), {small, 2.1 * small, small}, phase + 0.5);
            if (i % 2 == 0) add(FIRE, at + Vec3{0, 0.3, 0}, {0.13 * scale, 0.13 * scale, 0.13 * scale}, phase * 3.7, true);
        }
        if (i < (damage == 1 ? 1u : 3u))
            add(SMOKE, at + Vec3{0, 0.5, 0}, Vec3{1.1, 1.5, 1.1} * (scale * (1 + 0.15 * double(i))), phase * 5.3);
    }
}

void BuildingLife::add_signs_of_life(ChunkedBatches &to, std::string_view id, const BuildingModel &model, const Transform &place,
                                     Colour owner) const {
    const Box &b = model.bounds;
    const float none[4] = {0, 0, 0, 0};
    const bool is_town = id == "town_centre" || id == "settlement";
    if (is_town || id == "tower" || id == "fortress")
        to.add(FIRST + FLAG, Transform::at(place.point({b.centre().x, b.high.y - 0.3, b.centre().z})), owner, none);
    if (is_town || id == "house")
        to.add(FIRST + CHIMNEY, Transform::at(place.point({b.low.x + 0.68 * b.size().x, b.high.y * 0.92, b.low.z + 0.4 * b.size().z})), {}, none);
}

void BuildingLife::add_fall(ChunkedBatches &to, Vec3 ground, Vec2 size, double since) const {
    // Across and along, as shares of half the building; seconds later; size.
    constexpr double PUFFS[][4] = {{0, 0, 0, 0.95}, {0.7, 0.1, 0.1, 0.65}, {-0.7, -0.1, 0.2, 0.65}, {0.1, 0.7, 0.4, 0.6}, {-0.1, -0.7, 0.6, 0.6}};
    for (const auto &puff : PUFFS) {
        const double wide = std::max(size.x, size.z) * puff[3];
        Transform t = Transform::scaled({wide, wide, wide});
        t.origin = ground + Vec3{puff[0] * size.x * 0.5, 0, puff[1] * size.z * 0.5};
        const float custom[] = {float(since + puff[2]), float(frac(t.origin.x * 0.37 + t.origin.z * 0.11)), 0, 1};
        to.add(FIRST + FALL, t, {}, custom);
    }
}

void BuildingLife::add_dust(ChunkedBatches &to, Vec3 ground, Vec2 size, double since) const {
    for (int i = 0; i < 3; ++i) {
        const double wide = (0.55 + 0.13 * i) * std::max(size.x, size.z) / 3;
        Transform t = Transform::scaled({wide, wide, wide});
        t.origin = ground + Vec3{std::sin(2.4 * i) * size.x * 0.28, 0.3, std::cos(2.4 * i) * size.z * 0.28};
        const float custom[] = {float(since), 0.31f * float(i), 0, 1};
        to.add(FIRST + DUST, t, {}, custom);
    }
}
