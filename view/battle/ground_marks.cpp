#include "view/battle/ground_marks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "view/height_field.h"

GroundMarks::GroundMarks(const MapData &map, const BattleBatches &looks) : map(map) {
    name = "GroundMarks";
    const auto like = [&](const char *key, BattleBatches::Id id, bool has_custom) {
        return &make<EffectBatch>("GroundMarks" + std::string(key), looks[id].mesh, looks[id].material, has_custom);
    };
    arrows = like("arrow", BattleBatches::ARROW, false);
    javelins = like("javelin", BattleBatches::JAVELIN, false);
    crater = like("crater", BattleBatches::SCORCH, true);
    splash = like("splash", BattleBatches::BLAST, true);
}

// ---------- once a step ----------
template <class Mark> static void keep(std::deque<Mark> &marks, size_t limit, Mark mark) {
    if (marks.size() >= limit) marks.pop_front();
    marks.push_back(mark);
}

template <class Mark> static void forget(std::deque<Mark> &marks, int64_t step, double seconds) {
    const int64_t longest = int64_t(std::ceil(seconds * 10)) + 1;
    while (!marks.empty() && step - marks.front().step > longest) marks.pop_front();
}

void GroundMarks::consume(const Snapshot &latest, const Timeline &timeline) {
    for (const StepEvent &event : latest.events) {
        const bool is_splash = event.kind == EventKind::SPLASH;
        if ((!is_splash && event.kind != EventKind::MISS) || !timeline.visible(event.position, latest)) continue;
        const bool is_wet = event.raw.reason == "water";
        if (is_wet) keep(splashes, SPLASH_LIMIT, {event.position, latest.step, is_splash ? std::max(1.2, 0.8 * event.amount) : 0.7});
        else if (is_splash) keep(craters, CRATER_LIMIT, {event.position, latest.step, std::max(1.2, event.amount)});
        else missed(event, latest);
    }
    forget(stuck, latest.step, STUCK_SECONDS);
    forget(craters, latest.step, CRATER_SECONDS);
    forget(splashes, latest.step, SPLASH_SECONDS);
}

void GroundMarks::missed(const StepEvent &event, const Snapshot &latest) {
    const WeaponWords::Shape shape = WeaponWords::shot_shape(event.raw.id);
    if (shape != WeaponWords::ARROW && shape != WeaponWords::JAVELIN) return;
    const int32_t shooter = event.subject.slot;
    Vec2 way;
    if (shooter >= 0 && shooter < latest.unit_count()) way = event.position - latest.position(shooter);
    if (way.length_squared() <= 0.01f) {
        const double angle = 2 * std::numbers::pi * seed(event.position);
        way = {float(-std::sin(angle)), float(std::cos(angle))};
    }
    keep(stuck, STUCK_LIMIT, {event.position, latest.step, way.normalised(), shape});
}

// ---------- every frame ----------
void GroundMarks::render(double seconds, const Timeline &timeline) {
    for (EffectBatch *batch : {arrows, javelins, crater, splash}) batch->begin();
    constexpr double PITCH = 0.75, BURIED = 0.3;  // slant in radians; share of the shaft in the ground
    for (const Stuck &mark : stuck) {
        const double age = seconds - double(mark.step) * DT;
        if (age < 0.0 || !timeline.visible(mark.at)) continue;
        const bool is_arrow = mark.shape == WeaponWords::ARROW;
        const double length = (is_arrow ? BattleBatches::ARROW_M : BattleBatches::JAVELIN_M) * BattleBatches::READ_MISSILE.z;
        const double sunk = std::clamp((age - (STUCK_SECONDS - STUCK_SINK)) / STUCK_SINK, 0.0, 1.0);
        const Vec3 down{mark.way.x * std::cos(PITCH), -std::sin(PITCH), mark.way.z * std::cos(PITCH)};
        Transform where = BattleBatches::read_missile(BattleBatches::toward(down));
        where.origin = on_ground(mark.at, Height::surface_at(map, mark.at)) + down * (length * (BURIED - 0.5 + 0.7 * sunk));
        (is_arrow ? arrows : javelins)->add(where);
    }
    for (const Spot &mark : craters) {
        const double age = seconds - double(mark.step) * DT, strength = std::clamp((CRATER_SECONDS - age) / CRATER_FADE, 0.0, 1.0);
        if (age < 0.0 || strength <= 0.0 || !timeline.visible(mark.at)) continue;
        Transform where = Transform::scaled({mark.size, 1, mark.size});
        where.origin = Height::on_ground(map, mark.at) + Vec3{0, 0.045, 0};
        crater->add(where, {0.1f, 0.085f, 0.07f, float(0.72 * strength)}, seed(mark.at));
    }
    for (const Spot &mark : splashes) {
        const double u = (seconds - double(mark.step) * DT) / SPLASH_SECONDS, size = mark.size * (0.5 + 0.8 * u);
        if (u < 0.0 || u > 1.0 || !timeline.visible(mark.at)) continue;
        Transform where = Transform::scaled({size, size, size});
        where.origin = on_ground(mark.at, Height::surface_at(map, mark.at) + 0.25 + 0.6 * u);
        splash->add(where, {0.92f, 0.96f, 1.0f, float(0.85 * (1 - u))}, seed(mark.at), u);
    }
}

Value::Dict GroundMarks::counts() const {
    const auto drawn = [](const EffectBatch *batch) { return int64_t(batch->count()); };
    return {{"stuck_arrow", drawn(arrows)}, {"stuck_javelin", drawn(javelins)}, {"crater", drawn(crater)}, {"splash", drawn(splash)}};
}
