#include "view/units/source_models.h"

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/row_of.h"

namespace SourceModels {
namespace {
struct Joint {
    std::string_view name;
    Point at;
};
constexpr Joint MIDDLE[] = {{"hips", {0, 0.5f}}, {"spine", {0, 0.58f}}, {"chest", {0, 0.67f}}, {"neck", {0, 0.72f}},
                            {"head", {0, 0.8f}}, {"head_top", {0, 0.98f}}};
constexpr std::string_view SIDES[] = {"shoulder", "elbow", "hand", "hip", "knee", "foot"};
struct Figure {
    std::string_view id;
    float neck, head_top;
    Point left[6];  // the right side mirrors it
    double arm_z, forearm_x;
};
constexpr Figure COMMON{
    "", 0.72f, 0.98f, {{0.11f, 0.71f}, {0.21f, 0.57f}, {0.25f, 0.44f}, {0.06f, 0.48f}, {0.065f, 0.26f}, {0.07f, 0.03f}}, 0.62, 0.14};
constexpr Figure FIGURES[] = {
    {"worker", 0.72f, 0.99f, {{0.11f, 0.72f}, {0.205f, 0.59f}, {0.27f, 0.47f}, {0.055f, 0.48f}, {0.062f, 0.27f}, {0.075f, 0.04f}}, 0.62, 0.14},
    {"soldier", 0.72f, 0.99f, {{0.12f, 0.72f}, {0.23f, 0.6f}, {0.36f, 0.47f}, {0.06f, 0.48f}, {0.066f, 0.27f}, {0.08f, 0.04f}}, 0.74, 0.12},
    {"archer", 0.75f, 0.99f, {{0.12f, 0.76f}, {0.27f, 0.76f}, {0.44f, 0.76f}, {0.065f, 0.49f}, {0.075f, 0.27f}, {0.09f, 0.04f}}, 1.35, 0.1}};
}  // namespace

bool is_humanoid(std::string_view role) { return contains(HUMANOID_ROLES, role); }
std::string model_path(std::string_view role) { return is_humanoid(role) ? "assets/models/unit-set/" + std::string(role) + ".glb" : ""; }
bool has_model(std::string_view role) { return has_resource(model_path(role)); }

std::vector<std::string> missing_paths() {
    std::vector<std::string> paths;
    for (const std::string_view role : HUMANOID_ROLES)
        if (!has_model(role)) paths.push_back(model_path(role));
    return paths;
}

Hints::Landmarks landmarks(std::string_view role) {
    const Figure *row = row_of(FIGURES, role), &figure = row ? *row : COMMON;
    Hints::Landmarks all;
    for (const Joint &joint : MIDDLE) all.joints[std::string(joint.name)] = joint.at;
    all.joints["neck"].y = figure.neck, all.joints["head_top"].y = figure.head_top;
    for (size_t i = 0; i < std::size(SIDES); ++i) {
        const Point left = figure.left[i];
        all.joints[std::string(SIDES[i]) + "_l"] = left, all.joints[std::string(SIDES[i]) + "_r"] = {-left.x, left.y};
    }
    all.arm_z = figure.arm_z, all.forearm_x = figure.forearm_x;
    return all;
}
}  // namespace SourceModels
