/*
 * Builds one mesh with its material for each Shape, once, in the constructor: plants, animals and
 * mines from model files, the fishing ground from simple shapes. Callers fetch a kind by its
 * number, and set_seconds() passes the time of the match to all of them through their materials.
 */
#include "view/sites/site_models.h"

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/model_file.h"
#include "engine/gfx/shapes.h"
#include "view/runtime_asset_errors.h"

// One mesh of one surface, with a picture; else a grey block.
static ChunkedBatches::Part from_file(const char *name) {
    const std::string path = std::string("assets/tolvar/world/models/") + name + ".glb";
    const std::shared_ptr<const ModelFile> file = ModelFile::load(path);
    // The site shader needs one picture, so a file with several parts or paints, or without an
    // albedo, is refused like a missing one.
    const bool fits =
        file && file->parts.size() == 1 && file->parts[0].paints.size() == 1 && file->parts[0].paints[0] && file->parts[0].paints[0]->albedo;
    if (!fits) {
        RuntimeAssetErrors::report(path, file ? "invalid_site_source" : "missing_site_source");
        MeshBuilder block;
        // Raised by half its height, to stand on the ground.
        block.add(*Shapes::box({0.8, 0.8, 0.8}), Transform::at({0, 0.4, 0}));
        auto grey = std::make_shared<Material>("shaders/engine/plain");
        grey->set("albedo", Colour::hex("8f8f8f"));
        return {block.mesh(), grey};
    }
    auto material = std::make_shared<Material>("shaders/tolvar/match/site");
    material->set("source_albedo", file->parts[0].paints[0]->albedo);
    if (file->parts[0].paints[0]->occlusion) material->set("shade_map", file->parts[0].paints[0]->occlusion);
    return {file->parts[0].mesh, material};
}

SiteModels::SiteModels() {
    // In the order of Shape, from BUSH to IRON. The bush is listed twice because each call makes a
    // material of its own; so `picked` below changes the half picked bush and not the full one.
    constexpr const char *FILES[] = {"berry-bush", "berry-bush", "berry-bush-bare", "deer", "mine-stone", "mine-gold", "mine-iron"};
    for (int shape = BUSH; shape <= IRON; ++shape) kinds[shape].parts = {from_file(FILES[shape])};
    for (const int bush : {BUSH, HALF_PICKED_BUSH, BARE_BUSH}) kinds[bush].parts[0].material->set("leaves", true);
    kinds[HALF_PICKED_BUSH].parts[0].material->set("picked", 0.6);
    kinds[ANIMAL].parts[0].material->set("animal", true);
    kinds[ANIMAL].margin = 2.0;
    kinds[GOLD].parts[0].material->set("ore_glint", 1.0);

    // Two materials of one shader, as only the fish may have `jump` set.
    auto water = std::make_shared<Material>("shaders/tolvar/match/fish"), fish = std::make_shared<Material>("shaders/tolvar/match/fish");
    water->blend = Material::Blend::LAID;
    fish->set("jump", true);
    MeshBuilder body;
    const std::shared_ptr<Mesh> ball = Shapes::sphere(1, 2, 8, 5);
    body.add(*ball, Transform::scaled({0.30, 0.11, 0.08}));
    body.triangle(Vec3{-0.24, 0, 0}, Vec3{-0.46, 0.14, 0}, Vec3{-0.46, -0.14, 0});
    // The tail once more with its corners the other way round, so that it has a face on both
    // sides.
    body.triangle(Vec3{-0.24, 0, 0}, Vec3{-0.46, -0.14, 0}, Vec3{-0.46, 0.14, 0});
    kinds[SCHOOL] = {{{Shapes::plane(5, 5), water, Batch::Shadow::NONE}}, 0.5};
    kinds[LEAPING_FISH] = {{{body.mesh(), fish, Batch::Shadow::NONE}}, 3.0};
}

void SiteModels::set_seconds(double seconds, double fraction) {
    for (const ChunkedBatches::Kind &kind : kinds) {
        // Only the first part gets the time. Each kind has exactly one; a kind with more would
        // need a loop here.
        kind.parts[0].material->set("seconds", seconds);
        kind.parts[0].material->set("step_fraction", fraction);
    }
}
