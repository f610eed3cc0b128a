#pragma once
#include "view/buildings/building_models.h"

// Which shape shows a building now, and what its instance tells the shader.
struct BuildingChoice {
    BuildingModels::Key shape;
    // The last custom value. What it means goes with the shape:
    //     field      below 1: how far it is sown; from 1: 2 less how whole it is
    //     rising     the share of its height that stands
    //     otherwise  how whole it is
    float state = 1.0f;
    int stage = 3;          // of its construction
    int damage = 0;         // level 0 to 2
    double risen = 1.0;     // share of its height, for the pointer

    struct Building {
        int kind = 0, look = 0, neighbours = 0;
        double progress = 1.0, health = 1.0, full_health = 1.0;
        int rebuild_stage = -1;  // while it takes on a new age's look
    };
    static BuildingChoice of(BuildingModels &models, const Building &b);
};
