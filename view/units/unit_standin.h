#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"

// Siege machines and wheeled ones: their models, what moves of them, and plain shapes for those without a model.
namespace Standin {
struct Axle {
    double x, height, radius;
};
struct Machine {
    std::string_view id;
    double drawn_length_m = 0.0, long_side_m = 0.0;  // 0: drawn as large as it was made
    double arm_swing = 0.0;                          // radians; 0: nothing is thrown
    Vec3 hinge{};                                    // of the arm, in the body's own frame
    Vec3 kick{};                                     // of the barrel
    bool rams = false;
    std::span<const Axle> axles{};
    double legs[3] = {0, 0, 0}, stride[2] = {0, 0};  // height of the hips, where front and hind ones are; how quick, how wide
};
const Machine *machine(std::string_view id);  // null for what is none

std::string machine_path(std::string_view id), machine_arm_path(std::string_view id);  // "" for none
bool machine_body_available(std::string_view id);
bool machine_arm_is_cut(std::string_view id);  // it swings on its own
double machine_size(std::string_view id);      // of the model, before the scale at which all units are drawn

struct Model {
    std::shared_ptr<Mesh> mesh;  // null when it can't be had
    std::shared_ptr<Texture> albedo;
    std::string reason;          // then
};
// The first surface in the model's own frame; an arm is moved to its hinge.
Model machine_body(std::string_view id), machine_arm(std::string_view id);
std::shared_ptr<Mesh> scaled(const std::shared_ptr<Mesh> &mesh, double size);
// A model with fewer triangles, made beforehand; null when there is none.
std::shared_ptr<Mesh> lighter(const std::string &name, int triangles);
// What is drawn of a hull or machine far from the camera; null: the same as near.
std::shared_ptr<Mesh> far_form(const std::string &name, double size);

// "ram_beam" (also for unknown ones), "siege_arm", "cannon" and "mortar". They look along +z.
std::shared_ptr<Mesh> standin_mesh(std::string_view silhouette);
Box standin_bounds(std::string_view silhouette);  // a rider's for unknown ones
std::shared_ptr<Mesh> mounted_mesh();
inline constexpr Box MOUNTED_BOUNDS{{-0.55, 0, -1.15}, {0.55, 2.15, 1.2}};
}  // namespace Standin
