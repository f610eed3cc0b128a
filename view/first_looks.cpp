#include "view/first_looks.h"

#include "engine/gfx/shapes.h"
#include "engine/ui/stage.h"

namespace {

// Drawn with other flags or other streams of a mesh, a shader is prepared anew: they have to be as in the match.
enum Flags { PLAIN = 0, SHADOW = 1, TWO_SIDED = 2, LEAVES = 4 | TWO_SIDED, BEHIND = 8, OFFSET = 16, NO_UVS = 32, HELD = 64 };
struct Look {
    const char *shader;
    int flags = PLAIN;
    Material::Blend blend = Material::Blend::OPAQUE;
    std::string path() const { return std::string("shaders/") + shader; }
};
constexpr Look LOOKS[] = {{"tolvar/match/terrain"},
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
                          {"tolvar/match/building_smoke", TWO_SIDED, Material::Blend::LAID},
                          {"tolvar/unit_match_skin", SHADOW | HELD},
                          {"tolvar/unit_match_skin_xray", BEHIND | HELD, Material::Blend::MIX},
                          {"tolvar/unit_overlay", OFFSET, Material::Blend::MIX},
                          {"tolvar/match/contact", PLAIN, Material::Blend::MULTIPLY},
                          {"tolvar/match/water", NO_UVS, Material::Blend::MIX}};
constexpr const char *AFTER[] = {"shaders/engine/copy", "shaders/engine/canvas"};  // what makes the picture whole

std::shared_ptr<Mesh> speck(int flags) {
    std::shared_ptr<Mesh> made = Shapes::box({1, 1, 1});
    Surface &surface = made->edit(0);
    if (flags & NO_UVS) surface.uvs.clear();
    if (flags & HELD) surface.uvs2.resize(surface.uvs.size());
    return made;
}

}  // namespace

void FirstLooks::begin() {
    if (!Card::is_there()) return;
    for (const Look &look : LOOKS) {
        const std::shared_ptr<Shader> &shader = Shader::load(look.path());
        if (look.flags & SHADOW) shader->begin(Pass::SHADOW);
    }
    for (const char *path : AFTER) Shader::load(path);
}

void FirstLooks::draw(Node &below) {
    Stage *stage = Stage::of(below);
    if (!stage || !Card::is_there()) return;
    // First of all ask for them: once the card draws, an answer takes until it is done.
    for (const Look &look : LOOKS) {
        Shader::load(look.path())->program(Pass::PICTURE);
        if (look.flags & SHADOW) Shader::load(look.path())->program(Pass::SHADOW);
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
    for (const Look &look : LOOKS) {
        const auto material = std::make_shared<Material>(look.path());
        material->blend = look.blend;
        material->two_sided = look.flags & TWO_SIDED;
        material->soft_edges = (look.flags & LEAVES) == LEAVES;
        material->behind = look.flags & BEHIND;
        material->depth_offset = look.flags & OFFSET ? -4.0f : 0.0f;
        Model &model = scene.make<Model>(speck(look.flags), material);
        model.transform = Transform::at({0, 0, -2});
        model.shadow = look.flags & SHADOW ? Batch::Shadow::THROWN : Batch::Shadow::NONE;
        stage->renderer.draw(*stage, &camera, target);
        glFlush();  // it begins with this one while we go on
        model.free();
    }
    scene.free();
    stage->renderer.quality = usual;
}
