#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/mesh.h"
#include "engine/gfx/texture.h"
#include "engine/gfx/transform.h"
#include "mapgen/map_data.h"

// The shapes of trees, undergrowth and stumps, and the pictures of trees seen from afar. Each file is read once; what is
// missing is told once and answered with null.
namespace TreeAssets {
using Names = std::vector<std::string_view>;
// By Landscape::TreeKind. A name that stands twice is twice as likely.
const std::array<Names, 3> &set(std::string_view landscape, std::string_view map_type);
const Names &undergrowth(std::string_view landscape);
// What grows on a forest cell of this map, or of the wider land around it.
std::string_view tree(const MapData &map, int32_t cell, int32_t width);
Transform place(const MapData &land, int32_t cell);  // how it stands there

const std::shared_ptr<Texture> &atlas();  // what all shapes are painted with
std::shared_ptr<Mesh> shape(std::string_view name);
std::string source(std::string_view name);  // where it comes from, with "MISSING " before it when it isn't there

struct Impostors {
    std::shared_ptr<Texture> albedo, normal;
    std::shared_ptr<Texture> tiles;  // of each picture: its middle and half its size; below that, what of it is filled
    std::string source;
};
const Impostors *impostors();

// Four pictures of each tree, a quarter turn apart.
struct Impostor {
    std::string_view name;
    double middle;  // metres above the foot
    int first_tile;
};
const Impostor *impostor(std::string_view name);
inline constexpr int TURNS = 4, COLUMNS = 16, ROWS = 6;
inline constexpr double HEIGHT_SCALE_M = 12;
}  // namespace TreeAssets
