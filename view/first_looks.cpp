#include "view/first_looks.h"

#include "engine/gfx/processor_draws.h"
#include "engine/gfx/shapes.h"
#include "engine/ui/stage.h"

namespace {

// Drawn with other flags or other streams of a mesh, a shader is prepared anew: they have to be as in the match.
// LATER: where the processor draws, which prepares them one by one, the first pictures do without it.
enum Flags { PLAIN = 0, SHADOW = 1, TWO_SIDED = 2, LEAVES = 4 | TWO_SIDED, BEHIND = 8, OFFSET = 16, NO_UVS = 32, HELD = 64, LATER = 128 };
struct Look {
    const char *shader;
    int flags = PLAIN;
    Material::Blend blend = Material::Blend::OPAQUE;
    const std::shared_ptr<Shader> &load() const { return Shader::load(std::string("shaders/") + shader); }
};
constexpr Look LOOKS[] = {{"tolvar/match/contact", PLAIN, Material::Blend::MULTIPLY},  // the quickest first: while the card draws it, the driver prepares the next
                          {"tolvar/match/terrain"},
                          {"tolvar/match/beyond", NO_UVS},
                          {"tolvar/match/tree", SHADOW | LEAVES},
                          {"tolvar/match/tree_impostor", SHADOW | LEAVES},
                          {"tolvar/match/decor_card", SHADOW | LEAVES},
                          {"tolvar/match/decor_rock", SHADOW | NO_UVS},
                          {"tolvar/match/cover", TWO_SIDED | NO_UVS},
                          {"tolvar/match/cover", TWO_SIDED | NO_UVS, Material::Blend::MIX},
                          {"tolvar/match/site", SHADOW},
                          {"tolvar/match/building_pilot_source", SHADOW},
                          {"tolvar/match/building_flag", SHADOW | TWO_SIDED},
                          {"tolvar/unit_match_skin", SHADOW | HELD},
                          {"tolvar/match/water", NO_UVS, Material::Blend::MIX},
                          {"tolvar/match/terrain_outside", LATER},
                          {"tolvar/match/tree_outside", SHADOW | LEAVES | LATER},
                          {"tolvar/match/tree_impostor_outside", SHADOW | LEAVES | LATER},
                          {"tolvar/match/water_outside", NO_UVS | LATER, Material::Blend::MIX},
                          {"tolvar/unit_overlay", OFFSET | LATER, Material::Blend::MIX},
                          {"tolvar/match/building_smoke", TWO_SIDED | LATER, Material::Blend::LAID},
                          {"tolvar/unit_match_skin_xray", BEHIND | HELD | LATER, Material::Blend::MIX}};
constexpr const char *AFTER[] = {"shaders/engine/copy", "shaders/engine/canvas"};  // what makes the picture whole

// Of these each kind is read in a way of its own, which the processor has to prepare, too.
struct Pictures {
    std::initializer_list<const char *> inputs;
    Image::Format format;
    Texture::Options options;
};
constexpr Texture::Options PAINT{.colour = true, .mipmaps = true}, TILED_PAINT{.colour = true, .mipmaps = true, .repeats = true},
    STACK{.colour = true, .mipmaps = true, .repeats = true, .layers = 2}, SMALLER{.mipmaps = true}, TILED{.mipmaps = true, .repeats = true};
const Pictures PICTURES[] = {{{"tree_atlas", "impostor_albedo", "cards", "albedo_tex", "prop_atlas"}, Image::Format::RGBA8, PAINT},
                             {{"source_albedo"}, Image::Format::RGBA8, TILED_PAINT},
                             {{"ground_layers"}, Image::Format::RGBA8, STACK},
                             {{"ground_cells", "impostor_normal", "puffs"}, Image::Format::RGBA8, SMALLER},
                             {{"variety", "finish_map"}, Image::Format::RGBA8, TILED},
                             {{"shade_map"}, Image::Format::RG8, TILED},
                             {{"sight"}, Image::Format::RG8, {}},
                             {{"pads"}, Image::Format::R8, {}},
                             {{"hydrology"}, Image::Format::RGBA16F, {}},
                             {{"ground_height"}, Image::Format::R32F, {}},
                             {{"tile_data", "animation_tex", "motion_tex"}, Image::Format::RGBA32F, {}}};

std::vector<std::pair<const char *, std::shared_ptr<Texture>>> one_of_each() {
    std::vector<std::pair<const char *, std::shared_ptr<Texture>>> all;
    for (const Pictures &kind : PICTURES) {
        const auto picture = std::make_shared<Texture>(Image(1, kind.options.layers, kind.format), kind.options);
        for (const char *input : kind.inputs) all.emplace_back(input, picture);
    }
    return all;
}

// Behind a loading card nobody waits for the first picture alone.
bool are_prepared = false;
bool is_sparing(const Stage &stage) { return !are_prepared && !stage.covered && processor_draws(); }

std::vector<Look> due_looks(const Stage &stage) {
    std::vector<Look> looks(std::begin(LOOKS), std::end(LOOKS));
    if (is_sparing(stage)) std::erase_if(looks, [](const Look &look) { return look.flags & LATER; });
    return looks;
}

// Once the match stands, one more with each picture.
void let_others_follow(Stage &stage) {
    constexpr int FIRST_PICTURES = 4;
    for (const Look &look : LOOKS)
        if (look.flags & LATER) look.load()->waits = true;
    Node &patience = stage.root().make<Node>();
    stage.drawn.connect(patience, [&patience, pictures = 0]() mutable {
        if (++pictures < FIRST_PICTURES) return;
        for (const Look &look : LOOKS)
            if (std::exchange(look.load()->waits, false)) return;
        patience.free();
    });
}

std::shared_ptr<Mesh> speck(int flags) {
    std::shared_ptr<Mesh> made = Shapes::box({1, 1, 1});
    Surface &surface = made->edit(0);
    if (flags & NO_UVS) surface.uvs.clear();
    if (flags & HELD) surface.uvs2.resize(surface.uvs.size());
    return made;
}

}  // namespace

void FirstLooks::begin(const Node &below) {
    const Stage *stage = Stage::of(below);
    if (!stage || !Card::is_there()) return;
    for (const Look &look : due_looks(*stage))
        if (const std::shared_ptr<Shader> &shader = look.load(); look.flags & SHADOW) shader->begin(Pass::SHADOW);
    for (const char *path : AFTER) Shader::load(path);
}

void FirstLooks::draw(Node &below) {
    Stage *stage = Stage::of(below);
    if (!stage || !Card::is_there()) return;
    const std::vector<Look> looks = due_looks(*stage);
    // All programs are asked for before anything is drawn: later each question would wait for the drawing to end.
    for (const Look &look : looks) {
        look.load()->program(Pass::PICTURE);
        if (look.flags & SHADOW) look.load()->program(Pass::SHADOW);
    }
    for (const char *path : AFTER) Shader::load(path)->program(Pass::PICTURE);

    constexpr int SIDE = 16;
    CardObject texture(CardObject::TEXTURE), target(CardObject::FRAMEBUFFER);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture.make());
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, SIDE, SIDE);
    glBindFramebuffer(GL_FRAMEBUFFER, target.make());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    const Renderer::Quality usual = stage->renderer.quality;
    stage->renderer.quality.scale = 0.01;
    stage->renderer.quality.shadow_texels = SIDE;

    Node3D &scene = below.make<Node3D>();
    scene.make<Sun>();
    Camera &camera = scene.make<Camera>();
    const auto pictures = processor_draws() ? one_of_each() : std::vector<std::pair<const char *, std::shared_ptr<Texture>>>();
    for (const Look &look : looks) {
        const auto material = std::make_shared<Material>(look.load());
        for (const auto &[input, picture] : pictures) material->set(input, picture);
        material->blend = look.blend;
        material->two_sided = look.flags & TWO_SIDED;
        material->soft_edges = (look.flags & LEAVES) == LEAVES;
        material->behind = look.flags & BEHIND;
        material->depth_offset = look.flags & OFFSET ? -4.0f : 0.0f;
        Model &model = scene.make<Model>(speck(look.flags), material);
        model.transform = Transform::at({0, 0, -2});
        model.shadow = look.flags & SHADOW ? Batch::Shadow::THROWN : Batch::Shadow::NONE;
        stage->renderer.draw(*stage, &camera, target);
        glFlush();  // the card starts now, while the next one is made
        model.free();
    }
    scene.free();
    stage->renderer.quality = usual;
    if (is_sparing(*stage)) let_others_follow(*stage);
    are_prepared = true;
}
