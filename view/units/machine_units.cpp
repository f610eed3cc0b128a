#include "view/units/machine_units.h"

#include <algorithm>
#include <numbers>

#include "engine/core/portions.h"
#include "view/units/mechanical_table.h"

void MachineUnits::fell(Corpse &corpse) {
    facing.fell(corpse);
}

static std::shared_ptr<Material> machine_material(const Standin::Machine &machine, double size) {
    auto material = std::make_shared<Material>("shaders/tolvar/unit_art_machine");
    const Vec3 kick = machine.kick * size;
    material->set("barrel_kick", std::vector<float>{float(kick.x), float(kick.y), float(kick.z), 1.0f});
    material->set("ram_strike", machine.rams ? 0.3 * size : 0.0);
    std::vector<float> axles;
    for (const Standin::Axle &axle : machine.axles)
        for (const double value : {axle.x * size, axle.height * size, axle.radius * size, 0.0}) axles.push_back(float(value));
    axles.resize(24);
    material->set("wheel_axles", axles);
    material->set("wheel_count", int(machine.axles.size()));
    material->set("legs", std::vector<float>{float(machine.legs[0]), float(machine.legs[1]), float(machine.legs[2]), 0.0f});
    material->set("leg_stride", Vec3{machine.stride[0], machine.stride[1], 0});
    return material;
}

MachineUnits::Kind &MachineUnits::kind(const DrawEntry &entry) {
    const bool is_ram = !entry.real && entry.machine_id == "battering_ram";
    const std::string &name = entry.real || is_ram ? entry.machine_id : entry.silhouette;
    const auto found = kinds.find(name);
    if (found != kinds.end()) return found->second;
    Kind &made = kinds[name];
    const Standin::Model body = entry.real ? Standin::machine_body(name) : Standin::Model();
    if (!body.mesh) {
        if (entry.real) fallbacks["machine:" + name] = body.reason;
        if (entry.real && Portions::is_coming(Standin::machine_path(name))) made.awaits = Standin::machine_path(name);
        if (entry.machine_id == "battering_ram") return build_ram(made);
        made.body = UnitBatch(layer, Standin::standin_mesh(entry.silhouette), std::make_shared<Material>("shaders/tolvar/unit_machine"),
                              "machine_standin_" + name);
        made.body.local = Standin::standin_bounds(entry.silhouette);
        return made;
    }
    made.form = Kind::REAL;
    const double size = Standin::machine_size(name);
    const std::shared_ptr<Material> material = machine_material(*Standin::machine(name), size);
    material->set("albedo_tex", body.albedo);
    made.body = UnitBatch(layer, Standin::scaled(body.mesh, size), material, "machine_body_" + name);
    made.body.local = made.body.near->mesh->bounds();
    if (const auto far = Standin::far_form("machine-" + name, size)) made.body.set_far(layer, far, material);
    if (!Standin::machine_arm_is_cut(name)) return made;
    const Standin::Model arm = Standin::machine_arm(name);
    if (!arm.mesh) return made;
    const auto swinging = std::make_shared<Material>(*material);
    if (arm.albedo) swinging->set("albedo_tex", arm.albedo);
    swinging->set("part_role", 5);
    swinging->set("pivot", Standin::machine(name)->hinge * size);
    swinging->set("arm_swing", Standin::machine(name)->arm_swing);
    made.moving.push_back(UnitBatch(layer, Standin::scaled(arm.mesh, size), swinging, "machine_arm_" + name));
    return made;
}

std::string MachineUnits::ram_source() const {
    const std::string &tried = scene.diagnostics.diagnostic_machine_source;
    return tried.empty() ? std::string(RamParts::SOURCE) : tried;
}

MachineUnits::Kind &MachineUnits::build_ram(Kind &kind) {
    const RamParts::Model model = RamParts::load(ram_source());
    kind.form = model.marker ? Kind::POST : Kind::RAM;
    for (const RamParts::Part &part : model.drawn) {
        const auto material = std::make_shared<Material>(model.marker ? "shaders/tolvar/unit_missing_post" : "shaders/tolvar/unit_art_machine");
        material->set("albedo_tex", model.albedo);
        material->set("part_role", int(part.role));
        material->set("ram_strike", RamParts::LOG_STRIKE_M);
        std::vector<float> axles{float(part.pivot.x), float(part.pivot.y), float(part.pivot.y), 0.0f};  // it stands on the ground
        axles.resize(24);
        material->set("wheel_axles", axles);
        material->set("wheel_count", 1);
        UnitBatch batch(layer, part.mesh, material, part.name);
        if (kind.body.exists()) kind.moving.push_back(batch);
        else kind.body = batch;
    }
    kind.body.local = model.reach;
    return kind;
}

bool MachineUnits::renew() {
    const auto late = std::find_if(kinds.begin(), kinds.end(), [](const auto &entry) {
        return !entry.second.awaits.empty() && !Portions::is_coming(entry.second.awaits);
    });
    if (late == kinds.end()) return false;
    late->second.body.drop();
    for (UnitBatch &batch : late->second.moving) batch.drop();
    fallbacks.erase("machine:" + late->first);
    kinds.erase(late);
    return true;
}

void MachineUnits::begin() {
    written = 0;
    for (auto &[name, kind] : kinds) {
        kind.body.begin();
        for (UnitBatch &batch : kind.moving) batch.begin();
    }
}

void MachineUnits::place(DrawnUnit &unit) {
    const Kind &drawn = kind(*unit.entry);
    if (!unit.corpse && drawn.form != Kind::RAM) {
        const FacingEase::Facing eased = facing.ease(scene, unit, Hulls::HULL_TURN, FacingEase::AIMS);
        unit.facing = eased.now, unit.facing_before = eased.before;
    }
    unit.local = drawn.body.local;
    if (unit.entry->real && Standin::machine_arm_is_cut(unit.entry->machine_id)) {  // which it throws up
        unit.reach = unit.local;
        unit.reach.high.y *= 1.7f;
    }
    if (drawn.form >= Kind::RAM)  // these models look along +x
        unit.facing -= std::numbers::pi / 2, unit.facing_before -= std::numbers::pi / 2;
    if (drawn.form == Kind::REAL) unit.bar_height = std::max(unit.bar_height, unit.local.high.y * DrawScale::DRAW_SCALE + 0.6);
    else unit.shade = Vec3();
}

void MachineUnits::write(DrawnUnit &unit) {
    Kind &drawn = kind(*unit.entry);
    if (!unit.corpse) {
        const double contact = unit.entry->real && Standin::machine_arm_is_cut(unit.entry->machine_id) ? UnitBlows::ARM_CONTACT_S : 0.0;
        const double start = scene.blows.start(unit.slot, unit.generation, unit.instance.start, scene.seconds(), contact);
        // Once the stone has gone, the arm takes its time to come down, whatever the machine does next.
        const bool recoils = contact > 0.0 ? scene.blows.recoils(unit.slot, unit.generation, start, ARM_DOWN_S)
                                           : scene.blows.recoils(unit.slot, unit.generation, start);
        if (recoils) unit.instance.clip = float(Anim::ATTACK);
        if (unit.instance.clip == float(Anim::ATTACK)) unit.instance.start = float(start);
    }
    if (drawn.form == Kind::POST) unit.instance.colour = Colour::hex("b8251c");
    const UnitRecord record(unit.instance);
    drawn.body.add(record, unit.box, scene.is_far(unit.instance.place));
    for (UnitBatch &batch : drawn.moving) batch.add(record, unit.box);
    ++written;
}

void MachineUnits::report(Value::Dict &metrics) const {
    Value::Dict &missing = *metrics["mounted_fallbacks"].as<Value::Dict>();  // one list for both
    for (const auto &entry : fallbacks) missing[entry.first] = entry.second;
    if (ram.is_null() && !Portions::is_coming(ram_source())) ram = RamParts::described(RamParts::load(ram_source()));
    metrics["machine_binding"] = ram;
    metrics["counts"].as<Value::Dict>()->operator[]("machines") = written;
}
