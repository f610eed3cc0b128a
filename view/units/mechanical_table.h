#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/value.h"
#include "engine/gfx/vec3.h"

// The rigid models of vehicles, planes and ships: how long each is drawn, how deep it lies in the water, and which of
// its parts move. Lengths of models are in their own units; a hull's scale turns them into the game's.
namespace Hulls {
enum RigKind : uint8_t { VEHICLE, PLANE, SHIP };
enum Lift : uint8_t { ON_WATER, IN_AIR, ON_GROUND };  // what carries it
struct Item {
    std::string_view id;  // of the unit that looks like this
    RigKind rig_kind;
    Vec3 dims;                  // of the model's box
    double drawn_length_m;      // at the scale at which lengths are stated
    double draft_m = 0.0;       // times the hull's scale: how deep a ship sinks in

    double long_side() const { return dims.x > dims.z ? dims.x : dims.z; }
    double short_side() const { return dims.x > dims.z ? dims.z : dims.x; }
};
inline constexpr double CELL_BOUND_M = 8.0;  // how long boats may be that fish, carry and land: they work beside their place
inline constexpr double HULL_TURN = 0.12;    // radians a step, for hulls that aim as a whole

std::span<const Item> items();
const Item *item(std::string_view id);  // null for units that look like something else
inline bool has_art(std::string_view id) { return item(id) != nullptr; }
// "" for those. Beside the model may lie the picture of its colours and a record of how it was made.
std::string path(std::string_view id), mask_path(std::string_view id), record_path(std::string_view id);
// How the unit comes to its art, for those who make it: "delivered", "missing" or, when none is declared, "stand_in".
Value::Dict resolution(std::string_view id);

double hull_scale(std::string_view id);     // of the model, before the scale at which all units are drawn
double drawn_length(std::string_view id);   // metres
double placed_y(std::string_view id, double water_surface_y);
double instance_yaw(std::string_view id, double heading);
double turn_of(std::string_view id);        // from the model's +x to where it looks, in radians
double reach_bound_m(std::string_view id);
bool within_reach(std::string_view id);     // its bow doesn't stick out farther than it shoots or works

struct Turret {
    std::string_view id;
    Vec3 pivot;
    bool turns;       // else the barrel alone moves
    Vec3 kick;
    bool kicks;
};
const Turret *turret(std::string_view id);
bool turns(std::string_view id);
// Vehicles without a turret turn to what they shoot at.
inline bool aims_whole(Lift lift, std::string_view hull) { return lift == ON_GROUND && !hull.empty() && !turns(hull); }

// Wheels, propellers and lift fans.
struct Hub {
    Vec3 at;
    double radius = 0.0;  // of wheels
};
struct Spin {
    enum Kind : int { WHEELS = 1, PROPELLERS = 2, FANS = 3 };
    Kind kind;
    int part;
    std::span<const Hub> hubs;
    double speed() const { return kind == WHEELS ? 2.4 : kind == PROPELLERS ? 30.0 : 14.0; }
};
const Spin *spin(std::string_view id);

struct Legs {
    double hip[4], stride[3];
};
const Legs *legs(std::string_view id);
Vec3 recoil(std::string_view id);           // of the whole hull when it fires, in the model's units
bool is_wreck(std::string_view id);         // it stays as a wreck
double hover_m(std::string_view id);
}  // namespace Hulls
