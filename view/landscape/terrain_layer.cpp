#include "view/landscape/terrain_layer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <tuple>
#include <utility>

#include "engine/core/contains.h"
#include "engine/gfx/mesh_builder.h"
#include "engine/ui/stage.h"
#include "view/fog_policy.h"
#include "view/height_field.h"
#include "view/landscape/ground_mesh.h"
#include "view/landscape/landscape.h"
#include "view/landscape/map_edge_skirt.h"
#include "view/landscape/shore_field.h"
#include "view/landscape/water.h"
#include "view/runtime_asset_errors.h"

static constexpr int GROUND_LAYERS = 10;
static constexpr float YARD = 0.5f, YARD_EDGE = 2.5f;  // metres that yards reach beyond their buildings

// Ten layers, one below the other; each picture has its heights beside it, which become alpha.
static std::shared_ptr<Texture> painted_ground() {
    static std::shared_ptr<Texture> kept;
    if (kept) return kept;
    const std::string path = "assets/tolvar/world/ground/ground-layers.webp";
    const std::optional<Image> file = Image::from_resource(path);
    if (!file) {
        RuntimeAssetErrors::report(path, "missing_ground_source");
        return nullptr;
    }
    Image layers(file->width / 2, file->height, Image::Format::RGBA8);
    for (int y = 0; y < layers.height; ++y)
        for (int x = 0; x < layers.width; ++x) {
            std::copy_n(file->pixel(x, y), 3, layers.pixel(x, y));
            layers.pixel(x, y)[3] = file->pixel(x + layers.width, y)[0];
        }
    Texture::Options options;
    options.colour = options.mipmaps = options.repeats = true;
    options.layers = GROUND_LAYERS;
    return kept = std::make_shared<Texture>(std::move(layers), options);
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
    covered.clear();
    wear.emplace(map->size_m);
    wood = {};
    gone.clear();
    if (Stage *stage = Stage::of(*this)) {
        Inputs &shared = stage->renderer.shared;
        shared.set("variety", variety());
        shared.set("map_size", map->size_m);
        const EdgeWays ways(*map);
        shared.set("edge_lean", std::vector<float>(ways.lean.begin(), ways.lean.end()));
        shared.set("edge_widening", std::vector<float>(ways.widening.begin(), ways.widening.end()));
        shared.set("pads_enabled", false);
        shared.set("snowed", map->landscape == "winter" ? 1.0 : 0.0);
    }
    if (terrain_stage != "water" && terrain_stage != "forest") terrain_stage = "ground";
    water = nullptr;
    skirt = nullptr, forest = nullptr, decor = nullptr;
    near.clear(), far.clear(), cliff_triangles = 0;
    make_ground();
    if (terrain_stage != "ground") {
        make_water();
        skirt = &MapEdgeSkirt::attach(*this, *map, ground.get(), water.get());
    }
    if (terrain_stage != "forest") return;
    forest = &make<Forest>();
    forest->setup(*map);
    decor = &make<GroundDecor>();
    decor->setup(*map, Landscape::id_of(map->landscape), *ground);
}

Batch &TerrainLayer::lay(const std::shared_ptr<Mesh> &mesh, const std::shared_ptr<Material> &material) {
    Batch &batch = make<Batch>(mesh, material);
    batch.shadow = Batch::Shadow::NONE;
    batch.stream->add(Transform());
    batch.bounds = mesh->bounds();
    return batch;
}

// The sides of land that ends in the air: elsewhere the skirt lies over them.
static std::shared_ptr<Mesh> border_apron(const MapData &map) {
    constexpr double REACH = 18;  // metres out and down
    MeshBuilder to;
    const int32_t last = map.width + 1;
    const auto side = [&](GridPoint from, GridPoint next, Vec3 out) {  // clockwise around the map
        const Vec3 a = Height::vertex(map, from.x, from.z), b = Height::vertex(map, next.x, next.z), down = (out - Vec3{0, 1, 0}) * REACH;
        to.quad(b, a, a + down, b + down);
    };
    for (int32_t i = 0; i < last; ++i) {
        side({i, 0}, {i + 1, 0}, {0, 0, -1});
        side({last, i}, {last, i + 1}, {1, 0, 0});
        side({i + 1, last}, {i, last}, {0, 0, 1});
        side({0, i + 1}, {0, i}, {-1, 0, 0});
    }
    return to.mesh();
}

void TerrainLayer::make_ground() {
    ground = std::make_shared<Material>("shaders/tolvar/match/terrain");
    ground->priority = Material::GROUND;
    ground->set("ground_layers", painted_ground());
    ground->set("ground_cells", cell_picture(*map));
    ground->set("hydrology", ShoreField::texture(*map));
    ground->set("water_enabled", terrain_stage != "ground");
    ground->set("has_rock", contains(map->terrain, uint8_t(MapData::ROCK)));
    Landscape::apply(*ground, Landscape::ground(Landscape::id_of(map->landscape)));
    const GroundMesh made(*map);
    const GroundMesh::Whole whole = made.whole();
    const auto place = std::make_shared<InstanceStream>();
    place->add(Transform());
    const auto show = [&](std::vector<Batch *> &list, std::vector<Batch::Part> parts) {
        Batch &batch = *list.emplace_back(&make<Batch>(whole.mesh, ground));
        batch.shadow = Batch::Shadow::NONE;
        batch.stream = place;
        for (const Batch::Part &part : parts) batch.bounds.add(part.bounds);
        batch.parts = std::move(parts);
    };
    for (const Batch::Part &chunk : whole.chunks) show(near, {chunk});
    show(far, whole.chunks);
    if (const std::shared_ptr<Mesh> cliffs = made.cliffs()) {
        cliff_triangles = int64_t(cliffs->triangles());
        for (std::vector<Batch *> *list : {&near, &far}) list->push_back(&lay(cliffs, ground));
    }
    show_far(false);

    if (terrain_stage == "ground") lay(border_apron(*map), ground);

    // Around the land, and a little below its edges.
    MeshBuilder mist;
    const double low = *std::min_element(map->height.begin(), map->height.end()) - 5.0, far = 1500, side = map->size_m;
    const double near = terrain_stage == "ground" ? 1 : 30;  // the skirt hides what is missing under it
    const auto strip = [&](double west, double north, double east, double south) {
        mist.quad({west, low, north}, {east, low, north}, {east, low, south}, {west, low, south});
    };
    strip(-far, -far, side + far, -near);
    strip(-far, side + near, side + far, side + far);
    strip(-far, -near, -near, side + near);
    strip(side + near, -near, side + far, side + near);
    Batch &below = make<Batch>(mist.mesh(), std::make_shared<Material>("shaders/tolvar/match/beyond"));
    below.shadow = Batch::Shadow::NONE;
    below.stream->add(Transform());
}

void TerrainLayer::make_water() {
    const std::vector<std::shared_ptr<Mesh>> meshes = Water::meshes(*map);
    if (meshes.empty()) return;
    water = std::make_shared<Material>("shaders/tolvar/match/water");
    water->blend = Material::Blend::MIX;
    water->priority = Material::WATER;
    for (const char *shared : {"hydrology", "ground_layers"}) water->set(shared, ground->find(shared)->texture);
    water->set("ripples", Water::ripples());
    const std::string_view landscape = Landscape::id_of(map->landscape);
    for (const Landscape::Look &look : Landscape::ground(landscape))
        if (std::string_view(look.input) == "sand") water->set("bed_colour", std::get<Colour>(look.value));
    Landscape::apply(*water, Landscape::water(landscape));
    for (const std::shared_ptr<Mesh> &mesh : meshes) lay(mesh, water);
}

// What holds all yards that are only in one of the lists.
static Rect changed(std::vector<Rect> before, std::vector<Rect> now) {
    const auto order = [](const Rect &a, const Rect &b) {
        return std::tie(a.position.x, a.position.y, a.size.x, a.size.y) < std::tie(b.position.x, b.position.y, b.size.x, b.size.y);
    };
    std::sort(before.begin(), before.end(), order), std::sort(now.begin(), now.end(), order);
    std::vector<Rect> differ;
    std::set_symmetric_difference(before.begin(), before.end(), now.begin(), now.end(), std::back_inserter(differ), order);
    Point low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const Rect &yard : differ) {
        low = {std::min(low.x, yard.position.x), std::min(low.y, yard.position.y)};
        high = {std::max(high.x, yard.end().x), std::max(high.y, yard.end().y)};
    }
    return {low, high - low};
}

void TerrainLayer::set_building_pads(const std::vector<Rect> &yards, const std::vector<Rect> &fields) {
    std::vector<Rect> all = yards;
    all.insert(all.end(), fields.begin(), fields.end());
    if (!ground || all == covered) return;
    const Rect area = changed(std::exchange(covered, all), all);
    const int side = std::max(1, map->size_m);
    if (!pads) pads = std::make_shared<Texture>(Image(side, side, Image::Format::R8));
    const auto texel = [&](float metres) { return int(std::clamp(metres, 0.0f, float(side))); };
    const int first = texel(std::floor(area.position.y - YARD_EDGE)), last = std::max(first, texel(std::ceil(area.end().y + YARD_EDGE)));
    Image &image = pads->edit(first, last - first);
    std::fill(image.pixel(0, first), image.pixel(0, first) + size_t(side) * size_t(last - first), uint8_t(0));
    const auto paint = [&](const Rect &yard, float beyond, uint8_t value) {
        const Rect r = yard.grown(beyond);
        const int left = texel(std::floor(r.position.x)), right = texel(std::ceil(r.end().x));
        for (int z = std::max(first, texel(std::floor(r.position.y))); z < std::min(last, texel(std::ceil(r.end().y))); ++z)
            std::fill(image.pixel(0, z) + left, image.pixel(0, z) + std::max(left, right), value);
    };
    // All edges first: a yard covers its neighbour's edge.
    for (const Rect &yard : yards) paint(yard, YARD_EDGE, 128);
    for (const Rect &yard : yards) paint(yard, YARD, 255);
    if (Stage *stage = Stage::of(*this)) {  // tufts and flowers go by them, too
        stage->renderer.shared.set("pads", pads);
        stage->renderer.shared.set("pads_enabled", !yards.empty());
    }
    if (decor) decor->hide_under(all, area);
}

void TerrainLayer::consume_snapshot(const SnapshotPtr &snapshot) {
    if (snapshot->step <= last_step) return;
    if (wear->consume(*snapshot, player)) {
        ground->set("wear", wear->picture());
        ground->set("wear_enabled", true);
        if (decor) decor->tread(wear->picture());
    }
    if (forest) fell_trees(*snapshot);
    last_step = snapshot->step;
}

// A tree falls when its cell has no wood left and the player sees it, or remembers it so. What the first snapshot tells
// happened long ago: a loaded match, too, is drawn from the map with all its trees.
void TerrainLayer::fell_trees(const Snapshot &s) {
    const SharedBlocks<float> &now = s.match.forest_wood;
    if (now.size() != map->terrain.size()) return;
    now.each_change(wood, [&](size_t from, size_t to) {
        for (size_t cell = from; cell < to; ++cell)
            if (map->terrain[cell] == MapData::FOREST && !(now[cell] > 0) && (wood.size() == 0 || wood[cell] > 0)) gone.push_back(int32_t(cell));
    });
    wood = now;
    const double when = double(s.step) * DT - (last_step < 0 ? Forest::STUMP_SECONDS : 0);
    const SharedBlocks<float> &remembered = Fog::remembered_wood(s, player);
    std::erase_if(gone, [&](int32_t cell) {
        const Fog::Sight sight = s.fog_memory ? Fog::sight_at(s, player, forest->place_of(cell)) : Fog::IN_SIGHT;
        const bool known = sight == Fog::IN_SIGHT || (sight == Fog::EXPLORED && remembered.size() == now.size() && remembered[size_t(cell)] <= 0);
        if (known) forest->fell(cell, when);
        return known;
    });
}

void TerrainLayer::render(double seconds, Camera *camera) {
    const double moment = std::isfinite(seconds) ? seconds - behind : 0;
    if (water) water->set("seconds", moment);
    if (Batch *sea = skirt ? MapEdgeSkirt::sea_of(*skirt) : nullptr) sea->material->set("seconds", moment);
    if (const bool is_far = camera && camera->world_position().y > FAR_ABOVE_M; camera && is_far != far_shown) show_far(is_far);
    if (forest) forest->render(moment, camera);
    if (decor) decor->render(moment, camera);
}

void TerrainLayer::show_far(bool on) {
    far_shown = on;
    for (Batch *batch : near) batch->visible = !on;
    for (Batch *batch : far) batch->visible = on;
}

Value::Dict TerrainLayer::metrics() const {
    const int64_t quads = map ? map->width + 1 : 0;
    Value::Dict edge = MapEdgeSkirt::metrics(skirt);
    const Box around = MapEdgeSkirt::bounds(map);
    const Rect inside = MapEdgeSkirt::interior(map);
    edge["enabled"] = bool(skirt);
    edge["bounds"] = around.is_empty() ? Value::List{} : Value::List{around.low.x, around.low.z, around.high.x, around.high.z};
    edge["interior"] = Value::List{inside.position.x, inside.position.y, inside.end().x, inside.end().y};
    return {{"ground_layers", GROUND_LAYERS},
            {"wear_pixels", wear ? wear->trodden() : 0},
            {"decor", decor ? decor->metrics() : Value::Dict{}},
            {"component", "terrain"},
            {"terrain_stage", terrain_stage},
            {"forest_cells", forest ? int64_t(forest->cells().size()) : 0},
            {"cut_cells", forest ? int64_t(forest->felled) : 0},
            {"far_lod", far_shown},
            {"near_batches", int64_t(near.size())},
            {"far_batches", int64_t(far.size())},
            {"tree_blocks", forest ? int64_t(forest->blocks) : 0},
            {"tree_far_from_m", Forest::FAR_FROM_M},
            {"tree_shadow", forest && forest->blocks > 0 && !forest->model_shadows ? "cards" : "models"},
            {"tree_model_shadows_below_m", Forest::MODEL_SHADOWS_BELOW_M},
            {"snapshot_step", last_step},
            {"water_enabled", bool(water)},
            {"water_surface_offset_m", map ? Water::surface_offset(*map) : 0.0},
            {"tree_height_m", Value::List{6.0, 8.0}},  // grown trees, as they are meant
            {"tree_asset_bindings", forest ? forest->sources : Value::Dict{}},
            {"tree_route", "delivered_art_default"},
            {"tree_art_status", "The forest is made of the shipped tree models, and of their pictures from afar."},
            {"tree_comparison", false},
            {"tree_crown_width_m", 3.0},
            {"border_width_m", 0.4},
            {"cliff_faces", cliff_triangles / 2},
            {"cliff_triangles", cliff_triangles},
            {"cliff_min_drop_m", Crags::CLIFF_DROP_M},
            {"cliff_far_included", true},
            {"bed_quads", quads * quads},
            {"map_edge_skirt", edge}};
}
