#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"
#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"

// The early battering ram in the eight parts of its model, of which the log and the wheels move by themselves. It is drawn
// where the ram's later model, a single body, isn't there.
namespace RamParts {
inline constexpr std::string_view SOURCE = "assets/tolvar/units/battering-ram/battering-ram.glb";
inline constexpr double LOG_STRIKE_M = 0.35;  // ahead, before the scale at which all units are drawn
inline constexpr Box BOUNDS{{-1.6, 0, -0.9778885}, {1.6, 2.14, 0.9778886}};

enum Role { FIXED, LOG, WHEEL };
struct Part {
    std::string name;
    Role role = FIXED;
    Vec3 pivot;                  // a wheel turns about it
    std::shared_ptr<Mesh> mesh;  // looks along +x, as other machines do
};
struct Model {
    std::string source;
    bool marker = true;           // a post, because the file is missing or something in it
    bool has_contact = false;     // its file tells the dark of corners, vertex by vertex
    std::shared_ptr<Texture> albedo;
    std::vector<Part> parts;      // the model's own
    std::vector<Part> drawn;      // what doesn't move is one of them
    Box reach;                    // with the log thrust forward
};
Model load(const std::string &source);
Value::Dict described(const Model &model);  // for the diagnostics
}  // namespace RamParts
