#include "view/units/mounted_art.h"

#include <algorithm>
#include <filesystem>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/row_of.h"
#include "engine/gfx/mesh_builder.h"
#include "engine/gfx/model_file.h"
#include "engine/gfx/stored.h"
#include "view/draw_scale.h"
#include "view/units/hint_models.h"
#include "view/units/unit_props.h"
#include "view/units/unit_standin.h"

namespace Mounted {
static const std::string BUNDLE = "view/units/baked/horse/", UNITS = "assets/tolvar/units/";

static Value document(const std::string &path) {
    const auto text = read_resource(path);
    return text ? parse_json(*text).value_or(Value()) : Value();
}
static const Value &manifest() {
    static const Value ALL = document(BUNDLE + "horse.json");
    return ALL;
}

std::shared_ptr<Texture> motion() {
    static std::weak_ptr<Texture> kept;
    std::shared_ptr<Texture> texture = kept.lock();
    if (!texture && has_resource(BUNDLE + "horse_motion.res")) kept = texture = Stored::load_texture(BUNDLE + "horse_motion.res");
    return texture;
}

std::shared_ptr<Texture> load_atlas(const std::string &path) {
    const auto model = has_resource(path) ? ModelFile::load(path) : nullptr;
    if (model)
        for (const ModelFile::Part &part : model->parts)
            for (const auto &paint : part.paints)
                if (paint && paint->albedo) return paint->albedo;
    return nullptr;
}

std::string skin_path(std::string_view id) { return BUNDLE + std::string(id) + "_rider_skin.res"; }
static std::string horse_path(std::string_view horse) {
    const std::string path = UNITS + "horse/" + std::string(horse) + ".glb";
    return has_resource(path) ? path : UNITS + "horse/horse-c.glb";
}
static std::string rider_path(std::string_view id) { return UNITS + std::string(id) + "/" + std::string(id) + ".glb"; }

Vec3 seat_offset(std::string_view id) {
    const Pair *pair = row_of(MOUNTED, id);
    const std::string horse = horse_path(pair ? pair->horse : "");
    Vec3 seat{-0.032, 1.164, 0.0};
    const Value own = document(horse.substr(0, horse.rfind('.')) + ".json")["seatM"];
    if (own.list().size() == 3) seat = {own.at(2).number(), own.at(1).number(), -own.at(0).number()};  // horses look along +z in their files
    return seat - Vec3{0, rider_hip_height(id) * RIDER_SCALE, 0};
}

double rider_hip_height(std::string_view id) {
    const std::string rider(id);
    const double hips = document(UNITS + rider + "/" + rider + "-landmarks.json")["landmarks"]["hips"].at(1).number();
    return (hips > 0.0 ? hips : 0.5) * Hints::TARGET_HEIGHT;
}

Value::Dict binding(std::string_view id) {
    const Pair *pair = row_of(MOUNTED, id);
    if (!pair) return {{"real", false}, {"reason", "id not in the mounted family"}, {"rider", ""}, {"mount", ""}};
    const Vec3 seat = seat_offset(id);
    return {{"real", true}, {"reason", "delivered rider+mount GLB"}, {"rider_id", id}, {"rider", rider_path(id)}, {"mount_id", pair->horse},
            {"mount", horse_path(pair->horse)}, {"seat_offset", Value::List{seat.x, seat.y, seat.z}}, {"rider_hip_height_m", rider_hip_height(id)}};
}

std::string mounted_prop_anchor_source(std::string_view id) {
    const std::string rider(id);
    if (!row_of(MOUNTED, id)) return "no rider";
    if (Props::entries_for(rider).empty()) return "rider declares no prop";
    for (const std::string &path : {UNITS + rider + "/" + rider + "-landmarks.json", "view/units/landmarks/" + rider + ".json"})
        if (document(path)["landmarks"]["hand_r"].list().size() == 2) return "rider's own landmark table";
    return Hints::landmarks("citizen") ? "accepted family template (this rider ships no landmark table)"
                                       : "no landmark table available; prop is not drawn";
}

// Riders are made standing. Below the hips their thighs go forward and apart, and their shins back.
static void bend_astride(Surface &surface, double hips) {
    constexpr double OPEN = 0.62, THIGH = 0.55, KNEE = 0.95, FADE_M = 0.14;
    const Vec3 knee{0, -0.47 * hips, 0};
    for (size_t i = 0; i < surface.vertices(); ++i) {
        const Vec3 at = surface.point(i);
        const double below = hips - at.y, side = at.x >= 0.0 ? 1.0 : -1.0;
        if (below <= 0.0) continue;
        const double t = std::min(1.0, below / FADE_M), share = t * t * (3 - 2 * t);
        const Vec3 pivot{0.09 * side, hips, 0};
        const Transform shin = below > 0.47 * hips ? Transform::turned_z(-side * OPEN * 0.8) * Transform::turned_x(KNEE) : Transform();
        const Transform thigh = Transform::turned_z(side * OPEN * share) * Transform::turned_x(-THIGH * share);
        const Vec3 bent = pivot + thigh.point(below > 0.47 * hips ? knee + shin.point(at - pivot - knee) : at - pivot);
        const Vec3 normal = thigh.point(shin.point({surface.normals[i * 3], surface.normals[i * 3 + 1], surface.normals[i * 3 + 2]}));
        for (int axis = 0; axis < 3; ++axis) {
            surface.points[i * 3 + size_t(axis)] = float(bent[axis]);
            surface.normals[i * 3 + size_t(axis)] = float(normal[axis]);
        }
    }
}

// Bones and weights stay with their corners.
static Surface placed(const Surface &from, const Transform &by) {
    MeshBuilder builder;
    builder.has_uvs = builder.has_uvs2 = true;
    builder.add(from, by);
    Surface surface = std::move(builder.surface);
    surface.bones = from.bones, surface.weights = from.weights;
    return surface;
}

// What a hand holds moves with the weapon; a shield with its arm.
static int bone_of(const Value &row, const PropEntry &prop) {
    const Value::List &names = manifest()["bones"].list();
    const auto arm = std::find(names.begin(), names.end(), Value("arm_l"));
    return prop.bone == "HandL" && arm != names.end() ? int(arm - names.begin()) : int(row["weapon_bone"].integer());
}

static const Transform AHEAD = Transform::turned_y(radians(90));  // in their files they look along +z
static Transform seat(std::string_view id) {
    Transform seated = AHEAD * Transform::scaled({RIDER_SCALE, RIDER_SCALE, RIDER_SCALE});
    seated.origin = seat_offset(id);
    return seated;
}

// `row`: the rider's own of the manifest; null for a stiff one.
static std::shared_ptr<Mesh> joined(const Pair &pair, const Value &row, bool far, size_t *bodies = nullptr) {
    const std::string id(pair.id), horse(pair.horse);
    const auto skin = [&](const std::string &name) {
        const std::string light = BUNDLE + name + "_far.res", path = far && has_resource(light) ? light : BUNDLE + name + ".res";
        return has_resource(path) ? Stored::load_mesh(path) : nullptr;
    };
    const auto stiff = [&](const std::string &path, const std::string &name, int triangles) {
        if (auto mesh = Standin::lighter(name, triangles)) return mesh;
        const auto file = has_resource(path) ? ModelFile::load(path) : nullptr;
        return file && !file->parts.empty() ? file->parts.front().mesh : nullptr;
    };
    const std::string model = horse_path(horse);
    const std::shared_ptr<Mesh> steed =
        row.is_null() ? stiff(model, "horse-" + std::filesystem::path(model).stem().string(), far ? 1600 : 20000) : skin(horse + "_skin");
    const std::shared_ptr<Mesh> rider = row.is_null() ? stiff(rider_path(id), "rider-" + id, far ? 800 : 30000) : skin(id + "_rider_skin");
    if (!steed || !rider) return nullptr;

    const Transform seated = seat(id);
    std::vector<Surface> surfaces;
    for (const Surface &surface : steed->surfaces()) surfaces.push_back(placed(surface, AHEAD));
    for (Surface surface : rider->surfaces()) {
        bend_astride(surface, rider_hip_height(id));
        surfaces.push_back(placed(surface, seated));
    }
    if (bodies) *bodies = surfaces.size();
    for (const PropEntry &prop : Props::entries_for(id)) {
        const std::shared_ptr<Mesh> mesh = Props::make_entry(prop, id, true, far);
        if (!mesh) continue;
        Surface surface = placed(mesh->surfaces().front(), seated);
        surface.bones.assign(surface.vertices() * 4, 0.0f), surface.weights.assign(surface.vertices() * 4, 0.0f);
        for (size_t i = 0; i < surface.vertices(); ++i) surface.bones[i * 4] = float(bone_of(row, prop)), surface.weights[i * 4] = 1.0f;
        surfaces.push_back(std::move(surface));
    }
    return std::make_shared<Mesh>(std::move(surfaces));
}

// A weapon turns about the hand that holds it, and the arm stretches.
static void find_reach(std::string_view id, Art &art) {
    constexpr double ARM_M = 0.6, FALL_M = 0.5;
    art.reach = art.near->bounds();
    const std::vector<PropEntry> &props = Props::entries_for(std::string(id));
    const auto held = std::find_if(props.begin(), props.end(), [](const PropEntry &prop) { return prop.present; });
    if (held != props.end()) {
        art.grip = seat(id).point(Props::grip_point(*held, std::string(id), true));
        for (const PropEntry &prop : props)
            if (art.couch == 0.0) art.couch = prop.kind == "iron-lance" ? 1.13 : prop.kind == "short-spear" ? 0.8 : 0.0;
        double longest = 0.0;
        for (size_t i = art.bodies; i < art.near->surfaces().size(); ++i)
            for (size_t v = 0; v < art.near->surfaces()[i].vertices(); ++v)
                longest = std::max(longest, art.near->surfaces()[i].point(v).distance_to(art.grip));
        art.reach.add(Box{art.grip, art.grip}.grown(longest + ARM_M));
    }
    art.reach = art.reach.grown(FALL_M);
}

static MountGait::Rig rig_of(const Value &row) {
    MountGait::Rig rig;
    rig.first = int(row["first"].integer());
    for (size_t slot = 0; slot < MountGait::SLOTS; ++slot) {
        const Value &clip = row["slots"].at(slot);
        rig.seconds[slot] = float(clip["seconds"].number(1.0));
        rig.strides[slot] = float(clip["stride_m"].number() * DrawScale::DRAW_SCALE);
        if (!clip.is_null() && !clip["loop"].boolean(true)) rig.once |= 1u << slot;
    }
    return rig;
}

std::optional<Art> load(std::string_view id, bool rigged) {
    const Pair *pair = row_of(MOUNTED, id);
    if (!pair) return {};
    const Value &row = manifest()["riders"][id];
    Art art;
    const auto join = [&](const Value &bones) {
        art.near = joined(*pair, bones, false, &art.bodies);
        const std::shared_ptr<Mesh> far = art.near ? joined(*pair, bones, true) : nullptr;
        if (far && far->surfaces().size() == art.near->surfaces().size() && far->triangles() < art.near->triangles()) art.far = far;
        return art.near != nullptr;
    };
    if (rigged && !row.is_null() && motion() && join(row)) art.rig = rig_of(row);
    else if (!join(Value())) return {};
    art.horse = load_atlas(horse_path(pair->horse));
    art.rider = load_atlas(rider_path(id));
    find_reach(id, art);
    return art;
}
}  // namespace Mounted
