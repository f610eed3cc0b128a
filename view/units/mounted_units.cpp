#include "view/units/mounted_units.h"

#include <algorithm>
#include <numbers>

#include "engine/core/files.h"
#include "engine/core/portions.h"
#include "engine/core/row_of.h"
#include "engine/gfx/model_file.h"
#include "view/runtime_asset_errors.h"
#include "view/units/unit_props.h"
#include "view/units/unit_standin.h"

struct Beast {
    std::string_view id;
    double gait_scale;  // its steps, to a horse's
};
static constexpr Beast BEASTS[] = {{"wolf", 0.53}};
static std::string beast_path(const std::string &id) { return "assets/tolvar/units/" + id + "/" + id + ".glb"; }

std::vector<DrawEntry> MountedUnits::beasts() {
    std::vector<DrawEntry> entries;
    for (const Beast &beast : BEASTS) {
        DrawEntry entry;
        entry.id = beast.id;
        entry.kind = DrawEntry::MOUNTED;
        entry.real = entry.beast = true;
        entries.push_back(std::move(entry));
    }
    return entries;
}

void MountedUnits::clear() {
    facing.clear();
    gaits.clear();
}

void MountedUnits::fell(Corpse &corpse) {
    facing.fell(corpse);
    if (const Kind &drawn = kind(scene.table[size_t(corpse.type)]); drawn.rig) gaits.fell(corpse, *drawn.rig);
}

std::optional<double> MountedUnits::drawn_facing(int32_t slot) const {
    const FacingEase::Facing *drawn = facing.find(slot, scene.current->generation[size_t(slot)]);
    return drawn ? std::optional(drawn->now) : std::nullopt;
}

// ---------- art ----------
// Each surface has a material of its own; the far mesh shares them.
static void paint(Mesh &mesh, const std::vector<std::shared_ptr<Material>> &materials) {
    for (size_t i = 0; i < mesh.surfaces().size(); ++i) mesh.edit(i).material = materials[i];
}

void MountedUnits::build_rider(Kind &kind, const std::string &id, const Mounted::Art &art) {
    std::vector<std::shared_ptr<Material>> materials;
    std::vector<PropEntry> props = Props::entries_for(id);
    std::erase_if(props, [](const PropEntry &prop) { return !prop.present; });  // they have no surface
    for (size_t i = 0; i < art.near->surfaces().size(); ++i) {
        auto material = std::make_shared<Material>(art.rig ? "shaders/tolvar/unit_mount_skin" : "shaders/tolvar/unit_art_machine");
        material->set("albedo_tex", i == 0 ? art.horse : art.rider);
        if (art.rig) {
            material->set("motion_tex", Mounted::motion());
            material->set("motion_first", art.rig->first);
            material->set("clip_seconds", std::vector<float>(art.rig->seconds.begin(), art.rig->seconds.end()));
            material->set("clip_stride", std::vector<float>(art.rig->strides.begin(), art.rig->strides.end()));
            material->set("clip_once", int(art.rig->once));
            material->set("turn_radius", MountGait::TURN_RADIUS_M);
            material->set("horse", i == 0);
        } else {
            material->set("part_role", 4);
            material->set("pivot", art.grip);
            material->set("prop_couch", i == art.bodies ? art.couch : 0.0);
        }
        if (i >= art.bodies) {
            material->set("albedo_tex", Props::kit_atlas());
            material->set("prop", true);
            const size_t which = i - art.bodies;
            material->set("prop_team", which < props.size() ? Props::team_share(props[which].kind) : 0.0);
        }
        material->priority = Material::UNITS;
        materials.push_back(std::move(material));
    }
    paint(*art.near, materials);
    kind.batch = UnitBatch(layer, art.near, nullptr, "mounted_real_" + id);
    if (art.far) paint(*art.far, materials), kind.batch.set_far(layer, art.far, nullptr);
    kind.batch.local = art.near->bounds();
    kind.reach = art.reach;
    kind.props = int64_t(materials.size() - art.bodies);
    kind.rig = art.rig;
}

void MountedUnits::build_beast(Kind &kind, const std::string &id) {
    const auto model = has_resource(beast_path(id)) ? ModelFile::load(beast_path(id)) : nullptr;
    if (!model || model->parts.empty()) return;
    const auto material = std::make_shared<Material>("shaders/tolvar/unit_art_machine");
    material->set("albedo_tex", Mounted::load_atlas(beast_path(id)));
    material->set("part_role", 3);
    for (const Beast &beast : BEASTS)
        if (beast.id == id) material->set("gait_scale", beast.gait_scale);
    const std::shared_ptr<Mesh> mesh = model->parts.front().mesh;
    kind.batch = UnitBatch(layer, mesh, material, "mounted_real_" + id);
    kind.batch.local = mesh->bounds();
}

MountedUnits::Kind &MountedUnits::kind(const DrawEntry &entry) {
    const auto found = kinds.find(entry.id);
    if (found != kinds.end()) return found->second;
    Kind &made = kinds[entry.id];
    if (entry.beast) build_beast(made, entry.id);
    else {
        const auto art = Mounted::load(entry.id, scene.diagnostics.rigged_enabled);
        if (const std::string path = Mounted::skin_path(entry.id); Portions::is_coming(path)) made.awaits = path;
        else if (!art) RuntimeAssetErrors::report(path, "missing_rider");
        if (art) build_rider(made, entry.id, *art);
        for (const Mounted::Pair &other : Mounted::MOUNTED)  // without its own art, or until that has come, it looks like another rider
            if (!made.batch.exists() && !Portions::is_coming(Mounted::skin_path(other.id)))
                if (const auto others = Mounted::load(other.id)) build_rider(made, std::string(other.id), *others);
    }
    if (!made.batch.exists()) {
        fallbacks[entry.id] = entry.id == "hobelar" ? "hobelar pony stand-in (light pony has no delivered concept)" : "mounted_standin";
        made.batch =
            UnitBatch(layer, Standin::mounted_mesh(), std::make_shared<Material>("shaders/tolvar/unit_machine"), "mounted_standin_" + entry.id);
        made.batch.local = Standin::MOUNTED_BOUNDS;
    }
    const bool shoots = scene.content && scene.content->units().row(entry.id)["range"].number() > FacingEase::STANCE_REACH_M;
    if (made.rig) made.manner = shoots ? FacingEase::AIMS : FacingEase::STANCE;
    return made;
}

bool MountedUnits::renew() {
    const auto late = std::find_if(kinds.begin(), kinds.end(), [](const auto &entry) {
        return !entry.second.awaits.empty() && !Portions::is_coming(entry.second.awaits);
    });
    if (late == kinds.end()) return false;
    late->second.batch.drop();
    fallbacks.erase(late->first);
    kinds.erase(late);
    return true;
}

bool MountedUnits::sort(int32_t, const DrawEntry &entry) { return kind(entry).batch.exists(); }

// ---------- a build ----------
void MountedUnits::begin() {
    for (auto &entry : kinds) entry.second.batch.begin();
}

void MountedUnits::place(DrawnUnit &unit) {
    const Kind &drawn = kind(*unit.entry);
    if (!unit.corpse) {
        const FacingEase::Facing eased = facing.ease(scene, unit, RIDER_TURN, drawn.manner);
        unit.facing = eased.now, unit.facing_before = eased.before;
    }
    if (!fallbacks.contains(unit.entry->id)) unit.facing -= std::numbers::pi / 2, unit.facing_before -= std::numbers::pi / 2;
    unit.local = drawn.batch.local;
    unit.reach = drawn.reach;
    unit.shade = Vec3();
}

void MountedUnits::write(DrawnUnit &unit) {
    Kind &drawn = kind(*unit.entry);
    UnitInstance instance = unit.instance;
    const bool strikes = !unit.corpse && scene.current->animation[size_t(unit.slot)] == Anim::ATTACK;
    double start = instance.start;
    if (strikes) start = scene.blows.start(unit.slot, unit.generation, start, scene.seconds(), UnitBlows::RIDER_CONTACT_S);
    instance.start = float(start);
    if (drawn.rig) {
        const double way = std::hypot(instance.moved.x, instance.moved.z);
        MountGait::Word word;
        if (unit.corpse) word = {unit.corpse->code(MountGait::DIE, scene.current->step), 0.0, unit.corpse->into_before};
        else word = gaits.word(*scene.current, unit.slot, *drawn.rig, start, way, instance.turned);
        instance.clip = float(word.code), instance.start = float(word.time), instance.third = float(word.previous);
    }
    drawn.batch.add(UnitRecord(instance), unit.box, scene.is_far(instance.place));
}

void MountedUnits::report(Value::Dict &metrics) const {
    Value::Dict missing;
    for (const auto &entry : fallbacks) missing[entry.first] = entry.second;
    Value::Dict props;
    for (const auto &entry : kinds)
        if (row_of(Mounted::MOUNTED, entry.first))
            props[entry.first] = Value::Dict{{"prop_surfaces", entry.second.props},
                                             {"anchor_source", Mounted::mounted_prop_anchor_source(entry.first)},
                                             {"rigged", entry.second.rig.has_value()}};
    metrics["mounted_props"] = props;
    metrics["mounted_batches"] = int64_t(kinds.size());
    metrics["mounted_fallbacks"] = missing;
}
