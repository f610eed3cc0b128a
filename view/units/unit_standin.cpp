#include "view/units/unit_standin.h"

#include <algorithm>

#include "engine/core/files.h"
#include "engine/core/row_of.h"
#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/model_file.h"
#include "engine/gfx/shapes.h"
#include "engine/gfx/stored.h"
#include "view/draw_scale.h"

namespace Standin {
namespace {
constexpr Axle BATTERING_RAM[] = {{-0.6943, 0.1296, 0.1296}, {0.1366, 0.1296, 0.1296}};
constexpr Axle CATAPULT[] = {{-0.3351, 0.1177, 0.1195}, {0.5909, 0.1177, 0.1195}};
constexpr Axle CHARIOT[] = {{-1.1799, 0.4561, 0.46}};
constexpr Axle CULVERIN[] = {{-0.008, 0.2254, 0.2254}};
constexpr Axle FIELD_GUN[] = {{0.2439, 0.2602, 0.2602}};
constexpr Axle HOWITZER[] = {{0.4209, 0.342, 0.3207}};
constexpr Axle MANGONEL[] = {{-0.3514, 0.1232, 0.1251}, {0.6616, 0.1232, 0.1251}};
constexpr Axle RAM[] = {{-0.8057, 0.111, 0.111}, {-0.2904, 0.111, 0.111}, {0.2448, 0.111, 0.111}};
constexpr Axle TRADE_CART[] = {{-0.8199, 0.5961, 0.6}};
constexpr Axle TRADE_TRUCK[] = {{0.5904, 0.1444, 0.1444}, {-0.5438, 0.165, 0.165}};

const Machine MACHINES[] = {
    {.id = "catapult", .drawn_length_m = 5.0, .long_side_m = 1.6, .arm_swing = -1.2, .hinge = {-0.036, 0.291, 0}, .axles = CATAPULT},
    {.id = "mangonel", .drawn_length_m = 5.3, .long_side_m = 1.8, .arm_swing = -1.0, .hinge = {0.066, 0.32, 0}, .axles = MANGONEL},
    {.id = "trebuchet", .drawn_length_m = 6.0, .long_side_m = 1.6, .arm_swing = -2.0, .hinge = {0.169, 1.482, 0}},
    {.id = "ram", .drawn_length_m = 6.2, .long_side_m = 1.98, .rams = true, .axles = RAM},
    {.id = "culverin", .drawn_length_m = 5.3, .long_side_m = 1.98, .kick = {-0.0999, -0.0023, -0.0024}, .axles = CULVERIN},
    {.id = "bombard", .drawn_length_m = 4.9, .long_side_m = 1.98, .kick = {-0.1, 0, 0}},
    {.id = "field_gun", .drawn_length_m = 5.0, .long_side_m = 1.98, .kick = {-0.0979, 0.0012, -0.0203}, .axles = FIELD_GUN},
    {.id = "howitzer", .drawn_length_m = 5.6, .long_side_m = 1.98, .kick = {-0.0955, -0.0726, 0.001}, .axles = HOWITZER},
    {.id = "battering_ram", .drawn_length_m = 5.9, .long_side_m = 1.98, .rams = true, .axles = BATTERING_RAM},
    {.id = "chariot", .axles = CHARIOT, .legs = {0.62, 0.48, -0.24}, .stride = {9.0, 0.42}},
    {.id = "trade_cart", .axles = TRADE_CART, .legs = {0.62, 0.98, 0.26}, .stride = {6.0, 0.42}},
    {.id = "trade_truck", .drawn_length_m = 5.2, .long_side_m = 1.9, .axles = TRADE_TRUCK}};

Model load(const std::string &path, const char *what) {
    const auto file = has_resource(path) ? ModelFile::load(path) : nullptr;
    const ModelFile::Part *part = nullptr;
    if (file)
        for (const ModelFile::Part &any : file->parts)
            if (!part && !any.mesh->surfaces().empty()) part = &any;
    if (!part) return {nullptr, nullptr, std::string("delivered machine ") + what + " missing or unloadable: " + path};
    MeshBuilder builder;
    builder.has_uvs = builder.has_uvs2 = true;
    builder.add(part->mesh->surfaces().front(), part->transform);
    Model model{builder.mesh(), nullptr, ""};
    for (const ModelFile::Part &any : file->parts)
        for (const auto &paint : any.paints)
            if (!model.albedo && paint) model.albedo = paint->albedo;
    return model;
}
}  // namespace

const Machine *machine(std::string_view id) { return row_of(MACHINES, id); }

std::string machine_path(std::string_view id) {
    if (!machine(id)) return "";
    const std::string name(id == "ram" ? "siege_ram" : id);
    return "assets/tolvar/units/machines/" + name + "/" + name + ".glb";
}
bool machine_arm_is_cut(std::string_view id) { return machine(id) && machine(id)->arm_swing != 0.0; }
std::string machine_arm_path(std::string_view id) {
    const std::string body = machine_path(id);
    return machine_arm_is_cut(id) ? body.substr(0, body.rfind('.')) + "-arm.glb" : "";
}
bool machine_body_available(std::string_view id) { return has_resource(machine_path(id)); }

double machine_size(std::string_view id) {
    const Machine *row = machine(id);
    return row && row->long_side_m > 0.0 ? row->drawn_length_m / (DrawScale::LENGTHS_AT * row->long_side_m) : 1.0;
}

Model machine_body(std::string_view id) {
    if (!machine(id)) return {nullptr, nullptr, "no delivered body for machine '" + std::string(id) + "'"};
    return load(machine_path(id), "body");
}
Model machine_arm(std::string_view id) {
    if (!machine_arm_is_cut(id)) return {nullptr, nullptr, "machine '" + std::string(id) + "' has no articulated arm (moves as one body)"};
    Model arm = load(machine_arm_path(id), "arm");
    if (arm.mesh) {
        MeshBuilder builder;
        builder.has_uvs = builder.has_uvs2 = true;
        builder.add(*arm.mesh, Transform::at(machine(id)->hinge));
        arm.mesh = builder.mesh();
    }
    return arm;
}

std::shared_ptr<Mesh> scaled(const std::shared_ptr<Mesh> &mesh, double size) {
    if (!mesh || std::abs(size - 1.0) < 1e-6) return mesh;
    std::vector<Surface> surfaces = mesh->surfaces();
    for (Surface &surface : surfaces)
        for (float &metres : surface.points) metres *= float(size);
    return std::make_shared<Mesh>(std::move(surfaces));
}

std::shared_ptr<Mesh> lighter(const std::string &name, int triangles) {
    const std::string path = "view/units/baked/lod/" + name + "_" + std::to_string(triangles) + ".res";
    return has_resource(path) ? Stored::load_mesh(path) : nullptr;
}
std::shared_ptr<Mesh> far_form(const std::string &name, double size) { return scaled(lighter(name, 2000), size); }

// ---------- plain shapes ----------
namespace {
enum Part : int { FIXED, MOVING, WHEEL };
const Colour WOOD = Colour::hex("755033"), IRON = Colour::hex("575552"), HIDE = Colour::hex("6b4a2f"), SKIN = Colour::hex("c89b74"),
             LEATHER = Colour::hex("4a3626"), CLOTH = Colour::hex("ffffff");

class Pieces {
public:
    Pieces() { to.has_colours = to.has_custom = true; }
    void box(Colour colour, Vec3 size, Vec3 at, Transform turn = {}, Part part = FIXED) { add(Shapes::box(size), colour, at, turn, part); }
    // Along z, or along x for wheels.
    void round(Colour colour, double top, double bottom, double height, Vec3 at, Part part, int sides = 12) {
        add(Shapes::cylinder(top, bottom, height, sides), colour, at,
            part == WHEEL ? Transform::turned_z(radians(90)) : Transform::turned_x(radians(90)), part);
    }
    void wheels(double radius, double x, std::initializer_list<double> along, double width = 0.16) {
        for (const double z : along)
            for (const double side : {-x, x}) round(IRON, radius, radius, width, {side, radius, z}, WHEEL);
    }
    void add(const std::shared_ptr<Mesh> &mesh, Colour colour, Vec3 at, Transform turn, Part part) {
        turn.origin = at;
        const Vec3 pivot = part == WHEEL ? at : Vec3();
        const float record[] = {float(part), float(pivot.x), float(pivot.y), float(pivot.z)};
        std::copy(std::begin(record), std::end(record), to.custom);
        to.colour = colour.with_alpha(colour == CLOTH ? 1.0f : 0.0f);  // cloth takes the owner's colour
        to.add(*mesh, turn);
    }
    std::shared_ptr<Mesh> mesh() { return to.mesh(); }

private:
    MeshBuilder to;
};
Transform tilted(double radians) { return Transform::turned_x(radians); }
}  // namespace

std::shared_ptr<Mesh> standin_mesh(std::string_view silhouette) {
    Pieces p;
    if (silhouette == "siege_arm") {
        p.box(WOOD, {1.15, 0.22, 2.1}, {0, 0.42, 0});
        for (const double x : {-0.58, 0.58}) p.box(WOOD, {0.16, 0.9, 0.16}, {x, 0.95, -0.35});
        p.box(WOOD, {0.18, 0.18, 2.3}, {0, 1.45, 0.1}, tilted(-0.55), MOVING);
        p.box(IRON, {0.7, 0.62, 0.58}, {0, 1.1, -0.72});
        p.box(IRON, {0.3, 0.24, 0.3}, {0, 1.65, 0.95}, {}, MOVING);
        p.wheels(0.34, 0.62, {-0.72, 0.72});
    } else if (silhouette == "cannon") {
        p.box(WOOD, {1.05, 0.2, 1.75}, {0, 0.55, 0});
        for (const double x : {-0.42, 0.42}) p.box(WOOD, {0.12, 0.52, 0.95}, {x, 0.72, -0.18});
        p.box(IRON, {1.3, 0.12, 0.12}, {0, 0.42, 0.05});
        p.box(WOOD, {0.16, 0.14, 1.0}, {0, 0.34, 1.1}, Transform::turned_z(0.1));
        p.round(IRON, 0.11, 0.13, 1.9, {0, 0.86, -0.1}, MOVING);
        p.round(IRON, 0.15, 0.15, 0.16, {0, 0.86, -0.85}, MOVING);
        p.wheels(0.36, 0.66, {0.05});
    } else if (silhouette == "mortar") {
        p.box(WOOD, {1.1, 0.16, 1.05}, {0, 0.18, 0});
        p.box(WOOD, {0.72, 0.3, 1.1}, {0, 0.52, 0.02}, tilted(-0.85));
        for (const double x : {-0.3, 0.3}) p.box(WOOD, {0.12, 0.6, 0.12}, {x, 0.48, -0.45}, Transform::turned_z(0.35));
        p.add(Shapes::cylinder(0.34, 0.3, 0.72, 14), IRON, {0, 0.86, -0.1}, tilted(-1.05), MOVING);
        for (const double x : {-0.42, 0.42}) p.box(IRON, {0.16, 0.16, 0.16}, {x, 0.82, -0.2});
        p.wheels(0.28, 0.6, {0.32}, 0.14);
    } else {
        for (const double x : {-0.55, 0.55})
            for (const double z : {-0.8, 0.8}) p.box(WOOD, {0.1, 0.6, 0.1}, {x, 0.85, z});
        for (const double side : {1.0, -1.0}) p.box(WOOD, {1.05, 0.1, 2.15}, {0.3 * side, 1.3, 0}, Transform::turned_z(-0.42 * side));
        p.wheels(0.34, 0.62, {-0.78, 0.78});
        p.round(WOOD, 0.2, 0.2, 2.3, {0, 0.8, 0}, MOVING);
        p.box(IRON, {0.46, 0.46, 0.22}, {0, 0.8, 1.18}, {}, MOVING);
        p.box(CLOTH, {0.22, 0.15, 0.02}, {0.5, 1.32, -0.85});
    }
    return p.mesh();
}

Box standin_bounds(std::string_view silhouette) {
    struct Row {
        std::string_view id;
        Box box;
    };
    static constexpr Row ROWS[] = {{"ram_beam", {{-0.8, 0, -1.4}, {0.8, 1.6, 1.6}}},
                                   {"siege_arm", {{-0.85, 0, -1.5}, {0.85, 2.0, 1.6}}},
                                   {"cannon", {{-0.85, 0, -1.25}, {0.85, 1.2, 1.7}}},
                                   {"mortar", {{-0.75, 0, -0.6}, {0.75, 1.45, 0.9}}}};
    const Row *row = row_of(ROWS, silhouette);
    return row ? row->box : MOUNTED_BOUNDS;
}

std::shared_ptr<Mesh> mounted_mesh() {
    Pieces p;
    p.box(HIDE, {0.62, 0.7, 1.3}, {0, 1.0, 0.05});
    p.box(HIDE, {0.46, 0.62, 0.7}, {0, 1.42, 0.72}, tilted(-0.28));
    p.box(HIDE, {0.3, 0.34, 0.46}, {0, 1.78, 0.98}, tilted(-0.3));
    for (const double x : {-0.2, 0.2})
        for (const double z : {-0.45, 0.5}) p.box(HIDE, {0.15, 0.7, 0.15}, {x, 0.35, z});
    p.box(LEATHER, {0.44, 0.66, 0.3}, {0, 1.47, 0.02});
    p.box(SKIN, {0.24, 0.26, 0.24}, {0, 1.93, 0.03});
    p.box(CLOTH, {0.56, 0.46, 0.05}, {0, 1.44, -0.24});
    return p.mesh();
}
}  // namespace Standin
