#include "view/units/units_layer.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/stage.h"
#include "view/fog_policy.h"
#include "view/height_field.h"
#include "view/units/headings.h"
#include "view/units/hint_models.h"
#include "view/units/hull_units.h"
#include "view/units/machine_units.h"
#include "view/units/mounted_units.h"
#include "view/units/unit_bounds.h"

// ---------- the scene ----------
double UnitsScene::ground(Vec2 at) const { return map ? Height::height_at(*map, at) : 0.0; }
double UnitsScene::water(Vec2 at) const { return map ? double(map->water_surface_metres(map->cell_at(at))) : 0.0; }
double UnitsScene::footing(Vec2 at) const {
    constexpr double WADES_M = 1.0;
    return map && map->water_depth(map->cell_at(at)) > 0.0 ? std::max(ground(at), water(at) - WADES_M) : ground(at);
}
double UnitsScene::under_water(Vec2 at, double y) const {
    return map && map->water_depth(map->cell_at(at)) > 0.0 ? std::max(0.0, water(at) - y) : 0.0;
}
Vec2 UnitsScene::drawn_spread(int32_t slot) const {
    if (!current || slot < 0 || slot >= current->unit_count()) return {};
    const UnitSpread::Offset offset = spread.of(slot, current->generation[size_t(slot)]);
    return offset.before + (offset.now - offset.before) * alpha;
}
bool UnitsScene::is_far(Vec3 place) const {
    constexpr double FAR_LOD_M = 48.0;
    return eye && (place - *eye).dot(place - *eye) > FAR_LOD_M * FAR_LOD_M;
}

// ---------- set-up ----------
void UnitsLayer::entered() {
    constexpr double SCALE = DrawScale::DRAW_SCALE;
    if (foot) return;
    build_families();
    rings = UnitBatch::overlay(*this, UnitBatch::RING, RING_M, "UnitRings");
    bars = UnitBatch::overlay(*this, UnitBatch::BAR, 1.25 * SCALE, "UnitBars", 0.12 * SCALE);
    contacts = UnitBatch::overlay(*this, UnitBatch::CONTACT, 1.6 * SCALE, "UnitContacts");
}

void UnitsLayer::build_families() {
    const auto add = [&](auto family, std::initializer_list<DrawEntry::Kind> kinds) {
        auto *made = family.get();
        for (const DrawEntry::Kind kind : kinds) families[kind] = made;
        all_families.push_back(std::move(family));
        return made;
    };
    foot = add(std::make_unique<FootUnits>(scene, *this), {DrawEntry::FOOT});
    add(std::make_unique<MountedUnits>(scene, *this), {DrawEntry::MOUNTED});
    add(std::make_unique<MachineUnits>(scene, *this), {DrawEntry::MACHINE});
    add(std::make_unique<HullUnits>(scene, *this), {DrawEntry::HULL});
}

void UnitsLayer::setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) {
    scene.map = map.width > 0 ? &map : nullptr;
    scene.content = std::move(content);
    scene.player = player;
    scene.table = scene.content ? UnitTable::early_entries(*scene.content, bodies()) : std::vector<DrawEntry>();
    if (sea_roster && scene.content) UnitTable::add_sea_roster(scene.table, *scene.content);
    scene.current = scene.previous = nullptr;
    scene.blows.clear();
    scene.deaths.clear();
    selected.clear();
    consumed_steps = 0;
    if (const DrawnMatch *view = nearest<DrawnMatch>()) palette = view->palette;
    ground_min = map.height.empty() ? 0.0 : double(*std::min_element(map.height.begin(), map.height.end()));
    if (scene.map)
        for (const UnitBatch *marks : {&rings, &contacts})
            if (marks->exists()) {
                marks->near->material->set("ground_height", Height::texture(map));
                marks->near->material->set("ground_width", map.width);
            }
    for (const auto &family : all_families) family->clear();
    travels.clear();
    drawn_slots.clear();
    begin_batches();
    table_changed();
}

void UnitsLayer::enable_step2_roster(std::shared_ptr<const Content> content) {
    if (content) UnitTable::add_land_roster(scene.table, *content, bodies(), MountedUnits::beasts());
    table_changed();
}

void UnitsLayer::enable_step3_sea_roster(std::shared_ptr<const Content> content) {
    if (content) scene.content = std::move(content);
    sea_roster = true;
    if (scene.content) UnitTable::add_sea_roster(scene.table, *scene.content);
    table_changed();
}

void UnitsLayer::table_changed() {
    scene.spread.setup(scene.table, scene.map, scene.content.get());
    foot->table_changed();
    if (scene.current) sort_units();
    dirty = true;
}

// ---------- once a step ----------
void UnitsLayer::consume_snapshot(const SnapshotPtr &latest) {
    if (scene.current && latest->step <= scene.current->step) return;
    if (scene.current) {
        scene.deaths.observe(*scene.current, *latest, scene.player, scene.table, [&](Corpse &corpse) {
            corpse.colour = owner_colour(corpse.owner);
            corpse.spread = scene.spread.of(corpse.slot, corpse.generation).now;
            if (size_t(corpse.slot) < travels.size() && travels[size_t(corpse.slot)].generation == corpse.generation)
                corpse.gone = travels[size_t(corpse.slot)].metres;
            corpse.gone += double(corpse.position.distance_to(corpse.before));
            if (UnitFamily *family = family_of(scene.table[size_t(corpse.type)])) family->fell(corpse);
        });
        scene.deaths.observe_hurt(*scene.current, *latest, scene.player, foot->fights);
    }
    scene.blows.observe(*latest);
    foot->fights.observe(*latest);
    scene.current = latest;
    if (!scene.previous) scene.previous = latest;
    ++consumed_steps;
    for (const auto &family : all_families)
        if (family->renew()) break;  // one model a step: the picture goes on
    sort_units();
    scene.spread.clear_wrecks();
    for (const Corpse &corpse : scene.deaths.corpses()) scene.spread.add_wreck(corpse.type, corpse.position + corpse.spread, corpse.facing);
    scene.spread.consume(*latest, [this](int32_t slot) { return drawn_facing(slot); });
    for (const auto &family : all_families) family->consume(*latest);
}

void UnitsLayer::sort_units() {
    const Snapshot &s = *scene.current;
    for (const auto &family : all_families) family->sort_begins();
    drawn_slots.clear();
    for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
        if (!is_valid(s, slot)) continue;
        const DrawEntry &entry = scene.table[size_t(s.type[size_t(slot)])];
        UnitFamily *family = family_of(entry);
        if (family && Fog::live_visible(s, scene.player, slot) && family->sort(slot, entry))
            drawn_slots.push_back(slot);
    }
}

void UnitsLayer::set_interpolation(const SnapshotPtr &previous, double fraction) {
    scene.previous = previous;
    scene.alpha = std::isfinite(fraction) ? std::clamp(fraction, 0.0, 1.0) : 1.0;
}

void UnitsLayer::set_selection(const Selection &selection) {
    dirty |= selected != selection.units;
    selected = selection.units;
}

void UnitsLayer::answer_order(const std::vector<Ref> &units, Vec2 goal, Action kind, int64_t delay) {
    if (scene.current && foot->answer(units, goal, kind, delay)) dirty = true;
}

void UnitsLayer::clear_prop_batches() {
    foot->clear_prop_batches();
    dirty = true;
}

double UnitsLayer::drawn_lift(int32_t slot) const {
    if (!scene.current || slot < 0 || slot >= scene.current->unit_count()) return 0.0;
    const DrawEntry &entry = scene.table[size_t(scene.current->type[size_t(slot)])];
    UnitFamily *family = family_of(entry);
    const Vec2 at = scene.current->position(slot) + scene.drawn_spread(slot);
    return family ? family->drawn_lift(slot) + (entry.walks() ? scene.footing(at) - scene.ground(at) : 0.0) : 0.0;
}

double UnitsLayer::wading_depth(int32_t slot) const {
    if (!scene.current || slot < 0 || slot >= scene.current->unit_count()) return 0.0;
    const Vec2 at = scene.current->position(slot) + scene.drawn_spread(slot);
    return scene.table[size_t(scene.current->type[size_t(slot)])].walks() ? scene.under_water(at, scene.footing(at)) : 0.0;
}

std::optional<double> UnitsLayer::drawn_facing(int32_t slot) const {
    if (!scene.current || slot < 0 || slot >= scene.current->unit_count()) return {};
    UnitFamily *family = family_of(scene.table[size_t(scene.current->type[size_t(slot)])]);
    return family ? family->drawn_facing(slot) : std::nullopt;
}

std::optional<Vec2> UnitsLayer::resting_place(Ref unit) const {
    for (const Corpse &corpse : scene.deaths.corpses())
        if (corpse.slot == unit.slot && corpse.generation == unit.generation) return corpse.position + corpse.spread + corpse.glide;
    return {};
}

bool UnitsLayer::is_selected(int32_t slot) const { return size_t(slot) < selected_slots.size() && selected_slots[size_t(slot)]; }

Colour UnitsLayer::owner_colour(int32_t owner) const {
    const std::vector<SeatEntry> &players = scene.current->match.players;
    return size_t(owner) < players.size() ? Palette::at(palette, players[size_t(owner)].colour) : Colour();
}

// ---------- every frame ----------
bool UnitsLayer::needs_build(Camera *camera) const {
    if (dirty || scene.current != built_current || scene.previous != built_previous || bool(camera) != built_view.has_value()) return true;
    if (!camera) return false;
    const Transform pose = camera->world_transform();
    return pose.origin.distance_to(built_view->pose.origin) > MOTION_MARGIN_M / 2 || pose.z.dot(built_view->pose.z) < 0.9995 ||
           pose.x.dot(built_view->pose.x) < 0.9995 || camera->lens != built_view->lens || camera->size().x != built_view->picture.x ||
           camera->size().y != built_view->picture.y;
}

void UnitsLayer::render(double seconds, Camera *camera) {
    if (!scene.current) return;
    if (needs_build(camera)) build(camera);
    if (Stage *stage = Stage::of(*this)) {
        Inputs &shared = stage->renderer.shared;
        shared.set("game_time", seconds - (1.0 - scene.alpha) * DT);
        shared.set("motion_base", seconds - DT);
        shared.set("unit_motion_alpha", scene.alpha);
    }
    for (const auto &family : all_families) family->each_frame(seconds);
}

// ---------- a build ----------
void UnitsLayer::begin_batches() {
    for (const auto &family : all_families) family->begin();
    rings.begin(), bars.begin(), contacts.begin();
}

void UnitsLayer::build(Camera *camera) {
    const Snapshot &s = *scene.current;
    ++builds;
    dirty = false;
    built_current = scene.current, built_previous = scene.previous;
    built_view.reset(), scene.eye.reset(), foot->listening.reset();
    planes.clear();
    if (camera) {
        const Transform pose = camera->world_transform();
        built_view = View{pose, camera->lens, camera->size()};
        scene.eye = pose.origin;
        for (Plane plane : camera->planes()) {
            plane.distance += MOTION_MARGIN_M;
            planes.push_back(plane);
        }
        const Vec3 look = -pose.z;
        if (look.y < -0.05) foot->listening = (pose.origin + look * ((pose.origin.y - scene.ground(pose.origin.ground())) / -look.y)).ground();
    }
    if (Stage *stage = Stage::of(*this)) {
        const Colour own = owner_colour(scene.player);
        stage->renderer.shared.set("xray_owner", Vec3{own.r, own.g, own.b});
    }
    selected_slots.assign(size_t(s.unit_count()), 0);
    for (const Ref unit : selected)
        if (s.lives(unit)) selected_slots[size_t(unit.slot)] = 1;

    written.clear();
    seen = culled = units = dead = ring_count = bar_count = 0;
    begin_batches();
    for (const int32_t slot : drawn_slots) {
        const size_t i = size_t(slot);
        DrawnUnit unit;
        unit.slot = slot, unit.generation = s.generation[i], unit.type = s.type[i];
        unit.at = unit.before = s.position(slot);
        unit.facing = unit.facing_before = s.facing[i];
        if (scene.previous->lives({slot, unit.generation}) && is_valid(*scene.previous, slot))
            unit.before = scene.previous->position(slot), unit.facing_before = scene.previous->facing[i];
        const UnitSpread::Offset beside = scene.spread.of(slot, unit.generation);
        unit.at += beside.now, unit.before += beside.before;
        draw(unit);
    }
    for (const Corpse &corpse : scene.deaths.corpses()) {
        DrawnUnit unit;
        unit.corpse = &corpse;
        unit.slot = corpse.slot, unit.generation = corpse.generation, unit.type = corpse.type;
        const bool falls = s.step == corpse.step;  // the last step of its way is still drawn
        unit.at = corpse.position + corpse.spread, unit.before = (falls ? corpse.before : corpse.position) + corpse.spread;
        unit.facing = corpse.facing, unit.facing_before = falls ? corpse.facing_before : corpse.facing;
        unit.dead = corpse.elapsed(s.step), unit.dead_before = corpse.elapsed(s.step - 1);
        unit.at += corpse.glide * std::min(unit.dead / UnitDeaths::GLIDE_S, 1.0);
        unit.before += corpse.glide * std::min(unit.dead_before / UnitDeaths::GLIDE_S, 1.0);
        draw(unit);
    }
    foot->build_ends();
}

// Up to the newest step. Wheels and legs go by it, however the unit turns.
double UnitsLayer::gone(const DrawnUnit &unit) {
    if (unit.corpse) return unit.corpse->gone;
    if (travels.size() <= size_t(unit.slot)) travels.resize(scene.current->alive.size());
    Travel &travel = travels[size_t(unit.slot)];
    if (travel.generation != unit.generation) travel = {unit.generation, 0, 0.0};
    if (travel.step != scene.current->step) travel.metres += double(unit.at.distance_to(unit.before)), travel.step = scene.current->step;
    return travel.metres;
}

void UnitsLayer::draw(DrawnUnit &unit) {
    const Snapshot &s = *scene.current;
    const size_t i = size_t(unit.slot);
    const DrawEntry &entry = scene.table[size_t(unit.type)];
    UnitFamily *family = family_of(entry);
    if (!family) return;
    unit.entry = &entry;
    unit.y = scene.footing(unit.at);
    unit.y_before = unit.before == unit.at ? unit.y : scene.footing(unit.before);
    if (entry.walks()) unit.mark_lift = scene.under_water(unit.at, unit.y);
    family->place(unit);

    UnitInstance &instance = unit.instance;
    instance.place = on_ground(unit.at, unit.y);
    instance.moved = instance.place - on_ground(unit.before, unit.y_before);
    instance.facing = unit.facing;
    instance.turned = wrapped(unit.facing - unit.facing_before);
    const Vec3 way = instance.moved;  // on the ground
    if (unit.corpse && entry.kind != DrawEntry::HULL) {  // hulls sink in their own way
        const double depth = entry.is_foot() ? UnitDeaths::SINK_M : unit.local.high.y * DrawScale::DRAW_SCALE + 0.2;
        instance.place.y -= UnitDeaths::sink(unit.dead) * depth;
        instance.moved.y -= (UnitDeaths::sink(unit.dead) - UnitDeaths::sink(unit.dead_before)) * depth;
    }

    Box reach = unit.local;
    reach.add(unit.reach);
    reach.add(entry.is_foot() ? UnitBounds::PERSON : UnitBounds::WIDE);
    unit.box = UnitBounds::with_shadow(UnitBounds::world_box(reach, instance.place, instance.facing, DrawScale::DRAW_SCALE), ground_min);
    if (way != Vec3()) unit.box = unit.box.grown(way.length());
    if (!unit.corpse) ++seen;
    if (!UnitBounds::intersects(unit.box, planes)) return void(++culled);
    written.push_back({unit.corpse ? unit.corpse->key : unit.slot, instance.place, way, unit.dead});

    const bool is_somebody = entry.is_foot() || (entry.kind == DrawEntry::MOUNTED && !entry.beast);
    instance.tint = is_somebody ? float(2 + unit.slot % 61) : float(gone(unit));  // who he is among his kind
    if (unit.corpse) {
        instance.colour = unit.corpse->colour;
        instance.clip = float(Anim::DIE);
        instance.start = float(double(unit.corpse->step - 1) * DT);
        instance.stamp = UnitInstance::corpse_stamp(unit.dead);
    } else {
        instance.colour = owner_colour(s.owner[i]);
        instance.clip = float(std::min(int(s.animation[i]), 5));
        instance.start = float(double(s.animation_start_step[i]) * DT);
        instance.third = std::clamp(s.health_fraction[i], 0.0f, 1.0f);
        instance.stamp = scene.deaths.hurt_stamp(s, unit.slot);
    }
    family->write(unit);
    ++units;
    if (unit.corpse) ++dead;
    draw_marks(unit);
}

void UnitsLayer::draw_marks(const DrawnUnit &unit) {
    UnitInstance mark;
    mark.moved = unit.instance.moved;
    mark.colour = unit.instance.colour;
    mark.third = unit.corpse ? 0.0f : std::clamp(scene.current->health_fraction[size_t(unit.slot)], 0.0f, 1.0f);
    const auto put = [&](UnitBatch &batch, Vec3 where, double size) {
        mark.place = unit.instance.place + where;
        UnitRecord record(mark, 1.0);
        for (const UnitRecord::Cell cell : {UnitRecord::X_X, UnitRecord::X_Z, UnitRecord::Z_X, UnitRecord::Z_Z}) record[cell] *= float(size);
        batch.add(record, unit.box);
    };
    if (!unit.corpse && is_selected(unit.slot)) {
        const Vec3 size = unit.local.size();
        put(rings, {0, 0.035 + unit.mark_lift, 0},
            unit.entry->is_foot() ? 1.0 : std::max(1.0, std::max(size.x, size.z) * DrawScale::DRAW_SCALE * 0.9 / RING_M));
        ++ring_count;
    }
    if (!unit.corpse && (is_selected(unit.slot) || scene.deaths.recently_hurt(*scene.current, unit.slot))) {
        put(bars, {0, unit.bar_height, 0}, unit.entry->is_foot() ? 0.7 : 1.0);
        ++bar_count;
    }
    if (unit.shade) {
        mark.moved += unit.shade_moved;
        put(contacts, *unit.shade + Vec3{0, 0.018 + unit.mark_lift, 0}, unit.shade_size);
    }
}

// ---------- questions ----------
const std::string &UnitsLayer::prop_for(int32_t slot) const {
    const bool known = scene.current && slot >= 0 && slot < scene.current->unit_count();
    return Props::kind_name(known ? foot->held(*scene.current, slot) : 0);
}

std::optional<Vec3> UnitsLayer::drawn_position(int32_t key) const {
    for (const Written &unit : written)
        if (unit.key == key) return unit.place - unit.moved * (1.0 - scene.alpha);
    return {};
}
double UnitsLayer::death_clock(int32_t key) const {
    for (const Written &unit : written)
        if (unit.key == key && unit.dead > 0.0) return std::max(0.0, unit.dead - (1.0 - scene.alpha) * DT);
    return 0.0;
}

Value::Dict UnitsLayer::metrics() const {
    Value::Dict result{{"component", "units"}, {"consumed_steps", consumed_steps}, {"drawn_scale", DrawScale::DRAW_SCALE},
                       {"counts", Value::Dict{{"units", units}, {"rings", ring_count}, {"bars", bar_count}, {"deaths", dead}}},
                       {"snapshot_visible", seen}, {"actual_uploaded", units}, {"uploaded_live", units - dead}, {"uploaded_deaths", dead},
                       {"frustum_culled", culled}, {"retained_deaths", int64_t(scene.deaths.corpses().size())},
                       {"death_lifetime_steps", UnitDeaths::LINGER_STEPS + UnitDeaths::SINK_STEPS}, {"death_cap", UnitDeaths::CAP},
                       {"builds", builds}};
    int64_t batches = 0, triangles = 0;
    for (const auto &child : children())
        if (const Batch *batch = dynamic_cast<const Batch *>(child.get()); batch && batch->stream->count() > 0) {
            ++batches;
            triangles += int64_t(batch->mesh->triangles() * batch->stream->count());
        }
    result["active_batches"] = batches;
    result["triangles"] = triangles;
    Value::List coverage;
    for (const DrawEntry &entry : scene.table)
        if (entry.kind != DrawEntry::NOTHING) coverage.push_back(UnitTable::described(*scene.content, entry));
    result["coverage"] = std::move(coverage);
    result["sea_roster"] = sea_roster;
    result["clips"] = Value::List{"idle", "walk", "strike", "die", "generic_work", "walk_carry"};
    result["missing_clips"] = Value::List{"fishing is drawn as common work", "repairs are drawn as building"};
    result["machine_clips"] = Value::List{"idle static", "analytic wheel roll", "log strike +Z", "wreck tips over and burns"};
    result["prop_fallback"] = "code geometry, except accepted separate club";
    result["draw_calls_note"] =
        "uploaded meshes without shadow passes; culling knows all poses, props and the shadow down to the lowest ground, never distance alone";
    for (const auto &family : all_families) family->report(result);
    return result;
}
