#include "view/units/unit_renderer.h"

UnitBatch::UnitBatch(Node &parent, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, std::string name)
    : near(&parent.make<Batch>(std::move(mesh), std::move(material))) {
    near->name = std::move(name);
    begin();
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
