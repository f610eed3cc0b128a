#pragma once
#include <map>

#include "engine/gfx/batch.h"
#include "view/buildings/building_models.h"
#include "view/marks/marks_policy.h"
#include "view/palette.h"

// The building that is being placed, see-through and in its verdict's colour. It has the same shape and turn as the one
// that will stand there.
class MarksGhost : public Node3D {
public:
    MarksGhost() { name = "PlacementGhost"; }
    void setup(const MapData &map);
    void set_owner(Colour colour);
    void show_plan(const std::vector<Mark> &plan);

    int32_t parts = 0, instances = 0;

private:
    struct Place {
        std::string id;
        int32_t look, cell, neighbours;
        Vec2 position, size;
        bool ok;
        bool operator==(const Place &) const = default;
    };
    std::shared_ptr<Material> material_for(const BuildingModel::Part &part);

    const MapData *map = nullptr;
    Colour owner;
    std::shared_ptr<BuildingModels> models;
    std::map<std::shared_ptr<Material>, std::shared_ptr<Material>> materials;  // by what the part has otherwise
    std::vector<Place> shown;
};
