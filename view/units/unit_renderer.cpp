#include "view/units/unit_renderer.h"

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"

UnitBatch::UnitBatch(Node &parent, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, std::string name)
    : near(&parent.make<Batch>(std::move(mesh), material)) {
    if (material && material->blend == Material::Blend::OPAQUE) material->priority = Material::UNITS;
    near->name = std::move(name);
    begin();
}

// Cut into squares, so that it can follow a slope.
static std::shared_ptr<Mesh> carpet(double width) {
    constexpr int SQUARES = 8;
    MeshBuilder to;
    to.has_uvs = true;
    const auto corner = [&](int x, int z) {
        to.uv = {float(x) / SQUARES, float(z) / SQUARES};
        return to.vertex({(double(x) / SQUARES - 0.5) * width, 0, (double(z) / SQUARES - 0.5) * width});
    };
    for (int z = 0; z <= SQUARES; ++z)
        for (int x = 0; x <= SQUARES; ++x) corner(x, z);
    for (uint32_t z = 0; z < SQUARES; ++z)
        for (uint32_t x = 0; x < SQUARES; ++x) {
            const uint32_t a = z * (SQUARES + 1) + x, b = a + 1, d = a + SQUARES + 1, c = d + 1;
            to.triangle(a, b, c), to.triangle(a, c, d);
        }
    return to.mesh();
}

UnitBatch UnitBatch::overlay(Node &parent, Overlay mode, double width, std::string name, double height) {
    auto material = std::make_shared<Material>("shaders/tolvar/unit_overlay");
    material->set("mode", int(mode));
    material->set("half_width", width / 2);
    const std::shared_ptr<Mesh> mesh = mode == BAR ? Shapes::quad(width, height) : mode == WAKE ? Shapes::plane(width, width) : carpet(width);
    material->blend = Material::Blend::MIX;
    // All but bars may lie on the water. Those are read through the smoke of battle.
    material->priority = mode == BAR ? 20 : Material::WATER / 2;
    if (mode == RING || mode == CONTACT) material->depth_offset = -4.0f;
    UnitBatch batch(parent, mesh, std::move(material), std::move(name));
    batch.near->shadow = Batch::Shadow::NONE;
    return batch;
}

void UnitBatch::set_far(Node &parent, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material) {
    far = &parent.make<Batch>(std::move(mesh), std::move(material));
    far->name = near->name + "_far";
    begin();
}

void UnitBatch::begin() {
    if (near) near_floats = &near->stream->rewrite(), near->bounds = Box();
    if (far) far_floats = &far->stream->rewrite(), far->bounds = Box();
}

void UnitBatch::drop() {
    for (Batch *batch : {near, far})
        if (batch) batch->free();
    *this = UnitBatch();
}

void UnitBatch::add(const UnitRecord &record, const Box &world, bool is_far) {
    is_far = is_far && far;
    std::vector<float> &floats = is_far ? *far_floats : *near_floats;
    floats.insert(floats.end(), std::begin(record.cells), std::end(record.cells));
    (is_far ? far : near)->bounds.add(world);
}
