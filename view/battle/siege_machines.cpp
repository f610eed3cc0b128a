#include "view/battle/siege_machines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/gfx/shapes.h"
#include "view/draw_scale.h"
#include "view/runtime_asset_errors.h"
#include "view/units/unit_standin.h"

namespace {
struct Move {
    std::string_view machine;
    double windup, follow, cocked, released;  // seconds before and after the release; radians
};
constexpr Move MOVES[] = {{"catapult", 0.9, 0.7, -1.15, 0.55}, {"mangonel", 1.0, 0.8, -1.25, 0.6},
    {"trebuchet", 1.6, 1.1, -1.45, 0.75}, {"ram", 0.35, 0.6, -0.12, 0.12}};
constexpr Move GUN{"", 0.9, 0.7, -1.1, 0.6};
constexpr std::string_view ORDER[] = {"catapult", "mangonel", "trebuchet", "ram", "culverin", "bombard", "field_gun", "howitzer"};

const Move &move_of(std::string_view machine) {
    const auto found = std::find_if(std::begin(MOVES), std::end(MOVES), [&](const Move &move) { return move.machine == machine; });
    return found == std::end(MOVES) ? GUN : *found;
}
}  // namespace

std::optional<SiegeMachines::Pose> SiegeMachines::pose(std::string_view machine, double since) {
    const Move &move = move_of(machine);
    if (since < -move.windup || since > move.follow) return {};
    const double done = since < 0.0 ? 1.0 + since / move.windup : 1.0 - since / move.follow;
    const double stroke = (since + move.windup) / (move.windup + move.follow);
    return Pose{move.cocked + (move.released - move.cocked) * std::clamp(done, 0.0, 1.0),
        machine == "ram" ? RAM_STROKE * std::sin(std::numbers::pi * stroke) : 0.0};
}

// The models are made for the units, and are as large here. Few matches ever show one: it is read when it is first seen.
void SiegeMachines::give_shape(EffectBatch &batch, bool is_arm, std::string_view machine) {
    const Standin::Model model = is_arm ? Standin::machine_arm(machine) : Standin::machine_body(machine);
    auto material = std::make_shared<Material>("shaders/engine/plain");
    std::shared_ptr<Mesh> mesh = Standin::scaled(model.mesh, Standin::machine_size(machine) * DrawScale::DRAW_SCALE);
    if (mesh) material->set("albedo_map", model.albedo);
    else {
        mesh = is_arm ? Shapes::box({0.16, 0.16, 2.4}) : Standin::standin_mesh(machine == "ram" ? "ram_beam" : "siege_arm");
        material->set("albedo", Colour::hex(is_arm ? "5b4a34" : "6b5a45"));
        const std::string what = std::string(machine) + (is_arm ? "_arm" : "");
        standins[what] = model.reason;
        RuntimeAssetErrors::report(what, "machine stand-in: " + model.reason);
    }
    batch.mesh = std::move(mesh), batch.material = std::move(material);
}

void SiegeMachines::build(Node &below) {
    body_batches.clear(), arm_batches.clear();
    standins = {};
    const auto add = [&](const char *part, std::string_view machine) {
        const std::string shape(machine == "ram" ? "siege_ram" : machine);
        return &below.make<EffectBatch>("Battlemachine_" + std::string(part) + "_" + shape, std::make_shared<Mesh>(), nullptr, true);
    };
    for (const std::string_view machine : ORDER) {
        body_batches.emplace(machine, add("body", machine));
        if (Standin::machine_arm_is_cut(machine)) arm_batches.emplace(machine, add("arm", machine));
    }
}

void SiegeMachines::begin() {
    for (const auto *batches : {&body_batches, &arm_batches})
        for (const auto &entry : *batches) entry.second->begin();
}

void SiegeMachines::show(std::string_view machine, Vec3 at, Vec2 goal, double since_release) {
    const auto body = body_batches.find(machine), arm = arm_batches.find(machine);
    const std::optional<Pose> now = pose(machine, since_release);
    if (body == body_batches.end() || !now) return;
    if (body->second->mesh->surfaces().empty()) give_shape(*body->second, false, machine);
    const Vec2 way = goal - at.ground();
    const Vec3 ahead = way.length() > 0.01f ? on_ground(way.normalised()) : Vec3{0, 0, -1};
    const Transform stand{ahead, {0, 1, 0}, ahead.cross({0, 1, 0}), at + ahead * now->thrust};  // the models look along +x
    body->second->add(machine == "ram" ? stand * Transform::turned_z(now->angle / 2) : stand, {}, now->angle, now->thrust, 0, 1);
    if (arm == arm_batches.end()) return;
    if (arm->second->mesh->surfaces().empty()) give_shape(*arm->second, true, machine);
    const Vec3 hinge = Standin::machine(machine)->hinge * (Standin::machine_size(machine) * DrawScale::DRAW_SCALE);
    const Transform swung = stand * Transform::at(hinge) * Transform::turned_z(now->angle) * Transform::at(-hinge);
    arm->second->add(swung, {}, now->angle, now->thrust, 1, 1);
}

void SiegeMachines::report(Value::Dict &metrics) const {
    Value::Dict windups, follows, triangles;
    for (const Move &move : MOVES) windups[std::string(move.machine)] = move.windup, follows[std::string(move.machine)] = move.follow;
    for (const auto &entry : body_batches) {
        const auto arm = arm_batches.find(entry.first);
        const int64_t body = int64_t(entry.second->mesh->triangles());
        const int64_t more = arm == arm_batches.end() ? 0 : int64_t(arm->second->mesh->triangles());
        triangles[entry.first] = Value::Dict{{"body", body}, {"arm", more}, {"combined", body + more}};
    }
    metrics["machine_windup"] = windups, metrics["machine_follow"] = follows, metrics["ram_stroke"] = RAM_STROKE;
    metrics["machine_triangles"] = triangles, metrics["machine_standins"] = standins;
}
