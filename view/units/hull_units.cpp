#include "view/units/hull_units.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "engine/core/files.h"
#include "engine/core/portions.h"
#include "engine/gfx/model_file.h"
#include "view/runtime_asset_errors.h"
#include "view/units/unit_standin.h"

HullUnits::HullUnits(UnitsScene &scene, Node &layer) : UnitFamily(scene), layer(layer) {
    wake_batch = UnitBatch::overlay(layer, UnitBatch::WAKE, 1.0, "ShipWakes");
}

void HullUnits::clear() {
    facing.clear();
    poses.clear();
    borrowed.clear();
    trails.clear();
    wakes.clear();
}

void HullUnits::fell(Corpse &corpse) {
    if (size_t(corpse.slot) < poses.size() && poses[size_t(corpse.slot)].generation == corpse.generation) {
        const Pose &last = poses[size_t(corpse.slot)];
        corpse.pitch = last.now.pitch, corpse.roll = last.now.roll, corpse.turret = last.turret;
    }
    facing.fell(corpse);
    if (scene.table[size_t(corpse.type)].lift == Hulls::IN_AIR)
        corpse.glide = Vec2{float(std::sin(corpse.facing)), float(std::cos(corpse.facing))} * UnitDeaths::GLIDE_M;
}

// ---------- models ----------
static std::vector<float> four(Vec3 v, double w) { return {float(v.x), float(v.y), float(v.z), float(w)}; }

static std::shared_ptr<Material> hull_material(const std::string &hull, const Box &box) {
    const double size = Hulls::hull_scale(hull);
    auto material = std::make_shared<Material>("shaders/tolvar/unit_hull");
    material->set("lift", int(Hulls::item(hull)->rig_kind));
    const double ahead = std::cos(Hulls::turn_of(hull));
    material->set("hull_forward", ahead);
    material->set("recoil", Hulls::recoil(hull) * size);
    if (Hulls::is_wreck(hull)) material->set("hull_half", Point{float(std::max(-box.low.x, box.high.x)), float(std::max(-box.low.z, box.high.z))});
    if (const Hulls::Turret *turret = Hulls::turret(hull)) {
        material->set("turret", four(turret->pivot * size, turret->turns));
        material->set("barrel_kick", four(turret->kick * size, turret->kicks));
    }
    if (const Hulls::Spin *spin = Hulls::spin(hull)) {
        std::vector<float> hubs;
        for (const Hulls::Hub &hub : spin->hubs)
            for (const float value : four(hub.at * size, hub.radius * size)) hubs.push_back(value);
        material->set("spin_count", int(spin->hubs.size()));
        hubs.resize(40);
        material->set("spin_kind", int(spin->kind));
        material->set("spin_part", spin->part);
        material->set("spin_speed", spin->speed());
        material->set("spin_hubs", hubs);
    }
    if (const Hulls::Legs *legs = Hulls::legs(hull)) {
        material->set("leg_hip", legs->hip[0] * size);
        material->set("leg_stride", Vec3{legs->stride[0] / size, legs->stride[1], legs->stride[2] * size});
    }
    return material;
}

UnitBatch *HullUnits::batch(const std::string &hull) {
    const auto found = batches.find(hull);
    if (found != batches.end()) return found->second.exists() ? &found->second : nullptr;
    const std::string path = Hulls::path(hull);
    const auto model = has_resource(path) ? ModelFile::load(path) : nullptr;
    if (!model && Portions::is_coming(path)) return nullptr;
    UnitBatch &made = batches[hull];
    if (!model || model->parts.empty()) {
        fallbacks[hull] = "delivered hull absent: " + path;
        RuntimeAssetErrors::report(path, "missing_hull");
        return nullptr;
    }
    const ModelFile::Part &part = model->parts.front();
    const std::shared_ptr<Mesh> mesh = Standin::scaled(part.mesh, Hulls::hull_scale(hull));
    const std::shared_ptr<Material> material = hull_material(hull, mesh->bounds());
    if (!part.paints.empty() && part.paints.front()) material->set("albedo_tex", part.paints.front()->albedo);
    made = UnitBatch(layer, mesh, material, "hull_" + hull);
    made.local = mesh->bounds();
    if (const auto far = Standin::far_form("hull-" + hull, Hulls::hull_scale(hull))) made.set_far(layer, far, material);
    return &made;
}

// Without its own model, or until that has come, a type looks like another one, of the same kind if there is any.
bool HullUnits::borrow(int32_t type) {
    DrawEntry &entry = scene.table[size_t(type)];
    const Hulls::RigKind rig = Hulls::item(entry.hull)->rig_kind;
    for (const bool same_kind : {true, false})
        for (const Hulls::Item &other : Hulls::items()) {
            if ((other.rig_kind == rig) != same_kind || Portions::is_coming(Hulls::path(other.id)) || !batch(std::string(other.id))) continue;
            const std::string own = std::exchange(entry.hull, std::string(other.id));
            if (Portions::is_coming(Hulls::path(own))) borrowed.emplace(type, own);
            return true;
        }
    return false;
}

bool HullUnits::renew() {
    const auto late =
        std::find_if(borrowed.begin(), borrowed.end(), [](const auto &entry) { return !Portions::is_coming(Hulls::path(entry.second)); });
    if (late == borrowed.end()) return false;
    scene.table[size_t(late->first)].hull = late->second;
    borrowed.erase(late);
    return true;
}

bool HullUnits::sort(int32_t slot, const DrawEntry &entry) { return batch(entry.hull) || borrow(scene.current->type[size_t(slot)]); }

// ---------- how it lies ----------
// Where its turret should point, relative to the hull: to whom it is told to fight, else to whom it has hit lately.
double HullUnits::turret_aim(const DrawnUnit &unit) const {
    const Snapshot &s = *scene.current;
    const UnitOrder order = s.unit_order[size_t(unit.slot)];
    std::optional<Vec2> target;
    if (is_fight(order)) target = target_position(s, s.target[size_t(unit.slot)]);
    else target = scene.blows.aim(s, unit.slot, unit.generation);
    const Vec2 way = target ? *target - s.position(unit.slot) : Vec2();
    const double ahead = unit.facing - Hulls::turn_of(unit.entry->hull);  // where it points at rest
    return way.length_squared() > 0.01f ? wrapped(std::atan2(-double(way.z), double(way.x)) - ahead) : 0.0;
}

std::optional<double> HullUnits::drawn_facing(int32_t slot) const {
    const FacingEase::Facing *drawn = facing.find(slot, scene.current->generation[size_t(slot)]);
    return drawn ? std::optional(drawn->now) : std::nullopt;
}

const HullUnits::Pose &HullUnits::pose(const DrawnUnit &unit) {
    const Snapshot &s = *scene.current;
    const size_t i = size_t(unit.slot);
    if (poses.size() < size_t(s.unit_count())) poses.resize(size_t(s.unit_count()));
    Pose &pose = poses[i];
    const bool comes = pose.generation != unit.generation;
    if (comes) pose = Pose(), pose.generation = unit.generation, pose.step = s.step - 1;
    if (pose.step == s.step) return pose;
    const int64_t steps = std::clamp<int64_t>(s.step - pose.step, 1, 20);
    HullLean::Tilt aim = HullLean::target(unit.entry->lift, s.motion_accel[i], s.motion_speed[i], s.motion_turn[i]);
    if (unit.entry->lift == Hulls::IN_AIR)  // into the curve that is seen
        aim = HullLean::target(Hulls::IN_AIR, 0.0, double(unit.at.distance_to(unit.before)) / DT, wrapped(unit.facing - unit.facing_before));
    pose.before = pose.now;
    for (int64_t k = 0; k < steps; ++k) pose.now = HullLean::follow(pose.now, aim);
    if (Hulls::turns(unit.entry->hull)) {
        const double way = wrapped(turret_aim(unit) - pose.turret);
        double limit = TURRET_TURN * double(steps);
        // It has come round when it shoots, however suddenly that is.
        if (const int64_t shoots = scene.blows.landing(unit.slot, unit.generation, s.step).step; shoots >= s.step)
            limit = std::max(limit, std::abs(way) / double(shoots - s.step + 1));
        const double turn = std::clamp(way, -limit, limit);
        pose.turret = wrapped(pose.turret + turn);
        pose.turret_turned = comes ? 0.0 : steps == 1 ? turn : std::clamp(turn, -TURRET_TURN, TURRET_TURN);
    }
    pose.step = s.step;
    return pose;
}

// ---------- a build ----------
void HullUnits::begin() {
    for (auto &entry : batches) entry.second.begin();
    wakes.clear();
    written = 0;
}

void HullUnits::place(DrawnUnit &unit) {
    const DrawEntry &entry = *unit.entry;
    const UnitBatch *drawn = batch(entry.hull);
    if (!unit.corpse && entry.lift == Hulls::ON_GROUND) {
        const FacingEase::Facing eased =
            entry.aims_whole() ? facing.ease(scene, unit, Hulls::HULL_TURN, FacingEase::AIMS) : facing.follow(scene, unit);
        unit.facing = eased.now, unit.facing_before = eased.before;
    } else if (!unit.corpse && (entry.lift == Hulls::IN_AIR || entry.broadside)) {
        const FacingEase::Facing eased =
            entry.broadside ? facing.ease(scene, unit, SHIP_TURN, FacingEase::BROADSIDE) : facing.fly(scene, unit, PLANE_TURN);
        unit.facing = eased.now, unit.facing_before = eased.before;
    }
    if (drawn) unit.local = drawn->local;
    unit.bar_height = std::max(unit.bar_height, unit.local.high.y * DrawScale::DRAW_SCALE + 0.6);

    if (entry.lift == Hulls::ON_WATER) {
        const double water = scene.water(unit.at);
        unit.y = Hulls::placed_y(entry.hull, water);
        unit.y_before = Hulls::placed_y(entry.hull, scene.water(unit.before));
        unit.mark_lift = water - unit.y;
    } else if (entry.lift == Hulls::IN_AIR) {
        unit.y = std::max(unit.y, scene.water(unit.at)), unit.y_before = std::max(unit.y_before, scene.water(unit.before));
        const auto height = [&](double dead) { return UnitTable::FLIGHT_M - std::min(dead * 6.0, UnitTable::FLIGHT_M) + std::min(dead, 1.2) * 0.9; };
        const double now = height(unit.dead), before = height(unit.dead_before);
        unit.y += now, unit.y_before += before;
        // Over what it flies: a faint hint, since its real shadow falls beside that.
        unit.shade = Vec3{0, -now, 0}, unit.shade_moved = Vec3{0, before - now, 0};
        unit.shade_size = 1.0 - 0.25 * now / UnitTable::FLIGHT_M;
    } else {
        const auto hovers = [&](double dead) { return Hulls::hover_m(entry.hull) * std::max(0.0, 1.0 - dead / FALL_S); };
        const double now = hovers(unit.dead), before = hovers(unit.dead_before);
        unit.shade = Vec3{0, -now, 0}, unit.shade_moved = Vec3{0, before - now, 0};
        unit.y += now, unit.y_before += before;
    }
    unit.facing = Hulls::instance_yaw(entry.hull, unit.facing), unit.facing_before = Hulls::instance_yaw(entry.hull, unit.facing_before);
}

void HullUnits::write(DrawnUnit &unit) {
    const DrawEntry &entry = *unit.entry;
    UnitBatch *to = batch(entry.hull);
    if (!to || (entry.lift == Hulls::ON_WATER && !scene.map)) return;  // without a map there is no water to lie on
    UnitInstance instance = unit.instance;
    const double top = unit.local.high.y * DrawScale::DRAW_SCALE;
    Pose lying;
    if (unit.corpse) {
        const bool wreck = entry.lift == Hulls::ON_GROUND, ship = entry.lift == Hulls::ON_WATER;  // a wreck lies there for a while
        const auto lies = [&](double dead) {
            const HullLean::Tilt sinking = ship ? ShipSinking::lean(dead, unit.slot) : HullLean::Tilt();
            return HullLean::Tilt{unit.corpse->pitch + sinking.pitch, unit.corpse->roll + sinking.roll};
        };
        lying.before = lies(unit.dead_before), lying.now = lies(unit.dead);
        lying.turret = unit.corpse->turret;
        const auto sunk = [&](double dead) {
            if (ship) return ShipSinking::under(dead) * (top + 0.25 * Hulls::drawn_length(entry.hull) + 0.5);
            return wreck ? UnitDeaths::sink(dead) * (top + 0.5) : std::min(dead, 1.2) * 0.9 * std::max(1.0, top / 1.08);
        };
        instance.place.y -= sunk(unit.dead);
        instance.moved.y -= sunk(unit.dead) - sunk(unit.dead_before);
    } else {
        lying = pose(unit);
        const double start = scene.blows.start(unit.slot, unit.generation, instance.start, scene.seconds(), 0.0);
        if (scene.blows.recoils(unit.slot, unit.generation, start)) instance.clip = float(Anim::ATTACK);
        if (instance.clip == float(Anim::ATTACK)) instance.start = float(start);
    }
    UnitRecord record(instance);
    record[UnitRecord::Z_X] = HullLean::pack(lying.before.pitch, lying.now.pitch);
    record[UnitRecord::Z_Z] = HullLean::pack(lying.before.roll, lying.now.roll);
    if (Hulls::turns(entry.hull)) {  // the clip's fraction holds what the turret turned in this step
        record[UnitRecord::CLIP] = float(double(instance.clip) + 0.05 + 0.9 * (lying.turret_turned / std::numbers::pi * 0.5 + 0.5));
        record[UnitRecord::THIRD] = float(lying.turret);
    }
    to->add(record, unit.box, scene.is_far(instance.place));
    ++written;

    if (unit.corpse || entry.lift != Hulls::ON_WATER) return;
    const Snapshot &before = *scene.previous;
    const bool known = before.lives({unit.slot, unit.generation});
    wakes.push_back({unit.slot, on_ground(unit.at, scene.water(unit.at) + 0.06), {instance.moved.x, 0.0, instance.moved.z},
                     known ? scene.current->position(unit.slot) - before.position(unit.slot) : Vec2(), unit.local});
}

// ---------- wakes ----------
void HullUnits::each_frame(double seconds) {
    constexpr double FULL_SPEED = 6.0, EASE = 1.6;
    const double now = seconds - (1.0 - scene.alpha) * DT, passed = std::clamp(now - last_seconds, 0.0, 0.25);
    last_seconds = now;
    ++frame;
    if (wakes.empty() && wake_batch.near->stream->count() == 0) return;
    wake_batch.begin();
    for (const Wake &wake : wakes) {
        if (trails.size() <= size_t(wake.slot)) trails.resize(size_t(wake.slot) + 1);
        Trail &trail = trails[size_t(wake.slot)];
        if (trail.frame != frame - 1) trail = Trail();
        trail.frame = frame;
        const double speed = double(wake.way.length()) / DT;
        const bool moving = speed > 0.2;
        if (moving) trail.direction = wake.way.normalised();
        const double wanted = moving ? std::min(speed / FULL_SPEED, 1.0) : 0.0;
        trail.strength += std::clamp(wanted - trail.strength, -passed * EASE, passed * EASE);
        if (trail.strength < 0.03 || trail.direction == Vec2()) continue;

        const Vec3 size = wake.hull.size() * DrawScale::DRAW_SCALE, back = on_ground(-trail.direction);
        const double hull = std::max(size.x, size.z), length = hull * (1.1 + 1.4 * trail.strength);
        const double width = std::max(std::min(size.x, size.z) * 1.6, length * 0.55);
        UnitInstance instance;
        instance.place = wake.at - wake.moved * (1.0 - scene.alpha) + back * ((length - hull) / 2);  // it begins at the bow
        instance.facing = std::atan2(back.x, back.z);
        instance.third = float(trail.strength);
        UnitRecord record(instance, 1.0);
        for (const UnitRecord::Cell cell : {UnitRecord::X_X, UnitRecord::Z_X}) record[cell] *= float(width);
        for (const UnitRecord::Cell cell : {UnitRecord::X_Z, UnitRecord::Z_Z}) record[cell] *= float(length);
        const Vec3 reach{(length + width) / 2, 0.5, (length + width) / 2};
        wake_batch.add(record, {instance.place - reach, instance.place + reach});
    }
}

double HullUnits::drawn_lift(int32_t slot) const {
    const DrawEntry &entry = scene.table[size_t(scene.current->type[size_t(slot)])];
    const Vec2 at = scene.current->position(slot) + scene.drawn_spread(slot);
    const double water = scene.water(at) - scene.ground(at);
    if (entry.lift == Hulls::ON_WATER) return Hulls::placed_y(entry.hull, water);
    return entry.lift == Hulls::IN_AIR ? std::max(0.0, water) + UnitTable::FLIGHT_M : Hulls::hover_m(entry.hull);
}

void HullUnits::report(Value::Dict &metrics) const {
    Value::Dict missing, triangles;
    for (const auto &entry : fallbacks) missing[entry.first] = entry.second;
    for (const auto &entry : batches)
        if (entry.second.exists()) triangles[entry.first] = int64_t(entry.second.near->mesh->triangles());
    metrics["hull_batches"] = int64_t(triangles.size());
    metrics["hull_far"] = int64_t(std::count_if(batches.begin(), batches.end(), [](const auto &entry) { return entry.second.far; }));
    metrics["hull_fallbacks"] = missing;
    metrics["hull_triangles"] = triangles;
    Value::Dict &counts = *metrics["counts"].as<Value::Dict>();
    counts["wakes"] = int64_t(wake_batch.near->stream->count());
    counts["machines"] = counts["machines"].integer() + written;
}
