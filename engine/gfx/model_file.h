#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/colour.h"
#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"

// What a model says about the look of a surface. Whoever draws the model makes a material of it.
struct Paint {
    std::string name;
    float light[4] = {1, 1, 1, 1};      // factor of the albedo, linear
    std::shared_ptr<Texture> albedo, occlusion;
    float glow[3] = {0, 0, 0};
    bool two_sided = false;
    bool cut_out = false;               // holes where alpha is below a half
    bool blended = false;
};

// A glTF file with everything inside (.glb), its meshes in the stored form (see forge/README-stored-form.md): they stand
// where their nodes do, parents before children.
struct ModelFile {
    struct Part {
        std::string name;
        std::shared_ptr<Mesh> mesh;     // its surfaces have a plain material of their paint
        std::vector<std::shared_ptr<const Paint>> paints;  // one a surface; null for none
        Transform transform;
    };
    std::vector<Part> parts;
    Box bounds() const;

    // Null, with a warning that says why, when the file is missing or broken. Null also while it is still to come.
    static std::shared_ptr<const ModelFile> load(const std::string &path);
    static std::shared_ptr<const ModelFile> read(std::string_view file, std::string &fault);
};
