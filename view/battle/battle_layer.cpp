#include "view/battle/battle_layer.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "view/height_field.h"
#include "view/units/hint_models.h"
#include "view/units/mounted_units.h"
#include "view/units/unit_table.h"
#include "view/units/units_layer.h"

void BattleLayer::setup(const MapData &land, std::shared_ptr<const Content> content, int32_t player) {
    map = &land;
    units = parent() ? parent()->find<UnitsLayer>() : nullptr;
    timeline.setup(player, content);
    if (units) {
        timeline.resting_place = [this](Ref dead) { return units->resting_place(dead); };
        timeline.wading_depth = [this](int32_t slot) { return units->wading_depth(slot); };
    }
    traces.setup(land, content);
    has_art.clear();
    for (const DrawEntry &entry : UnitTable::entries(*content, Hints::ROLES, MountedUnits::beasts()))
        has_art.push_back(entry.kind != DrawEntry::NOTHING);
    shot_order.clear(), blast_order.clear();
    guns = {};
    free_children();
    batches.build(*this);
    marks = &make<GroundMarks>(land, batches);
    machines.build(*this);
}

template <class Record, class Place>
static void sort_northern_first(std::vector<int32_t> &order, const std::vector<Record> &records, Place place) {
    order.resize(records.size());
    std::iota(order.begin(), order.end(), 0);
    const auto is_northern = [&](int32_t a, int32_t b) { return place(records[size_t(a)]) < place(records[size_t(b)]); };
    std::stable_sort(order.begin(), order.end(), is_northern);
}

// Crowds are drawn apart, and what they shoot, burn and leave has to be with them. A dead one's place is kept.
void BattleLayer::find_spread(const Snapshot &latest) {
    timeline.beside.resize(size_t(latest.unit_count()));
    timeline.ahead.resize(size_t(latest.unit_count()));
    for (int32_t slot = 0; units && slot < latest.unit_count(); ++slot) {
        if (!latest.alive[size_t(slot)]) continue;
        timeline.beside[size_t(slot)] = units->drawn_spread(slot);
        const std::optional<double> facing = units->drawn_facing(slot);
        timeline.ahead[size_t(slot)] = facing ? Vec2{float(std::sin(*facing)), float(std::cos(*facing))} : Vec2();
    }
}

void BattleLayer::consume_snapshot(const SnapshotPtr &snapshot) {
    if (snapshot->step <= timeline.last_step) return;
    find_spread(*snapshot);
    timeline.consume(snapshot);
    marks->consume(*snapshot, timeline);
    traces.consume(snapshot, timeline);
    sort_northern_first(shot_order, timeline.shots, [](const Timeline::Shot &shot) { return shot.from.z; });
    sort_northern_first(blast_order, timeline.blasts, [](const Timeline::Blast &blast) { return blast.position.z; });
    for (const Timeline::Shot &shot : timeline.shots)
        if (shot.weapon->family == WeaponWords::CANNON) guns["gun:" + std::string(shot.weapon->id)] = std::string(shot.weapon->machine);
}

void BattleLayer::set_interpolation(const SnapshotPtr &, double fraction) {
    alpha = std::isfinite(fraction) ? std::clamp(fraction, 0.0, 1.0) : 1.0;
}

void BattleLayer::render(double seconds, Camera *camera) {
    if (!timeline.snapshot) return;
    const double now = seconds - (1.0 - alpha) * DT;
    batches.begin();
    machines.begin();
    effects.begin(*map, now, camera);
    for (const int32_t i : shot_order)
        if (const Timeline::Shot &shot = timeline.shots[size_t(i)]; timeline.visible(shot.from) && timeline.visible(shot.to))
            effects.show(shot);
    for (const Timeline::Hit &hit : timeline.hits)
        if (timeline.visible(hit.position)) effects.show(hit);
    for (const Timeline::Blow &blow : timeline.blows)
        if (timeline.visible(blow.at)) effects.show(blow);
    for (const int32_t i : blast_order)
        if (const Timeline::Blast &blast = timeline.blasts[size_t(i)]; timeline.visible(blast.position)) effects.show(blast);
    marks->render(now, timeline);
    traces.render(batches, now, alpha);
    draw_machines(now);
}

// The units' layer shows its own machines at work, and buildings hide theirs.
void BattleLayer::draw_machines(double now) {
    const auto show = [&](std::string_view machine, int32_t shooter, Vec2 from, Vec2 to, int64_t step) {
        const Snapshot &s = *timeline.snapshot;
        const bool is_drawn = shooter < 0 || shooter >= s.unit_count() || has_art[size_t(s.type[size_t(shooter)])];
        if (!is_drawn && timeline.visible(from) && timeline.visible(to))
            machines.show(machine, Height::on_ground(*map, from), to, now - double(step) * DT);
    };
    for (const Timeline::Shot &shot : timeline.shots)
        if (!shot.machine.empty()) show(shot.machine, shot.shooter, shot.from, shot.to, shot.birth);
    for (const Timeline::Attack &attack : timeline.attacks) show("ram", attack.shooter, attack.from, attack.to, attack.step);
}

Value::Dict BattleLayer::metrics() const {
    int64_t nodes = 0, draws = 0, triangles = 0, machine = 0, machine_arm = 0;
    Value::Dict instances, ground_marks;
    for (const auto &child : children()) {
        const EffectBatch *batch = dynamic_cast<const EffectBatch *>(child.get());
        ++nodes;
        if (!batch) continue;
        const int64_t count = int64_t(batch->count());
        const std::string key = batch->name.substr(std::string_view("Battle").size());
        instances[key] = count;
        draws += count > 0;
        triangles += int64_t(batch->triangles());
        if (key.starts_with("machine_body_")) machine += count;
        if (key.starts_with("machine_arm_")) machine_arm += count;
    }
    instances["machine"] = machine, instances["machine_arm"] = machine_arm;
    if (marks) ground_marks = marks->counts();
    for (const Value::Entry &mark : ground_marks) draws += mark.value.integer() > 0;

    Value::Dict result{{"component", "battle"}, {"draw_calls", draws}, {"batch_nodes", nodes}, {"triangles", triangles}, {"instances", instances}};
    result["missile_lengths"] = Value::Dict{{"arrow", BattleBatches::ARROW_M}, {"javelin", BattleBatches::JAVELIN_M}, {"stone_diameter", 0.1},
                                            {"ball", 0.12}, {"shell", 0.26}, {"grenade", 0.1}};
    for (const Value::Entry &table : BattleEffects::tables()) result[table.key] = table.value;
    result["trail_lifetime"] = "canonical flight only";
    result["dust_seconds"] = BattleEffects::DUST_SECONDS;
    result["splinter_length"] = 0.06;
    machines.report(result);
    Value::Dict standins = result["machine_standins"].dict();
    for (const Value::Entry &gun : guns) standins[gun.key] = gun.value;
    result["machine_standins"] = standins;
    result["events"] = timeline.observed.dict();
    result["ground_marks"] = ground_marks;
    result["step"] = timeline.last_step;
    result["source"] =
        "completed canonical events + visible generation-safe HP deltas; physical missiles, separate trails/impact dust; no World writes";
    result["machine_source"] = "batched delivered machine bodies/arms driven only by canonical shot/attacked events; no World writes";
    return result;
}
