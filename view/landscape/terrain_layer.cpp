#include "view/landscape/terrain_layer.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/stage.h"
#include "view/landscape/ground_mesh.h"
#include "view/landscape/landscape.h"
#include "view/landscape/shore_field.h"

static constexpr float YARD = 0.5f, YARD_EDGE = 2.5f;  // metres that yards reach beyond their buildings

static std::shared_ptr<Texture> painted_ground() {
    Texture::Options options;
    options.colour = options.mipmaps = options.repeats = true;
    options.layers = 10;
    static const std::shared_ptr<Texture> kept = Texture::load("assets/tolvar/world/ground/ground-layers.webp", options);
    return kept;
}

// Four kinds of noise side by side, for everything that must not look the same everywhere.
static std::shared_ptr<Texture> variety() {
    static std::shared_ptr<Texture> kept;
    if (kept) return kept;
    constexpr int SIDE = 256;
    constexpr double BLOBS[] = {60, 30, 13, 100};
    Image all(SIDE, SIDE, Image::Format::RGBA8);
    for (int kind = 0; kind < 4; ++kind) {
        const Image one = Image::of_noise({.seed = 41 + kind, .frequency = 1 / BLOBS[kind], .octaves = kind < 2 ? 4 : 3}, SIDE);
        for (size_t i = 0; i < one.bytes.size(); ++i) all.bytes[i * 4 + size_t(kind)] = one.bytes[i];
    }
    Texture::Options options;
    options.mipmaps = options.repeats = true;
    return kept = std::make_shared<Texture>(std::move(all), options);
}

// What kind of ground each cell is, for the shader.
static std::shared_ptr<Texture> cell_picture(const MapData &map) {
    Image image(map.width, map.width, Image::Format::RGBA8);
    for (size_t i = 0; i < map.terrain.size(); ++i) {
        const uint8_t kind = map.terrain[i];
        const int channel = kind == MapData::FOREST ? 0 : kind == MapData::DIRT ? 1 : kind == MapData::ROCK ? 2 : kind == MapData::SAND ? 3 : -1;
        if (channel >= 0) image.bytes[i * 4 + size_t(channel)] = 255;
    }
    Texture::Options options;
    options.mipmaps = true;
    return std::make_shared<Texture>(std::move(image), options);
}

void TerrainLayer::setup(const MapData &given, std::shared_ptr<const Content>, int32_t seat) {
    free_children();
    map = &given;
    player = seat;
    last_step = -1;
    pads = nullptr;
    painted.clear();
    if (Stage *stage = Stage::of(*this)) stage->renderer.shared.set("variety", variety());
    make_ground();
}

void TerrainLayer::make_ground() {
    hydrology = ShoreField::texture(*map);
    ground = std::make_shared<Material>("shaders/tolvar/match/terrain");
    ground->set("ground_layers", painted_ground());
    ground->set("ground_cells", cell_picture(*map));
    ground->set("hydrology", hydrology);
    ground->set("map_size", map->size_m);
    ground->set("water_enabled", true);
    Landscape::apply(*ground, Landscape::ground(Landscape::id_of(map->landscape)));
    for (const std::shared_ptr<Mesh> &mesh : GroundMesh::chunks(*map)) {
        Model &chunk = make<Model>(mesh, ground);
        chunk.bounds = mesh->bounds();
        chunk.shadow = Batch::Shadow::NONE;
    }
}

void TerrainLayer::set_building_pads(const std::vector<Rect> &yards) {
    if (!ground || yards == painted) return;
    painted = yards;
    const int side = std::max(1, map->size_m);
    if (!pads) pads = std::make_shared<Texture>(Image(side, side, Image::Format::R8));
    Image &image = pads->edit(0, side);
    std::fill(image.bytes.begin(), image.bytes.end(), uint8_t(0));
    const auto paint = [&](const Rect &yard, float beyond, uint8_t value) {
        const Rect r = yard.grown(beyond);
        const auto texel = [&](float metres) { return int(std::clamp(metres, 0.0f, float(side))); };
        const int left = texel(std::floor(r.position.x)), right = texel(std::ceil(r.end().x));
        for (int z = texel(std::floor(r.position.y)); z < texel(std::ceil(r.end().y)); ++z)
            std::fill(image.pixel(0, z) + left, image.pixel(0, z) + std::max(left, right), value);
    };
    // All edges first: a yard covers its neighbour's edge.
    for (const Rect &yard : yards) paint(yard, YARD_EDGE, 128);
    for (const Rect &yard : yards) paint(yard, YARD, 255);
    ground->set("pads", pads);
    ground->set("pads_enabled", !yards.empty());
}

void TerrainLayer::consume_snapshot(const SnapshotPtr &snapshot) {
    if (snapshot->step <= last_step) return;
    last_step = snapshot->step;
}

void TerrainLayer::render(double, Camera *) {}

Value::Dict TerrainLayer::metrics() const {
    return {{"component", "terrain"}, {"snapshot_step", last_step}};
}
