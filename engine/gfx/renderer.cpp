#include "engine/gfx/renderer.h"

#include <algorithm>
#include <optional>

#include "engine/core/check.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"

// The values that all shaders of a frame share, in the order of the block in shaders/engine/frame.glsl.
struct FrameBlock {
    Matrix screen_from_world, sun_from_world;
    float eye[4], across[4], upward[4], look[4], pixel[4], to_sun[4], sun_light[4], sky_light[4], haze[4], reach[4], tone[4];
};

static void put(float *to, Vec3 v, double fourth) {
    to[0] = float(v.x), to[1] = float(v.y), to[2] = float(v.z), to[3] = float(fourth);
}
static void put(float *to, Colour colour, double energy, double fourth) {
    const Colour light = colour.linear();
    put(to, Vec3{light.r, light.g, light.b} * energy, fourth);
}

static bool is_shown(Node *node) {
    for (; node; node = node->parent()) {
        const bool is_placed = node->kind == NodeKind::PLACED || node->kind == NodeKind::BATCH;
        if (is_placed && !static_cast<Node3D *>(node)->visible) return false;
    }
    return true;
}

void Renderer::collect(Tree &tree) {
    if (collected == tree.changes && collected_from == &tree) return;
    collected = tree.changes;
    collected_from = &tree;
    batches.clear();
    sun = nullptr;
    environment = nullptr;
    const auto visit = [this](const auto &self, Node &node) -> void {
        if (node.kind == NodeKind::BATCH) batches.push_back(static_cast<Batch *>(&node));
        else if (auto *light = dynamic_cast<Sun *>(&node)) sun = light;
        else if (auto *air = dynamic_cast<Environment *>(&node)) environment = air;
        for (const auto &child : node.children()) self(self, *child);
    };
    visit(visit, tree.root());
}

void Renderer::gather_items(Camera &camera, std::span<const Plane> lit) {
    opaque.clear();
    blended.clear();
    casters.clear();
    const std::array<Plane, 6> planes = camera.planes();
    const Vec3 eye = camera.world_position(), to_sun = sun ? sun->world_transform().z : Vec3();
    if (!plain) plain = std::make_shared<Material>("shaders/engine/plain");
    for (Batch *batch : batches) {
        if (!batch->mesh || !batch->visible) continue;
        batch->prepare();
        if (batch->stream->count() == 0 || batch->shown == 0) continue;
        const Box &bounds = batch->bounds;
        const auto is_in = [](const Box &box, std::span<const Plane> sides) {
            return box.is_empty() || std::none_of(sides.begin(), sides.end(), [&](const Plane &p) { return p.leaves_out(box); });
        };
        const bool seen = batch->shadow != Batch::Shadow::ONLY && is_in(bounds, planes);
        const bool throws = batch->shadow != Batch::Shadow::NONE && !lit.empty() && is_in(bounds, lit);
        if (!seen && !throws) continue;
        // Most are out of the picture by now: these questions cost more.
        if (!is_shown(batch) || !batch->is_within_reach(eye)) continue;
        const auto is_part_in = [&](const Box &part) { return (seen && is_in(part, planes)) || (throws && is_in(part, lit)); };
        if (!batch->parts.empty() && !batch->choose_parts(is_part_in)) continue;
        const double depth = bounds.is_empty() ? camera.far : camera.depth(bounds.centre());
        for (size_t i = 0; i < batch->mesh->surfaces().size(); ++i) {
            const auto &own = batch->mesh->surfaces()[i].material;
            Material *first = batch->material ? batch->material.get() : own ? own.get() : plain.get();
            if (throws && first->blend == Material::Blend::OPAQUE)
                casters.push_back({batch, i, first, -to_sun.dot(bounds.centre())});
            for (Material *m = first; m && seen; m = m->next.get()) {
                if (m->shader->waits) continue;
                (m->blend == Material::Blend::OPAQUE || m->behind ? opaque : blended).push_back({batch, i, m, depth});
            }
        }
    }
    // Before the first of them is drawn with, so that the driver compiles all that are new side by side.
    for (const Item &item : casters) item.material->shader->begin(Pass::SHADOW);
    for (const std::vector<Item> *items : {&opaque, &blended})
        for (const Item &item : *items) item.material->shader->begin(Pass::PICTURE);
    // A page hears of a program only when all that it gave the card before is done: so before anything is drawn.
    if (quality.scale != 1.0) Shader::load("shaders/engine/copy")->program(Pass::PICTURE);
    for (const Item &item : casters) item.material->shader->program(Pass::SHADOW);
    for (const std::vector<Item> *items : {&opaque, &blended})
        for (const Item &item : *items) item.material->shader->program(Pass::PICTURE);
    // Few changes of shader and material first, then what is near, which spares the pixels behind it.
    const auto by_material = [](const Item &a, const Item &b) {
        if (a.material->priority != b.material->priority) return a.material->priority < b.material->priority;
        if (a.material->shader != b.material->shader) return a.material->shader < b.material->shader;
        if (a.material != b.material) return a.material < b.material;
        return a.depth < b.depth;
    };
    std::stable_sort(opaque.begin(), opaque.end(), by_material);
    std::stable_sort(casters.begin(), casters.end(), by_material);
    std::stable_sort(blended.begin(), blended.end(), [](const Item &a, const Item &b) {
        return a.material->priority != b.material->priority ? a.material->priority < b.material->priority : a.depth > b.depth;
    });
}

void Renderer::set_state(const Material &m, Pass pass) {
    const bool blends = m.blend != Material::Blend::OPAQUE;
    const auto enable = [](GLenum what, bool on) { (on ? glEnable : glDisable)(what); };
    enable(GL_CULL_FACE, !m.two_sided);
    glCullFace(m.inside_out ? GL_FRONT : GL_BACK);
    enable(GL_DEPTH_TEST, m.depth_test);
    glDepthFunc(m.behind ? GL_GREATER : GL_LEQUAL);  // a second pass lies exactly on the first
    glDepthMask(m.depth_write && (!blends || m.writes_depth_blended));
    enable(GL_SAMPLE_ALPHA_TO_COVERAGE, pass == Pass::PICTURE && m.soft_edges);
    enable(GL_BLEND, blends);
    if (m.blend == Material::Blend::MIX) glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    if (m.blend == Material::Blend::ADD) glBlendFunc(GL_SRC_ALPHA, GL_ONE);
    if (m.blend == Material::Blend::MULTIPLY) glBlendFunc(GL_DST_COLOR, GL_ZERO);
    if (m.blend == Material::Blend::LAID) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (pass == Pass::SHADOW) return;
    enable(GL_STENCIL_TEST, m.once);
    if (m.once) glStencilFunc(GL_EQUAL, 0, 0xFF), glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    enable(GL_POLYGON_OFFSET_FILL, m.depth_offset != 0.0f);
    glPolygonOffset(m.depth_offset, m.depth_offset);
}

// Hands a value to the program as the shader declared it.
static void give(const Program::Uniform &u, const std::vector<float> &values) {
    static const std::vector<float> zeros(256);
    const auto numbers = [&](size_t each) { return values.size() >= each ? values.data() : zeros.data(); };
    const auto count = [&](size_t each) { return GLsizei(std::clamp(values.size() / each, size_t(1), size_t(u.count))); };
    switch (u.type) {
    case GL_FLOAT: glUniform1fv(u.location, count(1), numbers(1)); break;
    case GL_FLOAT_VEC2: glUniform2fv(u.location, count(2), numbers(2)); break;
    case GL_FLOAT_VEC3: glUniform3fv(u.location, count(3), numbers(3)); break;
    case GL_FLOAT_VEC4: glUniform4fv(u.location, count(4), numbers(4)); break;
    case GL_FLOAT_MAT4: glUniformMatrix4fv(u.location, count(16), false, numbers(16)); break;
    case GL_BOOL:
    case GL_INT: {
        GLint whole[64] = {};
        const GLsizei n = std::min(count(1), GLsizei(64));
        for (GLsizei i = 0; i < n; ++i) whole[i] = GLint(numbers(1)[i]);
        glUniform1iv(u.location, n, whole);
        break;
    }
    default: ASSERT(false, "an input of a kind that materials don't set"); break;
    }
}

// False when a picture isn't ready, and the renderer is patient.
bool Renderer::use(const Material &next, Pass pass) {
    const Program &wanted = next.shader->program(pass);
    if (program != &wanted) glUseProgram(wanted.id);
    program = &wanted;
    material = &next;
    set_state(next, pass);
    bool is_ready = true;
    for (const Program::Uniform &u : wanted.uniforms) {
        const Inputs::Input *input = next.find(u.input);
        if (!input) input = shared.find(u.input);
        const bool is_texture = u.type == GL_SAMPLER_2D || u.type == GL_SAMPLER_2D_ARRAY || u.type == GL_SAMPLER_2D_SHADOW;
        if (!is_texture) {
            give(u, input ? input->numbers : u.fallback);
            continue;
        }
        Texture &picture = *(input && input->texture ? input->texture : Texture::white(u.type == GL_SAMPLER_2D_ARRAY));
        if (patient && !picture.is_ready()) is_ready = false;
        else picture.bind(u.unit);
    }
    return is_ready;
}

void Renderer::draw_items(const std::vector<Item> &items, Pass pass) {
    program = nullptr;
    material = nullptr;
    bool is_ready = true;
    for (const Item &item : items) {
        if (pass == Pass::SHADOW && item.material->behind) continue;
        if (material != item.material) is_ready = use(*item.material, pass);
        if (is_ready) item.batch->draw(item.surface);
    }
}

static void bind_texture(int unit, GLuint texture) {
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(GL_TEXTURE_2D, texture);
}

static void make_texture(CardObject &texture, GLint stored, int width, int height, GLenum format, GLenum type, GLint filter) {
    bind_texture(0, texture.make());
    glTexImage2D(GL_TEXTURE_2D, 0, stored, width, height, 0, format, type, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

static void check_target() {
    if (Page::exists()) return;  // there it would wait for the card, and these kinds are promised
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) stop("The graphics card refuses a drawing target");
}

void Renderer::make_depth_target(Target &t, int width, int height, bool for_shadows) {
    if (t.frame.is_made() && t.width == width && t.height == height) return;
    t.width = width, t.height = height;
    if (for_shadows) {
        make_texture(t.depth_texture, GL_DEPTH_COMPONENT16, width, height, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);  // only so may depth be filtered
    } else {
        make_texture(t.depth_texture, GL_DEPTH_COMPONENT24, width, height, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, GL_NEAREST);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, t.frame.make());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, t.depth_texture, 0);
    check_target();
}

void Renderer::make_colour_target(Target &t, int width, int height, bool smooth) {
    if (t.frame.is_made() && t.width == width && t.height == height) return;
    t.width = width, t.height = height;
    make_texture(t.colour_texture, GL_RGBA8, width, height, GL_RGBA, GL_UNSIGNED_BYTE, smooth ? GL_LINEAR : GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, t.frame.make());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, t.colour_texture, 0);
    check_target();
}

void Renderer::make_picture(int width, int height) {
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    const int samples = std::min(quality.samples, int(most));
    Target &t = picture;
    if (!t.frame.is_made() || t.width != width || t.height != height || t.samples != samples) {
        t.width = width, t.height = height, t.samples = samples;
        glBindFramebuffer(GL_FRAMEBUFFER, t.frame.make());
        glBindRenderbuffer(GL_RENDERBUFFER, t.colour.make());
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, t.colour);
        glBindRenderbuffer(GL_RENDERBUFFER, t.depth.make());
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, t.depth);
        check_target();
    }
    glBindFramebuffer(GL_FRAMEBUFFER, t.frame);
}

void Renderer::fill(const std::shared_ptr<Shader> &shader, GLuint texture) {
    const Program &p = shader->program(Pass::PICTURE);
    glUseProgram(p.id);
    program = nullptr;
    for (const Program::Uniform &u : p.uniforms)
        if (const Inputs::Input *input = shared.find(u.input); input && !input->texture) give(u, input->numbers);
    if (texture) bind_texture(0, texture);
    if (!nothing.is_made()) nothing.make();
    glBindVertexArray(nothing);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

static void set_block(CardObject &buffer, const FrameBlock &block) {
    if (!buffer.is_made()) buffer.make();
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_DYNAMIC_DRAW);
}

struct SunMap {
    Matrix screen, map;
    double texel;  // metres
    std::array<Plane, 10> sides;  // what lies outside throws no shadow into the picture
};

// One square over the land in view, at every distance. Its size changes in steps and it moves by whole texels, so that
// the edges of shadows stand still while the camera moves.
static SunMap fitted(Camera &camera, Vec3 to_sun, int texels) {
    const Vec3 back = to_sun, right = Vec3{0, 0, -1}.cross(back).normalised(), up = back.cross(right);
    const Transform eye = camera.world_transform();
    const double focus = camera.focus > 0 ? camera.focus : 76.0;
    const Vec3 target = eye.origin - eye.z * focus;
    const Point size = camera.tree() ? camera.tree()->window.size() : camera.picture;
    double low_x = 1e9, high_x = -1e9, low_y = 1e9, high_y = -1e9;
    for (const Point corner : {Point{0, 0}, Point{size.x, 0}, Point{0, size.y}, size}) {
        const Ray ray = camera.ray(corner);
        const double level = ray.hit_level(target.y).value_or(focus * 3);
        const Vec3 p = ray.at(std::min(level, focus * 3));
        low_x = std::min(low_x, p.dot(right)), high_x = std::max(high_x, p.dot(right));
        low_y = std::min(low_y, p.dot(up)), high_y = std::max(high_y, p.dot(up));
    }
    const double wanted = std::max(high_x - low_x, high_y - low_y) + 12;  // and what throws shadows into the picture
    const double side = 32 * std::pow(1.125, std::ceil(std::log(wanted / 32) / std::log(1.125)));
    const double texel = side / texels, half = side / 2, reach = half + 40;
    const double x = std::round((low_x + high_x) / 2 / texel) * texel, y = std::round((low_y + high_y) / 2 / texel) * texel;
    const Matrix box{float(1 / half), 0, 0, 0, 0, float(1 / half), 0, 0, 0, 0, float(-1 / reach), 0,
                     float(-x / half), float(-y / half), float(target.dot(back) / reach), 1};
    constexpr Matrix HALF{0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1};
    const Matrix screen = box * matrix_of(Transform{right, up, back, {}}.inverse());
    SunMap made{screen, HALF * screen, texel, {Plane{right, x + half}, Plane{-right, half - x}, Plane{up, y + half}, Plane{-up, half - y}}};
    // The square holds much that the eye doesn't see: of that, only what stands toward the sun is drawn.
    constexpr double LONGEST = 60, SOFT = 2;  // metres that a shadow falls, and that its edge is wide
    size_t i = 4;
    for (const Plane &p : camera.planes()) made.sides[i++] = {p.normal, p.distance + LONGEST * std::max(p.normal.dot(to_sun), 0.0) + SOFT};
    return made;
}

// What the shaders know of the eye and the air.
static FrameBlock seen_from(Camera &camera, const Environment &air, Point window, double seconds) {
    FrameBlock block{};
    const Transform eye = camera.world_transform();
    const double focus = camera.focus, up = std::tan(radians(camera.lens) / 2);
    block.screen_from_world = camera.screen_from_world();
    put(block.eye, eye.origin, seconds);
    put(block.across, eye.x * (up * double(window.x) / double(window.y)), std::max(camera.near, focus * 0.3));
    put(block.upward, eye.y * up, camera.far);
    put(block.look, -eye.z, focus);
    put(block.sky_light, air.ambient, air.ambient_energy, 0);
    put(block.haze, air.haze, 1.0, air.haze_strength);
    put(block.reach, {air.haze_from, air.haze_to, 0}, 0);
    put(block.tone, {air.exposure, air.contrast, air.saturation}, air.film);
    return block;
}

void Renderer::draw(Tree &tree, Camera *camera, GLuint target) {
    if (!Card::is_there()) return;
    if (!enabled) camera = nullptr;
    Card::triangles = Card::calls = Card::objects = 0;
    Texture::begin_frame(seconds_now(), worked, covered);
    collect(tree);
    static Environment none;
    const Environment &air = environment ? *environment : none;
    const Point window = tree.window.size();
    const int width = std::max(1, int(double(window.x) * quality.scale)), height = std::max(1, int(double(window.y) * quality.scale));

    FrameBlock block{};
    if (camera) {
        block = seen_from(*camera, air, window, double(tree.frames % 216000) / 60.0);
        block.pixel[0] = 1.0f / float(width), block.pixel[1] = 1.0f / float(height);
        std::optional<SunMap> map;
        if (sun && is_shown(sun)) {
            const Vec3 to_sun = sun->world_transform().z.normalised();
            put(block.to_sun, to_sun, 0);
            put(block.sun_light, sun->colour, sun->energy, 0);
            if (sun->shadows && quality.shadow_texels > 0) map = fitted(*camera, to_sun, quality.shadow_texels);
        }
        gather_items(*camera, map ? std::span<const Plane>(map->sides) : std::span<const Plane>());
        draw_shadows(map ? &*map : nullptr, block);
    }
    set_block(frame_block, block);  // without a camera, too: the interface's shader has it
    glClearColor(air.background.r, air.background.g, air.background.b, 1);
    if (!camera) {
        // Not by way of the picture below: browsers have been seen to copy nothing from one that was only cleared.
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        glClear(GL_COLOR_BUFFER_BIT);
        return;
    }
    draw_depths(width, height);

    make_picture(width, height);
    glViewport(0, 0, width, height);
    glDepthMask(true);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glColorMask(true, true, true, false);  // the page would shine through a picture whose alpha is below 1
    draw_items(opaque, Pass::PICTURE);
    draw_items(blended, Pass::PICTURE);
    glColorMask(true, true, true, true);
    glDepthMask(true);
    glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_STENCIL_TEST);
    copy_picture(width, height, window, target);
}

void Renderer::draw_shadows(const SunMap *map, FrameBlock &block) {
    const int texels = map ? quality.shadow_texels : 1;
    bind_texture(TextureUnit::SHADOW_MAP, 0);  // a texture can't be read while it is drawn
    make_depth_target(shadow, texels, texels, true);
    if (map) {
        FrameBlock seen_by_sun = block;
        seen_by_sun.screen_from_world = map->screen;
        seen_by_sun.to_sun[3] = 1;
        set_block(frame_block, seen_by_sun);
        glBindFramebuffer(GL_FRAMEBUFFER, shadow.frame);
        glViewport(0, 0, shadow.width, shadow.height);
        glDepthMask(true);
        glClear(GL_DEPTH_BUFFER_BIT);
        glEnable(GL_POLYGON_OFFSET_FILL);
        glPolygonOffset(1.5f, 2);
        draw_items(casters, Pass::SHADOW);
        glDisable(GL_POLYGON_OFFSET_FILL);
        block.sun_from_world = map->map;
        block.pixel[2] = float(texels), block.pixel[3] = float(map->texel);
    }
    bind_texture(TextureUnit::SHADOW_MAP, shadow.depth_texture);
}

void Renderer::draw_depths(int width, int height) {
    const bool are_read = quality.occlusion || std::any_of(blended.begin(), blended.end(), [](const Item &item) {
        return item.material->shader->reads_depth();
    });
    bind_texture(TextureUnit::SCENE_DEPTH, 0);
    bind_texture(TextureUnit::OCCLUSION, 0);
    if (are_read) {
        make_depth_target(depths, width, height, false);
        glBindFramebuffer(GL_FRAMEBUFFER, depths.frame);
        glViewport(0, 0, width, height);
        glDepthMask(true);
        glClear(GL_DEPTH_BUFFER_BIT);
        draw_items(opaque, Pass::SHADOW);
        bind_texture(TextureUnit::SCENE_DEPTH, depths.depth_texture);
    }
    Texture::white()->bind(TextureUnit::OCCLUSION);
    if (quality.occlusion) draw_occlusion(std::max(1, width / 2), std::max(1, height / 2));
}

// Several samples can only be copied to a picture of the same size. So a reduced one is enlarged in a second go.
void Renderer::copy_picture(int width, int height, Point window, GLuint target) {
    const bool scaled = width != int(window.x) || height != int(window.y);
    if (scaled) make_colour_target(unscaled, width, height, true);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, picture.frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, scaled ? GLuint(unscaled.frame) : target);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    if (!scaled) return;
    glViewport(0, 0, int(window.x), int(window.y));
    fill(Shader::load("shaders/engine/copy"), unscaled.colour_texture);
}

void Renderer::draw_occlusion(int width, int height) {
    make_colour_target(rough, width, height, true);
    make_colour_target(fine, width, height, true);
    glViewport(0, 0, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, rough.frame);
    fill(Shader::load("shaders/engine/occlusion"), 0);
    glBindFramebuffer(GL_FRAMEBUFFER, fine.frame);
    fill(Shader::load("shaders/engine/blur"), rough.colour_texture);
    bind_texture(TextureUnit::OCCLUSION, fine.colour_texture);
}
