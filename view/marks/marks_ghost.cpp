#include "view/marks/marks_ghost.h"

#include <algorithm>

#include "view/buildings/building_turn.h"
#include "view/buildings/wall_table.h"
#include "view/height_field.h"

static constexpr float OK_TINT[] = {0.4f, 0.95f, 0.45f, 0.14f}, REFUSED_TINT[] = {1.0f, 0.16f, 0.1f, 0.55f};
static constexpr double LIFT = 0.03;  // metres above the ground

void MarksGhost::setup(const MapData &given) {
    map = &given;
    models = BuildingModels::shared();
    materials.clear();
    shown.clear();
    free_children();
    parts = instances = 0;
}

void MarksGhost::set_owner(Colour colour) {
    if (colour == owner) return;
    owner = colour;
    materials.clear();
    shown.clear();
}

// First its depth alone, so that of a see-through building only the nearest faces show.
std::shared_ptr<Material> MarksGhost::material_for(const BuildingModel::Part &part) {
    std::shared_ptr<Material> &depth = materials[part.material];
    if (depth) return depth;
    auto look = std::make_shared<Material>("shaders/tolvar/match/building_ghost");
    look->blend = Material::Blend::LAID;
    look->priority = 4;
    const Inputs::Input *albedo = part.material ? part.material->find("source_albedo") : nullptr;
    look->set("source_albedo", albedo && albedo->texture ? albedo->texture : Texture::white());
    look->set("owner_colour", owner);
    depth = std::make_shared<Material>("shaders/tolvar/match/building_ghost_depth");
    depth->blend = Material::Blend::LAID;
    depth->writes_depth_blended = true;
    depth->priority = 3;
    depth->next = look;
    return depth;
}

void MarksGhost::show_plan(const std::vector<Mark> &plan) {
    std::vector<Place> next;
    for (const Mark &mark : plan)
        if (mark.kind == Mark::Kind::GHOST) next.push_back({mark.id, mark.look, mark.cell, 0, mark.position, mark.size, mark.ok});
    // The pieces of a wall join each other as they will once they are built.
    for (Place &place : next)
        if (place.id == "wall")
            place.neighbours = WallTable::neighbours({place.cell % map->width, place.cell / map->width}, [&](GridPoint at) {
                return map->inside(at) && std::any_of(next.begin(), next.end(), [&](const Place &p) { return p.cell == map->cell(at); });
            });
    if (next == shown) return;
    shown = std::move(next);
    if (shown.empty()) materials.clear();  // an age's pictures are large
    free_children();
    parts = instances = 0;

    std::map<const BuildingModel *, std::vector<const Place *>> alike;
    for (const Place &place : shown)
        if (const BuildingModel *model = models->find(place.id, place.look, place.neighbours)) alike[model].push_back(&place);
    for (const auto &group : alike)
        for (const BuildingModel::Part &part : group.first->parts) {
            Batch &batch = make<Batch>(part.mesh, material_for(part));
            batch.name = "Ghost" + std::to_string(parts++);
            batch.shadow = Batch::Shadow::NONE;
            std::vector<float> &floats = batch.stream->rewrite();
            floats.resize(group.second.size() * InstanceStream::FLOATS);
            float *to = floats.data();
            for (const Place *place : group.second) {
                const Vec2 size = place->size.x > 0 ? place->size : BuildingTable::footprint(place->id);
                const BuildingTurn turn = BuildingTurns::of(*map, place->id, place->position, size);
                Transform at = turn.basis;
                at.origin = Height::on_ground(*map, place->position + turn.offset) + Vec3{0, LIFT, 0};
                InstanceStream::write(to, at, {}, place->ok ? OK_TINT : REFUSED_TINT);
                to += InstanceStream::FLOATS;
            }
            instances += int32_t(group.second.size());
        }
}
