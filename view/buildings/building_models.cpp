#include "view/buildings/building_models.h"

#include <algorithm>
#include <functional>

#include "data/building_looks.h"
#include "engine/core/portions.h"
#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/shapes.h"
#include "engine/gfx/stored.h"
#include "view/buildings/field_shape.h"
#include "view/buildings/rubble.h"
#include "view/buildings/scaffold.h"
#include "view/buildings/small_things.h"
#include "view/buildings/wall_table.h"
#include "view/runtime_asset_errors.h"

static const std::string MODELS = "assets/tolvar/world/models/";

size_t BuildingModel::triangles() const {
    size_t sum = 0;
    for (const Part &part : parts) sum += part.mesh->triangles();
    return sum;
}

// The grain of an age's walls; null without one.
static std::shared_ptr<Texture> finish_of(std::string_view age) {
    static std::map<std::string, std::shared_ptr<Texture>, std::less<>> known;
    const auto found = known.find(age);
    if (found != known.end()) return found->second;
    Texture::Options options;
    options.mipmaps = options.repeats = true;  // no colour: a factor around a half
    std::shared_ptr<Texture> finish = Texture::load(MODELS + "buildings/finish/" + std::string(age) + ".webp", options);
    if (finish) known[std::string(age)] = finish;
    return finish;
}

static std::shared_ptr<Material> material_of(const Paint &paint, std::string_view age) {
    auto made = std::make_shared<Material>("shaders/tolvar/match/building_pilot_source");
    made->set("source_albedo", paint.albedo);
    made->set("use_shade", paint.occlusion != nullptr);
    if (paint.occlusion) made->set("shade_map", paint.occlusion);
    const std::shared_ptr<Texture> finish = finish_of(age);
    made->set("use_finish", finish != nullptr);
    if (finish) made->set("finish_map", finish);
    return made;
}

static void set_bounds(BuildingModel &model) {
    for (BuildingModel::Part &part : model.parts)
        if (part.paint == BuildingModel::Paint::BUILDING)
            part.material->set("bounds", std::vector<float>{float(model.bounds.low.y), float(std::max(model.bounds.size().y, 0.1))});
}

static std::vector<Vec3> spots_under_the_roof(const Box &bounds) {
    std::vector<Vec3> spots;
    const Vec3 size = bounds.size(), middle = bounds.centre();
    for (int i = 0; i < 4; ++i)
        spots.push_back({middle.x + std::sin(2.4 * i) * 0.22 * size.x, bounds.low.y + 0.75 * size.y, middle.z + std::cos(2.4 * i) * 0.22 * size.z});
    return spots;
}

static BuildingModel marker(std::string_view id) {
    BuildingModel model;
    const Vec2 size = BuildingTable::footprint(id);
    const double high = std::max(BuildingTable::width(id) * 0.5, 1.0);
    MeshBuilder block;
    block.add(*Shapes::box({size.x, high, size.z}), Transform::at({0, high / 2, 0}));
    auto grey = std::make_shared<Material>("shaders/engine/plain");
    grey->set("albedo", Colour::hex("8f8f8f"));
    model.parts.push_back({block.mesh(), grey});
    model.bounds = model.parts[0].mesh->bounds();
    model.is_marker = true;
    return model;
}

// Adds the surfaces of a model file, carried to where they belong. False when one of them has no picture.
static bool add_file(BuildingModel &to, const ModelFile &file, const Transform &placing, std::string_view age) {
    for (const ModelFile::Part &part : file.parts)
        for (size_t i = 0; i < part.paints.size(); ++i) {
            const Paint *paint = part.paints[i].get();
            if (!paint || !paint->albedo) return false;
            MeshBuilder copy;
            copy.has_uvs = true;
            copy.add(part.mesh->surfaces()[i], placing * part.transform);
            to.parts.push_back({copy.mesh(), material_of(*paint, age), BuildingModel::Paint::BUILDING});
        }
    return !to.parts.empty();
}

std::shared_ptr<BuildingModels> BuildingModels::shared() {
    static std::weak_ptr<BuildingModels> known;
    std::shared_ptr<BuildingModels> models = known.lock();
    if (!models) known = models = std::make_shared<BuildingModels>();
    return models;
}

const BuildingModel *BuildingModels::find(std::string_view id, int look, int neighbours) {
    const int kind = BuildingTable::kind_of(id);
    return kind < 0 ? nullptr : &at({kind, std::clamp(look, 0, BuildingTable::LOOKS - 1), neighbours});
}

const BuildingModel &BuildingModels::at(const Key &key) {
    Made &entry = made[key.number()];
    if (entry.asked < 0) {
        entry.model = make(key);
        set_bounds(entry.model);
        if (entry.model.fire_spots.size() < 2) entry.model.fire_spots = spots_under_the_roof(entry.model.bounds);
    }
    entry.asked = round;
    return entry.model;
}

bool BuildingModels::has(const Key &key) {
    const auto found = made.find(key.number());
    if (found != made.end()) found->second.asked = round;
    return found != made.end();
}

bool BuildingModels::are_pictures_ready(const Key &key) {
    if (key.form != Form::FALLEN || !Card::is_there()) return true;  // only rubble has a building's colours
    bool ready = true;
    for (const BuildingModel::Part &part : at({key.kind, key.look, key.neighbours}).parts)
        if (const Inputs::Input *albedo = part.material->find("source_albedo"); albedo && albedo->texture) ready &= albedo->texture->is_ready();
    return ready;
}

void BuildingModels::forget_unused() {
    for (auto entry = made.begin(); entry != made.end();)
        if (entry->second.asked < round) entry = made.erase(entry);
        else ++entry;
    ++round;
}

bool BuildingModels::renew() {
    const auto late = std::find_if(made.begin(), made.end(), [](const auto &entry) {
        const std::string &awaited = entry.second.model.awaits;
        return !awaited.empty() && !Portions::is_coming(awaited);
    });
    if (late == made.end()) return false;
    made.erase(late);
    return true;
}

BuildingModel BuildingModels::make(const Key &key) {
    const std::string_view id = BuildingTable::rows()[size_t(key.kind)].id;
    if (key.form != Form::WHOLE) return changed(key);
    if (id == "wall") return wall(key.neighbours, key.look);
    if (id == "farm_plot" || id == "wheat_plot") return FieldShape::model();
    return authored(key);
}

// Until its own file has come, a building looks as in the nearest age that is there.
BuildingModel BuildingModels::authored(const Key &key) {
    const std::string_view id = BuildingTable::rows()[size_t(key.kind)].id;
    BuildingModel own = authored(id, key.look);
    for (int away = 1; away < BuildingTable::LOOKS && !own.awaits.empty(); ++away)
        for (const int look : {key.look - away, key.look + away}) {
            if (look < 0 || look >= BuildingTable::LOOKS || Portions::is_coming(BuildingTable::binding(id, look).path)) continue;
            BuildingModel other = authored(id, look);
            if (other.is_marker) continue;
            other.awaits = own.awaits;
            return other;
        }
    return own;
}

BuildingModel BuildingModels::authored(std::string_view id, int look) {
    const BuildingTable::Binding binding = BuildingTable::binding(id, look);
    const auto broken = [&](std::string_view why) {
        RuntimeAssetErrors::report(binding.path.empty() ? std::string(id) : binding.path, why);
        BuildingModel model = marker(id);
        if (Portions::is_coming(binding.path)) model.awaits = binding.path;
        return model;
    };
    if (binding.path.empty() || binding.is_missing) return broken("missing_source");
    const std::shared_ptr<const ModelFile> source = ModelFile::load(binding.path);
    if (!source) return broken("unloadable_scene");
    if (source->parts.empty()) return broken("empty_scene");

    BuildingModel model;
    model.bounds = source->bounds();
    if (BuildingTable::has_pier(id, binding.look)) {
        model.bounds.high.z -= BuildingTable::PIER;
        model.bounds.low.y += BuildingTable::PIER_DEPTH;
    }
    const Vec3 middle = model.bounds.centre();
    model.from_file = Transform::at({-middle.x, -model.bounds.low.y, -middle.z});
    model.bounds = model.bounds.carried(model.from_file);
    model.stem = BuildingLooks::stem(id, AGE_IDS[binding.look]);
    if (!add_file(model, *source, model.from_file, AGE_IDS[binding.look])) return broken("missing_pilot_albedo");
    if (id == "house")
        for (BuildingModel::Part &part : model.parts) {
            mark_small_things(part.mesh->edit(0), model.bounds.low.y);
            part.material->set("varies", true);
        }
    return model;
}

// A wall's pieces in an age: the later ones look alike, and before bronze there are none.
static std::string wall_piece(std::string_view piece, int look) {
    constexpr std::string_view SETS[BuildingTable::LOOKS] = {"bronze",    "bronze",     "bronze",   "iron",     "middle",
                                                             "gunpowder", "industrial", "worldwar", "worldwar", "future"};
    return MODELS + "wall-" + std::string(piece) + "-" + std::string(SETS[look]) + (look < 2 ? ".glb" : "-c.glb");
}

// Put together from files; the same piece several times becomes one part, drawn at once.
BuildingModel BuildingModels::pieces(std::string_view id, const std::vector<Piece> &wanted, int look) {
    BuildingModel model;
    for (size_t i = 0; i < wanted.size(); ++i) {
        std::shared_ptr<const ModelFile> &source = files[wanted[i].path];
        if (!source) source = ModelFile::load(wanted[i].path);
        BuildingModel one;
        if (!source || !add_file(one, *source, Transform::turned_y(wanted[i].turn), AGE_IDS[look])) {
            RuntimeAssetErrors::report(wanted[i].path, "unloadable_source");
            model = marker(id);
            if (Portions::is_coming(wanted[i].path)) model.awaits = wanted[i].path;
            return model;
        }
        if (i > 0 && wanted[i].path == wanted[i - 1].path && one.parts.size() == 1) {
            MeshBuilder both;
            both.has_uvs = true;
            both.add(*model.parts.back().mesh);
            both.add(*one.parts[0].mesh);
            model.parts.back().mesh = both.mesh();
        } else {
            model.parts.insert(model.parts.end(), one.parts.begin(), one.parts.end());
        }
    }
    for (const BuildingModel::Part &part : model.parts) model.bounds.add(part.mesh->bounds());
    return model;
}

BuildingModel BuildingModels::wall(int neighbours, int look) {
    std::vector<Piece> wanted{{wall_piece("post", look)}, {wall_piece("foundation", look)}};
    for (int side = 0; side < 4; ++side)
        if (neighbours >> side & 1) wanted.push_back({wall_piece("span", look), WallTable::turn_to(side)});
    return pieces("wall", wanted, look);
}

// The same meshes, drawn in another way.
static BuildingModel drawn_as(const BuildingModel &whole, const std::function<void(Material &)> &change) {
    BuildingModel model = whole;
    for (BuildingModel::Part &part : model.parts) {
        part.material = std::make_shared<Material>(*part.material);
        part.material->two_sided = true;  // one sees into it
        change(*part.material);
    }
    return model;
}

static bool is_painted(const BuildingModel &model) {
    return !model.is_marker && std::all_of(model.parts.begin(), model.parts.end(), [](const BuildingModel::Part &part) {
        return part.paint == BuildingModel::Paint::BUILDING;
    });
}

// How deep below `from` a damaged mesh still stands; 1000 when all of it is gone there.
static double depth_below(Vec3 from, const Surface &damaged, int level) {
    const Ray down{from, {0, -1, 0}};
    double nearest = 1000;
    for (size_t i = 0; i < damaged.triangles(); ++i) {
        const auto [a, b, c] = damaged.triangle(i);
        const auto standing = [&](size_t vertex) { return damaged.colours[vertex * 4 + 1 + size_t(level)]; };
        if (standing(a) + standing(b) + standing(c) < 1.5f) continue;
        nearest = std::min(nearest, down.hit(damaged.point(a), damaged.point(b), damaged.point(c)).value_or(nearest));
    }
    return nearest;
}

// As its own mesh has it: with raw edges, and the places where it burns.
static BuildingModel broken(const BuildingModel &whole, int level) {
    if (whole.stem.empty() || whole.parts.size() != 1) return {};
    const std::string path = MODELS + "buildings/ruin/" + whole.stem + "-damage.res";
    const std::shared_ptr<Mesh> damaged = Stored::load_mesh(path);
    if (!damaged) {
        BuildingModel none;
        none.awaits = Portions::is_coming(path) ? path : whole.awaits;
        return none;
    }
    BuildingModel model = drawn_as(whole, [&](Material &m) { m.set("stage_level", level); });
    model.fire_spots.clear();
    int lists = 0;
    for (const Surface &surface : damaged->surfaces()) {
        if (!surface.indices.empty()) {
            MeshBuilder copy;
            copy.has_uvs = copy.has_colours = true;
            copy.add(surface, whole.from_file);
            model.parts[0].mesh = copy.mesh();
            const Vec3 above{whole.bounds.centre().x + 0.03, whole.bounds.high.y + 1, whole.bounds.centre().z + 0.05};
            model.has_roof =
                depth_below(above, model.parts[0].mesh->surfaces()[0], level) < whole.parts[0].mesh->hit({above, {0, -1, 0}}).value_or(0) + 0.5;
        } else if (++lists == level) {
            for (size_t i = 0; i < surface.vertices(); ++i) model.fire_spots.push_back(whole.from_file.point(surface.point(i)));
        }
    }
    return model;
}

BuildingModel BuildingModels::changed(const Key &key) {
    const std::string_view id = BuildingTable::rows()[size_t(key.kind)].id;
    if (key.form == Form::FOUNDATION && id == "wall") return pieces(id, {{wall_piece("foundation", key.look)}}, key.look);
    if (key.form == Form::FOUNDATION) return pieces(id, {{MODELS + "gate-foundation-bronze.glb"}}, key.look);

    Key whole_key = key;
    whole_key.form = key.form == Form::FALLEN && (key.stage == 1 || key.stage == 2) ? Form::BROKEN : Form::WHOLE;
    if (whole_key.form == Form::WHOLE) whole_key.stage = 0;
    const BuildingModel &whole = at(whole_key);
    if (whole.parts.empty() && whole_key.form == Form::BROKEN) return changed({key.kind, key.look, key.neighbours, Form::FALLEN, 0});
    if (!is_painted(whole)) return {};

    const double high = whole.bounds.size().y;
    BuildingModel model;
    switch (key.form) {
    case Form::CUT:
    case Form::RISING: {
        const bool rises = key.form == Form::RISING;
        constexpr double CUT_AT[] = {0.12, 0.42, 0.72};
        const double cut = whole.bounds.low.y + high * CUT_AT[key.stage];
        model = drawn_as(whole, [&](Material &m) {
            if (rises) m.set("rise", true);
            else m.set("cut", cut);
        });
        model.parts.push_back(Scaffold::around(whole.bounds, rises ? whole.bounds.low.y + high * (key.stage + 1) / 3 : cut, key.stage));
        model.has_roof = false;
        if (!rises) model.bounds.high.y = cut + 0.5;
        return model;
    }
    case Form::BROKEN:
        return broken(whole, key.stage);
    case Form::FALLEN:
        model = drawn_as(whole, [&](Material &m) {
            m.set("ruin", true);
            if (key.stage == UNFINISHED) m.set("cut", whole.bounds.low.y + high * 0.5);
        });
        model.parts.push_back(Rubble::of(whole, uint32_t(key.number())));
        return model;
    default:
        return whole;
    }
}

void BuildingModels::set_seconds(double seconds) {
    for (const auto &entry : made)
        for (const BuildingModel::Part &part : entry.second.model.parts) part.material->set("seconds", seconds);
}

Value::Dict BuildingModels::metrics() const {
    constexpr std::string_view FORMS[] = {"whole", "cut", "rising", "foundation", "broken", "fallen"};
    Value::Dict all;
    for (const auto &[number, entry] : made) {
        const Key key = Key::numbered(number);
        const std::string name = std::string(BuildingTable::rows()[size_t(key.kind)].id) + ":" + std::to_string(key.look) + ":" +
                                 std::to_string(key.neighbours) + ":" + std::string(FORMS[size_t(key.form)]) + ":" + std::to_string(key.stage);
        all[name] = Value::Dict{{"triangles", int64_t(entry.model.triangles())}, {"surfaces", int64_t(entry.model.parts.size())},
                                {"binding", entry.model.is_marker ? "marker" : entry.model.stem}};
    }
    return all;
}
