#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/gfx/colour.h"
#include "mapgen/map_data.h"
#include "player/placement_preview.h"
#include "player/selection.h"
#include "view/drawn_match.h"

// An order shows as a fight, as work or as a way.
inline bool is_attack(Action order) { return is_fight(kind_of(order).unit_order); }
inline bool is_work(Action order) {
    return order == Action::GATHER || order == Action::FARM || order == Action::HELP || order == Action::BUILD;
}

// One sign of the player's on the ground.
struct Mark {
    enum class Kind : uint8_t {
        SELECTION, CELL, PLOT_CELL, GHOST, WALL_LINE, GRANARY_RING, RALLY_LINE, RALLY_FLAG, PLAN_LINE, PLAN_POINT, ORDER, DEFENDER_RING,
        KINDS
    };
    Kind kind = Kind::SELECTION;
    Vec2 position;
    Colour colour;
    Vec2 from;                 // of lines
    Vec2 half;                 // of a square; (0, 0) where it is a ring
    double radius = 1.0;
    bool in_crop = false;      // wheat stands before it and must not hide it
    bool ok = true;
    // The building that is being placed.
    std::string id;
    int32_t look = 0, cell = -1;
    Vec2 size;
    // An order: when it was given and when its answer begins to show.
    Action type = Action::UNKNOWN;
    double birth = -1.0, pulse = 0.0;
    std::optional<TargetRef::Kind> target;
};

// Which marks the player sees, and where. Verdicts are drawn as they come; what the fog hides is left out or shown as it
// is remembered.
namespace MarksPolicy {
struct Given {
    const MapData &map;
    const Snapshot &snapshot;
    int32_t player = 0;
    const Selection &selection;
    const PlacementPreview &preview;
    const std::optional<RallyMark> &rally;
    const std::vector<OrderMark> &orders;
    double seconds = 0.0;
    std::span<const uint8_t> fields = {};  // by row of the content's buildings
};
inline constexpr double ORDER_SECONDS = 2.0, DEFENDER_RADIUS = 25.0;
inline constexpr int32_t PLAN_UNITS = 24;

std::vector<Mark> plan(const Given &given);

// Round the player's town centres that a visible enemy has come near. Both lists say by row of the content's table what
// is a town centre, and what is a wild animal.
void add_defender_rings(std::vector<Mark> &marks, const Given &given, const std::vector<uint8_t> &centres, const std::vector<uint8_t> &wild);
}  // namespace MarksPolicy
