#include "view/units/unit_bundle_audit.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/portions.h"
#include "engine/gfx/stored.h"
#include "view/units/hint_models.h"

namespace UnitBundleAudit {
static constexpr int CLIPS = 6, ROWS_EACH = CLIPS * Poses::FRAMES;
static constexpr double TOLERANCE = 0.0001;

template <class... Parts> static std::string text(const Parts &...parts) {
    std::string all;
    const auto add = [&](const auto &part) {
        if constexpr (std::is_arithmetic_v<std::decay_t<decltype(part)>>) all += std::to_string(part);
        else all += part;
    };
    (add(parts), ...);
    return all;
}

std::vector<std::string> check_animation(int width, int height, int role_count, Image::Format format) {
    std::vector<std::string> errors;
    if (width != 2 * Hints::HINT) errors.push_back(text("animation width ", width, " != 26"));
    if (height < role_count * ROWS_EACH) errors.push_back(text("animation height ", height, " < ", role_count, " roles * 192"));
    if (height <= 0 || height % ROWS_EACH != 0) errors.push_back(text("animation height ", height, " is not a positive multiple of 192"));
    if (format != Image::Format::RGBA32F) errors.push_back(text("animation format ", int(format), " is not RGBAFloat"));
    return errors;
}

SurfaceCheck check_skin_surface(const Surface &s) {
    SurfaceCheck check;
    const size_t n = s.vertices();
    const auto fault = [&](const std::string &what) {
        if (!contains(check.errors, what)) check.errors.push_back(what);
    };
    if (n == 0) return fault("surface has no vertices"), check;
    if (s.normals.size() != 3 * n) fault(text("normals ", s.normals.size() / 3, " != vertex count ", n));
    if (s.uvs.size() != 2 * n) fault(text("uvs ", s.uvs.size() / 2, " != vertex count ", n));
    if (s.bones.size() != 4 * n) fault(text("custom0 length ", s.bones.size(), " != 4 * ", n));
    if (s.weights.size() != 4 * n) fault(text("custom1 length ", s.weights.size(), " != 4 * ", n));
    const auto is_finite = [](float v) { return std::isfinite(v); };
    if (!std::all_of(s.points.begin(), s.points.end(), is_finite)) fault("non-finite vertex position");
    if (!std::all_of(s.normals.begin(), s.normals.end(), is_finite)) fault("non-finite vertex normal");
    if (s.bones.size() != 4 * n || s.weights.size() != 4 * n) return check;

    std::array<bool, Hints::HINT> used{};
    for (size_t i = 0; i < n; ++i) {
        double sum = 0.0;
        for (size_t k = 4 * i; k < 4 * i + 4; ++k) {
            const double weight = s.weights[k], bone = s.bones[k];
            if (!std::isfinite(weight) || weight < 0.0) {
                fault("non-finite or negative skin weight");
                continue;
            }
            sum += weight;
            if (weight == 0.0) continue;
            if (!std::isfinite(bone) || std::abs(bone - std::round(bone)) > TOLERANCE || std::round(bone) < 0 ||
                std::round(bone) >= Hints::MOTION_BONES)
                fault(text("used bone is not an integer in 0..", Hints::MOTION_BONES - 1));
            else used[size_t(Hints::hint_bone(int(std::round(bone))))] = true;
        }
        if (std::abs(sum - 1.0) > TOLERANCE) fault("used weights do not sum to 1");
    }
    for (int bone = 0; bone < Hints::HINT; ++bone)
        if (used[size_t(bone)]) check.used_bones.push_back(bone);
    return check;
}

std::vector<std::string> check_pose_rows(const Poses &poses, int role, std::string_view name, const std::vector<int> &used_bones) {
    std::vector<std::string> errors;
    for (int clip = 0; clip < CLIPS; ++clip)
        for (const int frame : {0, 16, 31}) {
            const int row = (role * CLIPS + clip) * Poses::FRAMES + frame;
            const bool sound = std::all_of(used_bones.begin(), used_bones.end(), [&](int bone) {
                const float *q = poses.turn(row, bone), *t = poses.move(row, bone);
                const double length = std::sqrt(double(q[0]) * q[0] + double(q[1]) * q[1] + double(q[2]) * q[2] + double(q[3]) * q[3]);
                return std::abs(length - 1.0) <= TOLERANCE && std::isfinite(t[0]) && std::isfinite(t[1]) && std::isfinite(t[2]);
            });
            if (!sound) errors.push_back(text(name, ": invalid pose row clip ", clip, " frame ", frame));
        }
    return errors;
}

Standing standing_limits(const Surface &s, const Poses &poses, int role) {
    Standing standing;
    for (size_t i = 0; i < s.vertices(); ++i) {
        double y = 0.0;
        for (size_t k = 4 * i; k < 4 * i + 4; ++k)
            if (s.weights[k] != 0.0f) y += s.weights[k] * poses.posed(role * ROWS_EACH, Hints::hint_bone(int(s.bones[k])), s.point(i)).y;
        standing.low = std::min(standing.low, y), standing.high = std::max(standing.high, y);
    }
    return standing;
}

// A colour sheet is only looked at here: unpacking all of them would hold up every start.
static bool is_picture(const std::string &path) {
    const std::optional<std::string> file = read_resource(path);
    return file && file->size() > 24 && file->compare(0, 4, "VRES") == 0 && (*file)[8] == 2;
}

void audit_role(const std::string &root, int role, std::string_view name, const Poses &poses, Report &report) {
    const std::string mesh_path = text(root, name, ".res"), sheet = text(root, name, "_albedo.res");
    double &floor = report.floors[size_t(role)], &scale = report.scales[size_t(role)];
    const auto fault = [&](const auto &...what) { report.errors.push_back(text(name, what...)); };
    if (Portions::is_coming(mesh_path) || Portions::is_coming(sheet)) return;
    if (!has_resource(mesh_path)) return fault(": missing mesh .res");
    if (!has_resource(sheet)) fault(": missing albedo .res");
    else if (!is_picture(sheet)) fault(": albedo .res is not a 2D texture");
    const std::shared_ptr<Mesh> mesh = Stored::mesh(*read_resource(mesh_path));
    if (!mesh) return fault(": role .res is not a Mesh");
    if (mesh->surfaces().empty()) return fault(": mesh has no surfaces");

    const size_t before = report.errors.size();
    std::vector<int> used;
    for (size_t i = 0; i < mesh->surfaces().size(); ++i) {
        const SurfaceCheck check = check_skin_surface(mesh->surfaces()[i]);
        for (const std::string &error : check.errors) fault(" surface ", i, ": ", error);
        used.insert(used.end(), check.used_bones.begin(), check.used_bones.end());
    }
    if (report.errors.size() > before) return;
    for (std::string &error : check_pose_rows(poses, role, name, used)) report.errors.push_back(std::move(error));
    if (report.errors.size() > before) return;
    const Standing standing = standing_limits(mesh->surfaces().front(), poses, role);
    floor = standing.low;
    if (std::isfinite(standing.low) && standing.high > standing.low && std::isfinite(standing.scale())) scale = standing.scale();
    else fault(": non-finite floor or non-positive idle span");
}

Report audit(const std::string &root, std::span<const std::string_view> roles) {
    Report report;
    const auto fault = [&](const std::string &what) { report.errors.push_back(what); };
    const std::optional<std::string> texture_file = read_resource(root + "animation.res"), image_file = read_resource(root + "animation_image.res");
    if (!texture_file) return fault("missing animation.res under " + root), report;
    const std::shared_ptr<Texture> texture = Stored::texture(*texture_file);
    if (!texture) return fault("animation.res is not a frozen two-dimensional texture"), report;
    if (!image_file) return fault("missing animation_image.res under " + root), report;
    const std::shared_ptr<Texture> stored = Stored::texture(*image_file);
    if (!stored) return fault("animation_image.res is not a frozen CPU Image"), report;

    const Image &image = stored->image();
    report.width = image.width, report.height = image.height;
    report.errors = check_animation(image.width, image.height, int(roles.size()), image.format);
    const PoseFold::Size folded = PoseFold::folded_size({image.width, image.height});
    if (folded != PoseFold::Size{texture->width(), texture->height()})
        report.errors.insert(report.errors.begin(), text("animation texture ", texture->width(), "x", texture->height(), " does not match CPU image ",
                                                         image.width, "x", image.height, " (folded ", folded.width, "x", folded.height, ")"));
    if (!report.ok()) return report;

    report.floors.assign(roles.size(), NAN), report.scales.assign(roles.size(), NAN);
    const Poses poses(image);
    for (size_t role = 0; role < roles.size(); ++role) audit_role(root, int(role), roles[role], poses, report);
    return report;
}
}  // namespace UnitBundleAudit
