#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/value.h"
#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"
#include "view/units/mount_gait.h"

// Riders joined with their horses: one mesh for each kind, on the bones of the horse's clips. It looks along +x. Where the
// clips are missing, or the bodies that they move, horse and rider are a stiff figure that lowers its lance.
namespace Mounted {
inline constexpr double RIDER_SCALE = 0.85;

struct Pair {
    std::string_view id, horse;  // of the rider's and the horse's art
};
inline constexpr Pair MOUNTED[] = {{"horse_scout", "horse_light"}, {"horseman", "horse_light"}, {"knight", "horse_barded"},
                                   {"hobelar", "horse_light"},     {"hussar", "horse_light"},   {"cuirassier", "horse_war"},
                                   {"uhlan", "horse_light"},       {"dragoon", "horse_war"}};

struct Art {
    std::shared_ptr<Mesh> near, far;  // far may be null; surfaces in the same order: horse, rider, what he holds
    std::optional<MountGait::Rig> rig;      // none: it is stiff
    std::shared_ptr<Texture> horse, rider;  // their pictures
    size_t bodies = 2;                      // surfaces before the first prop
    Vec3 grip;                              // of what he strikes with,
    double couch = 0.0;                     // and how far a stiff one lowers it, in radians
    Box reach;                              // with room for a lance that is lowered and a horse that falls
};
// Nothing when horse or rider is missing.
std::optional<Art> load(std::string_view id, bool rigged = true);
std::string skin_path(std::string_view id);  // of the rider
std::shared_ptr<Texture> motion();  // the poses of all of them; null when missing

double rider_hip_height(std::string_view id);  // standing, in metres
// Where a standing rider's soles would be, his hips in the saddle.
Vec3 seat_offset(std::string_view id);

// For the diagnostics: from which files a rider is made and how he sits, and whose hand holds his weapon.
Value::Dict binding(std::string_view id);
std::string mounted_prop_anchor_source(std::string_view id);

// The picture of a model's first painted surface.
std::shared_ptr<Texture> load_atlas(const std::string &path);
}  // namespace Mounted
