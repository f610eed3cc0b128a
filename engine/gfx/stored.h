#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"

// Meshes and pictures in the form that our own programs write: see forge/README-stored-form.md. Null when the bytes are
// not exactly what they claim to be.
namespace Stored {
std::shared_ptr<Mesh> mesh(std::string_view file);
std::shared_ptr<Texture> texture(std::string_view file, Texture::Options options = {.colour = true, .mipmaps = true, .rests = true});

// From what ships with the game; a missing file is told, a broken one too.
std::shared_ptr<Mesh> load_mesh(const std::string &path);
std::shared_ptr<Texture> load_texture(const std::string &path, Texture::Options options = {.colour = true, .mipmaps = true, .rests = true});
}  // namespace Stored
