#pragma once
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/mesh.h"
#include "view/units/pose_fold.h"

// Whether the baked bodies are exactly what the shaders expect. One wrong number would draw armies as scraps.
namespace UnitBundleAudit {
struct Report {
    std::vector<std::string> errors;
    std::vector<double> floors, scales;  // of each role; NAN where they can't be known
    int width = 0, height = 0;           // of the poses
    bool ok() const { return errors.empty(); }
};
// Reads the folder's files.
Report audit(const std::string &root, std::span<const std::string_view> roles);
// One role's own, into a report with room for it. Nothing while its files are still to come.
void audit_role(const std::string &root, int role, std::string_view name, const Poses &poses, Report &report);

std::vector<std::string> check_animation(int width, int height, int role_count, Image::Format format);
struct SurfaceCheck {
    std::vector<std::string> errors;
    std::vector<int> used_bones;  // hint bones that carry weight, rising
};
SurfaceCheck check_skin_surface(const Surface &surface);
std::vector<std::string> check_pose_rows(const Poses &poses, int role, std::string_view name, const std::vector<int> &used_bones);

// The lowest and the highest point of the body while it stands idle.
struct Standing {
    double low = std::numeric_limits<double>::infinity(), high = -std::numeric_limits<double>::infinity();
    double scale() const { return 1.8 / (high - low); }
};
Standing standing_limits(const Surface &surface, const Poses &poses, int role);
}  // namespace UnitBundleAudit
