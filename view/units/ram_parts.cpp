#include "view/units/ram_parts.h"

#include <algorithm>
#include <iterator>

#include "engine/core/files.h"
#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/model_file.h"
#include "engine/gfx/shapes.h"
#include "view/draw_scale.h"
#include "view/runtime_asset_errors.h"

namespace RamParts {
namespace {
struct Row {
    std::string_view name;
    Role role;
    Vec3 pivot;  // in the file, which looks along +z
};
constexpr Row ROWS[] = {{"cover", FIXED, {}}, {"frame", FIXED, {}}, {"log", LOG, {0, 1.72, 0}}, {"rope", FIXED, {}},
                        {"wheel_front_left", WHEEL, {-0.8, 0.38, 0.9}}, {"wheel_front_right", WHEEL, {0.8, 0.38, 0.9}},
                        {"wheel_rear_left", WHEEL, {-0.8, 0.38, -0.9}}, {"wheel_rear_right", WHEEL, {0.8, 0.38, -0.9}}};

const ModelFile::Part *part_named(const ModelFile &file, std::string_view name) {
    const auto find = [&](auto &&fits) {
        const auto found = std::find_if(file.parts.begin(), file.parts.end(), fits);
        return found == file.parts.end() ? nullptr : &*found;
    };
    const ModelFile::Part *exact = find([&](const ModelFile::Part &part) { return part.name == name; });
    return exact ? exact : find([&](const ModelFile::Part &part) { return part.name.starts_with(name); });
}

// What is wrong with a surface, "" for nothing.
std::string fault(const Surface &s) {
    if (s.points.empty() || s.normals.size() != s.points.size()) return "normal malformed: ";
    if (s.uvs.size() != s.vertices() * 2 || s.indices.empty() || s.indices.size() % 3 != 0) return "UV/index malformed: ";
    return "";
}

// The fixed parts as one, in the place of the first.
std::vector<Part> merged(const std::vector<Part> &parts) {
    Part whole{"machine_static", FIXED, {}, nullptr};
    MeshBuilder builder;
    builder.has_uvs = true;
    for (const Part &part : parts)
        if (part.role == FIXED) builder.add(*part.mesh), whole.name += "_" + part.name;
    whole.mesh = builder.mesh();
    std::vector<Part> drawn{whole};
    std::copy_if(parts.begin(), parts.end(), std::back_inserter(drawn), [](const Part &part) { return part.role != FIXED; });
    return drawn;
}

Model post(const std::string &source) {
    constexpr double HEIGHT = 1.0 / DrawScale::DRAW_SCALE, WIDTH = 0.18;
    MeshBuilder builder;
    builder.add(*Shapes::box({WIDTH, HEIGHT, WIDTH}), Transform::at({0, HEIGHT / 2, 0}));
    Model model;
    model.source = source;
    model.parts = model.drawn = {{"machine_marker", FIXED, {}, builder.mesh()}};
    model.reach = Box::sized({-WIDTH / 2, 0, -WIDTH / 2}, {WIDTH, HEIGHT, WIDTH});
    return model;
}
}  // namespace

Model load(const std::string &source) {
    const auto refused = [&](const std::string &why) {
        RuntimeAssetErrors::report(source, "accepted battering-ram " + why);
        return post(source);
    };
    const auto file = has_resource(source) ? ModelFile::load(source) : nullptr;
    if (!file) return refused("GLB missing or unloadable");
    Model model;
    model.source = source;
    for (const ModelFile::Part &part : file->parts)
        for (const auto &paint : part.paints)
            if (!model.albedo && paint) model.albedo = paint->albedo;
    if (!model.albedo) return refused("albedo missing or unloadable");
    for (const Row &row : ROWS) {
        const std::string name(row.name);
        const ModelFile::Part *part = part_named(*file, row.name);
        if (!part || part->mesh->surfaces().empty()) return refused("part missing: " + name);
        const Surface &surface = part->mesh->surfaces().front();
        if (const std::string wrong = fault(surface); !wrong.empty()) return refused("part " + wrong + name);
        model.has_contact |= !surface.colours.empty();
        const Transform ahead = Transform::turned_y(radians(90));  // from +z to +x
        MeshBuilder builder;
        builder.has_uvs = true;
        builder.add(surface, ahead * part->transform);
        model.parts.push_back({name, row.role, ahead.point(row.pivot), builder.mesh()});
    }
    model.marker = false;
    model.drawn = merged(model.parts);
    model.reach = BOUNDS;
    model.reach.high.x += LOG_STRIKE_M + 0.1;
    return model;
}

Value::Dict described(const Model &model) {
    const auto count = [](const std::vector<Part> &parts) {
        int64_t triangles = 0;
        for (const Part &part : parts) triangles += int64_t(part.mesh->triangles());
        return triangles;
    };
    const auto names = [](const std::vector<Part> &parts) {
        Value::List list;
        for (const Part &part : parts) list.push_back(part.name);
        return list;
    };
    const auto fixed = [](const std::vector<Part> &parts) {
        return int64_t(std::count_if(parts.begin(), parts.end(), [](const Part &part) { return part.role == FIXED; }));
    };
    const Vec3 size = model.marker ? model.reach.size() : BOUNDS.size();
    return {{"source", model.source}, {"ok", !model.marker}, {"marker", model.marker}, {"alpha_mode", "OPAQUE"}, {"has_contact", model.has_contact},
            {"parts", int64_t(model.parts.size())}, {"source_parts", int64_t(model.parts.size())},
            {"part_names", names(model.parts)}, {"source_part_names", names(model.parts)},
            {"triangles", count(model.parts)}, {"source_triangles", count(model.parts)},
            {"renderer_parts", int64_t(model.drawn.size())}, {"renderer_part_names", names(model.drawn)}, {"renderer_triangles", count(model.drawn)},
            {"static_source_parts", fixed(model.parts)}, {"static_render_parts", fixed(model.drawn)},
            {"static_merged", model.drawn.size() < model.parts.size()},
            {"consolidation", "role0 cover+frame+rope merged into one render batch; log and four wheels stay separate and animate"},
            {"drawn_scale", DrawScale::DRAW_SCALE}, {"drawn_length_m", std::max(size.x, size.z) * DrawScale::DRAW_SCALE},
            {"drawn_bounds", Value::List{size.z, size.y, size.x}}};
}
}  // namespace RamParts
