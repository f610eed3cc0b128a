#include "view/battle/battle_batches.h"

#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "view/puffs.h"

EffectBatch::EffectBatch(std::string name, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool has_custom)
    : Batch(std::move(mesh), std::move(material)), has_custom(has_custom) {
    this->name = std::move(name);
    shadow = Shadow::NONE;
    begin();
}

Transform BattleBatches::toward(Vec3 direction) {
    if (direction.dot(direction) <= 1e-6) return {};
    const Vec3 back = -direction.normalised(), up = std::abs(back.y) > 0.98 ? Vec3{1, 0, 0} : Vec3{0, 1, 0};
    const Vec3 right = up.cross(back).normalised();
    return {right, back.cross(right), back, {}};
}

// ---------- meshes ----------
static void box(MeshBuilder &to, Vec3 size, Vec3 at, const char *colour) {
    to.colour = Colour::hex(colour);
    to.add(*Shapes::box(size), Transform::at(at));
}

static std::shared_ptr<Mesh> finished(MeshBuilder &to) {
    to.set_normals();
    return to.mesh();
}

static MeshBuilder painted() {
    MeshBuilder to;
    to.has_colours = true;
    return to;
}

static std::shared_ptr<Mesh> missile(double length, double thick) {
    MeshBuilder to = painted();
    box(to, {thick, thick, 0.78 * length}, {}, "6b4a2b");
    to.colour = Colour::hex("2b2620");
    const double w = 1.5 * thick, z = -0.39 * length;
    const Vec3 tip{0, 0, -0.5 * length}, corners[] = {{-w, -w, z}, {-w, w, z}, {w, w, z}, {w, -w, z}};
    for (size_t i = 0; i < 4; ++i) to.triangle(corners[i], corners[(i + 1) % 4], tip);
    to.colour = Colour::hex("e8dcc0");
    for (const Vec3 side : {Vec3{0, 1, 0}, Vec3{1, 0, 0}})
        to.triangle({0, 0, 0.3 * length}, {0, 0, 0.5 * length}, side * (2.4 * thick) + Vec3{0, 0, 0.36 * length});
    return finished(to);
}

static std::shared_ptr<Mesh> rocket() {
    MeshBuilder to = painted();
    box(to, {0.13, 0.13, 0.62}, {}, "6e7468");
    box(to, {0.09, 0.09, 0.12}, {0, 0, -0.36}, "2d302c");
    box(to, {0.1, 0.1, 0.16}, {0, 0, 0.38}, "ffb347");
    return finished(to);
}

static std::shared_ptr<Mesh> bomb() {
    MeshBuilder to = painted();
    box(to, {0.24, 0.24, 0.7}, {}, "3b3d3a");
    for (const Vec3 fin : {Vec3{0.42, 0.03, 0.14}, Vec3{0.03, 0.42, 0.14}}) box(to, fin, {0, 0, 0.38}, "3b3d3a");
    return finished(to);
}

// Two crossed blades that fade towards their end, 1 m behind.
static std::shared_ptr<Mesh> trail() {
    MeshBuilder to = painted();
    for (const Vec3 side : {Vec3{0.03, 0, 0}, Vec3{0, 0.03, 0}}) {
        to.colour = {};
        const uint32_t first = to.vertex(side);
        to.vertex(-side);
        to.colour.a = 0;
        to.vertex({0, 0, 1});
        to.triangle(first, first + 1, first + 2);
    }
    return finished(to);
}

// ---------- materials ----------
static std::shared_ptr<Material> lit(const char *colour = "ffffff") {
    auto material = std::make_shared<Material>("shaders/engine/plain");
    material->set("albedo", Colour::hex(colour));
    material->two_sided = true;
    return material;
}

static std::shared_ptr<Material> effect(const char *shader, int mode, int priority) {
    const std::shared_ptr<Material> material = Puffs::material(shader);
    material->set("mode", mode);
    material->priority = priority;
    return material;
}

static std::shared_ptr<Material> glow(bool is_ball = false) {
    auto material = std::make_shared<Material>("shaders/tolvar/match/glow");
    material->blend = Material::Blend::LAID;
    material->two_sided = true;
    material->set("ball", is_ball);
    material->priority = 9;
    return material;
}

void BattleBatches::build(Node &below) {
    const auto make = [&](Id id, const char *name, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material,
                          bool has_custom = false) {
        batches[id] = &below.make<EffectBatch>(std::string("Battle") + name, std::move(mesh), std::move(material), has_custom);
    };
    const std::shared_ptr<Material> missiles = lit(), glows = glow();
    const std::shared_ptr<Mesh> card = Shapes::quad(1, 1);
    make(STONE, "stone", Shapes::sphere(0.05, 0.1, 6, 3), lit("8f8a80"));
    make(ARROW, "arrow", missile(ARROW_M, 0.014), missiles);
    make(JAVELIN, "javelin", missile(JAVELIN_M, 0.026), missiles);
    make(TRAIL, "trail", trail(), effect("battle_effect", 0, 4));
    make(BALL, "ball", Shapes::sphere(0.5, 1, 6, 3), lit("3a3a3c"));
    // From what lies lowest to what shines through everything. Fires of buildings come before, marks of units below.
    make(FLASH, "flash", card, effect("battle_blast", 0, 8));
    make(SMOKE, "smoke", card, effect("battle_blast", 0, 6));
    make(DUST, "dust", card, effect("battle_effect", 1, 5), true);
    make(SPLINTER, "splinter", Shapes::box({0.06, 0.0144, 0.0204}), lit("7a5230"));
    make(TRACER, "tracer", Shapes::box({0.06, 0.06, 1.6}), glows);
    make(SPARK, "spark", Shapes::box({0.06, 0.06, 0.55}), glows);
    make(BOLT, "bolt", Shapes::box({0.11, 0.11, 1.5}), glows);
    make(PLASMA, "plasma", Shapes::sphere(0.32, 0.64, 8, 4), glow(true));
    make(ROCKET, "rocket", rocket(), missiles);
    make(BOMB, "bomb", bomb(), missiles);
    make(TORPEDO, "torpedo", Shapes::box({0.2, 0.16, 1.1}), lit("2e3236"));
    make(BLAST, "blast", card, effect("battle_blast", 0, 7), true);
    make(SCORCH, "scorch", Shapes::plane(1, 1), effect("battle_blast", 1, Material::WATER * 3 / 4), true);
}

void BattleBatches::begin() {
    for (EffectBatch *batch : batches) batch->begin();
}
