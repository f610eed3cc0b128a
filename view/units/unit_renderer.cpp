#include "view/units/unit_renderer.h"

UnitBatch::UnitBatch(Node &parent, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, std::string name)
    : near(&parent.make<Batch>(std::move(mesh), std::move(material))) {
    near->name = std::move(name);
    begin();
}

UnitBatch UnitBatch::overlay(Node &parent, std::shared_ptr<Mesh> mesh, Overlay mode, std::string name) {
    auto material = std::make_shared<Material>("shaders/tolvar/unit_overlay");
    material->set("mode", int(mode));
    material->blend = Material::Blend::MIX;
    // Rings and wakes lie on the water, the soft dark lies below it.
    if (mode != BAR) material->priority = mode == CONTACT ? Material::GROUND_MARKS : Material::WATER / 2;
    if (mode == RING || mode == CONTACT) material->depth_offset = -4.0f;
    UnitBatch batch(parent, std::move(mesh), std::move(material), std::move(name));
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

void UnitBatch::add(const UnitRecord &record, const Box &world, bool is_far) {
    is_far = is_far && far;
    std::vector<float> &floats = is_far ? *far_floats : *near_floats;
    floats.insert(floats.end(), std::begin(record.cells), std::end(record.cells));
    (is_far ? far : near)->bounds.add(world);
}
