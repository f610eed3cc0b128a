#include "view/buildings/building_choice.h"

#include <algorithm>
#include <cmath>

#include "view/buildings/display_memory.h"

BuildingChoice BuildingChoice::of(BuildingModels &models, const Building &b) {
    using Form = BuildingModels::Form;
    const std::string_view id = BuildingTable::rows()[size_t(b.kind)].id;
    const bool is_field = id == "farm_plot" || id == "wheat_plot", is_wall = id == "wall" || id == "gate";
    const double progress = std::isfinite(b.progress) ? std::clamp(b.progress, 0.0, 1.0) : 0.0;

    BuildingChoice choice;
    choice.shape = {b.kind, b.look, b.neighbours};
    choice.stage = DisplayMemory::construction_stage(b.progress);
    if (choice.stage < 3) {
        if (is_field) {
            choice.state = float(std::min(progress, 0.999));
        } else if (is_wall) {
            choice.shape = {b.kind, b.look, 0, Form::FOUNDATION, 0};
        } else {
            choice.shape.form = Form::RISING;
            choice.shape.stage = choice.stage;
            choice.state = float(0.06 + 0.94 * progress);
            choice.risen = double(choice.state);
            if (models.at(choice.shape).parts.empty()) choice.shape = {b.kind, b.look, b.neighbours};  // a marker
        }
        return choice;
    }
    const double share = b.full_health > 0 && std::isfinite(b.health / b.full_health) ? std::clamp(b.health / b.full_health, 0.001, 1.0) : 1.0;
    choice.state = float(is_field ? 2 - share : share);
    choice.damage = id == "wheat_plot" ? 0 : DisplayMemory::damage_level(b.health, b.full_health);
    const auto take = [&](Form form, int stage) {
        const BuildingModels::Key other{b.kind, b.look, b.neighbours, form, stage};
        if (!models.at(other).parts.empty()) choice.shape = other;
    };
    if (is_field || is_wall) {
        if (id == "gate" && choice.damage > 0) take(Form::BROKEN, choice.damage);
    } else if (b.rebuild_stage >= 0) {
        take(Form::CUT, b.rebuild_stage);
    } else if (choice.damage > 0) {
        take(Form::BROKEN, choice.damage);
    }
    return choice;
}
