#include "view/landscape/tree_assets.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <string>

#include "engine/core/files.h"
#include "engine/core/row_of.h"
#include "engine/gfx/stored.h"
#include "view/height_field.h"
#include "view/landscape/landscape.h"
#include "view/landscape/tree_choice.h"
#include "view/runtime_asset_errors.h"

static const std::string FOLDER = "assets/tolvar/world/trees/", SHAPES = FOLDER + "plants.res";

struct TreeSet {
    std::string_view id;
    std::array<TreeAssets::Names, 3> kinds;
};

const std::array<TreeAssets::Names, 3> &TreeAssets::set(std::string_view landscape, std::string_view map_type) {
    static const std::vector<TreeSet> SETS = {
        {"temperate",
         {Names{"spruce-a", "spruce-b", "spruce-c", "spruce-a", "pine-a", "pine-b"},
          Names{"oak-a", "oak-b", "beech-a", "birch-a", "birch-b", "oak-a", "poplar-a"},
          Names{"sapling-a", "sapling-b", "young-spruce-a", "young-birch-a"}}},
        {"steppe",
         {Names{"pine-a", "pine-b"}, Names{"oak-a", "oak-b", "poplar-a", "birch-a"}, Names{"sapling-a", "sapling-b", "young-birch-a"}}},
        {"winter",
         {Names{"spruce-snow-a", "spruce-snow-b", "spruce-snow-c"}, Names{"spruce-snow-a", "spruce-snow-b"}, Names{"young-spruce-snow-a"}}},
        {"mediterranean",
         {Names{"pine-a", "pine-b", "cypress-a"}, Names{"olive-a", "olive-b", "oak-a", "cypress-a"}, Names{"sapling-a", "olive-b"}}},
    };
    if (map_type == "mediterranean" && landscape == "temperate") landscape = map_type;
    const TreeSet *found = row_of(SETS, landscape);
    return (found ? *found : SETS.front()).kinds;
}

const TreeAssets::Names &TreeAssets::undergrowth(std::string_view landscape) {
    static const Names USUAL{"under-bush-a", "under-bush-b", "under-fern-a", "under-grass-a", "under-flowers-a"},
        WINTER{"under-bush-a", "under-bush-b"};
    return landscape == "winter" ? WINTER : USUAL;
}

std::string_view TreeAssets::tree(const MapData &map, int32_t cell, int32_t width) {
    const std::string_view landscape = Landscape::id_of(map.landscape);
    const int32_t x = cell % width, z = cell / width;
    const int kind = Landscape::tree_kind(landscape, TreeChoice::kind(x, z, width), cell);
    const Names &names = set(landscape, map.map_type)[size_t(kind)];
    return names[TreeChoice::variant(x, z, width, names.size())];
}

Transform TreeAssets::place(const MapData &land, int32_t cell) {
    const TreeChoice::Stand stand = TreeChoice::stand(cell);
    Transform place = Transform::turned_y(radians(stand.degrees)) * Transform::scaled({stand.scale, stand.scale, stand.scale});
    place.origin = Height::on_ground(land, land.position(cell) + stand.offset);
    return place;
}

static std::shared_ptr<Texture> picture(const std::string &name, bool colour) {
    Texture::Options options;
    options.colour = colour;
    options.mipmaps = true;
    std::shared_ptr<Texture> made = Texture::load(FOLDER + name, options);
    if (!made) RuntimeAssetErrors::report(FOLDER + name, "missing_tree_source");
    return made;
}

const std::shared_ptr<Texture> &TreeAssets::atlas() {
    static std::shared_ptr<Texture> kept;
    if (!kept) kept = picture("atlas.webp", true);
    return kept;
}

std::shared_ptr<Mesh> TreeAssets::shape(std::string_view name) {
    static std::map<std::string, std::shared_ptr<Mesh>, std::less<>> shapes;
    if (shapes.empty()) {
        const std::optional<std::string> file = read_resource(SHAPES);
        const std::shared_ptr<Mesh> all = file ? Stored::mesh(*file) : nullptr;
        if (!all) RuntimeAssetErrors::report(SHAPES, file ? "invalid_tree_scene" : "missing_tree_source");
        else for (const Surface &surface : all->surfaces()) shapes[surface.name] = std::make_shared<Mesh>(surface);
    }
    const auto found = shapes.find(name);
    if (found != shapes.end()) return found->second;
    RuntimeAssetErrors::report(FOLDER + std::string(name), name == "stump" ? "missing_tree_stump_source" : "missing_tree_source");
    return nullptr;
}

std::string TreeAssets::source(std::string_view name) { return (shape(name) ? "" : "MISSING ") + SHAPES + '#' + std::string(name); }

// Adds a row to the tiles: what of each card its tree fills, as middle and half size, the card itself reaching from -1 to 1.
// Around it there is a third of nothing, which would cost as much as leaves.
static std::shared_ptr<Texture> with_trimmed_cards(const Image &tiles, const Image &paint) {
    const int width = paint.width / TreeAssets::COLUMNS, height = paint.height / TreeAssets::ROWS;
    std::vector<float> rows(size_t(tiles.width) * 8);
    std::memcpy(rows.data(), tiles.bytes.data(), size_t(tiles.width) * 16);
    for (int tile = 0; tile < tiles.width; ++tile) {
        const int left = tile % TreeAssets::COLUMNS * width, top = tile / TreeAssets::COLUMNS * height;
        int x0 = width, x1 = 0, y0 = height, y1 = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (paint.pixel(left + x, top + y)[3] > 25) x0 = std::min(x0, x), x1 = std::max(x1, x + 1), y0 = std::min(y0, y), y1 = std::max(y1, y + 1);
        constexpr int SPARE = 2;  // small copies of the picture are wider
        const auto on_card = [](int texel, int side) { return std::clamp((float(texel) / float(side) - 0.5f) / 0.49f, -1.0f, 1.0f); };
        const float west = on_card(x0 - SPARE, width), east = on_card(x1 + SPARE, width);
        const float north = -on_card(y0 - SPARE, height), south = -on_card(y1 + SPARE, height);
        const float trimmed[4] = {(west + east) / 2, (north + south) / 2, (east - west) / 2, (north - south) / 2};
        std::copy_n(trimmed, 4, &rows[size_t(tiles.width + tile) * 4]);
    }
    return std::make_shared<Texture>(Image::of_floats(tiles.width, 2, Image::Format::RGBA32F, rows.data()));
}

const TreeAssets::Impostors *TreeAssets::impostors() {
    static Impostors kept;
    if (kept.tiles) return &kept;
    const std::string paint = "impostor-albedo.webp";
    kept = {picture(paint, true), picture("impostor-normal.webp", false), Stored::load_texture(FOLDER + "impostor-tiles.res", {}), FOLDER + paint};
    if (!kept.albedo || !kept.normal) kept.tiles = nullptr;
    if (kept.tiles) kept.tiles = with_trimmed_cards(kept.tiles->image(), kept.albedo->image());
    return kept.tiles ? &kept : nullptr;
}

const TreeAssets::Impostor *TreeAssets::impostor(std::string_view name) {
    static constexpr Impostor ALL[] = {
        {"beech-a", 3.9388, 0},        {"birch-a", 3.9904, 4},        {"birch-b", 3.8052, 8},        {"cypress-a", 3.2054, 12},
        {"oak-a", 3.5043, 16},         {"oak-b", 3.4357, 20},         {"olive-a", 2.0605, 24},       {"olive-b", 2.1896, 28},
        {"palm-a", 4.202, 32},         {"pine-a", 4.835, 36},         {"pine-b", 4.8735, 40},        {"poplar-a", 4.9463, 44},
        {"sapling-a", 1.4532, 48},     {"sapling-b", 1.6972, 52},     {"spruce-a", 4.4855, 56},      {"spruce-b", 4.4099, 60},
        {"spruce-c", 4.278, 64},       {"spruce-snow-a", 4.9684, 68}, {"spruce-snow-b", 4.644, 72},  {"spruce-snow-c", 4.2669, 76},
        {"young-birch-a", 1.9818, 80}, {"young-spruce-a", 1.8582, 84}, {"young-spruce-snow-a", 1.7012, 88},
    };
    const auto found = std::find_if(std::begin(ALL), std::end(ALL), [&](const Impostor &one) { return one.name == name; });
    return found == std::end(ALL) ? nullptr : found;
}
